#pragma once

#include <cstddef>

// Gives the heap huge pages, which are several times faster to fill for the first time. From there come the
// small blocks and those of windows, pictures and the OpenGL driver; AllocateLargeMemory serves the large
// arrays. Call it first in main: the memory of the first windows is prepared while Qt and the driver load.
void ReserveHeap();
// Fills its first bytes in the background, because so many will soon be needed.
void PrepareHeap(std::ptrdiff_t Size);
// Returns to the system what is free in it, after much was freed.
void TrimHeap();
