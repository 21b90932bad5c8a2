#pragma once

#include "core/MulticastEvent.h"
#include "entities/states/EntityStateTracker.h"

class TEntityModel;
class TStateManager;

// auaPropagation: groups are brought up to date only at the end of the outermost update.
enum TAfterUpdateAction : std::uint8_t { auaPropagation };
using TAfterUpdateActionSet = TEnumSet<TAfterUpdateAction, 1>;

// Reads and changes one of the four states of a manager's entities. Setting a group sets every leaf below it.
//
// Setting a visibility also switches the automatic state off; a leaf that is automatic is visible exactly if
// it is active.
class TStateAccessor
{
public:
    TStateAccessor(TStateManager& StateManager, TStateType StateType)
        : FStateManager(StateManager), FStateType(StateType)
    {
    }
    TStateAccessor(const TStateAccessor&) = delete;
    TStateAccessor& operator=(const TStateAccessor&) = delete;

    // --- Reading, in constant time. What the manager's tree does not have is false.
    TTriState GetTriState(const TEntity& Entity) const;
    bool GetState(const TEntity& Entity) const { return GetTriState(Entity) == sTrue; }
    bool GetState(const TSoilElem& Element) const { return GetState(TEntityKind::SoilElem, Element.Index()); }
    bool GetState(const TNode& Node) const { return GetState(TEntityKind::Node, Node.Index()); }
    bool GetState(const TStressPoint& Point) const
    {
        return GetState(TEntityKind::StressPoint, Point.Index());
    }
    bool GetState(const TStructureStressPoint& Point) const;
    bool GetState(const TStructure& Structure) const
    {
        return GetState(TEntityKind::Structure, Structure.GlobalID);
    }
    bool GetState(TEntityKind LeafKind, int Index) const;

    // --- Changing. Each call is one update.
    void SetState(const TEntity& Entity, bool State);
    void SetState(const TSoilElem& Element, bool State)
    {
        SetState(TEntityKind::SoilElem, Element.Index(), State);
    }
    void SetState(const TNode& Node, bool State) { SetState(TEntityKind::Node, Node.Index(), State); }
    void SetState(const TStressPoint& Point, bool State)
    {
        SetState(TEntityKind::StressPoint, Point.Index(), State);
    }
    void SetState(const TStructureStressPoint& Point, bool State);
    void SetState(const TStructure& Structure, bool State)
    {
        SetState(TEntityKind::Structure, Structure.GlobalID, State);
    }
    void SetState(TEntityKind LeafKind, int Index, bool State);
    // Many leaves: SetStates(TLeafRange::Of(TEntityKind::SoilElem, Mesh.ElementsOfCluster(2)), false).
    void SetStates(const TLeafRange& Leaves, bool State);
    // Leaf i of a kind gets the state States[i] != 0: the result of a filter.
    void SetStates(TEntityKind LeafKind, std::span<const std::uint8_t> States);
    // All entities of a class and of the classes derived from it.
    void SetStateByClass(TEntityClass Class, bool State);
    // Showing and hiding all includes the structures that the tree lacks.
    void SetRootState(bool State);

    // A mixed entity becomes true. Visibility alternates between automatic and explicit: an automatic entity
    // is shown if it is entirely hidden, else hidden; any other becomes automatic.
    void ToggleState(const TEntity& Entity);
    // Each entity of the class by itself.
    void ToggleState(TEntityClass Class);

private:
    TStateChange Setting(bool State) const;
    TStateChange Toggling() const;
    void ChangeClass(TEntityClass Class, const TStateChange& ChangeOfLeaves,
                     const std::function<void(const TEntity&)>& ChangeGroup);

    TStateManager& FStateManager;
    TStateType FStateType;
};

// The states of all entities for one view: active, automatic, visible, filtered. Main thread only; a builder
// that loops over millions of leaves, or in parallel, reads Leaves:
//
//   const TLeafStates& Elements = Manager.Leaves(TEntityKind::SoilElem);
//   if (Elements.Get(Index, stVisibility)) ...
class TStateManager
{
public:
    TStateManager() = default;
    TStateManager(const TStateManager&) = delete;
    TStateManager& operator=(const TStateManager&) = delete;

    TStateAccessor ActiveStates{*this, stActive};
    TStateAccessor AutomaticStates{*this, stAutomatic};
    TStateAccessor Visibilities{*this, stVisibility};
    TStateAccessor FilterStates{*this, stFiltered};
    const TLeafStates& Leaves(TEntityKind Kind) const { return FEntityStateTracker.Leaves(Kind); }

    // Fires at the end of the outermost update in which a state was set. Changes that the handlers make do
    // not fire it again.
    TMulticastEvent<> OnStateChanged;

    // --- Following the project
    // Takes the model's current tree; the leaves keep their states. Without an argument the model stays. The
    // model must outlive the manager.
    void Initialize(TEntityModel* Model = nullptr);
    // To be called from the project's step-changed event.
    void OnStepChanged() { Initialize(); }
    TEntityModel* Model() const { return FModel; }
    // The tree that the states belong to; null before the first Initialize.
    const TEntityRegistry* EntityRegistry() const { return FEntityStateTracker.Registry(); }
    // Copies model and states, without an event. The leaves' bytes are shared until one side changes them.
    void Assign(const TStateManager& Source);

    // --- Updates nest; TStateUpdate pairs these calls
    void BeginUpdate(TAfterUpdateActionSet AfterUpdateActions = {});
    // Without notification, the event and a deferred propagation wait for the next update that has one.
    void EndUpdate(bool TriggerNotification = true);

protected:
    TEntityStateTracker FEntityStateTracker;

private:
    friend class TStateAccessor;
    // Runs Change(Tracker) as one update.
    template <typename F> void Update(F Change);

    TEntityModel* FModel = nullptr;
    bool FStateChanged = false;
    int FUpdateCounter = 0;
    TAfterUpdateActionSet FAfterUpdateActions;
};

// One update of a manager, for the lifetime of this object. It notifies unless an exception ends it.
class TStateUpdate
{
public:
    explicit TStateUpdate(TStateManager& Manager, TAfterUpdateActionSet AfterUpdateActions = {})
        : FManager(Manager)
    {
        FManager.BeginUpdate(AfterUpdateActions);
    }
    ~TStateUpdate() noexcept(false) { FManager.EndUpdate(std::uncaught_exceptions() == FExceptions); }
    TStateUpdate(const TStateUpdate&) = delete;
    TStateUpdate& operator=(const TStateUpdate&) = delete;

private:
    TStateManager& FManager;
    int FExceptions = std::uncaught_exceptions();
};

inline bool TStateAccessor::GetState(TEntityKind LeafKind, int Index) const
{
    const TLeafStates& States = FStateManager.Leaves(LeafKind);
    return Index >= 0 && Index < States.Count() && States.Get(Index, FStateType);
}
