#include "platform/LoadLibrary.h"

#include <windows.h>

#include <shellapi.h>

// The arguments of main lack the characters that the system's code page doesn't have.
void* LoadArgumentLibrary(int ArgumentCount, char**)
{
    SetErrorMode(SEM_FAILCRITICALERRORS | SEM_NOGPFAULTERRORBOX); // nobody would see their messages
    return ArgumentCount == 2 ? LoadLibraryW(CommandLineToArgvW(GetCommandLineW(), &ArgumentCount)[1])
                              : nullptr;
}

void* FindFunction(void* Library, const char* Name)
{
    return reinterpret_cast<void*>(GetProcAddress(static_cast<HMODULE>(Library), Name));
}
