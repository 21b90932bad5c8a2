#include "platform/Heap.h"

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <malloc.h>
#include <sys/mman.h>
#include <thread>
#include <unistd.h>
#include <utility>

namespace {

constexpr std::ptrdiff_t HugePage = 2 << 20;
char* FirstUnprepared = nullptr; // in the reserved part of the heap

// Page by page, because the loading of libraries waits for each call.
void Prepare(char* Start, std::ptrdiff_t Size)
{
    for (std::ptrdiff_t Offset = 0; Offset < Size; Offset += HugePage)
        madvise(Start + Offset, HugePage, MADV_POPULATE_WRITE);
}

} // namespace

void ReserveHeap()
{
    // Address space only: pages count when they are used. A model of a million nodes fills half of it.
    constexpr int Reserve = 1 << 30, GrowsBy = 64 << 20;
    constexpr int UsedAtStart = 64 << 20, LargestBlock = 8 << 20;
    mallopt(M_MMAP_THRESHOLD, LargestBlock); // larger blocks return to the system when they are freed
    mallopt(M_TRIM_THRESHOLD, Reserve + Reserve / 2);
    mallopt(M_TOP_PAD, Reserve); // the heap grows by so much

    char* Start = static_cast<char*>(sbrk(0));
    void* volatile Block = std::malloc(LargestBlock / 2); // makes it grow; volatile, or the compiler omits it
    std::free(Block);
    mallopt(M_TOP_PAD, GrowsBy);
    Start += -reinterpret_cast<std::uintptr_t>(Start) % HugePage;
    const std::ptrdiff_t Size = static_cast<char*>(sbrk(0)) - Start;
    if (Size < UsedAtStart || madvise(Start, Size, MADV_HUGEPAGE) != 0)
        return;
    FirstUnprepared = Start;
    PrepareHeap(UsedAtStart);
}

void PrepareHeap(std::ptrdiff_t Size)
{
    if (!FirstUnprepared)
        return;
    Size = std::min(Size, static_cast<char*>(sbrk(0)) - FirstUnprepared) / HugePage * HugePage;
    std::thread(Prepare, std::exchange(FirstUnprepared, FirstUnprepared + Size), Size).detach();
}
