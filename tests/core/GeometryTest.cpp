/*
 * Pins down the conventions of the vector, polygon, box, matrix and screen functions with cases
 * that can be worked out by hand. Most checks build on the unit vectors O, X, Y and Z and on
 * ExpectNear, which compares two points by their distance. Signs, sides and index rules are fixed
 * here, and so are the answers for degenerate input such as points on one line, parallel lines or
 * a matrix without an inverse.
 */
#include "core/math/Box.h"
#include "core/math/Math2D.h"
#include "core/math/Math3D.h"
#include "core/math/Poly.h"
#include "core/math/ScreenGeometry.h"

#include <gtest/gtest.h>

#include <numbers>
#include <random>

// Measures the distance instead of using ==, because == on points has a bound of its own that
// would hide differences up to that size.
static void ExpectNear(const TSvkPoint& Actual, const TSvkPoint& Expected, double Tolerance = 1e-12)
{
    EXPECT_LE(TSvkPoint::Distance(Actual, Expected), Tolerance)
        << Actual.X << " " << Actual.Y << " " << Actual.Z;
}

constexpr double Pi = std::numbers::pi;
constexpr TSvkPoint O{0, 0, 0}, X{1, 0, 0}, Y{0, 1, 0}, Z{0, 0, 1};

TEST(SvkPoint, ZeroVectorsKeepTheirValueAndGiveNoAngle)
{
    // A zero vector has no direction; it stays zero instead of turning into NaN by a division by
    // its length.
    EXPECT_EQ(O.Normalized().GetLength(), 0);
    EXPECT_EQ(TSvkPoint::UitProd(X, 2 * X).GetLength(), 0);
    // The same 0 is given for parallel vectors, so the result does not tell a missing direction
    // from an equal one.
    EXPECT_EQ(TSvkPoint::Angle(O, X), 0);
    EXPECT_EQ(TSvkPoint::Angle(X, 3 * X), 0);
    EXPECT_EQ(TSvkPoint::Angle(X, -2 * X), Pi);
    EXPECT_NEAR(TSvkPoint::Angle(X, Y), Pi / 2, 1e-15);
}

TEST(SvkPoint, EqualityIncludesTheBoundAndIdentityExcludesIt)
{
    const TSvkPoint Near{1e-10, 0, 0};
    EXPECT_TRUE(Near == O);
    EXPECT_FALSE(Near.IsIdenticalTo(O));
}

TEST(SvkPoint, NormalOfCounterClockwiseCornersPointsDown)
{
    // The cross product of X and Y is +Z, so TriNormal has the opposite sign of the right-hand
    // rule.
    ExpectNear(TSvkPoint::TriNormal(O, X, Y), -Z);
    // Two equal corners span no plane, and Z is the answer then.
    ExpectNear(TSvkPoint::TriNormal(X, X, Y), Z);
    ExpectNear(*TPoly{O, X, Y}.GetNormal(), -Z);
}

TEST(SvkPoint, LineThroughTriangle)
{
    const TSvkPoint Above{0.2, 0.3, 1}, Below{0.2, 0.3, -1}, Foot{0.2, 0.3, 0};
    TSvkPoint Cross;
    // TriNormal of O, X, Y is -Z and this line runs along it. With true as last argument this
    // overload accepts a line in that sense and refuses one that runs against it.
    EXPECT_TRUE(TSvkPoint::TriCross(O, X, Y, Above, -Z, Cross, true));
    ExpectNear(Cross, Foot);
    // Running along TriNormal is an entry. The flag of this overload swaps the two sides, so the
    // same line becomes an exit.
    EXPECT_EQ(TSvkPoint::TriCross(O, X, Y, Above, -Z, false), itEntry);
    EXPECT_EQ(TSvkPoint::TriCross(O, X, Y, Above, -Z, true), itExit);

    // Cleared so that the check below cannot pass on the point left by the first call.
    Cross = O;
    EXPECT_FALSE(TSvkPoint::TriCross(O, X, Y, Below, Z, Cross, true));
    EXPECT_TRUE(TSvkPoint::TriCross(O, X, Y, Below, Z, Cross, false));
    ExpectNear(Cross, Foot);
    EXPECT_EQ(TSvkPoint::TriCross(O, X, Y, Below, Z, false), itExit);

    EXPECT_TRUE(TSvkPoint::TriCross(O, X, Y, Above, Z, Cross, false)) << "the whole line counts";
    EXPECT_FALSE(TSvkPoint::TriCross(O, X, Y, Foot, X, Cross, false))
        << "a line in the plane crosses nothing";
    // The line meets the plane at (2, 2, 0), outside the triangle, where x + y may be at most 1.
    EXPECT_EQ(TSvkPoint::TriCross(O, X, Y, {2, 2, 1}, -Z, false), itNoIntersection);
    EXPECT_TRUE(TSvkPoint::PointInTri(O, X, Y, Foot));
    EXPECT_FALSE(TSvkPoint::PointInTri(O, X, Y, {0.6, 0.6, 0}));
    EXPECT_NEAR(TSvkPoint::Volume(O, X, Y, Z), 1.0 / 6, 1e-15);
}

