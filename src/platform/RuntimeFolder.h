#pragma once

#include <QString>

// Where the programs of one user keep what they share while they run, such as locks and sockets. Nobody else
// can enter it.
QString RuntimeFolder();
