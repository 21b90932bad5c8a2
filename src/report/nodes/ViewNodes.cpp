#include "report/nodes/ViewNodes.h"

#include "charts/documents/VisualizationDataCurves.h"
#include "core/text/Translate.h"
#include "core/text/Xml.h"
#include "documents/VisualizationData.h"
#include "model/LostPlaces.h"
#include "model/phases/PlaceOfStep.h"
#include "project/OutputProjectManager.h"
#include "report/nodes/ReportInformationNode.h"
#include "tables/cuts/TableDataSoilStructureForces.h"

namespace {

constexpr int HeadingRowsOfCurve = 5;

void AddChartChapter(TChartDocument& Document, TReportResultData& Report, const QString& Chapter)
{
    Document.Initialize();
    if (Document.Outcome().IsStopped) // half a curve must not pass for the whole
        throw EReportCancelled();
    if (const QString Message = Document.Outcome().Message(); !Message.isEmpty())
        Report.Problems += QString("%1 %2: %3").arg(Chapter, Document.GetDescription(), Message);
    Document.AddImageToReport(Report, Chapter);
    Report.Progress(0, 1);
}

// Null for a document whose content does not depend on what is visible.
TVisibilityManager* VisibilityOf(TVisualizationDataBase* Document)
{
    if (auto* Plot = dynamic_cast<TVisualizationData*>(Document))
        return &Plot->VisibilityManager();
    auto* Forces = dynamic_cast<TTableDataSoilStructureForces*>(Document);
    return Forces ? &Forces->VisibilityManager() : nullptr;
}

bool SaysWhatIsAutomatic(const TStoredView& View)
{
    QString Error;
    const TXmlNode Visibility = TXmlNode::ParseLeniently(View.Xml(), Error).FindNode(u"VisibilityManager");
    return !Visibility || Visibility.FindNode(u"Automatic");
}

// Makes the leaves automatic that are visible exactly if they are active, unless the user hid the whole
// range.
void FollowActivity(TVisibilityManager& Manager, const TLeafRange& Range)
{
    const TLeafStates& States = Manager.Leaves(Range.Kind);
    std::vector<int> Following;
    bool IsAnyActive = false, IsAnyVisible = false;
    for (int Position = 0; Position < Range.Count; ++Position) {
        const int Leaf = Range[Position];
        const bool IsActive = States.Get(Leaf, stActive), IsVisible = States.Get(Leaf, stVisibility);
        IsAnyActive |= IsActive;
        IsAnyVisible |= IsVisible;
        if (IsActive == IsVisible)
            Following.push_back(Leaf);
    }
    if (IsAnyVisible || !IsAnyActive)
        Manager.AutomaticStates.SetStates(TLeafRange::Of(Range.Kind, Following), true);
}

} // namespace

bool TStoredViewReportBuilderNode::IsStepDependent(int) const
{
    const TViewKind Kind = StoredView.Kind();
    return Kind != TViewKind::CSCurves && Kind != TViewKind::StructureCurves &&
           Kind != TViewKind::StructureCSCurves;
}

// An older stored view knows only what was visible in its own step. As it is, it would show the excavation of
// that step in every phase, and take its extremes and forces from that soil only.
void TStoredViewReportBuilderNode::PrepareRun(const TLoadStep& LoadStep)
{
    FLoadStep = LoadStep;
    FStepChanged = {};
    FVisibility.reset();
    FLostPlaces = INT_MAX;
    if (!UseInReport || SaysWhatIsAutomatic(StoredView) ||
        !LoadStep(StoredView.StepIn(FProjectManager.PhaseList()).Step))
        return;
    const auto Document = StoredView.CreateDocument(FProjectManager);
    const TVisibilityManager* Stored = VisibilityOf(Document.get());
    if (!Stored)
        return;

    FVisibility = Stored->Clone();
    const TEntityRegistry& Registry = *FVisibility->EntityRegistry();
    const TStateUpdate Update(*FVisibility, {auaPropagation});
    FollowActivity(*FVisibility, {TEntityKind::SoilElem, Registry.Count(TEntityKind::SoilElem)});
    for (int Type = 0; Type < StructureTypeCount; ++Type)
        FollowActivity(*FVisibility,
                       TLeafRange::Of(TEntityKind::Structure, Registry.StructuresOf(TStructureType(Type))));
    FStepChanged =
        FProjectManager.OnStepChanged.AddHandler([this](int, int) { FVisibility->OnStepChanged(); });
}

