#pragma once

#include "core/math/SvkPoint.h"
#include "model/elements/ShapeData.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>

// Point location and shape quality for triangles and tetrahedra. A point is located in a soil element or
// structure through the sub-simplices that cover it.

// Tolerance for an area or volume: Stated for elements of ordinary size, relative to Measure for very small
// and very large ones.
inline double Tolerance(double Stated, double Measure)
{
    return std::max(std::min(Stated, 1e-4 * Measure), 1e-12 * Measure);
}

// Barycentric coordinates of a point in a simplex; a negative weight means outside.
template <std::size_t N> struct TWeights
{
    std::array<double, N> Weight{};
    double Measure = 0; // area or volume of the simplex

    // Inside if the sub-simplices formed with the point add up to the whole.
    bool IsInside(double StatedTolerance) const
    {
        double Sum = 0;
        for (const double Part : Weight)
            Sum += std::abs(Part);
        return Measure > 0 && (Sum - 1) * Measure < Tolerance(StatedTolerance, Measure);
    }
};

inline TWeights<3> TriangleWeights(const TSvkPoint& A, const TSvkPoint& B, const TSvkPoint& C,
                                   const TSvkPoint& P)
{
    const TSvkPoint Normal = TSvkPoint::CrossProd(B - A, C - A);
    const double Square = Normal.GetSquaredLength();
    const double OfB = TSvkPoint::InProd(Normal, TSvkPoint::CrossProd(P - A, C - A)) / Square;
    const double OfC = TSvkPoint::InProd(Normal, TSvkPoint::CrossProd(B - A, P - A)) / Square;
    return {{1 - OfB - OfC, OfB, OfC}, std::sqrt(Square) / 2};
}

inline TWeights<4> TetrahedronWeights(const TSvkPoint& A, const TSvkPoint& B, const TSvkPoint& C,
                                      const TSvkPoint& D, const TSvkPoint& P)
{
    const auto Determinant = [](const TSvkPoint& U, const TSvkPoint& V, const TSvkPoint& W) {
        return TSvkPoint::InProd(U, TSvkPoint::CrossProd(V, W));
    };
    const double Whole = Determinant(B - A, C - A, D - A);
    const double OfB = Determinant(P - A, C - A, D - A) / Whole;
    const double OfC = Determinant(B - A, P - A, D - A) / Whole;
    const double OfD = Determinant(B - A, C - A, P - A) / Whole;
    return {{1 - OfB - OfC - OfD, OfB, OfC, OfD}, std::abs(Whole) / 6};
}

// The local position of a point, from the first simplex that contains it.
template <typename TSimplices, typename TWeigh>
std::optional<TLocalPos> Locate(const TSimplices& Simplices, const TShapeData& Shape, TWeigh Weigh)
{
    for (const auto& Corners : Simplices) {
        const auto Weights = Weigh(Corners);
        if (!Weights.IsInside(1e-5))
            continue;
        TLocalPos Result;
        for (std::size_t Index = 0; Index < Weights.Weight.size(); ++Index)
            Result = Result + Weights.Weight[Index] * Shape.Locations[Corners[Index]];
        return Result;
    }
    return std::nullopt;
}

// (b + c - a)(c + a - b)(a + b - c) / abc: 1 for an equilateral triangle.
inline double TriangleQ(const TSvkPoint& P1, const TSvkPoint& P2, const TSvkPoint& P3)
{
    const double A = TSvkPoint::Distance(P1, P2), B = TSvkPoint::Distance(P2, P3),
                 C = TSvkPoint::Distance(P3, P1);
    const double Product = A * B * C;
    return Product > 0 ? (B + C - A) * (C + A - B) * (A + B - C) / Product : 0;
}

inline double SmallestAngle(const TSvkPoint& P1, const TSvkPoint& P2, const TSvkPoint& P3)
{
    return std::min({TSvkPoint::Angle(P2 - P1, P3 - P1), TSvkPoint::Angle(P3 - P2, P1 - P2),
                     TSvkPoint::Angle(P1 - P3, P2 - P3)});
}
