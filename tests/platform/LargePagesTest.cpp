#include "platform/LargePages.h"

#include <gtest/gtest.h>

#include <cstdint>
#include <numeric>
#include <random>
#include <span>
#include <thread>
#include <vector>

namespace {

// Each block holds what was written to it, whatever other threads take and give back meanwhile.
TEST(TakeLargePages, GivesEveryBlockMemoryOfItsOwn)
{
    PrepareLargePages(16 * LargePageSize);
    std::vector<std::jthread> Threads;
    for (std::uint32_t Seed = 0; Seed < 6; ++Seed)
        Threads.emplace_back([Seed] {
            std::mt19937 Random(Seed);
            std::vector<std::span<std::uint64_t>> Blocks;
            for (std::uint64_t Round = 0; Round < 60; ++Round) {
                const std::size_t Bytes = LargePageSize / 2 + Random() % (3 * LargePageSize);
                auto* Memory = static_cast<std::uint64_t*>(TakeLargePages(Bytes));
                ASSERT_TRUE(Memory);
                ASSERT_EQ(reinterpret_cast<std::uintptr_t>(Memory) % LargePageSize, 0);
                Blocks.emplace_back(Memory, Bytes / sizeof(*Memory));
                std::iota(Blocks.back().begin(), Blocks.back().end(), (Seed * 100 + Round) << 32);
                const auto Block = Blocks.begin() + Random() % Blocks.size();
                for (std::size_t Index = 1; Index < Block->size(); ++Index)
                    ASSERT_EQ((*Block)[Index], (*Block)[0] + Index);
                if (Blocks.size() < 4)
                    continue;
                EXPECT_TRUE(GiveLargePagesBack(Block->data()));
                Blocks.erase(Block);
            }
            for (const auto Block : Blocks)
                EXPECT_TRUE(GiveLargePagesBack(Block.data()));
        });
}

TEST(TakeLargePages, UsesFreedMemoryAgain)
{
    void* First = TakeLargePages(10 * LargePageSize);
    EXPECT_TRUE(GiveLargePagesBack(First));
    void* Second = TakeLargePages(4 * LargePageSize);
    EXPECT_EQ(Second, First);
    EXPECT_TRUE(GiveLargePagesBack(Second));
}

TEST(TakeLargePages, RefusesWhatIsTooMuchOrNotItsOwn)
{
    EXPECT_EQ(TakeLargePages(SIZE_MAX), nullptr);
    EXPECT_EQ(TakeLargePages(0), nullptr);
    int Number = 0;
    EXPECT_FALSE(GiveLargePagesBack(&Number));
    EXPECT_FALSE(GiveLargePagesBack(nullptr));
}

} // namespace
