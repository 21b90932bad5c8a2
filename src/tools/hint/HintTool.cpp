#include "tools/hint/HintTool.h"

#include "core/text/Translate.h"
#include "documents/VisualizationData.h"
#include "entities/tree/EntityRegistry.h"
#include "project/OutputProjectManager.h"
#include "tools/PickedPlace.h"
#include "tools/hint/HintBox.h"
#include "tools/hint/HitInformation.h"
#include "widgets/LoadingNotice.h"
#include "windows/InformationTitle.h"
#include "windows/MDIViewBase.h"

TManipulatorHint::TManipulatorHint(TVisualizationData& VisualizationData, QWidget& Owner)
    : TManipulatorPanRotate(VisualizationData), FOwner(Owner),
      FWantedResults(VisualizationData.ProjectManager())
{
    FRest.setSingleShot(true);
    FRest.callOnTimeout([this] {
        if (IsActive() && !Document().ProjectManager().IsLoading())
            ShowPlace();
    });
}

TManipulatorHint::~TManipulatorHint() = default;

QString TManipulatorHint::HintDescription() const
{
    return TranslateText("Hint window") + '\n' + TranslateText("Move mouse over model") + '\n' +
           TranslateText("Double-click freezes the current value");
}

void TManipulatorHint::Activate()
{
    TManipulatorPanRotate::Activate();
    if (!FHintBox) {
        FHintBox = std::make_unique<TFormHintBox>(&FOwner);
        QObject::connect(FHintBox.get(), &QDialog::rejected, FHintBox.get(), [this] { DoFinished(); });
    }
    if (!FFrozenTitle) {
        FPixel.reset();
        FHintBox->ShowHitInformation({}); // the step may have changed meanwhile
    }
    if (IsSuspension() || LoadResults())
        FHintBox->show();
    else
        DoFinished();
}

bool TManipulatorHint::LoadResults()
{
    constexpr double ReadingShare = 0.7; // of the time
    constexpr int LargeNodeCount = 1'000'000;
    const TKeepViewsOpen KeepOpen; // the notice handles events
    TLoadingNotice Notice(FOwner.window());
    bool GoesOn = true;
    // The project reports a failure to the user; the values then read as NaN.
    std::ignore = FWantedResults.Set(HitQuantities(Document()), [&](double Done, const QString& Activity) {
        if (Done == 0 && Document().DataModel().Mesh.NodeCount() >= LargeNodeCount)
            Notice.ShowAtOnce();
        return GoesOn = Notice(ReadingShare * Done, Activity);
    });
    if (!GoesOn || !Notice(ReadingShare, TranslateText("Preparing the model")))
        return false;
    PrepareCaches();
    return true;
}

void TManipulatorHint::DeActivate()
{
    TManipulatorPanRotate::DeActivate();
    if (FHintBox)
        FHintBox->hide();
    if (!IsSuspension())
        FWantedResults.Clear();
}

void TManipulatorHint::Paint()
{
    // Another step, a moved cut or "Reset view" has something else under a mouse at rest. It is picked when
    // the scene is complete and the camera rests, too.
    constexpr int Pause = 250; // milliseconds
    const bool IsRebuilt = Document().Visualization().VisualizationChanged().Has(vcmAllChanged);
    if (IsRebuilt)
        PrepareCaches();
    FRest.start(IsRebuilt ? 0 : Pause);
}

// Each is built on first use in a step, which takes a second in a large model.
void TManipulatorHint::PrepareCaches() const
{
    const TOutputProjectManager& Project = Document().ProjectManager();
    const TVisibilityManager& Visibility = Document().VisibilityManager();
    if (Project.IsLoading() || !Project.HasStep() || !Visibility.EntityRegistry())
        return;
    Project.ResultData().NodeSmoothing();
    if (Visibility.Visibilities.GetTriState(Visibility.EntityRegistry()->NodesEntity()) != sFalse)
        Project.DataModel().FindSoilElementAt({}); // the search tree, for the element of a node
}

void TManipulatorHint::MouseMove(const TMouseState& Mouse)
{
    if (Mouse.Position == FPreviousMousePos)
        return;
    TManipulatorPanRotate::MouseMove(Mouse);
    FPixel = Mouse.Position;
    ShowPlace();
}

void TManipulatorHint::MouseDoubleClick(TManMouseButton, const TMouseState& Mouse)
{
    if (!FHintBox)
        return;
    const QString Name = TranslateText("Hint box");
    if (FFrozenTitle) {
        FFrozenTitle.reset();
        FHintBox->setWindowTitle(Name);
        FPixel = Mouse.Position;
        ShowPlace();
        return;
    }
    // Frozen values stay when the view goes on to another step, so the window names theirs.
    TOutputProjectManager& Project = Document().ProjectManager();
    const QString Step = Project.GetPhaseStepDescription();
    FFrozenTitle =
        std::make_unique<TInformationTitle>(*FHintBox, Project, Step.isEmpty() ? Name : Name + " - " + Step,
                                            TInformationTitle::TSubject::LoadedStep);
}

void TManipulatorHint::ShowPlace()
{
    const bool IsCameraMoving = FMouseButton != mmbNone;
    if (FHintBox && FPixel && !FFrozenTitle && !IsCameraMoving)
        FHintBox->ShowHitInformation(
            DescribeHit(Document(), TPickedPlace::At(Document(), *FPixel).Hit(Document())));
}
