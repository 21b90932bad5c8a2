#include "core/program/FileTools.h"

#include "core/text/Translate.h"
#include "platform/ProjectFs.h"

#include <QDir>
#include <QTemporaryFile>

QString UnusedBackupName(const QString& FileName)
{
    QString Name = FileName + ".bak";
    for (int Number = 2; ProjectFs::Exists(Name); ++Number)
        Name = QString("%1.%2.bak").arg(FileName, QString::number(Number));
    return Name;
}

QString DamagedFileMessage(const QString& FileName)
{
    return TranslateFormat("Could not read %s", FileName) + '\n' +
           TranslateText("A copy of it will be kept when a new one is saved.");
}

bool IsDirReadOnly(const QString& Folder)
{
    return !QTemporaryFile(QDir(Folder).filePath("IsReadOnly-XXXXXX")).open();
}
