/*
 * Describes the items of the view menus and of the popup menu in two constant tables and gives
 * read access to them. Rows has one row per item in the order of the enumeration, so that RowOf
 * can find a row by subtraction; a compile-time check guards that order. PopupRows is a separate
 * list in the popup menu's own order. Captions are stored untranslated and are translated when
 * Caption is called.
 */
#include "views/menus/MenuItems.h"

#include "core/text/Translate.h"

#include <algorithm>

namespace {

using enum TViewMenuRow::TOption;
// Combines two separate options: lifting Hidden alone leaves the item disabled. Rows such as
// mnuFrames and mnuShrink start with both.
constexpr int Unavailable = Hidden | Disabled;
// Fills the place of the shortcut where a row has none but goes on to name an icon, since the
// values of a row are given by position. mnuZoomOut needs it before "tool-zoom-out", while
// mnuViewpoint ends at its caption and leaves the rest to the defaults.
constexpr QKeyCombination NoKey = Qt::Key_unknown;

// Gives the first three values of a row: ITEM(mnuCopy) becomes mnuCopy, "mnuCopy" and an empty
// flag. The text is the enumerator's spelling, so renaming the enumerator changes the item's name
// too. Parent, caption, options, shortcut and icon follow in this order.
#define ITEM(Name) Name, #Name, TSwitchedFlag()
// Differs from ITEM in naming the flag that the item switches: FLAG(mnuRulers, vfRulers) becomes
// mnuRulers, "mnuRulers", vfRulers. Flags with the prefix vf and with gf both fit here.
#define FLAG(Name, Flag) Name, #Name, Flag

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
    {FLAG(mnuRulers, vfRulers), mnuView, "R&ulers", StartsGroup},
    {FLAG(mnuTitle, vfTitle), mnuView, "T&itle"},
    {FLAG(mnuLegend, vfLegend), mnuView, "&Legend"},
    {FLAG(mnuAxes, vfAxes), mnuView, "&Axes"},
    {FLAG(mnuStructureAxes, gfStructureAxes), mnuView, "Local axes"},
    {FLAG(mnuFrames, gfFrames), mnuView, "Frames", Unavailable},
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
    {FLAG(mnuDisplayPhreaticLevel, gfPhreaticSurface), mnuGeometry, "P&hreatic level", StartsGroup, Qt::CTRL | Qt::Key_H},
    {FLAG(mnuDisplayFrostLine, gfFrostLine), mnuGeometry, "Frost line"},
    {FLAG(mnuDisplayFixities, gfFixities), mnuGeometry, "&Fixities", 0, Qt::CTRL | Qt::Key_F},
    {FLAG(mnuDisplayHinges, gfHinge), mnuGeometry, "Connection axes"},
    {ITEM(mnuDisplayLoads), mnuGeometry, "&Loads", Hidden, Qt::CTRL | Qt::Key_L},
    {ITEM(mnuDisplayPrescribedDisplacements), mnuGeometry, "Prescribed &displacements", Hidden, Qt::CTRL | Qt::Key_D},
    {ITEM(mnuFilter), mnuGeometry, "Filter", StartsGroup, NoKey, "filter"},

    {ITEM(mnuMesh), mnuBar, "&Mesh", IsMenu},
    {FLAG(mnuClusterborders, gfClusterContours), mnuMesh, "Cluster &borders", StartsGroup, Qt::Key_F8},
    {FLAG(mnuDisplayElementContours, gfElementContours), mnuMesh, "&Element contours"},
    {FLAG(mnuDisplayElementDeformationContours, gfElementDeformationContours), mnuMesh, "Element deformation &contours"},
    {FLAG(mnuDisplayMaterials, gfMaterials), mnuMesh, "&Materials", 0, Qt::CTRL | Qt::Key_M},
    {FLAG(mnuDisplayElementNumbers, gfElementNumbers), mnuMesh, "Element n&umbers", StartsGroup},
    {FLAG(mnuDisplayMaterialSetNumbers, gfMaterialNumbers), mnuMesh, "M&aterial set numbers"},
    {FLAG(mnuDisplayStructureMaterialSetNumbers, gfStructureMaterialNumbers), mnuMesh, "Structure material set numbers"},
    {FLAG(mnuDisplayClusterNumbers, gfClusterNumbers), mnuMesh, "Cl&uster numbers"},
    {FLAG(mnuClusterSubclusterNumbers, gfClusterSubClusterNumbers), mnuMesh, "Cluster/su&bcluster numbers"},
    {FLAG(mnuDisplayGroupClusters, gfGroupClusters), mnuMesh, "Group numbering"},
    {FLAG(mnuDisplayInputNodes, gfInputNodes), mnuMesh, "Inp&ut points", StartsGroup},
    {ITEM(mnuDisplayNodes), mnuMesh, "&Nodes", Hidden, Qt::CTRL | Qt::Key_N},
    {ITEM(mnuDisplayStressPoints), mnuMesh, "S&tress points", Hidden, Qt::CTRL | Qt::Key_I},
    {FLAG(mnuDisplayNodeNumbers, gfNodeNumbers), mnuMesh, "N&ode numbers"},
    {FLAG(mnuDisplayStressPointNumbers, gfStressPointNumbers), mnuMesh, "St&ress point numbers"},
    {FLAG(mnuShowSelectionLabels, gfSelectionLabels), mnuMesh, "Selection labels"},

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

// Each of these items also has a row in Rows, where parent, caption or shortcut may differ:
// mnuTable stands there under mnuTools with Ctrl+T, here without a shortcut. The check below does
// not cover this table, so its rows may stand in an order other than the enumeration's, as
// mnuPrint does before mnuSelectAll.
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
#undef FLAG

// Both conditions together make Item - mnuView the right index. With less_equal, is_sorted fails
// on two equal items as well as on a falling pair, so the items must rise strictly. If mnuView
// were 5 and ViewMenuItemCount 8, the rows 5, 6, 7 would pass, while 5, 5, 7 would fail by the
// repetition and 5, 7 by the count. A new enumerator needs its row at the matching place, or the
// build stops.
static_assert(std::size(Rows) == ViewMenuItemCount - mnuView &&
              std::ranges::is_sorted(Rows, std::less_equal(), &TViewMenuRow::Item));

} // namespace

// Translates at each call, since the tables are compile-time constants and can hold only the
// source text. An & that marks the access key is part of the text looked up.
QString TViewMenuRow::Caption() const
{
    return TranslateText(CaptionText);
}

// The span refers to a constant with static storage, so it stays valid after the call. A menu that
// has a row stands before its children, as mnuWorkplanes does before mnuNextWorkplane, so a single
// pass meets each such menu before its items.
std::span<const TViewMenuRow> ViewMenuRows()
{
    return Rows;
}

// Finds the row by position, without a search. mnuBar and mnuPopup serve only as parents and have
// no row, so they must not be passed. For an item that is in both tables the row comes from Rows:
// mnuCopy gives "&Copy..." under mnuTools, not the popup's "Copy...".
const TViewMenuRow& RowOf(TViewMenuItem Item)
{
    // Q_ASSERT does nothing in builds with QT_NO_DEBUG, so callers must keep to this range
    // themselves.
    Q_ASSERT(Item >= mnuView && Item < ViewMenuItemCount);
    // mnuView gives index 0 and mnuMoveCrossSectionUp index 1.
    return Rows[Item - mnuView];
}

// These rows cannot be indexed by item as in RowOf; to find one, walk the span and compare Item.
std::span<const TViewMenuRow> PopupMenuRows()
{
    return PopupRows;
}
