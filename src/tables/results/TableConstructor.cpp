/*
 * Runs the steps of filling a table in a fixed order, with caption, rows and columns supplied by
 * the derived class, and reports progress between them. Unit factors are calculated last, when the
 * columns exist.
 */
#include "tables/results/TableConstructor.h"

#include "core/text/Translate.h"
#include "model/phases/DisplayUnits.h"
#include "tables/PlaceUnit.h"

void TTableConstructor::Construct(TTableManager& Table, const TFillProgress& OnProgress)
{
    Q_ASSERT(!FTableManager && Table.ColumnCount() == 0);
    FTableManager = &Table;
    FOnProgress = OnProgress;

    FState = TranslateText("Fill starting");
    DoProgress(0, 100);
    SetTableCaption();
    FState = TranslateText("Filling table");
    CreateRows();
    CreateColumns();
    Table.CalculateExpFactors(PlaceUnitOf(DataModel()));
    FState = TranslateText("Fill complete");
    DoProgress(100, 100);
    FOnProgress = {};
}

TColumn& TTableConstructor::AddColumn(std::unique_ptr<TColumn> Column)
{
    // Must precede the lookup of the display unit, which goes by the trimmed text.
    if (Column->DataUnit != " ")
        Column->DataUnit = Column->DataUnit.trimmed();
    Column->DisplayUnit = DisplayUnitNamed(DataModel().GenInfo, Column->DataUnit);
    return FTableManager->AddColumn(std::move(Column));
}

void TTableConstructor::DoProgress(std::int64_t Position, std::int64_t Count)
{
    // A Count of 0 gives 100 and avoids a division by zero; 1 of 3 gives 33.
    const int Percent = Position >= Count ? 100 : int(Position * 100 / Count);
    if (FOnProgress && std::exchange(FPercentDone, Percent) != Percent)
        FOnProgress(Percent, FState);
}
