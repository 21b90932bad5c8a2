#include "views/menus/MenuItems.h"

#include "core/text/Translate.h"

#include <algorithm>

namespace {

using enum TViewMenuRow::TOption;
constexpr int Unavailable = Hidden | Disabled;
constexpr QKeyCombination NoKey = Qt::Key_unknown;

#define ITEM(Name) Name, #Name

// clang-format off
constexpr TViewMenuRow Rows[] = {
    {ITEM(mnuView), mnuBar, "&View", IsMenu},
    {ITEM(mnuMoveCrossSectionUp), mnuView, "Move cross section forward", 0, Qt::CTRL | Qt::Key_Equal},
    {ITEM(mnuMoveCrossSectionDown), mnuView, "Move cross section backward", 0, Qt::CTRL | Qt::Key_Minus},
    {ITEM(mnuCrossSectionOptions), mnuView, "Cross section options..."},
    {ITEM(mnuZoomOut), mnuView, "Zoom &out", StartsGroup, NoKey, "tool-zoom-out"},
    {ITEM(mnuResetView), mnuView, "&Reset view", 0, Qt::CTRL | Qt::Key_R, "reset-view"},
    {ITEM(mnuViewpoint), mnuView, "&Viewpoint..."},
    {ITEM(mnuSaveView), mnuView, "Save view", StartsGroup},
    {ITEM(mnuShowSavedViews), mnuView, "Show saved views..."},
    {ITEM(mnuScale), mnuView, "&Scale...", StartsGroup, NoKey, "scale"},
    {ITEM(mnuLegendSettings), mnuView, "Legend settings..."},
    {ITEM(mnuScanLine), mnuView, "Scan &line"},
    {ITEM(mnuUseResultSmoothing), mnuView, "Use result smoothing"},
    {ITEM(mnuShowStressForNonPorous), mnuView, "Show stress for nonporous material", Hidden, Qt::Key_F9},
    {ITEM(mnuRulers), mnuView, "R&ulers", StartsGroup},
    {ITEM(mnuTitle), mnuView, "T&itle"},
    {ITEM(mnuLegend), mnuView, "&Legend"},
    {ITEM(mnuAxes), mnuView, "&Axes"},
    {ITEM(mnuModelContour), mnuView, "M&odel contour"},
    {ITEM(mnuStructureAxes), mnuView, "Local axes"},
    {ITEM(mnuFrames), mnuView, "Frames", Unavailable},
    {ITEM(mnuShrink), mnuView, "Shrink", StartsGroup | Unavailable, Qt::CTRL | Qt::Key_W},
    {ITEM(mnuExpand), mnuView, "Expand", Unavailable, Qt::CTRL | Qt::SHIFT | Qt::Key_W},
    {ITEM(mnuExplode), mnuView, "Explode", Unavailable, Qt::CTRL | Qt::Key_E},
    {ITEM(mnuImplode), mnuView, "Implode", Unavailable, Qt::CTRL | Qt::SHIFT | Qt::Key_E},
    {ITEM(mnuDisplayUnits), mnuView, "Display units", StartsGroup},
    {ITEM(mnuSettings), mnuView, "&Settings..."},

    {ITEM(mnuEdit), mnuBar, "&Edit", IsMenu | Hidden},
    {ITEM(mnuModel), mnuEdit, "&Model"},
    {ITEM(mnuSelectAll), mnuEdit, "Select &all", StartsGroup, Qt::CTRL | Qt::Key_A},
    {ITEM(mnuDeselectAll), mnuEdit, "&Deselect all"},

    {ITEM(mnuProject), mnuBar, "&Project", IsMenu},

    {ITEM(mnuGeometry), mnuBar, "&Geometry", IsMenu},
    {ITEM(mnuShowStructureonCrossSection), mnuGeometry, "Show structure on cross section"},
    {ITEM(mnuShowWholeStructures), mnuGeometry, "Show whole structures"},
    {ITEM(mnuForces), mnuGeometry, "Forces"},
    {ITEM(mnuDisplayPhreaticLevel), mnuGeometry, "P&hreatic level", StartsGroup, Qt::CTRL | Qt::Key_H},
    {ITEM(mnuDisplayFrostLine), mnuGeometry, "Frost line"},
    {ITEM(mnuDisplayFixities), mnuGeometry, "&Fixities", 0, Qt::CTRL | Qt::Key_F},
    {ITEM(mnuDisplayHinges), mnuGeometry, "Connection axes"},
    {ITEM(mnuDisplayLoads), mnuGeometry, "&Loads", Hidden, Qt::CTRL | Qt::Key_L},
    {ITEM(mnuDisplayPrescribedDisplacements), mnuGeometry, "Prescribed &displacements", Hidden, Qt::CTRL | Qt::Key_D},
    {ITEM(mnuFilter), mnuGeometry, "Filter", StartsGroup, NoKey, "filter"},

    {ITEM(mnuMesh), mnuBar, "&Mesh", IsMenu},
    {ITEM(mnuClusterborders), mnuMesh, "Cluster &borders", StartsGroup, Qt::Key_F8},
    {ITEM(mnuDisplayElementContours), mnuMesh, "&Element contours"},
    {ITEM(mnuDisplayElementDeformationContours), mnuMesh, "Element deformation &contours"},
    {ITEM(mnuDisplayMaterials), mnuMesh, "&Materials", 0, Qt::CTRL | Qt::Key_M},
    {ITEM(mnuDisplayElementNumbers), mnuMesh, "Element n&umbers", StartsGroup},
    {ITEM(mnuDisplayMaterialSetNumbers), mnuMesh, "M&aterial set numbers"},
    {ITEM(mnuDisplayStructureMaterialSetNumbers), mnuMesh, "Structure material set numbers"},
    {ITEM(mnuDisplayChainNumbers), mnuMesh, "C&hain numbers"},
    {ITEM(mnuDisplayClusterNumbers), mnuMesh, "Cl&uster numbers"},
    {ITEM(mnuClusterSubclusterNumbers), mnuMesh, "Cluster/su&bcluster numbers"},
    {ITEM(mnuDisplayGroupClusters), mnuMesh, "Group numbering"},
    {ITEM(mnuDisplayElementSides), mnuMesh, "Element sides"},
    {ITEM(mnuDisplayInputNodes), mnuMesh, "Inp&ut points", StartsGroup},
    {ITEM(mnuDisplayNodes), mnuMesh, "&Nodes", Hidden, Qt::CTRL | Qt::Key_N},
    {ITEM(mnuDisplayStressPoints), mnuMesh, "S&tress points", Hidden, Qt::CTRL | Qt::Key_I},
    {ITEM(mnuDisplayNodeNumbers), mnuMesh, "N&ode numbers"},
    {ITEM(mnuDisplayStressPointNumbers), mnuMesh, "St&ress point numbers"},
    {ITEM(mnuShowSelectionLabels), mnuMesh, "Selection labels"},

    {ITEM(mnuDeformations), mnuBar, "&Deformations", IsMenu},
    {ITEM(mnuStructureForces), mnuBar, "F&orces", IsMenu},
    {ITEM(mnuSectionNormalForce), mnuStructureForces, "Axial forces &N"},
    {ITEM(mnuSectionShearForce), mnuStructureForces, "Shear forces &Q"},
    {ITEM(mnuSectionBendingMoment), mnuStructureForces, "Bending moments &M"},
    {ITEM(mnuInterfaceStresses), mnuBar, "Interface &stresses", IsMenu},
    {ITEM(mnuStresses), mnuBar, "&Stresses", IsMenu},
    {ITEM(mnuSpringForces), mnuStresses, "Fixed-end anchors", StartsGroup, NoKey, "result-table"},
    {ITEM(mnuFixedAnchors), mnuStresses, "Fixed-end anchors", 0, NoKey, "result-table"},
    {ITEM(mnuNodeToNodeAnchors), mnuStresses, "Node to node anchors", 0, NoKey, "result-table"},
    {ITEM(mnuWells), mnuStresses, "Wells", 0, NoKey, "result-table"},
    {ITEM(mnuDrains), mnuStresses, "Drains", 0, NoKey, "result-table"},

    {ITEM(mnuTest), mnuBar, "&Develop", IsMenu | Hidden},
    {ITEM(mnuExportMenu), mnuTest, "Export menu", 0, Qt::CTRL | Qt::ALT | Qt::Key_J},
    {ITEM(mnuQuickSettings), mnuTest, "Quick settings", 0, Qt::CTRL | Qt::ALT | Qt::Key_Y},
    {ITEM(mnuOpenGLProperties), mnuTest, "OpenGL properties"},
    {ITEM(mnuCSOptions), mnuTest, "CS options"},

    {ITEM(mnuTools), mnuBar, "&Tools", IsMenu},
    {ITEM(mnuCopy), mnuTools, "&Copy..."},
    {ITEM(mnuSelectPointsForCurves), mnuTools, "&Select points for curves", StartsGroup},
    {ITEM(mnuMeshPointSelection), mnuTools, "&Mesh point selection..."},
    {ITEM(mnuCurvesManager), mnuTools, "&Curves manager..."},
    {ITEM(mnuTable), mnuTools, "&Table", StartsGroup, Qt::CTRL | Qt::Key_T, "result-table"},
    {ITEM(mnuHeatpipeTable), mnuTools, "Heat pipe overview", Unavailable, NoKey, "result-table"},
    {ITEM(mnuEnergyGain), mnuTools, "Energy gain information", Unavailable, NoKey, "information"},
    {ITEM(mnuCustomFormulas), mnuTools, "Custom formulas"},
    {ITEM(mnuCrossSection), mnuTools, "Vertical &cross section", StartsGroup},
    {ITEM(mnuHorizontalCrossSection), mnuTools, "Horizontal cross section"},
    {ITEM(mnuDiagonalCrossSection), mnuTools, "Free cross section"},
    {ITEM(mnuLineCrossSection), mnuTools, "Line cross section"},
    {ITEM(mnuCSCurve), mnuTools, "Cross section curves"},
    {ITEM(mnuCrossSectionPoints), mnuTools, "Cross section &points"},
    {ITEM(mnuCrossSectionHeight), mnuTools, "Cross section height"},
    {ITEM(mnuForcesView), mnuTools, "&Forces view", StartsGroup},
    {ITEM(mnuSoilStructureForces), mnuTools, "Structural forces in volumes", 0, NoKey, "view-forces"},
    {ITEM(mnuWorkplanes), mnuTools, "&Work planes", IsMenu},
    {ITEM(mnuNextWorkplane), mnuWorkplanes, "Next work plane", StartsGroup, Qt::CTRL | Qt::Key_Period},
    {ITEM(mnuPreviousWorkplane), mnuWorkplanes, "Previous work plane", 0, Qt::CTRL | Qt::Key_Comma},
    {ITEM(mnuHintBox), mnuTools, "Hint box", StartsGroup},
    {ITEM(mnuDistanceMeasurement), mnuTools, "&Distance measurement..."},
    {ITEM(mnuRemoveAnnotations), mnuTools, "Remove annotations"},

    {ITEM(mnuPrint), mnuPopup, "Print..."},
    {ITEM(mnuStructures), mnuPopup, "Structures"},
    {ITEM(mnuCrosssectionStructures), mnuPopup, "Cross section structures"},
};

constexpr TViewMenuRow PopupRows[] = {
    {ITEM(mnuCopy), mnuPopup, "Copy..."},
    {ITEM(mnuPrint), mnuPopup, "Print..."},
    {ITEM(mnuSelectAll), mnuPopup, "Select all", StartsGroup},
    {ITEM(mnuDeselectAll), mnuPopup, "Deselect all"},
    {ITEM(mnuScale), mnuPopup, "Scale...", StartsGroup},
    {ITEM(mnuLegendSettings), mnuPopup, "Legend settings..."},
    {ITEM(mnuScanLine), mnuPopup, "Scan line"},
    {ITEM(mnuSettings), mnuPopup, "Settings..."},
    {ITEM(mnuCrossSection), mnuPopup, "Cross section", StartsGroup},
    {ITEM(mnuTable), mnuPopup, "Table"},
    {ITEM(mnuStructures), mnuPopup, "Structures"},
    {ITEM(mnuCrosssectionStructures), mnuPopup, "Cross section structures"},
};
// clang-format on

#undef ITEM

static_assert(std::size(Rows) == ViewMenuItemCount - mnuView &&
              std::ranges::is_sorted(Rows, std::less_equal(), &TViewMenuRow::Item));

constexpr std::pair<TViewMenuItem, TViewFlag> ViewFlagItems[] = {{mnuAxes, vfAxes},
                                                                 {mnuModelContour, vfModelContour},
                                                                 {mnuRulers, vfRulers},
                                                                 {mnuLegend, vfLegend},
                                                                 {mnuTitle, vfTitle}};

constexpr std::pair<TViewMenuItem, TGeometryFlag> GeometryFlagItems[] = {
    {mnuDisplayElementContours, gfElementContours},
    {mnuDisplayElementDeformationContours, gfElementDeformationContours},
    {mnuDisplayMaterials, gfMaterials},
    {mnuDisplayPhreaticLevel, gfPhreaticSurface},
    {mnuDisplayFixities, gfFixities},
    {mnuDisplayInputNodes, gfInputNodes},
    {mnuClusterborders, gfClusterContours},
    {mnuDisplayNodeNumbers, gfNodeNumbers},
    {mnuDisplayStressPointNumbers, gfStressPointNumbers},
    {mnuDisplayElementNumbers, gfElementNumbers},
    {mnuDisplayChainNumbers, gfChainNumbers},
    {mnuDisplayClusterNumbers, gfClusterNumbers},
    {mnuClusterSubclusterNumbers, gfClusterSubClusterNumbers},
    {mnuDisplayMaterialSetNumbers, gfMaterialNumbers},
    {mnuStructureAxes, gfStructureAxes},
    {mnuDisplayHinges, gfHinge},
    {mnuFrames, gfFrames},
    {mnuShowSelectionLabels, gfSelectionLabels},
    {mnuDisplayStructureMaterialSetNumbers, gfStructureMaterialNumbers},
    {mnuDisplayGroupClusters, gfGroupClusters},
    {mnuDisplayElementSides, gfElementSides},
    {mnuDisplayFrostLine, gfFrostLine},
};

} // namespace

QString TViewMenuRow::Caption() const
{
    return TranslateText(CaptionText);
}

std::span<const TViewMenuRow> ViewMenuRows()
{
    return Rows;
}

const TViewMenuRow& RowOf(TViewMenuItem Item)
{
    Q_ASSERT(Item >= mnuView && Item < ViewMenuItemCount);
    return Rows[Item - mnuView];
}

std::span<const TViewMenuRow> PopupMenuRows()
{
    return PopupRows;
}

std::span<const std::pair<TViewMenuItem, TViewFlag>> ViewFlagMenuItems()
{
    return ViewFlagItems;
}

std::span<const std::pair<TViewMenuItem, TGeometryFlag>> GeometryFlagMenuItems()
{
    return GeometryFlagItems;
}
