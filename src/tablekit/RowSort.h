#pragma once

#include "tablekit/RowMap.h"

#include <span>

struct TSortKey
{
    TRawVector<double> Values; // by data row, ordered by CompareValues
    bool Ascending = true;
};

// Returns RowMap with its first Count positions sorted, the first key being the primary one.
//
// The sort is a quicksort around the middle row, in which the later position of two equal rows is the
// smaller. That fixes the order of equal rows, whatever the number of threads.
TRowMap QuickSortRows(const TRowMap& RowMap, int Count, std::span<const TSortKey> Keys,
                      const TTableProgress& Progress = {});
