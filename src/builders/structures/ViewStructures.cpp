#include "builders/structures/ViewStructures.h"

void TViewStructures::CreateElementsFromStructureIndices(std::span<const int> IDs)
{
    FIDs.clear();
    FIsMember.assign(IDs.empty() ? 0 : std::ranges::max(IDs) + 1, false);
    for (const int ID : IDs) {
        Q_ASSERT(ID >= 0);
        if (!FIsMember[ID])
            FIDs.push_back(ID);
        FIsMember[ID] = true;
    }
}

const TStructure* TViewStructures::First(const TStructureList& All) const
{
    auto Structures = In(All);
    return Structures.empty() ? nullptr : &Structures.front();
}
