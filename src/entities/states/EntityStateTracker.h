#pragma once

#include "entities/states/LeafStates.h"
#include "entities/tree/EntityRegistry.h"

#include <set>

// Whether none, some or all of an entity's children have a state. A group without children is sFalse.
enum TTriState : std::uint8_t { sFalse, sMixed, sTrue };

// The states of all entities of one tree, as a value: the bits of each leaf, and for each group the sum of
// its children's tri-states. A change updates the sums of the direct parents at once; PropagateStates carries
// it further up. TStateManager adds update brackets and events.
class TEntityStateTracker
{
public:
    // Null before the first Initialize.
    const TEntityRegistry* Registry() const { return FRegistry.get(); }
    // Moves on to another tree. Leaves that were in the former one keep their states, new ones are automatic
    // and pass the filter; activity is read from the data model.
    void Initialize(std::shared_ptr<const TEntityRegistry> Registry);

    // Whether the entity belongs to this tree. The others are sFalse and cannot be changed.
    bool Tracks(const TEntity& Entity) const { return Entity && Entity.Registry() == FRegistry.get(); }
    TTriState GetTriState(const TEntity& Entity, TStateType Type) const;
    const TLeafStates& Leaves(TEntityKind Kind) const
    {
        Q_ASSERT(Kind != TEntityKind::Group);
        return FLeaves[int(Kind)];
    }

    // Changes a leaf, or all leaves below a group; the groups in between are brought up to date. A leaf with
    // several parents may be changed repeatedly, so Change must be idempotent for a group.
    void SetStates(const TEntity& Entity, const TStateChange& Change);
    // Indices that the tree does not have are skipped.
    void SetStates(const TLeafRange& Range, const TStateChange& Change);
    // Changes leaf i by IfTrue or IfFalse, as Choices[i] says.
    void SetStates(TEntityKind Kind, std::span<const std::uint8_t> Choices, const TStateChange& IfTrue,
                   const TStateChange& IfFalse);
    // For the states of a structure that no step has had so far.
    void MakeRoomFor(int StructureID);
    // Brings all groups up to date; visits only the ancestors of what has changed.
    void PropagateStates();
    // Ends a series of changes, see TLeafStates::Commit.
    void Commit();

private:
    using TSums = std::array<int, StateTypeCount>;
    struct TGroupState
    {
        TSums Sums{};
        std::array<TTriState, StateTypeCount> TriStates{}; // as the parents' sums count this group
    };

    void CarryOverLeaves(const TEntityRegistry* Previous);
    void ApplyActivity();
    void Recount();
    TSums SumsOf(const TLeafRange& Range) const;
    template <typename F> void ChangeLeaves(const TLeafRange& Range, F NewBits);
    void AddToSums(std::span<const int> Groups, const TSums& Delta);
    void UpdateGroup(int Group);

    std::shared_ptr<const TEntityRegistry> FRegistry;
    std::array<TLeafStates, LeafKindCount> FLeaves;
    std::vector<TGroupState> FGroups;
    std::set<int> FStaleGroups; // their sums have changed since their tri-states were computed
};
