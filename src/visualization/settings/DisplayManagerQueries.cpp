// What follows from a view's quantity and plot type.

#include "storage/quantities/QuantityFacts.h"
#include "visualization/settings/DisplayManager.h"

// ---- Quantity ----

bool TDisplayManager::IsDisplacement() const
{
    const TDrawnAs DrawnAs = FactsOf(Quantity()).DrawnAs;
    return IsMotion(DrawnAs) || DrawnAs == TDrawnAs::LocalMotion || DrawnAs == TDrawnAs::Connectivity;
}

bool TDisplayManager::IsTotalDeformation() const
{
    return Quantity() == ctUtot || Quantity() == ctdUtot || Quantity() == ctPUtot;
}

bool TDisplayManager::IsTotalDisplacement() const
{
    return Quantity() == ctUtot || GetVectorContourType(Quantity()) == ctUtot || Quantity() == ctNone;
}

bool TDisplayManager::IsIncrementalDisplacement() const
{
    return FactsOf(Quantity()).DrawnAs == TDrawnAs::StepMotion;
}

bool TDisplayManager::IsLocalDisplacement() const
{
    return FactsOf(Quantity()).DrawnAs == TDrawnAs::LocalMotion;
}

bool TDisplayManager::IsPrincipalDirections() const
{
    return IsPrincipal(FactsOf(Quantity()).DrawnAs);
}

bool TDisplayManager::Is3AxesPrincipalDirections() const
{
    return FactsOf(Quantity()).DrawnAs == TDrawnAs::PrincipalValues;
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
    if (IsPerElement(FactsOf(Quantity()).DrawnAs))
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
