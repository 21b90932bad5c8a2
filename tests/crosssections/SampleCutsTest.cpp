/*
 * Checks cross-sections through sample meshes against facts that need no stored reference numbers.
 * A cut must have the same size as one through a single cell with the same bounds, must reproduce
 * a linear field, and must agree with itself when reversed and with the values of the model at the
 * same local coordinates. The parameterized fixture prepares one project per element type and
 * supplies reproducible cuts; the later tests take the special places, which are a round pier, a
 * tunnel arch, a wall and the borders between layers. Those on borders integrate stress over the
 * cut and compare it with cuts a little to either side. In each test results are prepared before a
 * query is made, and a cut is built before its soil or structures are read.
 */
#include "CutFixtures.h"
#include "loading/projects/ProjectManager.h"
#include "samples/SampleProject.h"
#include "support/OpenedSample.h"
#include "support/PlacedSample.h"

#include <QTemporaryDir>
#include <gtest/gtest.h>

#include <random>
#include <set>

// Identities that every cut obeys, on the irregular meshes of the sample projects, with their interfaces.

namespace {

// Runs each test once per entry of the list near INSTANTIATE_TEST_SUITE_P, with a freshly written
// project each time, so a test may change activity and displacements without affecting the next.
class SampleCuts : public testing::TestWithParam<TSampleOptions>
{
protected:
    // Replaces the calculated displacements by a known field, so that ctUx has an exact answer at
    // any point of any cut. The stresses stay those of the project.
    void SetUp() override
    {
        ASSERT_TRUE(Project.InitializeProject(-1)) << Project.Problems().toStdString();
        ASSERT_TRUE(Project.PrepareResultData({ctUx, ctSigyyE}));
        // The comparison with a full box needs soil everywhere, so excavated elements are switched
        // on too. The results are told afterwards, because what they derive may depend on which
        // elements are active.
        Model.Mesh.SetAllActive(true);
        Results.ModelChanged();
        SetDisplacements(Results, rbTotalDisplacements,
                         [](const TSvkPoint& P) { return TSvkPoint{Field(P)}; });
    }

    // The factors differ in size and sign, so mixed-up axes change the result. At (1, 2, 3) it
    // gives 1 + 0.3 - 1.4 + 0.6 = 0.5. It is linear because linear and higher-order elements alike
    // can represent such a field exactly between their nodes.
    static double Field(const TSvkPoint& P) { return 1 + 0.3 * P.X - 0.7 * P.Y + 0.2 * P.Z; }

    // In turn through no corner of a random element, through one, along an edge, and along a face.
    std::vector<TCrossSectionPoints> RandomCuts()
    {
        // The seed is fixed, so each call makes the same cuts for the same mesh and the index in a
        // failure message can be looked up again.
        std::mt19937 Random(26);
        // Keeps 5% away from both ends, so that the random points lie inside the bounds and a cut
        // through them meets soil.
        const auto Fraction = [&] { return std::uniform_real_distribution(0.05, 0.95)(Random); };
        const TBox& Box = Model.Mesh.Bounds();
        const bool Is3D = Project.Is3D();
        std::vector<TCrossSectionPoints> Cuts;
        // A round yields one cut in 2D and two in 3D, a plane and a line, so the loop makes 160 or
        // 320 cuts before those along interfaces are added.
        for (int Index = 0; Index < 160; ++Index) {
            std::array<TSvkPoint, 3> P;
            for (TSvkPoint& Point : P)
                Point = {std::lerp(Box.Min.X, Box.Max.X, Fraction()),
                         std::lerp(Box.Min.Y, Box.Max.Y, Fraction()),
                         std::lerp(Box.Min.Z, Box.Max.Z, Fraction())};
            const TSoilElem Element = Model.Mesh.Element(int(Random() % Model.Mesh.ElementCount()));
            const auto& Faces = Element.Type().ShapeData->Faces;
            // A triangle has no faces to choose from, so its first three nodes, the corners, stand
            // in for one.
            const TFaceNodes Face = Is3D ? Faces[int(Random() % Faces.Count())] : TFaceNodes{0, 1, 2};
            // Overwrites as many of the random points as the remainder says. Index 5 has remainder
            // 1, so P[0] becomes a corner and the others stay random; index 7 has remainder 3 and
            // all three lie on one face. In 2D the third point is not used, so remainders 2 and 3
            // both follow an edge.
            for (int Corner = 0; Corner < Index % 4; ++Corner)
                P[Corner] = Element.Node(Face[Corner]).Coord();
            if (!Is3D) {
                Cuts.push_back(CrossSectionPoints2D(P[0], P[1], true));
                continue;
            }
            Cuts.push_back(CrossSectionPointsFree(P[0], P[1], P[2]));
            // With three corners of a face, a line from P[0] to P[1] would merely follow an edge
            // again. Its end is therefore moved to a point between P[1] and P[2], which makes it
            // run through the inside of the face.
            Cuts.push_back(CrossSectionPoints3DLine(
                P[0], Index % 4 == 3 ? P[1] + Fraction() * (P[2] - P[1]) : P[1], true));
        }
        // Walls, interfaces and layer borders lie along the axes.
        Model.Structures.ForEach([&, Count = 0](const TStructure& Structure) mutable {
            // The order of the two conditions matters: Count goes up for interfaces alone, so
            // interfaces 0, 16, 32 and so on are taken whatever other structures lie between them.
            // Count belongs to the lambda, hence mutable.
            if (Structure.StructureType() != fsInterface || Count++ % 16 != 0)
                return;
            // In 3D the plane is spanned by the first two local axes of the interface and so
            // coincides with it; in 2D a line through this point and the first node does the same.
            const TSvkPoint P = Structure.MP(Model.Mesh), First = Model.Mesh.Coords()[Structure.FirstNode()];
            const TStructureCoordSystem& Axes = Structure.LocalCoords;
            Cuts.push_back(Is3D ? CrossSectionPointsFree(P, P + Axes.Axis1, P + Axes.Axis2)
                                : CrossSectionPoints2D(P, First, true));
        });
        return Cuts;
    }

