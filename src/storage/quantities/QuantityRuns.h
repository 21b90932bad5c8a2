#pragma once

#include "storage/quantities/ContourTypes.h"

#include <algorithm>
#include <initializer_list>

// Quantities with successive ordinals, or a single one. For lists such as {{ctUx, ctUtot}, ctHeight}.
struct TQuantityRun
{
    TContourType First;
    TContourType Last;

    constexpr TQuantityRun(TContourType Only) : First(Only), Last(Only) {}
    constexpr TQuantityRun(TContourType TheFirst, TContourType TheLast) : First(TheFirst), Last(TheLast) {}
};
using TQuantityRuns = std::initializer_list<TQuantityRun>;

inline bool IsIn(TContourType ContourType, TQuantityRuns Runs)
{
    return std::ranges::any_of(
        Runs, [=](const TQuantityRun& Run) { return Run.First <= ContourType && ContourType <= Run.Last; });
}
