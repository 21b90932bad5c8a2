#include "model/structures/LocalAxes.h"
#include "model/structures/StructureStressPoint.h"
#include "samples/GeneratedMeshes.h"

#include <gtest/gtest.h>

#include <numeric>
#include <random>

namespace {

TMesh MeshOf(std::vector<TSvkPoint> Coords)
{
    TMesh Mesh;
    Mesh.SetElementType(10, true);
    Mesh.SetNodes(std::move(Coords));
    return Mesh;
}

// A structure on the first nodes of a mesh, measured.
TStructure Measure(TStructureClass Class, const TMesh& Mesh, int NodeCount = 0)
{
    TStructure Structure(Class, 1, NodeCount);
    for (int Local = 0; Local < Structure.TotalNodeCount(); ++Local)
        Structure.Nodes[Local] = Local;
    Structure.FirstChainNode = 0;
    Structure.InitializeGeometry(Mesh);
    return Structure;
}

// Corners and side middles of a triangle in the order of the class, moved to a place and plane of its own.
std::vector<TSvkPoint> TriangleFor(TStructureClass Class, std::array<TSvkPoint, 3> C)
{
    const std::array<TSvkPoint, 3> M{TSvkPoint::Average(C[0], C[1]), TSvkPoint::Average(C[1], C[2]),
                                     TSvkPoint::Average(C[2], C[0])};
    if (Class == scInterface6)
        return {C[0], C[1], C[2], M[0], M[1], M[2]};
    return {C[0], M[0], C[1], M[1], C[2], M[2]};
}

void ExpectNear(const TSvkPoint& Value, const TSvkPoint& Expected, double Tolerance = 1e-9)
{
    EXPECT_LT(TSvkPoint::Distance(Value, Expected), Tolerance) << Value.AsString().toStdString();
}

} // namespace

TEST(Structure, AreaDoesNotDependOnTheOrderOfCorners)
{
    for (const TStructureClass Class : {scWall6, scInterface6, scPlate, scGeoGrid, scSurfaceDrain})
        for (const double Mirror : {1., -1.}) {
            std::array<TSvkPoint, 3> Corners{{{0, 0, 0}, {Mirror, -1, 0}, {-Mirror, -1, 0}}};
            std::array<int, 3> Order{0, 1, 2};
            do {
                const TMesh Mesh =
                    MeshOf(TriangleFor(Class, {Corners[Order[0]], Corners[Order[1]], Corners[Order[2]]}));
                EXPECT_NEAR(Measure(Class, Mesh).AreaLength, 1, 1e-12) << Class;
            } while (std::ranges::next_permutation(Order).found);
        }
}

TEST(Structure, FaceIsFlatAndFindsItsPoints)
{
    // Corners of a small and of a large element in a plane of their own.
    for (const double Size : {0.01, 10.})
        for (const TStructureClass Class : {scPlate, scWall6, scInterface6, scWall8, scInterface8}) {
            SCOPED_TRACE(Class);
            const TSvkPoint O{Size, 0, 2 * Size}, U{2 * Size, 0, Size}, V{0, 3 * Size, 0};
            std::vector<TSvkPoint> Coords(9);
            const TStructure Sample(Class);
            for (int Local = 0; Local < Sample.TotalNodeCount(); ++Local) {
                const TLocalPos& At = Sample.ShapeData()->Locations[Local];
                Coords[Local] = O + At.Xi * U + At.Eta * V;
            }
            const TMesh Mesh = MeshOf(Coords);
            const TStructure Structure = Measure(Class, Mesh);
            EXPECT_FALSE(Structure.IsCurved);

            std::mt19937 Random(1);
            std::uniform_real_distribution<double> Part(0, 0.5);
            for (int Try = 0; Try < 50; ++Try) {
                const TLocalPos At{Part(Random), Part(Random), 0};
                const TSvkPoint P = O + At.Xi * U + At.Eta * V;
                const auto Found = Structure.PointFactors(Mesh, P);
                ASSERT_TRUE(Found);
                EXPECT_NEAR(Found->Xi, At.Xi, 1e-9);
                EXPECT_NEAR(Found->Eta, At.Eta, 1e-9);
                // Weights reproduce the place that they were asked for.
                const TShapeArray Weights = Structure.ShapeArray(*Found);
                TSvkPoint Sum;
                for (int Local = 0; Local < 9; ++Local)
                    Sum += Weights[Local] * Coords[Local];
                ExpectNear(Sum, P, 1e-9 * Size);
            }
            const TSvkPoint Across = TSvkPoint::UitProd(U, V);
            EXPECT_FALSE(Structure.PointFactors(Mesh, O + 0.3 * U + 0.3 * V + 0.1 * Size * Across));
            EXPECT_FALSE(Structure.PointFactors(Mesh, O - 0.05 * U));
        }
}

