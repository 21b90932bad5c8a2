#pragma once

#include <QString>

// Where to keep a damaged file before it is replaced: "NAME.bak", then "NAME.2.bak" and so on, because an
// earlier copy may hold other work of the user.
QString UnusedBackupName(const QString& FileName);
// What the user reads about a damaged file that the next save will keep under that name.
QString DamagedFileMessage(const QString& FileName);

// Whether files cannot be created in the folder, which its permissions alone do not show.
bool IsDirReadOnly(const QString& Folder);
