#pragma once

#include <cstddef>

// Memory for arrays of many megabytes in pages of two megabytes each: filling it for the first time is
// several times faster than with small pages. From LargeMemorySize on it is worth it.
constexpr std::size_t LargeMemorySize = std::size_t(4) << 20;

// Raises std::bad_alloc when there is no more.
void* AllocateLargeMemory(std::size_t Bytes);
void FreeLargeMemory(void* Memory);
