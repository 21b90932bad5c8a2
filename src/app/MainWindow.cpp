/*
 * Ties the projects, their views and the bars, menus and tool windows around them together.
 * CreateProject subscribes to the events of each project. Changes to projects or views arrive in
 * OnUpdateMainForm or OnActiveFormChanged, which bring everything that depends on the active view
 * up to date. Work that could open or close a project, or ask a question, is put off through
 * RunWhenIdle when it starts inside an event or a project's own call. Closing the window closes
 * the projects first, and goes on only if none is left.
 */
#include "app/MainWindow.h"

#include "app/ProjectManagerDialog.h"
#include "app/Splash.h"
#include "app/StepChange.h"
#include "app/UnsavedFiles.h"
#include "app/bars/StepsBar.h"
#include "app/opening/ModifiedProject.h"
#include "app/opening/RecentFilesMenu.h"
#include "core/text/Translate.h"
#include "curves/CurvesManager.h"
#include "curves/Graph.h"
#include "project/UserFiles.h"
#include "render/gl/OffscreenContext.h"
#include "widgets/CustomTabs.h"
#include "widgets/FormPosition.h"
#include "widgets/Pictures.h"
#include "widgets/UnitsSelector.h"
#include "windows/ViewArea.h"
#include "windows/storedviews/ViewStorer.h"

#include <QApplication>
#include <QCloseEvent>
#include <QMenuBar>
#include <QMimeData>
#include <QOpenGLWidget>
#include <QScreen>
#include <QSessionManager>
#include <QVBoxLayout>

TKnvOutMainForm::TKnvOutMainForm(std::span<const TViewKindRow> Kinds)
    : FViewFactory(*this, Kinds), FReopen(new TRecentFilesMenu(this)),
      FUnitsSelector(new TUnitsSelector(this)), FStepsBar(new TStepsBar(this)),
      FCustomTabs(new TframeCustomTabs), FViewArea(new TViewArea)
{
    setWindowTitle(GetProgramInfo().Caption());
    setWindowIcon(SvkIcon("logo"));
    setAcceptDrops(true);

    CreateViewArea();
    CreateViewCommands();
    CreateOutputCommands();
    CreateCurveCommands();
    FMenus =
        std::make_unique<TMergedMenus>(*menuBar(), std::vector<TPlacedMenu>{{mpFile, CreateFileMenu()},
                                                                            {mpView, CreateViewMenu()},
                                                                            {mpWindow, CreateWindowMenu()},
                                                                            {mpHelp, CreateHelpMenu()}});
    CreateToolBars();
    constexpr QSize LaptopScreen(1280, 800); // is filled
    const QSize Screen = screen()->availableSize();
    // Takes four fifths of the screen, but at least the laptop size and never more than there is.
    // A free area of 1920 x 1040 gives 1536 x 832; one of 1366 x 728 gives 1280 x 728, because 800
    // rows don't fit.
    resize((Screen * 4 / 5).expandedTo(LaptopScreen).boundedTo(Screen));
    // Comes after resize, so the computed size holds only where no stored position replaces it.
    RestoreFormPosition(*this);

    FProjectsUpdated = FProjects.OnUpdate.AddHandler([this] { OnUpdateMainForm(); });
    // Sets the state for an empty window. It uses the menus and the bars, so it can't come before
    // they are created.
    OnUpdateMainForm();
    connect(qApp, &QGuiApplication::commitDataRequest, this, &TKnvOutMainForm::SaveForLogOff);
}

TKnvOutMainForm::~TKnvOutMainForm()
{
    // Projects are created with a reference to the view area, so they go first, while that and the
    // other members still exist.
    FProjects.Clear();
    // Qt would delete them after the members that they refer to.
    delete FProjectManagerDialog;
    // Deleting the area may change the active view. Without this, the signal would reach
    // OnActiveFormChanged in a window that is half destroyed.
    FViewArea->disconnect(this);
    delete FViewArea;
}

void TKnvOutMainForm::CreateViewArea()
{
    FCustomTabs->SetLook({.TabSpacing = 1,
                          .Normal = {.TextColor = Qt::white},
                          .Active = {.TextColor = Qt::white, .Bold = true}});
    // The strip offers nothing but the way back.
    FCustomTabs->OnBeforeUserTabChange = [this](int) {
        if (TOpenProject* Project = ActiveProject())
            FInputProgram.ReturnToInputProgram(*Project);
        return false;
    };

    connect(FViewArea, &TViewArea::ActiveViewChanged, this, &TKnvOutMainForm::OnActiveFormChanged);

    auto* Central = new QWidget;
    auto* Layout = new QVBoxLayout(Central);
    Layout->setContentsMargins({});
    Layout->setSpacing(0);
    Layout->addWidget(FCustomTabs);
    Layout->addWidget(FViewArea, 1);
    setCentralWidget(Central);
    // Qt destroys and recreates a visible window when it gets its first OpenGL widget.
    (new QOpenGLWidget(Central))->hide();
}

