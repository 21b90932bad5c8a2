/*
 * Shifts the file times that the program reads, by a number of seconds that a callback chooses for
 * each path. The first object swaps two system functions for ones that call the real function and
 * then change its result. These stay in place when an object ends; its destructor only clears the
 * callback, after which they add 0.
 */
#include "support/FileTimes.h"

#include "support/windows/SystemFunction.h"

#include <cstring>
#include <mutex>

namespace {

const auto RealByHandle =
    SystemFunction<decltype(GetFileInformationByHandleEx)>("GetFileInformationByHandleEx");
const auto RealByName = SystemFunction<decltype(GetFileAttributesExW)>("GetFileAttributesExW");
std::mutex Guard;
std::function<int(const QString& Path)> Shift;

template <typename... TTimes> void ShiftTimes(const QString& Path, TTimes&... Times)
{
    const std::scoped_lock Lock(Guard);
    // Both kinds of file time count steps of 100 ns, so a shift of 2 seconds adds 20'000'000.
    const qint64 Ticks = Shift ? Shift(Path) * qint64(10'000'000) : 0;
    const auto Add = [&](auto& Time) {
        LARGE_INTEGER Sum = {};
        // Copied as bytes, because a FILETIME consists of two halves and need not be aligned like
        // a 64-bit number.
        std::memcpy(&Sum, &Time, sizeof Sum);
        Sum.QuadPart += Ticks;
        std::memcpy(&Time, &Sum, sizeof Sum);
    };
    (Add(Times), ...);
}

BOOL WINAPI GetByHandle(HANDLE File, FILE_INFO_BY_HANDLE_CLASS Kind, void* Result, DWORD Size)
{
    if (!RealByHandle(File, Kind, Result, Size))
        return FALSE;
    // Result has this type only for FileBasicInfo, so nothing may be read through Info for another
    // kind.
    if (auto* const Info = static_cast<FILE_BASIC_INFO*>(Result); Kind == FileBasicInfo)
        ShiftTimes(PathOf(File), Info->CreationTime, Info->LastWriteTime, Info->ChangeTime);
    return TRUE;
}

BOOL WINAPI GetByName(const wchar_t* Name, GET_FILEEX_INFO_LEVELS Level, void* Result)
{
    if (!RealByName(Name, Level, Result))
        return FALSE;
    auto* const Info = static_cast<WIN32_FILE_ATTRIBUTE_DATA*>(Result);
    ShiftTimes(QDir::fromNativeSeparators(QString::fromWCharArray(Name)), Info->ftCreationTime,
               Info->ftLastWriteTime);
    return TRUE;
}

} // namespace

TShiftedFileTimes::TShiftedFileTimes(std::function<int(const QString& Path)> SecondsOf)
{
    static const bool IsPrepared =
        ReplaceSystemFunction(RealByHandle, &GetByHandle) && ReplaceSystemFunction(RealByName, &GetByName);
    const std::scoped_lock Lock(Guard);
    if (IsPrepared)
        Shift = std::move(SecondsOf);
}

TShiftedFileTimes::~TShiftedFileTimes()
{
    const std::scoped_lock Lock(Guard);
    Shift = nullptr;
}
