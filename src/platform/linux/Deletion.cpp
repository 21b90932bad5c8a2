/*
 * Deletes the contents of folders, and makes, locks and clears away temporary ones. The work goes
 * through handles of open folders, so renaming a folder midway does not lead the deletion
 * elsewhere; only the emptied top folder is removed by its path. A temporary folder is locked from
 * its creation until its handle closes. DeleteLeftovers relies on that lock to tell abandoned
 * folders from those of running programs.
 */
#include "platform/Deletion.h"

#include <QDir>
#include <QFile>

#include <cerrno>
#include <ctime>

#include <dirent.h>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

namespace {

// A folder that stays the same one, whatever happens to its name.
class TOpenFolder
{
public:
    // Below another open folder. Does not open links.
    TOpenFolder(int Parent, const QByteArray& Name)
        : FHandle(openat(Parent, Name.constData(), O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC))
    {
    }
    // Cleaning drops a slash at the end, with which a link would be followed in spite of
    // O_NOFOLLOW.
    explicit TOpenFolder(const QString& Path)
        : TOpenFolder(AT_FDCWD, QFile::encodeName(QDir::cleanPath(Path)))
    {
    }
    ~TOpenFolder()
    {
        if (FHandle >= 0)
            close(FHandle);
    }
    Q_DISABLE_COPY_MOVE(TOpenFolder)

    int Handle() const { return FHandle; }
    bool IsOpen() const { return FHandle >= 0; }
    int Release() { return std::exchange(FHandle, -1); }

private:
    int FHandle;
};

// Read to the end, because some drives pass over names while others are deleted.
std::vector<QByteArray> NamesIn(int Folder)
{
    std::vector<QByteArray> Names;
    // The folder is opened anew, because closedir also closes the handle it was given, and Folder
    // must stay open. If that fails, there are no names.
    const std::unique_ptr<DIR, int (*)(DIR*)> Entries(
        fdopendir(openat(Folder, ".", O_RDONLY | O_DIRECTORY | O_CLOEXEC)), closedir);
    while (const dirent* Entry = Entries ? readdir(Entries.get()) : nullptr)
        if (const QByteArray Name = Entry->d_name; Name != "." && Name != "..")
            Names.push_back(Name);
    return Names;
}

enum class TPuffers { Refused, Deleted };

bool DeleteContents(int Folder, TPuffers Puffers)
{
    return std::ranges::all_of(NamesIn(Folder), [&](const QByteArray& Name) {
        // Files and links fail to open here, so a link to a folder is itself removed below and its
        // target keeps its contents.
        if (const TOpenFolder Inner(Folder, Name); Inner.IsOpen()) {
            if (!DeleteContents(Inner.Handle(), Puffers))
                return false;
        } else if (Puffers == TPuffers::Refused) {
            RefusePuffer(QFile::decodeName(Name));
        }
        // The first call fails for a folder, the second removes it if it is empty. The first name
        // that stays ends the whole deletion.
        return unlinkat(Folder, Name.constData(), 0) == 0 ||
               unlinkat(Folder, Name.constData(), AT_REMOVEDIR) == 0;
    });
}

bool IsSame(const struct stat& A, const struct stat& B)
{
    return A.st_dev == B.st_dev && A.st_ino == B.st_ino;
}

bool IsRoot(int Folder)
{
    struct stat Own = {}, Parent = {};
    // Only at the root does ".." lead back to the same folder. If either query fails, the folder
    // counts as the root, so that nothing in it is deleted.
    return fstat(Folder, &Own) != 0 || fstatat(Folder, "..", &Parent, 0) != 0 || IsSame(Own, Parent);
}

// Nobody else could have made it, or put anything into it.
bool IsPrivateAndOld(int Folder)
{
    constexpr std::time_t Day = 24 * 60 * 60;
    struct stat Info = {};
    // The mask 077 holds the rights of group and others: mode 0700 passes, 0750 leaves 050 and
    // fails.
    return fstat(Folder, &Info) == 0 && Info.st_uid == geteuid() && (Info.st_mode & 077) == 0 &&
           Info.st_mtime < std::time(nullptr) - Day;
}

// The lock ends with the program. Not every drive has locks.
bool IsInUse(int Folder)
{
    // Asking also takes the lock if it is free, and keeps it until the handle closes. Errors other
    // than a lock held elsewhere count as not in use.
    return flock(Folder, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK;
}

} // namespace

bool DeleteDirectoryContents(const QString& Folder)
{
    // An empty name would fail to open with ENOENT and so pass for a folder that is already gone.
    if (Folder.trimmed().isEmpty())
        return false;
    const TOpenFolder Open(Folder);
    if (!Open.IsOpen())
        return errno == ENOENT;
    return !IsRoot(Open.Handle()) && DeleteContents(Open.Handle(), TPuffers::Refused);
}

bool DeleteDirectoryTree(const QString& Folder)
{
    return DeleteDirectoryContents(Folder) &&
           rmdir(QFile::encodeName(QDir::cleanPath(Folder)).constData()) == 0;
}

TTemporaryFolder::TTemporaryFolder(const QString& Stem)
{
    QByteArray Name = QFile::encodeName(Stem + "XXXXXX");
    // This replaces the six X in Name itself and creates the folder with mode 0700, which
    // IsPrivateAndOld asks for later.
    if (mkdtemp(Name.data())) {
        FPath = QFile::decodeName(Name);
        FHandle = TOpenFolder(FPath).Release();
    }
    if (FHandle < 0)
        FError = qt_error_string(errno);
    else
        std::ignore = IsInUse(FHandle); // from now on it is
}

TTemporaryFolder::~TTemporaryFolder()
{
    if (FHandle < 0)
        return;
    // The lock is still held here, so no DeleteLeftovers of another program works on the same
    // folder meanwhile.
    if (!FIsKept && DeleteContents(FHandle, TPuffers::Deleted))
        rmdir(QFile::encodeName(FPath).constData());
    close(FHandle);
}

QString TTemporaryFolder::OpenPath() const
{
    // This path leads to the open folder even after a rename. Without /proc the name has to do.
    const QString Path = QString("/proc/self/fd/%1").arg(FHandle);
    return QFile::exists(Path) ? Path : FPath;
}

void TTemporaryFolder::DeleteLeftovers(const QString& Stem)
{
    const QFileInfo Pattern(Stem);
    for (const QFileInfo& Entry :
         Pattern.dir().entryInfoList({Pattern.fileName() + "??????"}, QDir::Dirs | QDir::Hidden)) {
        const TOpenFolder Folder(Entry.filePath());
        // The lock is tried last, because trying takes it. It then lasts until Folder closes,
        // after the removal.
        if (Folder.IsOpen() && IsPrivateAndOld(Folder.Handle()) && !IsInUse(Folder.Handle()) &&
            DeleteContents(Folder.Handle(), TPuffers::Deleted))
            rmdir(QFile::encodeName(Entry.filePath()).constData());
    }
}
