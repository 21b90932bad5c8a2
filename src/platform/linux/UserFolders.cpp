/*
 * Derives the folders for settings, data and cache from the standard locations of the desktop.
 * None is created here, and the cache folder is the general one, without a subfolder.
 */
#include "platform/UserFolders.h"

#include <QStandardPaths>

QString UserFolder()
{
    return QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation) + "/Sorvik";
}

QString SharedFolder()
{
    return QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation) + "/Sorvik";
}

QString CacheFolder()
{
    return QStandardPaths::writableLocation(QStandardPaths::GenericCacheLocation);
}
