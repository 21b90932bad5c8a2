#pragma once

#include "core/math/Box.h"

#include <algorithm>
#include <array>

// The size of what one looks at in a model: arrows, symbols and distances between marks follow it. It is the
// diagonal, but a long model, such as a railway, is looked at piece by piece.
inline double ViewedSize(const TBox& Model)
{
    constexpr double LongestPiece = 2.4; // times the next largest side
    std::array Sides{Model.Max.X - Model.Min.X, Model.Max.Y - Model.Min.Y, Model.Max.Z - Model.Min.Z};
    std::ranges::sort(Sides);
    const double Length = Sides[1] > 0 ? std::min(Sides[2], LongestPiece * Sides[1]) : Sides[2];
    return TSvkPoint{Sides[0], Sides[1], Length}.GetLength();
}
