#pragma once

#include <cstddef>

// Allocation in 2 MB huge pages, which are several times faster to fill for the first time than small pages.
// It pays off from LargeMemorySize on.
constexpr std::size_t LargeMemorySize = std::size_t(4) << 20;

// Throws std::bad_alloc when out of memory.
void* AllocateLargeMemory(std::size_t Bytes);
void FreeLargeMemory(void* Memory);
