#pragma once

#include <QDir>

// A template for a temporary folder, in memory where the system has a place for that.
inline QString FastFolder(const QString& Name)
{
    const QDir Memory("/dev/shm");
    return (Memory.exists() ? Memory : QDir::temp()).filePath(Name + "-XXXXXX");
}
