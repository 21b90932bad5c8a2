#pragma once

#include "selftest/TestSuite.h"

class TTestCoverage;

// The regression tests that the program carries with it. The runner window and test-selftest run the same.
TTestSuite BuiltInTests();

// Call it at start-up, once the language is set. A further call starts afresh.
void RegisterBuiltInTests();
// Empty before RegisterBuiltInTests.
const TTestSuite& RegisteredTests();

// Null before RegisterBuiltInTests and after FreeTestCoverage.
TTestCoverage* TestCoverage();
void FreeTestCoverage();
