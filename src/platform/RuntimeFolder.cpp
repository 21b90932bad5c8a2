#include "platform/RuntimeFolder.h"

#include <QDir>
#include <QFile>
#include <QStandardPaths>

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
           Info.st_uid == geteuid() && (Info.st_mode & (S_IWGRP | S_IWOTH)) == 0;
}
