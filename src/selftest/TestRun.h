#pragma once

#include "selftest/TestSuite.h"

#include <QStringList>

#include <span>

// Why a test did not pass.
struct TTestFailure
{
    const TSelfTest& Test;
    QString Message;
    // Of an error; empty for a failed check.
    QString ExceptionName{}, StackTrace{};
};

// Follows a run. Between StartTest and EndTest comes exactly one of AddSuccess, AddFailure and AddError.
class TTestListener
{
public:
    virtual ~TTestListener() = default;

    virtual void TestingStarts() {}
    // A test is skipped if any listener refuses it.
    virtual bool ShouldRunTest(const TSelfTest&) { return true; }
    virtual void StartTest(const TSelfTest&) {}
    virtual void AddSuccess(const TSelfTest&) {}
    virtual void AddFailure(const TTestFailure&) {} // a check failed
    virtual void AddError(const TTestFailure&) {}   // an unexpected exception
    virtual void EndTest(const TSelfTest&) {}
    virtual void TestingEnds() {}
};

// Runs the suite's own tests, then its suites, on the calling thread.
void RunTests(const TTestSuite& Suite, std::span<TTestListener* const> Listeners);

// Two texts per error of every run so far: what was thrown, and from where.
QStringList& TestErrorList();

// Fills TestErrorList. Failed checks are not collected.
class TOuputTestListener final : public TTestListener
{
public:
    void AddError(const TTestFailure& Error) override;
};
