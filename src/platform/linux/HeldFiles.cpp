#include "platform/HeldFiles.h"

#include "platform/linux/WhileHeld.h"

#include <QDir>
#include <QFileInfo>

#include <cerrno>
#include <filesystem>

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

bool OpenToRead(QFile& File, std::chrono::milliseconds Patience)
{
    return RepeatWhileHeld(Patience, [&] { return File.open(QIODevice::ReadOnly); });
}

bool RenameFile(const QString& From, const QString& To, TExisting Existing, const TKeepWaiting&)
{
    if (Existing == TExisting::Stays)
        return QDir().rename(From, To);
    std::error_code Error;
    std::filesystem::rename(QFileInfo(From).filesystemFilePath(), QFileInfo(To).filesystemFilePath(), Error);
    return !Error;
}

bool RemoveFile(const QString& FileName)
{
    return QFile::remove(FileName);
}

bool IsHeld(const QString&, std::chrono::milliseconds)
{
    return false;
}

bool IsLockHeld(const QString& FileName)
{
    const int Handle = open(QFile::encodeName(FileName).constData(), O_RDONLY | O_CLOEXEC | O_NONBLOCK);
    const bool IsHeld = Handle >= 0 && flock(Handle, LOCK_SH | LOCK_NB) != 0 && errno == EWOULDBLOCK;
    close(Handle);
    return IsHeld;
}

// Qt keeps or removes it.
bool KeepUnflushedLock(QLockFile&)
{
    return false;
}
