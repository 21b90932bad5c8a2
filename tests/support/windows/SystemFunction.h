#pragma once

#include <QDir>
#include <QString>

#include <windows.h>

// To be called also when another function has taken its place.
template <typename F> F* SystemFunction(const char* Name)
{
    return reinterpret_cast<F*>(reinterpret_cast<void*>(GetProcAddress(GetModuleHandleW(L"kernel32"), Name)));
}

// Puts another function in the place of one of the system, for this program, Qt and the C++ library.
template <typename F> bool ReplaceSystemFunction(F* Real, F* New)
{
    for (const wchar_t* Module : {static_cast<const wchar_t*>(nullptr), L"Qt6Core", L"libstdc++-6"}) {
        auto* const Base = reinterpret_cast<char*>(GetModuleHandleW(Module));
        const auto* const Header =
            reinterpret_cast<IMAGE_NT_HEADERS*>(Base + reinterpret_cast<IMAGE_DOS_HEADER*>(Base)->e_lfanew);
        const DWORD Imports =
            Header->OptionalHeader.DataDirectory[IMAGE_DIRECTORY_ENTRY_IMPORT].VirtualAddress;
        for (auto* Library = reinterpret_cast<IMAGE_IMPORT_DESCRIPTOR*>(Base + Imports); Library->Name;
             ++Library)
            for (auto** Import = reinterpret_cast<F**>(Base + Library->FirstThunk); *Import; ++Import)
                if (DWORD Access = 0;
                    *Import == Real && VirtualProtect(Import, sizeof *Import, PAGE_READWRITE, &Access))
                    *Import = New;
    }
    return true;
}

// The path of an open file, as Qt writes it.
inline QString PathOf(HANDLE File)
{
    std::wstring Path(MAX_PATH * 4, L'\0');
    Path.resize(GetFinalPathNameByHandleW(File, Path.data(), DWORD(Path.size()), 0));
    return QDir::fromNativeSeparators(QString::fromStdWString(Path));
}