    // The order of these members matters. Project is initialized from a file written into Folder,
    // and the two references are taken from Project.
    QTemporaryDir Folder;
    TProjectManager Project{WriteSampleProject(Folder.path(), GetParam()), catCalculationResultsPhase};
    TDataModel& Model = Project.DataModel();
    TResultData& Results = Project.ResultData();
};

// Compares each cut with its reverse and with the same cut through one cell, then checks the order
// of its points and the values on soil and structures.
TEST_P(SampleCuts, AddUpReproduceALinearFieldAndAgreeWhenReversed)
{
    // All soil together fills its bounds, so one cell of that size has the same cuts.
    const TBox& Box = Model.Mesh.Bounds();
    // The size of a cut through a box does not depend on how the box is divided, so a mesh without
    // irregularities supplies the expected area or length for the irregular one.
    const TLoadedModel OneCell(Project.Is3D() ? GenerateTetrahedra(4, Box, 1, 1, 1)
                                              : GenerateTriangles(3, Box, 1, 1));
    // Tells below how many points the first piece of a line must have.
    const int NodesPerEdge = Model.Mesh.ElementType().SideShapeData[0]->NodeIndices.Count();
    int StructureCount = 0;

    const std::vector<TCrossSectionPoints> Cuts = RandomCuts();
    for (const TCrossSectionPoints& Points : Cuts) {
        SCOPED_TRACE(testing::Message() << "cut " << &Points - Cuts.data());
        TBaseCrossSection Cut(Model, 0, Points, csdmBoth), Back(Model, 0, Reversed(Points), csdmBoth);
        Cut.Build();
        Back.Build();
        const TSoilCut &Soil = Cut.CrossSectionSoilElemList(), Whole = CutOf(OneCell.Model, Points);
        // Two empty cuts would have equal measures, and Soil[0] is read further down.
        ASSERT_GT(Soil.Count(), 0);
        ASSERT_NEAR(MeasureOf(Soil), MeasureOf(Whole), 1e-7 * MeasureOf(Whole));
        // Borders between elements must not count as rim, for the single cell has none of them
        // inside the box.
        ASSERT_NEAR(LengthOf(Soil, TCutEdgeKind::Rim), LengthOf(Whole, TCutEdgeKind::Rim), 1e-6);
        // A curved element is cut in parts.
        const std::vector<int> Elements = Soil.Elements();
        // The number of pieces is compared only where no curved element is cut, since the two
        // directions may divide a curved one differently. Elsewhere one piece per element also
        // means that a plane on a shared face does not show both neighbours. The total size must
        // agree in either case and is compared outside this block.
        if (std::ranges::none_of(Elements, [&](int Element) { return Model.Mesh.IsCurved(Element); })) {
            ASSERT_EQ(Back.CrossSectionSoilElemList().Count(), Soil.Count());
            ASSERT_EQ(std::ssize(Elements), Soil.Count()) << "one piece per element";
        }
        ASSERT_NEAR(MeasureOf(Back.CrossSectionSoilElemList()), MeasureOf(Soil), 1e-7 * MeasureOf(Whole));

        const TCutFrame Frame = *Cut.Frame();
        constexpr double RoundOff = 1e-12;
        // The corners of a triangle run clockwise when seen from the tip of the normal. With
        // normal (0, 0, 1), the corners (0, 0), (0, 1), (1, 0) have the cross product (0, 0, -1)
        // and an inner product of -1, which passes; the opposite order gives +1. RoundOff admits
        // slivers without area.
        for (const auto& [A, B, C] : Soil.Triangles)
            ASSERT_LT(TSvkPoint::InProd(Frame.Normal, TSvkPoint::CrossProd(Soil.Coords[B] - Soil.Coords[A],
                                                                           Soil.Coords[C] - Soil.Coords[A])),
                      RoundOff);
        if (Points.IsLine()) {
            // The points of a line must follow each other from its start to its end across the
            // borders of the pieces, so that a graph along it never turns back.
            ASSERT_TRUE(
                std::ranges::is_sorted(Soil.Coords, {}, [&](const auto& P) { return Frame.Along(P); }));
            // In 2D a piece has as many points as a side has nodes: 2, 3 or 5 for triangles of 3,
            // 6 or 15 nodes. In 3D the side is a face; one with three nodes is linear, so two ends
            // suffice, and other faces require a third point.
            ASSERT_EQ(Soil[0].NrPoints(), Project.Is3D() ? (NodesPerEdge == 3 ? 2 : 3) : NodesPerEdge);
        }

        const TCutQuery Query = Cut.Query(Results, ctUx, {.IsSmoothed = true});
        const std::vector<double> Values = Query.Values(Soil);
        // Values holds one number per point of the whole cut, so the points of a piece are looked
        // up by PointIndex and not by their number within the piece.
        for (int Index = 0; Index < Soil.Count(); ++Index) {
            const TCrossSectionSoilElem Piece = Soil[Index];
            for (int Point = 0; Point < Piece.NrPoints(); ++Point)
                ASSERT_NEAR(Values[Piece.PointIndex(Point)], Field(Piece.GetPoint(Point)), 1e-6);
        }
        for (const TCrossSectionStructure& Piece : Cut.CSStructureList()) {
            ++StructureCount;
            // A curved plate is cut flat between its nodes.
            const double Tolerance = Model.Structures.Find(Piece.Structure)->IsCurved ? 0.05 : 1e-6;
            for (const TCSStructurePoint& Point : Piece.Points)
                ASSERT_NEAR(Query.Value(Point), Field(Point.Coord), Tolerance);
        }
    }
    // Shows that the loop over structures had something to check wherever the project has
    // interfaces, and that it found nothing in a project without them.
    EXPECT_EQ(StructureCount > 0, Model.Structures.Exists(fsInterface));
}

// Takes the element and local coordinates stored with each point of the cut and asks the model for
// its value there, so both ways of evaluating are compared without searching for the point.
TEST_P(SampleCuts, ShowWhatTheModelViewShowsAtTheSamePoint)
{
    TBaseCrossSection Cut(Model, 0, RandomCuts().front());
    const TSoilCut& Soil = Cut.BuildCrossSectionList();
    for (const bool IsSmoothed : {true, false}) {
        const TResultQuery InModel(Results, ctSigyyE, {.IsSmoothed = IsSmoothed});
        const std::vector<double> Values =
            Cut.Query(Results, ctSigyyE, {.IsSmoothed = IsSmoothed}).Values(Soil);
        // Without a clearly compressive stress somewhere, zeros on both sides would pass as
        // agreement.
        ASSERT_LT(std::ranges::min(Values), -10);
        for (const TCutPiece& Piece : Soil.Pieces)
            for (int Point = Piece.FirstPoint; Point < Piece.FirstPoint + Piece.PointCount; ++Point)
                ASSERT_NEAR(Values[Point],
                            InModel.ValueAt(TResultEntity::SoilElement(Piece.Element), Soil.Locals[Point]),
                            1e-9);
    }
}

// Between nodes with small values, a quadratic field would go below 0.
TEST_P(SampleCuts, ShowNoNegativeInvariants)
{
    for (const TCrossSectionPoints& Points : RandomCuts()) {
        TBaseCrossSection Cut(Model, 0, Points);
        const TSoilCut& Soil = Cut.BuildCrossSectionList();
        const std::vector<double> Values =
            Cut.Query(Results, ctDeviatoricStress, {.IsSmoothed = true}).Values(Soil);
        ASSERT_GE(std::ranges::min(Values), 0);
        // The model must keep the same limit when asked directly; one point per cut is tried.
        const TCutPiece& Piece = Soil.Pieces.front();
        ASSERT_GE(TResultQuery(Results, ctDeviatoricStress, {.IsSmoothed = true})
                      .ValueAt(TResultEntity::SoilElement(Piece.Element), Soil.Locals[Piece.FirstPoint]),
                  0);
    }
}

// Above the water level the nodes have no pressure, and a quadratic field would have suction between them.
TEST_P(SampleCuts, ShowNoSuctionThatNoNodeHas)
{
    for (const TContourType Pressure : {ctPSteady, ctPWater, ctPActive}) {
        ASSERT_TRUE(Project.PrepareResultData({Pressure}));
        const TResultQuery InModel(Results, Pressure, {.IsSmoothed = true});
        // Room for a value per node of each element, because elements that share a node may have
        // different pressures there.
        std::vector<double> AtNodes(std::size_t(Model.Mesh.ElementCount()) *
                                    Model.Mesh.ElementType().NrNodes);
        InModel.ElementValues(nspNode, 0, AtNodes);
        // The order of the arguments of std::max lets NaN drop out: the comparison Highest < NaN
        // is false, so Highest is kept. The other order would return NaN and spoil the maximum for
        // good.
        double Highest = -INFINITY;
        for (const double Value : AtNodes)
            Highest = std::max(Highest, Value);
        for (const TCrossSectionPoints& Points : RandomCuts()) {
            TBaseCrossSection Cut(Model, 0, Points);
            const TSoilCut& Soil = Cut.BuildCrossSectionList();
            const std::vector<double> Values =
                Cut.Query(Results, Pressure, {.IsSmoothed = true}).Values(Soil);
            for (const TCutPiece& Piece : Soil.Pieces)
                for (int Point = Piece.FirstPoint; Point < Piece.FirstPoint + Piece.PointCount; ++Point) {
                    // Written as "not higher" because a comparison with NaN is false: a point
                    // without pressure passes here, whereas ASSERT_LE would fail on it.
                    ASSERT_FALSE(Values[Point] > Highest);
                    ASSERT_FALSE(InModel.ValueAt(TResultEntity::SoilElement(Piece.Element),
                                                 Soil.Locals[Point]) > Highest);
                }
        }
    }
}

// Covers triangles of 3, 6 and 15 nodes, tetrahedra of 4 and 10, and wedges of 15.
INSTANTIATE_TEST_SUITE_P(AllElementTypes, SampleCuts,
                         testing::Values(TSampleOptions{skFooting, 0, 3, 1},
                                         TSampleOptions{skFooting, 0, 6, 1},
                                         TSampleOptions{skTunnel, 0, 15, 1}, TSampleOptions{skBlock, 0, 4, 1},
                                         TSampleOptions{skPiles, 0, 10, 1},
                                         TSampleOptions{skWedges, 0, 15, 1}),
                         [](const auto& Info) {
                             // The same kind occurs with different elements, and test names must
                             // be unique, so the number of nodes is part of the name.
                             return InfoOf(Info.param.Kind).Name + std::to_string(Info.param.NodesPerElement);
                         });

} // namespace

