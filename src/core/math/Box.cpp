/*
 * Grows a box over finite points and tests points against it.
 */
#include "core/math/Box.h"

#include <algorithm>

void TBox::ExpandToContain(const TSvkPoint& Point)
{
    // An infinite coordinate would stretch the box for good, as bounds only ever move outwards.
    if (!Point.IsFinite())
        return;
    Min = {std::min(Min.X, Point.X), std::min(Min.Y, Point.Y), std::min(Min.Z, Point.Z)};
    Max = {std::max(Max.X, Point.X), std::max(Max.Y, Point.Y), std::max(Max.Z, Point.Z)};
}

void TBox::ExpandToContain(std::span<const TSvkPoint> Points)
{
    for (const TSvkPoint& Point : Points)
        ExpandToContain(Point);
}

bool TBox::Contains(const TSvkPoint& Point) const
{
    // Comparisons with NaN are false, so such a point is outside.
    return !IsEmpty() && Min.X <= Point.X && Point.X <= Max.X && Min.Y <= Point.Y && Point.Y <= Max.Y &&
           Min.Z <= Point.Z && Point.Z <= Max.Z;
}