TEST(Structure, PlateStressPointsAndMiddle)
{
    const TMesh Mesh = MeshOf(TriangleFor(scPlate, {{{0, 0, 0}, {2, 0, 0}, {0, 2, 0}}}));
    const TStructure Plate = Measure(scPlate, Mesh);
    ExpectNear(Plate.MP(Mesh), {2. / 3, 2. / 3, 0});
    ExpectNear(Plate.StressPointCoord(Mesh, 0), {1. / 3, 4. / 3, 0});
    ExpectNear(Plate.StressPointCoord(Mesh, 1), {1. / 3, 1. / 3, 0});
    ExpectNear(Plate.StressPointCoord(Mesh, 2), {4. / 3, 1. / 3, 0});
    // A horizontal plate (Z upwards) turns its axes to its normal.
    ExpectNear(Plate.LocalCoords.Axis1, {0, 1, 0});
    ExpectNear(Plate.LocalCoords.Axis2, {-1, 0, 0});
    ExpectNear(Plate.LocalCoords.Axis3, {0, 0, 1});
}

TEST(Structure, InterfaceStressPoints)
{
    // Corners first: A stress point next to corner 0, others along the first side and in the middle.
    const TMesh Triangle = MeshOf(TriangleFor(scInterface6, {{{0, 0, 0}, {1, 0, 0}, {0, 1, 0}}}));
    ExpectNear(Measure(scInterface6, Triangle).StressPointCoord(Triangle, 1),
               {0.091576213509771, 0.091576213509771, 0});

    std::vector<TSvkPoint> Coords;
    for (const TLocalPos& At : ShapeData2DDeformed8Nodes.Locations)
        Coords.push_back({At.Xi, At.Eta, 0});
    const TMesh Quad = MeshOf(Coords);
    const TStructure Interface = Measure(scInterface8, Quad);
    ExpectNear(Interface.StressPointCoord(Quad, 0), {0.112701665379258, 0.112701665379258, 0});
    ExpectNear(Interface.StressPointCoord(Quad, 2), {0.887298334620742, 0.112701665379258, 0});
    ExpectNear(Interface.StressPointCoord(Quad, 4), {0.5, 0.5, 0});
}

// Whatever the order of an element's nodes, its field goes on from the stress points to the nodes.
TEST(StructureList, NodesTakeTheFieldOfTheStressPoints)
{
    for (const TStructureClass Class : {scPlate, scGeoGrid, scInterface6, scInterface8}) {
        SCOPED_TRACE(Class);
        const double Quadratic = Class == scPlate || Class == scGeoGrid ? 0 : 5;
        const auto Field = [&](const TSvkPoint& P) {
            return 1 + 2 * P.X - 3 * P.Y + Quadratic * (P.X * P.X - P.X * P.Y + 2 * P.Y * P.Y);
        };
        const TStructure Sample(Class);
        std::vector<TSvkPoint> Coords;
        for (int Local = 0; Local < Sample.TotalNodeCount(); ++Local) {
            const TLocalPos& At = Sample.ShapeData()->Locations[Local];
            Coords.push_back({2 * At.Xi + At.Eta, 3 * At.Eta, 0});
        }
        const TMesh Mesh = MeshOf(Coords);
        TStructureList List;
        List.Add(Sample, Mesh);
        const TStructure& Second = List.Add(Measure(Class, Mesh), Mesh);
        TStructureKind& Kind = List.Kind(Second.StructureType());
        for (int Point = 0; Point < Second.NrStressPoints(); ++Point)
            Kind.StressPointForces.Set(Second.FirstStressPoint + Point, ffN11,
                                       Field(Second.StressPointCoord(Mesh, Point)));
        List.ExtrapolateToNodes(Second.StructureType(), ffN11);
        List.ExtrapolateToNodes(Second.StructureType(), ffN22); // not read
        for (int Local = 0; Local < Second.TotalNodeCount(); ++Local)
            EXPECT_NEAR(Kind.Forces.Get(Second.FirstForces + Local, ffN11), Field(Coords[Local]), 1e-9)
                << Local;
        EXPECT_FALSE(Kind.Forces.Has(ffN22));
    }
}

