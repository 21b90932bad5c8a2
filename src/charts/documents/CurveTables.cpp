/*
 * Lays out the numbers of a chart as tables, either one per curve or one that joins all curves.
 * CreateTables, FillRows and CreateColumns each ask IsOneTable, and as the data is constant they
 * get the same answer. Joined rows must be filled before the columns are created, because the
 * columns take their count and cells from them.
 */
#include "charts/documents/CurveTables.h"

#include "core/text/MarkupText.h"
#include "core/text/Translate.h"

#include <set>

namespace {

bool IsOneTable(const TChartData& Data)
{
    constexpr std::size_t MostTables = 30; // which a window shows side by side
    // With 30 curves there are still 30 tables; with 31 there is one.
    return Data.Series.size() > MostTables;
}

} // namespace

TTableDataCurves::TTableDataCurves(TOutputProjectManager& ProjectManager, TChartData Data, QStringList Notes)
    : TTabelDataModel(ProjectManager), FData(std::move(Data)), FNotes(std::move(Notes))
{
    Caption = WithNotes(FData.Title);
}

bool TTableDataCurves::ShowsStep() const
{
    std::set<int> Steps;
    for (const TChartData::TSeries& Series : FData.Series)
        for (const TChartData::TPoint& Point : Series.Points)
            Steps.insert(Point.Step);
    // Counts distinct steps over all curves. Data without points has none, so the answer is then
    // no, as it is for several steps.
    return Steps.size() == 1;
}

void TTableDataCurves::CreateTables()
{
    if (IsOneTable(FData))
        AddTable(WithNotes(FData.Title));
    else
        for (const TChartData::TSeries& Series : FData.Series)
            AddTable(WithNotes(MarkupToPlainText(Series.Title)));
}

void TTableDataCurves::FillRows()
{
    // Rows follow curve by curve: 40 curves of 5 points make 200 rows. Each row points to its
    // curve inside FData, which stays unchanged as long as the rows exist. With separate tables
    // FJoined is not needed.
    if (IsOneTable(FData))
        for (const TChartData::TSeries& Series : FData.Series)
            for (const TChartData::TPoint& Point : Series.Points)
                FJoined.emplace_back(&Series, Point);
}

void TTableDataCurves::CreateColumns()
{
    using TPoint = TChartData::TPoint;
    if (IsOneTable(FData)) {
        const std::size_t Count = FJoined.size();
        AddFixedColumn(0, TranslateText("Curve"), Count, TextCells(FJoined, [](const auto& Row) {
                           return MarkupToPlainText(Row.first->Title);
                       }));
        AddFixedColumn(0, TranslateText("Step"), Count,
                       IntegerCells(FJoined, [](const auto& Row) { return Row.second.Step; }));
        // Each axis is paired with the member of a point that holds its value, x before y. An axis
        // of whole numbers gets no column, as the step column has them.
        for (const auto& [Axis, Value] : {std::pair(&FData.X, &TPoint::X), {&FData.Y, &TPoint::Y}})
            if (!Axis->HasWholeNumbers)
                AddValueColumn(
                    0, Axis->Caption, Axis->Unit, Count,
                    DoubleCells(FJoined, [Value = Value](const auto& Row) { return Row.second.*Value; }));
        return;
    }
    for (int Index = 0; Index < NrTabels(); ++Index) {
        const TChartData::TSeries& Series = FData.Series[Index];
        const std::vector<TPoint>& Rows = Series.Points;
        // A curve's own caption goes before that of the axis, so tables of one chart can have
        // different headers; the unit is the axis's in both cases.
        const auto AddAxis = [&](const QString& Header, const TChartData::TAxis& Axis,
                                 double TPoint::*Value) {
            if (!Axis.HasWholeNumbers) // else they are the steps of the first column
                AddValueColumn(Index, Header.isEmpty() ? Axis.Caption : Header, Axis.Unit, Rows.size(),
                               DoubleCells(Rows, Value));
        };
        AddFixedColumn(Index, TranslateText("Step"), Rows.size(), IntegerCells(Rows, &TPoint::Step));
        AddAxis(Series.XCaption, FData.X, &TPoint::X);
        AddAxis(Series.YCaption, FData.Y, &TPoint::Y);
    }
}
