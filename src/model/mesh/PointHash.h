#pragma once

#include "core/math/SvkPoint.h"

#include <cstdint>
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
    int FindIn(std::uint64_t Cell, const TSvkPoint& Point) const;
    void AddSlot(int Index);

    std::vector<TSvkPoint> FPoints;
    std::vector<std::uint64_t> FCells; // for each point, a hash of the cell that holds it
    // Indices of points, in the first free place from that of their cell on. At least half of the places are
    // free: -1.
    std::vector<int> FSlots;
};
