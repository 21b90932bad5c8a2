/*
 * Runs a plot window from its setup to its closing and keeps scene, panels and menus in step with
 * the document. Changes arrive through Redraw, which starts a single-shot timer; its timeout leads
 * through DrawWhenSeen to DrawPlot, which updates the scene, then the panels and finally the menu
 * states. FIsDrawing is set while the scene is updated, and IsModelReady, which tests it, holds
 * back keys, popup menus and plot input. A covered window does not draw on the timeout and catches
 * up when it is uncovered.
 */
#include "views/window/FrmVisualization.h"

#include "catalogue/ReportCatalogue.h"
#include "core/program/Toggles.h"
#include "core/text/Translate.h"
#include "entities/tree/EntityRegistry.h"
#include "forces/ElementStresses.h"
#include "project/OpenCuts.h"
#include "project/OutputProjectManager.h"
#include "project/ResultMenuData.h"
#include "views/annotations/ViewAnnotations.h"
#include "views/panels/Plot.h"
#include "views/panels/ViewPanels.h"
#include "views/panels/ViewStatusBar.h"
#include "visualization/settings/GlobalSettings.h"
#include "widgets/Pictures.h"
#include "windows/OutputViewList.h"
#include "windows/ViewArea.h"
#include "windows/ViewFactory.h"
#include "windows/ViewHost.h"

#include <QApplication>
#include <QKeyEvent>
#include <QScopedValueRollback>
#include <QVBoxLayout>

namespace {

// How often a view that must wait for its project tries again.
constexpr std::chrono::milliseconds RetryInterval(50);

} // namespace

TFrmVisualization::TFrmVisualization(TViewHost& Host, std::unique_ptr<TVisualizationData> ADocument,
                                     std::span<const TMenuRule> MenuRules)
    : TFrmMDIViewBase(Host, std::move(ADocument)), FPanels(new TViewPanels(Document())),
      FStatusBar(new TViewStatusBar), FMenuRules(MenuRules),
      FModelTables(*this, ProjectManager(), Host.ViewFactory())
{
    auto* Layout = new QVBoxLayout(this);
    Layout->setContentsMargins({});
    Layout->setSpacing(0);
    // SetCovered hides the panels. Keeping their space in the layout leaves the status bar in
    // place and spares the plot a resize each time.
    QSizePolicy Policy = FPanels->sizePolicy();
    Policy.setRetainSizeWhenHidden(true);
    FPanels->setSizePolicy(Policy);
    Layout->addWidget(FPanels, 1);
    Layout->addWidget(FStatusBar);
    setFocusProxy(&FPanels->PlotPanel());

    FRedrawTimer.setSingleShot(true);
    connect(&FRedrawTimer, &QTimer::timeout, this, &TFrmVisualization::DrawWhenSeen);
}

TFrmVisualization::~TFrmVisualization() = default;

// --- Opening and closing

void TFrmVisualization::Initialize()
{
    TDisplayManager& Display = Document().DisplayManager();
    if (!FDialogs.LoadResults(Display.DisplayType(), Display.Parameter))
        Display.SetDisplayType(ReportCatalogue()[riConnectivityPlot]); // it needs no results
    ApplyProjectKind();
    TFrmMDIViewBase::Initialize();

    FDialogs.Initialize();
    BuildManipulatorList();
    AddAnnotationGroup(*this);
    FCommands.BindMenuItems();
    InitializeControls();
    FMenus.Build(Display, [this](TPlotType Type) { FCommands.UpdatePlotType(Type); });
    // Action gives null for an item that the menus of this view lack, hence the test before the
    // text is changed.
    if (QAction* Structures = FMenus.Action(mnuStructures);
        Structures && ProjectManager().ProjectType() == ptSorvik3DVarmon)
        Structures->setText(TranslateText("Heat pipe chart"));
    if (QAction* Cut = FMenus.Action(mnuCrossSection); Cut && !Document().Is3D())
        Cut->setText(TranslateText("&Cross section"));
    connect(&FMenus.ResultMenus(), &TResultMenus::Chosen, this,
            [this](const TReportInformation& Entry, TResultParameter Parameter) {
                if (!IsClosed())
                    FCommands.HandleReportInformationClicked(Entry, Parameter);
            });

    ConnectPanels();
    FollowDocument();
    FTools.Start();
    FDialogs.UpdatePlasticPointsDialog();
    RefreshMenus();
    DrawPlot();
}

