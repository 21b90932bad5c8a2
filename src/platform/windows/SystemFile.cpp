/*
 * Opens, compares, renames and deletes files through Windows handles, and waits while other
 * programs hold them. Paths go through SystemName first, so that long ones work. OpenHandle and
 * RepeatWhileHeld try again after each pause until the patience is used up, and from then on only
 * while the caller's KeepWaiting returns true. Renaming and deleting work on a handle that is
 * already open, and try the newer call before the older one.
 */
#include "platform/windows/SystemFile.h"

#include <QDir>

#include <cstring>
#include <vector>

namespace {

// These newer calls, which the headers offer only to programs that run on nothing older, let others read on
// what is replaced or deleted. Memory sticks and servers may not know them.
constexpr auto RenameInfoEx = FILE_INFO_BY_HANDLE_CLASS(22),
               DispositionInfoEx = FILE_INFO_BY_HANDLE_CLASS(21);

// Repeats a call as long as it fails because another program has the file open, or one that lies in it.
template <typename F> bool RepeatWhileHeld(F Call, const TKeepWaiting& KeepWaiting = {})
{
    // Waited adds up the pauses only, not the time spent in the calls. With 2000 ms of patience
    // and pauses of 50 ms, KeepWaiting is first asked after 40 pauses.
    for (auto Waited = Patience.zero();; Waited += PauseWhileHeld) {
        if (Call())
            return true;
        const DWORD Reason = GetLastError();
        const bool IsHeld = Reason == ERROR_ACCESS_DENIED || Reason == ERROR_SHARING_VIOLATION ||
                            Reason == ERROR_USER_MAPPED_FILE || Reason == ERROR_DIR_NOT_EMPTY;
        if (!IsHeld || (Waited >= Patience && !(KeepWaiting && KeepWaiting()))) {
            // KeepWaiting may run code that changes the last error, so the reason is put back for
            // the caller.
            SetLastError(Reason);
            return false;
        }
        Sleep(PauseWhileHeld.count());
    }
}

} // namespace

std::wstring SystemName(const QString& Path)
{
    // Behind the prefix "\\?\" Windows no longer resolves relative parts or forward slashes, so
    // the path must be absolute, clean and native before it is added.
    const QString Name = QDir::toNativeSeparators(QDir::cleanPath(QFileInfo(Path).absoluteFilePath()));
    if (Name.startsWith(R"(\\?\)") || Name.startsWith(R"(\\.\)"))
        return Name.toStdWString();
    // "C:\a" becomes "\\?\C:\a". Of "\\server\share" one backslash is dropped, which gives
    // "\\?\UNC\server\share".
    return (Name.startsWith(R"(\\)") ? R"(\\?\UNC)" + Name.sliced(1) : R"(\\?\)" + Name).toStdWString();
}

HANDLE OpenHandle(const QString& Path, DWORD Access, DWORD Shares, DWORD Flags,
                  std::chrono::milliseconds Patience, const TKeepWaiting& KeepWaiting)
{
    const std::wstring Name = SystemName(Path);
    for (auto Waited = Patience.zero();; Waited += PauseWhileHeld) {
        // Only a sharing violation is waited for. Other failures, such as a missing file, return
        // INVALID_HANDLE_VALUE at once.
        const HANDLE File = CreateFileW(Name.c_str(), Access, Shares, nullptr, OPEN_EXISTING, Flags, nullptr);
        if (File != INVALID_HANDLE_VALUE || GetLastError() != ERROR_SHARING_VIOLATION ||
            (Waited >= Patience && !(KeepWaiting && KeepWaiting())))
            return File;
        Sleep(PauseWhileHeld.count());
    }
}

bool FlushOpened(HANDLE File)
{
    return FlushFileBuffers(File) || GetLastError() == ERROR_INVALID_FUNCTION ||
           GetLastError() == ERROR_NOT_SUPPORTED;
}

bool IsLink(HANDLE File)
{
    // The attribute alone is not enough, because files that lead nowhere else can be reparse
    // points too, such as those of cloud storage. The tag tells whether the entry stands for
    // another name.
    FILE_ATTRIBUTE_TAG_INFO Info = {};
    return GetFileInformationByHandleEx(File, FileAttributeTagInfo, &Info, sizeof Info) &&
           (Info.FileAttributes & FILE_ATTRIBUTE_REPARSE_POINT) && IsReparseTagNameSurrogate(Info.ReparseTag);
}

