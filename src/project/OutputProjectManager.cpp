/*
 * Ties one open project to the parts that its views share, loads and saves the user's files, and
 * turns changes of step, name and units into events. The parts live in TParts, which is built with
 * the manager; ModelLoaded fills them and registers with UserFiles what is to be saved, and Close
 * fires OnClosing before it saves. Step and name changes update the page frame before the views
 * are notified, and a TViewHold can postpone that refresh. A work project takes the same path but
 * leaves ModelLoaded early, so it registers no files.
 */
#include "project/OutputProjectManager.h"

#include "catalogue/ColorManager.h"
#include "core/text/TextCodecs.h"
#include "core/text/Translate.h"
#include "core/text/Xml.h"
#include "curves/CurvesManager.h"
#include "curves/GraphList.h"
#include "entities/selection/SelectionManager.h"
#include "entities/tree/EntityModel.h"
#include "loading/projects/UserFilePlaces.h"
#include "materials/MaterialList.h"
#include "model/LostPlaces.h"
#include "printing/PrintContext.h"
#include "project/LastChoices.h"
#include "project/OpenCuts.h"
#include "project/UserFiles.h"
#include "project/views/StoredViewList.h"
#include "render/RenderSettings.h"
#include "visualization/annotations/PlotAnnotationPersister.h"
#include "visualization/settings/GlobalSettings.h"

#include <QDir>

using TSeverity = TProjectProblem::TSeverity;

namespace {

// Loading and saving both use this, so an annotation has the same XML form in either direction,
// with lengths in the project's own unit.
QByteArray ItemOf(const TPlotAnnotation& Annotation, const TModelPlaces& Places)
{
    return WriteXmlItem(
        [&](QXmlStreamWriter& Writer) { TPlotAnnotationPersister::SaveToXML(Annotation, Writer, Places); },
        Places.UnitOfLength());
}

// Reads the caption from the XML, so it needs no loaded annotation. A caption "Wall" gives
// "Annotation: Wall", an empty one just "Annotation".
QString NameOfLost(const TXmlNode& Annotation)
{
    const QString Caption = Annotation.String(u"Caption");
    return Caption.isEmpty() ? TranslateText("Annotation") : TranslateText("Annotation") + ": " + Caption;
}

TPlotFrameData PlotFrameOf(const TOutputProjectManager& Project, const QString& UserName)
{
    return {.UserName = UserName,
            .ProjectFileName = Project.ProjectCaption(),
            .ProjectDirectory = QFileInfo(Project.HomeProjectFileName()).path(),
            .SorvikTitle = TranslateText("Finite element analysis of soil and structures"),
            .ProductName = TranslateText("Output"),
            .Version = ProgramVersion()};
}

} // namespace

// Members are built from top to bottom and destroyed in reverse. UserFiles therefore goes first,
// while the lists and managers that its entries refer to still exist. Keep that order when adding
// a part.
struct TOutputProjectManager::TParts
{
    // Runs while the project's FParts is still null, so nothing called from here may use an
    // accessor such as Model() or PrintContext(). The base class and FOptions are ready by then,
    // because they are initialized earlier.
    explicit TParts(TOutputProjectManager& Project)
        : Model(Project.DataModel(), Project.ProjectDir()),
          PrintContext(PlotFrameOf(Project, Project.FOptions.UserName), Project.ProjectName()),
          CurvesManager(Project), SelectionManager(Project.DataModel())
    {
    }

    void WriteHISAndSIS(TOutputProjectManager& Project, const QString& Folder);
    TUserFile::TWrite PrepareAnnotations(const TProjectManager& Project, const QString& Folder);

