/*
 * Walks a tree of suites, runs each test that the listeners agree to and reports its course to
 * them. A suite's own tests run before those of its child suites, and listeners are told in the
 * order in which they were passed.
 */
#include "selftest/TestRun.h"

#include "platform/CrashReport.h"

#include <algorithm>

namespace {

using TListeners = std::span<TTestListener* const>;

template <typename... TArgs>
void Notify(TListeners Listeners, void (TTestListener::*Event)(const TArgs&...), const TArgs&... Arguments)
{
    for (TTestListener* Listener : Listeners)
        (Listener->*Event)(Arguments...);
}

void RunTest(const TSelfTest& Test, TListeners Listeners)
{
    try {
        Test.Run();
    } catch (const ETestFailure& Failure) {
        // Returning here keeps a test to one outcome: failure, error or success.
        return Notify(Listeners, &TTestListener::AddFailure, TTestFailure{Test, Failure.Message()});
    } catch (const std::exception& Error) {
        return Notify(Listeners, &TTestListener::AddError,
                      TTestFailure{Test, QString::fromUtf8(Error.what()), ExceptionClassName(Error),
                                   ExceptionStackTrace(Error)});
    }
    Notify(Listeners, &TTestListener::AddSuccess, Test);
}

void RunSuite(const TTestSuite& Suite, TListeners Listeners)
{
    for (const TSelfTest& Test : Suite.Tests) {
        // One listener's refusal skips the test for all, without a start or end event. With no
        // listeners, every test runs.
        if (!std::ranges::all_of(Listeners, [&](TTestListener* Each) { return Each->ShouldRunTest(Test); }))
            continue;
        Notify(Listeners, &TTestListener::StartTest, Test);
        RunTest(Test, Listeners);
        Notify(Listeners, &TTestListener::EndTest, Test);
    }
    for (const TTestSuite& Child : Suite.Suites)
        RunSuite(Child, Listeners);
}

} // namespace

void RunTests(const TTestSuite& Suite, TListeners Listeners)
{
    Notify(Listeners, &TTestListener::TestingStarts);
    RunSuite(Suite, Listeners);
    Notify(Listeners, &TTestListener::TestingEnds);
}

QStringList& TestErrorList()
{
    // Shared by all callers, and added to by each error.
    static QStringList Lines;
    return Lines;
}

void TOuputTestListener::AddError(const TTestFailure& Error)
{
    // One call fills in all three texts, so a "%1" inside a message stays as it is.
    TestErrorList()
        << QString("ERROR: %1 in %2 \"%3\"").arg(Error.ExceptionName, Error.Test.Name, Error.Message)
        << "StackTrace:\r\n" + Error.StackTrace;
}
