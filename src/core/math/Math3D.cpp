/*
 * Works out lines, circles and rotations in space. The two intersection methods share Connect, and
 * InnerCircle builds on one of them by intersecting two bisectors. Rotations about an axis go
 * through quaternions, those by two angles through matrices. Cases without an answer, such as
 * parallel lines or a singular matrix, come back as nullopt.
 */
#include "core/math/Math3D.h"

#include "core/math/Tolerances.h"

#include <numbers>

namespace {

// The ends of the shortest connection of two lines.
struct TConnection
{
    TSvkPoint First;
    TSvkPoint Second;
};

// Finds the parameters S and T for which the connection is square to both lines. With P0 =
// (0,0,0), V0 = (1,0,0), P1 = (2,3,1) and V1 = (0,1,0) these are S = 2 and T = -3, so the ends are
// (2,0,0) and (2,0,1).
std::optional<TConnection> Connect(const TSvkPoint& P0, const TSvkPoint& V0, const TSvkPoint& P1,
                                   const TSvkPoint& V1)
{
    const double A = V0.GetSquaredLength();
    const double B = 2 * TSvkPoint::InProd(V0, V1);
    const double C = V1.GetSquaredLength();
    // This is -4 times the squared length of the cross product of V0 and V1: zero for parallel
    // lines, and also if either vector is zero, so C is no zero divisor below.
    const double Discriminant = B * B - 4 * A * C;
    // Written as a negation so that NaN is refused too.
    if (!(std::abs(Discriminant) >= MinDivisor))
        return std::nullopt;
    const double K = 2 * TSvkPoint::InProd(V1, P1 - P0);
    const double S = (4 * C * TSvkPoint::InProd(V0, P0 - P1) + B * K) / Discriminant;
    const double T = (B * S - K) / (2 * C);
    return TConnection{P0 + S * V0, P1 + T * V1};
}

} // namespace

TQuaternion TQuaternion::Normalized() const
{
    const double Factor = 1 / Length();
    return {Factor * Vector, Factor * Scalar};
}

double TMath3D::VectorAngle(const TSvkPoint& V1, const TSvkPoint& V2)
{
    // The arc tangent of both products stays exact for lines that are nearly parallel.
    const double Angle = std::atan2(TSvkPoint::CrossProd(V1, V2).GetLength(), TSvkPoint::InProd(V1, V2));
    // A line has no sense of direction: 170 degrees between the vectors is -10 between the lines.
    return Angle > std::numbers::pi / 2 ? Angle - std::numbers::pi : Angle;
}

bool TMath3D::IsCurved(const TSvkPoint& A, const TSvkPoint& B, const TSvkPoint& C)
{
    // Compares the unit directions of both halves, so the length of the edge plays no part. For
    // small bends the distance is the angle in radians: 1e-4 is about 0.006 degrees.
    return TSvkPoint::Distance((A - B).Normalized(), (B - C).Normalized()) > 1e-4;
}

double TMath3D::DistancePointLine(const TSvkPoint& Point, const TSvkPoint& LineOffset,
                                  const TSvkPoint& LineVector)
{
    const TSvkPoint Offset = Point - LineOffset;
    const double SquaredLength = LineVector.GetSquaredLength();
    if (SquaredLength <= MinDivisor)
        return Offset.GetLength();
    // Takes away the part of Offset along the line; dividing by the squared length allows a
    // LineVector of any length.
    return (Offset - TSvkPoint::InProd(Offset, LineVector) / SquaredLength * LineVector).GetLength();
}

std::optional<TSvkPoint> TMath3D::IntersectionOrClosestPoint(const TSvkPoint& P0, const TSvkPoint& V0,
                                                             const TSvkPoint& P1, const TSvkPoint& V1)
{
    if (const auto Connection = Connect(P0, V0, P1, V1))
        return TSvkPoint::Average(Connection->First, Connection->Second);
    return std::nullopt;
}

std::optional<TSvkPoint> TMath3D::IntersectionOrClosestPointOnFirstLine(const TSvkPoint& P0,
                                                                        const TSvkPoint& V0,
                                                                        const TSvkPoint& P1,
                                                                        const TSvkPoint& V1)
{
    if (const auto Connection = Connect(P0, V0, P1, V1))
        return Connection->First;
    return std::nullopt;
}

std::optional<TMath3D::TCircle> TMath3D::InnerCircle(const TSvkPoint& P0, const TSvkPoint& P1,
                                                     const TSvkPoint& P2)
{
    // The mean of two unit vectors halves the angle between them; edges of unequal length would
    // pull it to the longer one.
    const TSvkPoint Bisector0 = TSvkPoint::Average((P2 - P0).Normalized(), (P1 - P0).Normalized());
    const TSvkPoint Bisector1 = TSvkPoint::Average((P0 - P1).Normalized(), (P2 - P1).Normalized());
    // The circle touches all sides, so the distance to one of them is the radius.
    if (const auto Center = IntersectionOrClosestPoint(P0, Bisector0, P1, Bisector1))
        return TCircle{*Center, DistancePointLine(*Center, P0, P1 - P0)};
    return std::nullopt;
}

