#include "support/FullDisk.h"

#include "support/windows/SystemFunction.h"

#include <algorithm>

namespace {

const auto RealWrite = SystemFunction<decltype(WriteFile)>("WriteFile");
qint64 Limit = -1; // none

// Writes what fits, like the system. The next attempt fails.
BOOL WINAPI WriteUpToLimit(HANDLE File, const void* Bytes, DWORD Size, DWORD* Written, OVERLAPPED* Place)
{
    LARGE_INTEGER Position = {};
    if (Limit >= 0 && GetFileType(File) == FILE_TYPE_DISK &&
        SetFilePointerEx(File, {}, &Position, FILE_CURRENT) && Position.QuadPart + Size > Limit) {
        Size = DWORD(std::max<qint64>(Limit - Position.QuadPart, 0));
        if (Size == 0) {
            SetLastError(ERROR_DISK_FULL);
            return FALSE;
        }
    }
    return RealWrite(File, Bytes, Size, Written, Place);
}

} // namespace

TFullDisk::TFullDisk(qint64 Bytes)
{
    static const bool IsPrepared = ReplaceSystemFunction(RealWrite, &WriteUpToLimit);
    Limit = IsPrepared ? Bytes : -1;
}

TFullDisk::~TFullDisk()
{
    Limit = -1;
}
