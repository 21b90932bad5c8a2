/*
 * Checks shapes by their measures: signed tetrahedra add up to the volume of a solid and signed
 * triangles to the area of a digit, while the winding of each triangle is checked on the way. Both
 * sums take the index list three corners at a time and look up x, y and z in a flat list. Texts of
 * digits are checked for their lines, height and width.
 */
#include "core/math/SvkPoint.h"
#include "render/shapes/DigitShapes.h"

#include <gtest/gtest.h>

#include <numbers>

namespace {
// The volume inside a closed surface whose triangles face outwards; normals must agree with them.
double VolumeOf(const TUnitShape& Shape)
{
    const auto At = [](const std::vector<float>& Values, std::uint32_t Corner) {
        return TSvkPoint{Values[3 * Corner], Values[3 * Corner + 1], Values[3 * Corner + 2]};
    };
    double Volume = 0;
    for (std::size_t Index = 0; Index < Shape.Indices.size(); Index += 3) {
        const std::uint32_t* Corners = &Shape.Indices[Index];
        const TSvkPoint A = At(Shape.Vectors, Corners[0]), B = At(Shape.Vectors, Corners[1]),
                        C = At(Shape.Vectors, Corners[2]);
        const TSvkPoint Normal = TSvkPoint::CrossProd(B - A, C - A);
        EXPECT_GT(Normal.GetLength(), 0);
        for (int Corner = 0; Corner < 3; ++Corner)
            EXPECT_GT(TSvkPoint::InProd(Normal, At(Shape.Normals, Corners[Corner])), 0);
        // The tetrahedron between the origin and the triangle. What lies outside the solid cancels
        // out only if the surface is closed.
        Volume += TSvkPoint::InProd(A, Normal) / 6;
    }
    return Volume;
}
} // namespace

TEST(UnitShapes, AreClosedAndLookOutwards)
{
    constexpr int Sides = 200;
    constexpr double Pi = std::numbers::pi;
    // Diameter and height are 1, so the sphere has 4/3 * Pi * 0.5^3 = Pi / 6.
    EXPECT_NEAR(VolumeOf(UnitSphere(Sides)), Pi / 6, 1e-3);
    EXPECT_NEAR(VolumeOf(UnitCylinder(Sides)), Pi / 4, 1e-3);
    EXPECT_NEAR(VolumeOf(UnitCone(Sides)), Pi / 12, 1e-3);
    // Nodes by the million: 12 slices and 6 stacks at the usual precision.
    EXPECT_EQ(UnitSphere(8).Vectors.size(), 3 * 62);
    // Two poles and 5 rings of 12 make the 62 nodes; 2 * 12 triangles at the poles and 4 * 24
    // between the rings make 120.
    EXPECT_EQ(UnitSphere(8).Indices.size(), 360);
}

TEST(UnitShapes, DigitsHaveHolesAndMeasures)
{
    const auto AreaOf = [](QChar Digit) {
        const TUnitShape& Shape = UnitDigit(Digit)(20);
        double Area = 0;
        for (std::size_t Index = 0; Index < Shape.Indices.size(); Index += 3) {
            const auto At = [&](int Corner) { return &Shape.Vectors[3 * Shape.Indices[Index + Corner]]; };
            const float *A = At(0), *B = At(1), *C = At(2);
            // Positive for corners that go anticlockwise. Unlike in VolumeOf, triangles without
            // area may occur.
            const double Twice = (B[0] - A[0]) * (C[1] - A[1]) - (B[1] - A[1]) * (C[0] - A[0]);
            EXPECT_GE(Twice, 0);
            Area += Twice / 2;
        }
        return Area;
    };
    for (QChar Digit : QStringLiteral("0123456789")) {
        EXPECT_GT(AreaOf(Digit), 0.03) << Digit.toLatin1();
        EXPECT_LT(AreaOf(Digit), 0.35) << Digit.toLatin1(); // a disc of that size has 0.5
    }
    EXPECT_FALSE(UnitDigit(u'a'));

    EXPECT_EQ(DigitTextLines(QStringLiteral("12#3")), 2);
    EXPECT_EQ(DigitTextHeight(QStringLiteral("12#3")), 2);
    EXPECT_EQ(DigitTextHeight(QStringLiteral("12")), 1.5);
    EXPECT_EQ(DigitTextWidth(QStringLiteral("1a2")), DigitTextWidth(QStringLiteral("12")));
}
