/*
 * Turns requests to set or toggle a state into tables of new bits and runs each as an update on
 * the manager's tracker. An update applies the change, commits the leaves and brings the groups up
 * to date unless that is deferred. A counter lets updates nest; when the outermost one ends with
 * notification, deferred propagation is caught up and the event fires once. Requests for a class
 * or for the root bundle several such updates into one.
 */
#include "entities/states/StateManager.h"

#include "entities/tree/EntityModel.h"
#include "model/structures/StructureStressPoint.h"

#include <QScopeGuard>

namespace {

// Activity comes from the data model, and an explicit visibility ends the automatic mode.
TStateBits WithState(TStateBits Bits, TStateType Type, bool State)
{
    if (Type == stActive)
        return Bits;
    // Hiding turns 15 into 9. If the automatic bit stayed, TStateChange::Of would derive the
    // visibility from the activity again and undo the request.
    if (Type == stVisibility)
        Bits &= ~BitOf(stAutomatic);
    return State ? Bits | BitOf(Type) : Bits & ~BitOf(Type);
}

} // namespace

// --- TStateManager

template <typename F> void TStateManager::Update(F Change)
{
    // Ends after the steps below, so the handlers of the event find committed leaves.
    const TStateUpdate Bracket(*this);
    Change(FEntityStateTracker);
    FEntityStateTracker.Commit();
    // Set even if no bit has changed, so the event is due after any completed change request.
    FStateChanged = true;
    if (!FAfterUpdateActions.Has(auaPropagation))
        FEntityStateTracker.PropagateStates();
}

void TStateManager::Initialize(TEntityModel* Model)
{
    if (Model)
        FModel = Model;
    if (!FModel)
        return;
    const auto Registry = FModel->EntityRegistry();
    Update([&](TEntityStateTracker& Tracker) { Tracker.Initialize(Registry); });
}

void TStateManager::Assign(const TStateManager& Source)
{
    FModel = Source.FModel;
    FEntityStateTracker = Source.FEntityStateTracker;
    // Source may be in an update that defers propagation; its stale groups have been copied along.
    FEntityStateTracker.PropagateStates();
}

void TStateManager::BeginUpdate(TAfterUpdateActionSet AfterUpdateActions)
{
    ++FUpdateCounter;
    // Actions add up: once a nested update asks for a delay, it holds until an outermost one ends
    // with notification.
    FAfterUpdateActions = FAfterUpdateActions | AfterUpdateActions;
}

void TStateManager::EndUpdate(bool TriggerNotification)
{
    Q_ASSERT(FUpdateCounter > 0);
    if (--FUpdateCounter > 0)
        return;
    // With Q_ASSERT compiled out, a surplus call would leave -1 here, and a later nested update
    // would then notify too early.
    FUpdateCounter = 0;
    if (!TriggerNotification)
        return;
    FAfterUpdateActions = {};
    FEntityStateTracker.PropagateStates();
    if (!std::exchange(FStateChanged, false))
        return;
    // Updates made by the handlers nest in this one, so they cannot reach the outermost end and
    // call the handlers again. The guard restores the counter even if a handler throws.
    BeginUpdate();
    const auto End = qScopeGuard([this] { EndUpdate(false); });
    OnStateChanged.Notify();
}

// --- TStateAccessor

TTriState TStateAccessor::GetTriState(const TEntity& Entity) const
{
    return FStateManager.FEntityStateTracker.GetTriState(Entity, FStateType);
}

bool TStateAccessor::GetState(const TStructureStressPoint& Point) const
{
    // An ID of 1 is leaf 0; an ID of 0 gives -1, which reads as false.
    return Point && GetState(TEntityKind::StressPoint, Point.GlobalID() - 1);
}

TStateChange TStateAccessor::Setting(bool State) const
{
    return TStateChange::Of([&](TStateBits Old) { return WithState(Old, FStateType, State); });
}

TStateChange TStateAccessor::Toggling() const
{
    // Decides for each leaf by itself: 15 becomes an explicit 9, and 9 becomes automatic again,
    // 15. This is not idempotent, so it must not be applied to a group, where a leaf can be
    // reached through several parents.
    return TStateChange::Of([&](TStateBits Old) {
        if (FStateType == stVisibility && !(Old & BitOf(stAutomatic)))
            return WithState(Old, stAutomatic, true);
        return WithState(Old, FStateType, !(Old & BitOf(FStateType)));
    });
}

void TStateAccessor::SetState(const TEntity& Entity, bool State)
{
    FStateManager.Update([&](TEntityStateTracker& Tracker) { Tracker.SetStates(Entity, Setting(State)); });
}

void TStateAccessor::SetState(const TStructureStressPoint& Point, bool State)
{
    if (Point)
        SetState(TEntityKind::StressPoint, Point.GlobalID() - 1, State);
}

