#include "platform/LargeMemory.h"

#include <cstdlib>
#include <new>

// Windows gives huge pages only to accounts with a special right, which users rarely have.
void* AllocateLargeMemory(std::size_t Bytes)
{
    void* Memory = std::malloc(Bytes);
    if (!Memory)
        throw std::bad_alloc();
    return Memory;
}

void FreeLargeMemory(void* Memory)
{
    std::free(Memory);
}
