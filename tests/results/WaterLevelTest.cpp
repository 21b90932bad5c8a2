/*
 * Checks water levels drawn from pore pressures, as a line in 2D and as triangles in 3D, against
 * shapes that can be worked out by hand. Each test loads a generated mesh, writes a pressure field
 * into its results, builds the level and compares its size and position with the expected plane.
 * The two measuring helpers reduce a level to one number, so a missing or doubled piece shows up
 * as a wrong total. The parameterised tests run on each sample mesh and choose between line and
 * surface by the model's dimension.
 */
#include "model/mesh/SoilElem.h"
#include "results/LevelLines.h"
#include "results/PhreaticSurface.h"
#include "support/LoadedModel.h"
#include "support/SampleMeshes.h"

#include <gtest/gtest.h>

namespace {

// Sums the triangles one by one, so overlapping ones count twice and a surface without triangles
// gives 0.
double AreaOf(const TTriangulatedSurface& Surface)
{
    double Area = 0;
    for (const auto& [A, B, C] : Surface.Triangles)
        Area += TSvkPoint::TriArea(Surface.Points[A], Surface.Points[B], Surface.Points[C]);
    return Area;
}

// The points are pairs, each the two ends of a separate segment: 0-1, 2-3 and so on. Stepping by 2
// keeps the gap between one segment and the next out of the sum.
double LengthOf(const std::vector<TSvkPoint>& Line)
{
    double Length = 0;
    for (std::size_t End = 1; End < Line.size(); End += 2)
        Length += TSvkPoint::Distance(Line[End - 1], Line[End]);
    return Length;
}

// All sample meshes are 4 wide, 3 high and 2 deep.
struct TWaterLevel : testing::TestWithParam<TTestMesh>
{
};

TEST_P(TWaterLevel, OfALinearPressureIsAPlane)
{
    TLoadedModel Loaded(GetParam().Mesh);
    struct TCase
    {
        TSvkPoint Normal; // the plane: Normal * P = Distance
        double Distance;
        double Area;
        double Length;
    };
    // The last plane is Y = 0.7 + 0.3 X, which climbs from 0.7 to 1.9 over the width of 4 and so
    // stays within the height of 3. Its length is 4 * sqrt(1.09), about 4.176.
    const double Slope = std::sqrt(1 + 0.3 * 0.3);
    for (const TCase& Case : {TCase{{0, 1, 0}, 1.3, 4 * 2, 4}, // between nodes
                              TCase{{0, 1, 0}, 1.5, 4 * 2, 4}, // through nodes of all elements
                              TCase{{1, 0, 0}, 1.1, 3 * 2, 3}, // upright
                              TCase{{-0.3, 1, 0}, 0.7, 4 * Slope * 2, 4 * Slope}}) {
        // The sloping normal is not of unit length, so this is a scaled distance there. It is
        // still zero exactly on the plane, which is all that the checks need.
        const auto DistanceTo = [&](const TSvkPoint& P) {
            return TSvkPoint::InProd(Case.Normal, P) - Case.Distance;
        };
        Loaded.SetPorePressure([&](const TSvkPoint& P, int) { return 10 * DistanceTo(P); });

        std::vector<TSvkPoint> Points;
        if (Loaded.Model.GenInfo.Is3D) {
            const TTriangulatedSurface Surface = BuildPhreaticSurface(Loaded.Results);
            EXPECT_NEAR(AreaOf(Surface), Case.Area, 1e-6) << Case.Distance;
            Points = Surface.Points;
        } else {
            Points = BuildPhreaticLine(Loaded.Results);
            EXPECT_NEAR(LengthOf(Points), Case.Length, 1e-6) << Case.Distance;
        }
        for (const TSvkPoint& Point : Points)
            ASSERT_NEAR(DistanceTo(Point), 0, 1e-6);
    }
}

TEST_P(TWaterLevel, NeedsPressureOfBothSignsInSoilThatHoldsWater)
{
    TLoadedModel Loaded(GetParam().Mesh);
    // Builds the level afresh at each call, so it reflects the pressures and clusters of that
    // moment.
    const auto HasLevel = [&] {
        return Loaded.Model.GenInfo.Is3D ? !BuildPhreaticSurface(Loaded.Results).Triangles.empty()
                                         : !BuildPhreaticLine(Loaded.Results).empty();
    };
    // Zero everywhere counts as no level too: a level needs a change of sign, not just a value of
    // zero.
    for (const double Everywhere : {-10., 0., 10.}) {
        Loaded.SetPorePressure([=](const TSvkPoint&, int) { return Everywhere; });
        EXPECT_FALSE(HasLevel()) << Everywhere;
    }
    // Negative below Y = 1 and positive above it, so there is a level until the cluster is made
    // dry.
    Loaded.SetPorePressure([](const TSvkPoint& P, int) { return P.Y - 1; });
    EXPECT_TRUE(HasLevel());
    // The flag is set directly in the model, so the results are told of the change before the
    // level is built again.
    Loaded.Model.Clusters[0].IsDry = true;
    Loaded.Results.ModelChanged();
    EXPECT_FALSE(HasLevel());
}

// A damaged value costs the level around it.
TEST_P(TWaterLevel, StaysWherePressuresAreFinite)
{
    TLoadedModel Loaded(GetParam().Mesh);
    for (const double Damaged : {-INFINITY, INFINITY, NAN}) {
        // Reset for each damaged value. The exchange yields true at the first call only, so a
        // single value is damaged and the rest keep a level at Y = 1.3.
        bool IsFirst = true;
        Loaded.SetPorePressure([&](const TSvkPoint& P, int) {
            return std::exchange(IsFirst, false) ? double(Damaged) : P.Y - 1.3;
        });
        const std::vector<TSvkPoint> Points = Loaded.Model.GenInfo.Is3D
                                                  ? BuildPhreaticSurface(Loaded.Results).Points
                                                  : BuildPhreaticLine(Loaded.Results);
        EXPECT_FALSE(Points.empty()) << Damaged;
        // Interpolating towards a damaged value would give a point that is not finite, so no such
        // point may end up in the level.
        EXPECT_TRUE(std::ranges::all_of(Points, &TSvkPoint::IsFinite)) << Damaged;
    }
}

// With one stress point per element the level lies in the jump from one element to the next, also where each
// layer consists of another soil.
TEST(TPhreaticSurface, HasNoGapsBetweenElementsOfOneValue)
{
    // The three layers are each 1 high, so levels 1 and 2 fall on a boundary between layers while
    // 1.6 and 2.3 fall inside one.
    for (const bool Is3D : {false, true})
        for (const double Level : {1., 1.6, 2., 2.3}) {
            TBox Box;
            Box.Min = {0, 0, 0};
            Box.Max = {4, 3, Is3D ? 2. : 0.};
            // The cluster number is the layer index J, which gives each layer its own soil.
            const TGeneratedMeshOptions Layers{.Cluster = [](int, int J, int) { return J; }, .Displace = {}};
            TLoadedModel Loaded(Is3D ? GenerateTetrahedra(4, Box, 4, 3, 2, Layers)
                                     : GenerateTriangles(3, Box, 4, 3, Layers));
            const TMesh& Mesh = Loaded.Model.Mesh;
            // Pressures are written per stress point, from the height of that point itself, so an
            // element with one point has one value throughout.
            const auto Pressures = Loaded.Results.Edit(rbPSteadyWithSuction);
            for (int Point = 0; Point < Mesh.StressPointCount(); ++Point)
                Pressures[Point] = 10 * (Mesh.StressPoint(Point).Coord().Y - Level);

            // The level runs in steps along element sides. With Y set to 0, upright parts shrink
            // to nothing and the rest must cover the plan once: a gap gives less than 4, an
            // overlap more.
            double Covered = 0; // seen from above
            if (Is3D) {
                TTriangulatedSurface Surface = BuildPhreaticSurface(Loaded.Results);
                for (TSvkPoint& P : Surface.Points)
                    P.Y = 0;
                // Dividing by the depth of 2 turns the area into a width, so that 2D and 3D share
                // the expected value of 4.
                Covered = AreaOf(Surface) / 2;
            } else {
                std::vector<TSvkPoint> Line = BuildPhreaticLine(Loaded.Results);
                for (TSvkPoint& P : Line)
                    P.Y = 0;
                Covered = LengthOf(Line);
            }
            EXPECT_NEAR(Covered, 4, 1e-6) << Is3D << ' ' << Level;
        }
}

INSTANTIATE_TEST_SUITE_P(AllElementTypes, TWaterLevel, testing::ValuesIn(MakeSampleMeshes()));

TEST(TPhreaticSurface, FollowsAnInterfaceBetweenWetAndDryLayers)
{
    TBox Box;
    Box.Min = {0, 0, 0};
    Box.Max = {4, 3, 2};
    TLoadedModel Loaded(
        GenerateWedges(Box, 2, 3, 2, {.Cluster = [](int, int J, int) { return J; }, .Displace = {}}));
    // The middle layer has -5 and the layers around it 5, so the sign changes only at Y = 1 and Y
    // = 2. That gives two planes of 4 by 2, an area of 16.
    Loaded.SetPorePressure([](const TSvkPoint&, int Cluster) { return Cluster == 1 ? -5 : 5; });

    const TTriangulatedSurface Surface = BuildPhreaticSurface(Loaded.Results);
    EXPECT_NEAR(AreaOf(Surface), 2 * 4 * 2, 1e-9);
    // Compared exactly: the points must lie on the interface itself, not somewhere between the two
    // values.
    for (const TSvkPoint& Point : Surface.Points)
        EXPECT_TRUE(Point.Y == 1 || Point.Y == 2) << Point.Y;
}

TEST(TIsoLine, FollowsTheDeformedMesh)
{
    TBox Box;
    Box.Min = {0, 0, 0};
    Box.Max = {1, 1, 0};
    TLoadedModel Loaded(GenerateTriangles(6, Box, 3, 3));
    // Set before the mesh is lifted, so the zero value belongs to the material at Y = 0.4, which
    // the lift of 2 carries to 2.4. A uniform shift leaves the length at 1.
    Loaded.SetPorePressure([](const TSvkPoint& P, int) { return P.Y - 0.4; });
    std::vector<TSvkPoint> Lifted(Loaded.Model.Mesh.Coords().begin(), Loaded.Model.Mesh.Coords().end());
    for (TSvkPoint& Point : Lifted)
        Point.Y += 2;
    Loaded.Model.Mesh.SetUpdatedCoords(Lifted);
    Loaded.Model.CalcInfo.UpdatedMesh = true;
    const auto Line = BuildIsoLine(Loaded.Results, ctPSteadyWithSuction, 0);
    EXPECT_NEAR(LengthOf(Line), 1, 1e-9);
    for (const TSvkPoint& Point : Line)
        EXPECT_NEAR(Point.Y, 2.4, 1e-9);
}

} // namespace
