/*
 * Gives the smaller of free physical and committable memory, or the largest number if Windows
 * can't tell.
 */
#include "platform/Memory.h"

#include <algorithm>
#include <limits>

#include <windows.h>

qint64 AvailableMemory()
{
    MEMORYSTATUSEX Status = {};
    Status.dwLength = sizeof Status;
    if (!GlobalMemoryStatusEx(&Status))
        return std::numeric_limits<qint64>::max();
    return qint64(std::min(Status.ullAvailPhys, Status.ullAvailPageFile));
}
