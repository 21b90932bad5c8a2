#pragma once

#include "core/RawVector.h"
#include "core/math/Box.h"
#include "core/tasks/Tasks.h"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <limits>

// Copies on all processors: the first write to fresh memory costs more than the copy itself.
template <typename T> void AppendNumbers(TRawVector<T>& Numbers, std::span<const T> Others)
{
    constexpr std::int64_t MinimumPerRange = 1 << 18;
    const std::size_t Start = Numbers.size();
    Numbers.resize(Start + Others.size());
    ParallelFor(
        std::ssize(Others),
        [&](std::int64_t First, std::int64_t End) {
            std::copy(Others.begin() + First, Others.begin() + End, Numbers.begin() + Start + First);
        },
        MinimumPerRange);
}

// Widens Box by points in an array of floats, Stride floats apart and relative to Origin. Skips NaN and
// infinite points.
inline void ExpandByPackedPoints(TBox& Box, const float* Points, std::size_t Count, std::size_t Stride,
                                 const TSvkPoint& Origin)
{
    constexpr float Infinity = std::numeric_limits<float>::infinity();
    float Min[3] = {Infinity, Infinity, Infinity};
    float Max[3] = {-Infinity, -Infinity, -Infinity};
    for (const float* P = Points; P != Points + Count * Stride; P += Stride) {
        if (!std::isfinite(P[0]) || !std::isfinite(P[1]) || !std::isfinite(P[2]))
            continue;
        for (int Axis = 0; Axis < 3; ++Axis) {
            Min[Axis] = P[Axis] < Min[Axis] ? P[Axis] : Min[Axis];
            Max[Axis] = P[Axis] > Max[Axis] ? P[Axis] : Max[Axis];
        }
    }
    if (Min[0] > Max[0])
        return;
    Box.ExpandToContain(Origin + TSvkPoint{Min[0], Min[1], Min[2]});
    Box.ExpandToContain(Origin + TSvkPoint{Max[0], Max[1], Max[2]});
}
