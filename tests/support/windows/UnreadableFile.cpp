/*
 * Holds the file open without sharing it, creating it if necessary, so that opening it elsewhere
 * fails until the destructor closes it.
 */
#include "support/UnreadableFile.h"

#include <QDir>

#include <windows.h>

// Another program has it open alone.
TUnreadableFile::TUnreadableFile(const QString& FileName)
    : FFileName(FileName), FHandle(CreateFileW(QDir::toNativeSeparators(FileName).toStdWString().c_str(),
                                               GENERIC_READ, 0, nullptr, OPEN_ALWAYS, 0, nullptr))
{
}

TUnreadableFile::~TUnreadableFile()
{
    CloseHandle(FHandle);
}
