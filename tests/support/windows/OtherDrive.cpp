/*
 * Makes a folder on the local disk behave like one on another drive, which may lack flushing, run
 * out of quota, refuse to rename a folder or have a file in use. The replaced system functions
 * look up the present object in Drive at each call and fall back to the real ones without it.
 * Drive and InUse hold the state of one object, so two must not exist at the same time.
 */
#include "support/OtherDrive.h"

#include "support/windows/SystemFunction.h"

#include <atomic>

// Locks, sizes and times are those of this computer's disk: there is little that a program could get wrong.

namespace {

const auto RealFlush = SystemFunction<decltype(FlushFileBuffers)>("FlushFileBuffers");
const auto RealChange = SystemFunction<decltype(SetFileInformationByHandle)>("SetFileInformationByHandle");
std::atomic<const TOtherDrive*> Drive;
HANDLE InUse = INVALID_HANDLE_VALUE;

HANDLE Open(const QString& Path, DWORD Access)
{
    // Others may still read the file while this handle is open, but not write or delete it. The
    // backup flag is what lets CreateFileW open a folder.
    return CreateFileW(QDir::toNativeSeparators(Path).toStdWString().c_str(), Access, FILE_SHARE_READ,
                       nullptr, OPEN_EXISTING, FILE_FLAG_BACKUP_SEMANTICS, nullptr);
}

// A closed file says nothing on Windows, so a quota is always noticed here.
BOOL WINAPI FlushToDrive(HANDLE File)
{
    const TOtherDrive* const Present = Drive;
    if (!Present || !Present->Has(PathOf(File).toUtf8()))
        return RealFlush(File);
    if (Present->Habits.WhenFlushed)
        Present->Habits.WhenFlushed();
    if (!Present->Habits.HasFlush) {
        SetLastError(ERROR_INVALID_FUNCTION);
        return FALSE;
    }
    if (Present->Habits.Quota == TDriveHabits::TQuota::Free)
        return RealFlush(File);
    // What was written before is lost, too: the file is cut to length 0. The error is set last, as
    // the calls before it may change it.
    SetFilePointer(File, 0, nullptr, FILE_BEGIN);
    SetEndOfFile(File);
    SetLastError(ERROR_DISK_QUOTA_EXCEEDED);
    return FALSE;
}

// Wine renames such folders.
BOOL WINAPI ChangeOnDrive(HANDLE File, FILE_INFO_BY_HANDLE_CLASS Kind, void* Info, DWORD Size)
{
    const TOtherDrive* const Present = Drive;
    const QString Scanned = Present ? Present->Habits.ScannedFolder : QString();
    const bool IsRename = Kind == FileRenameInfo || Kind == FILE_INFO_BY_HANDLE_CLASS(22);
    // The slash makes the whole name count: with "out", renaming "x/out" is denied, but renaming
    // "x/about" is not.
    if (Scanned.isEmpty() || !IsRename || !PathOf(File).endsWith('/' + Scanned))
        return RealChange(File, Kind, Info, Size);
    SetLastError(ERROR_ACCESS_DENIED);
    return FALSE;
}

QByteArray PathOfFolder(const QString& Folder)
{
    // Asking the system by handle gives the folder the same spelling as the paths of open files
    // that it is compared with.
    const HANDLE Opened = Open(Folder, FILE_READ_ATTRIBUTES);
    const QString Path = PathOf(Opened);
    CloseHandle(Opened);
    return Path.toUtf8() + '/';
}

} // namespace

const QString TOtherDrive::QuotaIsUsedUp = qt_error_string(ERROR_DISK_QUOTA_EXCEEDED);

TOtherDrive::TOtherDrive(const QString& Folder, const TDriveHabits& Habits)
    : Habits(Habits), FFolder(PathOfFolder(Folder))
{
    static const bool IsPrepared = ReplaceSystemFunction(RealFlush, &FlushToDrive);
    if (!Habits.ScannedFolder.isEmpty()) // other tests have a replacement of their own
        ReplaceSystemFunction(RealChange, &ChangeOnDrive);
    if (!Habits.FileInUse.isEmpty())
        InUse = Open(Habits.FileInUse, GENERIC_READ);
    // Set last, when the folder, the habits and the file in use are ready for the replacements.
    Drive = IsPrepared ? this : nullptr;
}

TOtherDrive::~TOtherDrive()
{
    Drive = nullptr;
    CloseHandle(std::exchange(InUse, INVALID_HANDLE_VALUE));
}
