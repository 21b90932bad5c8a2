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

TBox TViewStructures::BoundsIn(const TDataModel& Model) const
{
    TBox Bounds;
    for (const TStructure& Structure : EnabledIn(Model.Structures))
        for (const int Node : std::span(Structure.Nodes).first(Structure.NodeCount))
            if (Node >= 0)
                Bounds.ExpandToContain(Model.Mesh.Coords()[Node]);
    return Bounds;
}

const TStructure* TViewStructures::First(const TStructureList& All) const
{
    auto Structures = In(All);
    return Structures.empty() ? nullptr : &Structures.front();
}
