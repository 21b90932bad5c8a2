#include "platform/CrashReport.h"

#include <gtest/gtest.h>

#include <stdexcept>
#include <thread>

TEST(CrashReport, OfAProgramThatDiedIsThereOnceAfterwards)
{
    AddReportLines([] { return QString("Output 1.2"); });
    const struct
    {
        void (*Die)();
        const char* Expected;
    } Cases[] = {
        {[] { std::thread([] { throw std::runtime_error("Dam broke"); }).join(); }, "Dam broke"},
        {[] { std::terminate(); }, ": std::terminate()+0x"},
    };
    for (const auto& Case : Cases) {
        EXPECT_DEATH(
            {
                WatchForCrashes();
                Case.Die();
            },
            "");
        const QString Report = TakeReportOfLastCrash();
        EXPECT_TRUE(Report.contains(Case.Expected) && Report.contains("Output 1.2")) << Report.toStdString();
        EXPECT_EQ(TakeReportOfLastCrash(), "");
    }
}
