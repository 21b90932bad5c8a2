#pragma once

#include "core/math/SvkPoint.h"
#include "storage/quantities/SharedEnums.h"

#include <optional>

// The definition of a cut: what a mouse tool or a text command produces and a stored view keeps. The default
// is a finite horizontal cut at height 0 with Y up.
struct TCrossSectionPoints
{
    TCrossSectionType CSType = cstHorizontal;
    // A horizontal cut keeps its height in P1; only a free cut uses P3.
    TSvkPoint P1{}, P2{}, P3{};
    bool IsYUP = true;
    bool IsInfinite = false;

    bool IsLine() const { return CSType == cst2D || CSType == cst3DLine; }
    bool operator==(const TCrossSectionPoints&) const = default;
};

inline TCrossSectionPoints CrossSectionPointsHorizontal(bool IsYUP, double Height)
{
    return {.P1 = IsYUP ? TSvkPoint{0, Height, 0} : TSvkPoint{0, 0, Height}, .IsYUP = IsYUP};
}
inline TCrossSectionPoints CrossSectionPointsVertical(const TSvkPoint& P1, const TSvkPoint& P2, bool IsYUP,
                                                      bool IsInfinite)
{
    return {.CSType = cstVertical, .P1 = P1, .P2 = P2, .IsYUP = IsYUP, .IsInfinite = IsInfinite};
}
inline TCrossSectionPoints CrossSectionPointsFree(const TSvkPoint& P1, const TSvkPoint& P2,
                                                  const TSvkPoint& P3)
{
    return {.CSType = cstFree, .P1 = P1, .P2 = P2, .P3 = P3};
}
inline TCrossSectionPoints CrossSectionPoints2D(const TSvkPoint& P1, const TSvkPoint& P2, bool IsInfinite)
{
    return {.CSType = cst2D, .P1 = P1, .P2 = P2, .IsInfinite = IsInfinite};
}
inline TCrossSectionPoints CrossSectionPoints3DLine(const TSvkPoint& P1, const TSvkPoint& P2, bool IsInfinite)
{
    return {.CSType = cst3DLine, .P1 = P1, .P2 = P2, .IsInfinite = IsInfinite};
}

// The name of a type and its numbers, separated by blanks: "cstHorizontal -2.5", two points for the vertical
// and line types, three for "cstFree". Nothing for any other text.
std::optional<TCrossSectionPoints> StrToCrossSectionPoints(const QString& Text, bool IsYUP);
