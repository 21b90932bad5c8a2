/*
 * Fills a temporary folder with small files and lists what lies in it, so that a test can compare
 * names as plain lists.
 */
#include "support/ProjectFolder.h"

#include <QDir>
#include <QDirIterator>
#include <QFile>

#include <gtest/gtest.h>

TProjectFolder::TProjectFolder(const QStringList& FileNames)
{
    for (const QString& FileName : FileNames)
        Write(FileName);
}

void TProjectFolder::Write(const QString& FileName, const QByteArray& Contents) const
{
    QFile File(FFolder.filePath(FileName));
    // A failed ASSERT returns from this method only; the constructor still goes on to its next
    // name.
    ASSERT_TRUE(QDir().mkpath(QFileInfo(File).path()));
    ASSERT_TRUE(File.open(QIODevice::WriteOnly));
    ASSERT_EQ(File.write(Contents), Contents.size());
}

QStringList TProjectFolder::Contents() const
{
    QStringList Names;
    QDirIterator Entries(FFolder.path(), QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot,
                         QDirIterator::Subdirectories);
    while (Entries.hasNext())
        Names += QDir(FFolder.path()).relativeFilePath(Entries.next());
    // The iterator promises no order.
    Names.sort();
    return Names;
}
