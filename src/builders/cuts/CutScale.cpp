/*
 * Passes the range of a cut to the display manager and sets the automatic scale from a remembered
 * largest value, which is chosen anew when the key changes or the cut's values outgrow it.
 */
#include "builders/cuts/CutScale.h"

#include "builders/stages/RoundOff.h"

namespace {

double LargestOf(const TDisplayedRange& Range)
{
    // The span counts too: -2 to 3 gives 5, while 4 to 6 gives 6. An empty range gives 0.
    return Range.MinValue <= Range.MaxValue ? std::max({std::abs(Range.MinValue), std::abs(Range.MaxValue),
                                                        Range.MaxValue - Range.MinValue})
                                            : 0;
}

} // namespace

TCutScale::TKey::TKey(const TPlotContext& Context)
    : Phase(Context.DataModel.LoadedStep.Phase), Step(Context.DataModel.LoadedStep.Step),
      Quantity(Context.DisplayManager.Quantity()), Parameter(Context.DisplayManager.Parameter),
      Formulas(Context.DataModel.CalculatedResults.Items()), IsSmoothed(Context.DisplayManager.IsSmoothed()),
      PlotType(Context.DisplayManager.PlotType()),
      SoilStates(Context.VisibilityManager.Leaves(TEntityKind::SoilElem).Revision()),
      StructureStates(Context.VisibilityManager.Leaves(TEntityKind::Structure).Revision())
{
}

void TCutScale::SetRange(const TPlotContext& Context, TDisplayManager& Display, TDisplayedRange Range,
                         const std::function<TDisplayedRange()>& Everywhere)
{
    constexpr double MostGrowth = 10; // ten times the usual length is about a third of the model
    Range.RoundOff = RoundOffOf(Context, Range);
    Display.SetMinMaxValues(Range);
    if (!(Range.MinValue <= Range.MaxValue) || Display.LegendLocked() ||
        Display.DisplayType().HasPlasticPoints())
        return;
    // Kept in storage units, so that another display unit alone does not change the choice.
    const double UnitFactor = Context.DisplayedQuantity().UnitFactor();
    const double Largest = LargestOf(Range) / UnitFactor;
    // If the cut reaches 3 and the model 100, FLargest becomes max(3, 100 / 10) = 10 and stays
    // until the cut exceeds 2 * 10 * 10 = 200. The negated test also catches NaN.
    if (const TKey Key(Context); FKey != Key || !(Largest <= 2 * MostGrowth * FLargest)) {
        FKey = Key;
        FLargest = std::max(Largest, LargestOf(Everywhere()) / UnitFactor / MostGrowth);
    }
    Display.ScaleFactors().SetAutoScaleFactor(Display.GetScaleGroup(), UnitFactor * FLargest);
}
