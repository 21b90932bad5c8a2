#include "platform/LargeMemory.h"

#include "platform/Heap.h"

#include <cstdlib>
#include <malloc.h>
#include <mutex>
#include <new>
#include <utility>

// Windows gives huge pages only to accounts with a special right, which users rarely have, and fresh memory
// takes longer to fill than most work on it. So what large arrays leave behind serves the next ones.
namespace {

constexpr std::size_t SmallestSize = std::size_t(1) << 19; // smaller ones the system's heap keeps itself
constexpr std::size_t MaxFree = std::size_t(1) << 30;

// Lies in the free block itself: what frees memory must not need any.
struct TFreeBlock
{
    TFreeBlock* Next;
    std::size_t Size;
};

std::mutex Guard;
TFreeBlock* FirstFree = nullptr;
std::size_t FreeSize = 0;

void* TakeFree(std::size_t Size)
{
    const std::scoped_lock Lock(Guard);
    TFreeBlock** Best = nullptr;
    for (TFreeBlock** Place = &FirstFree; *Place; Place = &(*Place)->Next)
        if ((*Place)->Size >= Size && (*Place)->Size <= Size + Size / 4 &&
            (!Best || (*Place)->Size < (*Best)->Size))
            Best = Place;
    if (!Best)
        return nullptr;
    TFreeBlock* const Block = *Best;
    *Best = Block->Next;
    FreeSize -= Block->Size;
    return Block;
}

void* Allocate(std::size_t Bytes)
{
    void* Memory = std::malloc(Bytes);
    if (!Memory) {
        TrimHeap();
        Memory = std::malloc(Bytes);
    }
    if (!Memory)
        throw std::bad_alloc();
    return Memory;
}

} // namespace

void* AllocateLargeMemory(std::size_t Bytes)
{
    void* Memory = TakeFree(Bytes);
    return Memory ? Memory : Allocate(Bytes);
}

void FreeLargeMemory(void* Memory)
{
    const std::size_t Size = _msize(Memory);
    {
        const std::scoped_lock Lock(Guard);
        if (FreeSize + Size <= MaxFree) {
            FirstFree = new (Memory) TFreeBlock{FirstFree, Size};
            FreeSize += Size;
            return;
        }
    }
    std::free(Memory);
}

void TrimHeap()
{
    const std::scoped_lock Lock(Guard);
    while (FirstFree)
        std::free(std::exchange(FirstFree, FirstFree->Next));
    FreeSize = 0;
}

// Every std::vector and other container of the program takes part.
void* operator new(std::size_t Bytes)
{
    return Bytes >= SmallestSize ? AllocateLargeMemory(Bytes) : Allocate(Bytes > 0 ? Bytes : 1);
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