    TEntityModel Model;
    TColorManager ColorManager;
    TOpenGLRenderSettings RenderSettings;
    TPrintContext PrintContext;
    TLastChoices LastChoices;
    TOpenCuts OpenCuts;
    TStoredViewList StoredViewList;
    TPlotAnnotationList GlobalPlotAnnotations;
    TXmlListFile AnnotationsFile{"PlotAnnotations"};
    // Annotations that found no place in the present model, kept as the XML they were read from.
    // PrepareAnnotations writes them back, so they survive until the user deletes them.
    TLostItems LostAnnotations;
    // The owner of the deletion callback. A TProjectProblem carries only a weak pointer to it, so
    // a message that is still open after the project has gone finds it expired instead of calling
    // into a destroyed manager.
    std::shared_ptr<const std::function<void()>> DeleteLostItems;
    TCurvesManager CurvesManager;
    TSelectionManager SelectionManager;
    int LostPointCount = 0; // Close tells it, because no message box may open while a file is saved
    TEventLink SelectionHint, ChartProblem;
    TUserFiles UserFiles; // last, because it reads all of these
};

TOutputProjectManager::TOutputProjectManager(const QString& ProjectFileName, TCallType CallType,
                                             TOptions Options)
    : TProjectManager(ProjectFileName, CallType), FOptions(std::move(Options)),
      FParts(std::make_unique<TParts>(*this))
{
    DataModel().ShowStressForNonPorous = GlobalSettings().IsOn(TGlobalSettings::StressForNonporus);
    FParts->SelectionHint = SelectionManager().OnHint.AddHandler([this](const QString& Text) {
        OnProblem.Notify({TSeverity::Information, TranslateText("Hint"), Text});
    });
    FParts->ChartProblem = CurvesManager().OnProblem.AddHandler(
        [this](const QString& Text) { ReportError(TranslateText("Charts"), Text); });
}

TOutputProjectManager::~TOutputProjectManager()
{
    // Saving needs FParts, which is destroyed right after this body, so this cannot be left to the
    // base class.
    Close();
}

std::unique_ptr<TOutputProjectManager> TOutputProjectManager::GetWorkProject() const
{
    const TCodePageInUse CodePage(ProjectDir().CodePage());
    auto Work = std::make_unique<TOutputProjectManager>(
        FileName(), CallType(), TOptions{.OpenMode = smAutomation, .UserName = FOptions.UserName});
    // Must be set before the caller initializes the project, because ModelLoaded reads it: to put
    // the units back, and to leave before it would load the annotations. That is why these are
    // assigned here.
    Work->FIsWorkProject = true;
    Work->DataModel().Structures.ShareIDs(DataModel().Structures);
    Work->DataModel().CalculatedResults = DataModel().CalculatedResults;
    Work->DataModel().ShowStressForNonPorous = DataModel().ShowStressForNonPorous;
    Work->FBackupUnits = DataModel().GenInfo.PresentationUnits; // for ModelLoaded
    Work->FParts->ColorManager.Assign(FParts->ColorManager);
    Work->FParts->RenderSettings = FParts->RenderSettings;
    Work->FParts->GlobalPlotAnnotations.Assign(FParts->GlobalPlotAnnotations); // the file lacks the latest
    return Work;
}

// --- What the views share

TEntityModel& TOutputProjectManager::Model()
{
    return FParts->Model;
}

TSelectionManager& TOutputProjectManager::SelectionManager()
{
    return FParts->SelectionManager;
}

TCurvesManager& TOutputProjectManager::CurvesManager()
{
    return FParts->CurvesManager;
}

TPlotAnnotationList& TOutputProjectManager::GlobalPlotAnnotations()
{
    return FParts->GlobalPlotAnnotations;
}

TStoredViewList& TOutputProjectManager::StoredViewList()
{
    return FParts->StoredViewList;
}

TOpenCuts& TOutputProjectManager::OpenCuts()
{
    return FParts->OpenCuts;
}

TColorManager& TOutputProjectManager::ColorManager()
{
    return FParts->ColorManager;
}

TOpenGLRenderSettings& TOutputProjectManager::RenderSettings()
{
    return FParts->RenderSettings;
}

TLastChoices& TOutputProjectManager::LastChoices()
{
    return FParts->LastChoices;
}

