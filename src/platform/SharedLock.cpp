#include "platform/SharedLock.h"

#include "platform/DriveClock.h"
#include "platform/HeldFiles.h"
#include "platform/HiddenFile.h"
#include "platform/SaveFile.h"

#include <QFileInfo>
#include <QThread>

namespace {

constexpr int TimeToWait = 3000; // ms
constexpr int LongestUse = 30;   // s
constexpr int TimeToName = 3;    // s, until a lock says on every computer whose it is

// Qt removes the lock of a program that ran on this computer, if the drive has locks. Elsewhere only its age
// tells, by the clock that has dated it.
bool IsLeftover(const QString& FileName)
{
    const QFileInfo File(FileName);
    const auto Now = TimeOnDrive(File.path());
    return Now && File.lastModified().secsTo(*Now) >= (File.size() > 0 ? LongestUse : TimeToName) &&
           !IsLockHeld(FileName);
}

// On a share, Windows denies access to a lock for a moment after it was removed.
bool TryLock(QLockFile& Lock, int Milliseconds)
{
    constexpr int Tries = 50, Interval = 20; // ms
    for (int Try = 0; !Lock.tryLock(Milliseconds); ++Try) {
        if (Lock.error() == QLockFile::UnknownError)
            return KeepUnflushedLock(Lock);
        if (Lock.error() != QLockFile::PermissionError || Try == Tries ||
            !CanWriteIn(QFileInfo(Lock.fileName()).path()))
            return false;
        QThread::msleep(Interval);
    }
    return true;
}

} // namespace

bool LockShared(QLockFile& Lock)
{
    Lock.setStaleLockTime(0); // Qt would compare the clock of a server with ours
    const auto Try = [&] {
        if (TryLock(Lock, TimeToWait))
            HideFile(Lock.fileName());
        return Lock.isLocked() || Lock.error() != QLockFile::LockFailedError;
    };
    if (Try())
        return true;
    // Only one program may do this: another one would remove the lock that the first takes next.
    if (QLockFile Removal(Lock.fileName() + ".rmlock"); TryLock(Removal, 0) && IsLeftover(Lock.fileName()))
        RemoveFile(Lock.fileName());
    return Try();
}
