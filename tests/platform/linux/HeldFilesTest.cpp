#include "platform/HeldFiles.h"
#include "platform/Links.h"
#include "platform/RandomAccessFile.h"
#include "support/ProjectFolder.h"

#include <gtest/gtest.h>

#include <atomic>
#include <cerrno>
#include <cstdarg>
#include <string>

#include <fcntl.h>
#include <sys/syscall.h>
#include <unistd.h>

namespace {

std::string HeldFile;
std::atomic<int> Refusals; // to come

} // namespace

// These take the place of the system's functions, also in Qt.
extern "C" int open(const char* Path, int Flags, ...)
{
    if (Refusals > 0 && HeldFile == Path) {
        --Refusals;
        errno = EBUSY;
        return -1;
    }
    va_list Mode;
    va_start(Mode, Flags);
    const int Handle = int(syscall(SYS_openat, AT_FDCWD, Path, Flags, va_arg(Mode, mode_t)));
    va_end(Mode);
    return Handle;
}
extern "C" int open64(const char* Path, int Flags, ...) __attribute__((alias("open")));

TEST(HeldFile, IsReadWhenAProgramOnWindowsHasWrittenIt)
{
    const TProjectFolder Folder({"step"});
    HeldFile = Folder("step").toStdString();
    Refusals = 2;
    EXPECT_EQ(TRandomAccessFile(Folder("step")).Size(), 1);
    Refusals = 2;
    QFile File(Folder("step"));
    ASSERT_TRUE(OpenToRead(File));
    EXPECT_EQ(File.readAll(), "x");
    Refusals = 2;
    QFile List(Folder("step"));
    ASSERT_TRUE(OpenUnlessLinked(List));
    EXPECT_EQ(List.readAll(), "x");
}