TPrintContext& TOutputProjectManager::PrintContext()
{
    return FParts->PrintContext;
}

TUserFiles& TOutputProjectManager::UserFiles()
{
    return FParts->UserFiles;
}

// --- Opening

void TOutputProjectManager::ModelLoaded()
{
    // From here on Close fires OnClosing and saves; a project that never got this far closes
    // without either.
    FIsOpen = true;
    if (!Problems().isEmpty())
        ProblemsFound(Problems()); // the project opens without these results
    NameProject();
    if (FIsWorkProject) {
        // Loading has set the units of the project file. FBackupUnits still holds those that
        // GetWorkProject copied from the project on display, so the work project goes on with the
        // units that the user sees.
        DataModel().GenInfo.PresentationUnits = FBackupUnits;
        DisplayUnitsChanged();
    }
    // The starting point for the next DisplayUnitsChanged, which passes it on as the former units.
    FBackupUnits = DataModel().GenInfo.PresentationUnits;
    QStringList LostNames;
    if (!CurvesManager().InitializeProject())
        ReportError(TranslateText("Curve points"), TranslateFormat("Could not read %s", ProjectDir().NSL()));
    // Hands over a pointer to a list that the curves manager owns. That manager is declared before
    // the selection manager in TParts and so outlives it.
    SelectionManager().SetNodeStressPointList(&CurvesManager().NodeStressPointList());
    if (CallType() == catMeshPointSelection) {
        SelectionManager().SetNodeSelectionMode(nsmPreCalc);
        const auto [Problems, LostCount, IsInDoubt] = SelectionManager().ReadHISAndSIS(ProjectDir());
        for (const QString& Problem : Problems)
            ReportError(TranslateText("Error"), Problem);
        if (LostCount > 0)
            LostNames += TranslateFormat("Selected points: %d", LostCount);
        if (IsInDoubt)
            OnProblem.Notify({TSeverity::Information, TranslateText("Modified project"),
                              TranslateText("The mesh has changed since points were selected for curves. "
                                            "Check that these are still the right ones.")});
    }
    // Leaving here is what keeps a work project from saving: without FollowUserFiles its UserFiles
    // has no entries.
    if (FIsWorkProject)
        return;
    LoadGlobalPlotAnnotations();
    // Comes after the annotations are loaded, so that filling their list does not pass for a
    // change by the user.
    FollowUserFiles();
    ReportLostItems(LostNames + CurvesManager().LostPoints().Names + FParts->LostAnnotations.Names);
}

void TOutputProjectManager::ReportLostItems(const QStringList& Names)
{
    if (Names.isEmpty())
        return;
    const QString Message = FirstLostPlacesMessage(HomeProjectFileName(), Places().Mesh(), Names);
    if (Message.isEmpty())
        return;
    // As long as LostAnnotations has items, each save writes them back. They are cleared first,
    // and the notification then tells UserFiles that the annotations have changed, so that the
    // file is written without them.
    FParts->DeleteLostItems = std::make_shared<const std::function<void()>>([this] {
        FParts->LostAnnotations = {};
        GlobalPlotAnnotations().OnChanged.Notify();
        CurvesManager().DeleteLostPoints();
    });
    // Only lost curve points and annotations are kept and can be deleted. If the names consist of
    // just "Selected points: 3", the message offers no deletion.
    const bool CanDelete =
        !CurvesManager().LostPoints().Items.empty() || !FParts->LostAnnotations.Items.empty();
    OnProblem.Notify({TSeverity::Information, TranslateText("Modified project"), Message,
                      CanDelete ? FParts->DeleteLostItems : nullptr});
}

