#include "platform/CrashReport.h"

#include <gtest/gtest.h>

#include <csignal>
#include <stdexcept>
#include <thread>

static int DigDeeper(volatile int* Depth)
{
    *Depth = *Depth + 1;
    return *Depth > 0 ? DigDeeper(Depth) + *Depth : 0;
}

TEST(CrashReport, OfAProgramThatDiedIsThereOnceAfterwards)
{
    AddReportLines([] { return QString("Output 1.2"); });
    const struct
    {
        void (*Die)();
        int Signal;
        const char* Expected;
    } Cases[] = {
        {[] { std::thread([] { throw std::runtime_error("Dam broke"); }).join(); }, SIGABRT, "Dam broke"},
        {[] { std::terminate(); }, SIGABRT, "libstdc++.so.6: std::terminate()+0x"},
        {[] {
             volatile int Depth = 0;
             DigDeeper(&Depth);
         },
         SIGSEGV, "Segmentation fault"},
    };
    for (const auto& Case : Cases) {
        EXPECT_EXIT(
            {
                WatchForCrashes();
                Case.Die();
            },
            testing::KilledBySignal(Case.Signal), "");
        const QString Report = TakeReportOfLastCrash();
        EXPECT_TRUE(Report.contains(Case.Expected) && Report.contains("Output 1.2")) << Report.toStdString();
        EXPECT_EQ(TakeReportOfLastCrash(), "");
    }
}
