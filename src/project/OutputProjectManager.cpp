#include "project/OutputProjectManager.h"

#include "core/text/Translate.h"
#include "core/text/Xml.h"
#include "curves/GraphList.h"
#include "materials/MaterialList.h"
#include "visualization/annotations/PlotAnnotationPersister.h"
#include "visualization/settings/GlobalSettings.h"

#include <QDir>

using TSeverity = TProjectProblem::TSeverity;

namespace {

QByteArray ItemOf(const TPlotAnnotation& Annotation, const TModelPlaces& Places)
{
    return WriteXmlItem(
        [&](QXmlStreamWriter& Writer) { TPlotAnnotationPersister::SaveToXML(Annotation, Writer, Places); },
        Places.UnitOfLength());
}

QString NameOfLost(const TXmlNode& Annotation)
{
    const QString Caption = Annotation.String(u"Caption");
    return Caption.isEmpty() ? TranslateText("Annotation") : TranslateText("Annotation") + ": " + Caption;
}

} // namespace

TOutputProjectManager::TOutputProjectManager(const QString& ProjectFileName, TCallType CallType,
                                             TOptions Options)
    : TProjectManager(ProjectFileName, CallType), FOptions(std::move(Options))
{
    DataModel().ShowStressForNonPorous = GlobalSettings().IsOn(TGlobalSettings::StressForNonporus);
    FSelectionHint = FSelectionManager.OnHint.AddHandler([this](const QString& Text) {
        OnProblem.Notify({TSeverity::Information, TranslateText("Hint"), Text});
    });
    FChartProblem = FCurvesManager.OnProblem.AddHandler(
        [this](const QString& Text) { ReportError(TranslateText("Charts"), Text); });
}

TOutputProjectManager::~TOutputProjectManager()
{
    Close();
}

TPlotFrameData TOutputProjectManager::CreatePlotFrame() const
{
    return {.UserName = FOptions.UserName,
            .ProjectFileName = ProjectCaption(),
            .ProjectDirectory = QFileInfo(HomeProjectFileName()).path(),
            .SorvikTitle = TranslateText("Finite element analysis of soil and structures"),
            .ProductName = TranslateText("Output"),
            .Version = ProgramVersion()};
}

std::unique_ptr<TOutputProjectManager> TOutputProjectManager::GetWorkProject() const
{
    auto Work = std::make_unique<TOutputProjectManager>(
        FileName(), CallType(), TOptions{.OpenMode = smAutomation, .UserName = FOptions.UserName});
    Work->FIsWorkProject = true;
    Work->DataModel().CalculatedResults = DataModel().CalculatedResults;
    Work->DataModel().ShowStressForNonPorous = DataModel().ShowStressForNonPorous;
    Work->FBackupUnits = DataModel().GenInfo.PresentationUnits; // for ModelLoaded
    Work->FColorManager.Assign(FColorManager);
    Work->FRenderSettings = FRenderSettings;
    Work->FGlobalPlotAnnotations.Assign(FGlobalPlotAnnotations); // the file lacks the latest
    return Work;
}

// --- Opening

void TOutputProjectManager::ModelLoaded()
{
    FIsOpen = true;
    if (!ProjectData().Title.isEmpty())
        FPrintContext.Description = ProjectData().Title;
    if (FIsWorkProject) {
        DataModel().GenInfo.PresentationUnits = FBackupUnits;
        DisplayUnitsChanged();
    }
    FBackupUnits = DataModel().GenInfo.PresentationUnits;
    TLostPlaces Lost;
    QStringList LostNames;
    if (!FCurvesManager.InitializeProject())
        ReportError(TranslateText("Curve points"), TranslateFormat("Could not read %s", ProjectDir().NSL()));
    FSelectionManager.SetNodeStressPointList(&FCurvesManager.NodeStressPointList());
    if (CallType() == catMeshPointSelection) {
        FSelectionManager.SetNodeSelectionMode(nsmPreCalc);
        const TLostPlaces Lost;
        for (const QString& Problem : FSelectionManager.ReadHISAndSIS(ProjectDir()))
            ReportError(TranslateText("Error"), Problem);
        if (Lost.Count() > 0)
            LostNames += TranslateFormat("Selected points: %d", Lost.Count());
    }
    if (FIsWorkProject)
        return;
    LoadGlobalPlotAnnotations();
    Lost.SetReported();
    FollowUserFiles();
    ReportLostItems(LostNames + FCurvesManager.LostPoints().Names + FLostAnnotations.Names);
}

