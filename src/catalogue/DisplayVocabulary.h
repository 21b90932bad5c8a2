#pragma once

#include "core/EnumSet.h"

#include <QString>

#include <cstdint>

// How a view presents a result. The ordinals and identifiers are used in stored views, settings and text
// commands and must not change. Identifiers are case-insensitive.

// How a quantity is drawn. Ordinals 22 and 23 are unused.
enum TPlotType : std::uint8_t {
    ptNone,
    ptNodeArrows,
    ptContourLines,
    ptColorContourLines,
    ptShadings,
    ptIsoAreas,
    ptGradient,
    ptGradientWithLines,
    ptPrincipalDirectionsNoColour,
    ptDeformationsPlane,
    ptDistributionPlane,
    ptDeformation,
    ptDistribution,
    ptDistributionOpen,
    ptStressPointColoring,
    ptShrinkShading,
    ptShrinkContourLines,
    ptShrinkColorContourLines,
    ptSoilFill,
    ptGridPrincipalBoxes,
    ptGridGradientBoxes,
    ptGridArrows,
    ptPlasticPoints = 24,
    ptCenterPrincipalDirectionsNoColour,
    ptNodeLabels,
    ptStressPointLabels,
    ptGridGradientGlyphs,
    ptGridDirGlyphs,
    ptSingleIsoArea,
    ptStressPointArrows,
    ptPrincipalDirections,
    ptCenterPrincipalDirections,
    ptGridPrincipalBoxesNoColour,
    ptFilterShading,
    ptDistributionEnvelope,
    ptDistributionEnvelopeOpen,
    ptColoredDistribution
};
constexpr int PlotTypeCount = ptColoredDistribution + 1;
using TPlotTypes = TEnumSet<TPlotType, PlotTypeCount>;
QString CaptionOf(TPlotType PlotType);
QString IdentifierOf(TPlotType PlotType);
TPlotType PlotTypeFromName(const QString& Name); // ptNone when unknown

// What a view draws besides the result. Ordinals 11, 13, 38 and 70 are unused.
enum TGeometryFlag : std::uint8_t {
    gfElementContours = 1,
    gfElementDeformationContours,
    gfMaterials,
    gfPhreaticSurface,
    gfLoads,
    gfPrescribedDisplacements,
    gfViscousBoundary,
    gfWells,
    gfDrains,
    gfFixities,
    gfInputNodes = 12,
    gfCrossSectionSoilBoundries = 14,
    gfClusterContours,
    gfCrossSectionContour,
    gfNodeNumbers,
    gfInputNodeNumbers,
    gfStressPointNumbers,
    gfElementNumbers,
    gfChainNumbers,
    gfGroupIds,
    gfClusterNumbers,
    gfClusterSubClusterNumbers,
    gfLabels,
    gfMaterialNumbers,
    gfInterfaces,
    gfBeams,
    gfWalls,
    gfPlates,
    gfPlates2D,
    gfGeoGrid,
    gfHeatPipes,
    gfEmbeddedPiles,
    gfVolumePiles,
    gfSprings,
    gfAnchors,
    gfSignificantNodes = 39,
    gfPlasticPointsMohrCoulomb,
    gfPlasticPointsTensionCutoff,
    gfPlasticPointsCap,
    gfPlasticPointsHardening1,
    gfPlasticPointsHardening2,
    gfGravityForce,
    gfForcesLoadsLoad,
    gfForcesPresDisplLoad,
    gfStructureForce,
    gfWaterPressureForce,
    gfNormalSoilStress,
    gfShearSoilStress,
    gfForcesAsLoads,
    gfForcesAsForces,
    gfForcesAsEquivalentForces,
    gfForcesAsTotalForces,
    gfForcesWaterPressureForce,
    gfForcesSoilStressForce,
    gfForcesTotalStress,
    gfForcesLoadsForce,
    gfForcesPresDisplForce,
    gfCSElementContours,
    gfStructureAxes,
    gfClosedBoundary,
    gfSeepageBoundary,
    gfInfiltrationBoundary,
    gfFluxBoundary,
    gfHeadBoundary,
    gfStructuresInCrossSection,
    gfWholeStructuresInCrossSection,
    gfFloors = 71,
    gfGeoGrid2D,
    gfHinge,
    gfFrames,
    gfSelectionLabels,
    gfPlasticPointsMohrCoulombInaccurate,
    gfPlasticPointsTensionCutoffInaccurate,
    gfPlasticPointsCapInaccurate,
    gfPlasticPointsHardening1Inaccurate,
    gfPlasticPointsHardening2Inaccurate,
    gfStructureMaterialNumbers,
    gfGroupClusters,
    gfElementSides,
    gfEmbeddedPileRows,
    gfElasticPoint,
    gfFrostLine
};
constexpr int GeometryFlagCount = gfFrostLine + 1;
using TGeometryFlagSet = TEnumSet<TGeometryFlag, GeometryFlagCount>;
QString CaptionOf(TGeometryFlag GeometryFlag);
QString IdentifierOf(TGeometryFlag GeometryFlag);
TGeometryFlag GeometryFlagFromName(const QString& Name); // gfElementContours when unknown
const TGeometryFlagSet& PlasticPointFlags();             // one per state of a stress point
// The flag that shows stress points of this state; only the low 7 bits of the state count.
TGeometryFlag PlasticPointGeometryFlag(std::uint8_t State);

// The decorations around the plot.
enum TViewFlag : std::uint8_t { vfAxes, vfModelContour, vfRulers, vfLegend, vfTitle };
constexpr int ViewFlagCount = vfTitle + 1;
using TViewFlagSet = TEnumSet<TViewFlag, ViewFlagCount>;
QString CaptionOf(TViewFlag ViewFlag);
QString IdentifierOf(TViewFlag ViewFlag);
TViewFlag ViewFlagFromName(const QString& Name); // vfAxes when unknown
