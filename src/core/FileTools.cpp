/*
 * Deletes and copies files, with false for an ordinary failure.
 */
#include "core/FileTools.h"

#include "platform/SvkException.h"

#include <QFile>
#include <QFileInfo>

#include <filesystem>

bool SafeDeleteFile(const QString& FileName)
{
    if (FileName.endsWith(".PUF", Qt::CaseInsensitive))
        throw ESvkException("Deleting puffer");
    return QFile::remove(FileName);
}

bool CopyFileTo(const QString& Source, const QString& Destination, bool FailIfExists)
{
    if (FailIfExists || !QFileInfo::exists(Destination))
        return QFile::copy(Source, Destination); // which never replaces a file
    // A file can't replace itself.
    if (QFileInfo(Source) == QFileInfo(Destination))
        return false;
    const QString Partial = Destination + ".partial";
    // A leftover from an interrupted copy would make QFile::copy fail.
    QFile::remove(Partial);
    std::error_code Error;
    // The destination stays untouched until the rename, which replaces it in one step within the
    // same folder.
    if (QFile::copy(Source, Partial))
        std::filesystem::rename(Partial.toStdU16String(), Destination.toStdU16String(), Error);
    else
        Error = std::make_error_code(std::errc::io_error);
    if (Error)
        QFile::remove(Partial);
    return !Error;
}
