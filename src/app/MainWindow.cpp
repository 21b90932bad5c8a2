#include "app/MainWindow.h"

#include "app/Disclaimer.h"
#include "app/ProjectWindow.h"
#include "app/RecentFilesMenu.h"
#include "app/Splash.h"
#include "app/StepsBar.h"
#include "core/text/Translate.h"
#include "platform/MessageChannel.h"
#include "platform/SettingsStore.h"
#include "widgets/CustomTabs.h"
#include "widgets/FormPosition.h"
#include "widgets/LanguageDialog.h"
#include "widgets/LoadingNotice.h"
#include "widgets/MessageBoxes.h"
#include "widgets/Pictures.h"
#include "widgets/UnitsSelector.h"
#include "windows/ViewArea.h"

#include <QApplication>
#include <QCloseEvent>
#include <QFileDialog>
#include <QMenuBar>
#include <QMessageBox>
#include <QMimeData>
#include <QOpenGLWidget>
#include <QPushButton>
#include <QScreen>
#include <QStatusBar>
#include <QTimer>
#include <QToolButton>
#include <QVBoxLayout>

namespace {

const QString OutputGroup = "Output", WorkDirName = "WorkDir";

const TEnumSet<TCallType, 12> OpenableCallTypes{
    catGeneratedMesh, catMeshPointSelection,      catWaterPreview,
    catPreview,       catCalculationResults,      catGeneratedMeshKNV2D,
    catGenerateLines, catCalculationResultsPhase, catPreviewIntermediateResults};

// Told to the input program when this one is ready for requests.
constexpr int ReadyMessage = 1195;

void InformOutputIsReady()
{
    QStringList Told;
    for (int Kind = ptUndefined + 1; Kind < ProjectTypeCount; ++Kind)
        if (const QString Program = InputProgramOf(TProjectType(Kind));
            !Program.isEmpty() && !Told.contains(Program)) {
            TMessageChannel::Send(Program, ReadyMessage, {}, 200);
            Told += Program;
        }
}

void TellNoProject()
{
    ShowWarningMessage(TranslateText("Unable to find project."), TranslateText("Warning"));
}

// The program loads, or waits for an answer of the user: nothing else may begin or close.
bool IsBusy()
{
    return TLoadingNotice::IsLoading() || QApplication::activeModalWidget();
}

} // namespace

TKnvOutMainForm::TKnvOutMainForm()
    : FReopen(new TRecentFilesMenu(this)), FUnitsSelector(new TUnitsSelector(this)),
      FStepsBar(new TStepsBar(this)), FCustomTabs(new TframeCustomTabs), FViews(new TViewArea)
{
    setWindowTitle(GetProgramInfo().Caption());
    setWindowIcon(SvkIcon("logo"));
    setAcceptDrops(true);
    FWorkDirectory = TSettingsStore::User().ReadString(OutputGroup, WorkDirName);
    FCurrentWorkDirectory = FWorkDirectory;

    CreateViewArea();
    CreateMenus();
    statusBar()->show();
    resize(screen()->availableSize() * 4 / 5);
    RestoreFormPosition(*this);
    OnUpdateMainForm();

    auto* ResultsChecker = new QTimer(this);
    connect(ResultsChecker, &QTimer::timeout, this, &TKnvOutMainForm::CheckIntermediateResults);
    ResultsChecker->start(1000);
    FCommunicator = std::make_unique<TOutputCommunicator>(
        [this](const TIOCommunicationData& Data) { OpenFromInputProgram(Data); }, IsBusy);
}

TKnvOutMainForm::~TKnvOutMainForm()
{
    FViews->disconnect(this);
    CloseAllProjects();
}

// --- Building the window

void TKnvOutMainForm::CreateViewArea()
{
    FCustomTabs->SetLook({.TabSpacing = 1,
                          .Normal = {.TextColor = Qt::white},
                          .Active = {.TextColor = Qt::white, .Bold = true}});
    // The strip offers nothing but the way back.
    FCustomTabs->OnBeforeUserTabChange = [this](int) {
        ReturnToInputProgram();
        return false;
    };

    connect(FViews, &TViewArea::Changed, this, &TKnvOutMainForm::OnUpdateMainForm);

    auto* Central = new QWidget;
    auto* Layout = new QVBoxLayout(Central);
    Layout->setContentsMargins({});
    Layout->setSpacing(0);
    Layout->addWidget(FCustomTabs);
    Layout->addWidget(FViews, 1);
    setCentralWidget(Central);
    // A window that gets its first OpenGL view when it is on the screen is taken away and made anew.
    (new QOpenGLWidget(Central))->hide();
}

