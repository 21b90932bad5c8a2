#include "support/OtherDrive.h"

#include "support/windows/SystemFunction.h"

#include <atomic>

// Locks, sizes and times are those of this computer's disk: there is little that a program could get wrong.

namespace {

const auto RealFlush = SystemFunction<decltype(FlushFileBuffers)>("FlushFileBuffers");
std::atomic<const TOtherDrive*> Drive;
HANDLE InUse = INVALID_HANDLE_VALUE;

HANDLE Open(const QString& Path, DWORD Access)
{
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
    SetFilePointer(File, 0, nullptr, FILE_BEGIN);
    SetEndOfFile(File);
    SetLastError(ERROR_DISK_QUOTA_EXCEEDED);
    return FALSE;
}

QByteArray PathOfFolder(const QString& Folder)
{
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
    if (!Habits.FileInUse.isEmpty())
        InUse = Open(Habits.FileInUse, GENERIC_READ);
    Drive = IsPrepared ? this : nullptr;
}

TOtherDrive::~TOtherDrive()
{
    Drive = nullptr;
    CloseHandle(std::exchange(InUse, INVALID_HANDLE_VALUE));
}
