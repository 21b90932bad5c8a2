#pragma once

// What SaveFile.cpp asks the system about an open file. The last error of the system says why not.

// Whether the disk has everything that was written.
bool HasReachedDisk(int Handle);
// Whether the drive would report success if the file were closed now.
bool CanClose(int Handle);
