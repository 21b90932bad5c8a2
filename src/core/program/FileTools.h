#pragma once

#include <QString>

// Deletes a file and returns whether it succeeded. Throws for a puffer file (*.PUF), which must never be
// deleted.
bool SafeDeleteFile(const QString& FileName);

// Copies a file with its time and returns whether it succeeded. An existing destination is replaced only by a
// complete copy.
bool CopyFileTo(const QString& Source, const QString& Destination, bool FailIfExists);
// Moves a file, also to another disk, under the same rules.
bool MoveFileTo(const QString& Source, const QString& Destination);

// Where to keep a damaged file before it is replaced: "NAME.bak", then "NAME.2.bak" and so on, because an
// earlier copy may hold other work of the user.
QString UnusedBackupName(const QString& FileName);
// What the user reads about a damaged file that the next save will keep under that name.
QString DamagedFileMessage(const QString& FileName);

// Deletes a folder's contents, and DeleteDirectoryTree the folder too; returns whether everything was
// deleted. Symbolic links are not followed. Refuses a root, and an empty name, which would mean the current
// folder.
bool DeleteDirectoryContents(const QString& Folder);
bool DeleteDirectoryTree(const QString& Folder);

// Whether files cannot be created in the folder, which its permissions alone do not show.
bool IsDirReadOnly(const QString& Folder);
