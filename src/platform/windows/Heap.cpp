#include "platform/Heap.h"

// The system's heap takes only 3 % of the time of a change of step. TrimHeap is with the large arrays.

void ReserveHeap() {}

void PrepareHeap(std::ptrdiff_t) {}
