/*
 * Makes one folder behave like a drive with other habits by defining some of the C library's file
 * functions anew. Each looks up the present TOtherDrive, checks whether the handle or path
 * concerns it, and then refuses with an error, alters the call or passes it to the kernel. Most
 * use syscall for that, since a call by name would come back here. The constructor sets the shared
 * pointer and the destructor clears it, so only one such drive can be in force at a time.
 */
#include "support/OtherDrive.h"

#include <QFileInfo>

#include <atomic>
#include <cerrno>

#include <dlfcn.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <sys/statvfs.h>
#include <sys/syscall.h>
#include <unistd.h>

namespace {

std::atomic<const TOtherDrive*> Drive;
std::atomic<int> LockedHandle = -1; // the last one

const TDriveHabits* HabitsFor(int Handle)
{
    const TOtherDrive* const Present = Drive;
    if (!Present)
        return nullptr;
    char Path[PATH_MAX];
    // readlink writes no closing zero, so the path is taken with its length.
    const ssize_t Size = readlink(("/proc/self/fd/" + std::to_string(Handle)).c_str(), Path, sizeof Path);
    return Size > 0 && Present->Has(QByteArray(Path, Size)) ? &Present->Habits : nullptr;
}

// Returns whether it is used up.
bool CheckQuota(int Handle, TDriveHabits::TQuota When)
{
    const TDriveHabits* const Habits = HabitsFor(Handle);
    // Handles opened only for reading are passed over, as they have no written data to lose.
    if (!Habits || Habits->Quota != When || (fcntl(Handle, F_GETFL) & O_ACCMODE) == O_RDONLY)
        return false;
    // Emptying the file stands for data that never reached the drive, so a program that wrote
    // straight over the old file has lost it.
    return ftruncate(Handle, 0) == 0;
}

int Refuse(int Reason)
{
    errno = Reason;
    return -1;
}

bool IsInUse(const char* Path)
{
    const TOtherDrive* const Present = Drive;
    // Names are compared as they are spelt: a relative path or one through a link to the same file
    // does not match.
    return Present && !Present->Habits.FileInUse.isEmpty() &&
           QFile::encodeName(Present->Habits.FileInUse) == Path;
}

int Flush(int Handle, long Call)
{
    // The callback comes first, and the habits are looked up again after it, so a drive that it
    // takes away no longer counts.
    if (const TDriveHabits* const Habits = HabitsFor(Handle); Habits && Habits->WhenFlushed)
        Habits->WhenFlushed();
    if (CheckQuota(Handle, TDriveHabits::TQuota::UsedWhenFlushed))
        return Refuse(EDQUOT);
    if (const TDriveHabits* const Habits = HabitsFor(Handle); Habits && !Habits->HasFlush)
        return Refuse(EINVAL);
    return int(syscall(Call, Handle));
}

} // namespace

const QString TOtherDrive::QuotaIsUsedUp = qt_error_string(EDQUOT);

TOtherDrive::TOtherDrive(const QString& Folder, const TDriveHabits& Habits)
    : Habits(Habits), FFolder(QFile::encodeName(QFileInfo(Folder).canonicalFilePath()) + '/')
{
    Drive = this;
}

TOtherDrive::~TOtherDrive()
{
    Drive = nullptr;
}

// These take the place of the system's functions, also in Qt.
extern "C" {

int fsync(int Handle)
{
    return Flush(Handle, SYS_fsync);
}

int fdatasync(int Handle)
{
    return Flush(Handle, SYS_fdatasync);
}

int syncfs(int Handle) noexcept
{
    const TDriveHabits* const Habits = HabitsFor(Handle);
    // Unlike Flush, this leaves the file's contents alone and also refuses handles opened for
    // reading.
    return Habits && Habits->Quota == TDriveHabits::TQuota::UsedWhenFlushed
               ? Refuse(EDQUOT)
               : int(syscall(SYS_syncfs, Handle));
}

int close(int Handle)
{
    // Has to come before the close, as it needs the handle for the path and for the cut. The
    // handle is closed even when EDQUOT is returned, so the caller must not close it again.
    const bool IsUsedUp = CheckQuota(Handle, TDriveHabits::TQuota::UsedWhenClosed);
    const int Result = int(syscall(SYS_close, Handle));
    return IsUsedUp ? Refuse(EDQUOT) : Result;
}

int rename(const char* From, const char* To) noexcept
{
    // Flags of 0 let the target be replaced, as rename does.
    return IsInUse(From) || IsInUse(To) ? Refuse(EBUSY)
                                        : int(syscall(SYS_renameat2, AT_FDCWD, From, AT_FDCWD, To, 0));
}

int renameat2(int FromFolder, const char* From, int ToFolder, const char* To, unsigned Flags) noexcept
{
    return IsInUse(From) || IsInUse(To) ? Refuse(EBUSY)
                                        : int(syscall(SYS_renameat2, FromFolder, From, ToFolder, To, Flags));
}

int unlink(const char* Path) noexcept
{
    return IsInUse(Path) ? Refuse(EBUSY) : int(syscall(SYS_unlinkat, AT_FDCWD, Path, 0));
}

int flock(int Handle, int Operation) noexcept
{
    if (const TDriveHabits* const Habits = HabitsFor(Handle); Habits && !Habits->HasLocks)
        return Refuse(ENOLCK);
    const int Result = int(syscall(SYS_flock, Handle, Operation));
    if (Result == 0)
        LockedHandle = Handle;
    return Result;
}

ssize_t read(int Handle, void* Buffer, size_t Size)
{
    if (const TDriveHabits* const Habits = HabitsFor(Handle); Habits && Habits->LocksHideFiles) {
        struct stat Locked = {}, Read = {};
        // Refuses a read through another handle of the file that was locked last, told by its
        // inode. Before the first lock the handle is -1, fstat fails and the read goes through.
        if (Handle != LockedHandle && fstat(LockedHandle, &Locked) == 0 && fstat(Handle, &Read) == 0 &&
            Locked.st_ino == Read.st_ino)
            return Refuse(EACCES);
    }
    return syscall(SYS_read, Handle, Buffer, Size);
}

int futimens(int Handle, const timespec* Times) noexcept
{
    const TDriveHabits* const Habits = HabitsFor(Handle);
    timespec Kept[2] = {};
    // Null means the present time and is passed on as it is.
    if (Times && Habits && !Habits->HasEverySecond) {
        for (int Index = 0; Index < 2; ++Index)
            Kept[Index] = {Times[Index].tv_sec / 2 * 2, Times[Index].tv_nsec & (UTIME_OMIT | UTIME_NOW)};
        Times = Kept;
    }
    return int(syscall(SYS_utimensat, Handle, nullptr, Times, 0));
}

int statvfs64(const char* Path, struct statvfs64* Info) noexcept
{
    // The library's own function does more than one plain system call, so the next definition
    // after this one is looked up, once.
    static const auto Real =
        reinterpret_cast<int (*)(const char*, struct statvfs64*)>(dlsym(RTLD_NEXT, "statvfs64"));
    const int Result = Real(Path, Info);
    const TOtherDrive* const Present = Drive;
    if (Present && !Present->Habits.HasSize &&
        Present->Has(QFile::encodeName(QFileInfo(QFile::decodeName(Path)).canonicalFilePath()) + '/'))
        Info->f_blocks = Info->f_bfree = Info->f_bavail = 0;
    return Result;
}
}
