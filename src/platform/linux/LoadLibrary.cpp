#include "platform/LoadLibrary.h"

#include <dlfcn.h>

void* LoadArgumentLibrary(int ArgumentCount, char* Arguments[])
{
    return ArgumentCount == 2 ? dlopen(Arguments[1], RTLD_LAZY) : nullptr;
}

void* FindFunction(void* Library, const char* Name)
{
    return dlsym(Library, Name);
}
