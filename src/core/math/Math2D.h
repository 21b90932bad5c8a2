#pragma once

#include "core/math/SvkPoint.h"

#include <optional>

// Geometry in the X-Y plane.
class TMath2D
{
public:
    // Centre of the circle through three points, with B's Z; none if they are nearly collinear.
    static std::optional<TSvkPoint> ComputeCircleMidpoint(const TSvkPoint& A, const TSvkPoint& B,
                                                          const TSvkPoint& C);
};
