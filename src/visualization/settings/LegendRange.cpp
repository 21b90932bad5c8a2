#include "visualization/settings/LegendRange.h"

#include <QtGlobal>

#include <algorithm>
#include <array>
#include <cmath>

namespace {

constexpr std::array RoundedSteps{1.0, 2.0, 2.5, 4.0, 5.0, 10.0};
// Values within this fraction of an interval from a bound count as lying on it.
constexpr double BoundTolerance = 0.001;

// Count intervals of the given width, around the centre of the data or from a fixed end.
TLegendRange PlaceIntervals(double Center, double Width, int Count, std::optional<double> FixedMin,
                            std::optional<double> FixedMax)
{
    if (FixedMin && FixedMax) {
        Count = std::max(1, static_cast<int>(std::nearbyint((*FixedMax - *FixedMin) / Width)));
        return {*FixedMin, *FixedMax, (*FixedMax - *FixedMin) / Count, Count};
    }
    if (FixedMin)
        return {*FixedMin, *FixedMin + Count * Width, Width, Count};
    if (FixedMax)
        return {*FixedMax - Count * Width, *FixedMax, Width, Count};
    Center = std::nearbyint(Center / Width) * Width;
    const int Below = Count / 2;
    return {Center - Width * Below, Center + Width * (Count - Below), Width, Count};
}

// Drops the intervals at the free ends that hold no data and adds those that are missing.
void FitToData(TLegendRange& Range, double Min, double Max, bool IsBottomFree, bool IsTopFree)
{
    const double Tolerance = BoundTolerance * Range.Width;
    const auto MoveBottom = [&](int Intervals) {
        Range.Min += Intervals * Range.Width;
        Range.Count -= Intervals;
    };
    const auto MoveTop = [&](int Intervals) {
        Range.Max += Intervals * Range.Width;
        Range.Count += Intervals;
    };

    // Data of one sign gets no intervals of the other.
    if (IsBottomFree && Min >= -Tolerance && Range.Min < Tolerance)
        do
            MoveBottom(1);
        while (Range.Min < 0);
    if (IsTopFree && Max <= Tolerance && Range.Max > -Tolerance)
        do
            MoveTop(-1);
        while (Range.Max > 0);

    while (IsBottomFree && Range.Min + (1 - BoundTolerance) * Range.Width <= Min)
        MoveBottom(1);
    while (IsTopFree && Range.Max - (1 - BoundTolerance) * Range.Width >= Max && Range.Count > 0)
        MoveTop(-1);
    while (IsBottomFree && Min + Tolerance < Range.Min)
        MoveBottom(-1);
    while (IsTopFree && Max - Tolerance > Range.Max)
        MoveTop(1);
}

} // namespace

int DecimalExponent(double Width)
{
    const double Log = std::log10(Width);
    const double Whole = std::trunc(Log);
    return static_cast<int>(Whole) - (Log < 0 && (Log - Whole) / Log > 0.001 ? 1 : 0);
}

TLegendRange RoundRange(double Min, double Max, int Count, std::optional<double> FixedMin,
                        std::optional<double> FixedMax)
{
    Q_ASSERT(Min < Max && std::isfinite(Max - Min) && Count > 0);
    const double Width = (Max - Min) / Count;
    const double Unit = std::pow(10.0, DecimalExponent(Width));

    TLegendRange Range;
    for (auto Step = std::lower_bound(RoundedSteps.begin(), RoundedSteps.end() - 1, Width / Unit);
         Step != RoundedSteps.end(); ++Step) {
        Range = PlaceIntervals(Min + (Max - Min) / 2, Unit * *Step, Count, FixedMin, FixedMax);
        if (FixedMin && FixedMax)
            return Range;
        FitToData(Range, Min, Max, !FixedMin, !FixedMax);
        const double Tolerance = BoundTolerance * Range.Width;
        if (Max - Tolerance < Range.Max && Min + Tolerance >= Range.Min)
            break;
    }

    // What was within the tolerance must be covered too.
    if (Max > Range.Max) {
        Range.Max += Range.Width;
        ++Range.Count;
    }
    if (Min < Range.Min) {
        Range.Min -= Range.Width;
        ++Range.Count;
    }
    return Range;
}
