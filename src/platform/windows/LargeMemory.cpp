#include "platform/LargeMemory.h"

#include "platform/Heap.h"

#include <bit>
#include <cstdlib>
#include <malloc.h>
#include <map>
#include <mutex>
#include <new>

// Windows gives huge pages only to accounts with a special right, which users rarely have, and fresh memory
// takes longer to fill than most work on it. So what large arrays leave behind serves the next ones.
namespace {

constexpr std::size_t SmallestSize = std::size_t(1) << 19; // smaller ones the system's heap keeps itself
constexpr std::size_t MaxFree = std::size_t(1) << 30;

std::mutex Guard;
std::size_t FreeSize = 0;

std::multimap<std::size_t, void*>& FreeBlocks()
{
    static auto& Blocks = *new std::multimap<std::size_t, void*>; // stays until the last array has gone
    return Blocks;
}

void* TakeFree(std::size_t Size)
{
    const std::scoped_lock Lock(Guard);
    const auto Found = FreeBlocks().lower_bound(Size);
    if (Found == FreeBlocks().end() || Found->first > Size + Size / 4)
        return nullptr;
    void* Memory = Found->second;
    FreeSize -= Found->first;
    FreeBlocks().erase(Found);
    return Memory;
}

} // namespace

void* AllocateLargeMemory(std::size_t Bytes)
{
    void* Memory = TakeFree(Bytes);
    if (!Memory)
        Memory = std::malloc(Bytes);
    if (!Memory) {
        TrimHeap();
        Memory = std::malloc(Bytes);
    }
    if (!Memory)
        throw std::bad_alloc();
    return Memory;
}

void FreeLargeMemory(void* Memory)
{
    const std::size_t Size = _msize(Memory);
    {
        const std::scoped_lock Lock(Guard);
        if (FreeSize + Size <= MaxFree) {
            FreeBlocks().emplace(Size, Memory);
            FreeSize += Size;
            return;
        }
    }
    std::free(Memory);
}

void TrimHeap()
{
    const std::scoped_lock Lock(Guard);
    for (const auto& [Size, Memory] : FreeBlocks())
        std::free(Memory);
    FreeBlocks().clear();
    FreeSize = 0;
}

// Every std::vector and other container of the program takes part.
void* operator new(std::size_t Bytes)
{
    if (Bytes >= SmallestSize)
        return AllocateLargeMemory(Bytes);
    void* Memory = std::malloc(Bytes > 0 ? Bytes : 1);
    if (!Memory)
        throw std::bad_alloc();
    return Memory;
}

// GCC takes them for a mistake where they are inlined.
[[gnu::noinline]] void operator delete(void* Memory) noexcept
{
    std::free(Memory);
}

[[gnu::noinline]] void operator delete(void* Memory, std::size_t Bytes) noexcept
{
    if (Bytes >= SmallestSize)
        FreeLargeMemory(Memory);
    else
        std::free(Memory);
}
