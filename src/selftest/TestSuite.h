#pragma once

#include "platform/SvkException.h"

#include <functional>
#include <vector>

// A test is a plain function. It fails with ETestFailure, thrown by a check; any other exception is an error.
struct TSelfTest
{
    QString Name;
    std::function<void()> Run;
};

// A node of the tree of tests.
struct TTestSuite
{
    QString Name;
    std::vector<TSelfTest> Tests{};
    std::vector<TTestSuite> Suites{};
};

class ETestFailure : public ESvkException
{
    using ESvkException::ESvkException;
};

// --- Checks. The first that fails ends its test.

[[noreturn]] void Fail(const QString& Message);
void Check(bool Condition, const QString& Message);
void CheckEquals(qint64 Expected, qint64 Actual, const QString& Message);
void CheckEquals(const QString& Expected, const QString& Actual, const QString& Message);
// NaN equals nothing.
void CheckEquals(double Expected, double Actual, double Tolerance, const QString& Message);

// Fails unless the action throws a TException; an exception of another class is passed on.
template <typename TException>
void CheckException(const std::function<void()>& Action, const QString& Message)
{
    try {
        Action();
    } catch (const TException&) {
        return;
    }
    Fail(Message);
}
