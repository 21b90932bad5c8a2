#pragma once

#include "model/mesh/SoilElem.h"

#include <functional>

// Chooses between the element kept so far (none at first) and the next one that contains the point.
using TSoilSelectFunc = std::function<TSoilElem(const TSoilElem& Kept, const TSoilElem& Next)>;

enum class TSearchedSoil { Active, All };

// Finds the soil element at a point with a tree of bounding boxes (eight children each) over spatially sorted
// elements, so that fine and coarse regions are searched equally fast. It holds the elements that were active
// at construction, or all, undeformed.
class TSoilHash
{
public:
    explicit TSoilHash(const TMesh& Mesh, TSearchedSoil Soil = TSearchedSoil::Active);

    // On a shared side the element with the lowest index wins, unless Select decides otherwise. Select is
    // called in index order.
    TSoilElem GetSoilElemAt(const TSvkPoint& Point, const TSoilSelectFunc& Select = {}) const;

private:
    template <typename F>
    void ForEachCandidate(std::size_t Level, std::size_t Box, const TSvkPoint& Point, F& Visit) const;

    const TMesh& FMesh;
    std::vector<std::int32_t> FElements;
    std::vector<std::vector<TBox>> FLevels; // first: a box per eight elements; last: the root
};