void TKnvOutMainForm::CreateMenus()
{
    const auto HasProject = [this] { return !FProjects.empty(); };

    auto* File = new QMenu(TranslateText("&File"), this);
    QAction* Open = FCommands.Add(*File, {.Name = "mnuOpenProject",
                                          .Text = TranslateText("&Open project..."),
                                          .Shortcuts = {QKeySequence::Open},
                                          .Icon = "open",
                                          .Run = [this] { SelectProjectFile(); }});
    File->addMenu(FReopen);
    connect(FReopen, &TRecentFilesMenu::Chosen, this, &TKnvOutMainForm::OpenRecentFile);
    File->addSeparator();
    FCommands.Add(*File, {.Name = "mnuCloseActiveProject",
                          .Text = TranslateText("Close active p&roject"),
                          .Shortcuts = {Qt::CTRL | Qt::SHIFT | Qt::Key_W},
                          .IsEnabled = HasProject,
                          .Run = [this] { RemoveProject(ActiveProject()); }});
    FCommands.Add(*File, {.Name = "mnuCloseAllProjects",
                          .Text = TranslateText("Close &all projects"),
                          .IsEnabled = HasProject,
                          .Run = [this] { CloseAllProjects(); }});
    File->addSeparator();
    FCommands.Add(*File, {.Name = "mnuWorkDirectory",
                          .Text = TranslateText("Work &directory..."),
                          .Run = [this] { ChooseWorkDirectory(); }});
    File->addSeparator();
    FCommands
        .Add(*File, {.Name = "mnuExit",
                     .Text = TranslateText("E&xit"),
                     .Shortcuts = {QKeySequence::Quit},
                     .Run = [this] { close(); }})
        ->setMenuRole(QAction::QuitRole);

    QMenu* Window = FWindowMenu = new QMenu(TranslateText("&Window"), this);
    FCommands.Add(*Window, {.Name = "mnuDuplicateModelView",
                            .Text = TranslateText("D&uplicate model view"),
                            .IsEnabled = HasProject,
                            .Run = [this] {
                                if (TOpenProject* Project = ActiveProject())
                                    AddModelView(*Project);
                            }});
    FCommands.Add(*Window, {.Name = "mnuCloseWindow",
                            .Text = TranslateText("&Close window"),
                            .Shortcuts = {Qt::CTRL | Qt::Key_F4, Qt::CTRL | Qt::Key_W},
                            .IsEnabled = HasProject,
                            .Run = [this] { FViews->CloseActiveView(); }});
    Window->addSeparator();
    FCommands.Add(*Window, {.Name = "mnuCascade",
                            .Text = TranslateText("C&ascade"),
                            .IsEnabled = HasProject,
                            .Run = [this] { FViews->CascadeViews(); }});
    FCommands.Add(*Window, {.Name = "mnuTileHorizontally",
                            .Text = TranslateText("Tile &horizontally"),
                            .IsEnabled = HasProject,
                            .Run = [this] { FViews->TileViews(Qt::Horizontal); }});
    FCommands.Add(*Window, {.Name = "mnuTileVertically",
                            .Text = TranslateText("Tile &vertically"),
                            .IsEnabled = HasProject,
                            .Run = [this] { FViews->TileViews(Qt::Vertical); }});
    connect(Window, &QMenu::aboutToShow, this, [this] { FViews->ListViews(*FWindowMenu); });

    auto* Help = new QMenu(TranslateText("&Help"), this);
    FCommands.Add(*Help, {.Name = "mnuDisclaimer", .Text = TranslateText("&Disclaimer..."), .Run = [this] {
                              TFrmDisclaimer(TFrmDisclaimer::ToRead, this).exec();
                          }});
    FCommands.Add(*Help, {.Name = "mnuAbout", .Text = TranslateText("&About..."), .Run = [this] {
                              TFrmAbout(GetProgramInfo(), this).exec();
                          }});

    FMenus = std::make_unique<TMergedMenus>(
        *menuBar(), std::vector<TPlacedMenu>{{mpFile, File}, {mpWindow, Window}, {mpHelp, Help}});

    auto* Tools = addToolBar(TranslateText("Main tool bar"));
    Tools->setObjectName("ToolBar1");
    Tools->addAction(Open);
    auto* Units = new QToolButton;
    Units->setIcon(SvkIcon("units"));
    Units->setToolTip(TranslateText("Display units"));
    Units->setMenu(FUnitsSelector);
    Units->setPopupMode(QToolButton::InstantPopup);
    Units->setEnabled(false);
    connect(FUnitsSelector->menuAction(), &QAction::changed, Units,
            [this, Units] { Units->setEnabled(FUnitsSelector->menuAction()->isEnabled()); });
    Tools->addWidget(Units);
    FUnitsSelector->OnChange = [this] {
        for (TFrmMDIViewBase* View : FViews->ViewsOf(*ActiveProject()->Manager))
            View->UnitsChanged();
    };
    addToolBar(FStepsBar);
    for (QToolBar* Bar : {Tools, static_cast<QToolBar*>(FStepsBar)})
        Bar->setMovable(false);
    connect(FStepsBar, &TStepsBar::StepChosen, this, &TKnvOutMainForm::ChangeStep);

    // For support: the next start asks for the language again.
    constexpr auto AllKeys = Qt::CTRL | Qt::SHIFT | Qt::ALT;
    FCommands.AddKey({.Name = "ResetLanguage",
                      .Shortcuts = {AllKeys | Qt::Key_R, AllKeys | Qt::Key_F3},
                      .Run = [] { TFrmChooseLanguage::ResetLanguage(true); }});
}

