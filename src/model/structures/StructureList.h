#pragma once

#include "model/structures/Structure.h"
#include "model/structures/StructureForces.h"
#include "model/structures/StructureIDs.h"

#include <functional>
#include <memory>

// Connected elements of one kind and material that count as one piece.
struct TStructureGroup
{
    TStructureType StructureType = fsNone;
    int MatSet = 0;
    TStructureCoordSystem StructureCoordSystem; // its location is the middle of the group
    std::vector<int> Structures;                // ids
};

// All elements of one kind, in the order of the result files, with their forces in the loaded step.
struct TStructureKind
{
    std::vector<TStructure> Items;
    // One record per element node (TStructure::FirstForces + local node) ...
    TStructureForces Forces;
    // ... and per stress point (TStructure::FirstStressPoint + local stress point). Interfaces keep their
    // stresses as ffTrn, ffTrs and ffTrsz.
    TStructureForces StressPointForces;
    // Plastic-point codes and history bits per stress point (PlasticPoints.h). Empty means all 0.
    std::vector<std::uint8_t> StressPointPlasticity;
    std::vector<std::uint16_t> StressPointPlasticHistory;
};

// All structure elements of a model, in one table per kind. An id (TStructure::GlobalID) identifies an
// element across kinds, steps and the models of a project (TStructureIDs); Find returns null where a step
// lacks it.
class TStructureList
{
public:
    const TStructureKind& Kind(TStructureType Type) const { return FKinds[Type]; }
    // For filling forces and changing elements. Use Add to add one.
    TStructureKind& Kind(TStructureType Type) { return FKinds[Type]; }
    std::span<const TStructure> Items(TStructureType Type) const { return FKinds[Type].Items; }
    std::span<TStructure> Items(TStructureType Type) { return FKinds[Type].Items; }
    int Count(TStructureType Type) const { return int(FKinds[Type].Items.size()); }
    bool Exists(TStructureType Type) const { return !FKinds[Type].Items.empty(); }

    // --- Across kinds. The ids of all elements that this model has had are below IDCount.
    int IDCount() const { return int(FPositions.size()); }
    const TStructure* Find(int GlobalID) const;
    TStructure* Find(int GlobalID);
    // In the order of the ids.
    template <typename F> void ForEach(F Visit) const
    {
        for (int ID = 0; ID < IDCount(); ++ID)
            if (const TStructure* Structure = Find(ID))
                Visit(*Structure);
    }
    // Also of an element that only other steps have.
    TStructureType TypeOf(int GlobalID) const;
    // The first element of a kind with that number; null when there is none.
    const TStructure* FindElement(TStructureType Type, int ID) const;
    std::vector<int> GetStructuresUsingNode(int Node) const; // ids
    bool HasVisibleStructures() const;

    // --- Stress points. Their global numbers continue those of the mesh, see TStructureStressPoint.
    int StressPointCount() const;
    // How many stress points precede those of a kind. Kinds count in the order in which they were built.
    int StressPointOffset(TStructureType Type) const;
    // The element that owns a stress point; null for a soil stress point and for an unknown number.
    const TStructure* GetStructuresUsingStressPoint(const TMesh& Mesh, int StressPointGlobalID) const;

    // --- Building
    // For another model of the same project, before its first element is added.
    void ShareIDs(const TStructureList& Other) { FIDs = Other.FIDs; }
    TStructureIDs& IDs() const { return *FIDs; }
    // Assigns the element its id and its (empty) force records. The reference is valid until the next Add.
    TStructure& Add(TStructure Structure, const TMesh& Mesh);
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
    // Resets all forces to 0.
    void CreateForces();
    // Extrapolates a field from the stress points to the nodes, for plates, geogrids and interfaces in 3D.
    void ExtrapolateToNodes(TStructureType Type, TForceField Field);
    // Interpolates the forces at created centre nodes from the eight nodes around them. Call it after
    // reading.
    void InterpolateCentreForces();

    // Saves the pressures of 3D water loads. Call it once per step, before fixities remove load components.
    void KeepWaterPressures(const TMesh& Mesh);

    // --- Queries on the loaded step
    // A connection is enabled if both of its structures are.
    bool IsEnabled(const TStructure& Structure) const;
    double WaterPressure(const TStructure& WaterLoad, int Local) const;
    // A stored component above 10000 marks a free direction and is returned as 0.
    TSvkPoint PrescribedDisplacement(const TStructure& Structure, int Local) const;
    std::array<bool, 3> FreeDirections(const TStructure& Structure) const;

    // --- Set by BuildStructureGroups (StructureGroups.h): the small groups first, then large and curved
    // ones.
    std::vector<TStructureGroup> Groups;

private:
    struct TPosition
    {
        TStructureType Type = fsNone;
        int Index = -1;
        int Doubles = 0; // how many others lie at the same place
    };
    int TakeID(const TStructure& Structure, const TMesh& Mesh);

    std::array<TStructureKind, StructureTypeCount> FKinds;
    std::shared_ptr<TStructureIDs> FIDs = std::make_shared<TStructureIDs>();
    std::vector<TPosition> FPositions; // by id, of the last step that had it
};
