#include "platform/FileLock.h"

#include "platform/RuntimeFolder.h"

#include <QCryptographicHash>
#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QThread>

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

TGlobalMultiReadExclusiveWriteLock::TGlobalMultiReadExclusiveWriteLock(const QString& MutexName,
                                                                       int SleepTimeBeforeNewTry,
                                                                       int NumberOfTries)
    : FMutexName(MutexName), FSleepTimeBeforeNewTry(SleepTimeBeforeNewTry), FNumberOfTries(NumberOfTries)
{
}

bool TGlobalMultiReadExclusiveWriteLock::AcquireRead()
{
    return Acquire(LOCK_SH);
}

bool TGlobalMultiReadExclusiveWriteLock::AcquireWrite()
{
    return Acquire(LOCK_EX);
}

bool TGlobalMultiReadExclusiveWriteLock::Acquire(int Operation)
{
    Release();
    // One small file per name, which stays: removing it would let two processes hold different files of one
    // name. Its folder may have gone since the last time, with the login that this program was started from.
    const QDir Folder(RuntimeFolder() + "/sorvik-locks");
    Folder.mkpath(".");
    const QByteArray Hash =
        QCryptographicHash::hash(FMutexName.toUtf8(), QCryptographicHash::Sha1).toHex().first(24);
    const int Handle = open(QFile::encodeName(Folder.filePath(QString::fromLatin1(Hash))).constData(),
                            O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    // If the lock file cannot be created, no other program has one either. Opening the file itself will
    // report the cause.
    if (Handle < 0)
        return true;
    for (int Try = 0; Try <= FNumberOfTries; ++Try) {
        if (flock(Handle, Operation | LOCK_NB) == 0) {
            FHandle = Handle;
            return true;
        }
        if (Try < FNumberOfTries)
            QThread::msleep(static_cast<unsigned long>(FSleepTimeBeforeNewTry));
    }
    close(Handle);
    return false;
}

void TGlobalMultiReadExclusiveWriteLock::Release()
{
    if (FHandle >= 0)
        close(FHandle);
    FHandle = -1;
}

std::unique_ptr<TGlobalMultiReadExclusiveWriteLock> MakeFileLock(const QString& FileName)
{
    QString Name = QFileInfo(FileName).absoluteFilePath();
    Name = Name.remove("\\\\?\\").replace('\\', '_').toLower();
    return std::make_unique<TGlobalMultiReadExclusiveWriteLock>(Name);
}