// The splash goes first, so it can't cover a question asked during opening. The input program is
// told only after the attempt to open has ended.
void TKnvOutMainForm::HandleStartupMessage(const QStringList& Arguments)
{
    CloseAllSplashes();
    FOpener.OpenFromArguments(Arguments);
    TInputProgramLink::InformOutputIsReady();
}

// --- Projects

std::unique_ptr<TOpenProject> TKnvOutMainForm::CreateProject(const TProjectRequest& Request)
{
    // The links are kept in the project itself. The handlers capture references to its parts, and
    // the subscriptions thus end together with it.
    auto Project = std::make_unique<TOpenProject>(Request, *FViewArea);
    TOutputProjectManager& Manager = Project->Manager;
    std::vector<TEventLink>& Links = Project->Links;
    Links.push_back(Manager.OnProblem.AddHandler([this, &Manager](const TProjectProblem& Problem) {
        if (!Manager.AreViewsHeld()) // a report lists them itself
            FProblemBoxes.Show(Problem);
    }));
    // Captures only the manager, which owns the user files that hold this function.
    Manager.UserFiles().AskUser = [&Manager] { return AskAboutUnsavedFiles(Manager); };
    Links.push_back(
        Manager.OnModified.AddHandler([this, &Opened = *Project] { AskAboutRefusedResults(*this, Opened); }));
    // Already now, because the session may end without closing the project.
    Links.push_back(Manager.OnStepChanged.AddHandler([this, &Manager](int, int) {
        if (!Manager.AreViewsHeld()) // a report goes through many steps
            UpdateMRUList(Manager);
    }));
    Links.push_back(Manager.OnClosing.AddHandler([this, &Manager] { UpdateMRUList(Manager); }));
    Links.push_back(Manager.CurvesManager().OnChartCreated.AddHandler(
        [this, &Manager](TGraph Graph) { FViewFactory.AddChartView(Manager, Graph); }));
    Links.push_back(Project->Views.OnUpdate.AddHandler([this, &Views = Project->Views] {
        OnUpdateMainForm();
        // Not at once: the last view may have closed in the middle of one of the project's own calls.
        if (Views.Count() == 0)
            RunWhenIdle(*this, [this] { FProjects.CloseProjectsWithoutViews(); });
    }));
    return Project;
}

// The project must be open in this window. One that is not stops a debug build here.
TOutputViewList& TKnvOutMainForm::ViewList(const TOutputProjectManager& Project)
{
    TOpenProject* Found = FProjects.Find(Project);
    Q_ASSERT(Found);
    return Found->Views;
}

void TKnvOutMainForm::ChangeStep(int Step, int Phase)
{
    // Not under a print job or an animation.
    if (TOpenProject* Project = ActiveProject(); Project && Project->Views.CanClose())
        ChangeStepWithNotice(*this, *Project, Step, Phase);
    // Runs whether the step was changed, refused or never tried, because the steps bar may already
    // show the user's choice.
    OnActiveFormChanged(); // after a failure the steps bar goes back
    if (TFrmMDIViewBase* View = ActiveView())
        View->setFocus();
}

// A project may stay open, for instance when the user cancels. The project manager dialog then
// stays too, as it still has something to list.
void TKnvOutMainForm::CloseAllProjects()
{
    FProjects.CloseAll();
    if (FProjectManagerDialog && FProjects.IsEmpty())
        FProjectManagerDialog->close();
}

// Only projects that show results are listed.
void TKnvOutMainForm::UpdateMRUList(const TProjectManager& Project)
{
    // A project without files or without a chosen step is left out. The entry records step and
    // phase, so that reopening can return to the same place.
    if (!Project.FileListText().isEmpty() && Project.HasStep())
        FReopen->Add({Project.HomeProjectFileName(),
                      Project.Step(),
                      {Project.PhaseList(), TStep{Project.Step(), Project.Phase()}},
                      Project.CallType()});
}

// --- Following the views

TFrmMDIViewBase* TKnvOutMainForm::ActiveView() const
{
    return FViewArea->ActiveView();
}

// Null when no view is active, even if projects are open. Callers have to test for it.
TOpenProject* TKnvOutMainForm::ActiveProject() const
{
    return ActiveView() ? FProjects.Find(ActiveView()->ProjectManager()) : nullptr;
}

// For changes in the set of projects or views. It refreshes what depends on that set and then all
// that depends on the active view.
void TKnvOutMainForm::OnUpdateMainForm()
{
    FWindowMenu->menuAction()->setVisible(!FProjects.IsEmpty());
    if (FProjectManagerDialog)
        FProjectManagerDialog->OnUpdate();
    OnActiveFormChanged();
}

