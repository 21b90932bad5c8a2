#pragma once

#include "model/structures/Structure.h"
#include "model/structures/StructureForces.h"

#include <functional>

// Connected elements of one kind and material that count as one piece.
struct TStructureGroup
{
    TStructureType StructureType = fsNone;
    int MatSet = 0;
    TStructureCoordSystem StructureCoordSystem; // its location is the middle of the group
    std::vector<int> Structures;                // ids
};

// All elements of one kind with their forces in the loaded step. Result files speak of them in this order.
struct TStructureKind
{
    std::vector<TStructure> Items;
    // One record per element node (TStructure::FirstForces + local node) ...
    TStructureForces Forces;
    // ... and per stress point (TStructure::FirstStressPoint + local stress point). Interfaces keep their
    // stresses as ffTrn, ffTrs and ffTrsz.
    TStructureForces StressPointForces;
    // The kernel's codes, and one bit per state that a point has been through; empty: all 0.
    std::vector<std::uint8_t> StressPointPlasticity;
    std::vector<std::uint16_t> StressPointPlasticHistory;
};

// Everything that stands in or on the soil of a project, one table per kind. An id (TStructure::GlobalID)
// names an element across kinds: ids count from 0 in the order of creation, and when a kind is cleared and
// built anew, as loads are for every step, its elements get the ids that the old ones had. Building on
// creates no dangling references: an id without element answers null.
class TStructureList
{
public:
    const TStructureKind& Kind(TStructureType Type) const { return FKinds[Type]; }
    // To fill forces and change elements; elements are added by Add.
    TStructureKind& Kind(TStructureType Type) { return FKinds[Type]; }
    std::span<const TStructure> Items(TStructureType Type) const { return FKinds[Type].Items; }
    std::span<TStructure> Items(TStructureType Type) { return FKinds[Type].Items; }
    int Count(TStructureType Type) const { return int(FKinds[Type].Items.size()); }
    bool Exists(TStructureType Type) const { return !FKinds[Type].Items.empty(); }

    // --- Across kinds. Ids lie below IDCount; null for one without element.
    int IDCount() const { return int(FPlaces.size()); }
    const TStructure* Find(int GlobalID) const;
    TStructure* Find(int GlobalID);
    // In the order of the ids.
    template <typename F> void ForEach(F Visit) const
    {
        for (int ID = 0; ID < IDCount(); ++ID)
            if (const TStructure* Structure = Find(ID))
                Visit(*Structure);
    }
    // The first element of a kind with that number; null when there is none.
    const TStructure* FindElement(TStructureType Type, int ID) const;
    std::vector<int> GetStructuresUsingNode(int Node) const;                       // ids
    std::vector<int> GetStructuresOfChain(TStructureType Type, int ChainNo) const; // ids
    bool HasVisibleStructures() const;

    // --- Stress points. Their global numbers continue those of the mesh, see TStructureStressPoint.
    int StressPointCount() const;
    // How many stress points precede those of a kind. Kinds count in the order in which they were built.
    int StressPointOffset(TStructureType Type) const;
    // The element that owns a stress point; null for a soil stress point and for an unknown number.
    const TStructure* GetStructuresUsingStressPoint(const TMesh& Mesh, int StressPointGlobalID) const;

    // --- Building
    // The element gets its id and its (empty) forces. The reference holds until the next Add.
    TStructure& Add(TStructure Structure);
    void Clear(TStructureType Type);
    // Removes single elements of a kind, with their forces.
    void RemoveIf(TStructureType Type, const std::function<bool(const TStructure&)>& IsUnwanted);
    // Layered projects: all plates are floors.
    void TurnPlatesIntoFloors();

    // --- Chains: the highest number, and values per chain (entry ChainNo - 1). Elements without an entry
    // stay as they are.
    int GetNrChains(TStructureType Type) const;
    void EnableByChain(TStructureType Type, std::span<const int> ChainEnabled); // 1 enables
    void SetMatByChain(TStructureType Type, std::span<const int> ChainMat);
    void SetEnableMatByChain(TStructureType Type, std::span<const int> ChainMat); // negative: disabled

    // --- Change of step
    // All forces are 0 again.
    void CreateForces();
    // What was read at stress points, at the nodes too: for plates, geogrids and interfaces of 3D models.
    void ExtrapolateToNodes(TStructureType Type, TForceField Field);
    // After forces were read: those of the created centre nodes follow from the eight nodes around them.
    void InterpolateCentreForces();

    // Before fixities take components away from 3D water loads: their pressures stay what was read. Once a
    // step.
    void KeepWaterPressures(const TMesh& Mesh);

    // --- Questions about the loaded step
    // A connection exists as long as both of its structures do.
    bool IsEnabled(const TStructure& Structure) const;
    double WaterPressure(const TStructure& WaterLoad, int Local) const;
    // A value above 10000 stands for a direction that is free, not prescribed.
    TSvkPoint PrescribedDisplacement(const TStructure& Structure, int Local) const;
    std::array<bool, 3> FreeDirections(const TStructure& Structure) const;

    // --- Groups: made by BuildStructureGroups (StructureGroups.h). The small ones, then large and curved.
    std::vector<TStructureGroup> Groups;

private:
    struct TPlace
    {
        TStructureType Type = fsNone;
        int Index = -1;
    };
    std::array<TStructureKind, StructureTypeCount> FKinds;
    // Ever given to the kind, in the order of its items.
    std::array<std::vector<int>, StructureTypeCount> FIDs;
    std::vector<TPlace> FPlaces; // by id
};
