#pragma once

#include <QByteArray>
#include <QString>

#include <functional>

// Plays a drive that is no disk of this computer, for everything below a folder and for one object at a time.
// Whatever writes the user's files is tried on it.
struct TDriveHabits
{
    // A network drive whose quota is used up accepts what is written. It says so only when the file is
    // flushed or closed, and then has nothing of it.
    enum class TQuota { Free, UsedWhenFlushed, UsedWhenClosed } Quota = TQuota::Free;
    bool HasLocks = true;        // places that the file manager opened, some network drives
    bool LocksHideFiles = false; // SMB: nobody reads a locked file but by the handle that has the lock
    bool HasSize = true;         // the same places
    bool HasFlush = true;        // folders of another computer, shown by some programs as a drive
    bool HasEverySecond = true;  // a memory stick keeps only the even ones
    // Another program has this file open, and the server lets nobody rename, replace or delete it.
    QString FileInUse{};
    // A virus scanner reads the files of folders with this name, which Windows renames for nobody then.
    QString ScannedFolder{};
    std::function<void()> WhenFlushed{}; // what others do while a file is on its way
};

class TOtherDrive
{
public:
    TOtherDrive(const QString& Folder, const TDriveHabits& Habits);
    ~TOtherDrive();
    Q_DISABLE_COPY_MOVE(TOtherDrive)

    bool Has(const QByteArray& Path) const { return Path.startsWith(FFolder); }
    const TDriveHabits Habits;
    static const QString QuotaIsUsedUp; // says the system

private:
    const QByteArray FFolder;
};
