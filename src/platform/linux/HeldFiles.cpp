/*
 * Opens, renames and removes files. Only opening is repeated for a while; the rest is tried once,
 * since Linux lets open files be renamed and removed.
 */
#include "platform/HeldFiles.h"

#include "platform/linux/WhileHeld.h"

#include <QDir>
#include <QFileInfo>

#include <filesystem>

bool OpenToRead(QFile& File, std::chrono::milliseconds Patience)
{
    return RepeatWhileHeld(Patience, [&] { return File.open(QIODevice::ReadOnly); });
}

bool RenameFile(const QString& From, const QString& To, TExisting Existing, const TKeepWaiting&)
{
    // QDir refuses to rename onto an existing file, while the call below replaces it in one step.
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
