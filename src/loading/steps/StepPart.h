#pragma once

#include "results/ResultData.h"

// The part of a step's results that somebody needs: a few groups, and of those perhaps only the values of a
// few nodes and elements. Other places in the buffers hold zeros, or values of an earlier step.
struct TStepPart
{
    TResultGroupSet Groups{};
    bool IsWholeMesh = false; // the lists below are then unused

    std::vector<int> Nodes{};    // indices of nodes of the mesh file
    std::vector<int> Elements{}; // soil elements, for their stress points and created middle nodes
    std::vector<std::pair<TStructureType, int>> Structures{}; // kind and id

    bool Has(TStructureType Type) const
    {
        return std::ranges::any_of(Structures,
                                   [=](const auto& Structure) { return Structure.first == Type; });
    }
    bool Has(const TStructure& Structure) const
    {
        return std::ranges::count(Structures, std::pair(Structure.StructureType(), Structure.GlobalID)) > 0;
    }
};
