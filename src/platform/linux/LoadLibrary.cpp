#include "platform/LoadLibrary.h"

#include <csignal>
#include <initializer_list>

#include <dlfcn.h>
#include <unistd.h>

void* LoadArgumentLibrary(int ArgumentCount, char* Arguments[])
{
    return ArgumentCount == 2 ? dlopen(Arguments[1], RTLD_LAZY) : nullptr;
}

void* FindFunction(void* Library, const char* Name)
{
    return dlsym(Library, Name);
}

void ReturnOnException(void (*Return)(int))
{
    struct sigaction Action = {};
    Action.sa_handler = Return;
    Action.sa_flags = SA_NODEFER;
    // What C++ throws ends in the last.
    for (const int Signal : {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT})
        sigaction(Signal, &Action, nullptr);
}

void EndProcess()
{
    _exit(0);
}
