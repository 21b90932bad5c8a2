#pragma once

#include <QByteArray>
#include <QString>
#include <QStringList>
#include <QTemporaryDir>

// A temporary folder with small files in it, for tests of names and folders.
class TProjectFolder
{
public:
    // Names below the folder; what they need of folders is made.
    explicit TProjectFolder(const QStringList& FileNames = {});

    QString operator()(const QString& FileName) const { return FFolder.filePath(FileName); }
    void Write(const QString& FileName, const QByteArray& Contents = "x") const;
    // Everything that lies in it, sorted.
    QStringList Contents() const;

private:
    QTemporaryDir FFolder;
};
