#include "platform/LargeMemory.h"

#include <cstdlib>
#include <new>
#include <sys/mman.h>

void* AllocateLargeMemory(std::size_t Bytes)
{
    constexpr std::size_t PageSize = std::size_t(2) << 20;
    if (Bytes > static_cast<std::size_t>(-1) - PageSize)
        throw std::bad_alloc();
    const std::size_t Size = (Bytes + PageSize - 1) / PageSize * PageSize;
    void* Memory = std::aligned_alloc(PageSize, Size);
    if (!Memory)
        throw std::bad_alloc();
    madvise(Memory, Size, MADV_HUGEPAGE);
    return Memory;
}

void FreeLargeMemory(void* Memory)
{
    std::free(Memory);
}
