#pragma once

#include "platform/HeldFiles.h"

#include <QString>

#include <chrono>
#include <string>
#include <utility>

#include <windows.h>

// What the sources of this folder that open files and folders have in common. Other programs hold one for a
// moment all the time: a virus scanner, a search index, the input program. So what they prevent is repeated.

constexpr std::chrono::milliseconds Patience(2000), PauseWhileHeld(50);

// A name for the system's functions, which may be of any length and have any characters.
std::wstring SystemName(const QString& Path);

// CreateFile for an existing file, which waits while others don't share it.
HANDLE OpenHandle(const QString& Path, DWORD Access, DWORD Shares, DWORD Flags,
                  std::chrono::milliseconds Patience = ::Patience, const TKeepWaiting& KeepWaiting = {});

constexpr DWORD SharesAll = FILE_SHARE_READ | FILE_SHARE_WRITE | FILE_SHARE_DELETE;

// An open file or folder. Of a link, the link itself.
class TSystemFile
{
public:
    explicit TSystemFile(const QString& Path, DWORD Access = FILE_READ_ATTRIBUTES, DWORD Shares = SharesAll,
                         const TKeepWaiting& KeepWaiting = {})
        : FHandle(OpenHandle(Path, Access, Shares, FILE_FLAG_BACKUP_SEMANTICS | FILE_FLAG_OPEN_REPARSE_POINT,
                             Patience, KeepWaiting))
    {
    }
    // Of a link, what it leads to.
    static TSystemFile FollowingLinks(const QString& Path, DWORD Access = FILE_READ_ATTRIBUTES)
    {
        return TSystemFile(OpenHandle(Path, Access, SharesAll, FILE_FLAG_BACKUP_SEMANTICS));
    }
    ~TSystemFile()
    {
        if (IsOpen())
            CloseHandle(FHandle);
    }
    Q_DISABLE_COPY_MOVE(TSystemFile)

    HANDLE Handle() const { return FHandle; }
    bool IsOpen() const { return FHandle != INVALID_HANDLE_VALUE; }
    HANDLE Release() { return std::exchange(FHandle, INVALID_HANDLE_VALUE); }

private:
    explicit TSystemFile(HANDLE Handle) : FHandle(Handle) {}

    HANDLE FHandle;
};

// Whether the disk has what was written. Not every drive can be asked.
bool FlushOpened(HANDLE File);

// Whether it leads elsewhere, as symbolic links and junctions do.
bool IsLink(HANDLE File);
bool IsSameFile(HANDLE A, HANDLE B);
bool IsOnServer(const QString& Path);

// The account that this program runs for.
SE_TOKEN_USER CurrentUser();

// Without this, nothing can take its place, as it can on other systems.
void MakeWritable(const QString& FileName);
// These need the access DELETE, and wait for others.
bool RenameOpened(HANDLE File, const QString& Name, bool IsReplacing, const TKeepWaiting& KeepWaiting = {});
bool DeleteOpened(HANDLE File);
