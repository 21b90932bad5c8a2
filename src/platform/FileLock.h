#pragma once

#include <QString>

#include <memory>

// Keeps the programs of one login (this one, the kernel, the input program) from reading a file while
// another writes it: many readers or one writer per name. The system frees the lock when a process dies.
class TGlobalMultiReadExclusiveWriteLock
{
public:
    // A refused attempt is repeated NumberOfTries times, SleepTimeBeforeNewTry milliseconds apart.
    explicit TGlobalMultiReadExclusiveWriteLock(const QString& MutexName, int SleepTimeBeforeNewTry = 200,
                                                int NumberOfTries = 10);
    ~TGlobalMultiReadExclusiveWriteLock() { Release(); }
    TGlobalMultiReadExclusiveWriteLock(const TGlobalMultiReadExclusiveWriteLock&) = delete;
    TGlobalMultiReadExclusiveWriteLock& operator=(const TGlobalMultiReadExclusiveWriteLock&) = delete;

    // False after the last refused attempt.
    bool AcquireRead();
    bool AcquireWrite();
    void Release();

    const QString& MutexName() const { return FMutexName; }

private:
    bool Acquire(int Operation);

    QString FMutexName;
    int FSleepTimeBeforeNewTry;
    int FNumberOfTries;
    int FHandle = -1;
};

// The lock of a file, known by its path in whatever letter case.
std::unique_ptr<TGlobalMultiReadExclusiveWriteLock> MakeFileLock(const QString& FileName);
