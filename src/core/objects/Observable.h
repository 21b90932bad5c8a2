#pragma once

#include "core/objects/BlockEnd.h"

#include <functional>
#include <limits>
#include <utility>
#include <vector>

class TObservable;

// Listens to any number of subjects and calls one function when they change. Subjects and observers may go in
// any order.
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

    // A disabled observer stays attached and hears nothing.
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

// The subject of observers: what can change and says so. Objects and lists that are watched derive from it.
// Attaching and detaching are allowed from any thread; notifications run on the caller's thread.
class TObservable
{
public:
    TObservable() = default;
    // A copy starts without observers, and an assignment keeps those that the target has.
    TObservable(const TObservable&) {}
    TObservable& operator=(const TObservable&) { return *this; }
    virtual ~TObservable();

    // Attaching twice counts once.
    void AttachObserver(TObserver& Observer);
    void DetachObserver(TObserver& Observer);

    // Between BeginUpdate and the EndUpdate that closes it notifications are held back, and then sent as one.
    void BeginUpdate();
    void EndUpdate();
    bool IsUpdating() const { return FLockLevel > 0; }

    // The observer attached last is told first. During the call observers may come (they are not told this
    // time) and go, and the subject itself may be destroyed.
    void NotifyObservers() { NotifyObservers(*this); }
    void NotifyObservers(TObservable& Sender, int Kind = TObserver::DefaultNotification);

    // The last notification, for the destructor of a class whose observers look at it once more: lets go of
    // all.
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

// Holds notifications back for the length of a block, also when it is left by an exception.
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