void TOutputProjectManager::LoadGlobalPlotAnnotations()
{
    const TModelPlaces Places = this->Places();
    const bool IsIntact = FParts->AnnotationsFile.Load(
        ProjectDir().PlaceOf(".ANT"), [&](const QByteArray& Item) -> std::optional<QByteArray> {
            QString Error;
            const TXmlNode Element =
                TXmlNode::ParseLeniently(WithLengthsIn(Places.UnitOfLength(), Item), Error);
            // Places counts the losses over all items, so only the difference tells whether this
            // one lost its place: 2 before and 3 after means that it did. Such an item is kept and
            // returned unchanged, even if an annotation could be made from it.
            const int LostBefore = Places.LostCount();
            auto Annotation = Element.IsNamed(u"Annotation")
                                  ? TPlotAnnotationPersister::LoadFromXML(Element, Places)
                                  : nullptr;
            if (Places.LostCount() > LostBefore) {
                FParts->LostAnnotations.Add(NameOfLost(Element), Item);
                return Item;
            }
            // Neither lost nor readable, such as an element of another name: there is nothing to
            // keep.
            if (!Annotation)
                return {};
            return ItemOf(GlobalPlotAnnotations().Add(std::move(Annotation)), Places);
        });
    if (!IsIntact)
        ReportError(TranslateText("Plot-annotations"),
                    TranslateText("Unable to load the global plot-annotations."));
}

void TOutputProjectManager::LoadStoredViews()
{
    if (!StoredViewList().LoadFromFile(ProjectDir().PlaceOf(".SVS")))
        ReportError(TranslateText("View settings"), TranslateText("Unable to load the view setting"));
}

// --- The user's files

void TOutputProjectManager::FollowUserFiles()
{
    UserFiles().OnFailed = std::bind_front(&TOutputProjectManager::ReportError, this);
    if (CallType() == catMeshPointSelection)
        UserFiles()
            .Add(TranslateText("Saving HIS and SIS"), SelectionManager().OnSelectionChanged,
                 [this](const QString& Folder) {
                     // Writes at once and returns an empty step, unlike the annotations below,
                     // which are only collected here and written by the function that is returned.
                     FParts->WriteHISAndSIS(*this, Folder);
                     return [] {};
                 })
            .SetAtStake(); // closing corrects numbers that a new mesh has changed
    UserFiles().Add(TranslateText("Curve points"), CurvesManager().NodeStressPointList().OnChanged,
                    std::bind_front(&TCurvesManager::PrepareSave, &CurvesManager()));
    UserFiles().Add(TranslateText("Charts"), CurvesManager().OnGraphsChanged, [this](const QString& Folder) {
        return CurvesManager().PrepareGraphs().PrepareSave(Folder);
    });
    // Without std::cref, bind_front would try to copy the whole project manager. The raw pointer
    // to the parts stays valid, because UserFiles is itself one of them.
    UserFiles().Add(TranslateText("Plot-annotations"), GlobalPlotAnnotations().OnChanged,
                    std::bind_front(&TParts::PrepareAnnotations, FParts.get(), std::cref(*this)));
    UserFiles().Add(TranslateText("View settings"), StoredViewList().OnChanged,
                    [this](const QString& Folder) {
                        return StoredViewList().PrepareSave(PlaceToSave(*this, ".SVS", Folder), Folder);
                    });
}

void TOutputProjectManager::TParts::WriteHISAndSIS(TOutputProjectManager& Project, const QString& Folder)
{
    std::ignore = PlaceToSave(Project, ".HIS", Folder); // throws if it must
    TProjectDir& Files = Project.WritableProjectDir();
    // The numbers can be written as they are when the files go to another folder or when the model
    // is not modified. Otherwise the rest of this method translates them to the new mesh.
    if (!Folder.isEmpty() || Project.Watch().StateOfModel() != TProjectState::Modified)
        return SelectionManager.WriteHISAndSIS(Files, Folder);
    // The input program has made another mesh meanwhile, whose numbers the kernel needs.
    TOutputProjectManager Present(Project.FileName(), Project.CallType());
    // Set before initializing, so that this second manager stops early in ModelLoaded and does not
    // follow the user's files as well.
    Present.FIsWorkProject = true;
    // Happens before the first write, so a new model that cannot be opened leaves the selection
    // files as they were.
    if (!Present.InitializeProject(0))
        throw ESelectionFiles(Present.Problems());
    // Writes the points with their old numbers first, so that the new model can read them back
    // together with their places and find its own numbers there. If the point at node 120 is node
    // 134 in the new mesh, the second write below stores 134.
    SelectionManager.WriteHISAndSIS(Files);
    const auto Read = Present.SelectionManager().ReadHISAndSIS(Files, SelectionManager.PlacesOfPoints());
    // A later save that loses nothing must not reset the count, since Close has yet to report it.
    if (Read.LostCount > 0)
        LostPointCount = Read.LostCount;
    Present.SelectionManager().WriteHISAndSIS(Files);
}

