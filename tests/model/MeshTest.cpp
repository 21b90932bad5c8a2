/*
 * Checks the mesh on small samples, generated or typed in by hand: volume, neighbours, sides,
 * created middle nodes, collapsed elements and the data of one step. A mesh filled by hand gets
 * its element type, nodes and elements in that order, and Finish follows before its neighbours or
 * clusters are asked for. Node numbers passed in count from 1, whereas the indices of elements and
 * nodes count from 0.
 */
#include "support/SampleMeshes.h"

#include "model/mesh/SoilSides.h"

#include <gtest/gtest.h>

#include <set>

namespace {
// Det is twice the area of a triangle, but in 3D it is taken as the volume itself.
double Volume(const TMesh& Mesh)
{
    double Result = 0;
    for (int Element = 0; Element < Mesh.ElementCount(); ++Element)
        Result += Mesh.ElementType().Is3D() ? Mesh.Det(Element) : Mesh.Det(Element) / 2;
    return Result;
}

// Fills a mesh by hand; node numbers from 1.
TMesh MakeMesh(int NodesPerElement, bool Is3D, std::vector<TSvkPoint> Coords,
               const std::vector<std::int32_t>& Nodes)
{
    // All elements go into cluster 0. The length of Nodes must be a multiple of NodesPerElement,
    // or SetElements throws.
    TMesh Mesh;
    Mesh.SetElementType(NodesPerElement, Is3D);
    Mesh.SetNodes(std::move(Coords));
    Mesh.SetElements(Nodes, std::vector<std::int32_t>(Nodes.size() / NodesPerElement, 0));
    Mesh.Finish();
    return Mesh;
}

TBox UnitBox()
{
    TBox Box;
    Box.Min = {0, 0, 0};
    Box.Max = {1, 1, 1};
    return Box;
}
} // namespace

TEST(Mesh, EveryElementTypeFillsItsBlock)
{
    for (const TTestMesh& Sample : MakeSampleMeshes()) {
        SCOPED_TRACE(Sample.Name);
        const TMesh& Mesh = Sample.Mesh;
        const TElementTraits& Type = Mesh.ElementType();
        EXPECT_NEAR(Volume(Mesh), Type.Is3D() ? 24 : 12, 1e-9);
        EXPECT_EQ(Mesh.StressPointCount(), Mesh.ElementCount() * Type.NrStressPoints);
        // Stress points are numbered from 1 through the elements in turn, so element 2 starts
        // after the points of elements 0 and 1.
        EXPECT_EQ(Mesh.Element(2).StressPoint(0).Number(), 2 * Type.NrStressPoints + 1);

        // A block of 3 x 2 x 2 cells has 2 * (6 + 6 + 4) = 32 cell faces, thus 64 triangles.
        // Wedges keep the 2 * (6 + 4) = 20 upright ones whole and cut the 12 at the ends into 24.
        int OuterSides = 0;
        for (int Element = 0; Element < Mesh.ElementCount(); ++Element)
            for (int Side = Type.FirstSide; Side < Type.FirstSide + Type.SideCount; ++Side) {
                const int Other = Mesh.AdjacentElement(Element, Side);
                if (Other < 0) {
                    ++OuterSides;
                    continue;
                }
                // Neighbours must name each other, and the key of a shared side must not depend on
                // which element lists its nodes.
                EXPECT_EQ(Mesh.AdjacentElement(Other, Mesh.SideTowards(Other, Element)), Element);
                EXPECT_EQ(TLinkKey::OfSide(Mesh, Element, Side),
                          TLinkKey::OfSide(Mesh, Other, Mesh.SideTowards(Other, Element)));
            }
        // 3 x 2 x 2 cells: a rectangle's outline, and a block's faces (cut in two, but for the wedges'
        // upright ones).
        EXPECT_EQ(OuterSides, !Type.Is3D() ? 10 : Type.Family == efWedge ? 2 * 6 * 2 + 20 : 2 * 32);
        // 0 says that two elements share no side, as with the first and the last one here.
        EXPECT_EQ(Mesh.SideTowards(0, Mesh.ElementCount() - 1), 0);
    }
}

