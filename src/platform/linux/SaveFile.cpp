#include "platform/SaveFile.h"

#include "platform/OpenedFile.h"

#include <QFileInfo>
#include <QTemporaryFile>

#include <cerrno>
#include <filesystem>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace {

// Repeats a call that a signal has interrupted.
template <typename F> int Ask(F Call)
{
    int Answer = 0;
    do
        Answer = Call();
    while (Answer != 0 && errno == EINTR);
    return Answer;
}

// Not every drive can be asked.
bool HasArrived(int Answer)
{
    return Answer == 0 || errno == EINVAL || errno == ENOTSUP;
}

} // namespace

bool HasReachedDisk(int Handle)
{
    return HasArrived(Ask([&] { return fsync(Handle); })) && CanClose(Handle);
}

// Some drives answer only when a file is closed. Closing a second handle gets the same answer.
bool CanClose(int Handle)
{
    return Ask([&] {
               const int Second = fcntl(Handle, F_DUPFD_CLOEXEC, 0);
               return Second < 0 ? -1 : close(Second);
           }) == 0;
}

bool FlushDrive(const QString& Folder)
{
    const int Handle = open(QFile::encodeName(Folder).constData(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    const bool IsDone = Handle >= 0 && HasArrived(Ask([&] { return syncfs(Handle); }));
    const int Reason = errno;
    close(Handle);
    errno = Reason;
    return IsDone;
}

bool RenameOpened(int, const QString&, TExisting)
{
    return true;
}

bool CopyFileTo(const QString& Source, const QString& Destination, bool FailIfExists)
{
    constexpr qint64 PieceSize = 1 << 20;
    const QFileInfo Target(Destination);
    const bool Exists = Target.exists();
    QFile From(Source);
    QTemporaryFile To(Target.path() + "/.copy-XXXXXX");
    if ((Exists && (FailIfExists || QFileInfo(Source) == Target)) ||
        !From.open(QIODevice::ReadOnly | QIODevice::Unbuffered) || !To.open())
        return false;
    struct stat Info = {}; // from before: a change in between shows by its time
    if (fstat(From.handle(), &Info) != 0)
        return false;
    QByteArray Piece(PieceSize, Qt::Uninitialized);
    qint64 Size = 0;
    while ((Size = From.read(Piece.data(), PieceSize)) > 0)
        if (!WriteAll(To, QByteArrayView(Piece).first(Size)))
            return false;
    if (Size < 0 || !FlushToDisk(To))
        return false;
    // Not every drive keeps them.
    std::ignore = fchmod(To.handle(), Info.st_mode & 0777);
    const timespec Times[] = {Info.st_atim, Info.st_mtim};
    std::ignore = futimens(To.handle(), Times);

    // Without another file's name it gets that only while nobody else has taken it.
    std::error_code Error;
    if (Exists)
        std::filesystem::rename(QFileInfo(To.fileName()).filesystemFilePath(), Target.filesystemFilePath(),
                                Error);
    const bool IsDone = Exists ? !Error : To.rename(Destination);
    To.setAutoRemove(!IsDone);
    return IsDone;
}

bool CanWriteIn(const QString& Folder)
{
    return QFileInfo(Folder).isWritable();
}

void ShareWithWritersOfFolder(const QString& FileName)
{
    struct stat Folder = {}, File = {};
    // Meanwhile another user may have put a link in the file's place, to one that only this user may read.
    const int Handle =
        open(QFile::encodeName(FileName).constData(), O_RDONLY | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC);
    if (Handle < 0)
        return;
    if (stat(QFile::encodeName(QFileInfo(FileName).path()).constData(), &Folder) == 0 &&
        fstat(Handle, &File) == 0 && S_ISREG(File.st_mode) && File.st_nlink == 1) {
        mode_t Shared = File.st_mode & 0777;
        if (Folder.st_mode & S_IWGRP)
            Shared |= S_IRGRP | S_IWGRP;
        if (Folder.st_mode & S_IWOTH)
            Shared |= S_IROTH | S_IWOTH;
        std::ignore = fchmod(Handle, Shared); // not every drive has them
    }
    close(Handle);
}
