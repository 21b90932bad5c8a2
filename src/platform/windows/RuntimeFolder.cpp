/*
 * Finds the program's cache folder and the temporary folder, and tells whether a folder belongs to
 * the user or lies in another. LiesIn compares the paths that Windows gives for opened handles, so
 * links and other spellings of a name don't matter.
 */
#include "platform/RuntimeFolder.h"

#include "platform/windows/SystemFile.h"

#include <QDir>
#include <QStandardPaths>

#include <aclapi.h>

namespace {

QString RealPath(const QString& Folder)
{
    // Without FILE_FLAG_BACKUP_SEMANTICS, Windows opens no folders.
    const HANDLE Open = OpenHandle(Folder, FILE_READ_ATTRIBUTES, SharesAll, FILE_FLAG_BACKUP_SEMANTICS);
    std::wstring Path(32768, L'\0');
    Path.resize(GetFinalPathNameByHandleW(Open, Path.data(), DWORD(Path.size()), 0));
    CloseHandle(Open);
    return QString::fromStdWString(Path);
}

} // namespace

// In the user's profile, which others cannot read.
QString RuntimeFolder()
{
    const QString Path = QStandardPaths::writableLocation(QStandardPaths::GenericCacheLocation) + "/Sorvik";
    QDir().mkpath(Path);
    return Path;
}

// What an administrator has started makes folders in the name of all of them.
bool IsOwnFolder(const QString& Path)
{
    const TSystemFile Folder(Path, READ_CONTROL);
    PSID Owner = nullptr;
    PSECURITY_DESCRIPTOR Descriptor = nullptr;
    if (!Folder.IsOpen() || GetSecurityInfo(Folder.Handle(), SE_FILE_OBJECT, OWNER_SECURITY_INFORMATION,
                                            &Owner, nullptr, nullptr, nullptr, &Descriptor) != ERROR_SUCCESS)
        return false;
    // Owner points into Descriptor, which may be freed only after the comparison.
    SE_TOKEN_USER User = CurrentUser();
    const bool IsOwn = EqualSid(Owner, &User.Sid) || IsWellKnownSid(Owner, WinBuiltinAdministratorsSid);
    LocalFree(Descriptor);
    return IsOwn;
}

QString TemporaryFolder()
{
    const QString Own = qEnvironmentVariable("TEMP");
    return Own.isEmpty() ? qEnvironmentVariable("WINDIR") + "/TEMP" : Own;
}

bool LiesIn(const QString& Folder, const QString& Outer)
{
    const QString Real = RealPath(Outer);
    // The closing backslashes keep C:\Temporary from lying in C:\Temp, while a folder lies in
    // itself.
    return !Real.isEmpty() && (RealPath(Folder) + '\\').startsWith(Real + '\\', Qt::CaseInsensitive);
}
