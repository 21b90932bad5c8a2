/*
 * Reads and replaces a whole file under a write lock on its name. The constructor asks for the
 * lock and keeps it in FLock until destruction; if it is refused, FLock stays unset, which neither
 * Read nor Write looks at.
 */
#include "platform/ExclusiveFile.h"

#include "platform/FileLock.h"
#include "platform/SaveFile.h"

#include <QFile>

struct TExclusiveFile::TLock
{
    std::unique_ptr<TGlobalMultiReadExclusiveWriteLock> Lock;
};

TExclusiveFile::TExclusiveFile(const QString& FileName) : FFileName(FileName)
{
    if (auto Lock = MakeFileLock(FileName); Lock->AcquireWrite())
        FLock.reset(new TLock{std::move(Lock)});
}

TExclusiveFile::~TExclusiveFile() = default;

std::optional<QByteArray> TExclusiveFile::Read() const
{
    QFile File(FFileName);
    // Of a longer file only the first MaxSize bytes are returned.
    return File.open(QIODevice::ReadOnly) ? std::optional(File.read(MaxSize)) : std::nullopt;
}

QString TExclusiveFile::Write(const QByteArray& Contents)
{
    QSaveFile File(FFileName);
    // If opening or writing fails, nothing is committed and QSaveFile leaves the old file as it
    // was.
    const bool IsDone = File.open(QIODevice::WriteOnly) && WriteAll(File, Contents) && CommitFile(File);
    return IsDone ? QString() : File.errorString();
}
