#include "platform/Deletion.h"

#include "platform/HeldFiles.h"
#include "platform/HiddenFile.h"
#include "platform/RuntimeFolder.h"
#include "platform/windows/SystemFile.h"

#include <QDateTime>
#include <QDir>
#include <QRandomGenerator>

#include <sddl.h>

#include <algorithm>

namespace {

// While it exists, nothing can take the place of the folder or of one around it: names in it stay true.
class THeldFolder : public TSystemFile
{
public:
    explicit THeldFolder(const QString& Path)
        : TSystemFile(Path, FILE_LIST_DIRECTORY, FILE_SHARE_READ | FILE_SHARE_WRITE)
    {
    }
};

enum class TPuffers { Refused, Deleted };

bool DeleteContents(const QString& Folder, TPuffers Puffers)
{
    const QFileInfoList Entries =
        QDir(Folder).entryInfoList(QDir::AllEntries | QDir::Hidden | QDir::System | QDir::NoDotAndDotDot);
    return std::ranges::all_of(Entries, [&](const QFileInfo& Entry) {
        const QString Path = Entry.filePath();
        if (!Entry.isDir())
            return Puffers == TPuffers::Refused ? SafeDeleteFile(Path) : RemoveFile(Path);
        if (const THeldFolder Inner(Path);
            !Inner.IsOpen() || (!IsLink(Inner.Handle()) && !DeleteContents(Path, Puffers)))
            return false;
        return RemoveFile(Path);
    });
}

// Of a drive, a share, or what is mounted in a folder.
bool IsRoot(const QString& Folder)
{
    const std::wstring Name = SystemName(Folder + '/');
    std::wstring Root(Name.size() + 2, L'\0');
    return !GetVolumePathNameW(Name.c_str(), Root.data(), DWORD(Root.size())) ||
           std::wcslen(Root.c_str()) >= Name.size();
}

bool IsInUse(const QString& Folder)
{
    using namespace std::chrono_literals;
    const HANDLE Handle = OpenHandle(Folder, DELETE, SharesAll, FILE_FLAG_BACKUP_SEMANTICS, 0ms);
    CloseHandle(Handle);
    return Handle == INVALID_HANDLE_VALUE;
}

} // namespace

bool DeleteDirectoryContents(const QString& Folder)
{
    if (Folder.trimmed().isEmpty())
        return false;
    if (!QFileInfo::exists(Folder))
        return true;
    const THeldFolder Held(Folder);
    return Held.IsOpen() && QFileInfo(Folder).isDir() && !IsLink(Held.Handle()) && !IsRoot(Folder) &&
           DeleteContents(Folder, TPuffers::Refused);
}

bool DeleteDirectoryTree(const QString& Folder)
{
    return DeleteDirectoryContents(Folder) && RemoveFile(Folder);
}

TTemporaryFolder::TTemporaryFolder(const QString& Stem)
{
    constexpr quint32 Count = 2'176'782'336; // of names with six characters
    FPath = Stem + QString("%1").arg(QRandomGenerator::system()->bounded(Count), 6, 36, QChar('0'));
    // For the user, the system and administrators, and nobody who has rights on the folder around it (P).
    // Not for the owner: what is moved here may be a colleague's.
    // They are accounts of this computer, which a server may not know.
    SECURITY_ATTRIBUTES Rights = {sizeof Rights, nullptr, FALSE};
    if (!IsOnServer(FPath)) {
        SE_TOKEN_USER User = CurrentUser();
        wchar_t* Name = nullptr;
        ConvertSidToStringSidW(&User.Sid, &Name);
        const QString Text = QString("D:PAI(A;OICI;FA;;;%1)(A;OICI;FA;;;SY)(A;OICI;FA;;;BA)")
                                 .arg(QString::fromWCharArray(Name));
        ConvertStringSecurityDescriptorToSecurityDescriptorW(Text.toStdWString().c_str(), SDDL_REVISION_1,
                                                             &Rights.lpSecurityDescriptor, nullptr);
        LocalFree(Name);
    }
    if (CreateDirectoryW(SystemName(FPath).c_str(), &Rights))
        FHandle = reinterpret_cast<std::intptr_t>(THeldFolder(FPath).Release());
    else
        FError = qt_error_string();
    LocalFree(Rights.lpSecurityDescriptor);
    if (QFileInfo(FPath).fileName().startsWith('.'))
        HideFile(FPath);
}

TTemporaryFolder::~TTemporaryFolder()
{
    const bool IsEmpty = IsValid() && !FIsKept && DeleteContents(FPath, TPuffers::Deleted);
    CloseHandle(reinterpret_cast<HANDLE>(FHandle));
    if (IsEmpty)
        RemoveFile(FPath);
}

// No other one can get its name.
QString TTemporaryFolder::OpenPath() const
{
    return FPath;
}

void TTemporaryFolder::DeleteLeftovers(const QString& Stem)
{
    const QFileInfo Pattern(Stem);
    const QDateTime Yesterday = QDateTime::currentDateTime().addDays(-1);
    for (const QFileInfo& Entry :
         Pattern.dir().entryInfoList({Pattern.fileName() + "??????"}, QDir::Dirs | QDir::Hidden))
        if (const QString Path = Entry.filePath();
            Entry.lastModified() < Yesterday && IsOwnFolder(Path) && !IsInUse(Path)) {
            if (const THeldFolder Held(Path);
                !Held.IsOpen() || IsLink(Held.Handle()) || !DeleteContents(Path, TPuffers::Deleted))
                continue;
            RemoveFile(Path);
        }
}
