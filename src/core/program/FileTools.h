#pragma once

#include <QString>

// Deletes a file and answers whether that worked. Puffer files (*.PUF) are never deleted: asking raises an
// exception.
bool SafeDeleteFile(const QString& FileName);

// Copies a file and answers whether that worked. An existing destination is replaced only by a complete copy.
bool CopyFileTo(const QString& Source, const QString& Destination, bool FailIfExists);
// Moves a file, also to another disk, under the same rules.
bool MoveFileTo(const QString& Source, const QString& Destination);

// Deletes what is in a folder, and with the second one the folder itself; answers whether all of it went. A
// link is removed, what it leads to stays. Refused for a root and for an empty name, which would mean the
// current folder.
bool DeleteDirectoryContents(const QString& Folder);
bool DeleteDirectoryTree(const QString& Folder);

// Whether new files are refused, which the folder's permissions alone don't tell.
bool IsDirReadOnly(const QString& Folder);
