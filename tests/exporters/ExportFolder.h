#pragma once

#include "support/UserLocale.h"

#include <QDir>
#include <QFile>
#include <QTemporaryDir>

// A folder to export to, on a desktop that writes numbers with a comma.
class TExportFolder
{
public:
    QString Path(const QString& Name) const { return FFolder.filePath(Name); }
    QByteArray Bytes(const QString& Name) const
    {
        QFile File(Path(Name));
        return File.open(QIODevice::ReadOnly) ? File.readAll() : QByteArray("(missing)");
    }
    // With "\n" for each CR LF.
    std::string Text(const QString& Name) const { return Bytes(Name).replace("\r\n", "\n").toStdString(); }
    bool IsEmpty() const { return QDir(FFolder.path()).isEmpty(); }

private:
    const TUserLocale FLocale;
    QTemporaryDir FFolder;
};
