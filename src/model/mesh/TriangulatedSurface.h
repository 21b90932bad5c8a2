#pragma once

#include "storage/blocks/KernelRecords.h"

// Triangles over a common list of points.
struct TTriangulatedSurface
{
    std::vector<TSvkPointRec> Points;
    std::vector<TMshTriangleConnectivity> Triangles; // indices in Points
};