TUserFile::TWrite TOutputProjectManager::TParts::PrepareAnnotations(const TProjectManager& Project,
                                                                    const QString& Folder)
{
    const TModelPlaces Places = Project.Places();
    // The lost items come first and unchanged, followed by the present annotations, so a save
    // never drops what merely has no place in this model.
    std::vector<QByteArray> Items = LostAnnotations.Items;
    for (const auto& Annotation : GlobalPlotAnnotations)
        Items.push_back(ItemOf(*Annotation, Places));
    return AnnotationsFile.PrepareSave(PlaceToSave(Project, ".ANT", Folder), Items, Folder);
}

void TOutputProjectManager::Close()
{
    // The flag is set before anything else, so a second call returns at once, be it from the
    // destructor or from a handler of OnClosing.
    if (std::exchange(FIsClosed, true) || !FIsOpen)
        return;
    // The views go first, so that what they still change while closing is saved. The lost points
    // are told last, because the count may only arise during that save.
    OnClosing.Notify();
    UserFiles().Close();
    if (FParts->LostPointCount > 0)
        OnProblem.Notify({TSeverity::Information, TranslateText("Modified project"),
                          LostPlacesMessage(FParts->LostPointCount)});
}

// --- Steps, units and the views

void TOutputProjectManager::StepLoaded()
{
    NameStep();
    // Both selections refer to elements of the former step and must be gone before the views
    // refresh.
    SelectionManager().HighLightClear();
    SelectionManager().RemoveAllElements();
}

void TOutputProjectManager::NameStep()
{
    if (Caption() != PrintContext().PlotFrame.Data().ProjectFileName) // it was outdated, or is now
        NameProject();
    PrintContext().PlotFrame.SetStep(Step());
    // HasStep is asked first, so the phase is looked up only when there is a step; otherwise the
    // description becomes empty.
    const bool HasPhase = HasStep() && !GetPhaseStepDescription().isEmpty(); // a mesh has none
    PrintContext().Phase = HasPhase ? PhaseList().GetPhase(Phase())->Description() : QString();
}

void TOutputProjectManager::StepChangeEnded()
{
    if (!HasStep())
        StepLoaded(); // nothing may refer to the step that was lost
    ReInitializeViews();
}

void TOutputProjectManager::PhasesReloaded()
{
    CurvesManager().LoadWaitingGraphs();
    NameProject();
    NameStep();
    ReInitializeViews();
}

void TOutputProjectManager::NameProject()
{
    PrintContext().PlotFrame.SetProject(Caption(), QFileInfo(HomeProjectFileName()).path());
    PrintContext().Description = ProjectData().Title.isEmpty() ? ProjectName() : ProjectData().Title;
}

QString TOutputProjectManager::WithFolder(const QString& Caption) const
{
    return FFolderInCaption.isEmpty() ? Caption
                                      : Caption + " (" + QDir::toNativeSeparators(FFolderInCaption) + ')';
}

void TOutputProjectManager::TellApartBy(const QString& Folder)
{
    // Setting the same folder again refreshes nothing. The project directory is passed back as it
    // is, since only the caption changes.
    if (std::exchange(FFolderInCaption, Folder) == Folder)
        return;
    PrintContext().PlotFrame.SetProject(Caption(), PrintContext().PlotFrame.Data().ProjectDirectory);
    OnTitlesOutdated.Notify();
}

