/*
 * Gathers the test suites into one tree and keeps a registered copy of it, with its coverage
 * record, for the whole program.
 */
#include "selftest/BuiltInTests.h"

#include "selftest/TestCoverage.h"
#include "selftest/suites/Suites.h"

#include <memory>

namespace {
TTestSuite Registry;
std::unique_ptr<TTestCoverage> Coverage;
} // namespace

TTestSuite BuiltInTests()
{
    const TTestSuite Test{.Name = "Test",
                          .Suites = {SvkFormatSuite(), CreateEmbeddedPilesSuite(), LineCSCase1Suite(),
                                     LineCSCase2Suite(), TetraCSSuite(), MulticastEventSuite()}};
    return {.Name = "Sorvik Output", .Suites = {Test, KnownLibraryFaultsSuite()}};
}

void RegisterBuiltInTests()
{
    // Deletes an earlier record, so a pointer got from TestCoverage must not be kept across this
    // call.
    Coverage = std::make_unique<TTestCoverage>();
    Registry = BuiltInTests();
}

const TTestSuite& RegisteredTests()
{
    return Registry;
}

TTestCoverage* TestCoverage()
{
    return Coverage.get();
}

void FreeTestCoverage()
{
    Coverage.reset();
}
