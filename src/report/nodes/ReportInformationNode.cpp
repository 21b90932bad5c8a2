/*
 * Writes an entry of the result catalogue as a picture or a table, for the soil or for the
 * structures of one kind. AddToReport hands over to the used plot types if there are any;
 * otherwise it builds a fresh document for the project's present step, and AddPlotChapter or
 * AddTableChapter writes it. What cannot be shown goes through LeaveOut, which counts the chapter
 * and still advances the progress. GetNrRows and GetNrImages give the expected amounts in the same
 * units.
 */
#include "report/nodes/ReportInformationNode.h"

#include "catalogue/EntryData.h"
#include "catalogue/ReportCatalogue.h"
#include "documents/PlotOutput.h"
#include "documents/VisualizationDataModel.h"
#include "documents/structures/VisualizationDataStructures.h"
#include "model/FormulasText.h"
#include "project/OutputProjectManager.h"
#include "tables/results/TableDataModel.h"
#include "tables/results/TableDataStructures.h"

namespace {

// False for an entry that has no quantity of its own.
bool LacksResults(const TProjectManager& Project, const TReportInformation& Entry)
{
    // The first test accepts every quantity, and so asks whether the entry has one at all; the
    // second asks whether the results hold any of them.
    return HasData(Entry, [](TContourType) { return true; }) && !HasData(Entry, [&](TContourType Quantity) {
               return Project.ResultData().IsContourTypePresent(Quantity);
           });
}

std::vector<int> StructuresOf(const TDataModel& Model, TStructureType Type, bool EnabledOnly)
{
    TStructureTypeSet Kinds{Type};
    if (Type == fsDrain)
        Kinds.Include(fsSurfaceDrain); // drainage blankets
    std::vector<int> IDs;
    Kinds.ForEach([&](TStructureType Kind) {
        for (const TStructure& Structure : Model.Structures.Items(Kind))
            if (!EnabledOnly || Model.Structures.IsEnabled(Structure))
                IDs.push_back(Structure.GlobalID);
    });
    return IDs;
}

// NrRows and NrImages are what the chapter was expected to hold, so that the progress does not
// fall behind.
void LeaveOut(TReportResultData& Report, std::int64_t NrRows, std::int64_t NrImages)
{
    ++Report.ChaptersWithoutResults;
    Report.Progress(NrRows, NrImages);
}

} // namespace

void AddPlotChapter(TVisualizationData& Document, TReportResultData& Report, const QString& Chapter,
                    const QString& CustomDescription)
{
    // Null for a document of the soil, which skips the test for enabled structures.
    const auto* Structures = dynamic_cast<const TVisualizationDataStructures*>(&Document);
    if (LacksResults(Document.ProjectManager(), Document.DisplayManager().DisplayType()) ||
        (Structures && Structures->Structures().EnabledIn(Document.DataModel().Structures).empty()))
        return LeaveOut(Report, 0, 1);
    AddImageToReport(Document, Report, Chapter, CustomDescription);
    Report.Progress(0, 1);
}

void AddTableChapter(TTableDataBase& Document, TReportResultData& Report, const QString& Chapter,
                     TReportType ReportType, const QString& Subject)
{
    const auto* Structures = dynamic_cast<const TTableDataStructures*>(&Document);
    if (LacksResults(Document.ProjectManager(), Document.TableType()) ||
        (Structures && !Structures->HasEnabledStructures()))
        return LeaveOut(Report, Document.GetRowHint(), 0);
    Document.AddTableToReport(Report, Chapter, ReportType == rtRTF, Subject);
    // The count of the table itself, now that it is built; the branch above has only the hint.
    Report.Progress(Document.TableManager().RowCount(), 0);
}

std::int64_t TReportInformationReportBuilderNode::GetNrImages(int StepCount) const
{
    // Used plot types replace the image itself: two step-dependent ones over 3 steps make 6
    // images, not 9. Only when they yield none does the node count its own passes.
    const std::int64_t OfPlotTypes = TReportBuilderNode::GetNrImages(StepCount);
    return OfPlotTypes == 0 && FReportInformation.OutputType == otImage ? PassCount(StepCount) : OfPlotTypes;
}

