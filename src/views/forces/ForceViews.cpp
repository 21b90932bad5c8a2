/*
 * Sets up the windows of the two force views on top of the general model window. Each constructor
 * passes on its menu rules, BuildManipulatorList adds the tools, and InitializeControls runs the
 * shared setup before it binds the view's own menu commands. The forces view keeps one table
 * window and refills it whenever OnMinMaxCalculated fires; the volumes view turns finished
 * polylines into centre lines of its document.
 */
#include "views/forces/ForceViews.h"

#include "catalogue/ResultMenuTree.h"
#include "core/text/Translate.h"
#include "tables/model/ForcesTable.h"
#include "tableviews/ModelTableWindow.h"
#include "tools/NodeStressPointSelector.h"
#include "tools/centerlines/CenterLineTools.h"
#include "tools/measure/DistanceTool.h"
#include "views/forces/ForcesDialog.h"
#include "views/model/ModelMenuRules.h"
#include "views/panels/ViewPanels.h"
#include "windows/InformationTitle.h"
#include "windows/ViewFactory.h"
#include "windows/ViewHost.h"

#include <QProcess>

namespace {

using enum TMenuRule::TEffect;

const TMenuRule WithoutResults{
    TMenuStage::UpdateMenuEnabling,
    Off,
    {mnuDeformations, mnuStresses, mnuScanLine, mnuLegendSettings, mnuCustomFormulas}};

} // namespace

void TFrmVisualizationWithoutResults::HandleCommand(const QString& Command, QString& Result)
{
    // An empty command splits into an empty list, for which value(0) gives an empty string, so it
    // goes on to the base class. Case does not matter: "SwitchResultType" is refused too.
    if (QProcess::splitCommand(Command).value(0).toUpper() == "SWITCHRESULTTYPE")
        Result = TranslateText("A view of forces shows no other results.");
    else
        TFrmVisualizationModel::HandleCommand(Command, Result);
}

void TFrmVisualizationWithoutResults::InitializeControls()
{
    TFrmVisualizationModel::InitializeControls();
    SetViewIcon("view-forces");
}

void TFrmVisualizationWithoutResults::AdjustMenuToCurrentView(TMenuVisibiltyData& Data) const
{
    Data.OutputTypes = {};
}

// ---- The forces view ----

TFrmVisualizationForces::TFrmVisualizationForces(TViewHost& Host,
                                                 std::unique_ptr<TVisualizationDataForces> Document)
    : TFrmVisualizationWithoutResults(
          Host, std::move(Document),
          ModelMenuRules({WithoutResults, {TMenuStage::UpdateMenuEnabling, On, {mnuForces}}}))
{
}

void TFrmVisualizationForces::BuildManipulatorList()
{
    Tools().AddStartGroup(Document().Is3DView());
    Tools().AddSelectionPair();
    Tools().AddVisibilityPair();
    Tools().Add<TManipulatorNodeStressPointSelector>();
    if (Document().Is3D())
        Tools().AddCutGroup();
    Tools().Add<TManipulatorDistanceMes>();
}

void TFrmVisualizationForces::InitializeControls()
{
    TFrmVisualizationWithoutResults::InitializeControls();
    ViewMenus().Bind(mnuForces, [this] { ShowForcesDialog(); });
    ViewMenus().Bind(mnuTable, [this] { ShowForcesTable(); });
}

void TFrmVisualizationForces::ShowForcesDialog()
{
    // Lives until the dialog has closed, as exec runs an event loop of its own in which other
    // events are still handled.
    const TKeepViewsOpen KeepOpen;
    TFrmForcesDialog(this, Document().DisplayManager().FlagManager()).exec();
}

void TFrmVisualizationForces::ShowForcesTable()
{
    if (!IsModelReady())
        return;
    // The table is built after this drawing, so it takes the forces as the drawing leaves them.
    DrawPlot();
    const auto Table = [this] {
        const auto& Forces = static_cast<TVisualizationDataForces&>(Document()).Forces();
        return std::make_unique<TTableDataForces>(ProjectManager(), Forces);
    };
    // The pointer turns null when the window is destroyed. The handler then does nothing until the
    // next call makes a new window and replaces the link.
    if (!FForcesTable) {
        FForcesTable = new TFrmModelTable(this, Table());
        FForcesChanged = Document().Visualization().OnMinMaxCalculated.AddHandler([this, Table] {
            if (FForcesTable)
                FForcesTable->Replace(Table());
        });
    }
    // The inner function captures nothing and gets its window as Owner, so it is not tied to this
    // one. That owner must be a forces view, as the cast is not checked.
    ShowInformationWindow(FForcesTable, [] {
        return [](TOutputProjectManager&, QWidget* Owner) {
            static_cast<TFrmVisualizationForces*>(Owner)->ShowForcesTable();
        };
    });
    FForcesTable->activateWindow();
}

// ---- Structural forces in volumes ----

TFrmVisualizationSoilStructureForces::TFrmVisualizationSoilStructureForces(
    TViewHost& Host, std::unique_ptr<TVisualizationDataSoilStructureForces> Document)
    : TFrmVisualizationWithoutResults(
          Host, std::move(Document),
          ModelMenuRules({WithoutResults,
                          {TMenuStage::UpdateMenuEnabling, On, {mnuStructureForces}},
                          {TMenuStage::UpdateMenuEnabling, Off, {mnuStructures}}}))
{
}

void TFrmVisualizationSoilStructureForces::BuildManipulatorList()
{
    Tools().AddStartGroup(false);
    Tools().AddVisibilityPair();
    // The any_cast throws std::bad_any_cast unless the tool delivers a std::vector of TSvkPoint.
    Tools().Add<TManipulatorCenterLine>().OnFinished = [this](const std::any& Points) {
        HandleAddPolyLine(std::any_cast<const std::vector<TSvkPoint>&>(Points));
    };
    Tools().Add<TManipulatorEditRadii>();
}

void TFrmVisualizationSoilStructureForces::InitializeControls()
{
    TFrmVisualizationWithoutResults::InitializeControls();
    // The force's number is added to the first menu item: 0 gives mnuSectionNormalForce, 1 the
    // shear force, 2 the bending moment. TSectionForce and these three items must keep the same
    // order.
    for (const TSectionForce Force : SectionForces)
        ViewMenus().Bind(
            TViewMenuItem(mnuSectionNormalForce + int(Force)),
            [this, Force] {
                ForcesDocument().Display().SetSectionForce(Force);
                ReInitializeDisplay();
            },
            [this, Force] { return ForcesDocument().Display().SectionForce() == Force; });
    ViewMenus().Bind(mnuTable, [this] {
        if (IsModelReady())
            Host().ViewFactory().AddSoilStructureForcesTableView(ProjectManager(), Document());
    });
}

void TFrmVisualizationSoilStructureForces::HandleAddPolyLine(std::span<const TSvkPoint> Points)
{
    // Without a ready model the points are dropped, but the tool is still reset.
    if (IsModelReady())
        ForcesDocument().AddCenterLine(Points);
    Tools().SetDefaultManipulator();
    Redraw();
}
