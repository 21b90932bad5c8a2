#pragma once

#include <QString>

#include <memory>

// A named readers-writer lock shared by one user's programs (this one, the kernel, the input program), so
// that none reads a file while another writes it. The system releases the lock when a process dies.
class TGlobalMultiReadExclusiveWriteLock
{
public:
    // A failed attempt is retried NumberOfTries times, SleepTimeBeforeNewTry milliseconds apart.
    explicit TGlobalMultiReadExclusiveWriteLock(const QString& MutexName, int SleepTimeBeforeNewTry = 200,
                                                int NumberOfTries = 10);
    TGlobalMultiReadExclusiveWriteLock(const TGlobalMultiReadExclusiveWriteLock&) = delete;
    TGlobalMultiReadExclusiveWriteLock& operator=(const TGlobalMultiReadExclusiveWriteLock&) = delete;

    // Return false if every attempt failed.
    bool AcquireRead() { return Acquire(false); }
    bool AcquireWrite() { return Acquire(true); }
    void Release() { FHeld.reset(); }

    const QString& MutexName() const { return FMutexName; }

private:
    bool Acquire(bool IsWriter);

    QString FMutexName;
    int FSleepTimeBeforeNewTry;
    int FNumberOfTries;
    std::shared_ptr<void> FHeld; // closes the system's handles
};

// As the other programs write the names of locks.
QString LowerCaseOf(QString Name);

// The lock for a file, named after its case-insensitive path.
std::unique_ptr<TGlobalMultiReadExclusiveWriteLock> MakeFileLock(const QString& FileName);