TEST(Mesh, ACubeOfSixTetrahedraHasEulersCounts)
{
    const TMesh Mesh = GenerateTetrahedra(10, UnitBox(), 1, 1, 1);
    // Euler's formula asks for corners - edges + faces - cells = 1, here 8 - 19 + 18 - 6. The 19
    // middles belong to 12 cube edges, 6 face diagonals and 1 diagonal through the cube.
    std::set<int> Corners, Middles;
    std::set<TLinkKey> Faces;
    for (int Element = 0; Element < 6; ++Element) {
        const auto Nodes = Mesh.ElementNodes(Element);
        Corners.insert(Nodes.begin(), Nodes.begin() + 4);
        Middles.insert(Nodes.begin() + 4, Nodes.end());
        for (int Side = 9; Side <= 12; ++Side)
            Faces.insert(TLinkKey::OfSide(Mesh, Element, Side));
    }
    EXPECT_EQ(Corners.size(), 8u);
    EXPECT_EQ(Middles.size(), 19u);
    EXPECT_EQ(Faces.size(), 18u);
}

TEST(Mesh, StressPointsLieWhereNodesInterpolate)
{
    // A quadratic bend is followed exactly by quadratic elements.
    const auto Bend = [](const TSvkPoint& P) { return P + TSvkPoint{0, 0.05 * P.X * P.X, 0}; };
    for (const TTestMesh& Sample : MakeSampleMeshes(1, {.Cluster = {}, .Displace = Bend})) {
        SCOPED_TRACE(Sample.Name);
        const TSoilElem Element = Sample.Mesh.Element(3);
        for (int Point = 0; Point < Element.NrStressPoints(); ++Point) {
            const TSvkPoint Position = Element.StressPoint(Point).Coord();
            EXPECT_EQ(Position,
                      Element.PositionAt(Element.Type().ShapeFunctions->StressPointPositions[Point]));
        }
    }
}

TEST(Mesh, ThreeElementsOnOneFaceAreNoNeighbours)
{
    // The third element lists the common face as 1, 3, 2 because its tip lies on the other side;
    // this keeps its orientation equal to that of the others.
    const TMesh Mesh = MakeMesh(4, true, {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}, {1, 1, 1}, {0, 0, -1}},
                                {1, 2, 3, 4, 1, 2, 3, 5, 1, 3, 2, 6});
    for (int Element = 0; Element < 3; ++Element)
        EXPECT_EQ(Mesh.AdjacentElement(Element, 9), -1);
    // AdjacentElement can name one neighbour and gives -1 for such a face, but the table of sides
    // returns all three. Keys take node indices from 0 in any order.
    EXPECT_EQ(TSoilSides(Mesh).Find(TLinkKey(std::array{2, 0, 1})).size(), 3u);
}

TEST(Mesh, SidesAreFoundByTheirNodes)
{
    TMesh Mesh = GenerateWedges(UnitBox(), 2, 1, 1);
    const auto Find = [&](const TSoilSides& Sides, int Element, int Side) {
        return Sides.Find(TLinkKey::OfSide(Mesh, Element, Side));
    };
    const int Inner = Mesh.SideTowards(0, 1);
    const TSoilSides All(Mesh);
    EXPECT_EQ(Find(All, 0, Inner), (std::vector<TSoilElemSide>{{0, Inner}, {1, Mesh.SideTowards(1, 0)}}));
    EXPECT_EQ(Find(All, 0, 4), (std::vector<TSoilElemSide>{{0, 4}}));
    EXPECT_TRUE(All.Find(TLinkKey(std::array{0, 1, 2, 3})).empty());
    EXPECT_TRUE(All.Find(TLinkKey()).empty());

    // Where soil was dug away, the sides of what remains are the surface.
    EXPECT_TRUE(Find(TSoilSides(Mesh, ssOuterSidesOfActiveSoil), 0, Inner).empty());
    // The table is built anew after this change: with element 1 switched off, the side it shared
    // is an outer side of element 0.
    Mesh.SetActive(1, false);
    EXPECT_EQ(Find(TSoilSides(Mesh, ssOuterSidesOfActiveSoil), 0, Inner),
              (std::vector<TSoilElemSide>{{0, Inner}}));
}

TEST(Mesh, CollapsedElementsGoAndTheRestMovesUp)
{
    TMesh Mesh;
    Mesh.SetElementType(3, false);
    Mesh.SetNodes({{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}});
    // The second triangle uses node 2 twice and is dropped, so the third becomes element 1 and
    // keeps its cluster 2.
    Mesh.SetElements(std::array{1, 2, 3, 1, 2, 2, 1, 3, 4}, {0, 0, 2});
    Mesh.Finish();
    ASSERT_EQ(Mesh.ElementCount(), 2);
    // Side 11 of the first triangle runs from node 3 to node 1, which is also an edge of the last
    // one.
    EXPECT_EQ(Mesh.AdjacentElement(0, 11), 1);
    EXPECT_EQ(Mesh.ElementNodes(1)[2], 3);
    EXPECT_EQ(Mesh.ElementsOfCluster(2).front(), 1);
    EXPECT_TRUE(Mesh.ElementsOfCluster(1).empty());
    EXPECT_TRUE(Mesh.ElementsOfCluster(3).empty());
}

