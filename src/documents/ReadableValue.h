#pragma once

#include "visualization/settings/DisplayManager.h"

// A displayed value for a text: 0 where it is only a rounding error beside the ends of the range.
inline double ReadableValue(const TDisplayedRange& Range, double Value)
{
    constexpr double RelativeRoundOff = 1e-12;
    const double Largest = std::max(std::abs(Range.MinValue), std::abs(Range.MaxValue));
    return std::abs(Value) <= std::max(Range.RoundOff, RelativeRoundOff * Largest) ? 0 : Value;
}
