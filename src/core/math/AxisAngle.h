#pragma once

#include <cmath>
#include <limits>
#include <optional>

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

// The weighted mean of directions. Places that have none (NaN), as where there is no stress, take no part;
// without any other place there is no mean.
class TMeanAxisAngle
{
public:
    void Add(double Weight, double Angle)
    {
        if (std::isnan(Angle))
            return;
        FFirst = FFirst.value_or(Angle);
        FSum += Weight * NearestAxisAngle(Angle, *FFirst);
        FSumOfWeights += Weight;
    }
    double Mean() const
    {
        return FFirst ? AxisAngle(FSum / FSumOfWeights) : std::numeric_limits<double>::quiet_NaN();
    }

private:
    std::optional<double> FFirst;
    double FSum = 0, FSumOfWeights = 0;
};
