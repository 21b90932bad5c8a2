/*
 * Writes zip archives with libarchive, from entries held in memory or from the files of a folder,
 * so that a test can choose names, links and times freely. EntriesOf turns a folder into the same
 * entries that WriteZip takes.
 */
#pragma once

#include <QDirIterator>
#include <QFile>

#include <archive.h>
#include <archive_entry.h>
#undef DeleteFile // a macro that comes along on Windows

#include <ctime>
#include <vector>

struct TZipEntry
{
    QByteArray Name;
    QByteArray Contents = "x";
    bool IsLink = false; // to Contents
};

inline void WriteZip(const QString& FileName, const std::vector<TZipEntry>& Entries, std::time_t Modified = 0)
{
    archive* Zip = archive_write_new();
    archive_write_set_format_zip(Zip);
    QFile File(FileName);
    File.open(QIODevice::WriteOnly);
    archive_write_open_fd(Zip, File.handle());
    for (const auto& [Name, Contents, IsLink] : Entries) {
        archive_entry* Entry = archive_entry_new();
        archive_entry_set_pathname(Entry, Name.constData());
        archive_entry_set_mode(Entry, (IsLink ? AE_IFLNK : AE_IFREG) | 0644);
        archive_entry_set_mtime(Entry, Modified, 0);
        // A link has its target in the header and gets no data; a file has to state its size
        // before the header is written.
        IsLink ? archive_entry_set_symlink(Entry, Contents.constData())
               : archive_entry_set_size(Entry, Contents.size());
        archive_write_header(Zip, Entry);
        if (!IsLink)
            archive_write_data(Zip, Contents.constData(), Contents.size());
        archive_entry_free(Entry);
    }
    // This also closes the archive and writes its closing directory, so File must still be open
    // here.
    archive_write_free(Zip);
}

inline std::vector<TZipEntry> EntriesOf(const QString& Folder)
{
    std::vector<TZipEntry> Entries;
    // Hidden files and empty folders are not listed, and files that cannot be opened are left out.
    for (QDirIterator Files(Folder, QDir::Files, QDirIterator::Subdirectories); Files.hasNext();)
        if (QFile File(Files.next()); File.open(QIODevice::ReadOnly))
            Entries.push_back({QDir(Folder).relativeFilePath(File.fileName()).toUtf8(), File.readAll()});
    return Entries;
}

inline void ZipFolder(const QString& Folder, const QString& FileName)
{
    // The folder is read before the archive is created, so a new archive may lie in that same
    // folder without containing itself.
    WriteZip(FileName, EntriesOf(Folder));
}