bool IsSameFile(HANDLE A, HANDLE B)
{
    // A file index is unique only within its volume, so the serial numbers must match as well. If
    // either query fails, the files count as different.
    BY_HANDLE_FILE_INFORMATION InfoA = {}, InfoB = {};
    return GetFileInformationByHandle(A, &InfoA) && GetFileInformationByHandle(B, &InfoB) &&
           InfoA.dwVolumeSerialNumber == InfoB.dwVolumeSerialNumber &&
           InfoA.nFileIndexHigh == InfoB.nFileIndexHigh && InfoA.nFileIndexLow == InfoB.nFileIndexLow;
}

bool IsOnServer(const QString& Path)
{
    const std::wstring Name = SystemName(Path);
    // The root can be longer than the name by a closing backslash, and needs a terminating null.
    std::wstring Root(Name.size() + 2, L'\0');
    return GetVolumePathNameW(Name.c_str(), Root.data(), DWORD(Root.size())) &&
           GetDriveTypeW(Root.c_str()) == DRIVE_REMOTE;
}

SE_TOKEN_USER CurrentUser()
{
    SE_TOKEN_USER User = {};
    DWORD Size = 0;
    GetTokenInformation(GetCurrentProcessToken(), TokenUser, &User, sizeof User, &Size);
    return User;
}

void MakeWritable(const QString& FileName)
{
    const std::wstring Name = SystemName(FileName);
    // A file that doesn't exist has no attributes and is left alone, so callers need not check
    // first.
    if (const DWORD Attributes = GetFileAttributesW(Name.c_str());
        Attributes != INVALID_FILE_ATTRIBUTES && (Attributes & FILE_ATTRIBUTE_READONLY))
        SetFileAttributesW(Name.c_str(), Attributes & ~FILE_ATTRIBUTE_READONLY);
}

bool RenameOpened(HANDLE File, const QString& Name, bool IsReplacing, const TKeepWaiting& KeepWaiting)
{
    const std::wstring Target = SystemName(Name);
    const std::size_t Length = Target.size() * sizeof(wchar_t);
    // The structure already contains the first character of the name, so a null remains behind the
    // copied text. The zeroed buffer also leaves RootDirectory null, as a full path requires.
    std::vector<char> Buffer(sizeof(FILE_RENAME_INFO) + Length);
    auto* const Info = reinterpret_cast<FILE_RENAME_INFO*>(Buffer.data());
    Info->FileNameLength = DWORD(Length);
    std::memcpy(Info->FileName, Target.c_str(), Length);
    if (IsReplacing)
        MakeWritable(Name);
    return RepeatWhileHeld(
        [&] {
            Info->Flags =
                FILE_RENAME_FLAG_POSIX_SEMANTICS | (IsReplacing ? FILE_RENAME_FLAG_REPLACE_IF_EXISTS : 0);
            if (SetFileInformationByHandle(File, RenameInfoEx, Info, DWORD(Buffer.size())))
                return true;
            // Flags and ReplaceIfExists share the same memory. The flags of the newer call must be
            // cleared, or they would be read as part of the older call's input.
            Info->Flags = 0;
            Info->ReplaceIfExists = IsReplacing;
            return SetFileInformationByHandle(File, FileRenameInfo, Info, DWORD(Buffer.size())) != 0;
        },
        KeepWaiting);
}

bool DeleteOpened(HANDLE File)
{
    return RepeatWhileHeld([&] {
        FILE_DISPOSITION_INFO_EX Info = {FILE_DISPOSITION_FLAG_DELETE |
                                         FILE_DISPOSITION_FLAG_POSIX_SEMANTICS};
        // If both calls fail, the last error is that of the older one, and RepeatWhileHeld decides
        // by it whether to try again.
        if (SetFileInformationByHandle(File, DispositionInfoEx, &Info, sizeof Info))
            return true;
        FILE_DISPOSITION_INFO Older = {TRUE};
        return SetFileInformationByHandle(File, FileDispositionInfo, &Older, sizeof Older) != 0;
    });
}