TEST(CutThroughARoundPier, ShowsItAsTheModelDoes)
{
    // A slice through the pier is a polygon with twelve points on this circle, six corners and six
    // nodes between them. Its area is 12 * sin(30 degrees) / 2 = 3 times the squared radius, so
    // 6.75 here. The six corners alone would give 5.85, and a full circle 7.07.
    constexpr double Radius = 1.5;
    const TOpenedSample Sample(skPiles);
    const TSvkPoint Axis = Sample.Drawn.Global({18, -5, 12});
    // Adds up the triangles of those pieces whose soil element has its centre within the radius of
    // the vertical axis. The element decides, not the piece, so a piece counts entirely or not at
    // all.
    const auto AreaOfPier = [&](const TCrossSectionPoints& Points) {
        const TSoilCut Cut = CutOf(Sample.Model(), Points);
        double Area = 0;
        for (int Piece = 0; Piece < Cut.Count(); ++Piece) {
            const TSvkPoint Center = Cut[Piece].SoilElem().CenterPoint();
            if (std::hypot(Center.X - Axis.X, Center.Y - Axis.Y) < Radius)
                for (int Triangle = 0; Triangle < Cut[Piece].NrSubTriangles(); ++Triangle)
                    Area += TSvkPoint::TriArea(Cut[Piece].GetSubTrianglePoint(Triangle, 0),
                                               Cut[Piece].GetSubTrianglePoint(Triangle, 1),
                                               Cut[Piece].GetSubTrianglePoint(Triangle, 2));
        }
        return Area;
    };
    // Its elements have six corners around it, and a node between each two.
    EXPECT_NEAR(AreaOfPier(CrossSectionPointsHorizontal(false, Axis.Z)), 3 * Radius * Radius, 1e-6);
    // The twelve-sided outline reaches at least cos(15 degrees) = 0.966 of the radius in any
    // direction, so a plane at 0.93 still cuts it. A straight side of a hexagon would lie at
    // 0.866, and a plane beyond it could miss the pier.
    const TSvkPoint Rim = Axis + TSvkPoint{0, 0.93 * Radius, 0};
    EXPECT_GT(AreaOfPier(CrossSectionPointsVertical(Rim, Rim + TSvkPoint::UnitX(), false, true)), 5);
}

