/*
 * Checks the records a plot is drawn from: how a scene files them by layer, and what triangle
 * sets, collections and scan lines make of the points they are given. The scene tests add records
 * through a TPlotData and read them back from its layers, its bounding box or the text of
 * DumpScene(). Areas are stored with their corners in reverse of the order given, and several
 * expectations rest on that. AddNode() needs a collection opened beforehand, which ends when its
 * layer is cleared. A scan line needs its type and its course before it takes crossings.
 */
#include "render/scene/PlotData.h"
#include "render/Points.h"

#include "support/SceneDump.h"

#include <gmock/gmock.h>

#include <limits>

namespace {

constexpr double Infinity = std::numeric_limits<double>::infinity();
const TSvkPoint XY{1, 1, 0};

// Cluster ID 4 and cluster number 2 differ so that a description shows which of them it prints.
// Elem and ElemNo are equal here, so a test that must tell them apart builds its own item.
T3DElemSide SoilSide(TElementType Side, int ElemNo)
{
    return {.Side = Side, .Elem = ElemNo, .ElemNo = ElemNo, .ClusterID = 4, .ClusterNo = 2};
}

TEST(PlotData, ThePiecesOfACurvedEdgeFadeLikeAStraightOne)
{
    // One edge of length 8 is added whole, the other as four pieces of length 2 that pass 8 as the
    // length of the edge they belong to. A single length group shows that pieces are grouped by
    // that 8 and not by their own 2.
    TPlotRecLinePieces Lines;
    Lines.AddLine(O, 8 * X, 0);
    for (int Piece = 0; Piece < 4; ++Piece)
        Lines.AddLine(2 * Piece * X + Y, 2 * (Piece + 1) * X + Y, 0, 8);
    Lines.FadeWhereDense();
    EXPECT_EQ(Lines.LengthGroups().size(), 1u);
}

TEST(PlotData, SceneHoldsWhatTheBuilderAdded)
{
    TPlotData Scene;
    auto& Tris = Scene.AddPlotRecTris(layerMain, true, true);
    // The quadrilateral counts as two items in the dump, one for each triangle.
    Tris.AddQuad(O, X, XY, Y, 0xFF, SoilSide(esSoil_Tr_Front, 7));
    Scene.AddPlotRecLinePieces(layerMain).AddLine(O, X, 0);
    // The same three points give three lines but two pipes: the outline is closed back to O, the
    // pipe is left open.
    Scene.AddPolyLine({O, X, Y}, layerGeo, {});
    Scene.AddPolyPipes({O, X, Y}, layerGeo, {.Width = 1});
    Scene.AddSelectedNode(O, 3, 1, "A", layerInteraction, 0xFF);
    Scene.AddSelectedNode(O, 3, 1, "A", layerSelection, 0xFF);
    Scene.AddSymbol(Z, symXFixation, layerGeo, {});
    Scene.Add3DModelAxes();
    // The dump goes by layer and not by order of adding: the node in layerSelection was added last
    // of the two, yet comes first.
    EXPECT_EQ(DumpScene(Scene), "layerMain 1 TPlotRecTris items=2 transparent two-sided\n"
                                "layerMain 1 TPlotRecLinePieces items=1\n"
                                "layerGeo 3 TPlotRecLine items=3\n"
                                "layerGeo 2 TPlotRecPipe items=2\n"
                                "layerGeo 1 TPlotRecSymbol items=0\n"
                                "layerSelection 1 TPlotRecSymbol items=1 selected\n"
                                "layerInteraction 1 TPlotRecSymbol items=1 transparent selected\n"
                                "layerTopMost 1 TPlotRec3DModelAxis items=1\n");
    // X and Y reach 1 through the quadrilateral, Z through the symbol that stands at Z.
    EXPECT_EQ(Scene.BoundingBox().Max, TSvkPoint(1, 1, 1));
    EXPECT_EQ(Scene.Layer(layerGeo).Records<TPlotRecLine>().back().EndPoint, O) << "the outline is closed";

    const auto Before = Scene.Layer(layerMain).Revision();
    Scene.Clear(layerMain);
    EXPECT_NE(Scene.Layer(layerMain).Revision(), Before);
    // Eleven records were added, counting the three lines and two pipes one by one; clearing
    // layerMain takes away two.
    EXPECT_EQ(Scene.RecordCount(), 9);
}

// Collapsed corners: a quadrilateral degrades to the triangle that is left, and to nothing.
TEST(PlotData, DegenerateAreasAreLeftOut)
{
    TPlotData Scene;
    EXPECT_EQ(Scene.AddTriangle(O, X, O, layerMain, {}), nullptr);
    // The doubled O leaves the triangle O, X, Y. It is stored in reverse, so P1 is Y and P3 is O.
    Scene.AddQuad(O, O, X, Y, layerMain, {});
    const auto& Triangles = Scene.Layer(layerMain).Records<TPlotRecTriangle>();
    ASSERT_EQ(Triangles.size(), 1u);
    EXPECT_EQ(Triangles[0].P1, Y);
    EXPECT_EQ(Triangles[0].P3, O);

    struct TCase
    {
        TSvkPoint P[4];
        std::vector<TSvkPoint> Expected; // as handed over, that is in reverse of how they are stored
    };
    // The first four cases double one pair of neighbouring corners, the last pair being the fourth
    // and the first. The fifth doubles two pairs, which leaves two points and so no area.
    const TCase Cases[] = {{{O, O, X, Y}, {O, X, Y}},
                           {{O, X, X, Y}, {O, X, Y}},
                           {{O, X, Y, Y}, {O, X, Y}},
                           {{O, X, Y, O}, {O, X, Y}},
                           {{O, O, X, X}, {}}};
    for (const TCase& Case : Cases) {
        Scene.Clear();
        Scene.AddQuadAreaText(Case.P[0], Case.P[1], Case.P[2], Case.P[3], layerMain, {}, mitCluster);
        const auto& Texts = Scene.Layer(layerMain).Records<TPlotRecTriText>();
        ASSERT_EQ(Texts.size(), Case.Expected.empty() ? 0u : 1u);
        if (!Texts.empty()) {
            // Reading P3, P2, P1 undoes the reversed storage, so the result compares with the
            // order handed over.
            EXPECT_EQ(Case.Expected, (std::vector{Texts[0].P3, Texts[0].P2, Texts[0].P1}));
        }
    }
    Scene.AddQuadAreaText(O, X, XY, Y, layerMain, {}, mitCluster);
    const auto& Quad = Scene.Layer(layerMain).Records<TPlotRecQuadText>().front();
    // The diagonals of a parallelogram share their midpoint, so opposite corners have equal sums.
    // With two neighbours swapped, as in O, X, Y, XY, the sums would be Y and 2 * X + Y.
    EXPECT_EQ(Quad.P1 + Quad.P3, Quad.P2 + Quad.P4) << "the corners of a parallelogram go round it";
}

TEST(PlotData, TransparentPlatesDoNotHideWhatIsBehind)
{
    TPlotData Scene;
    const T3DElemSide Plate{.Side = esPlate};
    EXPECT_FALSE(
        Scene.AddTriangle(O, X, Y, layerMain, {.IsTransparent = true, .Item = Plate})->WritesDepth());
    EXPECT_TRUE(Scene.AddTriangle(O, X, Y, layerMain, {.Item = Plate})->WritesDepth());
    EXPECT_FALSE(Scene.AddPlotRecTris(layerMain, true).WritesDepth());
    auto* Overlay = Scene.AddTriangle(O, X, Y, layerMain, {});
    Overlay->IsDepthSensitive = false;
    EXPECT_FALSE(Overlay->WritesDepth());
}

TEST(PlotData, CollectionsEndWithTheirLayer)
{
    TPlotData Scene;
    // No collection is open yet, so the node has nowhere to go.
    EXPECT_THROW(Scene.AddNode(O, 1, 1, 0, false, Z), EPlotData);
    auto& Nodes = Scene.AddNodeCollection(layerGeo);
    // The three bytes of the colour differ, so a swap of channels would show.
    Scene.AddNode(X, 17, 0.5, 0x030201, false, Z);
    Scene.AddNode(Y, 18, 1, 0, false, Z, {1.25, 3});
    const TPlotRecSymbol First = Nodes.Symbol(0);
    EXPECT_EQ(First.Position, X);
    EXPECT_EQ(First.Color, 0x030201);
    EXPECT_EQ(First.ID(), 17);
    EXPECT_FALSE(First.Text);
    EXPECT_EQ(Nodes.ShortDescription(0), "Node 17");
    EXPECT_EQ(Nodes.Symbol(1).Script, "1.25");
    // Clearing the layer ends the collection that AddNode() was filling. The reference Nodes must
    // not be used from here on.
    Scene.Clear(layerGeo);
    EXPECT_THROW(Scene.AddNode(O, 1, 1, 0, false, Z), EPlotData);

    // A million plastic points of two kinds are two records.
    for (int Number = 1; Number <= 10; ++Number)
        Scene.AddPlasticPoint(X, Number % 2 ? symCap : symHardening, Number, 1, 0, layerGeo);
    EXPECT_EQ(Scene.RecordCount(), 2);
    // Odd numbers went to the first record and even ones to the second, which holds 2, 4, 6, 8 and
    // 10; index 4 is therefore point 10.
    EXPECT_EQ(Scene.Layer(layerGeo).Records<TPlotRecSymbolCollection>()[1].ShortDescription(4),
              "Stress point 10");
    EXPECT_THROW(Scene.AddSymbol(O, symDot, layerGeo, {.HasText = true}), EPlotData);
}

// In single precision the coordinates themselves would collapse to steps of half a metre.
TEST(PlotData, MapCoordinatesKeepTheirMillimetres)
{
    const TSvkPoint Far{5000000.125, 4000000.25, 100};
    TPlotData Scene;
    // The origin is set before anything is added, so that the set created next can keep its
    // corners relative to it.
    Scene.SetOrigin(Far);
    auto& Tris = Scene.AddPlotRecTris(layerMain);
    Tris.AddTri(Far, Far + 0.001 * X, Far + Y, 0);
    // Corners are reversed: corner 1 is the point a millimetre along X and corner 2 is Far itself.
    EXPECT_NEAR(Tris.Corner(0, 1).X - Tris.Corner(0, 2).X, 0.001, 1e-7);

    // This set has an origin of its own, 10 further along X. Append() has to convert between the
    // two origins, or the corners would end up 10 off.
    TPlotRecTris Part(Far + 10 * X);
    Part.AddTri(Far, Far + X, Far + Y, 0xFF, SoilSide(esSoil_Tr_Front, 8));
    Tris.Append(Part);
    EXPECT_NEAR(TSvkPoint::Distance(Tris.Corner(1, 1), Far + X), 0, 1e-6);
    EXPECT_EQ(Tris.SubItem(0).ElemNo, -1);
    EXPECT_EQ(Tris.SubItem(1).ElemNo, 8);
}

TEST(PlotData, PlacesThatAreNoneDoNotReachTheBox)
{
    TPlotData Scene;
    // A point with one bad coordinate is dropped whole: the nines beside Infinity don't widen the
    // box, nor do the fives of the node below. The good corner O and the good line end X still
    // count.
    Scene.AddPlotRecTris(layerMain).AddTri(O, {NaN, 0, 0}, {9, Infinity, 9}, 0);
    Scene.AddNodeCollection(layerMain);
    Scene.AddNode({5, -Infinity, 5}, 1, 1, 0, false, Z);
    Scene.AddLine(X, {NaN, NaN, NaN}, layerMain, {.Width = 1});
    EXPECT_EQ(Scene.BoundingBox().Min, O);
    EXPECT_EQ(Scene.BoundingBox().Max, X);
    Scene.Clear();
    Scene.Add3DModelAxes();
    Scene.AddPlotRecTris(layerMain);
    EXPECT_TRUE(Scene.BoundingBox().IsEmpty());
}

TEST(PlotSets, TrianglesFaceTheSideTheirNormalPointsTo)
{
    TPlotRecTris Tris;
    // The corners are stored as Y, X, O, which turns the normal to -Z. Winding and normal have to
    // agree, so the cross product is checked as well.
    Tris.AddTri(O, X, Y, 0x123456);
    EXPECT_THAT(Tris.Vectors(), testing::ElementsAre(0, 1, 0, 1, 0, 0, 0, 0, 0));
    EXPECT_THAT(Tris.Normals(), testing::ElementsAre(0, 0, -1, 0, 0, -1, 0, 0, -1));
    const TSvkPoint Turn =
        TSvkPoint::CrossProd(Tris.Corner(0, 1) - Tris.Corner(0, 0), Tris.Corner(0, 2) - Tris.Corner(0, 0));
    EXPECT_LT(Turn.Z, 0) << "counter-clockwise seen from -Z";
}

// Runs of one item are stored once; each triangle still names its own.
TEST(PlotSets, EachTriangleNamesItsItem)
{
    TPlotRecTris Tris;
    for (int Index = 0; Index < 300; ++Index)
        Tris.AddTri(O, X, Y, 0, Index < 100 ? T3DElemSide() : SoilSide(esSoil_Rect_SideA, Index / 100));
    // The checks sit at the ends of the runs 0 to 99, 100 to 199 and 200 to 299, where a run
    // counted one too long or too short would give the wrong item.
    EXPECT_TRUE(Tris.SubItem(99).IsNone());
    EXPECT_EQ(Tris.SubItem(100).ElemNo, 1);
    EXPECT_EQ(Tris.SubItem(199).ElemNo, 1);
    EXPECT_EQ(Tris.SubItem(200).ElemNo, 2);
    EXPECT_EQ(Tris.SubItem(299).ElemNo, 2);
}

TEST(PlotRecs, DiskSpansItsExtent)
{
    TPlotData Scene;
    // Without a normal the two points are opposite corners of the square round the disk. With one,
    // as below, they are the ends of a short axis through the centre along the normal, a sixth to
    // either side.
    const auto& Flat = Scene.AddCircle({1, 2, 3}, 1, layerMain, {.IsFilled = true});
    EXPECT_EQ(Flat.StartPoint, TSvkPoint(0, 1, 3));
    EXPECT_EQ(Flat.EndPoint, TSvkPoint(2, 3, 3));
    const auto& Upright = Scene.AddCircle({1, 2, 3}, 1, layerMain, {.IsFilled = true, .Normal = &Z});
    EXPECT_EQ(Upright.StartPoint, TSvkPoint(1, 2, 3 - 1 / 6.0));
    EXPECT_EQ(Upright.EndPoint, TSvkPoint(1, 2, 3 + 1 / 6.0));
}

TEST(PickedItem, DescriptionsNameElementAndCluster)
{
    T3DElemSide Wedge = SoilSide(esSoil_Tr_Front, 12);
    Wedge.IsWedge = true;
    const T3DElemSide Plate{.Side = esPlate, .Elem = 3, .ElemNo = 5};
    // The texts are compared to the letter, including the blank before the bracket in two of them.
    // A wedge adds the cluster number to the ID, and the plate shows its ElemNo 5, not its Elem 3.
    const std::pair<T3DElemSide, QString> Cases[] = {
        {SoilSide(esSoil_Triangle_2D, 12), CaptionOf(esSoil_Triangle_2D) + " 12 (cluster 4)"},
        {SoilSide(esSoil_TSide_1, 12), CaptionOf(esSoil_TSide_1) + " 12 (cluster 4 )"},
        {Wedge, CaptionOf(esSoil_Tr_Front) + " 12 (cluster 4/2 )"},
        {Plate, CaptionOf(esPlate) + " 5"},
        {T3DElemSide::PhreaticSide(), ""},
        {{}, ""}};
    for (const auto& [Item, Text] : Cases)
        EXPECT_EQ(Item.ShortDescription(), Text);

    TPlotData Scene;
    const T3DElemSide Anchor{.Side = esPointSupport, .ElemNo = 6};
    EXPECT_EQ(Scene.AddSymbol(O, symPointSupport, layerMain, {.Item = Anchor}).ShortDescription(),
              "Fixed-end anchor 6");

    T3DElemSide SamePlate = Plate;
    SamePlate.Elem = 99;
    EXPECT_TRUE(Plate.IsIdenticalTo(SamePlate)) << "wherever it stands in the list";
    // The number given to Node() plays no part in the comparison, while the one given to Link()
    // does.
    EXPECT_TRUE(T3DElemSide::Node(1).IsIdenticalTo(T3DElemSide::Node(2)));
    EXPECT_FALSE(T3DElemSide::Link(1).IsIdenticalTo(T3DElemSide::Link(2)));
}

TEST(ScanLine, MarksWhereIsoLinesCross)
{
    TPlotRecScanline Line;
    Line.CheckScanLine(O, X, Z, 1, 1); // nothing is set up yet
    Line.ScanLineType = sltMinMax;
    // The scan line runs along X from value 0 to value 100. The first iso line below goes from y =
    // -1 to y = 3 at x = 4 and so crosses it at (4, 0, 0).
    Line.CreateMinMaxScanLine(O, 0, {10, 0, 0}, 100, Z);
    Line.CheckScanLine({4, -1, 0}, {4, 3, 0}, Z, 5, 50);
    Line.CheckScanLine({4, 1, 0}, {4, 3, 0}, Z, 6, 60);    // on one side
    Line.CheckScanLine({11, -1, 0}, {11, 1, 0}, Z, 7, 70); // beyond the end
    ASSERT_EQ(Line.Crossings().size(), 1u);
    EXPECT_EQ(Line.Crossings()[0].Position, TSvkPoint(4, 0, 0));
    EXPECT_EQ(Line.Crossings()[0].ID, 5);
    // The ends carry negative IDs, which keeps them apart from the iso line numbers used here.
    EXPECT_EQ(Line.Ends()[0].ID, -2);
    EXPECT_EQ(Line.Ends()[1].ID, -3);
}

// As at the axis of a half model, or on a slope, where the numbers are rounded.
TEST(ScanLine, MarksIsoLinesThatEndOnItFromEitherSide)
{
    for (const TSvkPoint& End : {TSvkPoint(0, 10, 0), TSvkPoint(10, 3.3, 0)})
        for (const double Side : {-1, 1}) {
            TPlotRecScanline Line;
            Line.ScanLineType = sltMinMax;
            Line.CreateMinMaxScanLine(O, 0, End, 100, Z);
            // Nine iso lines start at the tenths of the scan line and leave it to one side. Their
            // starting points lie on it only up to rounding, so a strict test for a change of side
            // would lose some.
            for (int Iso = 1; Iso < 10; ++Iso)
                Line.CheckScanLine(0.1 * Iso * End, 0.1 * Iso * End + Side * (X - Y), Z, Iso, 10 * Iso);
            EXPECT_EQ(Line.Crossings().size(), 9u) << Side;
        }
}

TEST(ScanLine, SpreadsLabelsAlongIsoLines)
{
    TPlotRecScanline Line;
    Line.ScanLineType = sltPosition;
    Line.CreateDistanceScanLine(100);
    // Offers a short iso line centred on At and tells whether it got a label. An accepted label
    // stays and blocks later ones, so the order of the calls below matters.
    const auto IsTaken = [&](double At, int Num) {
        const std::size_t Before = Line.Crossings().size();
        Line.CheckScanLine({At - 1, 0, 0}, {At + 1, 0, 0}, Z, Num, Num);
        return Line.Crossings().size() > Before;
    };
    // Labels of the same number need a distance somewhere between 19 and 21, with 100 given as the
    // size. Towards a label of another number, 4 is too close and 6 is enough.
    EXPECT_TRUE(IsTaken(0, 3));
    EXPECT_FALSE(IsTaken(19, 3));
    EXPECT_TRUE(IsTaken(21, 3));
    EXPECT_FALSE(IsTaken(-4, 4));
    EXPECT_TRUE(IsTaken(-6, 4));
}

} // namespace
