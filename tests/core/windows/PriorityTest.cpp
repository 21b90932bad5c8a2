#include "platform/IdlePriority.h"

#include <gtest/gtest.h>

#include <windows.h>

// Programs that are started meanwhile inherit it, though not in Wine.
TEST(IdlePriority, HoldsUntilTheWorkIsDone)
{
    const auto OwnPriority = [] { return GetPriorityClass(GetCurrentProcess()); };
    const DWORD Before = OwnPriority();
    RunAtIdlePriority([&] { EXPECT_EQ(OwnPriority(), IDLE_PRIORITY_CLASS); });
    EXPECT_EQ(OwnPriority(), Before);
}