// There a plane may cut two pieces off an element that touch in the node.
TEST(CutThroughARoundPier, ShowsAllSoilOnceThroughEveryNode)
{
    TOpenedSample Sample(skPiles);
    // The reference is the full box, so a phase with all soil has to be shown.
    Sample.ShowPhase(0);
    const TMesh& Mesh = Sample.Model().Mesh;
    const TLoadedModel OneCell(GenerateTetrahedra(4, Mesh.Bounds(), 1, 1, 1));
    // Neighbouring elements share nodes; the set tries each of them once.
    std::set<int> Nodes;
    for (int Element = 0; Element < Mesh.ElementCount(); ++Element)
        if (Mesh.IsCurved(Element))
            Nodes.insert(Mesh.ElementNodes(Element).begin(), Mesh.ElementNodes(Element).end());
    for (const int Node : Nodes)
        for (const double Slope : {-0.9, -0.3, 0.4, 1.1}) {
            const TSvkPoint P = Mesh.Coords()[Node];
            // The two directions are never parallel, as one has no Z component and the other has
            // 1, so the three points define a plane for each slope.
            const TCrossSectionPoints Points =
                CrossSectionPointsFree(P, P + TSvkPoint{1, Slope, 0}, P + TSvkPoint{Slope, 0.2, 1});
            const double Whole = MeasureOf(CutOf(OneCell.Model, Points));
            // A lost piece makes the sum too small and a piece shown twice makes it too large;
            // both exceed the tolerance unless the piece is tiny.
            EXPECT_NEAR(MeasureOf(CutOf(Sample.Model(), Points)), Whole, 1e-7 * Whole) << Node;
        }
}

