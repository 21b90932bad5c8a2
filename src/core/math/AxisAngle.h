#pragma once

#include <cmath>

// The direction of an axis as an angle in degrees: A and A + 180 are the same. Returns the one nearest to
// Reference, so that what lies between two directions is found along the shorter way round.
inline double NearestAxisAngle(double Angle, double Reference)
{
    return Angle + 180 * std::round((Reference - Angle) / 180);
}
