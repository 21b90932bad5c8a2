#include "platform/windows/SystemFile.h"

#include <QDir>

#include <cstring>
#include <vector>

namespace {

// These newer calls, which the headers offer only to programs that run on nothing older, let others read on
// what is replaced or deleted. Memory sticks and servers may not know them.
constexpr auto RenameInfoEx = FILE_INFO_BY_HANDLE_CLASS(22),
               DispositionInfoEx = FILE_INFO_BY_HANDLE_CLASS(21);
constexpr DWORD RenameReadOnly = 0x40;

} // namespace

std::wstring SystemName(const QString& Path)
{
    const QString Name = QDir::toNativeSeparators(QDir::cleanPath(QFileInfo(Path).absoluteFilePath()));
    if (Name.startsWith(R"(\\?\)") || Name.startsWith(R"(\\.\)"))
        return Name.toStdWString();
    return (Name.startsWith(R"(\\)") ? R"(\\?\UNC)" + Name.sliced(1) : R"(\\?\)" + Name).toStdWString();
}

TSystemFile::TSystemFile(const QString& Path, DWORD Access, DWORD Shares)
{
    const std::wstring Name = SystemName(Path);
    RepeatWhileHeld([&] {
        FHandle = CreateFileW(Name.c_str(), Access, Shares, nullptr, OPEN_EXISTING,
                              FILE_FLAG_BACKUP_SEMANTICS | FILE_FLAG_OPEN_REPARSE_POINT, nullptr);
        return IsOpen();
    });
}

TSystemFile::~TSystemFile()
{
    if (IsOpen())
        CloseHandle(FHandle);
}

bool IsLink(HANDLE File)
{
    FILE_ATTRIBUTE_TAG_INFO Info = {};
    return GetFileInformationByHandleEx(File, FileAttributeTagInfo, &Info, sizeof Info) &&
           (Info.FileAttributes & FILE_ATTRIBUTE_REPARSE_POINT) && IsReparseTagNameSurrogate(Info.ReparseTag);
}

bool IsSameFile(HANDLE A, HANDLE B)
{
    BY_HANDLE_FILE_INFORMATION InfoA = {}, InfoB = {};
    return GetFileInformationByHandle(A, &InfoA) && GetFileInformationByHandle(B, &InfoB) &&
           InfoA.dwVolumeSerialNumber == InfoB.dwVolumeSerialNumber &&
           InfoA.nFileIndexHigh == InfoB.nFileIndexHigh && InfoA.nFileIndexLow == InfoB.nFileIndexLow;
}

bool RenameOpened(HANDLE File, const QString& Name, bool IsReplacing)
{
    const std::wstring Target = SystemName(Name);
    const std::size_t Length = Target.size() * sizeof(wchar_t);
    std::vector<char> Buffer(sizeof(FILE_RENAME_INFO) + Length);
    auto* const Info = reinterpret_cast<FILE_RENAME_INFO*>(Buffer.data());
    Info->FileNameLength = DWORD(Length);
    std::memcpy(Info->FileName, Target.c_str(), Length);
    const auto Rename = [&](FILE_INFO_BY_HANDLE_CLASS Kind) {
        return SetFileInformationByHandle(File, Kind, Info, DWORD(Buffer.size())) != 0;
    };
    Info->Flags = FILE_RENAME_FLAG_POSIX_SEMANTICS | RenameReadOnly |
                  (IsReplacing ? FILE_RENAME_FLAG_REPLACE_IF_EXISTS : 0);
    if (Rename(RenameInfoEx))
        return true;
    Info->Flags = 0;
    Info->ReplaceIfExists = IsReplacing;
    return Rename(FileRenameInfo);
}

bool DeleteOpened(HANDLE File)
{
    FILE_DISPOSITION_INFO_EX Info = {FILE_DISPOSITION_FLAG_DELETE | FILE_DISPOSITION_FLAG_POSIX_SEMANTICS |
                                     FILE_DISPOSITION_FLAG_IGNORE_READONLY_ATTRIBUTE};
    if (SetFileInformationByHandle(File, DispositionInfoEx, &Info, sizeof Info))
        return true;
    FILE_DISPOSITION_INFO Older = {TRUE};
    return SetFileInformationByHandle(File, FileDispositionInfo, &Older, sizeof Older);
}
