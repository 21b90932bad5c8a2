#include "platform/Heap.h"

#include <cstdint>
#include <cstdlib>
#include <malloc.h>
#include <sys/mman.h>
#include <thread>
#include <unistd.h>

void ReserveHeap()
{
    constexpr int Reserve = 128 << 20, UsedAtStart = 64 << 20, LargestBlock = 8 << 20, HugePage = 2 << 20;
    mallopt(M_MMAP_THRESHOLD, LargestBlock); // larger blocks return to the system when they are freed
    mallopt(M_TRIM_THRESHOLD, 2 * Reserve);
    mallopt(M_TOP_PAD, Reserve); // the heap grows by so much

    char* Start = static_cast<char*>(sbrk(0));
    void* volatile Block = std::malloc(LargestBlock / 2); // makes it grow; volatile, or the compiler omits it
    std::free(Block);
    Start += -reinterpret_cast<std::uintptr_t>(Start) % HugePage;
    const std::ptrdiff_t Size = static_cast<char*>(sbrk(0)) - Start;
    if (Size < UsedAtStart || madvise(Start, Size, MADV_HUGEPAGE) != 0)
        return;
    // Page by page, because the loading of libraries waits for each call.
    std::thread([Start] {
        for (int Offset = 0; Offset < UsedAtStart; Offset += HugePage)
            madvise(Start + Offset, HugePage, MADV_POPULATE_WRITE);
    }).detach();
}