// Sends a short line across each curved plate and expects a point of the soil exactly where the
// line meets the plate.
TEST(CutThroughARoundPier, MeetsItsPlatesWhereItsSoilEnds)
{
    const TOpenedSample Sample(skPiles);
    int Count = 0;
    for (const TStructure& Plate : Sample.Items(fsPlate)) {
        if (!Plate.IsCurved)
            continue;
        const TSvkPoint P = Plate.MP(Sample.Model().Mesh), Across = Plate.LocalCoords.Axis3;
        TBaseCrossSection Cut(Sample.Model(), 0, CrossSectionPoints3DLine(P - Across, P + Across, false),
                              csdmBoth);
        Cut.Build();
        for (const TCrossSectionStructure& Piece : Cut.CSStructureList()) {
            ++Count;
            // One matching end suffices; the search runs over the points of the whole line because
            // the piece of the plate does not tell which soil is next to it.
            EXPECT_TRUE(std::ranges::any_of(Cut.CrossSectionSoilElemList().Coords, [&](const TSvkPoint& End) {
                return TSvkPoint::Distance(End, Piece.Points[0].Coord) < 1e-6;
            }));
        }
    }
    // Keeps the test from passing because no curved plate was found or met.
    EXPECT_GE(Count, 12);
}

// Cuts along the straight sides of the curved plates, where a flat plate may join. The plane
// contains the side, so both plates could claim it, yet it may be listed once.
TEST(CutThroughARoundPier, ListsWhereACurvedPlateMeetsAFlatOneOnce)
{
    const TOpenedSample Sample(skPiles);
    int Count = 0;
    for (const TStructure& Plate : Sample.Items(fsPlate)) {
        const auto& Outline = Plate.ShapeData()->OutsideContour;
        // The outline alternates corners and middle nodes, so steps of two visit its sides. The
        // remainder closes it: with six nodes the last side runs from 4 over 5 back to 0.
        for (int Corner = 0; Plate.IsCurved && Corner < Outline.Count(); Corner += 2) {
            const TSvkPoint From = Sample.Coord(Plate, Outline[Corner]),
                            Middle = Sample.Coord(Plate, Outline[Corner + 1]),
                            To = Sample.Coord(Plate, Outline[(Corner + 2) % Outline.Count()]);
            if (TSvkPoint::Distance(TSvkPoint::Average(From, To), Middle) > 1e-6)
                continue; // this one is bent
            ++Count;
            TBaseCrossSection Cut(Sample.Model(), 0, CrossSectionPointsVertical(From, To, false, true),
                                  csdmBoth);
            Cut.Build();
            // A quarter along the side, away from its corners and its middle node. There, two
            // pieces that merely touch would both contain the point and be counted twice.
            const TSvkPoint P = TSvkPoint::Average(From, Middle);
            EXPECT_EQ(std::ranges::count_if(
                          Cut.CSStructureList(),
                          [&](const TCrossSectionStructure& Piece) {
                              const TSvkPoint &Start = Piece.Points[0].Coord,
                                              &End = Piece.Points[Piece.NrPoints() - 1].Coord;
                              // A point lies on a segment if the distances to both ends add up to
                              // its length. On a segment from 0 to 2, the point 0.5 gives 0.5 +
                              // 1.5 = 2, but moved 0.1 sideways it gives about 2.013 and is
                              // rejected.
                              return Sample.Model().Structures.TypeOf(Piece.Structure) == fsPlate &&
                                     TSvkPoint::Distance(Start, P) + TSvkPoint::Distance(P, End) <
                                         TSvkPoint::Distance(Start, End) + 1e-6;
                          }),
                      1);
        }
    }
    EXPECT_GE(Count, 20);
}

