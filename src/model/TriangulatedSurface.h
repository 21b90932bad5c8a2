#pragma once

#include "storage/KernelRecords.h"

// Triangles over a common list of points.
struct TTriangulatedSurface
{
    std::vector<TSvkPointRec> Points;
    std::vector<TMshTriangleConnectivity> Triangles; // positions in Points
};
