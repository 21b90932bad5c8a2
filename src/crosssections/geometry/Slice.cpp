#include "crosssections/geometry/Slice.h"

#include "core/math/Math3D.h"

#include <QtGlobal>

#include <algorithm>

TSliceSide SliceSideToShow(const TCutFrame& Frame)
{
    return TSvkPoint::InProd(Frame.SideToShow(), Frame.Normal) < 0 ? TSliceSide::Behind : TSliceSide::InFront;
}

TSlice SliceOf(const TCutFrame& Frame, const TCorners& Corners, std::span<const TEdge> Edges)
{
    TSlice Slice;
    std::array<double, 6> Distances{};
    bool IsBehind = false, IsInFront = false;
    for (int Corner = 0; Corner < Corners.Count(); ++Corner) {
        const double Distance = Distances[Corner] = Frame.DistanceTo(Corners[Corner]);
        if (std::abs(Distance) <= Frame.Tolerance)
            Slice.CornersInPlane |= 1 << Corner;
        else
            (Distance < 0 ? IsBehind : IsInFront) = true;
    }
    if (IsBehind)
        Slice.Side = IsInFront ? TSliceSide::Both : TSliceSide::Behind;
    else if (IsInFront)
        Slice.Side = TSliceSide::InFront;

    const auto Add = [&](const TSvkPoint& Point) {
        if (std::ranges::none_of(Slice.Points, [&](const TSvkPoint& Other) {
                return (Point - Other).GetSquaredLength() <= Frame.Tolerance * Frame.Tolerance;
            }))
            Slice.Points.Add(Point);
    };
    for (const auto [From, To] : Edges) {
        if (Slice.HasCorner(From))
            Add(Corners[From]);
        if (Slice.HasCorner(To))
            Add(Corners[To]);
        if (!Slice.HasCorner(From) && !Slice.HasCorner(To) && Distances[From] * Distances[To] < 0)
            Add(TMath3D::Interpolate(Corners[From], Corners[To],
                                     Distances[From] / (Distances[From] - Distances[To])));
    }
    return Slice;
}

namespace {

// Inside is how far a point lies on the side that is kept.
template <typename F> bool Clip(TSlice& Slice, double Tolerance, F Inside)
{
    const auto Points = Slice.Points;
    if (std::ranges::all_of(Points, [&](const TSvkPoint& P) { return Inside(P) >= -Tolerance; }))
        return false;
    Slice.Points = {};
    if (std::ranges::none_of(Points, [&](const TSvkPoint& P) { return Inside(P) > Tolerance; }))
        return true;
    for (int Index = 0; Index < Points.Count(); ++Index) {
        const TSvkPoint &P = Points[Index], &Next = Points[(Index + 1) % Points.Count()];
        const double AtP = Inside(P), AtNext = Inside(Next);
        if (AtP >= -Tolerance)
            Slice.Points.Add(P);
        // The two points of a line have one crossing, not one for each way.
        const bool IsWayBack = Points.Count() == 2 && Index == 1;
        if (std::min(AtP, AtNext) < -Tolerance && std::max(AtP, AtNext) > Tolerance && !IsWayBack)
            Slice.Points.Add(TMath3D::Interpolate(P, Next, AtP / (AtP - AtNext)));
    }
    return true;
}

} // namespace

bool ClipAtEnds(TSlice& Slice, const TCutFrame& Frame)
{
    const bool IsBeforeStart =
        Clip(Slice, Frame.Tolerance, [&](const TSvkPoint& P) { return Frame.Along(P) - Frame.Start; });
    const bool IsBehindEnd =
        Clip(Slice, Frame.Tolerance, [&](const TSvkPoint& P) { return Frame.End - Frame.Along(P); });
    return IsBeforeStart || IsBehindEnd;
}

std::span<const TEdge> ContourEdges(int CornerCount)
{
    static constexpr TEdge Triangle[] = {{0, 1}, {1, 2}, {2, 0}};
    static constexpr TEdge Quadrilateral[] = {{0, 1}, {1, 2}, {2, 3}, {3, 0}};
    Q_ASSERT(CornerCount >= 2 && CornerCount <= 4);
    if (CornerCount == 4)
        return Quadrilateral;
    return {Triangle, CornerCount == 3 ? 3u : 1u};
}

std::optional<TSvkPoint> PolygonNormal(const TCorners& Corners, double Tolerance)
{
    TSvkPoint Sum;
    double Size = 0;
    for (int Corner = 1; Corner < Corners.Count(); ++Corner) {
        Sum += TSvkPoint::CrossProd(Corners[Corner - 1] - Corners[0], Corners[Corner] - Corners[0]);
        Size = std::max(Size, TSvkPoint::Distance(Corners[Corner], Corners[0]));
    }
    const double Length = Sum.GetLength();
    return Length > Tolerance * Size ? std::optional(1 / Length * Sum) : std::nullopt;
}

double DistanceToSegment(const TSvkPoint& P, const TSvkPoint& From, const TSvkPoint& To)
{
    const double Square = (To - From).GetSquaredLength();
    const double Fraction = Square > 0 ? TSvkPoint::InProd(P - From, To - From) / Square : 0;
    return TSvkPoint::Distance(P, TMath3D::Interpolate(From, To, std::clamp(Fraction, 0.0, 1.0)));
}

std::vector<int> MatchPoints(std::span<const TSvkPoint> Points, double Tolerance)
{
    // Sorted along Skew, coinciding points are neighbours.
    std::vector<std::pair<double, int>> Order;
    Order.reserve(Points.size());
    for (const TSvkPoint& Point : Points)
        Order.emplace_back(TSvkPoint::InProd(Skew, Point - Points[0]), int(Order.size()));
    std::ranges::sort(Order);

    std::vector<int> Match(Points.size(), -1);
    for (auto First = Order.begin(); First != Order.end(); ++First) {
        const int A = First->second;
        for (auto Next = First + 1;
             Match[A] < 0 && Next != Order.end() && Next->first - First->first <= Tolerance; ++Next)
            if (const int B = Next->second;
                Match[B] < 0 && TSvkPoint::Distance(Points[A], Points[B]) <= Tolerance) {
                Match[A] = B;
                Match[B] = A;
            }
    }
    return Match;
}
