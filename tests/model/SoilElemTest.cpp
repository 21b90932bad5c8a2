/*
 * Checks the geometry of soil elements: mapping between global and local positions, volume,
 * quality, curvature, place against a workplane and nearest stress points, and the search for the
 * element at a point. Small meshes with known answers come from OneElement, and MakeSampleMeshes
 * supplies a set of element types for rules that hold for each of them. Many tests go there and
 * back, turning a local position into a point and expecting the same position from it again.
 * TSoilHash is built from a finished mesh and gives the element from which such a mapping starts.
 */
#include "support/SampleMeshes.h"

#include "model/mesh/SoilHash.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <random>

namespace {
TMesh OneElement(int NodesPerElement, std::vector<TSvkPoint> Coords)
{
    TMesh Mesh;
    Mesh.SetElementType(NodesPerElement, true);
    Mesh.SetNodes(std::move(Coords));
    std::vector<std::int32_t> Nodes(NodesPerElement);
    // SetElements takes node numbers that count from 1, while the indices used elsewhere count
    // from 0. Finish comes last, when nodes and elements are known.
    for (int Node = 0; Node < NodesPerElement; ++Node)
        Nodes[Node] = Node + 1;
    Mesh.SetElements(Nodes, {0});
    Mesh.Finish();
    return Mesh;
}

// A ten-node tetrahedron with straight edges.
std::vector<TSvkPoint> WithMiddles(const TSvkPoint& A, const TSvkPoint& B, const TSvkPoint& C,
                                   const TSvkPoint& D)
{
    const auto Middle = TSvkPoint::Average;
    // The order is part of the element's definition: node 4 lies between corners 0 and 1, 5
    // between 1 and 2, 6 between 0 and 2, and 7 to 9 lead to corner 3.
    return {A, B, C, D, Middle(A, B), Middle(B, C), Middle(A, C), Middle(A, D), Middle(B, D), Middle(C, D)};
}

// Four alternate corners of a cube with side 2, so that every edge is sqrt(8) long.
const std::vector<TSvkPoint> Regular = WithMiddles({1, 1, 1}, {-1, 1, -1}, {1, -1, -1}, {-1, -1, 1});
// The same corners, turned inside out.
const std::vector<TSvkPoint> Mirrored = WithMiddles({1, 1, 1}, {1, -1, -1}, {-1, 1, -1}, {-1, -1, 1});

void ExpectNear(const std::optional<TLocalPos>& Found, const TLocalPos& Expected, double Tolerance = 1e-9)
{
    // Leaves only this helper when nothing was found, so the values below aren't read; the calling
    // test goes on.
    ASSERT_TRUE(Found);
    EXPECT_NEAR(Found->Xi, Expected.Xi, Tolerance);
    EXPECT_NEAR(Found->Eta, Expected.Eta, Tolerance);
    EXPECT_NEAR(Found->Zeta, Expected.Zeta, Tolerance);
}
} // namespace

TEST(SoilElem, AKnownTetrahedronLocatesAKnownPoint)
{
    const TMesh Mesh = OneElement(10, WithMiddles({1, 1, 1}, {2, 1, 6}, {5, -1, 3}, {3, 5, 4}));
    // The edges from the first corner are (1, 0, 5), (4, -2, 2) and (2, 4, 3). Their determinant
    // is -14 + 100 = 86, and a sixth of it is the volume.
    EXPECT_NEAR(Mesh.Det(0), 86. / 6, 1e-12);
    // The corners weigh 0.1, 0.2, 0.3 and 0.4 here: X is 0.1 + 0.4 + 1.5 + 1.2 = 3.2. Xi is thus
    // the weight of the third corner, Eta of the fourth and Zeta of the second, and the first has
    // what remains.
    ExpectNear(Mesh.Element(0).PointFactors({3.2, 2.0, 3.8}), {0.3, 0.4, 0.2});
    EXPECT_FALSE(Mesh.Element(0).IsInsideOut());
}

