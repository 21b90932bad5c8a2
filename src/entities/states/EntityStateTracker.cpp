/*
 * Keeps the state bits of each leaf of an entity tree and a tri-state for each group, so that a
 * group is read without visiting its leaves. A change of leaves goes into the arrays per kind, and
 * its difference into the sums of the direct parents, which become stale. Updating a stale group
 * turns its sums into tri-states and passes their difference on to its own parents. Tri-states of
 * groups can therefore lag behind until PropagateStates has run. Moving to another registry
 * carries leaves over, rereads activity and then rebuilds the sums.
 */
#include "entities/states/EntityStateTracker.h"

using enum TEntityKind;

namespace {

// Value 15, all four bits: what a leaf starts with before its activity is read.
constexpr TStateBits DefaultBits =
    BitOf(stActive) | BitOf(stAutomatic) | BitOf(stVisibility) | BitOf(stFiltered);
// TStateChange::Of derives the visibility afterwards, so activating an automatic leaf also shows
// it: 10 becomes 15, while an explicitly hidden 8 becomes 9.
constexpr TStateChange Activate = TStateChange::Of([](TStateBits Old) { return Old | BitOf(stActive); });
constexpr TStateChange Deactivate = TStateChange::Of([](TStateBits Old) { return Old & ~BitOf(stActive); });

// What a leaf adds to the sums of its parents.
constexpr auto LeafValues = [] {
    std::array<std::array<int, StateTypeCount>, 1 << StateTypeCount> Values{};
    for (std::size_t Bits = 0; Bits < Values.size(); ++Bits)
        for (int Type = 0; Type < StateTypeCount; ++Type)
            Values[Bits][Type] = Bits & BitOf(TStateType(Type)) ? sTrue : sFalse;
    return Values;
}();

// A filter hides soil elements and structures, until their visibility is set anew. From nodes and stress
// points it takes only the result.
TStateChange ChangeOf(TEntityKind Kind, TStateChange Change)
{
    // Two probes tell whether the change touches visibility. Bits 1 (active, hidden, not
    // automatic) come out visible if it shows leaves or makes them automatic; 15 comes out hidden
    // if it hides them. Setting the filter state to true gives 9 and 15, so neither probe
    // responds.
    const bool SetsVisibility =
        Change(BitOf(stActive)) & BitOf(stVisibility) || !(Change(DefaultBits) & BitOf(stVisibility));
    if (SetsVisibility && (Kind == SoilElem || Kind == Structure))
        for (TStateBits& New : Change.Table)
            New |= BitOf(stFiltered);
    return Change;
}

TTriState ValueToTriState(int Value, int ChildCount)
{
    // Zero is tested first, so that a group without children is sFalse although 0 == sTrue * 0.
    // With 3 children, a sum of 6 is sTrue, and 2 + 1 + 0 = 3 is sMixed.
    return Value == 0 ? sFalse : Value == sTrue * ChildCount ? sTrue : sMixed;
}

} // namespace

// --- Change of tree

void TEntityStateTracker::Initialize(std::shared_ptr<const TEntityRegistry> Registry)
{
    const auto Previous = std::exchange(FRegistry, std::move(Registry));
    // Numbers mean nothing in another mesh.
    const bool IsSameMesh = Previous && Previous->Count(SoilElem) == FRegistry->Count(SoilElem);
    // The order matters: activity needs leaves that are already sized for the new tree, and
    // Recount needs the final bits, because the two steps before it leave the sums alone.
    CarryOverLeaves(IsSameMesh ? Previous.get() : nullptr);
    ApplyActivity();
    Recount();
}

void TEntityStateTracker::CarryOverLeaves(const TEntityRegistry* Previous)
{
    if (Previous == FRegistry.get())
        return;
    // Emptied kinds have a count of 0, so Resize below gives their leaves DefaultBits and not the
    // former uniform bits.
    if (!Previous)
        FLeaves.fill({});
    for (const TEntityKind Kind : {SoilElem, Node, StressPoint})
        FLeaves[int(Kind)].Resize(FRegistry->Count(Kind), DefaultBits);
    FLeaves[int(Named)] = TLeafStates(FRegistry->Count(Named), DefaultBits);
    MakeRoomFor(FRegistry->Count(Structure) - 1);
}

