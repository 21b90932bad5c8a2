/*
 * Holds a lock file beside the given file, waiting up to 3 seconds for it.
 */
#include "platform/SharedLock.h"

#include <QLockFile>

struct TSharedLock::TFile
{
    QLockFile Lock;
};

TSharedLock::TSharedLock(const QString& FileName) : FFile(new TFile{.Lock{FileName + ".lock"}})
{
    // Only a lock that somebody else holds counts as taken. If it can't be created, for example
    // for lack of permission, the file counts as free.
    FIsFree = FFile->Lock.tryLock(3000) || FFile->Lock.error() != QLockFile::LockFailedError;
}

TSharedLock::~TSharedLock() = default;