TEST(Math3D, Rotations)
{
    ExpectNear(TMath3D::RotateAroundVector(Z, Pi / 2, X), Y);
    // TransformVec applies the turn that takes the second argument to the third. From X to Y that
    // is a turn about Z, so Z itself stays put.
    ExpectNear(TMath3D::TransformVec(Z, X, Y), Z);
    ExpectNear(TMath3D::TransformVec(Z, Y, Y), Z);
    ExpectNear(TMath3D::TransformVec(X, 1e-5 * X, 1e-6 * Y), Y); // directions as short as displacements
    // Opposite directions always have an axis, also along Z.
    for (const TSvkPoint& From : {X, Y, Z, TSvkPoint{1, 1, 5}, TSvkPoint{0.1, 2, 2}})
        ExpectNear(TMath3D::TransformVec(From, From, -From), -From);
}

TEST(Math3D, LinesAndCircles)
{
    ExpectNear(*TMath3D::IntersectionOrClosestPoint({-1, 2, 0}, X, {3, 0, 0}, Y), {3, 2, 0});
    // These lines do not meet. Their closest points are (3, 0, 0) and (3, 0, 4), and the answer is
    // the middle between them; the next call gives the one on the first line.
    ExpectNear(*TMath3D::IntersectionOrClosestPoint(O, X, {3, 0, 4}, Y), {3, 0, 2});
    ExpectNear(*TMath3D::IntersectionOrClosestPointOnFirstLine(O, X, {3, 0, 4}, Y), {3, 0, 0});
    EXPECT_FALSE(TMath3D::IntersectionOrClosestPoint(O, X, Y, X));
    EXPECT_NEAR(TMath3D::DistancePointLine({5, 3, 4}, O, 2 * X), 5, 1e-14);
    // A zero vector as third argument leaves no line, and the distance to O is given: the root of
    // 9 + 16.
    EXPECT_NEAR(TMath3D::DistancePointLine({0, 3, 4}, O, O), 5, 1e-14);

    // A triangle with sides 3, 4 and 5 has area 6 and half perimeter 6, so the radius is 6 / 6 =
    // 1. The circle touches both axes, which puts its centre at (1, 1).
    const auto Circle = TMath3D::InnerCircle(O, 3 * X, 4 * Y);
    ExpectNear(Circle->Center, {1, 1, 0});
    EXPECT_NEAR(Circle->Radius, 1, 1e-12);
    EXPECT_NEAR(TMath3D::InnerRadius(O, 3 * X, 4 * Y), 1, 1e-14);
    EXPECT_FALSE(TMath3D::InnerCircle(O, X, 2 * X));

    EXPECT_TRUE(TMath3D::IsCurved(O, {0.5, 0.01, 0}, X));
    EXPECT_FALSE(TMath3D::IsCurved(O, {0.5, 0, 0}, X));
    // The directions are 135 degrees apart; the result is that of the same line taken the other
    // way, -45 degrees.
    EXPECT_NEAR(TMath3D::VectorAngle(X, {-1, 1, 0}), -Pi / 4, 1e-15);
}

