/*
 * Loads the library that is the program's only argument and finds functions in it.
 */
#include "platform/LoadLibrary.h"

#include <dlfcn.h>
#include <unistd.h>

void* LoadArgumentLibrary(int ArgumentCount, char* Arguments[])
{
    // Unless SIGALRM is handled, it ends the program after 20 seconds, even if loading hangs.
    alarm(20);
    return ArgumentCount == 2 ? dlopen(Arguments[1], RTLD_LAZY) : nullptr;
}

void* FindFunction(void* Library, const char* Name)
{
    return dlsym(Library, Name);
}