void TOutputProjectManager::ReportLostItems(const QStringList& Names)
{
    const QString Message = TLostPlaces::FirstMessage(Places().Mesh(), Names);
    if (Message.isEmpty())
        return;
    FDeleteLostItems = std::make_shared<const std::function<void()>>([this] {
        FLostAnnotations = {};
        FGlobalPlotAnnotations.OnChanged.Notify();
        FCurvesManager.DeleteLostPoints();
    });
    const bool CanDelete = !FCurvesManager.LostPoints().Items.empty() || !FLostAnnotations.Items.empty();
    OnProblem.Notify({TSeverity::Information, TranslateText("Modified project"), Message,
                      CanDelete ? FDeleteLostItems : nullptr});
}

void TOutputProjectManager::LoadGlobalPlotAnnotations()
{
    const TModelPlaces Places = this->Places();
    const bool IsIntact =
        FAnnotationsFile.Load(ProjectDir().ANT(), [&](const QByteArray& Item) -> std::optional<QByteArray> {
            QString Error;
            const TXmlNode Element =
                TXmlNode::ParseLeniently(WithLengthsIn(Places.UnitOfLength(), Item), Error);
            const TLostPlaces Lost;
            auto Annotation = Element.IsNamed(u"Annotation")
                                  ? TPlotAnnotationPersister::LoadFromXML(Element, Places)
                                  : nullptr;
            if (Lost.Count() > 0) {
                FLostAnnotations.Add(NameOfLost(Element), Item);
                return Item;
            }
            if (!Annotation)
                return {};
            return ItemOf(FGlobalPlotAnnotations.Add(std::move(Annotation)), Places);
        });
    if (!IsIntact)
        ReportError(TranslateText("Plot-annotations"),
                    TranslateText("Unable to load the global plot-annotations."));
}

void TOutputProjectManager::LoadStoredViews()
{
    if (!FStoredViewList.LoadFromFile(ProjectDir().SVS()))
        ReportError(TranslateText("View settings"), TranslateText("Unable to load the view setting"));
}

// --- The user's files

void TOutputProjectManager::FollowUserFiles()
{
    FUserFiles.OnFailed = std::bind_front(&TOutputProjectManager::ReportError, this);
    if (CallType() == catMeshPointSelection)
        FUserFiles
            .Add(TranslateText("Saving HIS and SIS"), FSelectionManager.OnSelectionChanged,
                 [this](const QString& Folder) {
                     FSelectionManager.WriteHISAndSIS(WritableProjectDir(), Folder);
                     return [] {};
                 })
            .SetAtStake(); // closing corrects numbers that a new mesh has changed
    FUserFiles.Add(TranslateText("Curve points"), FCurvesManager.NodeStressPointList().OnChanged,
                   std::bind_front(&TCurvesManager::PrepareSave, &FCurvesManager));
    FUserFiles.Add(TranslateText("Charts"), FCurvesManager.OnGraphsChanged, [this](const QString& Folder) {
        return FCurvesManager.PrepareGraphs().PrepareSave(Folder);
    });
    FUserFiles.Add(TranslateText("Plot-annotations"), FGlobalPlotAnnotations.OnChanged,
                   std::bind_front(&TOutputProjectManager::PrepareAnnotations, this));
    FUserFiles.Add(TranslateText("View settings"), FStoredViewList.OnChanged, [this](const QString& Folder) {
        return FStoredViewList.PrepareSave(ProjectDir().SVS(), ProjectDir().SVS(TProjectDir::fuWrite),
                                           Folder);
    });
}

TUserFile::TWrite TOutputProjectManager::PrepareAnnotations(const QString& Folder)
{
    const TModelPlaces Places = this->Places();
    std::vector<QByteArray> Items = FLostAnnotations.Items;
    for (const auto& Annotation : FGlobalPlotAnnotations)
        Items.push_back(ItemOf(*Annotation, Places));
    return FAnnotationsFile.PrepareSave(ProjectDir().ANT(), ProjectDir().ANT(TProjectDir::fuWrite), Items,
                                        Folder);
}

