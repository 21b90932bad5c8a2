#include "platform/CrashReport.h"

#include <gtest/gtest.h>

#include <csignal>

static int DigDeeper(volatile int* Depth)
{
    *Depth = *Depth + 1;
    return *Depth > 0 ? DigDeeper(Depth) + *Depth : 0;
}

// Windows has no such signals, and Wine ends a program at once when its stack is full.
TEST(CrashReport, LeavesTheSignalToTheSystem)
{
    const struct
    {
        void (*Die)();
        int Signal;
        const char* Expected;
    } Cases[] = {{[] { std::terminate(); }, SIGABRT, "Aborted"},
                 {[] {
                      volatile int Depth = 0;
                      DigDeeper(&Depth);
                  },
                  SIGSEGV, "Segmentation fault"}};
    for (const auto& Case : Cases) {
        EXPECT_EXIT(
            {
                WatchForCrashes();
                Case.Die();
            },
            testing::KilledBySignal(Case.Signal), "");
        EXPECT_TRUE(TakeReportOfLastCrash().contains(Case.Expected)) << Case.Expected;
    }
}
