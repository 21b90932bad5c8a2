#include "platform/SharedLock.h"

#include "platform/DriveClock.h"

#include <QFile>
#include <QFileInfo>
#include <QSysInfo>

#include <csignal>

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

using namespace std::chrono_literals;

namespace {

// A network drive shows a new file's contents to other computers after a second.
constexpr auto TimeToSeeOwner = 1500ms;
constexpr auto TimeToWait = 5s;
constexpr int LongestUse = 120; // s

} // namespace

TSharedLock::TSharedLock(const QString& FileName) : FLock(FileName + ".lock")
{
    FLock.setStaleLockTime(0); // by our clock, which is not the drive's
}

bool TSharedLock::Acquire()
{
    if (TryFor(TimeToSeeOwner))
        return true;
    RemoveLeftover();
    return TryFor(TimeToWait);
}

bool TSharedLock::TryFor(std::chrono::milliseconds Time)
{
    return FLock.tryLock(Time) || FLock.error() != QLockFile::LockFailedError;
}

bool TSharedLock::IsLeftover() const
{
    qint64 Process = 0;
    QString Host, Program;
    if (!FLock.getLockInfo(&Process, &Host, &Program))
        return true; // of a program that was killed before it could write its name
    if (Host == QSysInfo::machineHostName() && kill(pid_t(Process), 0) != 0 && errno == ESRCH)
        return true;
    const QFileInfo File(FileName());
    const auto Now = TimeOnDrive(File.path());
    return Now && File.lastModified().secsTo(*Now) > LongestUse;
}

void TSharedLock::RemoveLeftover() const
{
    // Only one program may do this: another one would remove the lock that the first takes next.
    QLockFile Removal(FileName() + ".rmlock");
    if (!Removal.tryLock() || !IsLeftover())
        return;
    const QByteArray Name = QFile::encodeName(FileName());
    const int Handle = open(Name.constData(), O_RDWR | O_CLOEXEC | O_NOFOLLOW);
    if (Handle < 0)
        return;
    // Where the drive has locks, a living owner has one. Elsewhere this fails for other reasons.
    const bool IsHeld = flock(Handle, LOCK_EX | LOCK_NB) != 0 && (errno == EWOULDBLOCK || errno == EACCES);
    if (!IsHeld)
        unlink(Name.constData());
    close(Handle);
}
