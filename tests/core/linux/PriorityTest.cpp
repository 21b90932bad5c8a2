/*
 * Runs a shell that returns its own nice value as exit code, so the priority of the child can be
 * read; 19 is the lowest priority.
 */
#include "core/program/ProgramLaunch.h"

#include <gtest/gtest.h>

TEST(ProgramLaunch, PassesOnThePriority)
{
    using namespace std::chrono_literals;
    const QStringList ExitWithNiceValue = {"-c", "exit $(nice)"};
    const int Own = ExecuteAndWait("sh", ExitWithNiceValue, 10s);
    EXPECT_EQ(ExecuteAndWait("sh", ExitWithNiceValue, 10s, TProcessPriority::Idle), 19);
    EXPECT_EQ(ExecuteAndWait("sh", ExitWithNiceValue, 10s), Own) << "the caller keeps its priority";
}