// The first three points of a quadratic face lie on one line but for rounding, which must not give a normal.
TEST(Poly, NormalOfSixNodeFacesIsThatOfTheCorners)
{
    // The fixed seed lets a failing round be repeated.
    std::mt19937 Random(7);
    std::uniform_real_distribution<double> Coordinate(-1, 1);
    const auto Point = [&] { return TSvkPoint{Coordinate(Random), Coordinate(Random), Coordinate(Random)}; };
    for (const double Distance : {0.0, 1e3, 5e5}) {
        // Neighbouring doubles near 5e5 are about 6e-11 apart, against 1e-13 near 1e3, so the
        // farthest faces get a wider tolerance.
        const double Tolerance = Distance > 1e3 ? 1e-6 : 1e-9;
        for (int Round = 0; Round < 20000; ++Round) {
            const TSvkPoint Place = Distance * Point();
            const TSvkPoint A = Place + Point(), B = Place + Point(), C = Place + Point();
            // In a thin triangle the same rounding turns the normal much further, so those are
            // skipped.
            if (TSvkPoint::TriArea(A, B, C) < 0.1)
                continue;
            const TPoly Face{A, TSvkPoint::Average(A, B), B, TSvkPoint::Average(B, C),
                             C, TSvkPoint::Average(C, A)};
            const auto Normal = Face.GetNormal();
            ASSERT_TRUE(Normal);
            ASSERT_LE(TSvkPoint::Distance(*Normal, TSvkPoint::TriNormal(A, B, C)), Tolerance) << Distance;
        }
    }
}

TEST(Poly, MidSidePointsOfEightNodeFacesDontDecideTheNormal)
{
    // The corners, at the even places, lie in z = 0 and the points between them at z = 9. A normal
    // from the first three points would be tilted.
    const TPoly Face{O, {0.5, 0, 9}, X, {1, 0.5, 9}, {1, 1, 0}, {0.5, 1, 9}, Y, {0, 0.5, 9}};
    ExpectNear(*Face.GetNormal(), -Z);
}

TEST(Poly, PointsOnOneLineHaveNoPlane)
{
    const TPoly Line{O, X, 2 * X, -1 * X};
    EXPECT_FALSE(Line.GetNormal());
    EXPECT_FALSE(Line.IntersectPoint(Z, -Z));
    // From z = 5 with steps of -2 the plane is reached after 2.5 steps. The point (3, 4, 0) lies
    // far outside the triangle, so it is the plane that is cut, not the face.
    ExpectNear(*TPoly{O, X, Y}.IntersectPoint({3, 4, 5}, {0, 0, -2}), {3, 4, 0});
    // A line parallel to the plane gives O, not an empty result, so a caller cannot see from the
    // result that nothing was cut.
    ExpectNear(*TPoly{O, X, Y}.IntersectPoint({3, 4, 5}, X), O);
}

TEST(Poly, GrowsPastTheEndAndBeyondItsOwnPlaces)
{
    TPoly Poly{X, Y};
    // Asking for place 5 of two points makes the polygon six long and fills the new places with
    // zeros. A negative index gives null instead.
    ExpectNear(*Poly.GetItems(5), O);
    EXPECT_EQ(Poly.Count(), 6);
    EXPECT_EQ(Poly.GetItems(-1), nullptr);
    ExpectNear(*Poly.GetItems(11), O);
    ExpectNear(Poly[1], Y);
    // Twelve places by now: X, Y and ten zeros, so each of the two sums of 1 is divided by 12.
    ExpectNear(Poly.GetMidPoint(), {1.0 / 12, 1.0 / 12, 0});

    Poly.RemoveDuplicates(); // only one of the ten zeros is left
    EXPECT_EQ(Poly.Count(), 3);
    Poly.Reverse();
    ExpectNear(Poly[2], X);

    TPoly Ring{O, X, Y, O};
    Ring.RemoveDuplicates();
    EXPECT_EQ(Ring.Count(), 3);
    // A lone point is not kept, so code after RemoveDuplicates cannot count on at least one point.
    TPoly Single{X};
    Single.RemoveDuplicates();
    EXPECT_EQ(Single.Count(), 0);
}

TEST(Box, GrowsWithFinitePointsOnly)
{
    TBox Box;
    EXPECT_TRUE(Box.IsEmpty());
    EXPECT_FALSE(Box.Contains(O));
    // One coordinate that is not finite is enough to ignore the whole point.
    Box.ExpandToContain({std::nan(""), 1, 1});
    EXPECT_TRUE(Box.IsEmpty());
    Box.ExpandToContain({1, 2, 3});
    EXPECT_EQ(Box.Diagonal(), 0);
    EXPECT_TRUE(Box.Contains({1, 2, 3}));
    Box.ExpandToContain({3, 4, 4});
    // The corners (1, 2, 3) and (3, 4, 4) differ by 2, 2 and 1, and the root of 4 + 4 + 1 is 3.
    EXPECT_NEAR(Box.Diagonal(), 3, 1e-15);
    ExpectNear(Box.CenterPoint(), {2, 3, 3.5});
}

