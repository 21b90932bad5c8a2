/*
 * Implements the checks: each compares and, on a difference, ends in Fail, whose ETestFailure
 * unwinds out of the test function.
 */
#include "selftest/TestSuite.h"

#include <cmath>

namespace {

[[noreturn]] void FailNotEqual(const QString& Expected, const QString& Actual, const QString& Message)
{
    // One call with three arguments, so that a "%2" inside the message is not taken for a
    // placeholder.
    Fail(QString("%1, expected: <%2> but was: <%3>").arg(Message, Expected, Actual));
}

} // namespace

void Fail(const QString& Message)
{
    throw ETestFailure(Message);
}

void Check(bool Condition, const QString& Message)
{
    if (!Condition)
        Fail(Message);
}

void CheckEquals(qint64 Expected, qint64 Actual, const QString& Message)
{
    if (Actual != Expected)
        FailNotEqual(QString::number(Expected), QString::number(Actual), Message);
}

void CheckEquals(const QString& Expected, const QString& Actual, const QString& Message)
{
    if (Actual != Expected)
        FailNotEqual(Expected, Actual, Message);
}

void CheckEquals(double Expected, double Actual, double Tolerance, const QString& Message)
{
    // Negated so that NaN fails, since comparisons with it are false. Two equal infinities fail as
    // well, because their difference is NaN. The 17 digits in the message tell any two different
    // doubles apart.
    if (!(std::abs(Actual - Expected) <= Tolerance))
        FailNotEqual(QString::number(Expected, 'g', 17), QString::number(Actual, 'g', 17), Message);
}
