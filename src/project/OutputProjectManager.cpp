#include "project/OutputProjectManager.h"

#include "core/text/Translate.h"
#include "core/text/Xml.h"
#include "materials/MaterialList.h"
#include "visualization/annotations/PlotAnnotationPersister.h"
#include "visualization/settings/GlobalSettings.h"

#include <QFileInfo>

using TSeverity = TProjectProblem::TSeverity;

namespace {

QByteArray ItemOf(const TPlotAnnotation& Annotation)
{
    return WriteXmlItem(
        [&](QXmlStreamWriter& Writer) { TPlotAnnotationPersister::SaveToXML(Annotation, Writer); });
}

} // namespace

TOutputProjectManager::TOutputProjectManager(const QString& ProjectFileName, TCallType CallType,
                                             TOptions Options)
    : TProjectManager(ProjectFileName, CallType), FOptions(std::move(Options))
{
    DataModel().ShowStressForNonPorous = GlobalSettings().StressForNonporus();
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
            .ProjectFileName = ProjectName(),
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
    if (!FCurvesManager.InitializeProject())
        ReportError(TranslateText("Curve points"), TranslateFormat("Could not read %s", ProjectDir().NSL()));
    FSelectionManager.SetNodeStressPointList(&FCurvesManager.NodeStressPointList());
    if (CallType() == catMeshPointSelection) {
        FSelectionManager.SetNodeSelectionMode(nsmPreCalc);
        for (const QString& Problem : FSelectionManager.ReadHISAndSIS(ProjectDir()))
            ReportError(TranslateText("Error"), Problem);
    }
    if (!FIsWorkProject)
        LoadGlobalPlotAnnotations();
}

void TOutputProjectManager::LoadGlobalPlotAnnotations()
{
    const bool IsIntact = FAnnotationsFile.Load(
        ProjectDir().ANT(), [this](const QByteArray& Item) -> std::optional<QByteArray> {
            QString Error;
            const TXmlNode Element = TXmlNode::ParseLeniently(Item, Error);
            auto Annotation =
                Element.IsNamed(u"Annotation") ? TPlotAnnotationPersister::LoadFromXML(Element) : nullptr;
            if (!Annotation)
                return {};
            return ItemOf(FGlobalPlotAnnotations.Add(std::move(Annotation)));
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

// --- Closing

void TOutputProjectManager::Close()
{
    if (std::exchange(FIsClosed, true) || !FIsOpen)
        return;
    if (CallType() == catMeshPointSelection)
        Save(TranslateText("Saving HIS and SIS"),
             [this] { FSelectionManager.WriteHISAndSIS(WritableProjectDir()); });
    OnClosing.Notify();
    SaveUserFiles();
}

// One file that fails does not keep the others from being saved.
void TOutputProjectManager::Save(const QString& Caption, const std::function<void()>& Write)
{
    try {
        if (!FIsWorkProject)
            Write();
    } catch (const std::exception& Error) {
        ReportError(Caption, QString::fromUtf8(Error.what()));
    }
}

void TOutputProjectManager::SaveUserFiles()
{
    Save(TranslateText("Curve points"), [this] { FCurvesManager.Save(); });
    Save(TranslateText("Plot-annotations"), [this] { SaveGlobalPlotAnnotations(); });
    Save(TranslateText("View settings"),
         [this] { FStoredViewList.SaveToFile(ProjectDir().SVS(), ProjectDir().SVS(TProjectDir::fuWrite)); });
}

void TOutputProjectManager::SaveGlobalPlotAnnotations()
{
    std::vector<QByteArray> Items;
    for (const auto& Annotation : FGlobalPlotAnnotations)
        Items.push_back(ItemOf(*Annotation));
    FAnnotationsFile.Save(ProjectDir().ANT(), ProjectDir().ANT(TProjectDir::fuWrite), Items);
}

// --- Steps, units and the views

void TOutputProjectManager::StepLoaded()
{
    FPrintContext.PlotFrame.SetStep(Step());
    const bool HasPhase = HasStep() && !GetPhaseStepDescription().isEmpty(); // a mesh has none
    FPrintContext.Phase = HasPhase ? PhaseList().GetPhase(Phase())->Description() : QString();
    FSelectionManager.HighLightClear();
    FSelectionManager.RemoveAllElements();
}

void TOutputProjectManager::StepChangeEnded()
{
    FReportedProblems.clear();
    if (!HasStep())
        StepLoaded(); // nothing may refer to the step that was lost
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
