/*
 * Finds the file behind a link, and opens files to read or save with checks on where their names
 * lead.
 */
#include "platform/Links.h"

#include "platform/linux/WhileHeld.h"

#include <QDir>
#include <QFileInfo>

#include <fcntl.h>
#include <sys/stat.h>

QString BehindLinks(const QString& FileName)
{
    const QFileInfo File(FileName);
    // The canonical path of a broken link is empty; then the name itself is returned.
    const QString Real = File.isSymLink() ? File.canonicalFilePath() : FileName;
    return Real.isEmpty() ? FileName : Real;
}

bool OpenUnlessLinked(QFile& File)
{
    // Opening a named pipe would wait for its writer.
    constexpr int Flags = O_RDONLY | O_CLOEXEC | O_NOFOLLOW | O_NONBLOCK;
    int Handle = -1;
    const bool IsOpen = RepeatWhileHeld(std::chrono::seconds(2), [&] {
        // O_NOFOLLOW concerns the last part of the path only: folders on the way may be links.
        Handle = open(QFile::encodeName(File.fileName()).constData(), Flags);
        return Handle >= 0;
    });
    struct stat Info = {};
    // From here on File owns the handle. The type is asked of the opened file, as its name may
    // lead to another by now.
    return IsOpen && File.open(Handle, QIODevice::ReadOnly, QFile::AutoCloseHandle) &&
           fstat(Handle, &Info) == 0 && S_ISREG(Info.st_mode);
}

bool OpenUnlessLinked(QSaveFile& File)
{
    if (!File.open(QIODevice::WriteOnly))
        return false;
    // Qt writes beside the file that is replaced, behind all links.
    const QString Opened = QFileInfo(QString("/proc/self/fd/%1").arg(File.handle())).symLinkTarget();
    // If /a/x is a link to /b/y, Opened lies in /b, but the folder of the name is /a, so saving is
    // refused. Without a known target it goes on.
    if (Opened.isEmpty() || QFileInfo(Opened).path() == QFileInfo(File.fileName()).dir().canonicalPath())
        return true;
    File.cancelWriting();
    return false;
}
