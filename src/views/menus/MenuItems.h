#pragma once

#include "catalogue/DisplayVocabulary.h"

#include <QKeyCombination>

#include <optional>
#include <span>
#include <variant>

// The menus and menu items of all plot windows. The enumerator is also the object name of the item's action.
enum TViewMenuItem : std::uint8_t {
    mnuBar,   // the parent of the menus
    mnuPopup, // the parent of the items that only the popup menu has

    mnuView,
    mnuMoveCrossSectionUp,
    mnuMoveCrossSectionDown,
    mnuCrossSectionOptions,
    mnuZoomOut,
    mnuResetView,
    mnuViewpoint,
    mnuSaveView,
    mnuShowSavedViews,
    mnuScale,
    mnuLegendSettings,
    mnuScanLine,
    mnuUseResultSmoothing,
    mnuShowStressForNonPorous,
    mnuRulers,
    mnuTitle,
    mnuLegend,
    mnuAxes,
    mnuStructureAxes,
    mnuFrames,
    mnuShrink,
    mnuExpand,
    mnuExplode,
    mnuImplode,
    mnuDisplayUnits,
    mnuSettings,

    mnuEdit,
    mnuModel,
    mnuSelectAll,
    mnuDeselectAll,

    mnuProject,

    mnuGeometry,
    mnuShowStructureonCrossSection,
    mnuShowWholeStructures,
    mnuForces,
    mnuDisplayPhreaticLevel,
    mnuDisplayFrostLine,
    mnuDisplayFixities,
    mnuDisplayHinges,
    mnuDisplayLoads,
    mnuDisplayPrescribedDisplacements,
    mnuFilter,

    mnuMesh,
    mnuClusterborders,
    mnuDisplayElementContours,
    mnuDisplayElementDeformationContours,
    mnuDisplayMaterials,
    mnuDisplayElementNumbers,
    mnuDisplayMaterialSetNumbers,
    mnuDisplayStructureMaterialSetNumbers,
    mnuDisplayClusterNumbers,
    mnuClusterSubclusterNumbers,
    mnuDisplayGroupClusters,
    mnuDisplayInputNodes,
    mnuDisplayNodes,
    mnuDisplayStressPoints,
    mnuDisplayNodeNumbers,
    mnuDisplayStressPointNumbers,
    mnuShowSelectionLabels,

    mnuDeformations,
    mnuStructureForces,
    mnuSectionNormalForce,
    mnuSectionShearForce,
    mnuSectionBendingMoment,
    mnuInterfaceStresses,
    mnuStresses,
    mnuSpringForces,
    mnuFixedAnchors,
    mnuNodeToNodeAnchors,
    mnuWells,
    mnuDrains,

    mnuTest,
    mnuExportMenu,
    mnuQuickSettings,
    mnuOpenGLProperties,
    mnuCSOptions,

    mnuTools,
    mnuCopy,
    mnuSelectPointsForCurves,
    mnuMeshPointSelection,
    mnuCurvesManager,
    mnuTable,
    mnuHeatpipeTable,
    mnuEnergyGain,
    mnuCustomFormulas,
    mnuCrossSection,
    mnuHorizontalCrossSection,
    mnuDiagonalCrossSection,
    mnuLineCrossSection,
    mnuCSCurve,
    mnuCrossSectionPoints,
    mnuCrossSectionHeight,
    mnuForcesView,
    mnuSoilStructureForces,
    mnuWorkplanes,
    mnuNextWorkplane,
    mnuPreviousWorkplane,
    mnuHintBox,
    mnuDistanceMeasurement,
    mnuRemoveAnnotations,

    mnuPrint,
    mnuStructures,
    mnuCrosssectionStructures
};
constexpr int ViewMenuItemCount = mnuCrosssectionStructures + 1;
using TViewMenuItems = TEnumSet<TViewMenuItem, ViewMenuItemCount>;

using TSwitchedFlag = std::variant<std::monostate, TViewFlag, TGeometryFlag>;

struct TViewMenuRow
{
    enum TOption : std::uint8_t {
        IsMenu = 1,
        StartsGroup = 2, // a separator precedes it
        Hidden = 4,      // until a rule shows it; its shortcut still works
        Disabled = 8     // until a rule enables it
    };

    TViewMenuItem Item;
    const char* Name;
    TSwitchedFlag Flag; // that the item switches
    TViewMenuItem Parent;
    const char* CaptionText;
    int Options = 0;
    QKeyCombination Shortcut = Qt::Key_unknown;
    const char* Icon = "";

    bool Is(TOption Option) const { return Options & Option; }
    QString Caption() const;
};

// In menu order; a menu precedes its items.
std::span<const TViewMenuRow> ViewMenuRows();
const TViewMenuRow& RowOf(TViewMenuItem Item);

// The items that the popup menu repeats, in its order and with its own captions.
std::span<const TViewMenuRow> PopupMenuRows();