TEST(Structure, LinesFindTheirPointsAndAxes)
{
    const TMesh Mesh = MeshOf({{0, 0, 0}, {1, 0, 0}, {2, 0, 0}});
    const TStructure Beam = Measure(scBeam, Mesh);
    EXPECT_DOUBLE_EQ(Beam.AreaLength, 2);
    EXPECT_NEAR(Beam.PointFactors(Mesh, {0.5, 0, 0}).value().Xi, 0.25, 1e-12);
    EXPECT_FALSE(Beam.PointFactors(Mesh, {0.5, 0.02, 0}));
    EXPECT_EQ(Beam.ShapeArray({0.25, 0, 0}), (TShapeArray{0.5, 0.5}));
    ExpectNear(Beam.LocalCoords.Axis2, {0, -1, 0});
    ExpectNear(Beam.LocalCoords.Axis3, {0, 0, -1});

    // All elements of a pile look along the way from its head.
    const TMesh Vertical = MeshOf({{0, 0, 0}, {0, -1, 0}, {0, -3, 0}});
    const TStructure GroutBody = Measure(scAnchorGroutBody, Vertical);
    ExpectNear(GroutBody.LocalCoords.Axis1, {0, -1, 0});
    ExpectNear(GroutBody.LocalCoords.Axis2, {1, 0, 0});
    ExpectNear(GroutBody.LocalCoords.Axis3, {0, 0, 1});

    // Lines of 2D models have a length, too.
    for (const TStructureClass Class : {scPlate2D, scGeoGrid2D, scEmbeddedPileRow})
        EXPECT_DOUBLE_EQ(Measure(Class, Mesh, 3).AreaLength, 2);
    EXPECT_FALSE(Measure(scPointLoad, Mesh).PointFactors(Mesh, {0, 0, 0}));
    EXPECT_TRUE(Measure(scPointSupport, Mesh).PointFactors(Mesh, {7, 7, 7}));
}

// The left of a plate is its positive side and the right that of an interface, however much it bends.
TEST(Structure, TheAxesOfAnArcTurnWithItAndKeepToOneSide)
{
    for (const double Turn : {0.9, -0.9, 0.3, -2e-4, 2e-4, 0.}) { // radians per metre
        std::vector<TSvkPoint> Arc, Tangents;
        TSvkPoint P{3, 1, 0};
        for (int Node = 0; Node < 5; ++Node) {
            const auto Direction = [&](double Along) {
                return TSvkPoint{std::cos(0.5 + Turn * Along), std::sin(0.5 + Turn * Along), 0};
            };
            Arc.push_back(P);
            Tangents.push_back(Direction(0.5 * Node));
            // The chord of half a metre.
            const double Chord = Turn == 0 ? 0.5 : 2 / Turn * std::sin(Turn / 4);
            P += Chord * Direction(0.5 * Node + 0.25);
        }
        const TMesh Mesh = MeshOf(Arc);
        for (const auto& [Class, Side] : {std::pair{scPlate2D, 1.}, {scInterface2D, -1.}}) {
            const TStructure Structure = Measure(Class, Mesh, 5);
            EXPECT_EQ(Structure.IsCurved, std::abs(Turn) > 0.1);
            EXPECT_EQ(Structure.IsCurved, Structure.LocalCoords.IsCircle);
            for (int Local = 0; Local < 5; ++Local) {
                const TStructureCoordSystem Axes = LocalAxesAtNode(Structure, Mesh, Local);
                EXPECT_NEAR(TSvkPoint::InProd(Axes.Axis1, Tangents[Local]), 1, 1e-6) << Turn;
                EXPECT_NEAR(TSvkPoint::InProd(Axes.Axis2, Side * Tangents[Local].Perp2D()), 1, 1e-6) << Turn;
            }
        }
    }
}

