#pragma once

#include <QString>

// The folder for what one user's running programs share, such as locks and sockets. Private to that user.
QString RuntimeFolder();
