#pragma once

#include "core/math/SvkPoint.h"

#include <array>
#include <optional>

// A rotation in space: a vector part and a scalar.
struct TQuaternion
{
    TSvkPoint Vector;
    double Scalar = 0;

    double Length() const { return std::sqrt(Vector.GetSquaredLength() + Scalar * Scalar); }
    constexpr TQuaternion Conjugate() const { return {-Vector, Scalar}; }
    TQuaternion Normalized() const;
    friend constexpr TQuaternion operator*(const TQuaternion& A, const TQuaternion& B)
    {
        return {B.Scalar * A.Vector + A.Scalar * B.Vector + TSvkPoint::CrossProd(A.Vector, B.Vector),
                A.Scalar * B.Scalar - TSvkPoint::InProd(A.Vector, B.Vector)};
    }
};

using TMatrix3x3 = std::array<std::array<double, 3>, 3>; // row by row

// Lines, circles and rotations in space. What needs only points (lengths, products, areas, volumes) belongs
// to TSvkPoint.
class TMath3D
{
public:
    static constexpr TSvkPoint Interpolate(const TSvkPoint& P1, const TSvkPoint& P2, double Fraction)
    {
        return P1 + Fraction * (P2 - P1);
    }
    // Angle between two lines in radians: the angle between the vectors up to pi/2, and that angle minus pi
    // (negative) beyond.
    static double VectorAngle(const TSvkPoint& V1, const TSvkPoint& V2);
    // Whether an edge from A to C with mid-side point B is curved.
    static bool IsCurved(const TSvkPoint& A, const TSvkPoint& B, const TSvkPoint& C);

    // Distance to the infinite line, or to LineOffset if LineVector is zero.
    static double DistancePointLine(const TSvkPoint& Point, const TSvkPoint& LineOffset,
                                    const TSvkPoint& LineVector);
    // The intersection of the lines P0 + s V0 and P1 + t V1, or the middle of their shortest connection.
    // Returns nullopt if they are nearly parallel; that tolerance is absolute, so pass directions of about
    // unit length.
    static std::optional<TSvkPoint> IntersectionOrClosestPoint(const TSvkPoint& P0, const TSvkPoint& V0,
                                                               const TSvkPoint& P1, const TSvkPoint& V1);
    // The same, but the end of the connection that lies on the first line.
    static std::optional<TSvkPoint> IntersectionOrClosestPointOnFirstLine(const TSvkPoint& P0,
                                                                          const TSvkPoint& V0,
                                                                          const TSvkPoint& P1,
                                                                          const TSvkPoint& V1);

    struct TCircle
    {
        TSvkPoint Center;
        double Radius = 0;
    };
    // The inscribed circle of a triangle; nullopt if the corners are collinear.
    static std::optional<TCircle> InnerCircle(const TSvkPoint& P0, const TSvkPoint& P1, const TSvkPoint& P2);
    static double InnerRadius(const TSvkPoint& P0, const TSvkPoint& P1, const TSvkPoint& P2);

    // P rotated by Angle (radians, right-hand rule) about a unit vector.
    static TSvkPoint RotateAroundVector(const TSvkPoint& RotationVector, double Angle, const TSvkPoint& P);
    // The rotation by A1 about the Y axis (Z towards X), then by A2 about the X axis (Z towards Y). Fill_Rmi
    // is its inverse.
    static TMatrix3x3 Fill_Rm(double A1, double A2);
    static TMatrix3x3 Fill_Rmi(double A1, double A2);
    static TSvkPoint RotateNormal(const TSvkPoint& P, const TMatrix3x3& Matrix);
    // Returns nullopt if the determinant is below MinDivisor, so also for a reflection.
    static std::optional<TMatrix3x3> InvertMatrix(const TMatrix3x3& Matrix);
    // AVec rotated by the rotation that takes the direction AVecFrom to AVecTo.
    static TSvkPoint TransformVec(const TSvkPoint& AVec, const TSvkPoint& AVecFrom, const TSvkPoint& AVecTo);
};
