/*
 * Writes the report entries that are not ordinary results: project and calculation information,
 * input tables, loads, step tables and materials. SpecialEntries maps the ID of an entry to its
 * pass and to the function that creates its tables or its tree, and TSpecialRIReportBuilderNode
 * looks its entry up there for counting as well as writing. Tables go through ListedTables in both
 * cases, so the rows expected and the rows reported as progress come from the same choice. The
 * node for the information per phase stands outside the array and writes a single table.
 */
#include "report/nodes/SpecialNodes.h"

#include "catalogue/ReportCatalogue.h"
#include "core/text/Translate.h"
#include "materials/MaterialList.h"
#include "project/OutputProjectManager.h"
#include "report/nodes/MaterialTables.h"
#include "tables/info/InfoBuilders.h"
#include "tables/model/ActiveStructuresTable.h"
#include "tables/model/InputTables.h"
#include "tables/model/LoadTables.h"
#include "tables/model/StepTables.h"
#include "tables/results/TableDataBase.h"
#include "widgets/MessageBoxes.h"
#include "windows/steps/SelectSteps.h"

namespace {

enum class TPass { Once, PerStep };
// In place of the index of one table. The tables become sub-chapters.
constexpr int AllTables = -1, TablesWithRows = -2;

// Each instance has the signature of CreateTables, so that the array can hold it as a plain
// function pointer. Initialize is called here, so that callers need not do it before they ask for
// rows.
template <typename TDocument> std::unique_ptr<TTabelDataModel> TablesOf(TOutputProjectManager& Project)
{
    auto Document = std::make_unique<TDocument>(Project);
    Document->Initialize();
    return Document;
}

std::unique_ptr<TTabelDataModel> TablesOfSteps(TOutputProjectManager& Project)
{
    // Runs for GetNrRows too, not just for writing. The exception is of the kind that the parent
    // node catches: it skips the rows when counting, and notes a problem when writing, after which
    // the other chapters go on.
    if (!ReadPhaseResults(TopAppWindow(), Project, TStepNotes::All))
        throw EResultTable(TranslateText("Reading the steps was cancelled."));
    return TablesOf<TTableDataStepResultsAll>(Project);
}

// An entry with neither tables nor a tree stands for the material tables.
struct TSpecialEntry
{
    TFixedReportInformation ID;
    TPass Pass;
    std::unique_ptr<TTabelDataModel> (*CreateTables)(TOutputProjectManager&) = nullptr;
    // An index, or one of the negative constants above. The three load entries share one kind of
    // document and differ only in this: 0, 1 and 2.
    int Table = 0;
    std::unique_ptr<TRootTreeNodeInfo> (*BuildTree)(TOutputProjectManager&) = nullptr;
};

// Each ID occurs once, as FindSpecial stops at the first match. For riVolumeInformation the pass
// given here holds in 3D only; IsStepDependent decides otherwise for the rest.
constexpr TSpecialEntry SpecialEntries[] = {
    {.ID = riGeneralProjectInformation, .Pass = TPass::Once, .BuildTree = TProjectInfoBuilder::Build},
    {.ID = riVolumeInformation, .Pass = TPass::Once, .BuildTree = TAreaVolumeInfoBuilder::Build},
    {.ID = riCalculationInformation, .Pass = TPass::PerStep, .BuildTree = TCalcInfoBuilder::Build},
    {riTableOfInputNodes, TPass::Once, TablesOf<TTableDataInputNodes>},
    {riTableOfNodeFixities, TPass::PerStep, TablesOf<TTableDataNodeFixities>},
    {riTableOfActivePointLoads, TPass::PerStep, TablesOf<TTableDataLoads>, 0},
    {riTableOfActiveLineLoads, TPass::PerStep, TablesOf<TTableDataLoads>, 1},
    {riTableOfActiveDistributedLoads, TPass::PerStep, TablesOf<TTableDataLoads>, 2},
    {riTableOfPrescribedDisplacements, TPass::PerStep, TablesOf<TTableDataDisplacements>},
    {riTableOfWaterloads, TPass::PerStep, TablesOf<TTableDataWaterLoads>},
    {riTableOfClusterVolumes, TPass::PerStep, TablesOf<TTableDataClusterVolumes>},
    {riTableOfStepInfo, TPass::PerStep, TablesOf<TTableDataStepInfo>},
    {riCalculationInformationPerStep, TPass::Once, TablesOfSteps, AllTables},
    {riTableOfActiveStructures, TPass::Once, TablesOf<TTableDataActiveStructures>, TablesWithRows},
    {riMaterialInformation, TPass::Once},
};

const TSpecialEntry* FindSpecial(int ID)
{
    const auto Found = std::ranges::find(SpecialEntries, ID, &TSpecialEntry::ID);
    return Found == std::end(SpecialEntries) ? nullptr : Found;
}

// The table of cluster volumes is about areas.
bool SuitsProject(int ID, const TOutputProjectManager& Project)
{
    return ID != riTableOfClusterVolumes || !Project.Is3D();
}

// With three tables of which the first and last have rows, TablesWithRows gives 0 and 2, AllTables
// gives 0, 1 and 2, and an index of 1 gives just 1.
std::vector<int> ListedTables(const TTabelDataModel& Tables, int Which)
{
    std::vector<int> Listed;
    for (int Index = 0; Index < Tables.NrTabels(); ++Index)
        if (Which == Index || Which == AllTables || (Which == TablesWithRows && Tables.HasData(Index)))
            Listed.push_back(Index);
    return Listed;
}

void AddTables(TTabelDataModel& Tables, int Which, TReportResultData& Report, const QString& Chapter,
               TReportType ReportType)
{
    int Number = 0;
    for (const int Index : ListedTables(Tables, Which)) {
        // A single table takes the chapter itself. Several are numbered without gaps: tables 0 and
        // 2 under chapter 3.2 become 3.2.1 and 3.2.2.
        Tables.AddTableToReport(Report, Index, ReportType == rtRTF,
                                Which == Index ? Chapter : Chapter + '.' + QString::number(++Number));
        // The hint, as in GetNrRows, so that progress and expectation use the same measure.
        Report.Progress(Tables.GetRowHint(Index), 0);
    }
}

} // namespace