TEST(SoilElem, AWedgeIsAsLargeAsItsCornersSay)
{
    // Takes the six corners, bottom before top, and adds the nine middles in the order of the
    // pairs. Det is then the volume.
    const auto VolumeOf = [](std::vector<TSvkPoint> X) {
        for (const auto& [A, B] : std::initializer_list<std::pair<int, int>>{
                 {0, 1}, {1, 2}, {2, 0}, {0, 3}, {1, 4}, {2, 5}, {3, 4}, {4, 5}, {5, 3}})
            X.push_back(TSvkPoint::Average(X[A], X[B]));
        return OneElement(15, X).Det(0);
    };
    // Of an inclined layer: 6 m2 in plan, 4 m high.
    EXPECT_NEAR(VolumeOf({{0, 0, 0}, {0, 0, 3}, {4, 4, 0}, {0, 4, 0}, {0, 4, 3}, {4, 8, 0}}), 24, 1e-12);
    // Four around an edge that leans make a cube, though the faces between them are twisted.
    const TSvkPoint Bottom{0.3, 0, 0.5}, Top{0.7, 1, 0.4}, Up{0, 1, 0};
    const TSvkPoint Corners[] = {{0, 0, 0}, {0, 0, 1}, {1, 0, 1}, {1, 0, 0}};
    double Sum = 0;
    for (int Side = 0; Side < 4; ++Side) {
        // The remainder closes the ring, as the last side leads from corner 3 back to corner 0.
        // Neighbours share a twisted face, so what one wedge lacks there the other has.
        const TSvkPoint &A = Corners[Side], &B = Corners[(Side + 1) % 4];
        Sum += VolumeOf({A, B, Bottom, A + Up, B + Up, Top});
    }
    EXPECT_NEAR(Sum, 1, 1e-12);
}

// In laboratory models as in those of whole valleys.
TEST(SoilElem, EveryNodeIsFoundWhereItIs)
{
    for (const double Scale : {1e-2, 1., 1e3})
        for (const TTestMesh& Sample : MakeSampleMeshes(Scale)) {
            SCOPED_TRACE(testing::Message() << Sample.Name << " at scale " << Scale);
            const TElementTraits& Type = Sample.Mesh.ElementType();
            for (int Index = 0; Index < Sample.Mesh.ElementCount(); ++Index) {
                const TSoilElem Element = Sample.Mesh.Element(Index);
                std::vector<TSvkPoint> Coords;
                // DeformedPointFactors gets a point for each of the Locations, though only the
                // first NrNodes of them are checked as nodes.
                for (int Local = 0; Local < Type.ShapeData->Locations.Count(); ++Local)
                    Coords.push_back(Element.PositionAt(Type.ShapeData->Locations[Local]));
                for (int Local = 0; Local < Type.NrNodes; ++Local) {
                    EXPECT_TRUE(Element.ContainsPoint(Coords[Local]));
                    ExpectNear(Element.PointFactors(Coords[Local]), Type.ShapeData->Locations[Local]);
                    ExpectNear(Element.DeformedPointFactors(Coords, Coords[Local]),
                               Type.ShapeData->Locations[Local]);
                }
                // Clearly outside, also where absolute bounds would let it in.
                const TSvkPoint Corner = Coords[0];
                // A tenth of the way from the centre to the corner, so the distance shrinks and
                // grows with the scale.
                EXPECT_FALSE(Element.ContainsPoint(Corner + 0.1 * (Corner - Element.CenterPoint())));
            }
        }
}

TEST(SoilElem, RandomPointsMapBackOntoThemselves)
{
    // The fixed seed gives the same points in each run, so a failure can be repeated.
    std::mt19937 Random(1);
    for (const double Scale : {1e-2, 1., 1e3})
        for (const TTestMesh& Sample : MakeSampleMeshes(Scale)) {
            SCOPED_TRACE(testing::Message() << Sample.Name << " at scale " << Scale);
            const TSoilHash Hash(Sample.Mesh);
            // The upper bound serves as the size, which requires sample meshes that begin at the
            // origin and fill their box; otherwise some points would have no element.
            const TSvkPoint Size = Sample.Mesh.Bounds().Max;
            std::uniform_real_distribution<double> Unit;
            for (int Try = 0; Try < 200; ++Try) {
                const TSvkPoint P{Size.X * Unit(Random), Size.Y * Unit(Random), Size.Z * Unit(Random)};
                const TSoilElem Element = Hash.GetSoilElemAt(P);
                ASSERT_TRUE(Element);
                const auto Local = Element.PointFactors(P);
                ASSERT_TRUE(Local);
                // The tolerance grows with the model, as rounding errors do.
                EXPECT_LT(TSvkPoint::Distance(Element.PositionAt(*Local), P), 1e-9 * Scale);
            }
            EXPECT_FALSE(Hash.GetSoilElemAt(1.01 * Size));
        }
}

