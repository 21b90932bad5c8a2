#pragma once

#include <QString>

// The folder for what one user's running programs share, such as locks and sockets. Private to that user.
QString RuntimeFolder();

// Whether the folder belongs to the user, and nobody else can write to it.
bool IsOwnFolder(const QString& Path);

// Where the input program has its working copies, among the temporary files of all programs.
QString TemporaryFolder();

// Whether a folder lies in another one, through whatever links or short names their paths lead.
bool LiesIn(const QString& Folder, const QString& Outer);