// --- Following the views

TFrmMDIViewBase* TKnvOutMainForm::ActiveView() const
{
    return FViews->ActiveView();
}

TOpenProject* TKnvOutMainForm::ActiveProject() const
{
    const TFrmMDIViewBase* View = ActiveView();
    const auto Found = std::ranges::find_if(FProjects, [&](const auto& Project) {
        return View && Project->Manager.get() == &View->ProjectManager();
    });
    return Found == FProjects.end() ? nullptr : Found->get();
}

void TKnvOutMainForm::OnUpdateMainForm()
{
    const auto Left = std::ranges::find_if(
        FProjects, [&](const auto& Project) { return FViews->ViewsOf(*Project->Manager).empty(); });
    if (Left != FProjects.end()) {
        RemoveProject(Left->get()); // comes back here
        return;
    }
    FCommands.Update();
    FWindowMenu->menuAction()->setVisible(!FProjects.empty());
    OnActiveFormChanged();
}

void TKnvOutMainForm::OnActiveFormChanged()
{
    const TFrmMDIViewBase* View = ActiveView();
    const TOpenProject* Project = ActiveProject();
    const std::vector<TPlacedMenu> Menus = View ? View->Menus() : std::vector<TPlacedMenu>();
    for (const TPlacedMenu& Menu : Menus)
        if (Menu.Place == mpView)
            Menu.Menu->addMenu(FUnitsSelector); // once, however often
    FMenus->SetViewMenus(Menus);
    FStepsBar->ShowProject(Project ? Project->Manager.get() : nullptr);
    if (Project) {
        TGenInfo& Info = Project->Manager->DataModel().GenInfo;
        FUnitsSelector->SetConverters(&Info.PresentationUnits, &Info.StorageUnits);
    } else
        FUnitsSelector->SetConverters(nullptr, nullptr);
    statusBar()->clearMessage(); // was about another view
    SetupCustomTabs(Project);
}

// --- Opening

void TKnvOutMainForm::HandleStartupMessage(const QStringList& Arguments)
{
    // The input program says itself what to open.
    if (Arguments.value(0) != "@") {
        CloseAllSplashes();
        if (const auto Request = TProjectRequest::FromArguments(Arguments))
            LoadProject(*Request);
        else {
            if (!Arguments.isEmpty())
                TellNoProject();
            SelectProjectFile();
        }
    }
    InformOutputIsReady();
}

TOpenProject* TKnvOutMainForm::LoadProject(const TProjectRequest& Request)
{
    if (!OpenableCallTypes.Has(Request.CallType)) {
        ShowErrorMessage(TranslateText("Unknown Calltype"), TranslateText("Error"));
        return nullptr;
    }
    auto Project = std::make_unique<TOpenProject>();
    Project->ByInputProgram = Request.ByInputProgram;
    Project->InputLink = Request.InputLink;
    bool IsLoaded = false;
    QString Problems;
    {
        TLoadingNotice Notice(this);
        try {
            Project->Manager = std::make_unique<TProjectManager>(Request.FileName, Request.CallType);
            IsLoaded = Project->Manager->InitializeProject(Request.Step, std::ref(Notice));
            Problems = Project->Manager->Problems();
        } catch (const ESvkException& Error) {
            Problems = Error.Message();
        }
    }
    if (!Problems.isEmpty())
        ShowInfoMessage(Problems, TranslateText("Data model status"));
    if (!IsLoaded)
        return nullptr;

    FCurrentWorkDirectory = Project->Manager->ProjectDir().HomeProjectDir();
    FProjects.push_back(std::move(Project));
    AddModelView(*FProjects.back());
    return FProjects.back().get();
}

