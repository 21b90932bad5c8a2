#pragma once

#include <cmath>

// Whether two values differ by less than Eps, absolutely or relative to the sum of their magnitudes.
inline bool SameValueRelative(double A, double B, double Eps)
{
    const double Difference = std::abs(A - B);
    return Difference < Eps || Difference / (std::abs(A) + std::abs(B)) < Eps;
}
