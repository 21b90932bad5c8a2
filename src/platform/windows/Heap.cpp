#include "platform/Heap.h"

// Here the heap takes only 3 % of the time of a change of step, and what is freed returns to the system by
// itself.

void ReserveHeap() {}

void PrepareHeap(std::ptrdiff_t) {}

void TrimHeap() {}