// Each edge of a ten-node tetrahedron can collapse: its ends and the middles that lead to it become one node.
TEST(Mesh, ATetrahedronCollapsesAtAnyEdge)
{
    // A row holds the two corners of an edge, then two pairs of middles that have to merge with
    // it. For the edge 0-1 these are 6 with 5, towards corner 2, and 7 with 8, towards corner 3.
    // The middle of the edge itself, 4, is not in the row.
    constexpr int Edges[6][6] = {{0, 1, 6, 5, 7, 8}, {0, 2, 4, 5, 7, 9}, {0, 3, 4, 8, 6, 9},
                                 {1, 2, 4, 6, 8, 9}, {1, 3, 4, 7, 5, 9}, {2, 3, 6, 7, 5, 8}};
    const TMesh Whole = GenerateTetrahedra(10, UnitBox(), 1, 1, 1);
    const std::vector<TSvkPoint> Coords(Whole.Coords().begin(), Whole.Coords().end());
    for (const auto& Edge : Edges) {
        std::vector<std::int32_t> Nodes{1, 2, 3, 4, 5, 6, 7, 8, 9, 10};
        Nodes[Edge[1]] = Nodes[Edge[0]];
        // Two equal corners alone do not remove the element; it goes once both pairs of middles
        // are merged as well.
        EXPECT_EQ(MakeMesh(10, true, Coords, Nodes).ElementCount(), 1);
        Nodes[Edge[3]] = Nodes[Edge[2]];
        Nodes[Edge[5]] = Nodes[Edge[4]];
        EXPECT_EQ(MakeMesh(10, true, Coords, Nodes).ElementCount(), 0);
    }
}

TEST(Mesh, WedgesShareTheMiddleNodesOfTheirSideFaces)
{
    const TMesh Mesh = GenerateWedges(UnitBox(), 1, 1, 1);
    const int Inner = Mesh.SideTowards(0, 1), Opposite = Mesh.SideTowards(1, 0);
    // Two wedges have six side faces, one of them shared, so five middle nodes are added to those
    // of the file. Sides 6 to 8 keep theirs at the local places 15 to 17, hence the 9 below.
    EXPECT_EQ(Mesh.NodeCount() - Mesh.FileNodeCount(), 5);
    const TNode Shared = Mesh.Element(0).Node(Inner + 9);
    EXPECT_EQ(Shared, Mesh.Element(1).Node(Opposite + 9));
    EXPECT_EQ(Shared.Coord(), (TSvkPoint{0.5, 0.5, 0.5}));
    EXPECT_TRUE(Shared.IsSoilMiddleNode());
    EXPECT_FALSE(Mesh.Node(0).IsSoilMiddleNode());
}

TEST(Mesh, AWedgesSideFaceCanBecomeATriangleOrALine)
{
    const TMesh Whole = GenerateWedges(UnitBox(), 1, 1, 1);
    // The created nodes follow those of the file and are left out, so that the new mesh makes its
    // own.
    const std::vector<TSvkPoint> Coords(Whole.Coords().begin(),
                                        Whole.Coords().begin() + Whole.FileNodeCount());
    std::vector<std::int32_t> Nodes;
    for (const int Node : Whole.ElementNodes(0))
        Nodes.push_back(Node + 1);
    Nodes[3] = Nodes[9] = Nodes[0]; // the vertical edge 0-3
    const TMesh Pyramid = MakeMesh(15, true, Coords, Nodes);
    const TSoilElem Element = Pyramid.Element(0);
    EXPECT_TRUE(Element.IsDegenerated());
    // The edge 0-3 belongs to sides 6 and 7, which become triangles. Side 8 keeps the shape data
    // of a whole face, at index 8 - 4.
    EXPECT_EQ(Element.SideShapeData(6), &ShapeDataPrismCollapsedSides[0][0]);
    EXPECT_EQ(Element.SideShapeData(7), &ShapeDataPrismCollapsedSides[1][0]);
    EXPECT_EQ(Element.SideShapeData(8), &ShapeDataPrismSides[4]);
    for (int Created = 15; Created < 18; ++Created)
        EXPECT_TRUE(Element.Node(Created));
    // The whole vertical edge lies at one point now, so the position does not determine Zeta; 0 is
    // expected.
    ASSERT_TRUE(Element.PointFactors(Element.Node(0).Coord()));
    EXPECT_EQ(Element.PointFactors(Element.Node(0).Coord())->Zeta, 0);

    // With the edge 1-4 collapsed too, side 7 is a line: it has neither shape data nor its middle
    // node, 7 + 9 = 16.
    Nodes[4] = Nodes[10] = Nodes[1];
    const TMesh Flat = MakeMesh(15, true, Coords, Nodes);
    EXPECT_EQ(Flat.Element(0).SideShapeData(7), nullptr);
    EXPECT_EQ(Flat.Element(0).SideShapeData(8), &ShapeDataPrismCollapsedSides[2][0]);
    EXPECT_FALSE(Flat.Element(0).Node(16));
}

