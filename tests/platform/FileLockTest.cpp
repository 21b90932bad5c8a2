#include "platform/FileLock.h"

#include <gtest/gtest.h>

namespace {

using TLock = TGlobalMultiReadExclusiveWriteLock;

TEST(FileLock, LetsManyReadersOrOneWriterIn)
{
    TLock A("FileLock test", 1, 2), B("FileLock test", 1, 2), Other("Another name", 1, 2);
    EXPECT_TRUE(A.AcquireRead());
    EXPECT_TRUE(B.AcquireRead());
    EXPECT_TRUE(Other.AcquireWrite());
    A.Release();
    EXPECT_FALSE(A.AcquireWrite());
    B.Release();
    EXPECT_TRUE(A.AcquireWrite());
    EXPECT_FALSE(B.AcquireRead());
    EXPECT_FALSE(B.AcquireWrite());
}

} // namespace
