#pragma once

#include <QString>

#include <string>

#include <windows.h>

// What the sources of this folder that open files and folders have in common.

// A name for the system's functions, which may be of any length and have any characters.
std::wstring SystemName(const QString& Path);

// Repeats a call for two seconds, as long as it fails because another program has the file open.
template <typename F> bool RepeatWhileHeld(F Call)
{
    constexpr int Pause = 50; // ms
    for (int Try = 0;; ++Try) {
        if (Call())
            return true;
        const DWORD Reason = GetLastError();
        const bool IsHeld = Reason == ERROR_SHARING_VIOLATION || Reason == ERROR_LOCK_VIOLATION ||
                            Reason == ERROR_ACCESS_DENIED || Reason == ERROR_USER_MAPPED_FILE ||
                            Reason == ERROR_DELETE_PENDING || Reason == ERROR_DIR_NOT_EMPTY;
        if (!IsHeld || Try == 2000 / Pause) {
            SetLastError(Reason);
            return false;
        }
        Sleep(Pause);
    }
}

// An open file or folder, or link to one: what is opened is the link itself.
class TSystemFile
{
public:
    static constexpr DWORD SharesAll = FILE_SHARE_READ | FILE_SHARE_WRITE | FILE_SHARE_DELETE;

    // Shares: what others may do with it meanwhile. If they do something else, this waits for them.
    explicit TSystemFile(const QString& Path, DWORD Access = FILE_READ_ATTRIBUTES, DWORD Shares = SharesAll);
    ~TSystemFile();
    Q_DISABLE_COPY_MOVE(TSystemFile)

    HANDLE Handle() const { return FHandle; }
    bool IsOpen() const { return FHandle != INVALID_HANDLE_VALUE; }
    HANDLE Release() { return std::exchange(FHandle, INVALID_HANDLE_VALUE); }

private:
    HANDLE FHandle;
};

// Whether it leads elsewhere, as symbolic links and junctions do.
bool IsLink(HANDLE File);
bool IsSameFile(HANDLE A, HANDLE B);

// These need the access DELETE. Other programs may go on reading what is replaced or deleted, if they allow
// it.
bool RenameOpened(HANDLE File, const QString& Name, bool IsReplacing);
bool DeleteOpened(HANDLE File);
