#include "core/CheckedCast.h"
#include "core/text/FormatText.h"
#include "core/text/NumberText.h"
#include "selftest/suites/Suites.h"

// Faults that run-time libraries have had, so that a version that brings one back is noticed.

namespace {

void TestFormat()
{
    constexpr double Value = 1.2345678901234567;
    const QString Text = FormatText(u"%.19g", Value);
    for (qsizetype Position = 1; Position <= Text.size(); ++Position)
        Check(!Text[Position - 1].isNull(),
              "Should not have zero character at position " + QString::number(Position));
    CheckEquals(Value, StrToFloatDot(Text), 1e-14, "Incorrect value after reconversion");
}

// The parameters of a window message are the signed and the unsigned integer of a pointer's size.
void TestIncorrectWParamDefinition()
{
    const qintptr LParam = -1;
    Check(LParam < 0, "Expected LPARAM type to accept signed values.");
    try {
        Fail(FormatText(u"WPARAM definition is incorrect. LWParam=%d", CheckedCast<quintptr>(LParam)));
    } catch (const ERangeError&) {
        // as expected
    }
}

} // namespace

TTestSuite KnownLibraryFaultsSuite()
{
    return {"TestKnownLibraryFaults",
            {{"TestFormat", TestFormat}, {"TestIncorrectWParamDefinition", TestIncorrectWParamDefinition}}};
}