void TEntityStateTracker::MakeRoomFor(int StructureID)
{
    TLeafStates& Structures = FLeaves[int(Structure)];
    const int Former = Structures.Count();
    const TStateBits New = Deactivate(DefaultBits);
    // Never shrinks, so the bits of IDs beyond StructureID survive.
    Structures.Resize(std::max(Former, StructureID + 1), New);
    // While all structures agree, Resize gives the new ones their bits and ignores New. With 3
    // structures at 15, growing to 5 would make the last two active; the loop sets them to 10,
    // automatic and hidden.
    for (int ID = Former; ID <= StructureID; ++ID)
        Structures.Set(ID, New);
}

void TEntityStateTracker::ApplyActivity()
{
    const auto Apply = [this](TEntityKind Kind, auto IsActive) {
        TLeafStates& States = FLeaves[int(Kind)];
        for (int Index = 0; Index < States.Count(); ++Index)
            States.Set(Index, (IsActive(Index) ? Activate : Deactivate)(States[Index]));
    };
    const TMesh& Mesh = FRegistry->DataModel().Mesh;
    Apply(SoilElem, [&](int Element) { return Mesh.IsActive(Element); });
    Apply(Structure, [&](int GlobalID) { return TEntity(*FRegistry, Structure, GlobalID).IsActive(); });
}

TEntityStateTracker::TSums TEntityStateTracker::SumsOf(const TLeafRange& Range) const
{
    const TLeafStates& States = Leaves(Range.Kind);
    TSums Sums{};
    for (int Type = 0; Type < StateTypeCount; ++Type) {
        const int TrueCount = States.TrueCount(TStateType(Type));
        // The counts per kind can settle the sum without a loop. A range as long as the kind is
        // taken for the whole kind, so it must not name a leaf twice; 4 true leaves then give 8.
        if (TrueCount == 0 || Range.Count == States.Count())
            Sums[Type] = sTrue * TrueCount;
        else if (TrueCount == States.Count())
            Sums[Type] = sTrue * Range.Count;
        else
            for (int Position = 0; Position < Range.Count; ++Position)
                Sums[Type] += LeafValues[States[Range[Position]]][Type];
    }
    return Sums;
}

void TEntityStateTracker::Recount()
{
    FGroups.assign(FRegistry->Count(Group), {});
    for (int Index = 0; Index < FRegistry->Count(Named); ++Index)
        AddToSums(FRegistry->ParentsOf(Named, Index), LeafValues[Leaves(Named)[Index]]);
    // Children have lower indices, so a group's sums already include its child groups when
    // UpdateGroup computes its tri-states.
    for (int Index = 0; Index < FRegistry->Count(Group); ++Index) {
        AddToSums({&Index, 1}, SumsOf(FRegistry->Groups()[Index].Leaves));
        UpdateGroup(Index);
    }
    // Each group has left the set at its turn. What remains can only be indices of a larger former
    // tree, which must not reach UpdateGroup.
    FStaleGroups.clear();
}

// --- Groups

TTriState TEntityStateTracker::GetTriState(const TEntity& Entity, TStateType Type) const
{
    if (!Tracks(Entity))
        return sFalse;
    if (!Entity.IsLeaf())
        return FGroups[Entity.Index()].TriStates[Type];
    return Leaves(Entity.Kind()).Get(Entity.Index(), Type) ? sTrue : sFalse;
}

void TEntityStateTracker::AddToSums(std::span<const int> Groups, const TSums& Delta)
{
    // Without a difference the groups do not become stale, which ends the climb towards the root
    // early.
    if (Delta == TSums{})
        return;
    for (const int Index : Groups) {
        for (int Type = 0; Type < StateTypeCount; ++Type)
            FGroups[Index].Sums[Type] += Delta[Type];
        FStaleGroups.insert(Index);
    }
}

// Computes the tri-states from the sums, and passes their change on to the sums of the parents.
void TEntityStateTracker::UpdateGroup(int Index)
{
    const TEntityCollection& Collection = FRegistry->Groups()[Index];
    TGroupState& State = FGroups[Index];
    TSums Delta;
    for (int Type = 0; Type < StateTypeCount; ++Type) {
        const TTriState New = ValueToTriState(State.Sums[Type], Collection.ChildCount());
        // The parents have counted the former tri-state, so only the difference goes up: from
        // sMixed to sTrue adds 1.
        Delta[Type] = New - std::exchange(State.TriStates[Type], New);
    }
    FStaleGroups.erase(Index);
    AddToSums(Collection.Parents, Delta);
}

void TEntityStateTracker::PropagateStates()
{
    // Children have lower indices than their parents, so each group is updated once.
    while (!FStaleGroups.empty())
        UpdateGroup(*FStaleGroups.begin());
}

// --- Leaves

