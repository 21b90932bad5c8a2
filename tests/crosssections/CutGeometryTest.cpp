/*
 * Checks the geometry of cuts through a soil mesh: which elements a plane or line meets, how large
 * the cut is and where its borders run. A test builds a small model, describes a cut by a
 * TCrossSectionPoints and lets CutOf make a TSoilCut, whose count, measure, edges and shown side
 * are compared with values worked out from the shape. Later tests use the section classes, which
 * hold the points, build the cut and keep it until something changes. Which elements are active is
 * state of the mesh, so switching one off affects the cuts made afterwards.
 */
#include "CutFixtures.h"
#include "crosssections/StructureCut.h"

#include <gtest/gtest.h>

#include <set>

namespace {

TEST(CutGeometry, CountsAndMeasuresCutsOfACubeInBothDirections)
{
    const TLoadedModel Loaded(Cube());
    // The heights 7 and -3 are arbitrary, because with Y up a vertical plane takes its direction
    // and ends from X and Z. Between z = 1 and z = 3 it still has the full height of the model and
    // measures 2 * 4 = 8.
    const auto Finite = [](double From, double To) {
        return CrossSectionPointsVertical({0.5, 7, From}, {0.5, -3, To}, true, false);
    };
    // Input that defines no plane or line must give an empty cut rather than an error: coinciding
    // or collinear points, NaN, and 1e300, whose square overflows a double. A mere touch of an
    // edge or corner counts as nothing too. The plane at 2 + 3e-9 expects 32 pieces, not 96, so it
    // is treated as lying in the faces.
    const struct
    {
        const char* Name;
        TCrossSectionPoints Points;
        int Count;
        double Measure;
    } Rows[] = {
        {"through cells", PlaneAtX(0.5), 96, 16},
        {"along shared faces", PlaneAtX(2), 32, 16},
        {"within the tolerance of them", PlaneAtX(2 + 3e-9), 32, 16},
        {"along the outside", PlaneAtX(4), 32, 16},
        {"finite", Finite(1, 3), 48, 8},
        {"touching an edge", CrossSectionPointsVertical({-1, 0, 1}, {1, 0, -1}, true, true), 0, 0},
        {"beside the model", PlaneAtX(4.001), 0, 0},
        {"infinite line", CrossSectionPoints3DLine({1, 1.3, 2.6}, {1.1, 1.3, 2.6}, true), 12, 4},
        {"finite line", CrossSectionPoints3DLine({1, 1.3, 2.6}, {1.1, 1.3, 2.6}, false), 1, 0.1},
        {"line touching a corner", CrossSectionPoints3DLine({-1, 1, 0}, {1, -1, 0}, true), 0, 0},
        {"points above each other", CrossSectionPointsVertical({1, 0, 1}, {1, 3, 1}, true, true), 0, 0},
        {"points in a line", CrossSectionPointsFree({0, 0, 0}, {1, 1, 1}, {3, 3, 3}), 0, 0},
        {"NaN", CrossSectionPoints3DLine({NAN, 1, 1}, {2, 1, 1}, true), 0, 0},
        {"NaN in the third point", CrossSectionPointsFree({0, 0, 0}, {1, 1, 1}, {3, NAN, 3}), 0, 0},
        {"overflow", CrossSectionPoints3DLine({1e300, 1, 1}, {-1e300, 1, 1}, true), 0, 0},
        {"2D type", CrossSectionPoints2D({0, 1.5, 0}, {4, 1.5, 0}, true), 0, 0}};
    for (const auto& Row : Rows)
        for (const TCrossSectionPoints& Points : {Row.Points, Reversed(Row.Points)}) {
            // Reversing the points turns the plane round and can change which neighbour supplies a
            // shared face, but neither the number of pieces nor their size may depend on it.
            const TSoilCut Cut = CutOf(Loaded.Model, Points);
            EXPECT_EQ(Cut.Count(), Row.Count) << Row.Name;
            EXPECT_NEAR(MeasureOf(Cut), Row.Measure, 1e-9) << Row.Name;
        }
}

// Also where an end, or all of a short cut, lies inside an element.
TEST(CutGeometry, AFinitePlaneCoversTheSoilFromEndToEnd)
{
    // Tetrahedra and wedges go through different shapes of pieces, so both meshes must give the
    // same area, extent and outline.
    for (const TMesh& Mesh : {Cube(), GenerateWedges({{0, 0, 0}, {4, 4, 4}}, 4, 4, 4)}) {
        const TLoadedModel Loaded(Mesh);
        // The pairs are z ranges: ends inside cells, a cut within a single cell, a start before
        // the model, an end beyond it, and ends exactly on cell borders.
        for (const auto& [From, To] : {std::pair(1.3, 2.6), {0.4, 0.45}, {-3, 0.7}, {3.9, 9}, {1, 3}}) {
            // The plane is oblique, x = 0.2 + 0.3 z, so each unit of z is hypot(1, 0.3) = 1.044
            // long. Within the model x runs from 0.2 to 1.4, so the plane leaves the soil just
            // through the faces z = 0 and z = 4, which is why clamping z is enough below.
            const TSvkPoint P1{0.2 + 0.3 * From, 0, From}, P2{0.2 + 0.3 * To, 0, To};
            const double First = std::max(From, 0.), Last = std::min(To, 4.);
            for (const bool IsReversed : {false, true}) {
                const TSoilCut Cut =
                    CutOf(Loaded.Model, CrossSectionPointsVertical(IsReversed ? P2 : P1, IsReversed ? P1 : P2,
                                                                   true, false));
                // For z from 1.3 to 2.6 this is 4 * 1.04403 * 1.3 = 5.42896. For -3 to 0.7 the
                // part before the model drops out and a range of 0.7 remains.
                EXPECT_NEAR(MeasureOf(Cut), 4 * std::hypot(1, 0.3) * (Last - First), 1e-9) << From;
                // The area alone would not notice a cut that is shifted along its plane, so the
                // outermost points are compared with the wanted ends as well.
                const auto [Least, Most] = std::ranges::minmax(Cut.Coords, {}, &TSvkPoint::Z);
                EXPECT_NEAR(Least.Z, First, 1e-9);
                EXPECT_NEAR(Most.Z, Last, 1e-9);
                // The outline is closed.
                EXPECT_NEAR(LengthOf(Cut, TCutEdgeKind::Rim), 2 * (4 + std::hypot(1, 0.3) * (Last - First)),
                            1e-9);
            }
        }
    }
}

// A cut is made through the moved mesh, yet each point also carries local coordinates in its
// element. Putting those back into the element has to give the place of the point again, or values
// read there would belong elsewhere.
TEST(CutGeometry, KnowsThePlacesOfItsPointsInElementsThatHaveMoved)
{
    for (const TMesh& Mesh : {Cube(), GenerateWedges({{0, 0, 0}, {4, 4, 4}}, 4, 4, 4)}) {
        TLoadedModel Loaded(Mesh);
        std::vector<TSvkPoint> Moved(Mesh.Coords().begin(), Mesh.Coords().end());
        // X is left alone, so the plane x = 0.6 meets the same columns of cells as before. The
        // term with the square of X bends the elements and the last one shifts them well away from
        // their first places.
        for (TSvkPoint& P : Moved)
            P.Y = 0.9 * P.Y + 0.02 * P.X * P.X - 3;
        Loaded.Model.Mesh.SetUpdatedCoords(Moved);
        const TSoilCut Cut = CutOf(Loaded.Model, PlaneAtX(0.6));
        // Without pieces the loops below would check nothing and the test would pass.
        ASSERT_GT(Cut.Count(), 0);
        // The points of a piece are a run of PointCount entries from FirstPoint on, and Locals and
        // Coords are indexed alike. The tolerance of 0.01 leaves room for the bend: between places
        // 1 apart, 0.02 x * x departs from a straight line by at most 0.005.
        for (const TCutPiece& Piece : Cut.Pieces)
            for (int Point = Piece.FirstPoint; Point < Piece.FirstPoint + Piece.PointCount; ++Point)
                EXPECT_LT(
                    TSvkPoint::Distance(Cut.Mesh->Element(Piece.Element).PositionAt(Cut.Locals[Point], true),
                                        Cut.Coords[Point]),
                    0.01);
    }
}

// Five is reached when a plane crosses both triangular ends of the wedge and one of its upright
// edges.
TEST(CutGeometry, CutsAWedgeInFiveCorners)
{
    // The mirroring in x brings the right angle of the wedge that stays active to the origin, so
    // that its sides lie along the axes and the corners of the cut are easy to work out.
    TLoadedModel Loaded(
        GenerateWedges({{0, 0, 0}, {2, 2, 2}}, 1, 1, 1, {.Cluster = {}, .Displace = [](const TSvkPoint& P) {
                                                             return TSvkPoint{2 - P.X, P.Y, P.Z};
                                                         }}));
    Loaded.Model.Mesh.SetActive(1, false); // leaves (0, 0, 0), (2, 0, 0), (0, 0, 2)
    // The plane is 2x + y + z = 3. It meets the wedge in (1.5, 0, 0), (1, 0, 1), (0, 1, 2), (0, 2,
    // 1) and (0.5, 2, 0). Seen along y this is a polygon of area 1.5, and the tilt makes it 1.5 *
    // sqrt(6) = 3.674235.
    const TSoilCut Cut = CutOf(Loaded.Model, CrossSectionPointsFree({1.5, 0, 0}, {0, 3, 0}, {0, 0, 3}));
    ASSERT_EQ(Cut.Count(), 1);
    EXPECT_EQ(Cut[0].NrCornerPoints(), 5);
    EXPECT_EQ(Cut[0].NrVisiblePoints(), 10);
    EXPECT_EQ(Cut[0].NrSubTriangles(), 10);
    EXPECT_NEAR(MeasureOf(Cut), 3.674235, 1e-6);
}

// A layer that wedges out: its top meets its bottom along x = 0.
TEST(CutGeometry, CutsWedgesWithCollapsedEdges)
{
    // Multiplying Y by X makes the height of the layer equal to x. The wedges beside x = 0
    // therefore have corners that coincide, and a cut must neither divide by their zero lengths
    // nor lose its place in them.
    const TLoadedModel Loaded(
        GenerateWedges({{0, 0, 0}, {2, 1, 2}}, 2, 1, 2, {.Cluster = {}, .Displace = [](const TSvkPoint& P) {
                                                             return TSvkPoint{P.X, P.Y * P.X, P.Z};
                                                         }}));
    // A plane across z shows a triangle of 2 by 2, thus an area of 2, both within cells and on the
    // border z = 1. At x = 0 there is no height left. The bottom is a full 2 by 2. The line rises
    // by 3 per 4, stays below the top y = x and is 2 * 1.25 = 2.5 long.
    const std::pair<TCrossSectionPoints, double> Rows[] = {
        {CrossSectionPointsVertical({0, 0, 0.3}, {1, 0, 0.3}, true, true), 2},
        {CrossSectionPointsVertical({0, 0, 1}, {1, 0, 1}, true, true), 2},
        {PlaneAtX(0), 0},
        {CrossSectionPointsHorizontal(true, 0), 4},
        {CrossSectionPoints3DLine({0, 0, 0.3}, {4, 3, 0.3}, true), 2.5}};
    for (const auto& [Points, Measure] : Rows) {
        const TSoilCut Cut = CutOf(Loaded.Model, Points);
        EXPECT_NEAR(MeasureOf(Cut), Measure, 1e-12);
        for (const TCutPiece& Piece : Cut.Pieces)
            for (int Point = Piece.FirstPoint; Point < Piece.FirstPoint + Piece.PointCount; ++Point)
                EXPECT_EQ(Cut.Mesh->Element(Piece.Element).PositionAt(Cut.Locals[Point]), Cut.Coords[Point]);
    }
}

// Two elements touch the plane x = 0 from either side. One direction picks element 1, the other
// element 0, and when the preferred element is switched off the remaining one takes over, so that
// the cut shows no gap.
TEST(CutGeometry, ASharedSideBelongsToTheElementBehindUnlessThereIsNone)
{
    // Left and right of x = 0, with doubled nodes as at an interface. The third element has no volume.
    const std::vector<TSvkPoint> Nodes = {{0, 0, 0}, {0, 1, 0}, {-1, 0, 0}, {0, 0, 1}, {0, 0, 0},
                                          {0, 1, 0}, {1, 0, 0}, {0, 0, 1},  {0, 2, 0}};
    // MeshOf counts nodes from 1, while Elements() gives element numbers from 0. The third
    // triangle uses the collinear nodes 1, 2 and 9, and the third tetrahedron four nodes in the
    // plane z = 0. Both touch the cut and must not appear in any result.
    TLoadedModel Flat(MeshOf(3, false, Nodes, {1, 2, 3, 5, 6, 7, 1, 2, 9}));
    TLoadedModel Solid(MeshOf(4, true, Nodes, {1, 2, 3, 4, 5, 6, 7, 8, 1, 9, 3, 7}));
    const std::pair<TDataModel*, TCrossSectionPoints> Rows[] = {
        {&Flat.Model, CrossSectionPoints2D({0, 0, 0}, {0, 1, 0}, true)}, {&Solid.Model, PlaneAtX(0)}};
    for (const auto& [Model, Points] : Rows) {
        EXPECT_EQ(CutOf(*Model, Points).Elements(), std::vector{1});
        EXPECT_EQ(CutOf(*Model, Reversed(Points)).Elements(), std::vector{0});
        Model->Mesh.SetActive(1, false);
        EXPECT_EQ(CutOf(*Model, Points).Elements(), std::vector{0});
    }
    Solid.UseSoil();
    // A line has no front and back as a plane has, so both directions have to name the same
    // element.
    const TCrossSectionPoints Line = CrossSectionPoints3DLine({0, 0, 0}, {0, 1, 0}, true);
    EXPECT_EQ(CutOf(Solid.Model, Line).Elements(), std::vector{0});
    EXPECT_EQ(CutOf(Solid.Model, Reversed(Line)).Elements(), std::vector{0});
}

// The model is excavated on one side of the cut, in one half of its length. There the soil lies on the other
// side only.
TEST(CutGeometry, HasAHoleAtAnInnerCornerOnlyBesideAWallOrAnotherMaterial)
{
    const TBox Box{{0, 0, 0}, {4, 4, 4}}, Square{{0, 0, 0}, {4, 4, 0}};
    const auto IsRight = [](int I, int, int) { return int(I >= 2); };
    // The wall covers just y from 0 to 2, and in 3D z from 0 to 2, yet the whole cut has to keep
    // to one side because of it.
    const struct
    {
        const char* Name;
        TMesh Mesh, OfTwoMaterials;
        TCrossSectionPoints Points;
        TStructureClass Class;
        std::vector<TSvkPoint> Wall; // below the excavation
        double Measure;
    } Rows[] = {{"plane",
                 Cube(),
                 Cube({.Cluster = IsRight, .Displace = {}}),
                 PlaneAtX(2),
                 scWall8,
                 {{2, 0, 0}, {2, 2, 0}, {2, 2, 2}, {2, 0, 2}},
                 16},
                {"wedges",
                 GenerateWedges(Box, 4, 4, 4),
                 GenerateWedges(Box, 4, 4, 4, {.Cluster = IsRight, .Displace = {}}),
                 PlaneAtX(2),
                 scWall8,
                 {{2, 0, 0}, {2, 2, 0}, {2, 2, 2}, {2, 0, 2}},
                 16},
                {"line in 3D",
                 Cube(),
                 Cube({.Cluster = IsRight, .Displace = {}}),
                 CrossSectionPoints3DLine({2, 0, 1}, {2, 1, 1}, true),
                 scWall8,
                 {{2, 0, 0}, {2, 2, 0}, {2, 2, 2}, {2, 0, 2}},
                 4},
                {"line in 2D",
                 GenerateTriangles(6, Square, 4, 4),
                 GenerateTriangles(6, Square, 4, 4, {.Cluster = IsRight, .Displace = {}}),
                 CrossSectionPoints2D({2, 0, 0}, {2, 1, 0}, true),
                 scPlate2D,
                 {{2, 0, 0}, {2, 1, 0}},
                 4}};
    for (const auto& Row : Rows) {
        const bool Is3DLine = Row.Points.CSType == cst3DLine; // it shows the same side in both directions
        TLoadedModel Plain(Row.Mesh), Walled(Row.Mesh), Layered(Row.OfTwoMaterials);
        // The structure goes into the second model alone; the third has its border from the
        // clusters. Plain has neither and serves as the reference in which nothing separates the
        // two sides.
        AddStructure(Walled.Model, Row.Class, Row.Wall);
        for (TLoadedModel* Loaded : {&Plain, &Walled, &Layered}) {
            SCOPED_TRACE(testing::Message() << Row.Name
                                            << (Loaded == &Walled    ? " along a wall"
                                                : Loaded == &Layered ? " between materials"
                                                                     : ""));
            TMesh& Mesh = Loaded->Model.Mesh;
            // For the planes and the 2D line the soil above y = 2 goes on the right. For the 3D
            // line it goes on the left, the side which that line shows, since a hole on the other
            // side would stay unseen.
            for (int Element = 0; Element < Mesh.ElementCount(); ++Element)
                if (const TSvkPoint Center = Mesh.Element(Element).CenterPoint();
                    Center.Y > 2 && (Center.X > 2) != Is3DLine)
                    Mesh.SetActive(Element, false);
            // The results of both directions are collected in a set, so the expectation does not
            // depend on which direction shows which side. Equal results merge into one entry.
            std::set<std::pair<double, double>> Found;
            for (const TCrossSectionPoints& Points : {Row.Points, Reversed(Row.Points)}) {
                const TSoilCut Cut = CutOf(Loaded->Model, Points);
                const double Side = Cut.ShownSide.X;
                // Rounding to 1e-6 removes the noise that would keep equal measures apart in the
                // set. Of the side just the sign of X is kept.
                Found.emplace(std::round(1e6 * MeasureOf(Cut)) / 1e6, Side < 0 ? -1 : Side > 0 ? 1 : 0);
            }
            using T = std::set<std::pair<double, double>>;
            // For "plane", the undivided model gives 16 in both directions, as soil from the left
            // fills the hole. With a wall or two materials the left side shows 16 and the right
            // side 8. The 3D line shows the left in both directions, with 2 of its 4 left. The
            // extra parentheses keep the macro from splitting its argument at the commas.
            if (Loaded == &Plain)
                EXPECT_EQ(Found, (T{{Row.Measure, 0}}));
            else if (Is3DLine)
                EXPECT_EQ(Found, (T{{Row.Measure / 2, -1}}));
            else
                EXPECT_EQ(Found, (T{{Row.Measure, -1}, {Row.Measure / 2, 1}}));
        }
    }
}

// Beyond x = 4 there is no soil, so both directions have to show the same inner side in full, even
// the one whose preferred side is empty.
TEST(CutGeometry, AWallOnTheBorderOfTheModelHasOneSide)
{
    TLoadedModel Loaded(Cube());
    AddStructure(Loaded.Model, scWall8, {{4, 0, 0}, {4, 2, 0}, {4, 2, 2}, {4, 0, 2}});
    for (const TCrossSectionPoints& Points : {PlaneAtX(4), Reversed(PlaneAtX(4))}) {
        const TSoilCut Cut = CutOf(Loaded.Model, Points);
        EXPECT_NEAR(MeasureOf(Cut), 16, 1e-12);
        EXPECT_EQ(Cut.ShownSide, TSvkPoint()) << "nothing to name";
    }
}

// The wall leans, and starts a little above 0, so that none of its places has three decimals only.
TEST(CutGeometry, AWallIsMetWhereItsPlacesWereTyped)
{
    // Both are binary fractions, so the displaced places carry no rounding from them. Lean is
    // 0.33325..., which puts the wall at x = 2.333252 for z = 1 and at 2.666504 for z = 2. Rise
    // lifts the floor at y = 2 to 2.000122.
    constexpr double Lean = 1365.0 / 4096, Rise = 1.0 / 8192;
    const auto Displace = [](const TSvkPoint& P) { return TSvkPoint{P.X + Lean * P.Z, P.Y + Rise, P.Z}; };
    const auto DisplaceFlat = [](const TSvkPoint& P) { return TSvkPoint{P.X + Lean * P.Y, P.Y, 0}; };
    TLoadedModel Flat(
        GenerateTriangles(6, {{0, 0, 0}, {4, 4, 0}}, 4, 4, {.Cluster = {}, .Displace = DisplaceFlat})),
        Solid(Cube({.Cluster = {}, .Displace = Displace}));
    // The corners are given as they were before displacement. They must go through the same
    // function as the mesh they belong to, or the structure would not lie on its element borders.
    const auto Add = [](TDataModel& Model, TStructureClass Class, std::vector<TSvkPoint> Corners,
                        const auto& Displace) {
        std::ranges::transform(Corners, Corners.begin(), Displace);
        AddStructure(Model, Class, Corners);
    };
    Add(Flat.Model, scPlate2D, {{2, 1, 0}, {2, 2, 0}}, DisplaceFlat);
    Add(Solid.Model, scWall8, {{2, 0, 0}, {2, 2, 0}, {2, 2, 2}, {2, 0, 2}}, Displace);
    Add(Solid.Model, scFloor, {{0, 2, 0}, {2, 2, 0}, {2, 2, 2}}, Displace);

    // Points is a copy, so the typed points stay as they are. A level cut does not change when it
    // is shifted along X, hence the extra shift in Y.
    const auto Shifted = [](TCrossSectionPoints Points, double Shift) {
        for (TSvkPoint* P : {&Points.P1, &Points.P2, &Points.P3})
            *P += TSvkPoint{Shift, Points.CSType == cstHorizontal ? Shift : 0, 0};
        return Points;
    };
    const std::tuple<const char*, TDataModel*, TCrossSectionPoints> Rows[] = {
        {"2D", &Flat.Model, CrossSectionPoints2D({2.333, 1, 0}, {2.667, 2, 0}, true)},
        {"vertical", &Solid.Model, CrossSectionPointsVertical({2.333, 0, 1}, {2.667, 0, 2}, true, true)},
        {"free", &Solid.Model, CrossSectionPointsFree({2.333, 0, 1}, {2.667, 0, 2}, {2.333, 1, 1})},
        {"line", &Solid.Model, CrossSectionPoints3DLine({2.333, 1, 1}, {2.667, 1, 2}, true)},
        {"horizontal", &Solid.Model, CrossSectionPointsHorizontal(true, 2)}};
    for (const auto& [Name, Model, Typed] : Rows) {
        SCOPED_TRACE(Name);
        // The typed 2.333 and 2.667 are off by 0.00025 and 0.0005, which is already too far to
        // meet the wall, so no side is shown. After MovedOntoWall, which moves the first point by
        // less than 0.001, the wall is met and a side is named.
        EXPECT_EQ(CutOf(*Model, Typed).ShownSide, TSvkPoint());
        const TCrossSectionPoints Moved = MovedOntoWall(Typed, *Model);
        EXPECT_LT(TSvkPoint::Distance(Moved.P1, Typed.P1), 1e-3);
        EXPECT_NE(CutOf(*Model, Moved).ShownSide, TSvkPoint());
        // Moving again must change nothing, or a cut would creep each time it is treated.
        EXPECT_EQ(MovedOntoWall(Moved, *Model), Moved);
        // At 0.002 aside the distance is too large to be a matter of typed decimals, so the cut
        // has to stay where it was put.
        const TCrossSectionPoints Beside = Shifted(Typed, 0.002);
        EXPECT_EQ(MovedOntoWall(Beside, *Model), Beside);
    }
}

TEST(CutGeometry, FindsTheRimAndTheClusterBorders)
{
    // J counts cells upwards and K along z. Cluster 2 is a row of cells in a top corner and is
    // switched off; the lowest layer is cluster 0 and the rest is cluster 1.
    TLoadedModel Loaded(
        Cube({.Cluster = [](int, int J, int K) { return J == 3 && K == 0 ? 2 : J >= 1; }, .Displace = {}}));
    for (const int Element : Loaded.Model.Mesh.ElementsOfCluster(2))
        Loaded.Model.Mesh.SetActive(Element, false);
    // One plane runs through cells and the other along their faces. In both, 16 - 1 = 15 remains.
    // A notch in a corner leaves the outline at 16, and the border between the clusters is the
    // line y = 1 with length 4.
    for (const double X : {0.3, 2.0}) {
        const TSoilCut Cut = CutOf(Loaded.Model, PlaneAtX(X));
        EXPECT_NEAR(MeasureOf(Cut), 15, 1e-12);
        EXPECT_NEAR(LengthOf(Cut, TCutEdgeKind::Rim), 16, 1e-12);
        EXPECT_NEAR(LengthOf(Cut, TCutEdgeKind::ClusterBorder), 4, 1e-12);
    }
}

TEST(CutGeometry, MovesAlongItsNormalWithinItsBorders)
{
    TLoadedModel Loaded(Cube());
    // Z is up for the model, while some rows define their points with Y up; the normal has to
    // follow the definition of the points.
    Loaded.Model.GenInfo.IsYUP = false;
    // Borders are positions of the model along the normal, so a negative normal gives negative
    // values: z = 1 with normal (0, 0, -1) lies at -1 between -4 and 0. For the normal (0.6, 0.8,
    // 0) the far corner lies at 0.6 * 4 + 0.8 * 4 = 5.6.
    const struct
    {
        TCrossSectionPoints Points;
        TSvkPoint Normal;
        TCutBorders Borders;
    } Rows[] = {{CrossSectionPointsHorizontal(false, 1), {0, 0, 1}, {0, 4, 1}},
                {CrossSectionPointsVertical({0, 1, 0}, {2, 1, 9}, false, false), {0, 1, 0}, {0, 4, 1}},
                {CrossSectionPointsVertical({0, 0, 1}, {2, 9, 1}, true, false), {0, 0, -1}, {-4, 0, -1}},
                {CrossSectionPointsFree({0, 0, 0}, {4, -3, 0}, {0, 0, -1}), {0.6, 0.8, 0}, {0, 5.6, 0}},
                {CrossSectionPoints3DLine({1, 0, 0}, {1, 2, 2}, false), {-1, 0, 0}, {-4, 0, -1}},
                {CrossSectionPoints3DLine({1, 1, 4}, {1, 1, 0}, false), {1, 0, 0}, {0, 4, 1}}};
    for (const auto& Row : Rows) {
        SCOPED_TRACE(&Row - Rows);
        TBaseCrossSection Cut(Loaded.Model, 0, Row.Points);
        EXPECT_EQ(Cut.Normal(), Row.Normal);
        Cut.Move(0.25);
        // A move by NaN has to be ignored; it would otherwise spoil the points for good.
        Cut.Move(NAN);
        // A new section made from the points alone must stand in the moved place, so the shift has
        // to be part of the points and not of the first object.
        const TBaseCrossSection Stored(Loaded.Model, 0, Cut.GetCSPoints());
        EXPECT_EQ(Stored.Normal(), Row.Normal);
        const TCutBorders Borders = Stored.GetBorders();
        EXPECT_NEAR(Borders.Min, Row.Borders.Min, 1e-12);
        EXPECT_NEAR(Borders.Max, Row.Borders.Max, 1e-12);
        EXPECT_NEAR(Borders.Current, Row.Borders.Current + 0.25, 1e-12);
    }
}

TEST(CutGeometry, OutlineRunsFromTheFirstPointToTheSecond)
{
    const TLoadedModel Loaded(Cube());
    // The points go from larger to smaller X, so an outline that sorted its corners would be
    // noticed.
    TVerticalCrossSection Cut(Loaded.Model, false, true, {3, 0, 1}, {1, 0, 1}, 0);
    const std::vector<TSvkPoint> Outline = Cut.Outlines().at(0);
    const double Top = Outline.at(0).Y, Bottom = Outline.at(1).Y;
    EXPECT_EQ(Outline, (std::vector<TSvkPoint>{{3, Top, 1}, {3, Bottom, 1}, {1, Bottom, 1}, {1, Top, 1}}));
    // It sticks out of the model, which would hide it otherwise.
    EXPECT_NEAR(Top, 4.2, 0.1);
    EXPECT_NEAR(Bottom, -0.2, 0.1);
    // An end far outside would be out of sight.
    const TVerticalCrossSection Far(Loaded.Model, false, true, {3, 0, 1}, {-90, 0, 1}, 0);
    EXPECT_NEAR(Far.Outlines().at(0).at(2).X, -0.7, 0.1);
    // An infinite line runs on to the sides of the model, here x = 4 and x = 0, and keeps its
    // direction.
    EXPECT_EQ(TCrossSectionLine(Loaded.Model, true, {3, 2, 1}, {1, 2, 1}, 0).Outlines().at(0),
              (std::vector<TSvkPoint>{{4, 2, 1}, {0, 2, 1}}));
}

TEST(CutGeometry, LayersLieAtWholeMultiplesWithinTheActiveSoil)
{
    // The top layer of cells is cluster 1. Without it the active soil reaches from y = 0 to y = 3,
    // and layers above that must not be made.
    TLoadedModel Loaded(Cube({.Cluster = [](int, int J, int) { return J == 3; }, .Displace = {}}));
    for (const int Element : Loaded.Model.Mesh.ElementsOfCluster(1))
        Loaded.Model.Mesh.SetActive(Element, false);
    // Height 1.5 with distance 1 gives 0.5, 1.5 and 2.5; height 1 gives 0 to 3 with both borders
    // included. From -7.75, outside the soil, steps of 2 lead to 0.25 and 2.25. A distance of
    // 0.01, -1 or NaN gives 21 layers, as 3 / 20 = 0.15 would.
    const struct
    {
        double Height, Distance, Lowest;
        int Count;
    } Rows[] = {{1.5, 1, 0.5, 3}, {1, 1, 0, 4},      {-7.75, 2, 0.25, 2}, {1.5, 0.01, 0, 21},
                {1.5, -1, 0, 21}, {1.5, NAN, 0, 21}, {1.5, 100, 1.5, 1}};
    for (const auto& Row : Rows) {
        SCOPED_TRACE(&Row - Rows);
        THorizontalMeshCrossSection Cut(Loaded.Model, true, Row.Height, 0);
        // Building once beforehand leaves a finished cut of one layer, so the later settings have
        // to make the section build anew.
        Cut.BuildCrossSectionList();
        Cut.SetMultiLayer(true);
        Cut.SetLayerDistance(Row.Distance);
        const TSoilCut& Soil = Cut.BuildCrossSectionList();
        ASSERT_NEAR(MeasureOf(Soil), 16 * Row.Count, 1e-9);
        EXPECT_NEAR(LengthOf(Soil, TCutEdgeKind::Rim), 16 * Row.Count, 1e-9);
        // Layers are stored from the lowest upwards and numbered from 0.
        EXPECT_NEAR(Soil.Coords.front().Y, Row.Lowest, 1e-9);
        EXPECT_EQ(Soil.Pieces.back().Layer, Row.Count - 1);
    }
}

TEST(CutGeometry, IsKeptUntilTheCutOrTheActiveSoilChanges)
{
    TLoadedModel Loaded(Cube());
    TBaseCrossSection Cut(Loaded.Model, 0, PlaneAtX(0.5));
    // Revision changes when Build really cuts, which makes the otherwise invisible reuse of a kept
    // cut testable.
    const auto CutsAgain = [&] {
        const std::uint64_t Before = Cut.Revision();
        Cut.Build();
        return Cut.Revision() != Before;
    };
    EXPECT_TRUE(CutsAgain());
    Loaded.Model.ResetSoilData();
    Loaded.UseSoil();
    EXPECT_FALSE(CutsAgain()) << "another step with the same soil";
    Cut.Move(0.1);
    EXPECT_TRUE(CutsAgain());
    // The element of the last piece is certain to lie in the cut. Switching it off takes away one
    // piece, 96 - 1 = 95, although the points of the cut are the same.
    Loaded.Model.Mesh.SetActive(Cut.CrossSectionSoilElemList().Pieces.back().Element, false);
    EXPECT_TRUE(CutsAgain());
    EXPECT_EQ(Cut.CrossSectionSoilElemList().Count(), 95);
    Loaded.Model.Mesh.SetAllActive(false);
    Cut.Build();
    EXPECT_TRUE(Cut.IsEmpty());
    // With no soil left, asking for values has to give an empty list and not fail.
    EXPECT_TRUE(
        Cut.Query(Loaded.Results, ctUx, {.IsSmoothed = true}).Values(Cut.CrossSectionSoilElemList()).empty());
}

TEST(CutGeometry, ShortLinesNeedOnlyTheElementsNearTheirSegment)
{
    const TLoadedModel Loaded(GenerateTriangles(6, {{0, 0, 0}, {20, 20, 0}}, 20, 20));
    const TMesh& Mesh = Loaded.Model.Mesh;
    const auto FrameOf = [&](const TSvkPoint& From, const TSvkPoint& To) {
        return *TCutFrame::Of(CrossSectionPoints2D(From, To, false), Loaded.Model);
    };
    // The segment is 10 long in the direction (0.8, 0.6), in a mesh of 20 by 20, so elements
    // within a distance of 2 are a small part of the whole.
    const TCutFrame Segment = FrameOf({5, 5, 0}, {13, 11, 0});
    const std::vector<int> Near = FindElementsNearCut(Mesh, Segment, 2);
    EXPECT_LT(std::ssize(Near), Mesh.ElementCount() / 3);
    // Across the segment, lines of 2 to either side are cut from the nearby elements alone. At 0
    // and 10 they stand on its very ends, where a search that stopped at the ends would miss
    // elements and give less than 4.
    for (const double Along : {0.0, 3.3, 10.0}) {
        const TSvkPoint Station = Segment.PointAt(Along), Reach = 2 * Segment.Normal;
        EXPECT_NEAR(MeasureOf(CutSoilElements(Mesh, FrameOf(Station - Reach, Station + Reach), Near)), 4,
                    1e-12);
    }
}

} // namespace