// A drawn element is located piece by piece; the pieces must fit together and fill it.
TEST(SoilElem, PointsInADeformedElementAreFound)
{
    for (const TTestMesh& Sample : MakeSampleMeshes(0.05)) {
        SCOPED_TRACE(Sample.Name);
        const TSoilElem Element = Sample.Mesh.Element(2);
        const TShapeData& Shape = *Element.Type().ShapeData;
        const TElementTraits& Type = Element.Type();
        std::vector<TSvkPoint> Coords;
        for (const TLocalPos& Local : Shape.Locations) {
            const TSvkPoint P = Element.PositionAt(Local);
            // The displacement is quadratic, so straight edges become curved where the element has
            // middle nodes. Plane elements must stay in their plane and keep their Z.
            Coords.push_back(P + TSvkPoint{2 * P.Y * P.Y, P.X * P.X, Type.Is3D() ? P.X * P.Y : 0});
        }
        for (const TLocalPos& Local : Type.ShapeFunctions->StressPointPositions) {
            const TShapeArray Values = Type.ShapeFunctions->ShapeValues(Local);
            TSvkPoint P;
            // The exact place of the stress point in the deformed element. The pieces only
            // approximate the curved shape, hence the wide tolerance of 0.03 for the way back.
            for (int Node = 0; Node < Type.NrNodes; ++Node)
                P += Values[Node] * Coords[Node];
            ExpectNear(Element.DeformedPointFactors(Coords, P), Local, 0.03);
            // The list of positions may be longer than the element's own number of stress points,
            // so the loop ends after the last one that counts.
            if (&Local == &Type.ShapeFunctions->StressPointPositions[Type.NrStressPoints - 1])
                break;
        }
        EXPECT_FALSE(Element.DeformedPointFactors(Coords, Coords[0] + 10 * (Coords[0] - Coords[1])));
    }
}

TEST(SoilHash, OnASharedSideTheLowestElementWins)
{
    for (const TTestMesh& Sample : MakeSampleMeshes()) {
        SCOPED_TRACE(Sample.Name);
        TMesh Mesh = Sample.Mesh;
        const TSoilElem Element = Mesh.Element(7);
        int Side = Element.Type().FirstSide;
        // Has no upper bound and relies on element 7 having a neighbour. The corner of that side
        // then belongs to two elements at least.
        while (!Element.AdjacentElement(Side))
            ++Side;
        const TSvkPoint Corner = Element.Node(Element.SideShapeData(Side)->NodeIndices[0]).Coord();
        // Searches one element after another as a reference for the hash. It ends only because
        // some element that qualifies contains the corner.
        const auto FindLowest = [&](bool IsActiveOnly) {
            for (int Index = 0;; ++Index)
                if (Mesh.Element(Index).ContainsPoint(Corner) && (!IsActiveOnly || Mesh.IsActive(Index)))
                    return Index;
        };
        const int Lowest = FindLowest(false);
        EXPECT_EQ(TSoilHash(Mesh).GetSoilElemAt(Corner).Index(), Lowest);

        std::vector<int> Asked;
        // Always prefers the newcomer, the opposite of the default, and notes the order in which
        // the candidates are offered: by rising index.
        const auto KeepLast = [&](const TSoilElem&, const TSoilElem& Next) {
            Asked.push_back(Next.Index());
            return Next;
        };
        const int Chosen = TSoilHash(Mesh).GetSoilElemAt(Corner, KeepLast).Index();
        EXPECT_EQ(Chosen, Asked.back());
        EXPECT_TRUE(std::ranges::is_sorted(Asked));
        EXPECT_GT(Asked.size(), 1u);

        Mesh.SetActive(Lowest, false);
        // A new hash is built after each change of the active elements. Inactive ones aren't
        // found, so the next lowest takes over, and with none active there is no answer.
        EXPECT_EQ(TSoilHash(Mesh).GetSoilElemAt(Corner).Index(), FindLowest(true));
        Mesh.SetAllActive(false);
        EXPECT_FALSE(TSoilHash(Mesh).GetSoilElemAt(Corner));
    }
}

TEST(SoilHash, LivesWithDamagedCoordinates)
{
    const double NaN = std::numeric_limits<double>::quiet_NaN();
    // One corner has no valid height. A point that would lie in the intact element must then give
    // no element, and so must a point that is itself NaN.
    const TMesh Mesh = OneElement(4, {{0, 0, 0}, {1, 0, 0}, {0, NaN, 0}, {0, 0, 1}});
    EXPECT_FALSE(TSoilHash(Mesh).GetSoilElemAt({0.1, 0.1, 0.1}));
    EXPECT_FALSE(TSoilHash(Mesh).GetSoilElemAt({NaN, 0, 0}));
}

