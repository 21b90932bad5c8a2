/*
 * Derives the name of a lock from the absolute path of a file, so that relative and absolute
 * spellings lead to the same lock.
 */
#include "platform/FileLock.h"

#include <QDir>
#include <QFileInfo>

TGlobalMultiReadExclusiveWriteLock::TGlobalMultiReadExclusiveWriteLock(const QString& MutexName,
                                                                       int SleepTimeBeforeNewTry,
                                                                       int NumberOfTries)
    : FMutexName(MutexName), FSleepTimeBeforeNewTry(SleepTimeBeforeNewTry), FNumberOfTries(NumberOfTries)
{
}

std::unique_ptr<TGlobalMultiReadExclusiveWriteLock> MakeFileLock(const QString& FileName)
{
    QString Name = QDir::toNativeSeparators(QFileInfo(FileName).absoluteFilePath());
    // "\\?\C:\Work\A.QK3" becomes "C:_Work_A.QK3" here; a backslash has a special meaning in
    // Windows' names of mutexes.
    Name.remove("\\\\?\\").replace('\\', '_');
    return std::make_unique<TGlobalMultiReadExclusiveWriteLock>(LowerCaseOf(Name));
}
