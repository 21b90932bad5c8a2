/*
 * Computes angles, triangle normals and crossings of lines with triangles. Both TriCross overloads
 * build a TSides, which tells by three signed values on which side of each edge the line runs, and
 * differ only in how they read those signs. Nothing is kept between calls.
 */
#include "core/math/SvkPoint.h"

#include "core/math/Tolerances.h"
#include "core/text/LocalNumber.h"

#include <QString>

#include <algorithm>
#include <numbers>

QString TSvkPoint::AsString() const
{
    return QStringLiteral("(%1, %2, %3)").arg(FormatFixed(X, 4), FormatFixed(Y, 4), FormatFixed(Z, 4));
}

double TSvkPoint::Angle(const TSvkPoint& P1, const TSvkPoint& P2)
{
    if (Distance(P1.Normalized(), P2.Normalized()) < 1e-12)
        return 0;
    const double Cosine = InProd(P1, P2) / (P1.GetLength() * P2.GetLength());
    // Near 1 the arc cosine is imprecise, and rounding can push the cosine past 1, where it is
    // undefined. Angles below about 1.4e-6 therefore become 0.
    if (!(Cosine < 0.999999999999)) // also NaN, from a vector of zero length
        return 0;
    if (Cosine <= -0.999999999999)
        return std::numbers::pi;
    return std::acos(Cosine);
}

TSvkPoint TSvkPoint::TriNormal(const TSvkPoint& P1, const TSvkPoint& P2, const TSvkPoint& P3)
{
    const TSvkPoint U = P2 - P1;
    const TSvkPoint W = P1 - P3;
    const double LengthU = U.GetLength(), LengthW = W.GetLength();
    if (LengthU < PointTolerance || LengthW < PointTolerance)
        return UnitZ();
    // The product of short edges is much shorter than they are.
    const TSvkPoint Product = CrossProd(U, W);
    const double Length = Product.GetLength();
    // The limit shrinks with the edges: two perpendicular edges of 1e-6 have a product of 1e-12,
    // far above their limit of 1e-22. Collinear corners return the tiny product unscaled, so the
    // result is not always a unit vector.
    if (!(Length > PointTolerance * std::min(1., LengthU * LengthW)))
        return Product;
    return {Product.X / Length, Product.Y / Length, Product.Z / Length};
}

namespace {

// On which side of each edge a line passes (Pluecker coordinates).
struct TSides
{
    double Value[3];
    bool AnyPositive = false;
    bool AnyNegative = false;

    TSides(const TSvkPoint& P1, const TSvkPoint& P2, const TSvkPoint& P3, const TSvkPoint& StartPoint,
           const TSvkPoint& Direction)
    {
        const TSvkPoint Moment = TSvkPoint::CrossProd(Direction, StartPoint);
        const auto Side = [&](const TSvkPoint& From, const TSvkPoint& To) {
            const TSvkPoint Edge = To - From;
            // Equals Direction · (Edge x (From - StartPoint)), positive for all edges when the
            // line passes inside along the normal of TriNormal.
            return TSvkPoint::InProd(Direction, TSvkPoint::CrossProd(Edge, From)) +
                   TSvkPoint::InProd(Moment, Edge);
        };
        Value[0] = Side(P2, P3);
        Value[1] = Side(P3, P1);
        Value[2] = Side(P1, P2);
        for (double S : Value) {
            AnyPositive |= S > RoundOff;
            AnyNegative |= S < -RoundOff;
        }
    }
};

} // namespace

bool TSvkPoint::TriCross(const TSvkPoint& P1, const TSvkPoint& P2, const TSvkPoint& P3,
                         const TSvkPoint& StartPoint, const TSvkPoint& Direction, TSvkPoint& CrossPoint,
                         bool Cull)
{
    const TSides Sides(P1, P2, P3, StartPoint, Direction);
    // Mixed signs mean a miss, and three values within RoundOff a line in the plane. A single zero
    // is a hit on an edge.
    if (Sides.AnyNegative ? Cull || Sides.AnyPositive : !Sides.AnyPositive)
        return false;
    const auto [A, B, C] = Sides.Value;
    // Each value weighs the corner opposite its edge. For corners (0, 0, 0), (1, 0, 0), (0, 1, 0)
    // and a line along -Z through (0.25, 0.25, 1) they are 0.5, 0.25, 0.25, giving (0.25, 0.25,
    // 0).
    CrossPoint = 1 / (A + B + C) * (A * P1 + B * P2 + C * P3);
    return true;
}

TIntersectionType TSvkPoint::TriCross(const TSvkPoint& P1, const TSvkPoint& P2, const TSvkPoint& P3,
                                      const TSvkPoint& StartPoint, const TSvkPoint& Direction,
                                      bool FlipNormal)
{
    const TSides Sides(P1, P2, P3, StartPoint, Direction);
    // Equal flags cover both misses: mixed signs and no sign at all.
    if (Sides.AnyPositive == Sides.AnyNegative)
        return itNoIntersection;
    return Sides.AnyPositive != FlipNormal ? itEntry : itExit;
}
