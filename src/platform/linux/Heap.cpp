#include "platform/Heap.h"

#include <algorithm>
#include <atomic>
#include <cstdint>
#include <cstdlib>
#include <limits>
#include <malloc.h>
#include <sys/mman.h>
#include <system_error>
#include <thread>
#include <unistd.h>

namespace {

constexpr std::ptrdiff_t HugePage = 2 << 20;
char* Reserved = nullptr; // the part of the heap that is made of huge pages
std::ptrdiff_t ReservedSize = 0, PreparedSize = 0;

// Writes to each page without changing it, because others may use it by now. While madvise fills a page, no
// other thread can load a library or get memory from the system.
void Fill(std::ptrdiff_t First, std::ptrdiff_t End)
{
    for (std::ptrdiff_t Offset = First; Offset < End; Offset += HugePage) {
        if (Reserved + Offset + HugePage > sbrk(0))
            return; // the heap has shrunk
        std::atomic_ref(Reserved[Offset]).fetch_or(0, std::memory_order_relaxed);
    }
}

} // namespace

void ReserveHeap()
{
    // Address space only: pages count when they are used. A model of a million nodes fills half of it.
    constexpr int Reserve = 1 << 30, GrowsBy = 64 << 20;
    constexpr int UsedAtStart = 64 << 20, LargestBlock = 8 << 20;
    mallopt(M_MMAP_THRESHOLD, LargestBlock); // larger blocks return to the system when they are freed
    mallopt(M_ARENA_MAX, 1);                 // all threads: heaps of their own would have small pages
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
    Reserved = Start;
    ReservedSize = Size / HugePage * HugePage;
    PrepareHeap(UsedAtStart);
}

void PrepareHeap(std::ptrdiff_t Size)
{
    Size = std::min(Size, ReservedSize);
    if (Size <= PreparedSize)
        return;
    try {
        std::thread(Fill, PreparedSize, Size).detach();
        PreparedSize = Size;
    } catch (const std::system_error&) {
        // Without a thread the memory is filled when it is used.
    }
}

void TrimHeap()
{
    // Its end keeps its address space, and with it the huge pages.
    malloc_trim(std::numeric_limits<std::ptrdiff_t>::max() / 2);
    PreparedSize = 0;
}
