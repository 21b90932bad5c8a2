#include "platform/Links.h"

#include <QDir>
#include <QFileInfo>

#include <fcntl.h>
#include <sys/stat.h>

QString BehindLinks(const QString& FileName)
{
    const QFileInfo File(FileName);
    const QString Real = File.isSymLink() ? File.canonicalFilePath() : FileName;
    return Real.isEmpty() ? FileName : Real;
}

bool OpenUnlessLinked(QFile& File)
{
    // Opening a named pipe would wait for its writer.
    const int Handle =
        open(QFile::encodeName(File.fileName()).constData(), O_RDONLY | O_CLOEXEC | O_NOFOLLOW | O_NONBLOCK);
    struct stat Info = {};
    return Handle >= 0 && File.open(Handle, QIODevice::ReadOnly, QFile::AutoCloseHandle) &&
           fstat(Handle, &Info) == 0 && S_ISREG(Info.st_mode);
}

bool OpenUnlessLinked(QSaveFile& File)
{
    if (!File.open(QIODevice::WriteOnly))
        return false;
    // Qt writes beside the file that is replaced, behind all links.
    const QString Opened = QFileInfo(QString("/proc/self/fd/%1").arg(File.handle())).symLinkTarget();
    if (Opened.isEmpty() || QFileInfo(Opened).path() == QFileInfo(File.fileName()).dir().canonicalPath())
        return true;
    File.cancelWriting();
    return false;
}
