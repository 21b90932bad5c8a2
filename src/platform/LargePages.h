#pragma once

#include <cstddef>

// Memory in huge pages for the large arrays of all threads. Freed blocks are used again: the system clears
// fresh memory, which takes many times as long as the first use of it.

constexpr std::size_t LargePageSize = std::size_t(2) << 20;

// Returns null when there is no room, or no memory.
void* TakeLargePages(std::size_t Bytes);
// Returns false if the memory is not from here.
bool GiveLargePagesBack(void* Memory);
// Clears the first bytes in the background, because so many will soon be needed.
void PrepareLargePages(std::size_t Bytes);
