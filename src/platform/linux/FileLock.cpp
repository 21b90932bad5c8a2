#include "platform/FileLock.h"

#include "platform/RuntimeFolder.h"

#include <QCryptographicHash>
#include <QDir>
#include <QFile>
#include <QThread>

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

// One by one, as Windows does: QString makes two of a Turkish "İ".
QString LowerCaseOf(QString Name)
{
    for (QChar& Char : Name)
        Char = Char.toLower();
    return Name;
}

bool TGlobalMultiReadExclusiveWriteLock::Acquire(bool IsWriter)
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
    std::shared_ptr<void> Held(nullptr, [Handle](void*) { close(Handle); });
    for (int Try = 0; Try <= FNumberOfTries; ++Try) {
        if (flock(Handle, (IsWriter ? LOCK_EX : LOCK_SH) | LOCK_NB) == 0) {
            FHeld = std::move(Held);
            return true;
        }
        if (Try < FNumberOfTries)
            QThread::msleep(static_cast<unsigned long>(FSleepTimeBeforeNewTry));
    }
    return false;
}