TEST(Mesh, NodesOfOneStepComeAndGo)
{
    TMesh Mesh = GenerateWedges(UnitBox(), 1, 1, 1);
    const int Count = Mesh.NodeCount();
    EXPECT_EQ(Mesh.AddNode({9, 9, 9}), Count);
    EXPECT_EQ(Mesh.Bounds().Max.X, 9);
    // The added node goes and the bounds shrink back, while the nodes created for the wedges stay
    // in the count.
    Mesh.TruncateNodes(0);
    EXPECT_EQ(Mesh.NodeCount(), Count);
    EXPECT_EQ(Mesh.Bounds().Max.X, 1);
    // FindNode takes a number from 1 and returns an index from 0, or -1 when the number is out of
    // range.
    EXPECT_EQ(Mesh.FindNode(Count), Count - 1);
    EXPECT_EQ(Mesh.FindNode(Count + 1), -1);
    EXPECT_EQ(Mesh.FindNode(0), -1);
}

TEST(Mesh, StepDataIsForgotten)
{
    TMesh Mesh = GenerateTetrahedra(10, UnitBox(), 1, 1, 1);
    Mesh.SetPlasticity(4, -12);
    // The lower value does not replace the one before, which is kept without its sign: 12.
    Mesh.SetPlasticity(4, 7);
    Mesh.SetPlasticHistory(4, 1 << 3);
    Mesh.SetActive(0, false);
    Mesh.MarkSoilNodes();
    // Coordinates are given for node 0 alone; the nodes after it fall back on their original
    // place.
    Mesh.SetUpdatedCoords({{0, 0, 5}});
    const TStressPoint Point = Mesh.StressPoint(4);
    EXPECT_EQ(Point.IPL(), 12);
    EXPECT_EQ(Point.IPLHistory(), (TPlasticPointSet{3}));
    EXPECT_EQ(Mesh.Node(0).UpdatedCoord(), (TSvkPoint{0, 0, 5}));
    EXPECT_EQ(Mesh.Node(1).UpdatedCoord(), Mesh.Node(1).Coord());
    EXPECT_NE(Point.UpdatedCoord(), Point.Coord());
    // 4, 5 and 8 are the middles of the edges at corner 1. Element 0 was switched off before the
    // nodes were marked, so they cannot all be soil nodes.
    EXPECT_FALSE(Mesh.Element(0).Node(5).IsSoilNode() && Mesh.Element(0).Node(4).IsSoilNode() &&
                 Mesh.Element(0).Node(8).IsSoilNode());

    Mesh.ResetStepData();
    // Point was taken before the reset and shows the new state, so it reads from the mesh and
    // holds no copy.
    EXPECT_EQ(Point.IPL(), 0);
    EXPECT_EQ(Mesh.Node(0).UpdatedCoord(), Mesh.Node(0).Coord());
    // The reset leaves even element 1 inactive, although the test switched off element 0 alone.
    EXPECT_FALSE(Mesh.IsActive(1));
}

TEST(Mesh, DamagedInputNamesWhatIsWrong)
{
    // An empty text means that nothing was thrown.
    const auto MessageOf = [](const std::vector<std::int32_t>& Nodes, std::vector<std::int32_t> Clusters) {
        TMesh Mesh;
        Mesh.SetElementType(3, false);
        Mesh.SetNodes({{0, 0, 0}, {1, 0, 0}, {0, 1, 0}});
        try {
            Mesh.SetElements(Nodes, std::move(Clusters));
        } catch (const EMesh& Error) {
            return Error.Message();
        }
        return QString();
    };
    EXPECT_EQ(MessageOf({1, 2, 3, 1, 2, 4}, {0, 0}),
              "Soil element 2 refers to node 4, which does not exist.");
    EXPECT_EQ(MessageOf({1, 2, 0}, {0}), "Soil element 1 refers to node 0, which does not exist.");
    EXPECT_EQ(MessageOf({1, 2, 3, 1}, {0}),
              "The number of element nodes does not match the number of soil elements.");
    EXPECT_EQ(MessageOf({1, 2, 3}, {-1}), "A soil element belongs to no cluster.");
}