TSpecialRIReportBuilderNode::TSpecialRIReportBuilderNode(const TReportInformation& Entry,
                                                         TOutputProjectManager& ProjectManager,
                                                         TStructureType Type)
    : TReportInformationReportBuilderNode(Entry, ptNone, ProjectManager, Type)
{
    // The other methods use the result of FindSpecial without a test for null, so only entries in
    // the array may come here.
    Q_ASSERT(IsSpecial(Entry));
}

bool TSpecialRIReportBuilderNode::IsSpecial(const TReportInformation& Entry)
{
    return FindSpecial(Entry.ID) != nullptr;
}

bool TSpecialRIReportBuilderNode::IsStepDependent(int) const
{
    if (ID() == riVolumeInformation)
        return !FProjectManager.Is3D(); // areas are those of the active soil
    return FindSpecial(ID())->Pass == TPass::PerStep;
}

std::int64_t TSpecialRIReportBuilderNode::GetNrRows(int StepCount) const
{
    // Both tests come before the tables are built, which may mean reading all steps.
    if (PassCount(StepCount) == 0 || !SuitsProject(ID(), FProjectManager))
        return 0;
    const TSpecialEntry& Special = *FindSpecial(ID());
    std::int64_t Rows = 0;
    if (Special.BuildTree) {
        Rows = Special.BuildTree(FProjectManager)->NrRows();
    } else if (Special.CreateTables) {
        const auto Tables = Special.CreateTables(FProjectManager);
        for (const int Index : ListedTables(*Tables, Special.Table))
            Rows += Tables->GetRowHint(Index);
    } else {
        // There is no table to ask here, so each material set counts as one row.
        Rows = FProjectManager.DataModel().Materials->Count();
    }
    // The rows at the present step stand for every pass: 12 rows and 3 steps give 36.
    return Rows * PassCount(StepCount);
}

void TSpecialRIReportBuilderNode::AddToReport(TReportResultData& Report, TReportType ReportType, int Step)
{
    const QString Chapter = ChapterOfPass(Report, Step);
    if (Chapter.isEmpty())
        return;
    const TSpecialEntry& Special = *FindSpecial(ID());
    if (!SuitsProject(ID(), FProjectManager)) {
        // No progress to report, as GetNrRows counted 0 for this entry.
        ++Report.ChaptersWithoutResults;
    } else if (Special.BuildTree) {
        const auto Tree = Special.BuildTree(FProjectManager);
        Tree->AddToReportElement(Report, Chapter, ReportType == rtRTF,
                                 ID() == riCalculationInformation ? FProjectManager.GetPhaseStepDescription()
                                                                  : QString());
        Report.Progress(Tree->NrRows(), 0);
    } else if (Special.CreateTables) {
        AddTables(*Special.CreateTables(FProjectManager), Special.Table, Report, Chapter, ReportType);
    } else {
        AddMaterialChapters(FProjectManager, Report, Chapter, ReportType);
    }
}

// The entry is only a placeholder.
TCalculationInformationPerPhaseReportBuilderNode::TCalculationInformationPerPhaseReportBuilderNode(
    TOutputProjectManager& ProjectManager)
    : TReportInformationReportBuilderNode(ReportCatalogue()[riTableOfTotalDisplacements], ptNone,
                                          ProjectManager)
{
}

QString TCalculationInformationPerPhaseReportBuilderNode::GetDescription() const
{
    return TranslateText("Calculation information per phase");
}

std::int64_t TCalculationInformationPerPhaseReportBuilderNode::GetNrRows(int) const
{
    // One row per phase, whatever the number of steps.
    return UseInReport ? FProjectManager.PhaseList().Count() : 0;
}

void TCalculationInformationPerPhaseReportBuilderNode::AddToReport(TReportResultData& Report,
                                                                   TReportType ReportType, int Step)
{
    // Table 0 is asked for by its index, so it gets the chapter number itself and no sub-chapter.
    if (const QString Chapter = ChapterOfPass(Report, Step); !Chapter.isEmpty())
        AddTables(*TablesOf<TTableDataPhaseResultsAll>(FProjectManager), 0, Report, Chapter, ReportType);
}