void TFrmVisualization::SetViewIcon(const QString& Name)
{
    FPanels->SetViewIcon(Name);
    setWindowIcon(SvkIcon(Name));
}

void TFrmVisualization::ConnectPanels()
{
    TPlot& Plot = FPanels->PlotPanel();
    Plot.SetManipulatorList(&FTools.List());
    Plot.AcceptsInput = [this] { return IsModelReady(); };
    Plot.setContextMenuPolicy(Qt::CustomContextMenu);
    connect(&Plot, &TPlot::customContextMenuRequested, this, &TFrmVisualization::ShowPopupMenu);
    connect(&Plot, &TPlot::Hovered, this,
            [this](const QPoint& Pixel) { FStatusBar->ShowMousePosition(Document(), Pixel); });
    connect(&Plot, &TPlot::Left, FStatusBar, &TViewStatusBar::ClearMousePosition);
    // A resize repaints the panels at once, without going through DrawPlot. The drawers are
    // updated only if the model may be queried, the panels in either case.
    connect(&Plot, &TPlot::Resized, this, [this] {
        if (IsModelReady())
            Document().UpdateDrawers(); // the length scale of the legend
        FPanels->HandleDrawPanels(false);
    });
    connect(FPanels, &TViewPanels::RedrawNeeded, this, [this] { Redraw(); });
    connect(FPanels, &TViewPanels::LegendDoubleClicked, this, [this] { FMenus.Trigger(mnuLegendSettings); });
    connect(FStatusBar, &TViewStatusBar::Clicked, this, [this] { FMenus.Trigger(mnuViewpoint); });
    Document().Renderer().SetProgressFuncs(&FStatusBar->ProgressFuncs());
}

// The builder notices these changes by itself; the window only has to ask it.
void TFrmVisualization::FollowDocument()
{
    // The handlers only call Redraw, so a burst of events ends in one drawing. The links are kept
    // in FLinks until PrepareClosing drops them.
    TOutputProjectManager& Project = ProjectManager();
    for (TMulticastEvent<>* Event :
         {&Document().VisibilityManager().OnStateChanged, &Project.SelectionManager().OnSelectionChanged,
          &Project.SelectionManager().OnHighLightChanged, &Project.OpenCuts().OnChanged})
        FLinks.push_back(Event->AddHandler([this] { Redraw(); }));
    FLinks.push_back(
        Document().DisplayManager().FlagManager().OnChange.AddHandler([this](TFlagManager&) { Redraw(); }));
}

// Switches off what this kind of project has no menu item for.
void TFrmVisualization::ApplyProjectKind()
{
    const TProjectType Type = ProjectManager().ProjectType();
    if (Type == ptSorvik3DKanvo || Type == ptSorvik3DVarmon)
        Document().VisibilityManager().Visibilities.SetStateByClass(
            TEntityClass::StructurePreScribedDisplEntityAdapter, false);
}

void TFrmVisualization::SaveView(bool IsTemporary)
{
    FTools.ReturnCamera();
    TFrmMDIViewBase::SaveView(IsTemporary);
}

void TFrmVisualization::PrepareClosing()
{
    // The links go first, so that nothing done below can ask for a redraw through them.
    FLinks.clear();
    for (QMenu* Popup : findChildren<QMenu*>("PopupMenu"))
        Popup->close();
    FTools.Stop();
    FDialogs.Close();
    FPanels->Detach();
    FRedrawTimer.stop();
    // The progress functions belong to the status bar, which goes away with this window, so the
    // renderer must not keep the pointer.
    Document().Renderer().SetProgressFuncs(nullptr);
    // Settings are written only for an initialized document, as a view may be closed before it got
    // that far.
    if (Document().IsInitialized())
        Document().DisplayManager().WriteToRegistry();
}