void TOutputProjectManager::FollowName()
{
    // Without a look at the project's folder, which may be on a slow server.
    const TPlotFrameData& Shown = PrintContext().PlotFrame.Data();
    // cleanPath drops a trailing slash, so "C:/Jobs/Dam/" matches the "C:/Jobs/Dam" that
    // NameProject got from QFileInfo::path. An empty folder cannot be compared, and then the
    // caption alone decides.
    const QString Folder = QDir::cleanPath(ProjectDir().HomeProjectDir());
    if (Caption() == Shown.ProjectFileName && (Folder.isEmpty() || Folder == Shown.ProjectDirectory))
        return;
    NameProject();
    ReInitializeViews();
}

void TOutputProjectManager::ReInitializeViews()
{
    // While a hold exists, a refresh is only remembered, so ten step changes in a report leave one
    // flag. Without a hold the flag is cleared before the events fire.
    FAreViewsOutdated = AreViewsHeld();
    if (AreViewsHeld())
        return;
    OnViewsOutdated.Notify();
    OnTitlesOutdated.Notify();
}

TOutputProjectManager::TViewHold::TViewHold(TOutputProjectManager& Project) : FProject(Project)
{
    ++FProject.FHoldCount;
}

// Holds may nest. With two of them, the first to end lowers the count to 1, and ReInitializeViews
// just keeps the flag; the second reaches 0 and fires the events. A handler may throw, and without
// noexcept(false) that would terminate the program.
TOutputProjectManager::TViewHold::~TViewHold() noexcept(false)
{
    --FProject.FHoldCount;
    if (FProject.FAreViewsOutdated)
        FEnd.Run([this] { FProject.ReInitializeViews(); });
}

void TOutputProjectManager::DisplayUnitsChanged()
{
    const TUnitConverter& Units = DataModel().GenInfo.PresentationUnits;
    // The materials have their own copy of the units, which must be up to date before the handlers
    // run.
    DataModel().Materials->CopyPresentationUnitsFrom(Units);
    // exchange stores the new units before any handler runs and returns the former ones, which
    // live until Notify is done. A second change thus starts from the right units.
    OnUnitsChanged.Notify(std::exchange(FBackupUnits, Units), Units);
}

void TOutputProjectManager::SetShowStressForNonPorous(bool Value)
{
    if (std::exchange(DataModel().ShowStressForNonPorous, Value) == Value)
        return;
    // Must come before the refresh, or the views would query values cached under the former
    // setting.
    ResultData().ModelChanged();
    ReInitializeViews();
}

std::vector<TStressPoint> TOutputProjectManager::GetSelectedStressPoints() const
{
    // Goes through FParts, because the accessors are not const. Curve points that are nodes have
    // no stress point and are skipped; a point that is in both lists appears twice.
    std::vector<TStressPoint> Points;
    if (CallType() == catMeshPointSelection)
        std::ranges::copy(FParts->SelectionManager.StressPoints(), std::back_inserter(Points));
    if (FParts->SelectionManager.SelectsCurvePoints())
        for (const TNodeStressPoint& Point : FParts->CurvesManager.NodeStressPointList())
            if (Point.StressPoint())
                Points.push_back(Point.StressPoint());
    return Points;
}

// --- Problems

TProjectProblem TOutputProjectManager::ProblemToShow() const
{
    // Without a readable project file the text explains a failure. Otherwise the project is usable
    // and the same text is only information about its state.
    if (!IsProjectFileRead())
        return {TSeverity::Error, TranslateText("Error"), Problems()};
    return {TSeverity::Information, TranslateText("Data model status"), Problems()};
}

void TOutputProjectManager::ProblemsFound(const QString& Text)
{
    OnProblem.Notify({TSeverity::Information, TranslateText("Data model status"), Text});
}

void TOutputProjectManager::ReportError(const QString& Caption, const QString& Text)
{
    OnProblem.Notify({TSeverity::Error, Caption, Text});
}
