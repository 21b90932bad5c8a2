#include "platform/SharedLock.h"

#include "platform/SaveFile.h"
#include "platform/windows/SystemFile.h"

#include <QFileInfo>

struct TSharedLock::TFile
{
    const HANDLE Handle;
    ~TFile() { CloseHandle(Handle); }
};

// Nobody else can open the file, and it goes with its handle, also when the program is killed.
TSharedLock::TSharedLock(const QString& FileName)
{
    const std::wstring Name = SystemName(FileName + ".lock");
    for (int Tries = std::chrono::seconds(3) / PauseWhileHeld; Tries > 0; --Tries) {
        // Of a link that somebody has put there, the link itself goes, not the file behind it.
        const HANDLE File = CreateFileW(
            Name.c_str(), GENERIC_WRITE | DELETE, 0, nullptr, OPEN_ALWAYS,
            FILE_ATTRIBUTE_HIDDEN | FILE_FLAG_DELETE_ON_CLOSE | FILE_FLAG_OPEN_REPARSE_POINT, nullptr);
        const DWORD Problem = File == INVALID_HANDLE_VALUE ? GetLastError() : ERROR_SUCCESS;
        FIsFree = Problem != ERROR_SHARING_VIOLATION;
        if (!Problem)
            FFile.reset(new TFile{File});
        // On a share, Windows also denies access to a lock for a moment after it was removed. Some servers
        // always do, because malicious programs write files of such names.
        if (FIsFree && (Problem != ERROR_ACCESS_DENIED || !CanWriteIn(QFileInfo(FileName).path())))
            break;
        Sleep(PauseWhileHeld.count());
    }
}

TSharedLock::~TSharedLock() = default;