TEST(Structure, TheThirdAxisOfAFlatElementIsItsNormal)
{
    for (const TSvkPoint& Normal : {TSvkPoint{0.6, 0.8, 0}, {0, 0.8, -0.6}, {-0.48, 0.6, -0.64}})
        for (const double Round : {1, -1}) {
            const TSvkPoint U = TSvkPoint::UitProd(Normal, {1, 2, 3}),
                            V = Round * TSvkPoint::CrossProd(Normal, U);
            const TMesh Mesh = MeshOf(TriangleFor(scGeoGrid, {{{0, 0, 0}, U, V}}));
            const TSvkPoint Upwards = Normal.Y > std::abs(Normal.Z) ? Normal : -Normal;
            for (const TStructureClass Class : {scGeoGrid, scSurfaceDrain})
                ExpectNear(Measure(Class, Mesh).LocalCoords.Axis3, Upwards);
        }
}

TEST(Structure, AxesOfTheMeshFileAreUsedWhenTheyMakeSense)
{
    const TMesh Mesh = MeshOf({{0, 0, 0}, {1, 0, 0}, {2, 0, 0}});
    TStructure Beam = Measure(scBeam, Mesh);
    const std::array<double, 9> Given{0, 0, 2, 0, 3, 0, 1, 0, 0};
    Beam.InitializeGeometry(Mesh, Given);
    ExpectNear(Beam.LocalCoords.Axis1, {0, 0, 1});

    std::array<double, 9> Damaged = Given;
    Damaged[4] = std::nan("");
    for (const std::span<const double> Axes :
         {std::span<const double>(Damaged), std::span<const double>(Given).first(8)}) {
        Beam.InitializeGeometry(Mesh, Axes);
        ExpectNear(Beam.LocalCoords.Axis1, {1, 0, 0});
        ExpectNear(Beam.LocalCoords.Axis2, {0, -1, 0});
    }
}

TEST(Structure, WallsFindTheirNormalWhereverTheyBegin)
{
    const std::vector<TSvkPoint> Around{{0, 0, 0}, {0, 0, 1}, {0, 0, 2},
                                        {0, 1, 1}, {0, 2, 0}, {0, 1, 0}}; // the last side stands upright
    for (int Start = 0; Start < 6; Start += 2) {
        std::vector<TSvkPoint> Coords = Around;
        std::ranges::rotate(Coords, Coords.begin() + Start);
        const TStructure Wall = Measure(scWall6, MeshOf(Coords));
        ExpectNear(Wall.LocalCoords.Axis1, {0, 1, 0});
        EXPECT_NEAR(std::abs(Wall.LocalCoords.Axis3.X), 1, 1e-9) << Start;
    }
}

