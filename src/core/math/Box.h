#pragma once

#include "core/math/SvkPoint.h"

#include <span>

// An axis-aligned bounding box. It starts empty and grows with the points it is given.
class TBox
{
public:
    TSvkPoint Min{1e10, 1e10, 1e10};
    TSvkPoint Max{-1e10, -1e10, -1e10};

    // Points with a NaN or infinite coordinate are ignored.
    void ExpandToContain(const TSvkPoint& Point);
    void ExpandToContain(std::span<const TSvkPoint> Points);
    void Clear() { *this = TBox(); }

    // Tests X only.
    bool IsEmpty() const { return Max.X < Min.X; }
    // The bounds are inclusive.
    bool Contains(const TSvkPoint& Point) const;
    TSvkPoint CenterPoint() const { return TSvkPoint::Average(Min, Max); }
    double Diagonal() const { return TSvkPoint::Distance(Min, Max); }
};
