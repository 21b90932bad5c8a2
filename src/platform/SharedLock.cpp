#include "platform/SharedLock.h"

#include "platform/DriveClock.h"
#include "platform/SaveFile.h"

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QFile>
#include <QFileInfo>
#include <QLockFile>
#include <QSysInfo>
#include <QThread>
#include <QUuid>

#include <cerrno>
#include <csignal>
#include <optional>

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

using namespace std::chrono_literals;

namespace {

// A network drive shows a new file's contents to other computers after a second.
constexpr auto TimeToSeeOwner = 1500ms;
constexpr auto TimeToWait = 5s;
constexpr int Interval = 50;       // ms
constexpr int LongestUse = 120;    // s
constexpr int MaxLength = 1 << 12; // of what a lock says

// In the form of QLockFile, which earlier versions of this program use, and with a name that is used once.
// They take a lock for a leftover when its process has another name, as that of a link to the program.
QByteArray NewOwner()
{
    return QByteArray::number(QCoreApplication::applicationPid()) + '\n' +
           QFileInfo(QCoreApplication::applicationFilePath()).fileName().toUtf8() + '\n' +
           QSysInfo::machineHostName().toUtf8() + '\n' + QSysInfo::machineUniqueId() + '\n' +
           QSysInfo::bootUniqueId() + '\n' + QUuid::createUuid().toByteArray() + '\n';
}

// Nothing if the file cannot be read.
std::optional<QByteArray> OwnerIn(const QString& FileName)
{
    QFile File(FileName);
    const QByteArray Owner = File.open(QIODevice::ReadOnly) ? File.read(MaxLength) : QByteArray();
    return File.error() == QFile::NoError ? std::optional(Owner) : std::nullopt;
}

bool HasEnded(const QByteArray& Contents)
{
    const QList<QByteArray> Owner = Contents.split('\n');
    const pid_t Process = Owner[0].toInt();
    if (Owner.size() <= 3 || Process <= 0)
        return true; // killed before it could write its name
    // Many computers have the same name, such as "localhost".
    const QByteArray& Computer = Owner[3];
    const bool IsHere = QString::fromUtf8(Owner[2]) == QSysInfo::machineHostName() &&
                        (Computer.isEmpty() || Computer == QSysInfo::machineUniqueId());
    return IsHere && kill(Process, 0) != 0 && errno == ESRCH;
}

bool IsLeftover(const QString& FileName)
{
    if (const std::optional<QByteArray> Owner = OwnerIn(FileName); Owner && HasEnded(*Owner))
        return true;
    const QFileInfo File(FileName);
    const auto Now = TimeOnDrive(File.path());
    return Now && File.lastModified().secsTo(*Now) > LongestUse;
}

} // namespace

TSharedLock::~TSharedLock()
{
    if (FHandle < 0)
        return;
    const bool IsOurs = IsStillHeld();
    close(FHandle); // not every server deletes an open file
    if (IsOurs)
        QFile::remove(FFileName);
}

bool TSharedLock::Acquire()
{
    if (TryFor(TimeToSeeOwner))
        return true;
    RemoveLeftover();
    return TryFor(TimeToWait);
}

bool TSharedLock::IsStillHeld() const
{
    if (FHandle < 0)
        return true;
    // Some servers let nobody read a locked file, not even its owner a second time.
    const std::optional<QByteArray> Owner = OwnerIn(FFileName);
    struct stat Ours = {}, Present = {};
    return Owner ? *Owner == FOwner
                 : fstat(FHandle, &Ours) == 0 &&
                       stat(QFile::encodeName(FFileName).constData(), &Present) == 0 &&
                       Ours.st_ino == Present.st_ino;
}

bool TSharedLock::TryFor(std::chrono::milliseconds Time)
{
    const QDeadlineTimer End(Time);
    while (Create() == TOutcome::Exists) {
        if (End.hasExpired())
            return false;
        QThread::msleep(Interval);
    }
    return true;
}

TSharedLock::TOutcome TSharedLock::Create()
{
    const QByteArray Name = QFile::encodeName(FFileName);
    const int Handle = open(Name.constData(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0666);
    if (Handle < 0)
        return errno == EEXIST ? TOutcome::Exists : TOutcome::Impossible;
    std::ignore = flock(Handle, LOCK_EX | LOCK_NB); // not every drive has locks
    FOwner = NewOwner();
    if (write(Handle, FOwner.constData(), FOwner.size()) != FOwner.size()) {
        unlink(Name.constData());
        close(Handle);
        return TOutcome::Impossible;
    }
    ShareWithWritersOfFolder(FFileName); // they remove it after a crash
    FHandle = Handle;
    return TOutcome::Created;
}

void TSharedLock::RemoveLeftover() const
{
    // Only one program may do this: another one would remove the lock that the first takes next.
    QLockFile Removal(FFileName + ".rmlock");
    if (!Removal.tryLock() || !IsLeftover(FFileName))
        return;
    const QByteArray Name = QFile::encodeName(FFileName);
    const int Handle = open(Name.constData(), O_RDWR | O_CLOEXEC | O_NOFOLLOW);
    if (Handle < 0)
        return;
    // Where the drive has locks, a living owner has one. Elsewhere this fails for other reasons.
    const bool IsHeld = flock(Handle, LOCK_EX | LOCK_NB) != 0 && (errno == EWOULDBLOCK || errno == EACCES);
    if (!IsHeld)
        unlink(Name.constData());
    close(Handle);
}
