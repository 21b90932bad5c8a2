#pragma once

#include "visualization/settings/DisplayManager.h"

// What is only a rounding error beside the ends of the range.
inline double RoundOffBeside(const TDisplayedRange& Range)
{
    constexpr double RelativeRoundOff = 1e-12;
    const double Largest = std::max(std::abs(Range.MinValue), std::abs(Range.MaxValue));
    return std::max(Range.RoundOff, RelativeRoundOff * Largest);
}

// A displayed value for a text: 0 where it is only a rounding error.
inline double ReadableValue(const TDisplayedRange& Range, double Value)
{
    return std::abs(Value) <= RoundOffBeside(Range) ? 0 : Value;
}
