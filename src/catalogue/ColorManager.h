#pragma once

#include "core/EnumSet.h"

#include <QColor>
#include <QString>

#include <array>
#include <cstdint>

// The colours in which views draw the model, results and decorations. The user's settings store each under
// its enumerator's name. The skipped numbers are unused.
enum TColorIndex : std::uint8_t {
    clPlotBackground,
    clPrintBackground,
    clNoColor,
    clPenColor,
    clOpaqueTextBackground,
    clOpaqueTextColor,
    clSelectedObjects = 12,
    clLoad = 17,
    clFixations = 19,
    clEmbeddedPile,
    clVolumePile,
    clWall,
    clInterface,
    clPlate,
    clBeam,
    clNodeToNodeAnchor,
    clAnchorGroutBody,
    clHeatpipe,
    clPointSupport,
    clInactiveStructure,
    clStructureContour = 37,
    clEmbeddedPileDeformed,
    clVolumePileDeformed,
    clWallDeformed,
    clInterfaceDeformed,
    clPlateDeformed,
    clBeamDeformed,
    clNodeToNodeAnchorDeformed,
    clAnchorGroutBodyDeformed,
    clSetZoomColor,
    clPenZoomWindow,
    clDistanceMeasurement,
    clScanline,
    clHintBoxBg,
    clHintBoxText,
    clNodes,
    clMohrCoulomb = 54,
    clTensionCutOff,
    clCap,
    clHardening,
    clStressPoint3D,
    clStressPointAbove,
    clStressPointBelow,
    clWaterLoad,
    clPhreaticLevelContour,
    clPhreaticLevelSurface,
    clModelSurface,
    clSoilContour,
    clHighlightedSoil,
    clPositive = 74,
    clNegative,
    clMinMaxSymbol,
    clMinMaxBg,
    clFootForces,
    clFootForcesText,
    clFootForcesBg,
    clStressDirections,
    clForcesDirections,
    clDeformationsDirections,
    clDisplacementDirections,
    clContourIsolines,
    clContourIsolinesTemperatures,
    clForcesContour,
    clDeformationsContour,
    clCrossSection,
    clCrossSectionPlane,
    clCrossSectionElementLines,
    clPenCrossSectionWindow,
    clContourAxis,
    clContourAxisBg,
    clInputNodes,
    clGeoGrid,
    clGeoGridDeformed,
    clClusterContour,
    clPrescribedDisplacements,
    clWell,
    clDrain,
    clViscousBoundary,
    clContourIsolinesWater,
    clDirectionsWater,
    clConsolidationBoundary,
    clFlowBoundary,
    cl2DPlate,
    cl2DPlateDeformed,
    clEnvelope,
    clEnvelopeLine,
    clWaterLoadLines,
    clWaterLoadBg,
    clSoilStressLines,
    clSoilStressBg,
    clStructureForces,
    clForcesGravity,
    clBoundaryFlow,
    clBoundaryConsolidation,
    clBoundaryClosed,
    clBoundarySeepage,
    clBoundaryInfiltration,
    clBoundaryFlux,
    clBoundaryHead,
    clAxes1 = 125,
    clAxes2,
    clAxes3,
    clFloor,
    clFloorDeformed,
    clPointLoad,
    clLineLoad,
    clAreaLoad,
    clHingePoint,
    clHighLight,
    clCapHardening,
    clConnectionSlave,
    clConnectionLeading,
    clEmbeddedPileRow,
    clEmbeddedPileRowDeformed,
    clFrostLine
};
constexpr int ColorCount = clFrostLine + 1;

// The pages of the colour settings.
enum TColorGroups : std::uint8_t { cgGeneral, cgResults, cgBoundary, cg2D, cgKNV, cgMerla, cg3DX };
constexpr int ColorGroupCount = cg3DX + 1;
using TColorGroupsSet = TEnumSet<TColorGroups, ColorGroupCount>;
QString CaptionOf(TColorGroups Group);

// The values of all colours, for a project or for the settings dialog. Any index is allowed; one outside the
// table reads as black.
class TColorManager
{
public:
    // Loads the user's colours. Without stored ones it takes the defaults and counts as changed.
    TColorManager();

    QColor Color(int Index) const;
    void SetColor(int Index, const QColor& Value);
    void SetDefaultColors();
    bool IsChanged() const { return FIsChanged; }
    void SetIsChanged(bool Value) { FIsChanged = Value; }
    // Copies the colours, but not the changed flag.
    void Assign(const TColorManager& ColorManager) { FColors = ColorManager.FColors; }

    bool ReadFromRegistry(); // false, with nothing changed, when no colours are stored
    void WriteToRegistry() const;

    // Colours without a name are not offered to the user.
    static QString ColorName(int Index);
    static TColorGroupsSet ColorGroup(int Index);

private:
    std::array<QColor, ColorCount> FColors;
    bool FIsChanged = false;
};

// For structures that are shown pale. The lighter and darker shades of a view's colour scheme are those of
// AdjustColorLightness.
QColor GetPaleColor(const QColor& Color);
