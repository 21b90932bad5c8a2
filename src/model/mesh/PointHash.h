#pragma once

#include "core/math/SvkPoint.h"

#include <cstdint>
#include <unordered_map>
#include <vector>

// Points without duplicates: whoever triangulates a surface piece by piece gets the same index for the same
// place.
class TSvkPointHash
{
public:
    // Index of the point that is identical to this one (within 1e-10 per coordinate); a new one when there is
    // none.
    int FindOrAdd(const TSvkPoint& Point);

    const std::vector<TSvkPoint>& Points() const { return FPoints; }
    std::vector<TSvkPoint> TakePoints() { return std::move(FPoints); }

private:
    std::vector<TSvkPoint> FPoints;
    std::unordered_multimap<std::uint64_t, int> FCells; // by a hash of the cell that holds the point
};