// --- Drawing

bool TFrmVisualization::IsModelReady() const
{
    // FIsDrawing counts here because a message box during the scene update lets input through
    // while the model is still changing.
    return !IsClosed() && !FIsDrawing && !ProjectManager().IsLoading() && !ProjectManager().AreViewsHeld() &&
           ProjectManager().HasStep();
}

void TFrmVisualization::Redraw()
{
    // A running timer is left alone: ten calls before the event loop runs give one drawing, and a
    // pending retry keeps its 50 ms.
    if (!IsClosed() && !FRedrawTimer.isActive())
        FRedrawTimer.start(0);
}

void TFrmVisualization::Redraw(TVisChangeModes Change)
{
    // The change is marked even when a drawing is already scheduled; that drawing then finds it
    // through VisualizationChanged.
    if (!IsClosed())
        Document().Visualization().Invalidate(Change);
    Redraw();
}

void TFrmVisualization::DrawPlot()
{
    // This call does what a pending timer would have done, so the timer is stopped to avoid
    // drawing twice.
    FRedrawTimer.stop();
    if (IsClosed())
        return;
    // Drawing now would enter the scene update a second time or read a model that is being loaded.
    // The timer keeps the request alive instead. Its timeout goes through DrawWhenSeen, so a
    // window that was covered meanwhile stops retrying and draws when it is uncovered.
    if (FIsDrawing || ProjectManager().IsLoading() || ProjectManager().AreViewsHeld()) {
        FRedrawTimer.start(RetryInterval);
        return;
    }

    const TVisChangeModesSet Changes = Document().Visualization().VisualizationChanged();
    // Without a step the scene is left as it is, but the panels, the status bar and the menus are
    // still brought up to date below.
    if (ProjectManager().HasStep()) {
        // Loading results may show a message box, which handles events.
        const TKeepViewsOpen KeepOpen;
        // The rollback resets the flag at the end of the block, also when UpdateScene throws;
        // otherwise the window would retry forever and never be ready again.
        const QScopedValueRollback Drawing(FIsDrawing, true);
        try {
            Document().UpdateScene();
        } catch (...) { // the scene is empty now
            FPanels->HandleDrawPanels(true);
            throw;
        }
    }
    FPanels->UpdatePanelLayout();
    // A paint event in between takes back the mark of a changed camera.
    const TViewTransform View = Document().PlotWorld().ViewTransform();
    // The new transform is stored and the former one compared with it, so the next call compares
    // with the camera drawn now. A moved camera alone repaints the panels with false; only
    // vcmAllChanged passes true.
    const bool HasMoved = std::exchange(FShownView, View) != View;
    if (HasMoved || !Changes.IsEmpty()) // else only the menus follow, as when the user chooses a tool
        FPanels->HandleDrawPanels(Changes.Has(vcmAllChanged));
    if (HasMoved || Changes.Has(vcmAllChanged)) {
        FStatusBar->ClearMousePosition(); // something else lies under the mouse now
        FStatusBar->ShowViewpointStatus(Document());
        FDialogs.ShowCamera();
    }
    UpdateMenuEnabling();
}

bool TFrmVisualization::IsCovered() const
{
    // isHidden reports only that the panels themselves were hidden, as SetCovered does. isVisible
    // would also be false while the window around them is not shown yet.
    return FPanels->isHidden();
}

void TFrmVisualization::DrawWhenSeen()
{
    if (!IsCovered())
        DrawPlot();
}

