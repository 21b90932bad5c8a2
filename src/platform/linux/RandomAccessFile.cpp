/*
 * Reads and writes a regular file at given positions, and notices when it has been changed from
 * elsewhere. The constructor opens the file and records its size and time of change. Read compares
 * these with the present ones before it takes any bytes, and Write records them anew after its own
 * change. Failures are thrown as EFileAccess.
 */
#include "platform/RandomAccessFile.h"

#include "platform/linux/WhileHeld.h"

#include <QFile>

#include <cerrno>
#include <cstring>
#include <fcntl.h>
#include <sys/stat.h>
#include <tuple>
#include <unistd.h>
#include <utility>

namespace {

[[noreturn]] void ThrowSystemError(const QString& What, const QString& FileName)
{
    // The reason comes from errno, so nothing that could change it may run between the failed call
    // and this one.
    throw EFileAccess(
        QString("File \"%2\" %1: %3.").arg(What, FileName, QString::fromLocal8Bit(std::strerror(errno))));
}

// Its size, and the time of its last change.
std::pair<qint64, qint64> StateOf(int Handle, const QString& FileName)
{
    struct stat Info = {};
    if (fstat(Handle, &Info) != 0)
        ThrowSystemError("cannot be read", FileName);
    // In nanoseconds: 2 s and 5 ns give 2,000,000,005, so that two changes within one second can
    // still differ.
    return {Info.st_size, Info.st_mtim.tv_sec * 1'000'000'000 + Info.st_mtim.tv_nsec};
}

} // namespace

TRandomAccessFile::TRandomAccessFile(const QString& FileName, TAccess Access) : FFileName(FileName)
{
    // With pauses of 50 ms, a file that stays busy is tried 41 times, at 0, 50 and so on up to
    // 2000 ms.
    const bool IsOpen = RepeatWhileHeld(std::chrono::seconds(2), [&] {
        // A pipe would otherwise wait for somebody to write to it.
        FHandle = open(QFile::encodeName(FileName).constData(),
                       (Access == aReadWrite ? O_RDWR : O_RDONLY) | O_CLOEXEC | O_NONBLOCK);
        return FHandle >= 0;
    });
    if (!IsOpen)
        ThrowSystemError("cannot be opened", FileName);
    if (struct stat Info = {}; fstat(FHandle, &Info) != 0 || !S_ISREG(Info.st_mode)) {
        close(FHandle);
        // Set after close, which may change errno, and needed because fstat succeeds for a folder
        // or device and leaves no reason.
        errno = EINVAL;
        ThrowSystemError("cannot be opened", FileName);
    }
    std::tie(FSize, FTime) = StateOf(FHandle, FileName);
}

TRandomAccessFile::~TRandomAccessFile()
{
    close(FHandle);
}

void TRandomAccessFile::Read(qint64 Position, std::span<std::byte> Target) const
{
    if (StateOf(FHandle, FFileName) != std::pair(FSize, FTime))
        throw EFileAccess(
            QString("File \"%1\" was changed by another program after it was opened.").arg(FFileName));
    while (!Target.empty()) {
        // The system hands out at most 2 GB at a time.
        const ssize_t Got = pread(FHandle, Target.data(), Target.size(), Position);
        if (Got < 0 && errno == EINTR)
            continue;
        if (Got < 0)
            ThrowSystemError("cannot be read", FFileName);
        if (Got == 0)
            throw EFileAccess(QString("File \"%1\" ends too early.").arg(FFileName));
        // A call may deliver less than was asked for: after 300 of 1000 bytes the next one asks
        // for 700, 300 further on.
        Position += Got;
        Target = Target.subspan(static_cast<std::size_t>(Got));
    }
}

void TRandomAccessFile::Write(qint64 Position, std::span<const std::byte> Source)
{
    while (!Source.empty()) {
        const ssize_t Written = pwrite(FHandle, Source.data(), Source.size(), Position);
        if (Written < 0 && errno == EINTR)
            continue;
        if (Written < 0)
            ThrowSystemError("cannot be written", FFileName);
        Position += Written;
        Source = Source.subspan(static_cast<std::size_t>(Written));
    }
    // Without this, the next Read would take our own change for that of another program.
    std::tie(FSize, FTime) = StateOf(FHandle, FFileName);
}
