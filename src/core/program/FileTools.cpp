#include "core/program/FileTools.h"

#include "core/text/Translate.h"
#include "platform/ProjectFs.h"
#include "platform/SvkException.h"

#include <QDir>
#include <QFile>
#include <QTemporaryFile>

#include <algorithm>
#include <filesystem>

bool SafeDeleteFile(const QString& FileName)
{
    if (FileName.endsWith(".PUF", Qt::CaseInsensitive))
        throw ESvkException("Deleting puffer");
    return QFile::remove(FileName);
}

namespace {
// With its time, which says whether two files are the same. Never replaces a file.
bool CopyNew(const QString& Source, const QString& Destination)
{
    if (!QFile::copy(Source, Destination))
        return false;
    std::error_code Ignored; // some file systems keep no times
    const std::filesystem::path From = Source.toStdU16String(), To = Destination.toStdU16String();
    if (const auto Time = std::filesystem::last_write_time(From, Ignored); !Ignored)
        std::filesystem::last_write_time(To, Time, Ignored);
    return true;
}
} // namespace

bool CopyFileTo(const QString& Source, const QString& Destination, bool FailIfExists)
{
    if (FailIfExists || !QFileInfo::exists(Destination))
        return CopyNew(Source, Destination);
    if (QFileInfo(Source) == QFileInfo(Destination))
        return false;
    const QString Partial = Destination + ".partial";
    QFile::remove(Partial);
    std::error_code Error;
    if (CopyNew(Source, Partial))
        std::filesystem::rename(Partial.toStdU16String(), Destination.toStdU16String(), Error);
    else
        Error = std::make_error_code(std::errc::io_error);
    if (Error)
        QFile::remove(Partial);
    return !Error;
}

bool MoveFileTo(const QString& Source, const QString& Destination)
{
    std::error_code Error;
    std::filesystem::rename(Source.toStdU16String(), Destination.toStdU16String(), Error);
    return !Error || (CopyFileTo(Source, Destination, false) && QFile::remove(Source));
}

QString UnusedBackupName(const QString& FileName)
{
    QString Name = FileName + ".bak";
    for (int Number = 2; ProjectFs::Exists(Name); ++Number)
        Name = QString("%1.%2.bak").arg(FileName, QString::number(Number));
    return Name;
}

QString DamagedFileMessage(const QString& FileName)
{
    return TranslateFormat("Could not read %s", FileName) + '\n' +
           TranslateText("A copy of it will be kept when a new one is saved.");
}

bool DeleteDirectoryContents(const QString& Folder)
{
    const QDir Dir(Folder);
    // With a slash at its end a link is the folder that it leads to.
    const bool IsLink = QFileInfo(QDir::cleanPath(Folder)).isSymLink();
    if (Folder.trimmed().isEmpty() || QDir(Dir.canonicalPath()).isRoot() || IsLink)
        return false;
    if (!Dir.isReadable())
        return !Dir.exists();
    constexpr auto Everything = QDir::AllEntries | QDir::Hidden | QDir::System | QDir::NoDotAndDotDot;
    return std::ranges::all_of(Dir.entryInfoList(Everything), [](const QFileInfo& Entry) {
        return Entry.isDir() && !Entry.isSymLink() ? DeleteDirectoryTree(Entry.filePath())
                                                   : SafeDeleteFile(Entry.filePath());
    });
}

bool DeleteDirectoryTree(const QString& Folder)
{
    return DeleteDirectoryContents(Folder) && QDir().rmdir(Folder);
}

bool IsDirReadOnly(const QString& Folder)
{
    return !QTemporaryFile(QDir(Folder).filePath("IsReadOnly-XXXXXX")).open();
}
