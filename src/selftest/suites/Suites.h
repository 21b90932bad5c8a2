#pragma once

#include "selftest/TestSuite.h"

// A new suite also needs its place in BuiltInTests.

TTestSuite SvkFormatSuite();
TTestSuite MulticastEventSuite();
TTestSuite KnownLibraryFaultsSuite();

// Cuts through ten-node tetrahedra (CrossSectionSuites.cpp).
TTestSuite CreateEmbeddedPilesSuite();
TTestSuite LineCSCase1Suite();
TTestSuite LineCSCase2Suite();
TTestSuite TetraCSSuite();