void TFrmVisualization::SetCovered(bool IsCovered)
{
    if (IsCovered == this->IsCovered())
        return;
    // Qt composes each plot into every frame of the main window unless it is hidden.
    FPanels->setVisible(!IsCovered);
    // DrawWhenSeen tests again when the queued call arrives, so a window that was covered once
    // more in between draws nothing.
    if (!IsCovered) // before the next frame, but not while Qt arranges the windows
        QMetaObject::invokeMethod(this, &TFrmVisualization::DrawWhenSeen, Qt::QueuedConnection);
}

std::vector<TFrmVisualization*> TFrmVisualization::ProjectPlots() const
{
    std::vector<TFrmVisualization*> Plots;
    // The list also holds views that are not plots; the cast gives null for those and they are
    // skipped.
    for (TFrmMDIViewBase* View : Host().ViewList(ProjectManager()).Views())
        if (auto* Plot = qobject_cast<TFrmVisualization*>(View))
            Plots.push_back(Plot);
    return Plots;
}

void TFrmVisualization::ReInitializeDisplay()
{
    // Without a step there is nothing to initialize again, but menus and caption still have to
    // follow. ApplyProjectKind is repeated so that its setting also holds after ReInitialize.
    if (ProjectManager().HasStep()) {
        Document().ReInitialize();
        ApplyProjectKind();
        FDialogs.ReInitializePlasticPointsDialog();
    }
    RefreshMenus();
    DrawWhenSeen();
}

void TFrmVisualization::UnitsChanged(const TUnitConverter&, const TUnitConverter&)
{
    // The converters are not needed, because the diagonal is read anew from the mesh. It is set
    // first, since the call below rebuilds the display and draws with it.
    Document().DisplayManager().SetMeshDiagonal(Document().DataModel().Mesh.Bounds().Diagonal());
    ReInitializeDisplay();
}

void TFrmVisualization::ApplySettings(const TGlobalSettings& Settings)
{
    TFlagManager& Flags = Document().DisplayManager().FlagManager();
    // The flag is touched only if this very setting changed, so a choice made in this view
    // survives changes of other settings. The full redraw follows in either case.
    if (Settings.HasChanged(TGlobalSettings::DisplayClusterBorder))
        Settings.IsOn(TGlobalSettings::DisplayClusterBorder) ? Flags.AddGeometryFlag(gfClusterContours)
                                                             : Flags.RemoveGeometryFlag(gfClusterContours);
    Redraw(vcmAllChanged);
}

// --- Menus

void TFrmVisualization::UpdateCaption()
{
    setWindowTitle(ProjectManager().ProjectCaption() + " - " + Document().DescriptionWithSubject());
    SetViewDescription(windowTitle());
}

void TFrmVisualization::RefreshMenus()
{
    // Plot types, ruler and caption are updated for a covered window too, because its caption
    // stays readable on the tab. Only the menus wait.
    Document().DisplayManager().SetPlotTypes();
    FTools.UpdateRuler(/*IsPlotTypeSwitch*/ false);
    UpdateCaption();
    if (IsCovered()) // its menus are built when it is activated
        return;
    std::vector<TResultMenuItem> Results;
    // Without a step the list stays empty, and SetItems then leaves no result entries in the
    // menus.
    if (ProjectManager().HasStep()) {
        TMenuVisibiltyData Data = ResultMenuDataOf(ProjectManager());
        Data.OutputTypes = {otNone, otImage, otTable, otNameValuePair, otMetafile, otCustomForm};
        // Called after the output types are set and before the menus are built, so the subclass
        // has the last word on what they offer.
        AdjustMenuToCurrentView(Data);
        Results = BuildResultMenus(Data);
    }
    FMenus.ResultMenus().SetItems(Results);
    // Looked up here and kept, because MenuFacts runs after each drawing.
    FHasFormulaEditor = IsToggleOn("FORMULA_EDITOR");
    UpdateMenuEnabling();
}

