#pragma once

#include <cmath>

// Whether two values differ by less than Eps, absolutely or as a part of both.
inline bool SameValueRelative(double A, double B, double Eps)
{
    const double Difference = std::abs(A - B);
    return Difference < Eps || Difference / (std::abs(A) + std::abs(B)) < Eps;
}
