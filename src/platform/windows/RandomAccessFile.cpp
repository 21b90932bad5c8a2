/*
 * Reads and writes a file at given positions through one handle that stays open for the object's
 * life. Read and Write go through Transfer piece by piece until the whole span is done, or throw
 * EFileAccess. A file opened only for reading is also compared with its size and time at opening,
 * before each Read, so that a change by others is noticed.
 */
#include "platform/RandomAccessFile.h"

#include "platform/ShownPath.h"
#include "platform/windows/SystemFile.h"

#include <algorithm>
#include <tuple>
#include <utility>

namespace {

[[noreturn]] void ThrowAccessError(const QString& What, const QString& FileName)
{
    throw EFileAccess(QString("File \"%2\" %1: %3").arg(What, ShownPath(FileName), qt_error_string()));
}

HANDLE HandleOf(std::intptr_t File)
{
    return reinterpret_cast<HANDLE>(File);
}

// Reads or writes at a position. Several threads may do it at once.
template <typename F> DWORD Transfer(qint64 Position, F Call)
{
    OVERLAPPED Place = {};
    // A position of 0x100000005 is split into 5 here and 1 in OffsetHigh.
    Place.Offset = DWORD(Position);
    Place.OffsetHigh = DWORD(Position >> 32);
    DWORD Size = 0;
    // Callers take 0 for failure and then ask GetLastError, so nothing may come between that
    // changes it.
    return Call(&Size, &Place) ? Size : 0;
}

// Its size, and the time of its last change.
std::pair<qint64, qint64> StateOf(HANDLE File, const QString& FileName)
{
    LARGE_INTEGER Size = {};
    FILETIME Time = {};
    if (!GetFileSizeEx(File, &Size) || !GetFileTime(File, nullptr, nullptr, &Time))
        ThrowAccessError("cannot be read", FileName);
    return {Size.QuadPart, qint64(Time.dwHighDateTime) << 32 | Time.dwLowDateTime};
}

// The calls take a DWORD as size, which a larger span could overflow; 2.5 GiB go in pieces of up
// to 1 GiB.
constexpr std::size_t MaxPiece = 1 << 30;

} // namespace

// Nobody may write while this one reads, and nobody do anything while it writes. Only who works on the server
// itself isn't stopped.
TRandomAccessFile::TRandomAccessFile(const QString& FileName, TAccess Access) : FFileName(FileName)
{
    const HANDLE File = Access == aReadWrite
                            ? OpenHandle(FileName, GENERIC_READ | GENERIC_WRITE, 0, 0)
                            : OpenHandle(FileName, GENERIC_READ, FILE_SHARE_READ | FILE_SHARE_DELETE, 0);
    if (File == INVALID_HANDLE_VALUE)
        ThrowAccessError("cannot be opened", FileName);
    FHandle = reinterpret_cast<std::intptr_t>(File);
    // The destructor doesn't run for an object whose constructor throws, so the handle must be
    // closed here.
    try {
        std::tie(FSize, FTime) = StateOf(File, FileName);
    } catch (...) {
        CloseHandle(File);
        throw;
    }
    // Zero turns off the comparison in Read, which would otherwise take this object's own writes
    // for those of another program.
    if (Access == aReadWrite)
        FTime = 0; // a server may date what is written here later
}

TRandomAccessFile::~TRandomAccessFile()
{
    CloseHandle(HandleOf(FHandle));
}

void TRandomAccessFile::Read(qint64 Position, std::span<std::byte> Target) const
{
    if (FTime != 0 && StateOf(HandleOf(FHandle), FFileName) != std::pair(FSize, FTime))
        throw EFileAccess(QString("File \"%1\" was changed by another program after it was opened.")
                              .arg(ShownPath(FFileName)));
    while (!Target.empty()) {
        const DWORD Got = Transfer(Position, [&](DWORD* Size, OVERLAPPED* Place) {
            return ReadFile(HandleOf(FHandle), Target.data(), DWORD(std::min(Target.size(), MaxPiece)), Size,
                            Place);
        });
        // With a position given, reading at the end of the file fails with this error instead of
        // succeeding with 0 bytes.
        if (Got == 0 && GetLastError() == ERROR_HANDLE_EOF)
            throw EFileAccess(QString("File \"%1\" ends too early.").arg(ShownPath(FFileName)));
        if (Got == 0)
            ThrowAccessError("cannot be read", FFileName);
        Position += Got;
        Target = Target.subspan(Got);
    }
}

void TRandomAccessFile::Write(qint64 Position, std::span<const std::byte> Source)
{
    while (!Source.empty()) {
        const DWORD Written = Transfer(Position, [&](DWORD* Size, OVERLAPPED* Place) {
            return WriteFile(HandleOf(FHandle), Source.data(), DWORD(std::min(Source.size(), MaxPiece)), Size,
                             Place);
        });
        if (Written == 0)
            ThrowAccessError("cannot be written", FFileName);
        Position += Written;
        Source = Source.subspan(Written);
    }
}
