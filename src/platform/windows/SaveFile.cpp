#include "platform/SaveFile.h"

#include "platform/HeldFiles.h"
#include "platform/Links.h"
#include "platform/OpenedFile.h"
#include "platform/windows/SystemFile.h"

#include <QFileInfo>
#include <QRandomGenerator>

#include <io.h>

namespace {

HANDLE HandleOf(int File)
{
    return reinterpret_cast<HANDLE>(_get_osfhandle(File));
}

} // namespace

bool HasReachedDisk(int Handle)
{
    return FlushOpened(HandleOf(Handle));
}

// A network drive says so only when it is flushed.
bool CanClose(int Handle)
{
    return HasReachedDisk(Handle);
}

bool FlushDrive(const QString&)
{
    return true; // each file was
}

bool RenameOpened(int Handle, const QString& FileName, TExisting Existing)
{
    return RenameOpened(HandleOf(Handle), BehindLinks(FileName), Existing == TExisting::IsReplaced);
}

bool CopyFileTo(const QString& Source, const QString& Destination, bool FailIfExists)
{
    const QFileInfo Target(Destination);
    if (Target.exists() && (FailIfExists || QFileInfo(Source) == Target))
        return false;
    const QString Copy =
        Target.path() + "/.copy-" + QString::number(QRandomGenerator::system()->generate(), 36);
    const std::wstring Name = SystemName(Copy);
    const auto GiveName = [&] {
        const DWORD Attributes = GetFileAttributesW(Name.c_str());
        SetFileAttributesW(Name.c_str(), FILE_ATTRIBUTE_HIDDEN); // and writable
        const TSystemFile File(Copy, GENERIC_WRITE | DELETE);
        return File.IsOpen() && FlushOpened(File.Handle()) && SetFileAttributesW(Name.c_str(), Attributes) &&
               RenameOpened(File.Handle(), Destination, !FailIfExists);
    };
    const TSystemFile Held(Source, GENERIC_READ); // waits until it can be read
    if (CopyFileExW(SystemName(Source).c_str(), Name.c_str(), nullptr, nullptr, nullptr,
                    COPY_FILE_FAIL_IF_EXISTS) &&
        GiveName())
        return true;
    RemoveFile(Copy);
    return false;
}

// Only the server knows who may write on a share.
bool CanWriteIn(const QString& Folder)
{
    return TSystemFile::FollowingLinks(Folder, FILE_ADD_FILE).IsOpen();
}

// It has the rights that the folder gives.
void ShareWithWritersOfFolder(const QString&) {}
