#pragma once

#include <QSaveFile>

struct TFileVersion;

// Every file of the user is written through these functions. Disks refuse what Qt does not notice:
// - When one fills up, Qt writes what fits and has no reason for the rest ("Unknown error"). Only the next
//   attempt gets one from the system.
// - A network drive accepts everything, and says only when it is flushed or closed that its quota is used up.

// Use this instead of write, which then may not even set an error, so that the file could be committed.
[[nodiscard]] bool WriteAll(QFileDevice& File, QByteArrayView Bytes);

// Whether everything that was written has arrived. If not, the file has the reason. Call this before a file
// is closed, unless CommitFile does it.
[[nodiscard]] bool FlushToDisk(QFileDevice& File);
// The same for many files, which wait for the disk only once: ask HasTaken about each before it is closed,
// and FlushDrive about the folder that has them all.
[[nodiscard]] bool HasTaken(QFileDevice& File);
[[nodiscard]] bool FlushDrive(const QString& Folder);

// Use this instead of QSaveFile::commit, which replaces the target also by a file that has not arrived, and
// reports success.
[[nodiscard]] bool CommitFile(QSaveFile& File);
// For what took long to make: if another program keeps the target open, the new file gets a free name beside
// it. Returns its name, or an empty one if it could not be saved.
[[nodiscard]] QString CommitUnderAnyName(QSaveFile& File);

// Replaces only the file that was there before: another program or computer may have written it while this
// one took its time to arrive. Where none was, a new one stays even unseen: for some seconds, Windows does
// not see what others have put on a share.
enum class TCommitted { Yes, No, WasReplaced };
[[nodiscard]] TCommitted CommitInPlaceOf(const TFileVersion& Former, QSaveFile& File);

// For Qt's writers of PDF files and images. A short write would make them leave out the rest without an
// error.
class TSaveFile : public QSaveFile
{
public:
    using QSaveFile::QSaveFile;

protected:
    qint64 writeData(const char* Data, qint64 Size) override;
};

// Copies a file with its time and permissions, and returns whether it succeeded. The copy gets its name when
// it is complete, and replaces an existing file only if that is allowed.
[[nodiscard]] bool CopyFileTo(const QString& Source, const QString& Destination, bool FailIfExists);
// Moves a file, also to another disk. Replaces an existing one.
[[nodiscard]] bool MoveFileTo(const QString& Source, const QString& Destination);

// Whether this user can create files in a folder. Qt says so of each folder of Windows.
[[nodiscard]] bool CanWriteIn(const QString& Folder);

// Lets everybody who can write in the file's folder write the file, too. By default the first user would lock
// out his colleagues.
void ShareWithWritersOfFolder(const QString& FileName);