void TStateAccessor::SetState(TEntityKind LeafKind, int Index, bool State)
{
    SetStates({.Kind = LeafKind, .Count = 1, .First = Index}, State);
}

void TStateAccessor::SetStates(const TLeafRange& Leaves, bool State)
{
    FStateManager.Update([&](TEntityStateTracker& Tracker) { Tracker.SetStates(Leaves, Setting(State)); });
}

void TStateAccessor::SetStates(TEntityKind LeafKind, std::span<const std::uint8_t> States)
{
    FStateManager.Update([&](TEntityStateTracker& Tracker) {
        Tracker.SetStates(LeafKind, States, Setting(true), Setting(false));
    });
}

void TStateAccessor::SetRootState(bool State)
{
    const TEntityRegistry* Registry = FStateManager.EntityRegistry();
    if (!Registry)
        return;
    // Joins the updates below into one event.
    const TStateUpdate Update(FStateManager);
    SetState(Registry->Root(), State);
    if (FStateType != stVisibility)
        return;
    // The explorer has no row for volume piles and heat pipes, so only this shows them again.
    std::vector<int> Others;
    // An ID that the registry lacks takes part in showing only; hiding leaves its bits alone.
    for (int ID = 0; ID < FStateManager.Leaves(TEntityKind::Structure).Count(); ++ID)
        if (Registry->ParentsOf(TEntityKind::Structure, ID).empty() &&
            (State || Registry->Has(TEntityKind::Structure, ID)))
            Others.push_back(ID);
    const TLeafRange Range = TLeafRange::Of(TEntityKind::Structure, Others);
    // Showing means automatic here: an inactive structure with bits 8 gets 10 and stays hidden.
    State ? FStateManager.AutomaticStates.SetStates(Range, true) : SetStates(Range, false);
}

void TStateAccessor::ToggleState(const TEntity& Entity)
{
    // The new state is chosen once for the entity and then set, so the leaves below a group end up
    // alike, and a leaf that is reached twice keeps its result.
    if (FStateType != stVisibility)
        SetState(Entity, !GetState(Entity));
    else if (FStateManager.AutomaticStates.GetState(Entity))
        SetState(Entity, GetTriState(Entity) == sFalse);
    else
        FStateManager.AutomaticStates.SetState(Entity, true);
}

void TStateAccessor::ChangeClass(TEntityClass Class, const TStateChange& ChangeOfLeaves,
                                 const std::function<void(const TEntity&)>& ChangeGroup)
{
    using enum TEntityKind;
    const TEntityRegistry* Registry = FStateManager.EntityRegistry();
    if (!Registry)
        return;
    // ChangeGroup starts updates of its own; they nest in this one, so the whole class leads to
    // one event.
    FStateManager.Update([&](TEntityStateTracker& Tracker) {
        const auto Change = [&](TEntityClass Own, const TLeafRange& Leaves) {
            if (IsA(Own, Class))
                Tracker.SetStates(Leaves, ChangeOfLeaves);
        };
        const auto All = [&](TEntityKind Kind) {
            return TLeafRange{.Kind = Kind, .Count = Registry->Count(Kind)};
        };
        Change(TEntityClass::SoilElemEntityAdapter, All(SoilElem));
        Change(TEntityClass::NodeEntityAdapter, All(Node));
        Change(TEntityClass::StressPointEntityAdapter, All(StressPoint));
        // These points come after those of the mesh. With 100 mesh points among 120, First is 100
        // and Count is 20.
        if (Class == TEntityClass::StructureStressPointEntityAdapter) {
            const int First = Registry->DataModel().Mesh.StressPointCount();
            Change(Class,
                   {.Kind = StressPoint, .Count = Registry->Count(StressPoint) - First, .First = First});
        }
        for (int Type = 0; Type < StructureTypeCount; ++Type)
            Change(EntityClassOf(TStructureType(Type)),
                   TLeafRange::Of(Structure, Registry->StructuresOf(TStructureType(Type))));
        for (const TEntityKind Kind : {Named, Group})
            Registry->ForEachEntity(Kind, [&](const TEntity& Entity) {
                if (IsA(Entity.Class(), Class))
                    ChangeGroup(Entity);
            });
    });
}

void TStateAccessor::SetStateByClass(TEntityClass Class, bool State)
{
    ChangeClass(Class, Setting(State), [&](const TEntity& Entity) { SetState(Entity, State); });
}

void TStateAccessor::ToggleState(TEntityClass Class)
{
    // Groups cannot use the table of the leaves, since Toggling is not idempotent.
    ChangeClass(Class, Toggling(), [&](const TEntity& Entity) { ToggleState(Entity); });
}
