/*
 * Checks that a colon, which Windows reads as a stream's beginning, is refused.
 */
#include "platform/FileNames.h"

#include <gtest/gtest.h>

TEST(FileNames, LeadIntoNoOtherFile)
{
    EXPECT_FALSE(ReasonAgainstFileName("Dam 12:30.avi").isEmpty());
    EXPECT_TRUE(ReasonAgainstFileName("Dam (12-30).avi").isEmpty());
}
