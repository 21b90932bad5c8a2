// What follows from a view's quantity and plot type.

#include "storage/quantities/QuantityRuns.h"
#include "visualization/settings/DisplayManager.h"

// ---- Quantity ----

bool TDisplayManager::IsDisplacement() const
{
    return IsIn(Quantity(),
                {{ctUx, ctAtot}, {ctCUx, ctCUtot}, {ctAgx, ctAgtot}, {ctU1, ctPU3}, {ctSPUx, ctSPUtot}});
}

bool TDisplayManager::IsTotalDeformation() const
{
    return IsIn(Quantity(), {ctUtot, ctdUtot, ctPUtot});
}

bool TDisplayManager::IsTotalDisplacement() const
{
    return IsIn(Quantity(), {{ctUx, ctUtot}, ctNone});
}

bool TDisplayManager::IsIncrementalDisplacement() const
{
    return Quantity() >= ctdUx && Quantity() <= ctdUtot;
}

bool TDisplayManager::IsLocalDisplacement() const
{
    return Quantity() >= ctU1 && Quantity() <= ctPU3;
}

bool TDisplayManager::IsPrincipalDirections() const
{
    return IsIn(Quantity(), {{ctEps1, ctPEps3},
                             ctPhasePrincipalStrain,
                             {ctSigmaTotal1, ctPrincipalTotalStress},
                             {ctTotPrincipalStrain, ctSigmaEffective3}});
}

bool TDisplayManager::Is3AxesPrincipalDirections() const
{
    return IsIn(Quantity(), {ctPhasePrincipalStrain, ctPrincipalTotalStress, ctTotPrincipalStrain,
                             ctIncPrincipalStrain, ctPrincipalEffectiveStress});
}

bool TDisplayManager::IsPlasticPointsPlot() const
{
    return FPlotType == ptPlasticPoints || IsPlasticPointHistoryContourType(Quantity());
}

// ---- Plot type ----

TLegendMode TDisplayManager::GetLegendMode() const
{
    switch (FPlotType) {
    case ptFilterShading:
        return lmQuality;
    case ptContourLines:
    case ptShrinkContourLines:
        return lmLines;
    case ptColorContourLines:
    case ptIsoAreas:
    case ptShrinkColorContourLines:
        return lmColorLines;
    case ptShadings:
    case ptGradient:
    case ptStressPointColoring:
    case ptShrinkShading:
    case ptSoilFill:
    case ptGridPrincipalBoxes:
    case ptGridGradientBoxes:
    case ptGridGradientGlyphs:
    case ptPrincipalDirections:
    case ptCenterPrincipalDirections:
    case ptColoredDistribution:
        return lmShading;
    case ptGradientWithLines:
    case ptSingleIsoArea:
        return lmShadingIso;
    default:
        return lmDistance;
    }
}

bool TDisplayManager::CanDisplayLegend() const
{
    if (IsIn(Quantity(), {{ctQualityLength, ctQualityVolumeQ},
                          ctVolume,
                          ctArea,
                          ctIsCurved,
                          ctCurvedFac,
                          ctQualityLinLength,
                          ctLength,
                          ctQualityMesh}))
        return FLegendData.HasValidRange(false);

    const bool HasColors = GetLegendMode() != lmDistance && GetLegendMode() != lmQuality;
    // A constant field has a colour, but no contour lines.
    if (HasColors && FLegendData.HasValidRange(!CanDisplayScanline()))
        return true;

    // Without perspective, lengths can be read off a scale.
    static const TPlotTypes WithLengthScale{ptNone,
                                            ptNodeArrows,
                                            ptDeformation,
                                            ptDistribution,
                                            ptDistributionOpen,
                                            ptGridGradientBoxes,
                                            ptGridArrows,
                                            ptGridGradientGlyphs,
                                            ptGridDirGlyphs,
                                            ptStressPointArrows,
                                            ptDistributionEnvelope,
                                            ptDistributionEnvelopeOpen};
    return Is2DProject() && !IsConnectivityPlot() && WithLengthScale.Has(FPlotType);
}

bool TDisplayManager::CanDisplayScanline() const
{
    return FPlotType == ptContourLines || FPlotType == ptColorContourLines;
}

bool TDisplayManager::IsScalable() const
{
    static const TPlotTypes Scalable{ptNone,
                                     ptNodeArrows,
                                     ptPrincipalDirectionsNoColour,
                                     ptDeformationsPlane,
                                     ptDistributionPlane,
                                     ptDeformation,
                                     ptDistribution,
                                     ptDistributionOpen,
                                     ptGridPrincipalBoxes,
                                     ptGridArrows,
                                     ptCenterPrincipalDirectionsNoColour,
                                     ptGridGradientGlyphs,
                                     ptGridDirGlyphs,
                                     ptStressPointArrows,
                                     ptPrincipalDirections,
                                     ptCenterPrincipalDirections,
                                     ptGridPrincipalBoxesNoColour,
                                     ptDistributionEnvelope,
                                     ptDistributionEnvelopeOpen,
                                     ptColoredDistribution};
    return Scalable.Has(FPlotType);
}
