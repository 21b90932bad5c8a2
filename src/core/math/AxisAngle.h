#pragma once

#include <cmath>

// The direction of an axis as an angle in degrees: A and A + 180 are the same. Returns the one nearest to
// Reference, so that what lies between two directions is found along the shorter way round.
inline double NearestAxisAngle(double Angle, double Reference)
{
    return Angle + 180 * std::round((Reference - Angle) / 180);
}

// The angle of the same axis above -90 and up to 90. One that differs from 90 by rounding errors is 90: its
// sign would be chance, and the two ends of a legend have different colours.
inline double AxisAngle(double Angle)
{
    constexpr double Rounding = 1e-6;
    const double Result = NearestAxisAngle(Angle, 0);
    return std::abs(Result) > 90 - Rounding ? 90 : Result;
}