void TFrmVisualization::UpdateMenuEnabling()
{
    FModelTables.Update();
    // Evaluate derives the item states from the current facts, and Apply puts them into the
    // actions. ActionsChanged is emitted only if the bars differ, which spares the main window an
    // update after each drawing.
    const bool HaveBarsChanged = FMenus.Apply(FMenuRules.Evaluate(MenuFacts()));
    FTools.Update();
    if (HaveBarsChanged)
        Q_EMIT ActionsChanged();
}

TMenuFacts TFrmVisualization::MenuFacts() const
{
    const TDataModel& Model = Document().DataModel();
    const TDisplayManager& Display = Document().DisplayManager();
    const TSelectionManager& Selection = ProjectManager().SelectionManager();
    TVisibilityManager& Visibility = Document().VisibilityManager();
    // A partly visible entity counts as shown; only sFalse does not.
    const auto IsShown = [&](const TEntity& Entity) {
        return Visibility.Visibilities.GetTriState(Entity) != sFalse;
    };

    // These are the types that exist in the model. ShownStructures below comes from the display
    // settings and can differ; the rules of the structures views test that one.
    TStructureTypeSet Structures;
    for (int Type = 0; Type < StructureTypeCount; ++Type)
        if (Model.Structures.Exists(TStructureType(Type)))
            Structures.Include(TStructureType(Type));
    return {.ProjectType = ProjectManager().ProjectType(),
            .CallType = Model.CallType,
            .Is3D = Document().Is3D(),
            .HasSoil = Model.HasSoil(),
            .HasStresses = HasStresses(ProjectManager().ResultData()),
            .HasFrames = !Model.Frames.empty(),
            .HasWorkplanes = Model.Workplanes.Count() > 0,
            .Structures = Structures,
            .MenusWithResults = FMenus.MenusWithResults(),
            .HasFormulaEditor = FHasFormulaEditor,
            .ShownStructures = Display.StructureTypes,
            .GeometryFlags = Display.FlagManager().GeometryFlags(),
            .PlotType = Display.PlotType(),
            .IsScalable = Display.IsScalable(),
            .CanDisplayScanline = CanDisplayScanline(),
            .CanDisplayLegend = Display.CanDisplayLegend(),
            .HasLegendSettings = FPanels->ShowsLegend() && Display.GetLegendMode() != lmDistance,
            .HasFilters = ProjectManager().HasStep() && !Document().GetFilters().empty(),
            .ShowsNodes = IsShown(Visibility.EntityRegistry()->NodesEntity()),
            .ShowsStressPoints = Display.DisplayType().HasPlasticPoints() ||
                                 IsShown(Visibility.EntityRegistry()->StressPointsEntity()),
            .IsZoomOutAvailable = Document().PlotWorld().IsZoomOutAvailable(),
            .IsPointSelectorActive = FTools.IsPointSelectorActive(),
            .HasSelection = Selection.ElementCount() > 0,
            .HasSelectedStructures = FCommands.HasSelectedStructures()};
}

QList<QAction*> TFrmVisualization::ToolBarActions() const
{
    QList<QAction*> Actions{FMenus.Action(mnuScale), FMenus.Action(mnuTable),
                            FMenus.Action(mnuSoilStructureForces)};
    // Drops the items that this view has no action for, so callers can use the list without
    // testing for null.
    Actions.removeAll(nullptr);
    return Actions;
}

void TFrmVisualization::ShowPopupMenu(const QPoint& Position)
{
    // The menu would take the release that ends a drag. The tool may have missed an earlier one.
    if (!IsModelReady() || QApplication::mouseButtons() & (Qt::LeftButton | Qt::MiddleButton))
        return;
    TPlot& Plot = FPanels->PlotPanel();
    setFocus();
    // Kept until the next click: an item that opens a dialog is still at work when the menu has closed.
    for (QMenu* Former : findChildren<QMenu*>("PopupMenu"))
        Former->deleteLater();
    auto* Popup = new QMenu(&Plot);
    Popup->setObjectName("PopupMenu");
    FMenus.FillPopupMenu(*Popup);
    // The view's own items come after the common ones. They need the position in pixels of the
    // plot, while the menu itself is placed in screen coordinates.
    OnPopupMenuPopup(*Popup, Plot.ToPixel(Position));
    // Unlike exec, popup returns at once, so the menu lives on the heap with the plot as its
    // parent.
    Popup->popup(Plot.mapToGlobal(Position));
}

