#pragma once

#include "model/mesh/SoilElem.h"

#include <functional>

// Chooses between the element kept so far (none at first) and the next one that contains the point.
using TSoilSelectFunc = std::function<TSoilElem(const TSoilElem& Kept, const TSoilElem& Next)>;

// Finds the active soil element at a point: a tree of boxes, eight in each, over elements sorted so that
// neighbours stand together. Fine and coarse regions of a mesh are searched equally fast. It holds the
// elements that are active when it is made, at their undeformed places.
class TSoilHash
{
public:
    explicit TSoilHash(const TMesh& Mesh);

    // On a shared side the element with the lowest index wins, unless Select says otherwise; it is asked in
    // the order of the indices.
    TSoilElem GetSoilElemAt(const TSvkPoint& Point, const TSoilSelectFunc& Select = {}) const;

    std::size_t MemoryUsed() const;

private:
    template <typename F>
    void ForEachCandidate(std::size_t Level, std::size_t Box, const TSvkPoint& Point, F& Visit) const;

    const TMesh& FMesh;
    std::vector<std::int32_t> FElements;
    std::vector<std::vector<TBox>> FLevels; // first: one box for every eight elements; last: the whole
};
