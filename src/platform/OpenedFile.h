#pragma once

#include "platform/HeldFiles.h"

// What SaveFile.cpp asks the system about an open file. The last error of the system says why not.

// Whether the disk has everything that was written.
bool HasReachedDisk(int Handle);
// Whether the drive would report success if the file were closed now.
bool CanClose(int Handle);

// Gives a new file its name as soon as other programs let go of the one that has it. Returns false if they
// don't. On Linux they need not, and QSaveFile does it.
bool RenameOpened(int Handle, const QString& FileName, TExisting Existing);
