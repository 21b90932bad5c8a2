#include "platform/HeldFiles.h"

#include "platform/windows/SystemFile.h"

#include <QFileInfo>

#include <aclapi.h>
#include <fcntl.h>
#include <io.h>

namespace {

// A file keeps the rights that it had from its former folder, such as the user's private one for temporary
// files, and his colleagues could not open it. Rights of its own stay.
void InheritRights(const std::wstring& Name)
{
    PACL Rights = nullptr;
    PSECURITY_DESCRIPTOR Descriptor = nullptr;
    if (GetNamedSecurityInfoW(Name.c_str(), SE_FILE_OBJECT, DACL_SECURITY_INFORMATION, nullptr, nullptr,
                              &Rights, nullptr, &Descriptor) != ERROR_SUCCESS)
        return;
    SECURITY_DESCRIPTOR_CONTROL Control = 0;
    DWORD Revision = 0;
    if (GetSecurityDescriptorControl(Descriptor, &Control, &Revision) && !(Control & SE_DACL_PROTECTED))
        SetNamedSecurityInfoW(const_cast<wchar_t*>(Name.c_str()), SE_FILE_OBJECT, DACL_SECURITY_INFORMATION,
                              nullptr, nullptr, Rights, nullptr);
    LocalFree(Descriptor);
}

} // namespace

bool OpenToRead(QFile& File, std::chrono::milliseconds Patience)
{
    const HANDLE Opened = OpenHandle(File.fileName(), GENERIC_READ, SharesAll, 0, Patience);
    if (Opened == INVALID_HANDLE_VALUE)
        return File.open(QIODevice::ReadOnly); // knows the reason
    const int Handle = _open_osfhandle(reinterpret_cast<std::intptr_t>(Opened), _O_RDONLY | _O_BINARY);
    return File.open(Handle, QIODevice::ReadOnly, QFile::AutoCloseHandle);
}

bool RenameFile(const QString& From, const QString& To, TExisting Existing, const TKeepWaiting& KeepWaiting)
{
    const TSystemFile File(From, DELETE, SharesAll, KeepWaiting);
    if (!File.IsOpen() || !RenameOpened(File.Handle(), To, Existing == TExisting::IsReplaced, KeepWaiting))
        return false;
    if (QFileInfo(From).absolutePath() != QFileInfo(To).absolutePath())
        InheritRights(SystemName(To));
    return true;
}

bool RemoveFile(const QString& FileName)
{
    MakeWritable(FileName);
    const TSystemFile File(FileName, DELETE);
    return File.IsOpen() && DeleteOpened(File.Handle());
}

// Servers refuse to replace what anybody has open, however he shares it.
bool IsHeld(const QString& FileName, std::chrono::milliseconds Patience)
{
    const HANDLE Opened = OpenHandle(FileName, DELETE, 0, 0, Patience);
    if (Opened == INVALID_HANDLE_VALUE)
        return GetLastError() == ERROR_SHARING_VIOLATION;
    CloseHandle(Opened);
    return false;
}
