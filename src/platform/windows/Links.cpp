/*
 * Finds out what lies behind links, and opens files unless a link leads elsewhere. Both forms of
 * OpenUnlessLinked open first and compare handles afterwards, so that the check concerns the very
 * file that was opened.
 */
#include "platform/Links.h"

#include "platform/HeldFiles.h"
#include "platform/windows/SystemFile.h"

#include <QFileInfo>

#include <io.h>

QString BehindLinks(const QString& FileName)
{
    const QFileInfo File(FileName);
    // canonicalFilePath is empty when the link leads nowhere; the given name is then kept.
    const QString Real = File.isSymbolicLink() ? File.canonicalFilePath() : FileName;
    return Real.isEmpty() ? FileName : Real;
}

bool OpenUnlessLinked(QFile& File)
{
    const QString Name = File.fileName(); // which goes when a handle is opened
    if (!OpenToRead(File))
        return false;
    const auto Opened = reinterpret_cast<HANDLE>(_get_osfhandle(File.handle()));
    return GetFileType(Opened) == FILE_TYPE_DISK && IsSameFile(Opened, TSystemFile(Name).Handle());
}

bool OpenUnlessLinked(QSaveFile& File)
{
    if (!File.open(QIODevice::WriteOnly))
        return false;
    // Qt writes beside the file that is replaced, behind all links.
    std::wstring Opened(32768, L'\0');
    Opened.resize(GetFinalPathNameByHandleW(reinterpret_cast<HANDLE>(_get_osfhandle(File.handle())),
                                            Opened.data(), DWORD(Opened.size()), 0));
    if (Opened.empty() || IsSameFile(TSystemFile(QFileInfo(QString::fromStdWString(Opened)).path()).Handle(),
                                     TSystemFile::FollowingLinks(QFileInfo(File.fileName()).path()).Handle()))
        return true;
    // Discards the temporary file, so the one to be replaced stays as it was.
    File.cancelWriting();
    return false;
}
