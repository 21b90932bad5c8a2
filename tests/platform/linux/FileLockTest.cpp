/*
 * Checks that a write lock ends with the process that held it, and that the folder for lock files
 * is closed to other users wherever it lies. The second test changes environment variables step by
 * step and asks RuntimeFolder again after each change, so its steps build on one another.
 */
#include "platform/FileLock.h"
#include "platform/RuntimeFolder.h"

#include <QFileInfo>
#include <QTemporaryDir>

#include <gtest/gtest.h>

#include <sys/wait.h>
#include <unistd.h>

// Here locks are files, in a folder that the system gives or doesn't. Windows has mutexes for them, which end
// with their programs.
namespace {

using TLock = TGlobalMultiReadExclusiveWriteLock;

TEST(FileLock, IsFreedWhenItsProcessDies)
{
    const pid_t Child = fork();
    if (Child == 0) {
        // Never deleted, and _exit runs no destructors, so only the end of the process can free
        // the lock.
        auto* Kept = new TLock("FileLock crash");
        // 7 can't be mixed up with an ordinary failure of the child.
        _exit(Kept->AcquireWrite() ? 7 : 1);
    }
    int Status = 0;
    waitpid(Child, &Status, 0);
    ASSERT_EQ(WEXITSTATUS(Status), 7);
    EXPECT_TRUE(TLock("FileLock crash", 1, 0).AcquireWrite());
}

TEST(RuntimeFolder, IsNeverOpenToOthers)
{
    const QByteArray OfSystem = qgetenv("XDG_RUNTIME_DIR"), Temporary = qgetenv("TMPDIR"),
                     Cache = qgetenv("XDG_CACHE_HOME");
    // The mask covers the digits for group and others, such as the 55 in 0x7755.
    const auto IsPrivate = [] { return (int(QFileInfo(RuntimeFolder()).permissions()) & 0xFF) == 0; };
    const QTemporaryDir Folder, Open;
    ASSERT_TRUE(QFile::setPermissions(Open.path(), QFile::Permissions(0x7755)));
    qputenv("TMPDIR", Folder.path().toLocal8Bit());
    // No folder, one that others can read, and one that doesn't exist must all lead to the
    // temporary folder.
    for (const QString& Offered : {QString(), Open.path(), QString("/nowhere/at/all")}) {
        qputenv("XDG_RUNTIME_DIR", Offered.toLocal8Bit());
        EXPECT_TRUE(RuntimeFolder().startsWith(Folder.path() + "/sorvik-")) << Offered.toStdString();
        EXPECT_TRUE(IsPrivate());
        // Locks go along when the folder of a login has gone.
        EXPECT_TRUE(TLock("FileLock moves").AcquireWrite());
        EXPECT_TRUE(QFileInfo::exists(RuntimeFolder() + "/sorvik-locks"));
    }
    // Nobody can make folders in /proc, so the cache is next.
    qputenv("TMPDIR", "/proc");
    qputenv("XDG_CACHE_HOME", Folder.path().toLocal8Bit());
    EXPECT_EQ(RuntimeFolder(), Folder.path() + "/Sorvik");
    EXPECT_TRUE(IsPrivate());
    // With no place left for a file, the lock must still be granted.
    qputenv("XDG_CACHE_HOME", "/proc/nothing");
    EXPECT_TRUE(TLock("FileLock nowhere").AcquireWrite());
    qputenv("XDG_RUNTIME_DIR", OfSystem);
    EXPECT_EQ(RuntimeFolder().toLocal8Bit(), OfSystem);
    Temporary.isNull() ? qunsetenv("TMPDIR") : qputenv("TMPDIR", Temporary);
    Cache.isNull() ? qunsetenv("XDG_CACHE_HOME") : qputenv("XDG_CACHE_HOME", Cache);
}

} // namespace
