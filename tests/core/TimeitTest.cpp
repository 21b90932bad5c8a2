/*
 * Starts and stops a named timer around a sleep to check that times add up until a stop asks for a
 * reset. A sleep may last longer than asked, so only lower bounds are fixed.
 */
#include "core/program/Timeit.h"

#include <gtest/gtest.h>

#include <thread>

TEST(Timeit, AddsUpUntilReset)
{
    using namespace std::chrono_literals;
    using TClock = std::chrono::steady_clock;
    const auto Measure = [](bool Reset) {
        TimeitStart("Load");
        std::this_thread::sleep_for(20ms);
        return TimeitStop("Load", Reset, false);
    };
    EXPECT_GE(Measure(false), 20);
    EXPECT_GE(Measure(true), 40);
    const auto Start = TClock::now();
    const auto Time = Measure(true);
    // The upper limit is the time that really passed, which holds on a slow machine too.
    EXPECT_LE(Time, (TClock::now() - Start) / 1ms) << "the time before the reset counts no more";
    EXPECT_EQ(TimeitStop("load", true, false), 0) << "letter case tells timers apart";
}
