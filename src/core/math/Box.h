#pragma once

#include "core/math/SvkPoint.h"

#include <span>

// An axis-aligned bounding box. It starts empty and grows with the points it is given.
class TBox
{
public:
    TSvkPoint Min{1e10, 1e10, 1e10};
    TSvkPoint Max{-1e10, -1e10, -1e10};

    // A point that is not finite is no place in the model and is skipped.
    void ExpandToContain(const TSvkPoint& Point);
    void ExpandToContain(std::span<const TSvkPoint> Points);
    void Clear() { *this = TBox(); }

    // Only X tells whether a box is empty.
    bool IsEmpty() const { return Max.X < Min.X; }
    // The bounds belong to the box.
    bool Contains(const TSvkPoint& Point) const;
    TSvkPoint CenterPoint() const { return TSvkPoint::Average(Min, Max); }
    double Diagonal() const { return TSvkPoint::Distance(Min, Max); }
};
