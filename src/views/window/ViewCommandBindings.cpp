/*
 * Connects menu items and key chords to actions on the view, its document, the project and the
 * host. BindMenuItems runs once through the groups: commands shared with the host, view changes,
 * flags, entities, tools and keys. Most handlers are lambdas that keep references to managers and
 * look up the current state when they run, so those managers must live as long as the bindings.
 * Where an item has an on/off state, a second lambda reads it from the same place that the first
 * one changes.
 */
#include "entities/tree/EntityRegistry.h"
#include "project/OutputProjectManager.h"
#include "views/animation/AnimationNotification.h"
#include "views/structures/InformationDialogs.h"
#include "views/window/FrmVisualization.h"
#include "windows/ViewFactory.h"
#include "windows/ViewHost.h"

// Which menu item and which key runs which command of TViewCommands.

namespace {

// Schemes are numbered from 0, so the valid values are 0 to 4; the cycling key wraps at this
// count.
constexpr int ColorSchemeCount = 5;

} // namespace

void TViewCommands::BindMenuItems()
{
    constexpr std::pair<TViewMenuItem, THostCommand> HostCommands[] = {
        {mnuSaveView, THostCommand::SaveView},
        {mnuShowSavedViews, THostCommand::ShowSavedViews},
        {mnuDisplayUnits, THostCommand::DisplayUnits},
        {mnuSettings, THostCommand::Settings},
        {mnuCopy, THostCommand::Copy},
        {mnuPrint, THostCommand::Print},
        {mnuCurvesManager, THostCommand::CurvesManager}};
    TViewMenus& Menus = FView.ViewMenus();
    // These items take over the host's own command instead of getting a handler here.
    for (const auto& [Item, Command] : HostCommands)
        Menus.Share(Item, FView.Host().Command(Command));

    BindViewMenu();
    BindFlags();
    BindEntities();
    BindTools();
    AddKeys();
}

void TViewCommands::BindViewMenu()
{
    TViewMenus& Menus = FView.ViewMenus();
    Menus.Bind(mnuZoomOut, [this] {
        FView.Document().ZoomOut();
        FView.Redraw(vcmInteractionChanged);
    });
    Menus.Bind(mnuResetView, [this] {
        FView.Document().ResetView();
        FView.Redraw(vcmInteractionChanged);
    });
    Menus.Bind(
        mnuUseResultSmoothing,
        [this] {
            // The item's state is read back from SmoothMode itself, so there is no second copy to
            // keep in step.
            Display().SmoothMode = !Display().SmoothMode;
            FView.Redraw(vcmAllChanged);
        },
        [this] { return Display().SmoothMode; });
    // The state is read from the document's model, but the change goes through the project
    // manager. The click handler copies this lambda, because the local one is gone by the time the
    // item is clicked.
    const auto ShowsNonPorous = [this] { return FView.Document().DataModel().ShowStressForNonPorous; };
    Menus.Bind(
        mnuShowStressForNonPorous,
        [=, this] { FView.ProjectManager().SetShowStressForNonPorous(!ShowsNonPorous()); }, ShowsNonPorous);

    // Two types times two directions give the four items: Shrink and Expand are exImplode out and
    // in, Explode and Implode are exExplode out and in.
    Menus.Bind(mnuShrink, [this] { Explode(exImplode, exOut); });
    Menus.Bind(mnuExpand, [this] { Explode(exImplode, exIn); });
    Menus.Bind(mnuExplode, [this] { Explode(exExplode, exOut); });
    Menus.Bind(mnuImplode, [this] { Explode(exExplode, exIn); });
}

void TViewCommands::BindFlags()
{
    TFlagManager& Flags = Display().FlagManager();
    // Rows that hold neither kind of flag are passed over here and need a binding elsewhere. The
    // flag is copied into the lambdas, so they don't depend on the row pointer.
    for (const TViewMenuRow& Row : ViewMenuRows())
        if (const auto* ViewFlag = std::get_if<TViewFlag>(&Row.Flag))
            FView.ViewMenus().Bind(
                Row.Item, [&Flags, Flag = *ViewFlag] { Flags.SwitchViewFlag(Flag); },
                [&Flags, Flag = *ViewFlag] { return Flags.IsViewFlagSet(Flag); });
        else if (const auto* GeometryFlag = std::get_if<TGeometryFlag>(&Row.Flag))
            BindGeometryFlag(Row.Item, *GeometryFlag);
}

void TViewCommands::BindGeometryFlag(TViewMenuItem Item, TGeometryFlag Flag)
{
    // Goes through SwitchGeometryFlag, not straight to the flag manager as view flags do, because
    // numberings exclude one another.
    FView.ViewMenus().Bind(
        Item, [this, Flag] { SwitchGeometryFlag(Flag); },
        [this, Flag] { return Display().FlagManager().IsGeometryFlagSet(Flag); });
}

