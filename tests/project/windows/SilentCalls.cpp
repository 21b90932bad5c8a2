/*
 * Puts wrappers around three Windows file functions, so that a call first hands its path to LookAt
 * or WaitForAnswer and then goes on to the real function with unchanged arguments.
 */
#include "../SilentDrive.h"

#include "support/windows/SystemFunction.h"

namespace {

const auto RealAttributes = SystemFunction<decltype(GetFileAttributesExW)>("GetFileAttributesExW");
const auto RealOpen = SystemFunction<decltype(CreateFileW)>("CreateFileW");
const auto RealSpace = SystemFunction<decltype(GetDiskFreeSpaceExW)>("GetDiskFreeSpaceExW");

std::string NameOf(const wchar_t* Path)
{
    return QDir::fromNativeSeparators(QString::fromWCharArray(Path)).toStdString();
}

BOOL WINAPI GetAttributes(const wchar_t* Path, GET_FILEEX_INFO_LEVELS Level, void* Result)
{
    LookAt(NameOf(Path));
    return RealAttributes(Path, Level, Result);
}

HANDLE WINAPI Open(const wchar_t* Path, DWORD Access, DWORD Shares, SECURITY_ATTRIBUTES* Rights,
                   DWORD Creation, DWORD Flags, HANDLE Template)
{
    LookAt(NameOf(Path));
    return RealOpen(Path, Access, Shares, Rights, Creation, Flags, Template);
}

BOOL WINAPI GetSpace(const wchar_t* Path, ULARGE_INTEGER* Own, ULARGE_INTEGER* All, ULARGE_INTEGER* Free)
{
    WaitForAnswer(NameOf(Path));
    return RealSpace(Path, Own, All, Free);
}

// Runs before the tests, as part of static initialization. Variables of one file are initialized
// in the order of their definition, so the real functions above are already looked up here. A
// failed replacement stops the ones after it.
[[maybe_unused]] const bool IsPrepared = ReplaceSystemFunction(RealAttributes, &GetAttributes) &&
                                         ReplaceSystemFunction(RealOpen, &Open) &&
                                         ReplaceSystemFunction(RealSpace, &GetSpace);

} // namespace
