/*
 * Checks that a stage computes again only when the key changes, and that a computation that throws
 * leaves no result behind: the second Get(8) has to call Count and returns 2.
 */
#include "core/Stage.h"

#include <gtest/gtest.h>

#include <stdexcept>

TEST(Stage, RecomputesOnlyForAnotherKeyAndKeepsNothingOfAFailure)
{
    TStage<int, int> Stage;
    int Calls = 0;
    const auto Count = [&] { return ++Calls; };
    EXPECT_EQ(Stage.Get(7, Count), 1);
    const std::uint64_t Revision = Stage.Revision();
    EXPECT_EQ(Stage.Get(7, Count), 1);
    EXPECT_EQ(Stage.Revision(), Revision);

    EXPECT_THROW(Stage.Get(8, []() -> int { throw std::runtime_error("cancelled"); }), std::runtime_error);
    EXPECT_EQ(Stage.Get(8, Count), 2);
    EXPECT_NE(Stage.Revision(), Revision);
}
