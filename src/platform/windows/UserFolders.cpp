#include "platform/UserFolders.h"

#include <QCoreApplication>
#include <QDir>

namespace {

// Qt's places are in the local folder of the user, where other programs don't look.
QString FolderIn(const char* Variable)
{
    const QString Folder = qEnvironmentVariable(Variable, QCoreApplication::applicationDirPath());
    return QDir::fromNativeSeparators(Folder) + "/Sorvik";
}

} // namespace

QString UserFolder()
{
    return FolderIn("APPDATA");
}

QString SharedFolder()
{
    return FolderIn("ProgramData");
}

QString CacheFolder()
{
    return qEnvironmentVariable("LOCALAPPDATA") + "/Microsoft/Windows/INetCache";
}
