#pragma once

#include "core/tasks/Tasks.h"

#include <cstddef>

// Reserves room in a large std::vector that is filled next. The first write to fresh memory takes many times
// as long as later ones, so the processors share it.
template <typename TVector> void ReserveInParallel(TVector& Vector, std::size_t Count)
{
    if (Count <= Vector.capacity())
        return;
    Vector.reserve(Count);
    constexpr std::size_t PageSize = 4096;
    constexpr std::int64_t MinimumPerRange = 1024;
    auto* Memory = reinterpret_cast<volatile std::byte*>(Vector.data() + Vector.size());
    const std::size_t Bytes = (Count - Vector.size()) * sizeof(typename TVector::value_type);
    ParallelFor(
        std::int64_t(Bytes / PageSize),
        [&](std::int64_t First, std::int64_t End) {
            for (std::int64_t Page = First; Page < End; ++Page)
                Memory[Page * PageSize] = std::byte(0);
        },
        MinimumPerRange);
}
