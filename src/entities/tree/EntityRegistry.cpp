/*
 * Holds the flat tables behind the entities of a step and answers questions from them by kind and
 * index. The constructor copies the counts and sorts the structures by id, type and chain;
 * TEntityTreeBuilder then fills in groups and named leaves and calls IndexParentsOfLeaves last,
 * since that reads the finished groups. Until then ParentsOf has no tables in which to look up
 * clusters and structures.
 */
#include "entities/tree/EntityRegistry.h"

#include "model/structures/StructureStressPoint.h"

#include <numeric>

using enum TEntityKind;

namespace {

int StressPointCountOf(const TDataModel& Model)
{
    return Model.Mesh.StressPointCount() + Model.Structures.StressPointCount();
}

} // namespace

// The counts of named leaves and groups start at zero; the builder raises them while it numbers
// its drafts.
TEntityRegistry::TEntityRegistry(const TDataModel& DataModel)
    : FDataModel(DataModel), FPhaseID(DataModel.LoadedStep.Phase),
      FStepID(DataModel.LoadedStep.Step), FCounts{DataModel.Mesh.ElementCount(), DataModel.Mesh.NodeCount(),
                                                  StressPointCountOf(DataModel),
                                                  DataModel.Structures.IDCount()},
      FStructureTypes(DataModel.Structures.IDCount(), fsNone)
{
    DataModel.Structures.ForEach([&](const TStructure& Element) {
        const TStructureType Type = Element.StructureType();
        FStructureTypes[Element.GlobalID] = Type;
        FStructuresOfType[Type].push_back(Element.GlobalID);
        FChains[{Type, Element.ChainNo}].push_back(Element.GlobalID);
    });
}

bool TEntityRegistry::IsCurrent() const
{
    for (int Type = 0; Type < StructureTypeCount; ++Type)
        if (std::ssize(FStructuresOfType[Type]) != FDataModel.Structures.Count(TStructureType(Type)))
            return false;
    return FPhaseID == FDataModel.LoadedStep.Phase && FStepID == FDataModel.LoadedStep.Step &&
           Count(SoilElem) == FDataModel.Mesh.ElementCount() && Count(Node) == FDataModel.Mesh.NodeCount();
}

bool TEntityRegistry::Has(TEntityKind Kind, int Index) const
{
    return Index >= 0 && Index < Count(Kind) && (Kind != Structure || FStructureTypes[Index] != fsNone);
}

// Ids without an element are counted in FCounts but are no leaves: with ids 0 to 4, of which two
// are fsNone, structures add 3.
std::int64_t TEntityRegistry::LeafCount() const
{
    return std::accumulate(FCounts.begin(), FCounts.begin() + LeafKindCount, std::int64_t(0)) -
           std::ranges::count(FStructureTypes, fsNone);
}

// --- Parents

TEntityRegistry::TParentTable::TParentTable(int EntryCount,
                                            const std::vector<std::pair<int, int>>& EntriesAndParents)
    : Starts(EntryCount + 1), Parents(EntriesAndParents.size())
{
    // A counting sort. For three entries and the pairs (0,5), (2,7), (0,6) the counts are 2 0 1 0
    // and their sums 2 2 3 3. Filling from the back lowers each sum to its entry's start, so
    // Starts ends as 0 2 2 3 and Parents as 5 6 7; entry 1 is empty, and pairs of one entry keep
    // their order.
    for (const auto& [Entry, Parent] : EntriesAndParents)
        ++Starts[Entry];
    std::partial_sum(Starts.begin(), Starts.end(), Starts.begin());
    for (const auto& [Entry, Parent] : EntriesAndParents | std::views::reverse)
        Parents[--Starts[Entry]] = Parent;
}

void TEntityRegistry::IndexParentsOfLeaves()
{
    std::vector<std::pair<int, int>> Clusters, Structures;
    for (int Index = 0; Index < Count(Group); ++Index) {
        const TEntityCollection& Parent = FGroups[Index];
        // By default Leaves is SoilElem with Count 0 and Cluster is -1, so the count must be
        // tested before Cluster serves as an index.
        if (Parent.Leaves.Kind == SoilElem && Parent.Leaves.Count > 0)
            Clusters.emplace_back(Parent.Cluster, Index);
        for (int Position = 0; Parent.Leaves.Kind == Structure && Position < Parent.Leaves.Count; ++Position)
            Structures.emplace_back(Parent.Leaves[Position], Index);
    }
    FClusterParents = {int(FDataModel.Clusters.size()), Clusters};
    FStructureParents = {Count(Structure), Structures};
}

std::span<const int> TEntityRegistry::ParentsOf(TEntityKind Kind, int Index) const
{
    Q_ASSERT(Index >= 0 && (Kind == Structure || Index < Count(Kind)));
    switch (Kind) {
    case SoilElem:
        return FClusterParents[FDataModel.Mesh.ClusterOf(Index)];
    case Node:
        return {&FNodesEntity, 1};
    case StressPoint:
        return {&FStressPointsEntity, 1};
    case Structure:
        // An id past the end of the table has no parents, which is why the assertion lets
        // structures through.
        return Index < Count(Structure) ? FStructureParents[Index] : std::span<const int>();
    case Named:
        return FNamedLeaves[Index].Parents;
    case Group:
        break;
    }
    return FGroups[Index].Parents;
}

// --- Objects of the data model

TEntity TEntityRegistry::GetInternalEntity(const TSoilElem& Element) const
{
    return {*this, SoilElem, Element.Index()};
}

TEntity TEntityRegistry::GetInternalEntity(const TNode& Point) const
{
    return {*this, Node, Point.Index()};
}

TEntity TEntityRegistry::GetInternalEntity(const TStressPoint& Point) const
{
    return {*this, StressPoint, Point.Index()};
}

TEntity TEntityRegistry::GetInternalEntity(const TStructureStressPoint& Point) const
{
    return {*this, StressPoint, Point.GlobalID() - 1};
}

TEntity TEntityRegistry::GetInternalEntity(const TStructure& Element) const
{
    return {*this, Structure, Element.GlobalID};
}
