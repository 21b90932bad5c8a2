#include "platform/FileLock.h"

#include <sys/wait.h>
#include <unistd.h>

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

TEST(FileLock, IsFreedWhenItsProcessDies)
{
    const pid_t Child = fork();
    if (Child == 0) {
        auto* Kept = new TLock("FileLock crash");
        _exit(Kept->AcquireWrite() ? 7 : 1);
    }
    int Status = 0;
    waitpid(Child, &Status, 0);
    ASSERT_EQ(WEXITSTATUS(Status), 7);
    EXPECT_TRUE(TLock("FileLock crash", 1, 0).AcquireWrite());
}

} // namespace
