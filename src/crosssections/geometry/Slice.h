#pragma once

#include "crosssections/geometry/CutFrame.h"
#include "model/elements/ShapeData.h"

#include <span>

// The corners of an element, whose edges count as straight.
using TCorners = TShortList<TSvkPoint, 6>;

// Where the corners of an element lie, apart from those in the plane.
enum class TSliceSide : std::uint8_t { Within, Behind, InFront, Both };

// Where the elements lie whose sides the frame shows: TCutFrame::SideToShow.
TSliceSide SliceSideToShow(const TCutFrame& Frame);

// What the plane of a frame (in 2D: its line) has in common with one element. The frame's ends are ignored.
struct TSlice
{
    // Corners in the plane and crossings of edges, each once, in the order of the edges. A twisted wedge has
    // the most, 7; ClipAtEnds adds some.
    TShortList<TSvkPoint, 12> Points;
    TSliceSide Side = TSliceSide::Within;
    std::uint8_t CornersInPlane = 0; // one bit per corner

    bool HasCorner(int Corner) const { return (CornersInPlane >> Corner & 1) != 0; }
};

TSlice SliceOf(const TCutFrame& Frame, const TCorners& Corners, std::span<const TEdge> Edges);

// Cuts off what lies beyond the ends of the frame. The points are those of a line or around a convex polygon;
// none are left if it only touches an end. Returns whether the slice reached beyond one.
bool ClipAtEnds(TSlice& Slice, const TCutFrame& Frame);

// The edges of a line (2 corners), a triangle or a quadrilateral.
std::span<const TEdge> ContourEdges(int CornerCount);

// The unit normal of a flat polygon, by the right-hand rule; nothing if it is no wider than Tolerance.
std::optional<TSvkPoint> PolygonNormal(const TCorners& Corners, double Tolerance);

// The mean of a list of points that is not empty.
template <typename TPoints> TSvkPoint CenterOf(const TPoints& Points)
{
    TSvkPoint Sum;
    for (const TSvkPoint& Point : Points)
        Sum += Point - Points[0];
    return Points[0] + 1.0 / Points.Count() * Sum;
}

double DistanceToSegment(const TSvkPoint& P, const TSvkPoint& From, const TSvkPoint& To);

// A direction that no mesh follows: points that are apart lie apart along it.
inline constexpr TSvkPoint Skew{0.7236067977, 0.5257311121, 0.4472135955};

// For every point the index of another one within Tolerance, or -1. Matches are mutual. Sides are matched by
// position, not by nodes, because an interface doubles the nodes between two elements.
std::vector<int> MatchPoints(std::span<const TSvkPoint> Points, double Tolerance);
