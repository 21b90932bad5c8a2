#pragma once

#include <QLockFile>

// Locks a file in a folder that many users and computers share. Lock is made for "NAME.lock" beside it,
// because not every drive has locks. Waits some seconds, and takes over what a killed program has left.
// Returns false if another program holds the lock. Where none can be created, the file cannot be written
// either, and will say why.
[[nodiscard]] bool LockShared(QLockFile& Lock);
