#include "core/Timeit.h"

#include <gtest/gtest.h>

#include <thread>

TEST(Timeit, AddsUpUntilReset)
{
    using namespace std::chrono_literals;
    const auto Measure = [](bool Reset) {
        TimeitStart("Load");
        std::this_thread::sleep_for(20ms);
        return TimeitStop("Load", Reset, false);
    };
    EXPECT_GE(Measure(false), 20);
    const auto Both = Measure(true);
    EXPECT_GE(Both, 40);
    EXPECT_LT(Measure(true), Both);
    EXPECT_EQ(TimeitStop("load", true, false), 0) << "letter case tells timers apart";
}
