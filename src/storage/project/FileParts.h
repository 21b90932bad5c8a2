#pragma once

#include <QFileInfo>

// "/Projects/Dam.Q2D" is the folder "/Projects/", the stem "Dam" and the extension ".Q2D".
struct TFileParts
{
    explicit TFileParts(const QString& FileName)
    {
        const QFileInfo Info(FileName);
        const QString Name = Info.fileName();
        const qsizetype Point = Name.lastIndexOf('.');
        Folder = Info.absolutePath();
        Stem = Point < 0 ? Name : Name.left(Point);
        Extension = Point < 0 ? QString() : Name.mid(Point);
        if (!Folder.endsWith('/'))
            Folder += '/';
    }
    QString Folder, Stem, Extension;
};

// Names of projects and their files are case-insensitive.
inline bool SameName(const QString& A, const QString& B)
{
    return A.compare(B, Qt::CaseInsensitive) == 0;
}
