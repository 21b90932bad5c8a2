/*
 * Lets writing and copying fail as on a full disk when a file would grow beyond a limit. The
 * object sets the limit and its destructor lifts it, while the replaced system functions stay and
 * pass calls on. The limit applies to each file's own size, not to the sum of all files.
 */
#include "support/FullDisk.h"

#include "support/windows/SystemFunction.h"

#include <algorithm>

namespace {

const auto RealWrite = SystemFunction<decltype(WriteFile)>("WriteFile");
const auto RealCopy = SystemFunction<decltype(CopyFileExW)>("CopyFileExW");
qint64 Limit = -1; // none

// Writes what fits, like the system. The next attempt fails.
BOOL WINAPI WriteUpToLimit(HANDLE File, const void* Bytes, DWORD Size, DWORD* Written, OVERLAPPED* Place)
{
    LARGE_INTEGER Position = {};
    if (Limit >= 0 && GetFileType(File) == FILE_TYPE_DISK &&
        SetFilePointerEx(File, {}, &Position, FILE_CURRENT) && Position.QuadPart + Size > Limit) {
        // With a limit of 100, writing 30 bytes at position 90 writes 10. The next attempt starts
        // at 100, has 0 bytes left and fails.
        Size = DWORD(std::max<qint64>(Limit - Position.QuadPart, 0));
        if (Size == 0) {
            SetLastError(ERROR_DISK_FULL);
            return FALSE;
        }
    }
    return RealWrite(File, Bytes, Size, Written, Place);
}

BOOL WINAPI CopyUpToLimit(const wchar_t* From, const wchar_t* To, LPPROGRESS_ROUTINE Progress, void* Data,
                          BOOL* IsCancelled, DWORD Flags)
{
    WIN32_FILE_ATTRIBUTE_DATA Info = {};
    // A file that is too large fails before the copy begins, so no part of it is written.
    if (Limit < 0 || !GetFileAttributesExW(From, GetFileExInfoStandard, &Info) || Info.nFileSizeLow <= Limit)
        return RealCopy(From, To, Progress, Data, IsCancelled, Flags);
    SetLastError(ERROR_DISK_FULL);
    return FALSE;
}

} // namespace

const QString TFullDisk::Reason = qt_error_string(ERROR_DISK_FULL);

TFullDisk::TFullDisk(qint64 Bytes)
{
    static const bool IsPrepared =
        ReplaceSystemFunction(RealWrite, &WriteUpToLimit) && ReplaceSystemFunction(RealCopy, &CopyUpToLimit);
    Limit = IsPrepared ? Bytes : -1;
}

TFullDisk::~TFullDisk()
{
    Limit = -1;
}
