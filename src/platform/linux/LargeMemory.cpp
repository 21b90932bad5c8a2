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

// Every std::vector and other container of the program gets its large arrays in huge pages, too. The address
// sanitizer has operators of its own. GCC 14 takes them for a mistake where only one of them is inlined.
#ifndef __SANITIZE_ADDRESS__

[[gnu::noinline]] void* operator new(std::size_t Bytes)
{
    if (Bytes >= LargeMemorySize)
        return AllocateLargeMemory(Bytes);
    void* Memory = std::malloc(Bytes > 0 ? Bytes : 1);
    if (!Memory)
        throw std::bad_alloc();
    return Memory;
}

void operator delete(void* Memory) noexcept
{
    std::free(Memory);
}

[[gnu::noinline]] void operator delete(void* Memory, std::size_t) noexcept
{
    std::free(Memory);
}

#endif
