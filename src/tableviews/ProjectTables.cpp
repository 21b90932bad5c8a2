/*
 * Fills the menus with the items that open tables and information windows, and opens the results
 * tables of structures. The call type and the 2D or 3D kind of the project are looked at while a
 * menu is filled and decide whether an item is added. Which structures there are is asked by
 * functions stored with the items, because that can change with the phase. Running an item ends
 * either in one of the information windows or in ShowStructures, which warns if there is nothing
 * to list.
 */
#include "tableviews/ProjectTables.h"

#include "core/text/Translate.h"
#include "project/OutputProjectManager.h"
#include "tableviews/InformationWindows.h"
#include "widgets/MessageBoxes.h"
#include "windows/ViewFactory.h"

#include <QMenu>

namespace {
constexpr const char *TableIcon = "result-table", *InformationIcon = "information",
                     *CalculationIcon = "calculation";
}

TProjectTables::TProjectTables(QWidget& OwnerForm, TOutputProjectManager& ProjectManager,
                               TViewFactory& ViewFactory)
    : FOwnerForm(OwnerForm), FProjectManager(ProjectManager), FViewFactory(ViewFactory), FCommands(OwnerForm)
{
}

// --- The menus

void TProjectTables::FillModelMenus(QMenu& Menu)
{
    AddInputNodes(Menu);
    // With a mesh alone there are no fixities or loads to list, so these items are left out, not
    // just disabled.
    if (!IsMeshOnly()) {
        AddItem(Menu, "mnuNodeFixities", TranslateText("Node fixities"), TableIcon, ShowNodeFixities);
        // One of the three kinds is enough: a project with line loads alone enables the item.
        AddItem(Menu, "mnuLoadInformation", TranslateText("Load information"), TableIcon, ShowLoadInformation,
                {fsPointLoad, fsLineLoad, fsDistLoad});
        AddItem(Menu, "mnuWaterLoads", TranslateText("Water load information"), TableIcon, ShowWaterLoads,
                {fsWDistLoad});
        if (FProjectManager.ProjectType() != ptSorvik3DKanvo)
            AddItem(Menu, "mnuPresDispInformation", TranslateText("Prescribed displacement information"),
                    TableIcon, ShowPrescribedDisplacements, {fsPrediscDispl});
    }
    AddInterfaceThickness(Menu);
    // The table of cluster volumes is offered only for 2D projects with results.
    if (HasResults() && !FProjectManager.Is3D())
        AddItem(Menu, "mnuAppliedVolumeStrain", TranslateText("Applied volume strain"), TableIcon,
                ShowClusterVolumes);
    AddItem(Menu, "mnuVolumeInformation", TranslateText("Volume information"), TableIcon,
            ShowVolumeInformation);
    AddMaterialsAndGeneralInformation(Menu);
    if (HasResults()) {
        AddCalculationItems(Menu, true);
        AddActiveStructures(Menu);
    }
    // Added without AddItem, which can disable an item but not hide it.
    if (FProjectManager.Is3D())
        FCommands.Add(Menu, {.Name = "mnuConnectionsInformation",
                             .Text = TranslateText("Connections information"),
                             .Icon = TableIcon,
                             .IsVisible = [this] { return HasAny({fsHingePoint}); }, // differs by phase
                             .Run = [this] { ShowConnectionsInformation(FProjectManager, &FOwnerForm); }});
    // This comes last, when all the items have been added.
    Update();
}

void TProjectTables::FillStructureMenus(QMenu& Menu)
{
    AddInputNodes(Menu);
    FillCSStructureMenus(Menu);
}

void TProjectTables::FillCrossSectionMenus(QMenu& Menu)
{
    AddInterfaceThickness(Menu);
    FillCSStructureMenus(Menu);
}

// The common end of the structure and cross section menus. Structures per phase depend here on the
// call type not being a mesh one, whereas the model menu asks for results. A call type in neither
// group therefore has the item here and not there.
void TProjectTables::FillCSStructureMenus(QMenu& Menu)
{
    AddMaterialsAndGeneralInformation(Menu);
    if (HasResults())
        AddCalculationItems(Menu, false);
    if (!IsMeshOnly())
        AddActiveStructures(Menu);
}

void TProjectTables::AddItem(QMenu& Menu, const char* Name, const QString& Text, const char* Icon,
                             void (*Show)(TOutputProjectManager&, QWidget*), TStructureTypeSet Needs)
{
    // Needs is copied into the item, and the structures are looked up at each call of IsEnabled.
    // The test for an empty set is necessary, because HasAny returns false for it and would
    // disable items that need nothing.
    FCommands.Add(Menu, {.Name = Name,
                         .Text = Text,
                         .Icon = Icon,
                         .IsEnabled = [this, Needs] { return Needs.IsEmpty() || HasAny(Needs); },
                         .Run = [this, Show] { Show(FProjectManager, &FOwnerForm); }});
}

void TProjectTables::AddInputNodes(QMenu& Menu)
{
    // 3D projects do not get this item.
    if (!FProjectManager.Is3D())
        AddItem(Menu, "mnuInputNodes", TranslateText("Input nodes"), TableIcon, ShowInputNodes);
}

