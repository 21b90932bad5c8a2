#pragma once

#include "core/tasks/FillBlocks.h"

// Fills an empty set of triangles or lines through FillBlocks.
template <typename TSet, typename F> void FillSet(TSet& Set, int Count, F Fill)
{
    Q_ASSERT(Set.Count() == 0);
    std::vector<TSet> Parts = FillBlocks(Count, Set, Fill);
    int Total = 0;
    for (const TSet& Part : Parts)
        Total += Part.Count();
    Set.Reserve(Total);
    for (TSet& Part : Parts) {
        const TSet Taken = std::move(Part); // freed as soon as it is copied
        Set.Append(Taken);
    }
}
