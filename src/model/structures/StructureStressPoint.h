#pragma once

#include "model/structures/StructureList.h"

// One stress point of a plate, geogrid or interface, as a value; the counterpart of TStressPoint for soil.
class TStructureStressPoint
{
public:
    TStructureStressPoint() = default;
    TStructureStressPoint(const TMesh& Mesh, const TStructureList& List, const TStructure& Structure,
                          int Local)
        : FMesh(&Mesh), FList(&List), FStructure(Structure.GlobalID), FLocal(Local)
    {
        Q_ASSERT(Local >= 0 && Local < Structure.NrStressPoints());
    }
    // By global number, or by its number within an element. The result is false when there is no such point.
    static TStructureStressPoint Find(const TMesh& Mesh, const TStructureList& List, int GlobalID);
    static TStructureStressPoint Find(const TMesh& Mesh, const TStructureList& List,
                                      const TStructure& Structure, int ID);

    explicit operator bool() const { return FStructure >= 0; }
    const TStructure& Structure() const { return *FList->Find(FStructure); }
    int LocalIndex() const { return FLocal; }
    // The number that the user sees. It is unique only within the element.
    int ID() const { return Structure().StressPointID(FLocal); }
    // Unique in the model: continues after the number of the last soil stress point.
    int GlobalID() const;
    TSvkPoint Coord(bool IsUpdatedMesh = false) const
    {
        return Structure().StressPointCoord(*FMesh, FLocal, IsUpdatedMesh);
    }

    // How much each node of the structure counts here.
    TShapeArray NodeWeights() const;

    friend bool operator==(const TStructureStressPoint&, const TStructureStressPoint&) = default;

private:
    const TMesh* FMesh = nullptr;
    const TStructureList* FList = nullptr;
    int FStructure = -1;
    int FLocal = 0;
};