// --- Commands and keys

void TFrmVisualization::HandleCommand(const QString& Command, QString& Result)
{
    FCommands.HandleCommand(Command, Result);
    DrawPlot(); // the caller may ask for the picture next
}

void TFrmVisualization::HandleSelection()
{
    // Without selected structures no view is opened, as it would have nothing to show.
    if (FCommands.HasSelectedStructures())
        Host().ViewFactory().AddStructuresView(ProjectManager(), DisplayManager());
}

void TFrmVisualization::HandleCreateCrossSection(const TCrossSectionPoints& Points)
{
    Host().ViewFactory().AddCrossSectionView(ProjectManager(), DisplayManager(), Points);
}

void TFrmVisualization::ShowPointSelection()
{
    // Waits for the next turn of the event loop, so that an activation under way can finish first.
    // If another view is active by then, nothing happens.
    QTimer::singleShot(0, this, [this] {
        if (QAction* Action = Host().Command(THostCommand::SelectPoints); Action && IsActiveView())
            Action->trigger();
    });
}

void TFrmVisualization::keyPressEvent(QKeyEvent* Event)
{
    // The plot is asked first, and a key that it uses does not reach the commands. An event left
    // unaccepted is passed on by Qt to the parent widget.
    const bool IsUsed =
        IsModelReady() && (FPanels->PlotPanel().KeyDown(*Event) || FCommands.FormKeyDown(*Event));
    Event->setAccepted(IsUsed);
}

void TFrmVisualization::keyReleaseEvent(QKeyEvent* Event)
{
    // Passed on even if the model is not ready, so a key pressed before loading began does not
    // stay down for the tool.
    FPanels->PlotPanel().KeyUp(*Event);
}

// --- Activation

bool TFrmVisualization::IsActiveView() const
{
    return Host().ViewArea().ActiveView() == this;
}

void TFrmVisualization::FormActivate()
{
    FTools.CollectOwnPoints();
    // Also builds the menus that RefreshMenus left out while the window was covered.
    if (IsModelReady())
        RefreshMenus(); // another view may have edited the formulas
    SetSuspended(false);
}

void TFrmVisualization::FormDeactivate()
{
    SetSuspended(true);
    Document().DisplayManager().WriteToRegistry();
}

void TFrmVisualization::SetSuspended(bool IsSuspended)
{
    FDialogs.SetSuspended(IsSuspended);
    FTools.SetSuspended(IsSuspended);
}

bool TFrmVisualization::event(QEvent* Event)
{
    // After closing, the tools and dialogs are stopped, so the event goes straight to the base
    // class.
    if (IsClosed())
        return TFrmMDIViewBase::event(Event);
    switch (Event->type()) {
    case QEvent::WindowBlocked: // by a modal dialog
        // A message box of a floating dialog blocks this window too. Suspending would then hide
        // the very dialog that opened it, so Owns looks for it among the parents of the modal
        // widget.
        if (!ProjectManager().IsLoading() && !FDialogs.Floating().Owns(QApplication::activeModalWidget()))
            SetSuspended(true);
        break;
    case QEvent::WindowUnblocked:
        // A view that is not the active one stays suspended when the modal dialog closes.
        SetSuspended(!IsActiveView());
        break;
    case QEvent::Show: // arranging the windows hides them for a moment, and Qt moves the focus on
        QTimer::singleShot(0, this, [this] {
            if (IsActiveView())
                setFocus();
        });
        break;
    case QEvent::PaletteChange: // the default background is the desktop's
        ProjectManager().ColorManager().Assign(TColorManager());
        Redraw(vcmAllChanged);
        break;
    default:
        break;
    }
    return TFrmMDIViewBase::event(Event);
}