// Lines just below the arch meet the lining at a very flat angle, where a small error across the
// line becomes a large one along it.
TEST(CutThroughATunnel, MeetsTheLiningOnItsArchThoughItGrazesIt)
{
    const TOpenedSample Sample(skTunnel);
    const TSvkPoint Center = Sample.Drawn.TunnelCenter;
    const double Radius = Sample.Drawn.TunnelRadius;
    // Angles in radians, from about 29 to 155 degrees, so the lines touch the upper part of the
    // tunnel.
    for (double Angle = 0.5; Angle < 2.7; Angle += 0.1)
        for (double Depth = 0.01; Depth < 0.3; Depth += 0.01) {
            const TSvkPoint Outwards{std::cos(Angle), std::sin(Angle), 0};
            const TSvkPoint P = Center + (Radius - Depth) * Outwards;
            // The line runs at right angles to the radius, so Depth is its greatest distance below
            // the arch.
            TBaseCrossSection Cut(Sample.Model(), 0, CrossSectionPoints2D(P, P + Outwards.Perp2D(), true),
                                  csdmBoth);
            Cut.Build();
            int Count = 0;
            for (const TCrossSectionStructure& Piece : Cut.CSStructureList())
                for (const TCSStructurePoint& Point : Piece.Points) {
                    ++Count;
                    EXPECT_NEAR(TSvkPoint::Distance(Point.Coord, Center), Radius, 0.01) << Depth;
                }
            // A chord enters and leaves the circle, so fewer than two points would mean that a
            // crossing was lost.
            EXPECT_GE(Count, 2) << Depth << " below the arch at " << Angle;
        }
}

