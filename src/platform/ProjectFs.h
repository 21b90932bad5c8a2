#pragma once

#include <QString>
#include <QStringList>

// Finds files whatever the letter case of their names: projects come from Windows, where "Dam.Q2D" and
// "DAM.q2d" are one file. Each folder is listed once and again only when it has changed, so asking for
// hundreds of files costs little. Safe from any thread.
namespace ProjectFs {
// The file or folder as it is named on the disk; empty when there is none. Every folder on the way may differ
// in case as well, and "\" separates folders as "/" does. When two names differ in case only, the exact one
// wins.
QString Find(const QString& Path);
inline bool Exists(const QString& Path)
{
    return !Find(Path).isEmpty();
}

// For a file that is still to be written: the existing one that it replaces, else the name in the folder as
// that is named on the disk.
QString Target(const QString& Path);

// The names of the files in a folder, sorted without regard to case; no folders.
QStringList FileNames(const QString& Folder);
} // namespace ProjectFs
