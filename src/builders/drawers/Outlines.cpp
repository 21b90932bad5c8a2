/*
 * Adds edges to a set of lines and skips those it has added before, recognised by a hash of their
 * ends and colour.
 */
#include "builders/drawers/Outlines.h"

#include <bit>

namespace {

std::uint64_t HashOf(const TSvkPoint& P)
{
    std::uint64_t Hash = 0;
    for (const double Coordinate : {P.X, P.Y, P.Z}) {
        Hash ^= std::bit_cast<std::uint64_t>(Coordinate);
        Hash = (Hash ^ Hash >> 32) * 0x9E3779B97F4A7C15;
        Hash = (Hash ^ Hash >> 29) * 0xBF58476D1CE4E5B9 + 1;
    }
    return Hash ^ Hash >> 32;
}

} // namespace

void TOutlineDrawer::DrawEdge(const TSvkPoint& Start, const TSvkPoint& End, TColor Color,
                              std::optional<double> EdgeLength)
{
    const qsizetype Before = FDrawn.size();
    // A sum is the same in either order, so an edge that the neighbouring face walks backwards is
    // found again.
    FDrawn.insert(HashOf(Start) + HashOf(End) + Color);
    if (FDrawn.size() > Before)
        FLines.AddLine(Start, End, Color, EdgeLength);
}

void TOutlineDrawer::DrawOutline(const TShapeData& Shape, std::span<const TSvkPoint> At, TColor Color)
{
    const int Count = Shape.OutsideContour.Count();
    const auto Point = [&](int Index) { return At[Shape.OutsideContour[Index % Count]]; };
    for (int Index = 0; Index < Count; ++Index) {
        const bool IsCorner = Count > 3 && Index % 2 == 0; // with a middle node after it
        const int Start = Index;
        // The middle node is skipped: a straight edge 0-1-2 becomes one line, and the loop goes on
        // at 2.
        if (IsCorner && IsStraight(Point(Index), Point(Index + 1), Point(Index + 2)))
            ++Index;
        const int Corner = Count > 3 ? Start - Start % 2 : Start;
        const int NextCorner = Count > 3 ? Corner + 2 : Corner + 1;
        // Both halves of a bent edge 2-3-4 get the full distance from 2 to 4.
        DrawEdge(Point(Start), Point(Index + 1), Color,
                 TSvkPoint::Distance(Point(Corner), Point(NextCorner)));
    }
}
