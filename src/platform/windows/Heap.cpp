#include "platform/Heap.h"

// The heap of Windows grows by itself and has no huge pages.

void ReserveHeap() {}

void PrepareHeap(std::ptrdiff_t) {}

void TrimHeap() {}