// A phase is selected by its last step, but what the user has stored may be the peak of an earthquake. An
// older view knows only the number of its step, which may mean any other one by now. That of a preview has
// none.
int TStoredViewReportBuilderNode::StepToShow(int Selected) const
{
    const TPhaseDataList& Phases = FProjectManager.PhaseList();
    const TPlaceOfStep& Stored = StoredView.PlaceOfStep();
    if (Stored.Phase < 0 || Stored.Position < 0 || Stored.Phase != Phases.DeterminePhaseIDOfStep(Selected))
        return Selected;
    const int Own = Stored.Find(Phases);
    return Own >= 0 && FProjectManager.ProjectDir().HasStepFile(Own) ? Own : -1;
}

std::int64_t TStoredViewReportBuilderNode::GetNrRows(int StepCount) const
{
    if (PassCount(StepCount) == 0)
        return 0;
    const auto Document = StoredView.CreateDocument(FProjectManager);
    auto* Table = dynamic_cast<TTableDataBase*>(Document.get());
    return Table ? PassCount(StepCount) * Table->GetRowHint() : 0;
}

std::int64_t TStoredViewReportBuilderNode::GetNrImages(int StepCount) const
{
    if (PassCount(StepCount) == 0)
        return 0;
    const auto Document = StoredView.CreateDocument(FProjectManager);
    return dynamic_cast<TTableDataBase*>(Document.get()) ? 0 : PassCount(StepCount);
}

void TStoredViewReportBuilderNode::AddToReport(TReportResultData& Report, TReportType ReportType, int Step)
{
    const QString Chapter = ChapterOfPass(Report, Step);
    if (Chapter.isEmpty())
        return;
    const auto ProblemOf = [&](const QString& Number, const QString& Reason) {
        return QString("%1 %2: %3").arg(Number, GetDescription(), Reason);
    };
    const auto NoteProblem = [&](const QString& Reason) { Report.Problems += ProblemOf(Chapter, Reason); };
    const int Selected = Step == NoStep ? NoStep : Report.Steps[Step];
    int Shown = Selected;
    if (Selected != NoStep) {
        Shown = StepToShow(Selected);
        if (Shown < 0) {
            NoteProblem(TranslateText("Its step is gone. The last one of the phase is shown instead."));
            Shown = Selected;
        }
        // From here to the end of a pass there are only stored views, and each loads the step that it shows.
        if (!FLoadStep(Shown))
            return NoteProblem(TranslateFormat("Step %d could not be loaded and was left out.", Shown));
    }
    const auto Document = StoredView.CreateDocument(FProjectManager);
    if (Document) {
        // What comes with the steps is not lost if one of them has it.
        const auto Former = std::exchange(FLostPlaces, std::min(FLostPlaces, Document->LostPlaces()));
        Report.Problems.removeAll(ProblemOf(ChapterNr(), LostPlacesMessage(Former)));
        if (FLostPlaces > 0)
            Report.Problems += ProblemOf(ChapterNr(), LostPlacesMessage(FLostPlaces));
    }
    if (TVisibilityManager* Visibility = VisibilityOf(Document.get()); Visibility && FVisibility)
        Visibility->Assign(*FVisibility);
    if (auto* Plot = dynamic_cast<TVisualizationData*>(Document.get())) {
        Plot->SetAnimation(Shown != Selected); // the title names the step
        AddPlotChapter(*Plot, Report, Chapter, Plot->DescriptionWithSubject());
    } else if (auto* Table = dynamic_cast<TTableDataBase*>(Document.get())) {
        AddTableChapter(*Table, Report, Chapter, ReportType, Table->SubjectName());
    } else if (auto* Chart = dynamic_cast<TChartDocument*>(Document.get())) {
        AddChartChapter(*Chart, Report, Chapter);
    } else {
        NoteProblem(TranslateText("The stored view could not be opened."));
    }
}

QString TCurveReportBuilderNode::GetDescription() const
{
    return Graph.Name(FProjectManager.DataModel());
}

std::int64_t TCurveReportBuilderNode::GetNrRows(int) const
{
    if (!UseInReport || !IncludingTable)
        return 0;
    return Graph.NrCurves() * (std::ssize(StepsInOrder(FProjectManager)) + HeadingRowsOfCurve);
}

void TCurveReportBuilderNode::AddToReport(TReportResultData& Report, TReportType ReportType, int Step)
{
    const QString Chapter = ChapterOfPass(Report, Step);
    if (Chapter.isEmpty())
        return;
    TVisualizationDataCurves Document(FProjectManager, Graph);
    AddChartChapter(Document, Report, Chapter);
    if (IncludingTable) {
        Document.AddTablesToReport(Report, Chapter, ReportType == rtRTF);
        Report.Progress(GetNrRows(1), 0);
    }
}

QString TCurvesReportBuilderNode::GetDescription() const
{
    return TranslateText("Curves");
}
