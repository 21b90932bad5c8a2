#include "documents/animation/Animation.h"

#include "catalogue/PlotTypeFacts.h"
#include "core/program/Toggles.h"
#include "core/text/Translate.h"
#include "documents/PlotOutput.h"
#include "documents/VisualizationData.h"
#include "loading/projects/ChosenSteps.h"
#include "loading/projects/ProjectFiles.h"
#include "platform/Deletion.h"
#include "platform/SaveFile.h"
#include "project/OpenCuts.h"
#include "project/OutputProjectManager.h"

#include <QDir>

#include <numbers>

namespace {

int PercentOf(qint64 Done, qint64 Count)
{
    return qRound(100.0 * double(Done) / double(Count));
}

std::vector<TStep> InPhaseOrder(std::vector<TStep> Steps, const TPhaseDataList& Phases)
{
    std::ranges::sort(Steps, {}, [&](const TStep& Entry) {
        return std::pair(Phases.GetIndexOfPhase(Entry.Phase), Entry.Step);
    });
    return Steps;
}

QString ReasonOf(TChangeStepErrorType Error)
{
    if (Error == ceStepNotFound)
        return TranslateText("The step could not be found.");
    return Error == ceProjectModified ? TranslateText("The project has been changed/recalculated.")
                                      : TranslateText("The step could not be read.");
}

// Copies the cuts that model views draw, with their numbers.
std::vector<std::unique_ptr<TCutNumber>> CopyCuts(const TOpenCuts& Source, TOpenCuts& Target)
{
    std::vector<std::unique_ptr<TCutNumber>> Numbers;
    for (const TOpenCut& Cut : Source.Cuts()) {
        while (std::ssize(Numbers) <= Cut.Number)
            Numbers.push_back(Target.ReserveCrossSectionNumber());
        Numbers[Cut.Number]->Publish(Cut.Points);
    }
    return Numbers;
}

class TRecorder
{
public:
    TRecorder(const TVisualizationData& View, const TAnimationJob& Job, const TAnimationProgress& Progress)
        : FView(View), FJob(Job), FProgress(Progress),
          FSteps(InPhaseOrder(Job.StepList, View.ProjectManager().PhaseList())),
          FFramesPerStep(Job.RotateCamera && View.Is3DView() ? std::max(Job.RotateSteps, 0) : 1),
          FWriter(Job.AnimationFilename, Job.Format), FCamera(View.PlotWorld().Clone())
    {
    }

    TRecordedAnimation Record()
    {
        FWriter.CheckRoomFor(FrameCount());
        if (FrameCount() > 0) {
            Initialize();
            Prerun();
            RenderFrames();
        }
        ShowStatus(TranslateText("Saving..."), 100);
        return {FWriter.Finish(), FImageFolder ? FImageFolder->Path() : QString()};
    }

private:
    qint64 FrameCount() const { return std::ssize(FSteps) * qint64(FFramesPerStep); }
    TDisplayManager& Display() const { return FClone->DisplayManager(); }
    bool IsPreview() const { return FWork->CallType() == catWaterPreview || FWork->CallType() == catPreview; }
    bool HasSteps() const
    {
        return FWork->CallType() == catCalculationResults ||
               FWork->CallType() == catPreviewIntermediateResults;
    }
    int NumberOf(const TStep& Entry) const { return IsPreview() ? Entry.Phase : Entry.Step; }

    void ShowStatus(const QString& Status, int Percent);
    TLoadProgress LoadProgress();
    void Check(TChangeStepErrorType Error, const TStep& Entry) const;
    void Initialize();
    void LoadStep(const TStep& Entry);
    void Prerun();
    void FixDisplay(double ScaleFactor);
    void RenderFrames();
    QImage RenderFrame(double Turn);
    void KeepImage(const QImage& Frame, int StepIndex, int Counter);

    const TVisualizationData& FView;
    const TAnimationJob& FJob;
    const TAnimationProgress& FProgress;
    std::vector<TStep> FSteps;
    const int FFramesPerStep;
    TAviWriter FWriter;
    const std::unique_ptr<TPlotWorld> FCamera; // the view's, with the bounding box of all steps