// Everything here also accepts that there is no view: the bars get null and the menus an empty
// list, which removes what the last view had put there. It may run more than once for the same
// view, so each step sets a state and adds nothing to the one before.
void TKnvOutMainForm::OnActiveFormChanged()
{
    const TFrmMDIViewBase* View = ActiveView();
    TOpenProject* Project = ActiveProject();
    FMenus->SetViewMenus(View ? View->Menus() : std::vector<TPlacedMenu>());
    FViewBars->ShowView(View);
    FStepsBar->ShowProject(Project ? &Project->Manager : nullptr);
    TGenInfo* Info = Project ? &Project->Manager.DataModel().GenInfo : nullptr;
    FUnitsSelector->SetConverters(Info ? &Info->PresentationUnits : nullptr,
                                  Info ? &Info->StorageUnits : nullptr);
    SetupCustomTabs(Project);
    FCurveWindows.FollowActiveView();
    // Every project is told, not just the active one, so that the others learn that their view is
    // no longer in front.
    for (const auto& Each : FProjects)
        Each->Views.ActiveFromChanged(View);
    // Comes last, when the bars and windows already belong to the new view.
    FCommands.Update();
}

// Builds the strip anew each time: the Output tab, a separator and perhaps a tab that leads back.
// It is visible only for a project opened by automation for a preview or for selecting mesh
// points. catPreview gives "Close", catMeshPointSelection gives "Update", and any other call type
// hides the strip.
void TKnvOutMainForm::SetupCustomTabs(const TOpenProject* Project)
{
    FCustomTabs->ClearTabs();
    FCustomTabs->SetActiveTabIndex(FCustomTabs->AddTab(TranslateText("Output"), 0xE98300));
    FCustomTabs->AddSeparatorTab();
    const TCallType CallType =
        Project && Project->Manager.OpenMode() == smAutomation ? Project->Manager.CallType() : catUndefined;
    const bool IsPreview = CallType == catGeneratedMesh || CallType == catWaterPreview ||
                           CallType == catPreview || CallType == catGeneratedMeshKNV2D ||
                           CallType == catGenerateLines || CallType == catPreviewIntermediateResults;
    if (CallType == catMeshPointSelection || IsPreview)
        FCustomTabs->AddTab(TranslateText(IsPreview ? "Close" : "Update"), 0x69BE28);
    FCustomTabs->setVisible(CallType == catMeshPointSelection || IsPreview);
}

// --- Events

void TKnvOutMainForm::dragEnterEvent(QDragEnterEvent* Event)
{
    // Only asks whether there are URLs. What they point to is looked at after the drop.
    if (Event->mimeData()->hasUrls())
        Event->acceptProposedAction();
}

void TKnvOutMainForm::dropEvent(QDropEvent* Event)
{
    // The names are copied out now, because the event and its data are gone when the delayed call
    // runs.
    QStringList FileNames;
    for (const QUrl& Url : Event->mimeData()->urls())
        FileNames += Url.toLocalFile();
    Event->acceptProposedAction();
    // The program that the files come from waits for the end of this event.
    RunWhenIdle(*this, [this, FileNames] { FOpener.OpenDroppedFiles(FileNames); });
}

// The user comes back, perhaps from the program that has calculated the project again.
void TKnvOutMainForm::changeEvent(QEvent* Event)
{
    QMainWindow::changeEvent(Event);
    // Activation also changes when the window loses it, hence the second test. While a dialog is
    // open the work waits, so the data isn't reloaded under a question.
    if (Event->type() == QEvent::ActivationChange && isActiveWindow())
        RunWhenIdle(*this, [this] {
            for (const auto& Project : FProjects) {
                Project->Manager.ReloadPhaseData();
                // These results were refused before. Now that the data has been read again, the
                // question is put once more.
                if (Project->AwaitsResults)
                    AskAboutRefusedResults(*this, *Project);
            }
            // The user may come back to a remote desktop session that was cut off.
            CheckWindowContexts(FCheckedSurface);
        });
}

// Saves what can be saved without asking when the session ends. Views with unsaved work can't be
// saved this way, so they alone are enough to make IsSaved false.
void TKnvOutMainForm::SaveForLogOff(QSessionManager& Session)
{
    bool IsSaved = TViewStorer::WithUnsavedWork(FProjects.AllViews()).empty();
    // The &= doesn't stop at the first failure, so every project gets its chance to save.
    for (const auto& Project : FProjects)
        IsSaved &= Project->Manager.UserFiles().SaveAll();
    // If the session allows no questions, holding it up would help nobody, and the program ends
    // with what was saved.
    if (IsSaved || !Session.allowsInteraction())
        return;
    Session.cancel();
    // Asks what to do, unless a dialog is open. When that has closed, saving may work again, and all windows
    // would close without a question.
    QMetaObject::invokeMethod(this, &QWidget::close, Qt::QueuedConnection);
}

// While the program is busy, nothing is closed and the window stays.
void TKnvOutMainForm::closeEvent(QCloseEvent* Event)
{
    if (!IsBusy())
        CloseAllProjects();
    // Tested again because closing the projects can ask questions and run events. The window stays
    // if that left the program busy or if the user kept a project.
    if (IsBusy() || !FProjects.IsEmpty()) {
        Event->ignore();
        return;
    }
    // Only now is it certain that the window closes.
    SaveFormPosition(*this);
    TInputProgramLink::InformOutputIsReady();
    Event->accept();
}