// In front of the wall the soil is excavated to -8 m; below that there is soil on both sides.
TEST(CutAlongAWall, ShowsOneSideOfIt)
{
    for (const TSampleKind Kind : {skFooting, skBlock, skWedges}) {
        const TOpenedSample Sample(Kind);
        const TSampleModel& Drawn = Sample.Drawn;
        // Turns a level and a breadth in the plane of the wall into coordinates of the model,
        // which may have another vertical axis.
        const auto At = [&](double Level, double Breadth) {
            return Drawn.Global({Drawn.WallX(0), Level, Breadth});
        };
        const TSvkPoint Top = At(0, 6), Toe = At(Drawn.WallToe(), 6);
        std::vector<TCrossSectionPoints> Cuts;
        if (!Drawn.Is3D())
            Cuts = {CrossSectionPoints2D(Top, Toe, false), CrossSectionPoints2D(Toe, Top, false)};
        else
            Cuts = {CrossSectionPointsVertical(At(0, 0), At(0, 24), !Drawn.IsZUp(), true),
                    CrossSectionPointsVertical(At(0, 24), At(0, 0), !Drawn.IsZUp(), true),
                    CrossSectionPoints3DLine(Top, Toe, false)};
        // Collects the sides that were shown. As a set of bool it has size 2 exactly when both
        // have occurred.
        std::set<bool> Shown;
        for (const TCrossSectionPoints& Points : Cuts) {
            const TSoilCut Cut = CutOf(Sample.Model(), Points);
            ASSERT_GT(Cut.Count(), 0);
            ASSERT_NE(Cut.ShownSide.X, 0) << "the title names it";
            const bool IsRetained = Cut.ShownSide.X < 0;
            Shown.insert(IsRetained);
            double Highest = -99;
            for (const TCutPiece& Piece : Cut.Pieces) {
                const TSvkPoint Center = Drawn.Local(Cut.Mesh->Element(Piece.Element).CenterPoint());
                // Above the toe, the centre of an element must be on the shown side of the wall.
                // Below it the wall no longer separates anything, so either side is accepted.
                ASSERT_TRUE(Center.Y < Drawn.WallToe() || (Center.X < Drawn.WallX(0)) == IsRetained)
                    << Kind << " at " << Center.Y;
                Highest = std::max(Highest, Center.Y);
            }
            // Soil above the excavated level exists on the retained side alone, so its presence
            // must match the side that the cut claims to show.
            EXPECT_EQ(Highest > -8, IsRetained);
        }
        EXPECT_EQ(Shown.size(), 2u) << "whoever draws the cut chooses the side";

        const TBox& Box = Sample.Model().Mesh.Bounds();
        if (Drawn.Is3D()) { // along sides of elements, but across walls and layers
            EXPECT_EQ(
                CutOf(Sample.Model(), CrossSectionPointsVertical(Box.Min, Box.Max, !Drawn.IsZUp(), true))
                    .ShownSide,
                TSvkPoint());
        }
    }
}

