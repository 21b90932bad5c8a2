#pragma once

#include "model/elements/ElementType.h"

#include <span>

// A point of an integration rule. The weights of a rule add up to the measure of its shape.
struct TGaussPoint
{
    double S, T;
    double Weight;
};

// From S = 0 to 1; exact up to degree 9.
std::span<const TGaussPoint> LineRule();
// Between (0, 0), (1, 0) and (0, 1); exact up to degree 4.
std::span<const TGaussPoint> TriangleRule();
// The unit square; exact up to degree 5 in each direction.
std::span<const TGaussPoint> SquareRule();

// The share of a straight element's volume that belongs to one of its stress points.
double StressPointShare(const TElementTraits& Type, int StressPoint);
// The area or volume of the element type in its local coordinates.
double LocalVolume(const TElementTraits& Type);
