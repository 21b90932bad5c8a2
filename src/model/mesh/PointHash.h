#pragma once

#include "core/math/SvkPoint.h"

#include <cstdint>
#include <unordered_map>
#include <vector>

// A set of points without duplicates, for building a triangulated surface with shared vertices.
class TSvkPointHash
{
public:
    // Returns the index of the point, adding it unless one within PointTolerance exists.
    int FindOrAdd(const TSvkPoint& Point);

    const std::vector<TSvkPoint>& Points() const { return FPoints; }
    std::vector<TSvkPoint> TakePoints() { return std::move(FPoints); }

private:
    std::vector<TSvkPoint> FPoints;
    std::unordered_multimap<std::uint64_t, int> FCells; // by a hash of the cell that holds the point
};
