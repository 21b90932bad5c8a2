#include "core/objects/Observable.h"

#include <algorithm>
#include <mutex>
#include <stdexcept>

namespace {
// Subjects and observers refer to each other, so one lock guards both sides of every attachment.
std::mutex AttachmentLock;
} // namespace

// One running notification. Observers that detach meanwhile are removed from it.
struct TObservable::TPass
{
    explicit TPass(TObservable& Subject) : Subject(&Subject)
    {
        const std::scoped_lock Lock(AttachmentLock);
        Pending = Subject.FObservers;
        Outer = std::exchange(Subject.FPass, this);
        Depth = Outer ? Outer->Depth + 1 : 1;
    }
    ~TPass()
    {
        const std::scoped_lock Lock(AttachmentLock);
        if (Subject)
            Subject->FPass = Outer;
    }

    TObserver* TakeNext()
    {
        const std::scoped_lock Lock(AttachmentLock);
        if (Pending.empty())
            return nullptr;
        TObserver* Next = Pending.back();
        Pending.pop_back();
        return Next;
    }

    TObservable* Subject;
    TPass* Outer = nullptr;
    std::vector<TObserver*> Pending;
    int Depth = 1;
};

void TObserver::DetachFromAll()
{
    const std::scoped_lock Lock(AttachmentLock);
    while (!FSubjects.empty())
        FSubjects.back()->Release(*this);
}

void TObserver::Notify(TObservable& Sender, int Kind)
{
    if (!FEnabled || !FOnNotify)
        return;
    const TOnNotify OnNotify = FOnNotify; // the observer may be destroyed by what it calls
    OnNotify(Sender, Kind);
}

TObservable::~TObservable()
{
    const std::scoped_lock Lock(AttachmentLock);
    ReleaseAll();
    for (TPass* Pass = FPass; Pass; Pass = Pass->Outer)
        Pass->Subject = nullptr;
}

void TObservable::AttachObserver(TObserver& Observer)
{
    const std::scoped_lock Lock(AttachmentLock);
    if (std::ranges::find(FObservers, &Observer) != FObservers.end())
        return;
    FObservers.push_back(&Observer);
    Observer.FSubjects.push_back(this);
}

void TObservable::DetachObserver(TObserver& Observer)
{
    const std::scoped_lock Lock(AttachmentLock);
    Release(Observer);
}

void TObservable::Release(TObserver& Observer)
{
    std::erase(FObservers, &Observer);
    std::erase(Observer.FSubjects, this);
    for (TPass* Pass = FPass; Pass; Pass = Pass->Outer)
        std::erase(Pass->Pending, &Observer);
}

void TObservable::ReleaseAll()
{
    while (!FObservers.empty())
        Release(*FObservers.back());
}

void TObservable::BeginUpdate()
{
    if (FLockLevel++ == 0)
        FNotifyCalledWhileLocked = false;
}

void TObservable::EndUpdate()
{
    if (FLockLevel == 0 || --FLockLevel > 0)
        return;
    if (std::exchange(FNotifyCalledWhileLocked, false))
        NotifyObservers();
}

void TObservable::NotifyObservers(TObservable& Sender, int Kind)
{
    if (IsUpdating()) {
        FNotifyCalledWhileLocked = true;
        return;
    }
    TPass Pass(*this);
    if (Pass.Depth > 2 && !Pass.Pending.empty())
        throw std::logic_error("Too many concurrent listeners. Perhaps infinite recursion?");
    while (TObserver* Observer = Pass.TakeNext())
        Observer->Notify(Sender, Kind);
}

void TObservable::NotifyObserversDestroy()
{
    NotifyObservers();
    const std::scoped_lock Lock(AttachmentLock);
    ReleaseAll();
}