void TViewCommands::BindEntities()
{
    TViewMenus& Menus = FView.ViewMenus();
    TVisibilityManager& Visibility = FView.Document().VisibilityManager();
    Menus.Bind(mnuDisplayLoads, [&Visibility] {
        Visibility.Visibilities.ToggleState(TEntityClass::StructureLoadEntityAdapter);
    });
    Menus.Bind(mnuDisplayPrescribedDisplacements, [&Visibility] {
        Visibility.Visibilities.ToggleState(TEntityClass::StructurePreScribedDisplEntityAdapter);
    });
    Menus.Bind(mnuDisplayNodes, [&Visibility] {
        // The nodes are toggled through their registry entity, looked up at each click, whereas
        // loads and prescribed displacements are toggled by class.
        Visibility.Visibilities.ToggleState(Visibility.EntityRegistry()->NodesEntity());
    });
    // Not a plain visibility toggle: ToggleStressPoints also brings the plastic points dialog up
    // to date.
    Menus.Bind(mnuDisplayStressPoints, [this] { ToggleStressPoints(); });

    TSelectionManager& Selection = FView.ProjectManager().SelectionManager();
    Menus.Bind(mnuSelectAll, [&Selection] { Selection.SelectStructuralElementAll(); });
    Menus.Bind(mnuDeselectAll, [&Selection] { Selection.RemoveAllElements(); });

    TProjectTables& Tables = FView.ModelTables();
    Menus.Bind(mnuSpringForces, [&Tables] { Tables.ShowSpringForces(); });
    Menus.Bind(mnuFixedAnchors, [&Tables] { Tables.ShowFixedAnchors(); });
    Menus.Bind(mnuNodeToNodeAnchors, [&Tables] { Tables.ShowNodeToNodeAnchors(); });
    Menus.Bind(mnuWells, [&Tables] { Tables.ShowWells(); });
    Menus.Bind(mnuDrains, [&Tables] { Tables.ShowDrains(); });
}

void TViewCommands::BindTools()
{
    TViewMenus& Menus = FView.ViewMenus();
    TViewFactory& Factory = FView.Host().ViewFactory();
    TOutputProjectManager& Project = FView.ProjectManager();
    // Factory and Project are references themselves, so capturing them by reference reaches the
    // objects they name and not locals of this method.
    Menus.Bind(mnuModel, [&] { Factory.AddModelView(Project); });
    Menus.Bind(mnuExportMenu, [this] { FView.ExportMenu(); });
    // An item whose kind of view the factory does not offer gets no handler here; the same test
    // guards the other optional views below.
    if (Factory.Offers(TViewKind::Structures))
        Menus.Bind(mnuStructures, [this] { FView.OnStructuresClick(); });
    if (Factory.Offers(TViewKind::HeatpipeTable))
        Menus.Bind(mnuHeatpipeTable, [this] { ShowHeatpipeTable(); });
    Menus.Bind(mnuEnergyGain, [this] { ShowEnergyGainInformation(FView, FView.Document().DataModel()); });
    if (Factory.Offers(TViewKind::Forces))
        Menus.Bind(mnuForcesView, [&] { Factory.AddForcesView(Project); });
    if (Factory.Offers(TViewKind::SoilStructureForces))
        Menus.Bind(mnuSoilStructureForces,
                   [&, this] { Factory.AddSoilStructureForcesView(Project, FView.Document()); });

    TManipulatorList& Tools = FView.Tools().List();
    for (int Index = 0; Index < Tools.Count(); ++Index) {
        const TManipulatorUserIO& Tool = Tools.GetManipulator(Index);
        // Tools name their menu item as text, which is matched with the Name of a menu row. A tool
        // with an empty name may go without a row. The assertion works in debug builds; in a
        // release build a name without a row just leaves the tool unbound.
        const auto Row = std::ranges::find(ViewMenuRows(), Tool.MenuItem(), &TViewMenuRow::Name);
        Q_ASSERT(Tool.MenuItem().isEmpty() || Row != ViewMenuRows().end()); // misspelt
        if (Row != ViewMenuRows().end())
            Menus.Bind(Row->Item, [&] { Tools.SetActiveManipulator(&Tool); });
    }

    // The remaining bindings are about picking points, so they are skipped if the view has no
    // point selector. New bindings that don't need one belong above this line.
    if (!FView.Tools().PointSelector())
        return;
    const TSelectionManager& Selection = Project.SelectionManager();
    Menus.Bind(
        mnuSelectPointsForCurves,
        [&, this] { FView.Tools().SelectCurvePoints(!Selection.SelectsCurvePoints()); },
        [&] { return Selection.SelectsCurvePoints(); });
    // The host's command serves here just as a test of whether point selection is available; the
    // click itself goes to the view.
    if (FView.Host().Command(THostCommand::SelectPoints))
        Menus.Bind(mnuMeshPointSelection, [this] { FView.ShowPointSelection(); });
}

void TViewCommands::AddKeys()
{
    TViewMenus& Menus = FView.ViewMenus();
    Menus.AddKey("NextColorScheme", CtrlAltOrCtrlShift(Qt::Key_C), [this] {
        // Steps to the next scheme and wraps: from 3 to (3 + 1) % 5 = 4, then from 4 to (4 + 1) %
        // 5 = 0.
        Display().SetColorScheme((Display().ColorScheme() + 1) % ColorSchemeCount);
        FView.Redraw();
    });
    Menus.AddKey("CreateAnimation", CtrlAltOrCtrlShift(Qt::Key_M),
                 [this] { TFrmAnimationNotification::CreateAnimation(FView); });
    Menus.AddKey("ToggleRenderSleep", CtrlAltOrCtrlShift(Qt::Key_S), [this] {
        // A reference, so that the flip changes the project manager's render settings and not a
        // local copy.
        bool& Sleep = FView.ProjectManager().RenderSettings().Sleep;
        Sleep = !Sleep;
    });
    constexpr auto AllKeys = Qt::CTRL | Qt::ALT | Qt::SHIFT;
    Menus.AddKey("ExportMenu", {AllKeys | Qt::Key_J, AllKeys | Qt::Key_Asterisk},
                 [this] { FView.ExportMenu(); });
    // The step keys trigger the host's own action, looked up at the key press, so key and host
    // command can't drift apart.
    Menus.AddKey("NextStep", {Qt::CTRL | Qt::Key_PageDown},
                 [this] { FView.Host().Command(THostCommand::NextStep)->trigger(); });
    Menus.AddKey("PreviousStep", {Qt::CTRL | Qt::Key_PageUp},
                 [this] { FView.Host().Command(THostCommand::PreviousStep)->trigger(); });
}
