#pragma once

#include <algorithm>
#include <cmath>

// Whether values from Min to Max count as one value, because they differ by no more than rounding errors.
// Those are relative to the size of the values, so the answer is the same in any units. RoundOff is for
// values that are themselves rounding errors, such as a component across the direction of a vector.
inline bool IsUniform(double Min, double Max, double RoundOff = 0)
{
    constexpr double RelativeRoundOff = 1e-9;
    return Max - Min <= std::max(RoundOff, RelativeRoundOff * std::max(std::abs(Min), std::abs(Max)));
}
