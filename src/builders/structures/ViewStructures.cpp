/*
 * Keeps the chosen ids once each, in the order of their first mention, with a table for quick
 * membership tests, and finds the first that the model has.
 */
#include "builders/structures/ViewStructures.h"

void TViewStructures::Choose(const TChosenStructures& Chosen)
{
    const std::vector<int>& IDs = Chosen.IDs;
    std::vector<int> Once;
    // Sized by the highest id: 3 and 7 give 8 entries.
    FIsMember.assign(IDs.empty() ? 0 : std::ranges::max(IDs) + 1, false);
    for (const int ID : IDs) {
        Q_ASSERT(ID >= 0);
        if (!FIsMember[ID])
            Once.push_back(ID);
        FIsMember[ID] = true;
    }
    FChosen = {std::move(Once), Chosen.WholeKinds};
}

const TStructure* TViewStructures::First(const TStructureList& All) const
{
    auto Structures = In(All);
    return Structures.empty() ? nullptr : &Structures.front();
}
