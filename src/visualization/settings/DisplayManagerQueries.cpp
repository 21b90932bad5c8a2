// What follows from a view's quantity and plot type.

#include "catalogue/PlotTypeFacts.h"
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
    // Only these quantities themselves count: a component of ctUtot passes IsTotalDisplacement but
    // not this test.
    return Quantity() == ctUtot || Quantity() == ctdUtot || Quantity() == ctPUtot;
}

bool TDisplayManager::IsTotalDisplacement() const
{
    // A component counts through the vector it belongs to; ctNone is accepted as well.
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
    return FactsOf(FPlotType).LegendMode;
}

bool TDisplayManager::CanDisplayLegend() const
{
    // Quantities drawn per element are settled here and do not reach the length scale below.
    if (IsPerElement(FactsOf(Quantity()).DrawnAs))
        return GetLegendMode() != lmDistance && FLegendData.HasValidRange(false);

    const bool HasColors = GetLegendMode() != lmDistance && GetLegendMode() != lmQuality;
    // A constant field has a colour, but no contour lines.
    if (HasColors && FLegendData.HasValidRange(!CanDisplayScanline()))
        return true;

    // Without perspective, lengths can be read off a scale.
    return Is2DProject() && !IsConnectivityPlot() && Is(FPlotType, TPlotTrait::HasLengthScale);
}

bool TDisplayManager::IsOutsideLegend(double Value) const
{
    // An automatic legend that is not locked follows the range, so no value can fall outside it.
    const bool IsAutomatic = FLegendData.AutoScale() && !FMinMaxLocked;
    if (IsAutomatic || !CanDisplayLegend() || GetLegendMode() == lmDistance || FRange.IsEmpty())
        return false;
    const double Min = FLegendData.MinValue(), Max = FLegendData.MaxValue();
    // The margin is the larger of the calculation's round-off and a millionth of the legend's
    // span. With a legend from 0 to 100 and a RoundOff of 0 it is 0.0001, so 100.00005 is inside
    // and 100.001 is outside; a RoundOff of 0.01 would let 100.001 in.
    const double RoundOff = std::max(FRange.RoundOff, 1e-6 * (Max - Min));
    return Value < Min - RoundOff || Value > Max + RoundOff;
}

bool TDisplayManager::CanDisplayScanline() const
{
    // CanDisplayLegend also relies on this, to refuse a constant field where contour lines are
    // drawn.
    return Is(FPlotType, TPlotTrait::HasContourLines);
}

bool TDisplayManager::IsScalable() const
{
    // Lines are coloured by the quality or length of their elements, or not at all.
    return Is(FPlotType, TPlotTrait::Scalable) && !IsPerElement(FactsOf(Quantity()).DrawnAs);
}