TEST(Structure, SidesMatchTheSoilWhateverTheNodeOrder)
{
    // The middle nodes of the sides identify the soil on which a face lies.
    const auto KeyOf = [](std::vector<int> Nodes) { return TLinkKey(Nodes); };
    TStructure Plate(scPlate), Interface(scInterface6), Wall(scWall8);
    std::iota(Plate.Nodes.begin(), Plate.Nodes.end(), 10);
    std::iota(Interface.Nodes.begin(), Interface.Nodes.end(), 10);
    std::iota(Interface.NodesW.begin(), Interface.NodesW.end(), 20);
    std::iota(Wall.Nodes.begin(), Wall.Nodes.end(), 10);
    EXPECT_EQ(Plate.LinkSide().SoilNodes, KeyOf({11, 13, 15}));
    EXPECT_EQ(Interface.LinkSide().SoilNodes, KeyOf({13, 14, 15}));
    EXPECT_EQ(Interface.LinkSide().WallNodes, KeyOf({23, 24, 25}));
    EXPECT_EQ(Wall.LinkSide().SoilNodes, KeyOf({11, 13, 15, 17}));

    EXPECT_FALSE(Interface.UseNode(23, false));
    EXPECT_TRUE(Interface.UseNode(23, true));
    EXPECT_EQ(Interface.NodeOtherSide(TMesh(), 23), 13);
    EXPECT_EQ(Interface.NodeOtherSide(TMesh(), 13), 23);
    EXPECT_EQ(Interface.NodeOtherSide(TMesh(), 99), 99);
}

TEST(Structure, QualityOfTriangles)
{
    const double Root3 = std::sqrt(3.);
    const TMesh Equilateral = MeshOf(TriangleFor(scPlate, {{{0, 0, 0}, {2, 0, 0}, {1, Root3, 0}}}));
    const TMesh Right = MeshOf(TriangleFor(scPlate, {{{0, 0, 0}, {1, 0, 0}, {0, 1, 0}}}));
    const TMesh Point = MeshOf(std::vector<TSvkPoint>(6));
    const struct
    {
        const TMesh& Mesh;
        double Length, Angle, Q;
    } Cases[] = {{Equilateral, 1, 1, 1}, {Right, 0.7071, 0.75, 0.8284}, {Point, 0, 0, 0}};
    for (const auto& Case : Cases) {
        const TStructure Plate = Measure(scPlate, Case.Mesh);
        EXPECT_NEAR(Plate.LengthQuality(Case.Mesh, false), Case.Length, 1e-4);
        EXPECT_NEAR(Plate.AngleQuality(Case.Mesh, false), Case.Angle, 1e-4);
        EXPECT_NEAR(Plate.QQuality(Case.Mesh, false), Case.Q, 1e-4);
    }
}

TEST(Structure, StressPointsAreNumberedOnAfterThoseOfTheSoil)
{
    TBox Box;
    Box.Min = {0, 0, 0};
    Box.Max = {1, 1, 1};
    const TMesh Mesh = GenerateTetrahedra(10, Box, 1, 1, 1);
    TStructureList List;
    TStructure Interface2D(scInterface2D, 1, 3);
    Interface2D.Get<TInterfaceFacts>().StressPointCoords.resize(3);
    for (const TStructure& Structure : {Interface2D, TStructure(scBeam, 1), TStructure(scGeoGrid, 1),
                                        TStructure(scPlate, 1), TStructure(scPlate, 2)})
        List.Add(Structure, Mesh);

    std::vector<std::pair<int, int>> Found; // structure and number within it
    for (int GlobalID = -1; GlobalID <= Mesh.StressPointCount() + 20; ++GlobalID)
        if (const auto Point = TStructureStressPoint::Find(Mesh, List, GlobalID)) {
            Found.emplace_back(Point.Structure().GlobalID, Point.ID());
            EXPECT_EQ(GlobalID, Mesh.StressPointCount() + int(Found.size()));
            EXPECT_EQ(Point.GlobalID(), GlobalID);
            EXPECT_TRUE(TStructureStressPoint::Find(Mesh, List, Point.Structure(), Point.ID()) == Point);
        }
    const std::vector<std::pair<int, int>> Expected{{0, 0}, {0, 1}, {0, 2}, {2, 1}, {2, 2}, {2, 3},
                                                    {3, 1}, {3, 2}, {3, 3}, {4, 1}, {4, 2}, {4, 3}};
    EXPECT_EQ(Found, Expected);
    EXPECT_EQ(List.StressPointCount(), 12);
    EXPECT_FALSE(TStructureStressPoint::Find(Mesh, List, *List.Find(3), 0));
    EXPECT_FALSE(TStructureStressPoint::Find(Mesh, List, *List.Find(3), 4));
}