// NewBits(Index, OldBits). Consecutive leaves with the same parents are added to their sums in one go.
template <typename F> void TEntityStateTracker::ChangeLeaves(const TLeafRange& Range, F NewBits)
{
    TLeafStates& States = FLeaves[int(Range.Kind)];
    std::span<const int> Parents;
    TSums Delta{};
    for (int Position = 0; Position < Range.Count; ++Position) {
        const int Index = Range[Position];
        if (Index < 0 || Index >= States.Count())
            continue;
        const TStateBits Old = States[Index], New = NewBits(Index, Old);
        if (New == Old)
            continue;
        States.Set(Index, New);
        // Compares the spans by address, not by content; equal parents stored elsewhere merely end
        // the run early. The finished run goes to its own parents before the difference of this
        // leaf is counted.
        if (const auto Own = FRegistry->ParentsOf(Range.Kind, Index);
            Own.data() != Parents.data() || Own.size() != Parents.size())
            AddToSums(std::exchange(Parents, Own), std::exchange(Delta, {}));
        for (int Type = 0; Type < StateTypeCount; ++Type)
            Delta[Type] += LeafValues[New][Type] - LeafValues[Old][Type];
    }
    // The last run has no successor that would pass it on.
    AddToSums(Parents, Delta);
}

void TEntityStateTracker::SetStates(const TLeafRange& Range, const TStateChange& Wanted)
{
    const TStateChange Change = ChangeOf(Range.Kind, Wanted);
    TLeafStates& States = FLeaves[int(Range.Kind)];
    // Named leaves take the slower way even as a whole kind, because their sums go through
    // ParentsOf, as in Recount, and not through Collection.Leaves.
    if (Range.Count == 0 || Range.Indices || Range.First != 0 || Range.Count != States.Count() ||
        Range.Kind == Named)
        return ChangeLeaves(Range, [&](int, TStateBits Old) { return Change(Old); });

    // A whole kind: if the result is uniform, no byte is touched or allocated.
    const auto AddLeafSums = [&](int Sign) {
        for (int Index = 0; const TEntityCollection& Collection : FRegistry->Groups()) {
            if (Collection.Leaves.Kind == Range.Kind) {
                TSums Sums = SumsOf(Collection.Leaves);
                for (int& Sum : Sums)
                    Sum *= Sign;
                AddToSums({&Index, 1}, Sums);
            }
            ++Index;
        }
    };
    // The old sums must be taken out while the old bits are still there. A group of 5 leaves that
    // all go from visible to hidden loses 10 and gains 0.
    AddLeafSums(-1);
    States.ChangeAll(Change);
    AddLeafSums(1);
}

void TEntityStateTracker::SetStates(TEntityKind Kind, std::span<const std::uint8_t> Choices,
                                    const TStateChange& IfTrue, const TStateChange& IfFalse)
{
    // Indexed by Choices[Index] != 0, so IfFalse comes first. ChangeLeaves does not apply ChangeOf
    // itself. Leaves beyond the end of Choices keep their bits.
    const TStateChange Changes[] = {ChangeOf(Kind, IfFalse), ChangeOf(Kind, IfTrue)};
    ChangeLeaves({.Kind = Kind, .Count = int(Choices.size())},
                 [&](int Index, TStateBits Old) { return Changes[Choices[Index] != 0](Old); });
}

void TEntityStateTracker::SetStates(const TEntity& Entity, const TStateChange& Change)
{
    if (!Tracks(Entity))
        return;
    if (Entity.IsLeaf())
        return SetStates({.Kind = Entity.Kind(), .Count = 1, .First = Entity.Index()}, Change);

    // From the highest index down: a group that is inserted on the way comes later in this order.
    std::set<int, std::greater<>> Below{Entity.Index()};
    // As a set, Below holds a group with several parents only once.
    for (const int Index : Below) {
        const TEntityCollection& Collection = FRegistry->Groups()[Index];
        SetStates(Collection.Leaves, Change);
        for (const TEntity& Child : Collection.Children)
            if (Child.IsLeaf())
                SetStates(Child, Change);
            else
                Below.insert(Child.Index());
    }
    // Upwards again, so that the differences of the children arrive before their parent is
    // computed. Groups above Entity only become stale.
    for (const int Index : Below | std::views::reverse)
        UpdateGroup(Index);
}

void TEntityStateTracker::Commit()
{
    // A kind without a change keeps its revision, so anything cached under it stays valid.
    for (TLeafStates& States : FLeaves)
        States.Commit();
}
