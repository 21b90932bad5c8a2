#pragma once

#include "core/math/Tolerances.h"

#include <cmath>

class QString;

// How an oriented triangle is crossed by a line.
enum TIntersectionType { itNoIntersection, itEntry, itExit };

// A point or vector in space. Orientation rule of the whole system: the normal of corners that run
// counter-clockwise seen from +Z points to -Z.
struct TSvkPoint
{
    double X = 0;
    double Y = 0;
    double Z = 0;

    static constexpr TSvkPoint Zero() { return {0, 0, 0}; }
    static constexpr TSvkPoint UnitX() { return {1, 0, 0}; }
    static constexpr TSvkPoint UnitY() { return {0, 1, 0}; }
    static constexpr TSvkPoint UnitZ() { return {0, 0, 1}; }

    constexpr TSvkPoint& operator+=(const TSvkPoint& P) { return *this = {X + P.X, Y + P.Y, Z + P.Z}; }
    constexpr TSvkPoint& operator-=(const TSvkPoint& P) { return *this = {X - P.X, Y - P.Y, Z - P.Z}; }
    constexpr TSvkPoint& operator*=(double Factor) { return *this = {Factor * X, Factor * Y, Factor * Z}; }
    friend constexpr TSvkPoint operator+(TSvkPoint A, const TSvkPoint& B) { return A += B; }
    friend constexpr TSvkPoint operator-(TSvkPoint A, const TSvkPoint& B) { return A -= B; }
    friend constexpr TSvkPoint operator-(const TSvkPoint& A) { return {-A.X, -A.Y, -A.Z}; }
    friend constexpr TSvkPoint operator*(double Factor, TSvkPoint A) { return A *= Factor; }

    // Equal within PointTolerance per coordinate, inclusive; IsIdenticalTo is exclusive.
    friend constexpr bool operator==(const TSvkPoint& A, const TSvkPoint& B)
    {
        return Abs(A.X - B.X) <= PointTolerance && Abs(A.Y - B.Y) <= PointTolerance &&
               Abs(A.Z - B.Z) <= PointTolerance;
    }
    constexpr bool IsIdenticalTo(const TSvkPoint& P) const
    {
        return Abs(X - P.X) < PointTolerance && Abs(Y - P.Y) < PointTolerance &&
               Abs(Z - P.Z) < PointTolerance;
    }
    bool IsFinite() const { return std::isfinite(X) && std::isfinite(Y) && std::isfinite(Z); }

    double GetLength() const { return std::sqrt(GetSquaredLength()); }
    constexpr double GetSquaredLength() const { return X * X + Y * Y + Z * Z; }
    // Leaves a vector no longer than PointTolerance unchanged.
    void SetLength(double Length)
    {
        if (const double Current = GetLength(); Current > PointTolerance)
            *this = {X * Length / Current, Y * Length / Current, Z * Length / Current};
    }
    void Normalize() { SetLength(1); }
    TSvkPoint Normalized() const
    {
        TSvkPoint Result = *this;
        Result.Normalize();
        return Result;
    }
    // Perpendicular in the X-Y plane.
    constexpr TSvkPoint Perp2D() const { return {-Y, X, 0}; }

    // "(1.0000, 2.0000, 3.0000)" in the user's number format.
    QString AsString() const;

    static constexpr TSvkPoint Average(const TSvkPoint& P1, const TSvkPoint& P2) { return 0.5 * (P1 + P2); }
    static double Distance(const TSvkPoint& P1, const TSvkPoint& P2) { return (P1 - P2).GetLength(); }
    static constexpr double InProd(const TSvkPoint& P1, const TSvkPoint& P2)
    {
        return P1.X * P2.X + P1.Y * P2.Y + P1.Z * P2.Z;
    }
    static constexpr TSvkPoint CrossProd(const TSvkPoint& P1, const TSvkPoint& P2)
    {
        return {P1.Y * P2.Z - P1.Z * P2.Y, P1.Z * P2.X - P1.X * P2.Z, P1.X * P2.Y - P1.Y * P2.X};
    }
    // Unit vector of the cross product; (0, 0, 0) for parallel vectors.
    static TSvkPoint UitProd(const TSvkPoint& P1, const TSvkPoint& P2)
    {
        return CrossProd(P1, P2).Normalized();
    }
    // Radians, 0 to pi; 0 when either vector is zero.
    static double Angle(const TSvkPoint& P1, const TSvkPoint& P2);

    static double TriArea(const TSvkPoint& P1, const TSvkPoint& P2, const TSvkPoint& P3)
    {
        return 0.5 * CrossProd(P2 - P1, P3 - P1).GetLength();
    }
    // Unit vector of (P3 - P1) x (P2 - P1); (0, 0, 1) when P1 coincides with another corner.
    static TSvkPoint TriNormal(const TSvkPoint& P1, const TSvkPoint& P2, const TSvkPoint& P3);
    // True if the three sub-triangles formed with Point exceed the triangle's area by less than Error.
    static bool PointInTri(const TSvkPoint& P1, const TSvkPoint& P2, const TSvkPoint& P3,
                           const TSvkPoint& Point, double Error = 1e-4)
    {
        return TriArea(P1, P2, Point) + TriArea(P2, P3, Point) + TriArea(P3, P1, Point) -
                   TriArea(P1, P2, P3) <
               Error;
    }
    // Intersects the triangle with the infinite line through StartPoint. Cull rejects hits on the back face.
    // CrossPoint is written only if the result is true.
    static bool TriCross(const TSvkPoint& P1, const TSvkPoint& P2, const TSvkPoint& P3,
                         const TSvkPoint& StartPoint, const TSvkPoint& Direction, TSvkPoint& CrossPoint,
                         bool Cull);
    static TIntersectionType TriCross(const TSvkPoint& P1, const TSvkPoint& P2, const TSvkPoint& P3,
                                      const TSvkPoint& StartPoint, const TSvkPoint& Direction,
                                      bool FlipNormal);
    // Volume of a tetrahedron, never negative.
    static constexpr double Volume(const TSvkPoint& P1, const TSvkPoint& P2, const TSvkPoint& P3,
                                   const TSvkPoint& P4)
    {
        return Abs(InProd(P2 - P1, CrossProd(P3 - P1, P4 - P1))) / 6;
    }

private:
    static constexpr double Abs(double Value) { return Value < 0 ? -Value : Value; }
};

using TSvkPointRec = TSvkPoint;

static_assert(sizeof(TSvkPoint) == 24);
