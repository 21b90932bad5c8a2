#pragma once

#include "core/math/SvkPoint.h"

// Geometry in the X-Y plane.
class TMath2D
{
public:
    // Centre of the circle through three points, with B's Z; B itself if they are nearly collinear.
    static TSvkPoint ComputeCircleMidpoint(const TSvkPoint& A, const TSvkPoint& B, const TSvkPoint& C);
};
