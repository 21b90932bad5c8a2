/*
 * Checks the two ways of notification: TMulticastEvent, whose handlers live as long as their
 * TEventLink, and TObservable with its attached TObserver objects. Handlers log into a string, a
 * list or a counter, from which the tests read order and number of calls. Much of it is about
 * changes in the middle of a notification, such as handlers that unlink themselves, destroy the
 * sender or throw. Events call the first handler first, observables the last attached observer
 * first.
 */
#include "core/MulticastEvent.h"
#include "core/objects/Observable.h"

#include <gtest/gtest.h>

#include <QString>

#include <array>
#include <atomic>
#include <memory>
#include <optional>
#include <thread>

TEST(MulticastEvent, CallsHandlersInOrderUntilTheirLinkGoes)
{
    QString Calls;
    TMulticastEvent<int> Event;
    Event.Notify(1);
    // The link has to be kept, since the handler goes with it. Second ends with its block, so step
    // 3 reaches handler a alone.
    const TEventLink First = Event.AddHandler([&](int Step) { Calls += QString("a%1 ").arg(Step); });
    {
        const TEventLink Second = Event.AddHandler([&](int Step) { Calls += QString("b%1 ").arg(Step); });
        Event.Notify(2);
    }
    Event.Notify(3);
    EXPECT_EQ(Calls, "a2 b2 a3 ");
    EXPECT_THROW((void)Event.AddHandler(nullptr), std::invalid_argument);
}

// The built-in TTestMulticastEvent covers the handlers of registered subscribers.
TEST(MulticastEvent, SubscribersThatStayRegisteredAreReported)
{
    // Just the address of this variable is used, as the identity of a subscriber.
    const int A = 0;
    TMulticastEventManager::Register(&A);
    QStringList Messages;
    EXPECT_TRUE(TMulticastEventManager::DetectImproperUsage(Messages));
    TMulticastEventManager::Unregister(&A);
    // Nothing is registered any more, so no second message is added to the one from the first
    // call.
    EXPECT_FALSE(TMulticastEventManager::DetectImproperUsage(Messages));
    EXPECT_EQ(Messages.size(), 1);
}

TEST(MulticastEvent, HandlersMayChangeOrDestroyTheEventMeanwhile)
{
    QString Calls;
    auto Event = std::make_unique<TMulticastEvent<>>();
    // These links are still there when a handler has destroyed the event, so their destructors
    // must cope with an event that is gone.
    TEventLink Added, Last;
    TEventLink Self;
    Self = Event->AddHandler([&] {
        Calls += "self ";
        Self.Unlink();
        Last.Unlink();
        Added = Event->AddHandler([&] { Calls += "added "; });
    });
    const TEventLink Killer = Event->AddHandler([&] {
        Calls += "killer ";
        Event.reset();
    });
    Last = Event->AddHandler([&] { Calls += "last "; });
    Event->Notify();
    // "last" was unlinked before its turn, and "added" is not reached either. The killer destroys
    // the event inside Notify, which must then return without touching its own members.
    EXPECT_EQ(Calls, "self killer ");
}

namespace {
struct TListener
{
    TListener(QString& Calls, const char* Name)
        : Observer([&Calls, Name](TObservable&, int) { Calls += Name; })
    {
    }
    TObserver Observer;
};
} // namespace

TEST(Observable, NotifiesTheLastFirstAndFollowsChangesDuringTheCall)
{
    QString Calls;
    TObservable Subject;
    TListener A(Calls, "A"), New(Calls, "N");
    auto B = std::make_unique<TListener>(Calls, "B");
    TObserver C;
    // Attached last, so called first. It detaches itself, destroys B, which is still waiting for
    // its turn, and attaches an observer that has to wait for the next round.
    C.SetOnNotify([&](TObservable&, int) {
        Calls += "C";
        Subject.DetachObserver(C);
        B.reset();
        Subject.AttachObserver(New.Observer);
    });
    // A is attached twice but notified once per round, as "CA" shows.
    for (TObserver* Observer : {&A.Observer, &A.Observer, &B->Observer, &C})
        Subject.AttachObserver(*Observer);

    Subject.NotifyObservers();
    EXPECT_EQ(Calls, "CA");
    A.Observer.SetEnabled(false);
    Subject.NotifyObservers();
    EXPECT_EQ(Calls, "CAN");
}