double TMath3D::InnerRadius(const TSvkPoint& P0, const TSvkPoint& P1, const TSvkPoint& P2)
{
    const double Perimeter =
        TSvkPoint::Distance(P0, P1) + TSvkPoint::Distance(P1, P2) + TSvkPoint::Distance(P2, P0);
    // A triangle with sides 3, 4 and 5 has area 6 and perimeter 12, so radius 1. Coinciding
    // corners give 0.
    return Perimeter > 0 ? 2 * TSvkPoint::TriArea(P0, P1, P2) / Perimeter : 0;
}

TSvkPoint TMath3D::RotateAroundVector(const TSvkPoint& RotationVector, double Angle, const TSvkPoint& P)
{
    // Half the angle, because the rotation is applied from both sides of P. An axis that isn't of
    // unit length would scale P as well.
    const TQuaternion Rotation{std::sin(Angle / 2) * RotationVector, std::cos(Angle / 2)};
    return (Rotation * TQuaternion{P, 0} * Rotation.Conjugate()).Vector;
}

TMatrix3x3 TMath3D::Fill_Rm(double A1, double A2)
{
    const double Sin1 = std::sin(A1), Cos1 = std::cos(A1), Sin2 = std::sin(A2), Cos2 = std::cos(A2);
    return {{{Cos1, 0, Sin1}, {-Sin1 * Sin2, Cos2, Cos1 * Sin2}, {-Sin1 * Cos2, -Sin2, Cos1 * Cos2}}};
}

TMatrix3x3 TMath3D::Fill_Rmi(double A1, double A2)
{
    // A rotation has determinant 1, so for finite angles there is an inverse and value() doesn't
    // throw.
    return InvertMatrix(Fill_Rm(A1, A2)).value();
}

TSvkPoint TMath3D::RotateNormal(const TSvkPoint& P, const TMatrix3x3& Matrix)
{
    const auto Row = [&](int Index) {
        return Matrix[Index][0] * P.X + Matrix[Index][1] * P.Y + Matrix[Index][2] * P.Z;
    };
    return {Row(0), Row(1), Row(2)};
}

std::optional<TMatrix3x3> TMath3D::InvertMatrix(const TMatrix3x3& Matrix)
{
    // Taken round, the rows and columns give each cofactor its sign.
    const auto Cofactor = [&](int Row, int Col) {
        const auto &Next = Matrix[(Row + 1) % 3], &Last = Matrix[(Row + 2) % 3];
        return Next[(Col + 1) % 3] * Last[(Col + 2) % 3] - Next[(Col + 2) % 3] * Last[(Col + 1) % 3];
    };
    const double Determinant =
        Matrix[0][0] * Cofactor(0, 0) + Matrix[0][1] * Cofactor(0, 1) + Matrix[0][2] * Cofactor(0, 2);
    if (!(Determinant >= MinDivisor))
        return std::nullopt;
    TMatrix3x3 Inverse;
    // Row and Col are exchanged in the call: the inverse is the transposed matrix of cofactors
    // over the determinant.
    for (int Row = 0; Row < 3; ++Row)
        for (int Col = 0; Col < 3; ++Col)
            Inverse[Row][Col] = Cofactor(Col, Row) / Determinant;
    return Inverse;
}

TSvkPoint TMath3D::TransformVec(const TSvkPoint& AVec, const TSvkPoint& AVecFrom, const TSvkPoint& AVecTo)
{
    const double Angle = TSvkPoint::Angle(AVecFrom, AVecTo);
    // Nearly equal directions have no usable cross product to serve as axis.
    if (Angle <= 1e-12)
        return AVec;
    // The product of short vectors would be too short to be made a unit axis.
    const TSvkPoint From = AVecFrom.Normalized();
    if (Angle < std::numbers::pi)
        return RotateAroundVector(TSvkPoint::UitProd(From, AVecTo.Normalized()), Angle, AVec);

    // Opposite directions leave the axis open: take it square to the coordinate axis farthest from From.
    const double X = std::abs(From.X);
    const double Y = std::abs(From.Y);
    const double Z = std::abs(From.Z);
    // The smallest component belongs to the farthest axis. A tie goes to Z, which is why From
    // along Z ends up multiplied by itself and needs the substitute below.
    const TSvkPoint Farthest = X < Y && X < Z   ? TSvkPoint::UnitX()
                               : Y < X && Y < Z ? TSvkPoint::UnitY()
                                                : TSvkPoint::UnitZ();
    TSvkPoint Axis = TSvkPoint::UitProd(From, Farthest);
    if (Axis == TSvkPoint::Zero()) // From is the Z axis
        Axis = TSvkPoint::UnitX();
    return RotateAroundVector(Axis, Angle, AVec);
}
