#include "selftest/BuiltInTests.h"
#include "support/UserLocale.h"

#include <gtest/gtest.h>

#include <QScopeGuard>

// Every built-in self-test is also a test of this program, under its own name.

namespace {

struct TBuiltInTest : testing::Test
{
    explicit TBuiltInTest(std::function<void()> Run) : FRun(std::move(Run)) {}
    void TestBody() override { FRun(); } // an exception fails the test with its message

    std::function<void()> FRun;
};

bool Register(const TTestSuite& Suite)
{
    for (const TSelfTest& Test : Suite.Tests)
        testing::RegisterTest(qPrintable(Suite.Name), qPrintable(Test.Name), nullptr, nullptr, __FILE__,
                              __LINE__, [Run = Test.Run] { return new TBuiltInTest(Run); });
    return std::ranges::all_of(Suite.Suites, Register);
}

[[maybe_unused]] const bool AreRegistered = Register(BuiltInTests());

TEST(BuiltInTests, TheNumberFormatPassesWithADecimalComma)
{
    const TUserLocale Locale;
    const TSelfTest Test = BuiltInTests().Suites.at(0).Suites.at(0).Tests.at(0);
    ASSERT_EQ(Test.Name, "TestSvkFormat");
    EXPECT_NO_THROW(Test.Run());
}

} // namespace