    std::unique_ptr<TOutputProjectManager> FWork;
    std::vector<std::unique_ptr<TCutNumber>> FCuts;
    std::unique_ptr<TVisualizationData> FClone;
    std::optional<TTemporaryFolder> FImageFolder;
    QString FStatus;
    int FPercent = 0;
    bool FIsCancelled = false;
};

// ---- Progress and failure ----

void TRecorder::ShowStatus(const QString& Status, int Percent)
{
    FStatus = Status;
    FPercent = Percent;
    if (FProgress.OnStatus && !FProgress.OnStatus(Status, Percent))
        throw EAnimationCancelled();
}

TLoadProgress TRecorder::LoadProgress()
{
    return [this](double, const QString&) {
        FIsCancelled = FIsCancelled || (FProgress.OnStatus && !FProgress.OnStatus(FStatus, FPercent));
        return !FIsCancelled;
    };
}

void TRecorder::Check(TChangeStepErrorType Error, const TStep& Entry) const
{
    if (FIsCancelled)
        throw EAnimationCancelled();
    if (Error == ceNone)
        return;
    const QString Text = TranslateFormat("An error occurred while reading step %d.", NumberOf(Entry)) + u' ' +
                         ReasonOf(Error) + u' ' + TranslateText("Creating the animation will be aborted.");
    throw EAnimationStep(Error == ceDataModelError ? (Text + "\n\n" + FWork->Problems()).trimmed() : Text);
}

// ---- The work copy ----

void TRecorder::Initialize()
{
    ShowStatus(TranslateText("Initializing"), 0);
    TOutputProjectManager& Project = FView.ProjectManager();
    std::vector<int> Chosen;
    std::ranges::transform(FSteps, std::back_inserter(Chosen), &TStep::Step);
    const std::vector<int> Present = FollowChosenSteps(Project, Chosen);
    FWork = Project.GetWorkProject();
    for (std::size_t Index = 0; Index < Present.size(); ++Index) {
        Check(Present[Index] < 0 && FSteps[Index].Step >= 0 ? ceStepNotFound : ceNone, FSteps[Index]);
        FSteps[Index].Step = Present[Index];
    }
    const TStep& First = FSteps.front();
    if (Project.Watch().StateOfModel() == TProjectState::Modified) // the work copy might have other units
        Check(ceProjectModified, First);
    Check(FWork->InitializeProject(NumberOf(First), LoadProgress()) ? ceNone : ceDataModelError, First);
    GeneralData(FWork->DataModel().GenInfo) = GeneralData(Project.DataModel().GenInfo);
    // The view's choice of elements and structures means nothing in another mesh, and only the view's project
    // knows which steps are left from a former calculation.
    for (const TStep& Entry : FSteps)
        if (Project.Watch().Version().StateOf(Entry, FWork->Watch().Version()) != TProjectState::Same)
            Check(ceProjectModified, Entry);

    ShowStatus(TranslateText("Initializing"), 50);
    FCuts = CopyCuts(Project.OpenCuts(), FWork->OpenCuts());
    FClone.reset(static_cast<TVisualizationData*>(FView.Clone(*FWork).release()));
    if (!FClone)
        throw ESvkException(TranslateText("Unable to load the view setting"));
    FClone->SetAnimation(true);
}

void TRecorder::LoadStep(const TStep& Entry)
{
    if (IsPreview())
        Check(FWork->SetPhase(Entry.Phase, LoadProgress()), Entry);
    else if (HasSteps())
        Check(FWork->SetStep(Entry.Step, LoadProgress()), Entry);
    FClone->ReInitialize();
    FClone->Visualization().CalcMinMax();
    // Results that cannot be read, or were refused because of a new calculation, would give an empty frame.
    Check(FWork->Watch().AwaitsDecision() ? ceProjectModified : ceNone, Entry);
    Check(FWork->Problems().isEmpty() ? ceNone : ceDataModelError, Entry);
}

// ---- One legend, scale factor and bounding box ----

// A step with nothing but zeros has no legend or scale of its own.
bool HasOwnScale(const TDisplayedRange& Range)
{
    return !Range.IsEmpty() && (Range.MinValue != 0 || Range.MaxValue != 0);
}

void TRecorder::Prerun()
{
    const bool IsZoomedOut = FCamera->IsCompleteZoomOut();
    const bool KeepsCurrent = FJob.UseCurrent && HasOwnScale(FView.DisplayManager().DisplayedRange());
    const bool Accumulates = !KeepsCurrent && (Display().LegendData().AutoScale() ||
                                               !Is(Display().PlotType(), TPlotTrait::KeepsTypedLegend));
    if (!Accumulates) {
        Display().ScaleFactors() = FView.DisplayManager().ScaleFactors();
        Display().SetMinMaxValues(FView.DisplayManager().DisplayedRange());
        FixDisplay(FView.DisplayManager().GetScaleFactor());
    }
    if (!Accumulates && !IsZoomedOut)
        return;

    TBox Box = FCamera->BoundingBox();
    TDisplayedRange All;
    std::optional<double> ScaleFactor;
    const int Count = int(FSteps.size());
    for (int Index = 0; Index < Count; ++Index) {
        ShowStatus(TranslateFormat("Prerun %d/%d", Index + 1, Count), PercentOf(Index + 1, Count));
        LoadStep(FSteps[Index]);
        // At the start, steps without a scale do not count at all.
        const TDisplayedRange Range = Display().DisplayedRange();
        if (HasOwnScale(Range))
            ScaleFactor = std::min(ScaleFactor.value_or(HUGE_VAL), Display().GetScaleFactor());
        if (!Range.IsEmpty() && ScaleFactor) {
            All.MinValue = std::min(All.MinValue, Range.MinValue);
            All.MaxValue = std::max(All.MaxValue, Range.MaxValue);
        }
        if (IsZoomedOut) {
            FClone->UpdateScene();
            Box.ExpandToContain(FClone->PlotWorld().BoundingBox().Min);
            Box.ExpandToContain(FClone->PlotWorld().BoundingBox().Max);
        }
    }
    FCamera->SetBoundingBox(Box);
    if (!Accumulates)
        return;
    if (ScaleFactor)
        Display().SetMinMaxValues(All);
    FixDisplay(ScaleFactor.value_or(Display().GetScaleFactor()));
}

// True and logarithmic scaling stay what they are.
void TRecorder::FixDisplay(double ScaleFactor)
{
    if (const TScalingType Type = Display().GetScaleType(); Type != stTrueScaling) {
        const TScalingType Manual =
            Type == stLogAutoScaling || Type == stLogManualScaling ? stLogManualScaling : stManualScaling;
        Display().ScaleFactors().SetScaleFactorOfType(Display().GetScaleGroup(), Manual, ScaleFactor);
        Display().SetScalingType(Manual);
    }
    Display().LockMinMax();
}

// ---- Frames ----

void TRecorder::RenderFrames()
{
    const int Count = int(FrameCount());
    int Counter = 0;
    for (int StepIndex = 0; StepIndex < std::ssize(FSteps); ++StepIndex) {
        ShowStatus(TranslateText("load new step"), PercentOf(Counter + 1, Count));
        LoadStep(FSteps[StepIndex]);
        for (int InStep = 1; InStep <= FFramesPerStep; ++InStep, ++Counter) {
            ShowStatus(TranslateFormat("%d/%d frames", Counter + 1, Count), PercentOf(Counter + 1, Count));
            const QImage Frame = RenderFrame(double(InStep % FFramesPerStep) / FFramesPerStep);
            FWriter.AddFrame(Frame);
            FWriter.CheckRoomFor(Count - Counter - 1);
            if (IsToggleOn("OUTPUT_ANIMATION_KEEP_IMAGES"))
                KeepImage(Frame, StepIndex, Counter);
            if (FProgress.OnFrame)
                FProgress.OnFrame(Frame);
        }
    }
}

// Turn is the fraction of a full turn.
QImage TRecorder::RenderFrame(double Turn)
{
    using std::numbers::pi;
    FClone->UpdateScene(); // before the camera is set: a rebuild fits it to this step's scene
    TPlotWorld& World = FClone->PlotWorld();
    World.Assign(*FCamera);
    if (Turn != 0)
        World.SetViewPoint(FCamera->Alpha_1() + 2 * pi * Turn - pi / 2, -FCamera->Alpha_2());
    return PlotToBitmap(*FClone, {FJob.Format.Width, FJob.Format.Height},
                        {.PrintFrame = false,
                         .PrintTitle = FJob.Elements.Title,
                         .PrintLegend = FJob.Elements.Legend,
                         .PrintRulers = FJob.Elements.Rulers && !World.Is3D(),
                         .FontScaling = FJob.FontScaling});
}

void TRecorder::KeepImage(const QImage& Frame, int StepIndex, int Counter)
{
    if (!FImageFolder)
        FImageFolder.emplace(QDir::temp().filePath("sorvik-frames-")).Keep();
    const int Base = IsToggleOn("OUTPUT_ANIMATION_DECIMAL_NUMBERING") ? 10 : 16;
    const auto Digits = [&](int Number) {
        return QString::number(Number, Base).toUpper().rightJustified(4, u'0');
    };
    TSaveFile File(FImageFolder->Path() + "/frame" + Digits(StepIndex) + u'_' + Digits(Counter) + ".bmp");
    if (!FImageFolder->IsValid() || !File.open(QIODevice::WriteOnly) || !Frame.save(&File, "BMP") ||
        !CommitFile(File))
        throw EAviWriter(TranslateText("Error writing files!") + u'\n' + QDir::tempPath());
}

} // namespace

EAnimationCancelled::EAnimationCancelled()
    : ESvkException(TranslateText("Creating the animation was cancelled."))
{
}

int FrameTimeOf(double FramesPerSecond)
{
    return std::max(1, int(std::nearbyint(1000 / std::max(1.0, FramesPerSecond))));
}

TRecordedAnimation RecordAnimation(const TVisualizationData& Document, const TAnimationJob& Job,
                                   const TAnimationProgress& Progress)
{
    if (!QFileInfo(Job.AnimationFilename).absoluteDir().mkpath("."))
        throw EAviWriter(TranslateText("Could not create the folder to save the animation to."));
    return TRecorder(Document, Job, Progress).Record();
}