TEST(Math2D, ThreePointsHaveACircle)
{
    // The circle is found in x and y alone; the z of the result is that of the second point.
    EXPECT_EQ(TMath2D::ComputeCircleMidpoint({0, 0, 0}, {1, 1, 7}, {2, 0, 0}), (TSvkPoint{1, 0, 7}));
    EXPECT_EQ(TMath2D::ComputeCircleMidpoint({0, 0, 0}, {1, 1, 0}, {2, 2, 0}), std::nullopt);
}

TEST(Math3D, MatricesTurnAndTurnBack)
{
    const TSvkPoint P{1, 2, 3};
    ExpectNear(TMath3D::RotateNormal(Z, TMath3D::Fill_Rm(Pi / 2, 0)), X);
    ExpectNear(TMath3D::RotateNormal(Z, TMath3D::Fill_Rm(0, Pi / 2)), Y);
    const TSvkPoint Turned = TMath3D::RotateNormal(P, TMath3D::Fill_Rm(0.3, -1.1));
    ExpectNear(TMath3D::RotateNormal(Turned, TMath3D::Fill_Rmi(0.3, -1.1)), P);
    // This matrix turns P = (1, 2, 3) into (2 + 2, 2 + 12, 1 + 3) = (4, 14, 4), so the inverse has
    // to lead back to P.
    const auto Inverse = TMath3D::InvertMatrix({{{2, 1, 0}, {0, 1, 4}, {1, 0, 1}}});
    ASSERT_TRUE(Inverse);
    ExpectNear(TMath3D::RotateNormal({4, 14, 4}, *Inverse), P);
    // An empty result does not prove that there is no inverse: this matrix has determinant -1 but
    // a zero at the top left. In the next one the second row is twice the first.
    EXPECT_FALSE(TMath3D::InvertMatrix({{{0, 1, 0}, {1, 0, 0}, {0, 0, 1}}}));
    EXPECT_FALSE(TMath3D::InvertMatrix({{{1, 2, 3}, {2, 4, 6}, {0, 0, 1}}}));
}

TEST(ScreenGeometry, HitTestsPointsAndLines)
{
    EXPECT_TRUE(NearPoint({8, 0}, {0, 0}));
    // The point is 8.49 away in a straight line although both offsets are below 8, so the range is
    // not a square.
    EXPECT_FALSE(NearPoint({6, 6}, {0, 0}));
    const struct
    {
        QPoint P;
        bool IsNear;
        // The sign tells the side of the line. The distance is also filled in when IsNear is
        // false, and it is 0 for a point beyond the end, so IsNear has to be looked at first.
        double Distance;
    } Cases[] = {{{50, 4}, true, 4},
                 {{50, -4}, true, -4},
                 {{50, 5}, false, 5},
                 {{-1, 0}, false, 0},
                 {{100, 0}, true, 0}};
    for (const auto& Case : Cases) {
        const TNearLine Near = NearLine(Case.P, {0, 0}, {100, 0});
        EXPECT_EQ(Near.IsNear, Case.IsNear) << Case.P.x() << " " << Case.P.y();
        EXPECT_EQ(Near.Distance, Case.Distance);
    }
    EXPECT_FALSE(NearLine({3, 4}, {0, 0}, {0, 0}).IsNear);
}

TEST(ScreenGeometry, ClipsLinesToARectangle)
{
    const QRectF Window(0, 0, 10, 10);
    // The line is y = x / 2, which enters at (0, 0) and leaves at (10, 5). Clipping keeps the
    // direction, as the reversed line shows.
    EXPECT_EQ(ClipLine({-10, -5, 30, 15}, Window), QLineF(0, 0, 10, 5));
    EXPECT_EQ(ClipLine({30, 15, -10, -5}, Window), QLineF(10, 5, 0, 0));
    EXPECT_EQ(ClipLine({5, -5, 5, 5}, Window), QLineF(5, 0, 5, 5));
    EXPECT_EQ(ClipLine({1, 2, 3, 4}, Window), QLineF(1, 2, 3, 4));
    // At x = 10 the line is at y = -7.5 and it reaches y = 0 at x = 16, so it misses the corner
    // (10, 0).
    EXPECT_FALSE(ClipLine({8, -10, 20, 5}, Window)) << "past a corner";
    EXPECT_FALSE(ClipLine({11, 0, 11, 10}, Window));
}
