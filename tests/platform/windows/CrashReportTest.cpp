/*
 * Crashes a child process on purpose, then reads its report in the surviving one.
 */
#include "platform/CrashReport.h"

#include <gtest/gtest.h>

// Kept out of line so that the crash has this function's name.
[[gnu::noinline]] static void BreakDam(volatile int* Height)
{
    *Height = 0;
}

// The build must leave them in the program's file.
TEST(CrashReport, NamesTheFunctionsOfTheProgram)
{
    EXPECT_DEATH(
        {
            WatchForCrashes();
            BreakDam(nullptr);
        },
        "");
    const QString Report = TakeReportOfLastCrash();
    EXPECT_TRUE(Report.contains("Exception 0xC0000005")) << Report.toStdString();
    EXPECT_TRUE(Report.contains(": BreakDam(int volatile*)+0x")) << Report.toStdString();
}
