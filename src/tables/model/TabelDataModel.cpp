#include "tables/model/TabelDataModel.h"

#include "core/text/MarkupText.h"
#include "printing/ReportResultData.h"
#include "project/OutputProjectManager.h"
#include "tablekit/TableText.h"
#include "tables/PlaceUnit.h"

void TTabelDataModel::Initialize()
{
    if (IsInitialized())
        return;
    CreateTables();
    FillRows();
    CreateColumns();
    for (const auto& Table : FTableManagerList) {
        Table->CreateColumnMap();
        Table->CalculateExpFactors(PlaceUnitOf(DataModel()));
    }
    TVisualizationDataBase::Initialize();
}

bool TTabelDataModel::HasData() const
{
    return std::ranges::any_of(FTableManagerList, [](const auto& Table) { return Table->AllRowCount() > 0; });
}

void TTabelDataModel::AddTableToReport(TReportResultData& Report, int Index, bool ConvertText,
                                       const QString& ChapterNr)
{
    Initialize();
    const TTableManager& Table = TableManager(Index);
    const QString Description = ChapterNr + ' ' + TitleOf(Table);
    const QString FileName = Report.ChapterFileName(Description, ".TXT");
    SaveTableText(Table, FileName,
                  {.Formatted = true,
                   .ConvertHeader = ConvertText ? MarkupToReportText : MarkupToPlainText,
                   .Progress = [&](double) { Report.CheckCancelled(); }});
    Report.Add(ChapterNr, Description, FileName);
}

void TTabelDataModel::NameStep()
{
    FStep = ProjectManager().GetPhaseStepDescription();
}

QString TTabelDataModel::WithStep(const QString& Title) const
{
    return FStep.isEmpty() ? Title : Title + ", " + FStep;
}

const TDataModel& TTabelDataModel::DataModel() const
{
    return ProjectManager().DataModel();
}

TTableManager& TTabelDataModel::AddTable(const QString& TableCaption)
{
    TTableManager& Table = *FTableManagerList.emplace_back(std::make_unique<TTableManager>());
    Table.Caption = TableCaption;
    Table.ProjectFileName = ProjectManager().FileName();
    return Table;
}

TColumn& TTabelDataModel::AddFixedColumn(int Index, const QString& Header, std::size_t RowCount,
                                         TColumnDataAdaptor Cells)
{
    return TableManager(Index).AddColumn<TReferrerColumn>(
        Header, int(RowCount), std::move(Cells), TFixedColumnFormatter(), TFixedColumnUserInterface());
}

TColumn& TTabelDataModel::AddValueColumn(int Index, const QString& Header, const QString& Unit,
                                         std::size_t RowCount, TColumnDataAdaptor Cells)
{
    TColumn& Column = TableManager(Index).AddColumn<TReferrerColumn>(Header, int(RowCount), std::move(Cells));
    Column.DataUnit = Unit == " " ? Unit : Unit.trimmed();
    return Column;
}
