#include "platform/LargePages.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <cstdint>
#include <mutex>
#include <sys/mman.h>
#include <system_error>
#include <thread>
#include <utility>

namespace {

constexpr std::size_t PageCount = 32768; // 64 GB of address space; only what is in use is memory
constexpr std::size_t MostSparePages = 256;

enum class TPage : std::uint8_t {
    Fresh,
    Spare, // free, but still memory
    Used
};

// Without constructors: containers with static lifetime may come first.
constinit std::atomic<char*> Start = nullptr; // set once
constinit std::mutex Lock;                    // guards what follows
std::array<TPage, PageCount> Pages;
std::array<std::uint32_t, PageCount> BlockSizes; // in pages, at the first page of each block
std::size_t SpareCount = 0, PreparedCount = 0;

bool Reserve()
{
    static constinit bool IsTried = false;
    if (std::exchange(IsTried, true))
        return Start != nullptr;
    void* Memory = mmap(nullptr, (PageCount + 1) * LargePageSize, PROT_NONE,
                        MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE, -1, 0);
    if (Memory == MAP_FAILED)
        return false;
    char* Aligned = static_cast<char*>(Memory);
    Aligned += -reinterpret_cast<std::uintptr_t>(Aligned) % LargePageSize;
    madvise(Aligned, PageCount * LargePageSize, MADV_HUGEPAGE);
    Start = Aligned;
    return true;
}

// Fails when so much can't be had.
bool MakeUsable(std::size_t First, std::size_t Count)
{
    return mprotect(Start + First * LargePageSize, Count * LargePageSize, PROT_READ | PROT_WRITE) == 0;
}

// The lowest free pages in a row; PageCount if there are none.
std::size_t FindRoom(std::size_t Count)
{
    std::size_t First = 0;
    for (std::size_t Next = 0; Next < PageCount; ++Next)
        if (Pages[Next] == TPage::Used)
            First = Next + 1;
        else if (Next + 1 - First == Count)
            return First;
    return PageCount;
}

} // namespace

void* TakeLargePages(std::size_t Bytes)
{
    const std::size_t Count = Bytes / LargePageSize + (Bytes % LargePageSize != 0);
    const std::lock_guard Guard(Lock);
    if (Count == 0 || Count > PageCount || !Reserve())
        return nullptr;
    const std::size_t First = FindRoom(Count);
    if (First == PageCount)
        return nullptr;
    const auto Block = Pages.begin() + First;
    const std::size_t Spare = std::count(Block, Block + Count, TPage::Spare);
    if (Spare < Count && !MakeUsable(First, Count))
        return nullptr;
    SpareCount -= Spare;
    std::fill_n(Block, Count, TPage::Used);
    BlockSizes[First] = std::uint32_t(Count);
    return Start + First * LargePageSize;
}

bool GiveLargePagesBack(void* Memory)
{
    const char* FirstPage = Start.load(std::memory_order_acquire);
    const auto Offset =
        reinterpret_cast<std::uintptr_t>(Memory) - reinterpret_cast<std::uintptr_t>(FirstPage);
    if (!FirstPage || Offset >= PageCount * LargePageSize)
        return false;
    const std::lock_guard Guard(Lock);
    const std::size_t First = Offset / LargePageSize, Count = BlockSizes[First];
    const bool IsKept = SpareCount + Count <= MostSparePages;
    if (IsKept)
        SpareCount += Count;
    else
        madvise(Memory, Count * LargePageSize, MADV_DONTNEED);
    std::fill_n(Pages.begin() + First, Count, IsKept ? TPage::Spare : TPage::Fresh);
    return true;
}

void PrepareLargePages(std::size_t Bytes)
{
    const std::size_t Count = std::min(Bytes / LargePageSize, PageCount);
    std::size_t Prepared;
    {
        const std::lock_guard Guard(Lock);
        if (Count <= PreparedCount || !Reserve() || !MakeUsable(0, Count))
            return;
        Prepared = std::exchange(PreparedCount, Count);
    }
    constexpr std::size_t ThreadCount = 3;
    for (std::size_t Thread = 0; Thread < ThreadCount; ++Thread)
        try {
            std::thread([=] {
                for (std::size_t Page = Prepared + Thread; Page < Count; Page += ThreadCount)
                    madvise(Start + Page * LargePageSize, LargePageSize, MADV_POPULATE_WRITE);
            }).detach();
        } catch (const std::system_error&) {
            return; // then the first use clears them
        }
}
