/*
 * Tests that an event calls its subscribers in the order of adding, with the right arguments, and
 * that it rejects invalid ones. A subscriber checks what it receives and appends its letter to a
 * string in the fixture, so a string such as "BAB" records both who was called and in which order.
 * Most tests change the subscriptions through TFixture and then compare that string; Delivers
 * generates the tests for the various signatures.
 */
#include "core/MulticastEvent.h"
#include "core/text/FormatText.h"
#include "selftest/suites/Suites.h"

#include <array>
#include <optional>
#include <span>

namespace {

class EArgumentException : public ESvkException
{
    using ESvkException::ESvkException;
};

using TArrayArgs = std::span<const int>;
constexpr std::array ExpectedArgs{1, 2, 3};

// Requires at most as many arguments as ExpectedArgs has. Fewer are compared with its beginning,
// so a single argument must be 1.
void CheckValues(TArrayArgs Args)
{
    for (std::size_t Index = 0; Index < Args.size(); ++Index)
        if (Args[Index] != ExpectedArgs[Index])
            throw EArgumentException(FormatText(u"Argument #%d, expected: %d but was: %d", Index,
                                                ExpectedArgs[Index], Args[Index]));
}

// Takes separate ints, or none, in which case the array is empty and nothing is compared. Their
// number needs no check, as the signature fixes it.
void CheckArguments(std::same_as<int> auto... Args)
{
    CheckValues(std::array<int, sizeof...(Args)>{Args...});
}

void CheckArguments(TArrayArgs Args)
{
    // Must come before CheckValues, which would otherwise read past the end of ExpectedArgs for a
    // longer span.
    if (Args.size() != ExpectedArgs.size())
        throw EArgumentException(
            FormatText(u"Number of arguments expected: %d but was: %d", ExpectedArgs.size(), Args.size()));
    CheckValues(Args);
}

// Appends its letter to the messages whenever it is called.
class TSubscriber
{
public:
    TSubscriber(QString& Messages, char Letter) : FMessages(Messages), FLetter(Letter)
    {
        // Registration goes by address, which is why the class can't be copied or moved.
        TMulticastEventManager::Register(this);
    }
    ~TSubscriber() { TMulticastEventManager::Unregister(this); }
    Q_DISABLE_COPY_MOVE(TSubscriber)

    // A procedure with TResult void, a function with int.
    template <typename TResult, typename... TArgs> TResult Handle(TArgs... Args)
    {
        // Comes first: wrong arguments throw, and no letter is added.
        CheckArguments(Args...);
        FMessages += FLetter;
        return TResult();
    }

private:
    QString& FMessages;
    const char FLetter;
};

// An event of one signature, and two subscribers that have no handler on it yet.
template <typename TResult, typename... TArgs> struct TFixture
{
    static constexpr auto Handler = &TSubscriber::Handle<TResult, TArgs...>;

    // The optional must hold a subscriber, so this may not be called after a reset.
    void Add(std::optional<TSubscriber>& Subscriber) { Event.AddHandler(&*Subscriber, Handler); }
    void Remove(std::optional<TSubscriber>& Subscriber) { Event.RemoveHandler(&*Subscriber, Handler); }
    void CheckNotifies(const QString& Expected, TArgs... Args)
    {
        // The expected letters are those of this notification alone.
        Messages.clear();
        Event.Notify(Args...);
        CheckEquals(Expected, Messages, "Subscribers called");
    }

    QString Messages;
    // Declared after Messages, to which both keep a reference, so they are also destroyed before
    // it.
    std::optional<TSubscriber> A{std::in_place, Messages, 'A'}, B{std::in_place, Messages, 'B'};
    TMulticastEvent<TArgs...> Event;
};

void TestRemove()
{
    TFixture<void> F;
    CheckException<EInvalidHandlerException>([&] { F.Remove(F.A); },
                                             "Removed a handler that was never added");
    CheckException<EInvalidHandlerException>([&] { F.Event.RemoveHandler(nullptr, F.Handler); },
                                             "Removed an empty handler");
    F.Add(F.A);
    CheckException<EInvalidHandlerException>([&] { TMulticastEvent<>().RemoveHandler(&*F.A, F.Handler); },
                                             "Removed a handler of another event");
    // Succeeds only if the failed removal from the other event left this handler in place.
    F.Remove(F.A);
    F.CheckNotifies("");
}

void TestAdd()
{
    TFixture<void> F;
    for (auto* Subscriber : {&F.A, &F.B, &F.A, &F.B})
        F.Add(*Subscriber);
    F.CheckNotifies("ABAB");
    // The same handler may be added twice, and the earliest entry goes first: ABAB becomes BAB,
    // not ABB.
    F.Remove(F.A); // one at a time
    F.CheckNotifies("BAB");
}

void TestOrdering()
{
    TFixture<void> F;
    F.CheckNotifies("");
    F.Add(F.A);
    F.Add(F.B);
    F.CheckNotifies("AB");
    F.Remove(F.A);
    F.CheckNotifies("B");
    // A handler that is added again goes to the end and does not get its old place back.
    F.Add(F.A);
    F.CheckNotifies("BA");
}

void TestFreeSubscribers()
{
    TFixture<void> F;
    F.Add(F.A);
    F.Add(F.B);
    F.CheckNotifies("AB");
    // Destroys the subscriber, whose destructor unregisters it. The event must then skip it
    // without a RemoveHandler.
    F.A.reset();
    F.CheckNotifies("B");
    F.B.reset();
    F.CheckNotifies("");
}

void TestInvalidSubscriber()
{
    struct TInvalidSubscriber
    {
        void Handler() {}
    } Subscriber;
    TMulticastEvent<> Event;
    CheckException<ESubscriberNotRegisteredException>(
        [&] { Event.AddHandler(&Subscriber, &TInvalidSubscriber::Handler); },
        "Added the handler of an unregistered subscriber");
}

// The test that these arguments reach both subscribers.
template <typename TResult, typename... TArgs> std::function<void()> Delivers(TArgs... Args)
{
    // Copies the arguments into the test, and each run gets a new fixture. A copied span still
    // points to ExpectedArgs, which lives as long as the program.
    return [Args...] {
        TFixture<TResult, TArgs...> F;
        F.Add(F.A);
        F.Add(F.B);
        F.CheckNotifies("AB", Args...);
    };
}

} // namespace

TTestSuite MulticastEventSuite()
{
    // The array is wrapped in TArrayArgs explicitly, as the deduced argument type would otherwise
    // be std::array.
    return {"TTestMulticastEvent",
            {{"TestRemove", TestRemove},
             {"TestAdd", TestAdd},
             {"TestOrdering", TestOrdering},
             {"TestFreeSubscribers", TestFreeSubscribers},
             {"TestFunction", Delivers<int>()},
             {"TestInvalidSubscriber", TestInvalidSubscriber},
             {"TestProcedure0Args", Delivers<void>()},
             {"TestProcedure1Args", Delivers<void>(1)},
             {"TestProcedure2Args", Delivers<void>(1, 2)},
             {"TestProcedure3Args", Delivers<void>(1, 2, 3)},
             {"TestProcedureArrayArgs", Delivers<void>(TArrayArgs(ExpectedArgs))},
             {"TestFunction0Args", Delivers<int>()},
             {"TestFunction1Args", Delivers<int>(1)},
             {"TestFunction2Args", Delivers<int>(1, 2)},
             {"TestFunction3Args", Delivers<int>(1, 2, 3)},
             {"TestFunctionArrayArgs", Delivers<int>(TArrayArgs(ExpectedArgs))}}};
}
