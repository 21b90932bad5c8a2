/*
 * Keeps the points of a polygon and derives its middle, its normal and its intersection with a
 * line. All changes of the number of points go through Resize, which moves them between the small
 * array in the object and the vector.
 */
#include "core/math/Poly.h"

#include "core/math/Math3D.h"
#include "core/math/Tolerances.h"

#include <algorithm>
#include <limits>

TPoly::TPoly(std::span<const TSvkPoint> Points)
{
    Resize(int(Points.size()));
    std::ranges::copy(Points, Data());
}

// FMany is filled only while there are more than InPlaceCount points. Growing within FFew leaves
// old values in the new places, so the caller must write them.
void TPoly::Resize(int Count)
{
    if (Count > InPlaceCount) {
        if (FMany.empty())
            FMany.assign(FFew.begin(), FFew.begin() + FCount);
        FMany.resize(Count);
    } else if (!FMany.empty()) {
        std::copy_n(FMany.begin(), Count, FFew.begin());
        FMany.clear();
    }
    FCount = Count;
}

// Grows the polygon up to Index. The pointer holds until the number of points changes, which may
// move them.
TSvkPoint* TPoly::GetItems(int Index)
{
    if (Index < 0)
        return nullptr;
    while (FCount <= Index)
        Add({});
    return Data() + Index;
}

void TPoly::Add(const TSvkPoint& Point)
{
    const TSvkPoint Copy = Point; // it may be one of ours
    Resize(FCount + 1);
    Data()[FCount - 1] = Copy;
}

void TPoly::RemoveLast()
{
    if (FCount > 0)
        Resize(FCount - 1);
}

void TPoly::Clear()
{
    Resize(0);
}

void TPoly::Reverse()
{
    std::ranges::reverse(Points());
}

void TPoly::RemoveDuplicates()
{
    // Far from the origin computed points have fewer decimals.
    const auto AreSame = [](const TSvkPoint& A, const TSvkPoint& B) {
        // At 1e6 from the origin this is about 1.8e-9.
        const double Rounding = 8 * std::numeric_limits<double>::epsilon() * A.GetLength();
        return A.IsIdenticalTo(B) || TSvkPoint::Distance(A, B) < Rounding;
    };
    // Backwards, a removal shifts only points already compared. The first point is compared with
    // the last, as the outline is closed.
    for (int Index = FCount - 1; Index >= 0; --Index) {
        // Fetched anew each time, because RemoveLast may move the points.
        TSvkPoint* const P = Data();
        if (AreSame(P[Index], P[Index > 0 ? Index - 1 : FCount - 1])) {
            std::copy(P + Index + 1, P + FCount, P + Index);
            RemoveLast();
        }
    }
}

TSvkPoint TPoly::GetMidPoint() const
{
    TSvkPoint Sum;
    for (const TSvkPoint& Point : *this)
        Sum += Point;
    return FCount > 0 ? 1.0 / FCount * Sum : Sum;
}

std::optional<TSvkPoint> TPoly::GetNormal() const
{
    // Beyond six points every second one is a mid-side point, which adds nothing but noise.
    const int Step = FCount > 6 ? 2 : 1;
    std::optional<TSvkPoint> V0;
    for (int Index = Step; Index < FCount; Index += Step) {
        const TSvkPoint Edge = (*this)[Index] - (*this)[0];
        if (Edge.GetLength() < PointTolerance)
            continue;
        if (!V0) {
            V0 = Edge;
            continue;
        }
        // Far from the origin the coordinates' own rounding turns an edge by more than the fixed bound.
        const TSvkPoint& P0 = (*this)[0];
        const double Rounding = 4 * std::numeric_limits<double>::epsilon() * P0.GetLength() /
                                std::min(V0->GetLength(), Edge.GetLength());
        if (std::abs(TMath3D::VectorAngle(*V0, Edge)) >= std::max(RoundOff, Rounding)) {
            // Seen from the side where the points run anticlockwise, this normal points away:
            // (0,0,0), (1,0,0), (1,1,0) give (0,0,-1).
            const TSvkPoint Normal = TSvkPoint::CrossProd(Edge, *V0);
            return 1 / Normal.GetLength() * Normal;
        }
    }
    return std::nullopt;
}

// Meets the plane of the polygon; whether the point is inside the outline isn't tested. A line
// nearly parallel to the plane gives the zero point, not nullopt.
std::optional<TSvkPoint> TPoly::IntersectPoint(const TSvkPoint& StartPoint, const TSvkPoint& Direction) const
{
    const auto Normal = GetNormal();
    if (!Normal)
        return std::nullopt;
    const double Slope = TSvkPoint::InProd(Direction, *Normal);
    if (std::abs(Slope) < MinDivisor)
        return TSvkPoint::Zero();
    return StartPoint + TSvkPoint::InProd((*this)[0] - StartPoint, *Normal) / Slope * Direction;
}
