#include "builders/stages/RoundOff.h"

#include "builders/PlotContext.h"

namespace {

constexpr double RelativeRoundOff = 1e-12;
// In storage units. Larger values are no rounding errors of any calculation, which saves a look at the whole.
constexpr double LargestRoundOff = 1e-6;

// The quantity that is as large as the vector or tensor which Quantity is a part of.
TContourType WholeOf(TContourType Quantity)
{
    switch (const TContourType Whole = GetVectorContourType(Quantity)) {
    case ctEps:
        return ctTotPrincipalStrain;
    case ctdEps:
        return ctIncPrincipalStrain;
    case ctPEps:
        return ctPhasePrincipalStrain;
    case ctUndefined:
        return ContourTypeUnitType(Quantity) == utStress ? ctPrincipalEffectiveStress : ctUndefined;
    default:
        return Whole;
    }
}

} // namespace

double RoundOffOf(const TPlotContext& Context, const TDisplayedRange& Range)
{
    const TContourType Quantity = Context.DisplayManager.Quantity(), Whole = WholeOf(Quantity);
    const double Largest = std::max(std::abs(Range.MinValue), std::abs(Range.MaxValue));
    const double Factor = Context.DisplayedQuantity().UnitFactor();
    if (Range.IsEmpty() || Largest == 0 || Largest > LargestRoundOff * Factor || Whole == ctUndefined ||
        Whole == Quantity)
        return 0;
    const TDisplayedRange OfWhole = Context.Values.Range(
        {IsSoilNodeContourType(Whole) ? TValueSource::ElementNodes : TValueSource::StressPoints, Whole});
    return OfWhole.IsEmpty() ? 0 : RelativeRoundOff * OfWhole.MaxValue;
}