TEST(SoilElem, QualityIsOneForTheRegularShapeAndZeroForTheFlat)
{
    struct TCase
    {
        const char* Name;
        TMesh Mesh;
        double Expected;
    };
    std::vector<TSvkPoint> Bent = Mirrored;
    // Node 4 is the middle of the first edge; moving it bends that edge.
    Bent[4] += {0.1, 0, 0};
    const TSvkPoint O{0, 0, 0}, X{1, 0, 0}, Y{0, 1, 0};
    const TCase Cases[] = {{"regular", OneElement(10, Regular), 1},
                           {"regular, 4 nodes", OneElement(4, {Regular.begin(), Regular.begin() + 4}), 1},
                           {"coinciding corners", OneElement(4, {O, O, X, Y}), 0},
                           {"curved and inside out", OneElement(10, Bent), 0}};
    for (const TCase& Case : Cases) {
        SCOPED_TRACE(Case.Name);
        const TSoilElem Element = Case.Mesh.Element(0);
        // Each of the five measures has to keep to the same ends of the scale, 1 and 0, also where
        // coinciding corners leave no volume to divide by. The argument false asks for the
        // original coordinates, not the updated ones.
        for (const auto Quality :
             {&TSoilElem::LengthQuality, &TSoilElem::AreaQuality, &TSoilElem::AngleQuality,
              &TSoilElem::QQuality, &TSoilElem::VolumeQQuality})
            EXPECT_NEAR((Element.*Quality)(false), Case.Expected, 1e-12);
    }
}

TEST(SoilElem, QualityFollowsTheUpdatedMesh)
{
    TMesh Mesh = OneElement(10, Regular);
    std::vector<TSvkPoint> Squeezed = Regular;
    // Only the corner moves and the middles stay where they were, so its edges are bent as well.
    Squeezed[0] = {0.2, 0.5, 0.1};
    Mesh.SetUpdatedCoords(Squeezed);
    const TMesh Reference = OneElement(10, Squeezed);
    EXPECT_NEAR(Mesh.Element(0).Det(true), Reference.Det(0), 1e-12);
    for (const auto Quality : {&TSoilElem::LengthQuality, &TSoilElem::AreaQuality, &TSoilElem::AngleQuality,
                               &TSoilElem::QQuality, &TSoilElem::VolumeQQuality}) {
        EXPECT_LT((Mesh.Element(0).*Quality)(true), 0.95);
        // Exactly equal, because the same coordinates must go through the same calculation whether
        // they are updated or original ones. The limit of 0.95 above rules out that the old shape,
        // with quality 1, was measured.
        EXPECT_EQ((Mesh.Element(0).*Quality)(true), (Reference.Element(0).*Quality)(false));
    }
}

TEST(SoilElem, AWedgeIsMeasuredByItsSpheres)
{
    // Equilateral, side 1, height 1: the largest sphere through the bottom and one top corner has the radius
    // sqrt(1/3 + 1/4), the inscribed circle sqrt(3)/6.
    const double H = std::sqrt(3) / 2;
    // Generated for its element type and node order only; the nodes and elements are replaced
    // below, leaving one wedge with six placed corners.
    TMesh Mesh = GenerateWedges(MakeSampleMeshes()[2].Mesh.Bounds(), 1, 1, 1);
    std::vector<TSvkPoint> Coords(Mesh.FileNodeCount());
    const auto Nodes = Mesh.ElementNodes(0);
    const TSvkPoint Corners[] = {{0, 0, 0}, {0.5, 0, H}, {1, 0, 0}};
    for (int Corner = 0; Corner < 3; ++Corner) {
        Coords[Nodes[Corner]] = Corners[Corner];
        Coords[Nodes[Corner + 3]] = Corners[Corner] + TSvkPoint::UnitY();
    }
    std::vector<std::int32_t> Numbers;
    for (const int Node : Nodes)
        Numbers.push_back(Node + 1);
    Mesh.SetNodes(Coords);
    Mesh.SetElements(Numbers, {0});
    Mesh.Finish();
    // The 1/3 is the square of the triangle's outer radius and the 1/4 that of half the height.
    // The result is 3 * 0.2887 / (0.5 + 0.7638), about 0.685.
    EXPECT_NEAR(Mesh.Element(0).VolumeQQuality(false),
                3 * (std::sqrt(3) / 6) / (0.5 + std::sqrt(1. / 3 + 0.25)), 1e-12);
}

