#pragma once

#include "core/math/SvkPoint.h"

// A corner of a triangle or tetrahedron with the value of a result there.
struct TDataPoint
{
    TSvkPoint Position;
    double Value = 0;
};

// The point of the edge from P to Q where the linearly interpolated result equals Value; P if both ends have
// the same value.
inline TSvkPoint PointAtValue(const TDataPoint& P, const TDataPoint& Q, double Value)
{
    if (P.Value == Q.Value)
        return P.Position;
    const double T = (Value - P.Value) / (Q.Value - P.Value);
    return (1 - T) * P.Position + T * Q.Position;
}