void TOutputProjectManager::Close()
{
    if (std::exchange(FIsClosed, true) || !FIsOpen)
        return;
    OnClosing.Notify();
    FUserFiles.Close();
}

// --- Steps, units and the views

void TOutputProjectManager::StepLoaded()
{
    NameStep();
    FSelectionManager.HighLightClear();
    FSelectionManager.RemoveAllElements();
}

void TOutputProjectManager::NameStep()
{
    if (ProjectCaption() != FPrintContext.PlotFrame.Data().ProjectFileName) // it was outdated, or is now
        NameProject();
    FPrintContext.PlotFrame.SetStep(Step());
    const bool HasPhase = HasStep() && !GetPhaseStepDescription().isEmpty(); // a mesh has none
    FPrintContext.Phase = HasPhase ? PhaseList().GetPhase(Phase())->Description() : QString();
}

void TOutputProjectManager::StepChangeEnded()
{
    FReportedProblems.clear();
    if (!HasStep())
        StepLoaded(); // nothing may refer to the step that was lost
    ReInitializeViews();
}

void TOutputProjectManager::PhasesReloaded()
{
    NameStep();
    ReInitializeViews();
}

void TOutputProjectManager::NameProject()
{
    FPrintContext.PlotFrame.SetProject(ProjectCaption(), QFileInfo(HomeProjectFileName()).path());
    if (ProjectData().Title.isEmpty())
        FPrintContext.Description = ProjectName();
}

void TOutputProjectManager::FollowName()
{
    // Without a look at the project's folder, which may be on a slow server.
    const TPlotFrameData& Shown = FPrintContext.PlotFrame.Data();
    const QString Folder = QDir::cleanPath(ProjectDir().HomeProjectDir());
    if (ProjectCaption() == Shown.ProjectFileName && (Folder.isEmpty() || Folder == Shown.ProjectDirectory))
        return;
    NameProject();
    ReInitializeViews();
}

void TOutputProjectManager::ReInitializeViews()
{
    FAreViewsOutdated = AreViewsHeld();
    if (!AreViewsHeld())
        OnViewsOutdated.Notify();
}

TOutputProjectManager::TViewHold::TViewHold(TOutputProjectManager& Project) : FProject(Project)
{
    ++FProject.FHoldCount;
}

TOutputProjectManager::TViewHold::~TViewHold() noexcept(false)
{
    --FProject.FHoldCount;
    if (FProject.FAreViewsOutdated)
        FEnd.Run([this] { FProject.ReInitializeViews(); });
}

void TOutputProjectManager::DisplayUnitsChanged()
{
    const TUnitConverter& Units = DataModel().GenInfo.PresentationUnits;
    DataModel().Materials->CopyPresentationUnitsFrom(Units);
    OnUnitsChanged.Notify(std::exchange(FBackupUnits, Units), Units);
}

void TOutputProjectManager::SetShowStressForNonPorous(bool Value)
{
    if (std::exchange(DataModel().ShowStressForNonPorous, Value) == Value)
        return;
    ResultData().ModelChanged();
    ReInitializeViews();
}

std::vector<TStressPoint> TOutputProjectManager::GetSelectedStressPoints() const
{
    std::vector<TStressPoint> Points;
    if (CallType() == catMeshPointSelection)
        std::ranges::copy(FSelectionManager.StressPoints(), std::back_inserter(Points));
    if (FSelectionManager.SelectsCurvePoints())
        for (const TNodeStressPoint& Point : FCurvesManager.NodeStressPointList())
            if (Point.StressPoint())
                Points.push_back(Point.StressPoint());
    return Points;
}

// --- Problems

// Results that cannot be read are asked for again and again, by every redraw.
void TOutputProjectManager::ProblemsFound()
{
    if (std::exchange(FReportedProblems, Problems()) != Problems())
        OnProblem.Notify(
            {IsProjectFileRead() ? TSeverity::Information : TSeverity::Error, ProblemsCaption(), Problems()});
}

void TOutputProjectManager::ReportError(const QString& Caption, const QString& Text)
{
    OnProblem.Notify({TSeverity::Error, Caption, Text});
}
