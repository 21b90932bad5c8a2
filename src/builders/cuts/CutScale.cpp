#include "builders/cuts/CutScale.h"

#include "builders/stages/RoundOff.h"

void TCutScale::SetRange(const TPlotContext& Context, TDisplayManager& Display, TDisplayedRange Range)
{
    constexpr double MostGrowth = 10; // ten times the usual length is about a third of the model
    Range.RoundOff = RoundOffOf(Context, Range);
    Display.SetMinMaxValues(Range);
    if (!(Range.MinValue <= Range.MaxValue) || Display.LegendLocked() ||
        Display.DisplayType().HasPlasticPoints())
        return;
    const double UnitFactor = Context.DisplayedQuantity().UnitFactor();
    const double Largest =
        std::max({std::abs(Range.MinValue), std::abs(Range.MaxValue), Range.MaxValue - Range.MinValue}) /
        UnitFactor;
    const TLoadedStep& Loaded = Context.DataModel.LoadedStep;
    const TKey Key{Loaded.Phase, Loaded.Step, Display.Quantity(), Display.StateParameterIndex};
    if (FKey != Key || !(Largest <= MostGrowth * FLargest)) {
        FKey = Key;
        FLargest = Largest;
    }
    Display.ScaleFactors().SetAutoScaleFactor(Display.GetScaleGroup(), UnitFactor * FLargest);
}