void TProjectTables::AddInterfaceThickness(QMenu& Menu)
{
    // The same text serves as the menu item and as the caption of the warning, so the function
    // below keeps a copy.
    const QString Text = TranslateText("Virtual interface thickness");
    FCommands.Add(
        Menu,
        {.Name = "mnuVirtualInterfaceThickness",
         .Text = Text,
         .Icon = TableIcon,
         .IsEnabled = [this] { return HasAny({fsInterface}); },
         .Run = [this, Text] { ShowStructures(riTableOfVirtualInterfaceThickness, {fsInterface}, Text); }});
}

void TProjectTables::AddMaterialsAndGeneralInformation(QMenu& Menu)
{
    // AddItem takes a plain function pointer, and a lambda converts to one only without captures.
    // The window kind is therefore written inside each of the two lambdas.
    AddItem(Menu, "mnuMaterialsAllCases", TranslateText("Material information (all load cases)"), TableIcon,
            [](TOutputProjectManager& Project, QWidget* Owner) {
                ShowMaterialInformation(Project, TMaterialWindowKind::OneSet, Owner);
            });
    AddItem(Menu, "mnuMaterialsCurrentCase", TranslateText("Material information (current load case)"),
            TableIcon, [](TOutputProjectManager& Project, QWidget* Owner) {
                ShowMaterialInformation(Project, TMaterialWindowKind::SideBySide, Owner);
            });
    Menu.addSeparator();
    AddItem(Menu, "mnuGeneralInformation", TranslateText("General information"), InformationIcon,
            ShowGeneralInformation);
}

// Only the model menu passes true and gets the item per phase; the other menus go straight to the
// steps.
void TProjectTables::AddCalculationItems(QMenu& Menu, bool WithPhases)
{
    AddItem(Menu, "mnuCalculationInformation", TranslateText("Calculation information"), CalculationIcon,
            ShowCalculationInformation);
    if (WithPhases)
        AddItem(Menu, "mnuCalculationInfoPerPhase", TranslateText("Calculation info per phase"),
                CalculationIcon, ShowPhaseResults);
    AddItem(Menu, "mnuCalculationInfoPerStep", TranslateText("Calculation info per step"), CalculationIcon,
            ShowStepResults);
    AddItem(Menu, "mnuStepInfo", TranslateText("Step info"), CalculationIcon, ShowStepInfo);
}

void TProjectTables::AddActiveStructures(QMenu& Menu)
{
    AddItem(Menu, "mnuStructuresPerPhase", TranslateText("Structures per phase"), TableIcon,
            ShowActiveStructures);
}

bool TProjectTables::HasAny(const TStructureTypeSet& Types) const
{
    // Existence is taken from the data that are loaded now. The loop visits all the types, even
    // after one has been found, and an empty set gives false.
    bool Exists = false;
    Types.ForEach(
        [&](TStructureType Type) { Exists |= FProjectManager.DataModel().Structures.Exists(Type); });
    return Exists;
}

bool TProjectTables::HasResults() const
{
    // Not the opposite of IsMeshOnly(): a call type may be in neither set, and the menus then
    // leave out the calculation items but keep the loads.
    return TCallTypeSet{catCalculationResults, catPreviewIntermediateResults}.Has(FProjectManager.CallType());
}

bool TProjectTables::IsMeshOnly() const
{
    return TCallTypeSet{catGeneratedMesh, catMeshPointSelection, catGeneratedMeshKNV2D}.Has(
        FProjectManager.CallType());
}

// --- Results tables of structures

void TProjectTables::ShowDrains()
{
    // Either of the two kinds is enough to open the table; the warning appears if both are
    // missing.
    ShowStructures(riTableOfDrains, {fsDrain, fsSurfaceDrain}, TranslateText("Drains"));
}

void TProjectTables::ShowWells()
{
    ShowStructures(riTableOfWells, {fsWell}, TranslateText("Wells"));
}

// Without results there are no anchor forces to list: the table of the connectivity plot has their nodes.
void TProjectTables::ShowFixedAnchors()
{
    // In 3D the call does nothing, without a warning.
    if (!FProjectManager.Is3D())
        ShowStructures(HasResults() ? riTableOfFixedEndAnchors2D : riConnectivityPlot, {fsFixedAnchor},
                       TranslateText("Fixed anchors"));
}

void TProjectTables::ShowNodeToNodeAnchors()
{
    const bool Is3D = FProjectManager.Is3D();
    const TProjectType Type = FProjectManager.ProjectType();
    const auto Forces = Is3D ? riTableOfNodeToNodeAnchors3D : riTableOfNodeToNodeAnchors2D;
    // In 2D the table opens for any project type, in 3D for these two only; for other 3D types the
    // call does nothing. A ptSorvik3DMerla project without results gets the table of the
    // connectivity plot, and with results the 3D table of forces.
    if (!Is3D || Type == ptSorvik3DComplete || Type == ptSorvik3DMerla)
        ShowStructures(HasResults() ? Forces : riConnectivityPlot, {fsNodeToNodeAnchor},
                       TranslateText("Node-to-node anchors"));
}

void TProjectTables::ShowSpringForces()
{
    ShowStructures(riTableOfSpringForces, {fsPointSupport}, TranslateText("Spring forces"));
}

void TProjectTables::ShowStructures(TFixedReportInformation Table, const TStructureTypeSet& Types,
                                    const QString& Caption)
{
    // The test comes first, so that no view is made for a table without structures. The view
    // receives the types and no ids.
    if (HasAny(Types))
        FViewFactory.AddStructuresTableView(FProjectManager, ReportCatalogue()[Table], {.Types = Types});
    else
        ShowWarningMessage(TranslateText("There are no structures to show"), Caption);
}