TEST(Observable, UpdatesHoldNotificationsBackAndSendThemAsOne)
{
    std::vector<int> Kinds;
    TObservable Subject;
    TObserver Observer([&](TObservable& Sender, int Kind) {
        EXPECT_EQ(&Sender, &Subject);
        Kinds.push_back(Kind);
    });
    Subject.AttachObserver(Observer);
    // An end without a begin sends nothing and must not upset the count for the blocks below.
    Subject.EndUpdate();
    {
        const TUpdateBlock Outer(Subject);
        const TUpdateBlock Inner(Subject);
        // Both notifications are held back until the outer block ends. They then arrive as one
        // default notification, and the kind 7 is lost.
        Subject.NotifyObservers(Subject, 7);
        Subject.NotifyObservers();
    }
    // Nothing was notified in between, so this pair sends nothing.
    Subject.BeginUpdate();
    Subject.EndUpdate();
    Subject.NotifyObservers(Subject, 7);
    EXPECT_EQ(Kinds, (std::vector{TObserver::DefaultNotification, 7}));
}

TEST(Observable, EitherSideMayGoFirst)
{
    int Calls = 0;
    auto Subject = std::make_unique<TObservable>();
    TObserver First([&](TObservable&, int) { ++Calls; });
    // Destroys the subject from within its own notification. NotifyObservers has to stop there, so
    // First is not called and the count stays at 1.
    std::optional<TObserver> Second(std::in_place, [&](TObservable&, int) {
        ++Calls;
        Subject.reset();
    });
    Subject->AttachObserver(First);
    Subject->AttachObserver(*Second);
    Subject->NotifyObservers(); // the second is notified first and destroys the subject
    EXPECT_EQ(Calls, 1);

    TObservable Other;
    Other.AttachObserver(*Second);
    // Now the observer goes first; it has to leave the list of Other, or the next line would call
    // a destroyed object.
    Second.reset();
    Other.NotifyObservers();
    EXPECT_EQ(Calls, 1);
}

TEST(Observable, OtherThreadsMayAttachMeanwhile)
{
    std::vector<TObservable> Subjects(2000);
    std::array<TObserver, 50> Observers;
    std::atomic<std::size_t> Current = 0;
    // This thread moves Current on, and the loop below notifies the subject that is being filled
    // at that moment, so attaching and notifying overlap.
    std::thread Other([&] {
        for (; Current < Subjects.size(); ++Current)
            for (TObserver& Observer : Observers)
                Subjects[Current].AttachObserver(Observer);
    });
    // Current is copied once per round, because it can move past the end between the test and the
    // use as index.
    for (std::size_t Index; (Index = Current) < Subjects.size();)
        Subjects[Index].NotifyObservers();
    Other.join();
}

TEST(Observable, EndlessRecursionIsStopped)
{
    TObservable Subject;
    TObserver Observer([&](TObservable&, int) { Subject.NotifyObservers(); });
    Subject.AttachObserver(Observer);
    // The observer notifies its own subject again. An exception ends this before the stack runs
    // out, and the subject still works afterwards.
    EXPECT_THROW(Subject.NotifyObservers(), std::logic_error);
    Observer.SetOnNotify(nullptr);
    EXPECT_NO_THROW(Subject.NotifyObservers());
}

TEST(Observable, AFailingObserverDoesNotEndTheProgram)
{
    TObservable Subject;
    TObserver Observer([](TObservable&, int) { throw std::runtime_error("observer"); });
    Subject.AttachObserver(Observer);
    // The held-back notification is sent by the destructor of Update, which therefore must be
    // allowed to throw. With Fails set that destructor runs while another exception is under way;
    // a second one leaving it would end the program, so the observer's error gives way to
    // "change".
    const auto Change = [&](bool Fails) {
        const TUpdateBlock Update(Subject);
        Subject.NotifyObservers();
        if (Fails)
            throw std::logic_error("change");
    };
    EXPECT_THROW(Change(false), std::runtime_error);
    EXPECT_THROW(Change(true), std::logic_error);
}