namespace {

// What a cut has in common with soil and structures.
struct TSums
{
    // Measure is an area for a plane and a length for a line, and Force is the effective normal
    // stress integrated over it. Structures adds lengths, with 1 for each structure met in a
    // single point.
    double Measure = 0, Force = 0, Structures = 0;
    TSvkPoint ShownSide{};
};

// Expects that the caller has prepared ctEffNormalStress.
TSums SumsOf(const TProjectManager& Project, const TCrossSectionPoints& Points)
{
    TBaseCrossSection Cut(Project.DataModel(), 0, Points, csdmBoth);
    Cut.Build();
    const TSoilCut& Soil = Cut.CrossSectionSoilElemList();
    TSums Sums{.Measure = MeasureOf(Soil), .ShownSide = Soil.ShownSide};
    const std::vector<double> Stress =
        Cut.Query(Project.ResultData(), ctEffNormalStress, {.IsSmoothed = true}).Values(Soil);
    // The area times the mean of the corner values integrates a linear stress exactly: an area of
    // 2 with -10, -20 and -30 gives -40.
    for (const auto& [A, B, C] : Soil.Triangles)
        Sums.Force += TSvkPoint::TriArea(Soil.Coords[A], Soil.Coords[B], Soil.Coords[C]) *
                      (Stress[A] + Stress[B] + Stress[C]) / 3;
    // The same for a line, by trapezoids: a length of 2 between -10 and -20 gives -30. Each piece
    // starts anew at its second point, so the last point of one is not joined to the first of the
    // next.
    for (const TCutPiece& Piece : Soil.Pieces)
        for (int Point = Piece.FirstPoint + 1; Points.IsLine() && Point < Piece.FirstPoint + Piece.PointCount;
             ++Point)
            Sums.Force += TSvkPoint::Distance(Soil.Coords[Point - 1], Soil.Coords[Point]) *
                          (Stress[Point - 1] + Stress[Point]) / 2;
    for (const TCrossSectionStructure& Piece : Cut.CSStructureList())
        Sums.Structures +=
            Piece.NrPoints() == 1 ? 1 : TSvkPoint::Distance(Piece.Points[0].Coord, Piece.Points[2].Coord);
    return Sums;
}

using TAxis = double TSvkPoint::*;

// Where most corners of elements lie on one plane: layers, walls, borders of the model and of excavations.
std::vector<double> BusiestPlaces(const TMesh& Mesh, TAxis Axis)
{
    // The keys are coordinates in millionths, so nodes of one plane that differ by round-off are
    // counted together: 2.0000001 and 2 both become 2000000. Far from the origin, 500000.3 becomes
    // 500000300000, which needs the long long.
    std::map<long long, int> Counts;
    for (int Element = 0; Element < Mesh.ElementCount(); ++Element)
        for (const int Node : Mesh.ElementNodes(Element).first(3))
            ++Counts[std::llround(1e6 * (Mesh.Coords()[Node].*Axis))];
    // Counts are stored negated, so an ascending sort puts the largest first and orders equal
    // counts by their place.
    std::vector<std::pair<int, double>> Places;
    for (const auto& [Place, Count] : Counts)
        Places.emplace_back(-Count, 1e-6 * double(Place));
    std::ranges::sort(Places);
    std::vector<double> Busiest;
    for (const auto& [Count, Place] : std::span(Places).first(std::min<std::size_t>(Places.size(), 8)))
        Busiest.push_back(Place);
    return Busiest;
}

void CheckCutsAcross(const TProjectManager& Project, TAxis Axis)
{
    const TSvkPoint Center = Project.DataModel().Mesh.Bounds().CenterPoint();
    // Makes three points on the plane, the second and third one unit along the other two axes. X
    // and Y come before Z, so in 2D the first two points span the line.
    const auto CutAt = [&](double Place, bool IsReversed) {
        std::vector<TSvkPoint> Points(1, Center);
        Points[0].*Axis = Place;
        for (const TAxis Other : {&TSvkPoint::X, &TSvkPoint::Y, &TSvkPoint::Z})
            if (Other != Axis) {
                Points.push_back(Points[0]);
                Points.back().*Other += 1;
            }
        // Exchanging two points turns the normal round while the plane stays where it is.
        if (IsReversed)
            std::swap(Points[0], Points[1]);
        return Project.Is3D() ? CrossSectionPointsFree(Points[0], Points[1], Points[2])
                              : CrossSectionPoints2D(Points[0], Points[1], true);
    };
    for (const double Place : BusiestPlaces(Project.DataModel().Mesh, Axis))
        for (const bool IsReversed : {false, true}) {
            SCOPED_TRACE(testing::Message() << "at " << Place << (IsReversed ? ", reversed" : ""));
            // Well above the rounding of the places, at most half a millionth, yet too little to
            // change the size of a cut noticeably.
            constexpr double Beside = 1e-5;
            const TSums On = SumsOf(Project, CutAt(Place, IsReversed)),
                        Before = SumsOf(Project, CutAt(Place - Beside, IsReversed)),
                        Behind = SumsOf(Project, CutAt(Place + Beside, IsReversed));
            const auto IsAs = [&](const TSums& Other) {
                const double Tolerance = 2e-3 * std::max(On.Measure, Other.Measure);
                return std::abs(On.Measure - Other.Measure) <= Tolerance &&
                       std::abs(On.Force - Other.Force) <= Tolerance;
            };
            // A negative side must have the numbers from just before the border, a positive one
            // those from just behind. At zero no side is named and agreement with either will do;
            // a mixture of both fails.
            const double Side = On.ShownSide.*Axis;
            EXPECT_TRUE((Side <= 0 && IsAs(Before)) || (Side >= 0 && IsAs(Behind)))
                << On.Force << " in " << On.Measure << " towards " << Side << "; " << Before.Force << " in "
                << Before.Measure << " before, " << Behind.Force << " in " << Behind.Measure << " behind";
            // A structure lying in the plane may be missing from the cuts beside it, but the cut
            // on the border must not lose any that they meet.
            EXPECT_GE(On.Structures, std::max(Before.Structures, Behind.Structures) - 1e-3);
        }
}

} // namespace

TEST(CutExactlyOnBorders, HasTheNumbersOfOneSideAlsoFarFromTheOrigin)
{
    // An ASSERT that fails inside the lambda leaves the lambda alone, so the remaining samples are
    // still checked.
    const auto Check = [](const QString& File, const TSampleKindInfo& Info) {
        TProjectManager Project(File, catCalculationResults);
        ASSERT_TRUE(Project.InitializeProject(TSampleModel(Info.Kind).LastStep()));
        ASSERT_TRUE(Project.PrepareResultData({ctEffNormalStress}));
        for (const auto& [Axis, Name] :
             {std::pair(&TSvkPoint::X, "X"), {&TSvkPoint::Y, "Y"}, {&TSvkPoint::Z, "Z"}}) {
            SCOPED_TRACE(testing::Message() << Info.Name << ", " << Name);
            if (Info.Is3D || Axis != &TSvkPoint::Z)
                CheckCutsAcross(Project, Axis);
        }
    };
    for (const TSampleKindInfo& Info : SampleKinds)
        Check(SampleFile(Info.Kind), Info);
    for (const TSampleKind Kind : {skFooting, skBlock, skWedges}) {
        SCOPED_TRACE("far away");
        // One folder per round; the project in Check is closed on return, before the folder is
        // removed.
        const QTemporaryDir Folder;
        Check(WritePlacedSample(Folder.path(), Kind, {.Origin = {500000.3, 1200, 463000.7}}), InfoOf(Kind));
    }
}
