/*
 * Puts a link to a missing target in the file's place, which can't be opened whatever the rights.
 */
#include "support/UnreadableFile.h"

#include <QFile>

// Permissions would not stop root.
TUnreadableFile::TUnreadableFile(const QString& FileName) : FFileName(FileName)
{
    QFile::remove(FileName);
    QFile::link("/nowhere/at/all", FileName);
}

TUnreadableFile::~TUnreadableFile()
{
    QFile::remove(FFileName);
}