void TKnvOutMainForm::AddModelView(TOpenProject& Project)
{
    auto* View = new TProjectWindow(*Project.Manager);
    connect(View, &TFrmMDIViewBase::HintChanged, statusBar(),
            [this](const QString& Text) { statusBar()->showMessage(Text); });
    FViews->AddView(View);
}

void TKnvOutMainForm::SelectProjectFile()
{
    const QString FileName = QFileDialog::getOpenFileName(
        this, TranslateText("Open project"), FCurrentWorkDirectory, ProjectNameFilters().join(";;"), nullptr,
        QFileDialog::HideNameFilterDetails);
    if (FileName.isEmpty())
        return;
    if (const auto Request = TProjectRequest::FromFile(FileName))
        LoadProject(*Request);
    else
        TellNoProject();
}

void TKnvOutMainForm::OpenRecentFile(const QString& Entry)
{
    if (const auto Request = TProjectRequest::FromRecentEntry(Entry))
        LoadProject(*Request);
    else
        TellNoProject();
}

void TKnvOutMainForm::OpenDroppedFiles(const QStringList& FileNames)
{
    // A project and its data folder are often dropped together.
    std::vector<TProjectRequest> Requests;
    for (const QString& FileName : FileNames)
        if (const auto Request = TProjectRequest::FromFile(FileName);
            Request && std::ranges::find(Requests, *Request) == Requests.end())
            Requests.push_back(*Request);
    if (Requests.empty())
        TellNoProject();
    for (const TProjectRequest& Request : Requests)
        LoadProject(Request);
}

void TKnvOutMainForm::OpenFromInputProgram(const TIOCommunicationData& Data)
{
    BringWindowToFront(*this);
    const auto Request = TProjectRequest::FromInputProgram(Data);
    if (Request)
        SignalInputProjectAccepted(Data.InputName);
    if (Request && Request->CallType == catUndefined) {
        ShowErrorMessage(
            TranslateFormat(
                "This application does not support opening the%sspecified project %s with call type %d", "\n",
                Data.ProjectName, int(Data.CallType)),
            TranslateText("Error"));
        return;
    }
    if (Request && LoadProject(*Request))
        return;
    constexpr int CodeOfIntermediateResults = 13;
    if (Data.CallType == CodeOfIntermediateResults)
        ShowWarningMessage(
            TranslateText("The intermediate results are no longer available (Perhaps the phase "
                          "calculation has been finished)."),
            TranslateText("Preview intermediate results"));
    else if (!Request)
        TellNoProject();
}

void TKnvOutMainForm::ChooseWorkDirectory()
{
    const QString Folder =
        QFileDialog::getExistingDirectory(this, TranslateText("Choose work directory"), FWorkDirectory);
    if (Folder.isEmpty())
        return;
    FWorkDirectory = FCurrentWorkDirectory = Folder;
    TSettingsStore::User().WriteString(OutputGroup, WorkDirName, Folder);
}

void TKnvOutMainForm::dragEnterEvent(QDragEnterEvent* Event)
{
    if (Event->mimeData()->hasUrls())
        Event->acceptProposedAction();
}

void TKnvOutMainForm::dropEvent(QDropEvent* Event)
{
    QStringList FileNames;
    for (const QUrl& Url : Event->mimeData()->urls())
        FileNames += Url.toLocalFile();
    Event->acceptProposedAction();
    // The program that the files come from waits for the end of this event.
    QTimer::singleShot(0, this, [this, FileNames] { OpenDroppedFiles(FileNames); });
}

// --- Another step

void TKnvOutMainForm::ChangeStep(int Step, int Phase)
{
    TOpenProject* Project = ActiveProject();
    if (!Project)
        return;
    TChangeStepErrorType Error = ceNone;
    {
        TLoadingNotice Notice(this);
        Error = Step < 0 ? Project->Manager->SetPhase(Phase, std::ref(Notice))
                         : Project->Manager->SetStep(Step, std::ref(Notice));
    }
    // Before it loads the project tells its views to let go of the step, which is still there when that
    // fails.
    if (Error == ceNone || Error == ceDataModelError)
        for (TFrmMDIViewBase* View : FViews->ViewsOf(*Project->Manager))
            View->ReInitializeDisplay();
    if (Error != ceNone)
        HandleChangeStepError(Error, *Project);
    OnActiveFormChanged();
    if (TFrmMDIViewBase* View = ActiveView())
        View->setFocus();
}

