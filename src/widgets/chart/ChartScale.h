#pragma once

#include "widgets/chart/Chart.h"

// The arithmetic of an axis: its range, its ticks and the place of a value.

// Maps the values of an axis to pixels.
struct TAxisScale
{
    TAxisRange Range{};
    double MinPixel = 0, MaxPixel = 1; // where Range.Min and Range.Max lie

    double ToPixel(double Value) const
    {
        return MinPixel + (Value - Range.Min) * ((MaxPixel - MinPixel) / Range.Span());
    }
    double ToValue(double Pixel) const
    {
        return Range.Min + (Pixel - MinPixel) * (Range.Span() / (MaxPixel - MinPixel));
    }
};

struct TAxisTick
{
    double Value = 0;
    QString Label{}; // markup
};

// The box around all points and bars; nullopt if there are none.
std::optional<TChartView> DataBounds(const TChart& Chart);

// The range for these data: never empty, also for no, one or constant values, and rounded outward to the
// ticks of at most MaxIntervals intervals.
TAxisRange AutomaticRange(const TChartAxis& Axis, std::optional<TAxisRange> Data, double MaxIntervals);

// Multiples of 1, 2 or 5 times a power of ten, with labels that all have the same decimals and exponent.
std::vector<TAxisTick> AxisTicks(const TChartAxis& Axis, const TAxisRange& Range, double MaxIntervals);

// Whether doubles can still resolve the pixels of an axis with this range.
bool IsUsableRange(const TAxisRange& Range);
