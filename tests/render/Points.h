#pragma once

#include "core/math/SvkPoint.h"

#include <limits>
#include <numbers>

// What tests of drawing and cameras have in common.
inline constexpr double Pi = std::numbers::pi;
inline constexpr double NaN = std::numeric_limits<double>::quiet_NaN();
inline constexpr TSvkPoint O{0, 0, 0}, X{1, 0, 0}, Y{0, 1, 0}, Z{0, 0, 1};
