#include "platform/LoadLibrary.h"

#include <windows.h>

#include <shellapi.h>

namespace {
DWORD WINAPI EndLater(void* IsRunning)
{
    SetEvent(IsRunning);
    Sleep(20'000);
    return TerminateProcess(GetCurrentProcess(), 1);
}
} // namespace

// The arguments of main lack the characters that the system's code page doesn't have.
void* LoadArgumentLibrary(int ArgumentCount, char**)
{
    SetErrorMode(SEM_FAILCRITICALERRORS | SEM_NOGPFAULTERRORBOX); // nobody would see their messages
    // No thread begins while a library is loaded, so this one must run before.
    const HANDLE IsRunning = CreateEventW(nullptr, FALSE, FALSE, nullptr);
    if (CreateThread(nullptr, 0, EndLater, IsRunning, 0, nullptr))
        WaitForSingleObject(IsRunning, INFINITE);
    // What the library needs lies beside it, not in the current folder, which may be anybody's.
    SetDllDirectoryW(L"");
    return ArgumentCount == 2 ? LoadLibraryExW(CommandLineToArgvW(GetCommandLineW(), &ArgumentCount)[1],
                                               nullptr, LOAD_WITH_ALTERED_SEARCH_PATH)
                              : nullptr;
}

void* FindFunction(void* Library, const char* Name)
{
    return reinterpret_cast<void*>(GetProcAddress(static_cast<HMODULE>(Library), Name));
}
