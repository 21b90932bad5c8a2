#include "platform/RuntimeFolder.h"

#include <QDir>
#include <QFile>
#include <QStandardPaths>

#include <cstring>

#include <grp.h>
#include <pwd.h>
#include <sys/stat.h>
#include <unistd.h>

namespace {

// Another user may have created a folder of this name first.
bool IsPrivateFolder(const QString& Path)
{
    const QByteArray Name = QFile::encodeName(Path);
    mkdir(Name.constData(), 0700);
    struct stat Info = {};
    return lstat(Name.constData(), &Info) == 0 && S_ISDIR(Info.st_mode) && Info.st_uid == geteuid() &&
           (Info.st_mode & 077) == 0;
}

// Many systems give every user a group of his own, and let it write.
bool IsPrivateGroup(gid_t Group)
{
    const passwd* User = getpwuid(geteuid());
    const struct group* Own = User && User->pw_gid == Group ? getgrgid(Group) : nullptr;
    return Own && std::strcmp(Own->gr_name, User->pw_name) == 0 && !*Own->gr_mem;
}

} // namespace

QString RuntimeFolder()
{
    // The system offers one per login and empties it afterwards, but not to services and in containers.
    for (const QString& Path : {qEnvironmentVariable("XDG_RUNTIME_DIR"),
                                QDir::tempPath() + "/sorvik-" + QString::number(geteuid())})
        if (IsPrivateFolder(Path))
            return Path;
    const QString Path = QStandardPaths::writableLocation(QStandardPaths::GenericCacheLocation) + "/Sorvik";
    QDir().mkpath(Path);
    QFile::setPermissions(Path, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    return Path;
}

bool IsOwnFolder(const QString& Path)
{
    struct stat Info = {};
    return stat(QFile::encodeName(Path).constData(), &Info) == 0 && S_ISDIR(Info.st_mode) &&
           Info.st_uid == geteuid() && !(Info.st_mode & S_IWOTH) &&
           (!(Info.st_mode & S_IWGRP) || IsPrivateGroup(Info.st_gid));
}

QString TemporaryFolder()
{
    return QDir::tempPath();
}

bool LiesIn(const QString& Folder, const QString& Outer)
{
    const QString Canonical = QFileInfo(Outer).canonicalFilePath(); // empty when it isn't there
    return !Canonical.isEmpty() && (QDir(Folder).canonicalPath() + '/').startsWith(Canonical + '/');
}
