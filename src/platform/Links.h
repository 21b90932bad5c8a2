#pragma once

#include <QFile>
#include <QSaveFile>

// In folders where others can write, a link may take the place of any file at any moment, and lead to a
// private file of the user, which he would overwrite for them.

// The file itself where FileName is a link.
QString BehindLinks(const QString& FileName);
// These open a file under such a name, for reading and for being replaced. They return false if a link has
// taken its place since. What is read must be a regular file.
[[nodiscard]] bool OpenUnlessLinked(QFile& File);
[[nodiscard]] bool OpenUnlessLinked(QSaveFile& File);
