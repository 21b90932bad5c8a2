#pragma once

#include "core/objects/BlockEnd.h"

#include <functional>
#include <limits>
#include <utility>
#include <vector>

class TObservable;

// Observes any number of subjects and calls one function when they change. Subjects and observers may be
// destroyed in any order.
class TObserver
{
public:
    // Sender is the object that changed: usually the subject, or one of its items. A plain notification has
    // the kind DefaultNotification.
    using TOnNotify = std::function<void(TObservable& Sender, int Kind)>;
    static constexpr int DefaultNotification = std::numeric_limits<int>::max();

    TObserver() = default;
    explicit TObserver(TOnNotify OnNotify) : FOnNotify(std::move(OnNotify)) {}
    ~TObserver() { DetachFromAll(); }
    TObserver(const TObserver&) = delete;
    TObserver& operator=(const TObserver&) = delete;

    void SetOnNotify(TOnNotify OnNotify) { FOnNotify = std::move(OnNotify); }

    // A disabled observer stays attached but is not notified.
    void SetEnabled(bool Enabled) { FEnabled = Enabled; }
    bool IsEnabled() const { return FEnabled; }

    // False once every subject was detached or destroyed.
    bool IsAttached() const { return !FSubjects.empty(); }
    void DetachFromAll();
    void Notify(TObservable& Sender, int Kind = DefaultNotification);

private:
    friend class TObservable;

    TOnNotify FOnNotify;
    std::vector<TObservable*> FSubjects;
    bool FEnabled = true;
};

// The base of objects and lists that can be observed. Attaching and detaching are thread-safe; notifications
// run on the caller's thread.
class TObservable
{
public:
    TObservable() = default;
    // A copy starts without observers, and an assignment keeps those that the target has.
    TObservable(const TObservable&) {}
    TObservable& operator=(const TObservable&) { return *this; }
    virtual ~TObservable();

    // Attaching an observer again has no effect.
    void AttachObserver(TObserver& Observer);
    void DetachObserver(TObserver& Observer);

    // Notifications between BeginUpdate and the matching EndUpdate are deferred and sent as one.
    void BeginUpdate();
    void EndUpdate();
    bool IsUpdating() const { return FLockLevel > 0; }

    // Notifies the most recently attached observer first. During the call observers may be attached (they are
    // not notified this time) or detached, and the subject may be destroyed.
    void NotifyObservers() { NotifyObservers(*this); }
    void NotifyObservers(TObservable& Sender, int Kind = TObserver::DefaultNotification);

    // Sends a last notification and detaches all observers. For the destructor of a class whose observers
    // still need to inspect it.
    void NotifyObserversDestroy();

private:
    friend class TObserver;
    struct TPass;
    void Release(TObserver& Observer);
    void ReleaseAll();

    std::vector<TObserver*> FObservers;
    TPass* FPass = nullptr;
    int FLockLevel = 0;
    bool FNotifyCalledWhileLocked = false;
};

// Scope guard for BeginUpdate and EndUpdate.
class TUpdateBlock
{
public:
    explicit TUpdateBlock(TObservable& Subject) : FSubject(Subject) { FSubject.BeginUpdate(); }
    ~TUpdateBlock() noexcept(false)
    {
        FEnd.Run([this] { FSubject.EndUpdate(); });
    }
    TUpdateBlock(const TUpdateBlock&) = delete;
    TUpdateBlock& operator=(const TUpdateBlock&) = delete;

private:
    TObservable& FSubject;
    TBlockEnd FEnd;
};
