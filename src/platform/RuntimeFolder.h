#pragma once

#include <QString>

// The folder for what one user's running programs share, such as locks and sockets. Private to that user.
QString RuntimeFolder();

// Whether the folder belongs to the user, and nobody else can write to it.
bool IsOwnFolder(const QString& Path);