TEST(SoilElem, CurvedEdgesAreSeen)
{
    const auto Arch = [](const TSvkPoint& P) { return P + TSvkPoint{0, 0.05 * P.X * P.X, 0}; };
    // In the order of MakeSampleMeshes, so a sample added there needs an entry here.
    const bool Expected[] = {true, false, true, false, true, true}; // linear elements can't be curved
    const auto Straight = MakeSampleMeshes();
    const auto Arched = MakeSampleMeshes(1, {.Cluster = {}, .Displace = Arch});
    for (std::size_t Index = 0; Index < Straight.size(); ++Index) {
        SCOPED_TRACE(Straight[Index].Name);
        EXPECT_FALSE(Straight[Index].Mesh.IsCurved(0));
        EXPECT_EQ(Arched[Index].Mesh.IsCurved(0), Expected[Index]);
    }
    EXPECT_EQ(Straight[0].Mesh.Element(0).MaxCurve(), 0);
    EXPECT_GT(Arched[0].Mesh.Element(0).MaxCurve(), 0.01);
}

TEST(SoilElem, LiesAboveOrUnderAWorkplane)
{
    const double NaN = std::numeric_limits<double>::quiet_NaN();
    const std::vector<TSvkPoint> Coords = WithMiddles({0, 1, 0}, {1, 1, 0}, {0, 1, 1}, {0, 3, 0});
    const TMesh Tetra = OneElement(10, Coords);
    const TMesh Tetra4 = OneElement(4, {Coords.begin(), Coords.begin() + 4});
    const TSoilElem Element = Tetra.Element(0);
    // The base lies at Y = 1 and the top corner at 3. Touching the workplane with that one corner
    // is enough to be under it, but 1.5 cuts through the element and counts as neither.
    EXPECT_EQ(Element.TestOnWorkplane(1), wppAboveWorkplane);
    EXPECT_EQ(Element.TestOnWorkplane(3), wppUnderWorkplane);
    EXPECT_EQ(Element.TestOnWorkplane(1.5), wppNotOnWorkplane);
    EXPECT_EQ(Element.WorkplaneStressPoints(1), (std::vector{0, 1, 2}));
    EXPECT_EQ(Tetra4.Element(0).TestOnWorkplane(1), wppAboveWorkplane);
    EXPECT_TRUE(Tetra4.Element(0).WorkplaneStressPoints(1).empty());

    const TMesh Wedges = GenerateWedges(MakeSampleMeshes()[2].Mesh.Bounds(), 1, 1, 1);
    const TSoilElem Wedge = Wedges.Element(0);
    EXPECT_EQ(Wedge.TestOnWorkplane(0), wppAboveWorkplane);
    EXPECT_EQ(Wedge.TestOnWorkplane(3), wppUnderWorkplane);
    EXPECT_EQ(Wedge.WorkplaneStressPoints(3), (std::vector{3, 4, 5}));
    // A height that is not a number selects no side, and all six stress points are returned.
    EXPECT_EQ(Wedge.WorkplaneStressPoints(NaN).size(), 6u);
}

// Each corner's nearest stress point, by distance.
TEST(SoilElem, CornersKnowTheirNearestStressPoint)
{
    for (const TTestMesh& Sample : MakeSampleMeshes()) {
        if (!Sample.Mesh.ElementType().Is3D())
            continue;
        SCOPED_TRACE(Sample.Name);
        const TSoilElem Element = Sample.Mesh.Element(1);
        for (int Corner = 0; Corner < Element.Type().ShapeData->NodeIndices.Count(); ++Corner) {
            const TSvkPoint At = Element.Node(Corner).Coord();
            const TStressPoint Nearest = Element.StressPointForNode(Element.Node(Corner));
            ASSERT_TRUE(Nearest);
            // The margin allows for two stress points at the same distance, where rounding decides
            // which is nearest.
            for (int Point = 0; Point < Element.NrStressPoints(); ++Point)
                EXPECT_LE(TSvkPoint::Distance(At, Nearest.Coord()),
                          TSvkPoint::Distance(At, Element.StressPoint(Point).Coord()) + 1e-9);
        }
    }
}