void TKnvOutMainForm::HandleChangeStepError(TChangeStepErrorType Error, TOpenProject& Project)
{
    if (Error == ceStepNotFound) {
        ShowErrorMessage(TranslateText("The selected calculation step was not found."),
                         TranslateText("Error"));
        return;
    }
    if (Error == ceDataModelError) {
        // The former step is still there. No problems: the user stopped loading.
        if (const QString Problems = Project.Manager->Problems(); !Problems.isEmpty())
            ShowInfoMessage(Problems, TranslateText("Data model status"));
        return;
    }
    QMessageBox Question(QMessageBox::Question, TranslateText("Modified project"),
                         TranslateText("The project has been modified."), QMessageBox::NoButton, this);
    const auto* Reload = Question.addButton(TranslateText("&Reload"), QMessageBox::AcceptRole);
    Question.setEscapeButton(Question.addButton(TranslateText("&Continue"), QMessageBox::RejectRole));
    const auto* Close = Question.addButton(TranslateText("C&lose"), QMessageBox::DestructiveRole);
    Question.exec();
    if (Question.clickedButton() == Reload) {
        const TProjectRequest Request{Project.Manager->ProjectDir().Project(), -1, catCalculationResultsPhase,
                                      Project.ByInputProgram, Project.InputLink};
        if (LoadProject(Request))
            RemoveProject(&Project);
    } else if (Question.clickedButton() == Close)
        RemoveProject(&Project);
}

// --- Closing

void TKnvOutMainForm::RemoveProject(const TOpenProject* Project)
{
    const auto Found = std::ranges::find(FProjects, Project, &std::unique_ptr<TOpenProject>::get);
    if (Found == FProjects.end())
        return;
    // Out of the list first: closing a view asks which project is active now.
    const std::unique_ptr<TOpenProject> Closing = std::move(*Found);
    FProjects.erase(Found);
    FReopen->Add(Closing->Manager->FileListText());
    FViews->DeleteViewsOf(*Closing->Manager);
}

void TKnvOutMainForm::CloseAllProjects()
{
    while (!FProjects.empty())
        RemoveProject(FProjects.back().get());
}

void TKnvOutMainForm::closeEvent(QCloseEvent* Event)
{
    if (IsBusy()) {
        Event->ignore();
        return;
    }
    SaveFormPosition(*this);
    CloseAllProjects();
    InformOutputIsReady();
    Event->accept();
}

void TKnvOutMainForm::CheckIntermediateResults()
{
    if (IsBusy())
        return;
    for (const auto& Project : FProjects) {
        const TProjectManager& Manager = *Project->Manager;
        if (Manager.CallType() != catPreviewIntermediateResults ||
            Project->IgnoreMissingIntermediateResults || QDir(Manager.ProjectDir().HomeProjectDir()).exists())
            continue;
        Project->IgnoreMissingIntermediateResults = true;
        if (AskYesNo(TranslateText("The intermediate results are no longer available (Perhaps the phase "
                                   "calculation has been finished).") +
                         '\n' + TranslateText("Do you want to close the project?"),
                     Manager.ProjectName()))
            RemoveProject(Project.get());
        return; // the list may have changed
    }
}

// --- Back to the input program

void TKnvOutMainForm::SetupCustomTabs(const TOpenProject* Project)
{
    FCustomTabs->ClearTabs();
    FCustomTabs->SetActiveTabIndex(FCustomTabs->AddTab(TranslateText("Output"), 0xE98300));
    FCustomTabs->AddSeparatorTab();
    const TCallType CallType =
        Project && Project->ByInputProgram ? Project->Manager->CallType() : catUndefined;
    const bool IsPreview = CallType == catGeneratedMesh || CallType == catWaterPreview ||
                           CallType == catPreview || CallType == catGeneratedMeshKNV2D ||
                           CallType == catGenerateLines || CallType == catPreviewIntermediateResults;
    if (CallType == catMeshPointSelection || IsPreview)
        FCustomTabs->AddTab(TranslateText(IsPreview ? "Close" : "Update"), 0x69BE28);
    FCustomTabs->setVisible(CallType == catMeshPointSelection || IsPreview);
}

void TKnvOutMainForm::ReturnToInputProgram()
{
    const TOpenProject* Project = ActiveProject();
    if (!Project)
        return;
    const QString InputLink = Project->InputLink;
    RemoveProject(Project);
    SignalInputUpdate(InputLink);
    if (FProjects.empty())
        close();
}
