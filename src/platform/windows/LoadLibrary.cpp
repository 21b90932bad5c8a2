#include "platform/LoadLibrary.h"

#include <csignal>

#include <windows.h>

#include <shellapi.h>

namespace {
void (*ReturnFromLibrary)(int) = nullptr;

LONG WINAPI OnException(EXCEPTION_POINTERS*)
{
    ReturnFromLibrary(0);
    return EXCEPTION_CONTINUE_SEARCH; // never comes here
}

// Programs of 32 bits list their handlers of exceptions. A call that never ended has left its own there, on a
// part of the stack that others use by now.
void RestoreHandlers()
{
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Warray-bounds" // takes the thread's own data for address 0
    auto& Handlers = reinterpret_cast<NT_TIB*>(NtCurrentTeb())->ExceptionList;
#pragma GCC diagnostic pop
    static const auto OwnHandlers = Handlers;
    Handlers = OwnHandlers;
}
} // namespace

// The arguments of main lack the characters that the system's code page doesn't have.
void* LoadArgumentLibrary(int ArgumentCount, char**)
{
    SetErrorMode(SEM_FAILCRITICALERRORS | SEM_NOGPFAULTERRORBOX); // nobody would see their messages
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

// The library may have set a filter of its own, and each signal counts once.
void ReturnOnException(void (*Return)(int))
{
    RestoreHandlers();
    ReturnFromLibrary = Return;
    SetUnhandledExceptionFilter(OnException);
    std::signal(SIGABRT, Return); // where exceptions of GCC end
}

void EndProcess()
{
    TerminateProcess(GetCurrentProcess(), 0);
    __builtin_unreachable();
}
