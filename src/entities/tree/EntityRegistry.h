#pragma once

#include "entities/tree/Entity.h"
#include "model/DataModel.h"

class TStructureStressPoint;

class EModelException : public ESvkException
{
    using ESvkException::ESvkException;
};

// Leaves of one kind: the indices First .. First + Count - 1, or those of a list.
struct TLeafRange
{
    TEntityKind Kind = TEntityKind::SoilElem;
    int Count = 0;
    int First = 0;
    const int* Indices = nullptr; // not owned

    static TLeafRange Of(TEntityKind Kind, std::span<const int> Indices)
    {
        return {.Kind = Kind, .Count = int(Indices.size()), .Indices = Indices.data()};
    }
    int operator[](int Position) const { return Indices ? Indices[Position] : First + Position; }
};

// An entity that is an object: a group, or a named leaf. Its children are Leaves, then Children.
struct TEntityCollection
{
    TEntityClass Class = TEntityClass::EntityCollection;
    QString Name, Description, EntityType, Ref;
    int Cluster = -1; // the index of the cluster whose material it shows
    TLeafRange Leaves;
    std::vector<TEntity> Children;
    std::vector<int> Parents; // indices of groups
    bool IsSubTree = true;

    int ChildCount() const { return Leaves.Count + int(Children.size()); }
};

// The entities of one step, immutable once TEntityTreeBuilder has built it. Only groups take memory: soil
// elements, nodes and stress points are ranges of indices.
class TEntityRegistry
{
public:
    explicit TEntityRegistry(const TDataModel& DataModel);
    TEntityRegistry(const TEntityRegistry&) = delete;
    TEntityRegistry& operator=(const TEntityRegistry&) = delete;

    const TDataModel& DataModel() const { return FDataModel; }
    // False once the data model has another step, or other elements.
    bool IsCurrent() const;

    TEntity Root() const { return {*this, TEntityKind::Group, FRoot}; }
    TEntity NodesEntity() const { return {*this, TEntityKind::Group, FNodesEntity}; }
    TEntity StressPointsEntity() const { return {*this, TEntityKind::Group, FStressPointsEntity}; }

    // --- All entities
    // The indices of a kind lie below Count. Some structure ids have no element in this step.
    int Count(TEntityKind Kind) const { return FCounts[int(Kind)]; }
    bool Has(TEntityKind Kind, int Index) const;
    std::int64_t LeafCount() const;
    int NonLeafCount() const { return Count(TEntityKind::Group); }
    // In the order of the indices.
    template <typename F> void ForEachEntity(TEntityKind Kind, F Visit) const
    {
        for (int Index = 0; Index < Count(Kind); ++Index)
            if (Has(Kind, Index))
                Visit(TEntity(*this, Kind, Index));
    }
    // Every group comes after all of its children, also after referenced ones.
    std::span<const TEntityCollection> Groups() const { return FGroups; }
    std::span<const TEntityCollection> NamedLeaves() const { return FNamedLeaves; }
    // The groups that hold an entity. Leaves that have the same parents mostly return the same span.
    std::span<const int> ParentsOf(TEntityKind Kind, int Index) const;

    // --- From objects of the data model to their entities
    TEntity GetInternalEntity(const TSoilElem& Element) const;
    TEntity GetInternalEntity(const TNode& Node) const;
    TEntity GetInternalEntity(const TStressPoint& StressPoint) const;
    TEntity GetInternalEntity(const TStructureStressPoint& StressPoint) const;
    TEntity GetInternalEntity(const TStructure& Structure) const;

    // --- Structures, as they were when the tree was built
    // fsNone for an id without element.
    TStructureType StructureTypeOf(int GlobalID) const { return FStructureTypes[GlobalID]; }
    std::span<const int> StructuresOf(TStructureType Type) const { return FStructuresOfType[Type]; }

private:
    friend class TEntityTreeBuilder;

    // The parents of each cluster or structure: those of entry i are Parents[Starts[i] .. Starts[i + 1] - 1].
    struct TParentTable
    {
        std::vector<int> Starts, Parents;

        TParentTable() = default;
        TParentTable(int EntryCount, const std::vector<std::pair<int, int>>& EntriesAndParents);
        std::span<const int> operator[](int Entry) const
        {
            return {Parents.data() + Starts[Entry], Parents.data() + Starts[Entry + 1]};
        }
    };
    void IndexParentsOfLeaves();

    const TDataModel& FDataModel;
    int FPhaseID, FStepID;
    std::array<int, LeafKindCount + 1> FCounts{};

    std::vector<TEntityCollection> FGroups, FNamedLeaves;
    int FRoot = -1, FNodesEntity = -1, FStressPointsEntity = -1;
    TParentTable FClusterParents, FStructureParents;

    std::vector<TStructureType> FStructureTypes; // by id
    std::array<std::vector<int>, StructureTypeCount> FStructuresOfType;
    std::map<std::pair<TStructureType, int>, std::vector<int>> FChains; // the ids of each type and chain
};