std::int64_t TReportInformationReportBuilderNode::GetNrRows(int StepCount) const
{
    if (PassCount(StepCount) == 0 || FReportInformation.OutputType != otTable)
        return 0;
    // Structures that are disabled at the present step are listed too, so this is an estimate: a
    // hint of 40 rows and 3 passes give 120.
    const auto Table = CreateTable(false);
    return Table ? PassCount(StepCount) * Table->GetRowHint() : 0;
}

void TReportInformationReportBuilderNode::AddToReport(TReportResultData& Report, TReportType ReportType,
                                                      int Step)
{
    // The used children have chapter numbers of their own, so this node must write nothing beside
    // them.
    if (UseInReport && std::ranges::any_of(Children(), [](const auto& Child) { return Child->UseInReport; }))
        return TReportBuilderNode::AddToReport(Report, ReportType, Step);
    const QString Chapter = ChapterOfPass(Report, Step);
    if (Chapter.isEmpty() || StructureType == fsNone)
        return;
    if (FReportInformation.OutputType == otImage)
        StructureType == fsSoil ? AddSoilImage(Report, Chapter) : AddStructureImage(Report, Chapter);
    if (FReportInformation.OutputType != otTable)
        return;
    if (const auto Table = CreateTable(true)) {
        Table->SetSmoothed(true); // as the pictures beside it
        AddTableChapter(*Table, Report, Chapter, ReportType);
    } else {
        // No enabled structure in this step: the chapter is counted as left out, but without a
        // table there is no hint to advance the rows by.
        LeaveOut(Report, 0, 0);
    }
}

// A view may offer other plot types in another step.
void TReportInformationReportBuilderNode::ChoosePlotType(TDisplayManager& Display) const
{
    // If the view does not offer FPlotType, its own choice stands.
    Display.SetPlotTypes();
    if (Display.PlotTypeSet().Has(FPlotType))
        Display.SetPlotType(FPlotType);
}

void TReportInformationReportBuilderNode::AddSoilImage(TReportResultData& Report,
                                                       const QString& Chapter) const
{
    TVisualizationDataModel Document(FProjectManager, nullptr, &FReportInformation);
    Document.ForgetChoices();
    if (Document.DisplayManager().DisplayType().ID != ID()) // a substitute for what it cannot show
        return LeaveOut(Report, 0, 1);
    // A phase without that soil model.
    if (Parameter.Parameter && PositionOf(FProjectManager.DataModel(),
                                          {FReportInformation.PrimaryContourType(), Parameter.Parameter}) < 0)
        return LeaveOut(Report, 0, 1);
    Document.DisplayManager().Parameter = Parameter.Parameter;
    ChoosePlotType(Document.DisplayManager());
    // Comes last, so that the display type and flags set by a subclass are those that are drawn.
    PrepareView(Document.VisibilityManager(), Document.DisplayManager());
    AddPlotChapter(Document, Report, Chapter, GetImageDescription());
}

void TReportInformationReportBuilderNode::AddStructureImage(TReportResultData& Report,
                                                            const QString& Chapter) const
{
    if (StructuresOf(FProjectManager.DataModel(), StructureType, true).empty())
        return LeaveOut(Report, 0, 1);
    TVisualizationDataStructures Document(FProjectManager, nullptr,
                                          {StructureTypeToElementType(StructureType)}, std::nullopt);
    Document.ForgetChoices();
    // The constructor is given the kind of element but not the entry, which is set here.
    Document.DisplayManager().SetDisplayType(FReportInformation);
    ChoosePlotType(Document.DisplayManager());
    AddPlotChapter(Document, Report, Chapter);
}

std::unique_ptr<TTableDataBase>
TReportInformationReportBuilderNode::CreateTable(bool EnabledStructuresOnly) const
{
    // A soil table is never null, and EnabledStructuresOnly has no effect on it.
    if (StructureType == fsSoil)
        return std::make_unique<TTableDataModel>(FProjectManager, std::nullopt, FReportInformation);
    std::vector<int> Listed = StructuresOf(FProjectManager.DataModel(), StructureType, EnabledStructuresOnly);
    if (Listed.empty())
        return nullptr;
    return std::make_unique<TTableDataStructures>(
        FProjectManager, std::move(Listed), TModelComponentSet{StructureTypeToElementType(StructureType)},
        FReportInformation);
}
