/*
 * Builds 3D scenes from sample projects and checks the symbols recorded in them: nodes, stress
 * points, fixities, boundary conditions and connection hinges. A test sets visibility, flags or
 * model data on a TView3D, calls Show, Rebuild or UpdateScene, and only then reads the records of
 * a layer. Symbols carry numbers that start at 1, while the mesh and the connection pairs use
 * indexes from 0, so comparisons add or subtract 1.
 */
#include "entities/selection/SelectionManager.h"
#include "tests/builders/model3d/View3D.h"

#include <set>

namespace {

// How often each number occurs among the nodes or stress points of the scene.
std::map<int, int> CountsOf(const TView3D& View, TSymbol Kind)
{
    // A number that isn't drawn has no entry, rather than a count of zero, so callers test
    // contains before at.
    std::map<int, int> Counts;
    for (const auto& Collection : View.Records<TPlotRecSymbolCollection>(layerGeo))
        if (Collection.SymbolType() == Kind)
            for (const TSymbolInstance& Instance : Collection.Instances())
                ++Counts[Instance.ID];
    return Counts;
}

// The active elements at each node.
std::map<int, std::vector<int>> ElementsAtNodes(const TMesh& Mesh)
{
    // Keys are indexes from 0. A node that belongs to inactive elements alone gets no key.
    std::map<int, std::vector<int>> Result;
    for (int Element = 0; Element < Mesh.ElementCount(); ++Element)
        if (Mesh.IsActive(Element))
            for (int Node : Mesh.ElementNodes(Element))
                Result[Node].push_back(Element);
    return Result;
}

TEST(Symbols3D, AnExplosionShowsANodeAndItsSelectionOncePerCluster)
{
    TView3D View(skBlock);
    View.ShowStructures(false);
    View.ShowPoints(true);
    View.Show(ctUz);
    const auto Whole = CountsOf(View, symNode);
    // Unexploded, a node on the border of several clusters is still one symbol.
    EXPECT_TRUE(std::ranges::all_of(Whole, [](const auto& Entry) { return Entry.second == 1; }));

    View.Display.ExplodeFactor = 2;
    View.Rebuild();
    const auto Exploded = CountsOf(View, symNode);
    // Stays 0 if no node qualifies, and the last one that does wins.
    int InnerBorderNode = 0;
    for (const auto& [Node, Elements] : ElementsAtNodes(View.Mesh)) {
        std::set<int> Clusters;
        for (int Element : Elements)
            Clusters.insert(View.Mesh.ClusterOf(Element));
        // Whole was taken before the explosion, so it holds just the nodes that can be seen from
        // outside the closed block.
        const bool IsOuter = Whole.contains(Node + 1);
        const int Count = Exploded.contains(Node + 1) ? Exploded.at(Node + 1) : 0;
        // A node shared by three clusters is expected 3 times. A node of one cluster is expected
        // once if the closed block showed it, and otherwise not at all.
        ASSERT_EQ(Count, Clusters.size() > 1 ? int(Clusters.size()) : int(IsOuter)) << Node;
        // Hidden in the closed block and shared by two clusters: such a node is visible only
        // because the explosion opened the border.
        if (Count == 2 && !IsOuter)
            InnerBorderNode = Node + 1;
    }

    View.Project.SelectionManager().SetNodeSelectionMode(nsmPreCalc);
    ASSERT_TRUE(View.Project.SelectionManager().AddNode(InnerBorderNode));
    // The selection marks have to follow from updating the scene, without a Rebuild of the view.
    View.Builder.UpdateScene();
    const auto& Marks = View.Records<TPlotRecSymbol>(layerSelection);
    // One mark for each of the two copies of the node.
    ASSERT_EQ(Marks.size(), 2u);
    EXPECT_NE(Marks[0].Position, Marks[1].Position);
    // For unit normals a product below -0.5 means an angle of more than 120 degrees: the marks
    // face away from each other, one on each side of the opened border.
    EXPECT_LT(TSvkPoint::InProd(Marks[0].Normal, Marks[1].Normal), -0.5);
}

TEST(Symbols3D, StressPointsAreThoseNextToTheSurfaceNodes)
{
    for (const auto& [Kind, NodesPerElement] : {std::pair{skBlock, 10}, {skBlock, 4}, {skWedges, 15}}) {
        TView3D View(Kind, NodesPerElement);
        View.ShowStructures(false);
        View.ShowPoints(true);
        View.Show(ctUx);
        const auto Elements = ElementsAtNodes(View.Mesh);
        std::map<int, int> Expected;
        // Only nodes that the scene shows contribute. An element may have no stress point for a
        // node, and neighbouring nodes may lead to the same one, so the count is set to 1 instead
        // of being incremented.
        for (const auto& [Number, Count] : CountsOf(View, symNode))
            for (int Element : Elements.at(Number - 1))
                if (const TStressPoint Point =
                        View.Mesh.Element(Element).StressPointForNode(View.Mesh.Node(Number - 1)))
                    Expected[Point.Number()] = 1;
        // Two empty maps would compare equal below and prove nothing.
        EXPECT_FALSE(Expected.empty());
        // Equal maps mean the same numbers and also that no stress point is drawn twice.
        EXPECT_TRUE(CountsOf(View, symStressPoint) == Expected) << NodesPerElement;
    }
}

TEST(Symbols3D, FixitiesAndBoundariesStandOutsideTheSoilAndSkipNumbersThatNameNoNode)
{
    TView3D View(skBlock);
    View.ShowStructures(false);
    const TBox& Box = View.Mesh.Bounds();
    // The number of a node inside one side of the block.
    const auto NodeOnSide = [&](double X) {
        // Kept in a variable because Found and begin() must come from the same range. Without a
        // match the result is one more than the number of coordinates.
        const auto Coords = View.Mesh.Coords();
        const auto Found = std::ranges::find_if(Coords, [&](const TSvkPoint& P) {
            // The strict limits in Y and Z keep the node off the edges of the side, where it would
            // belong to a second side as well.
            return P.X == X && P.Y > Box.Min.Y && P.Y < Box.Max.Y && P.Z > Box.Min.Z && P.Z < Box.Min.Z + 5;
        });
        return int(Found - Coords.begin()) + 1;
    };
    const int Left = NodeOnSide(Box.Min.X), Right = NodeOnSide(Box.Max.X), Beyond = View.Mesh.NodeCount() + 1;
    TDataModel& Model = View.Project.DataModel();
    // Valid numbers run from 1 to NodeCount, so 0, -5 and Beyond must be skipped without a symbol
    // and without stopping the valid ones after them.
    Model.Fixities = {.X = {0, Left, -5, Right, Beyond}, .Y = {Left}, .Z = {}, .Rotation = {Beyond, Left}};
    Model.BoundaryConditions = {};
    Model.BoundaryConditions.HeadNodes = {Beyond, 0, Left};
    Model.BoundaryConditions.SeepageNodes = {Right};
    View.Flags = {gfFixities, gfHeadBoundary};
    View.Show(ctUx);

    std::vector<TSymbol> Kinds;
    for (const TPlotRecSymbol& Symbol : View.Records<TPlotRecSymbol>(layerGeo))
        Kinds.push_back(Symbol.SymbolType);
    // The five X entries leave two symbols, one for each side, followed by the one for Y and the
    // pipe.
    ASSERT_EQ(Kinds, (std::vector{symXNFixation, symXPFixation, symYFixation, symPipe}));
    // Minus X points out of the block on the side of Box.Min.X, where Left, the one valid head
    // node, lies.
    EXPECT_EQ(View.Records<TPlotRecSymbol>(layerGeo).back().Normal, -TSvkPoint::UnitX());
    EXPECT_EQ(View.Records<TPlotRecSymbol>(layerAboveStructures).size(), 1u);
}

// One connection of the quay alone.
struct Connections3D : testing::Test
{
    // Isolates the first connection of the class, which the sample must contain, and resets its
    // pairs so that exactly the first rotation axis and the third translation axis are free. All
    // structures are hidden before this one is shown, as the other order would hide it again. Show
    // comes last, so the tests can read records right away.
    TStructure& Only(TStructureClass Class)
    {
        const auto All = View.Project.DataModel().Structures.Items(fsHingePoint);
        TStructure& Connection = *std::ranges::find(All, Class, &TStructure::Class);
        for (TConnectionNodePair& Pair : Connection.Get<TConnectionFacts>().NodePairs) {
            Pair.Translation = Pair.Rotation = {};
            Pair.Rotation[0].Freedom = Pair.Translation[2].Freedom = cfFree;
        }
        View.ShowStructures(false);
        View.Visibility.Visibilities.SetState(Connection, true);
        View.Flags.Include(gfHinge);
        View.Show(ctUx);
        return Connection;
    }
    // Keeps the order of the records, which the tests rely on to tell the three axes apart.
    template <typename TRec> std::vector<TColor> Colors() const
    {
        std::vector<TColor> Result;
        for (const TRec& Record : View.Records<TRec>(layerAboveStructures))
            Result.push_back(Record.Color);
        return Result;
    }
    TColor Color(TColorIndex Index) { return ToTColor(View.Project.ColorManager().Color(Index)); }

    // GoogleTest constructs the fixture anew for each test, so each gets its own view.
    TView3D View{skPiles};
};

TEST_F(Connections3D, ABeamShowsFixedAxesInGreyAndItsFirstAxisAlongItself)
{
    TStructure& Connection = Only(scBeamPlateConnection);
    const TColor Grey = Color(clInactiveStructure);
    // Arrows stand for translation, of which Only freed index 2; the torus segments stand for
    // rotation, of which it freed index 0.
    EXPECT_EQ(Colors<TPlotRecArrow>(), (std::vector{Grey, Grey, Color(clAxes3)}));
    EXPECT_EQ(Colors<TPlotRecTorusSegmentWithArrows>(), (std::vector{Color(clAxes1), Grey, Grey}));

    TConnectionNodePair& Pair = Connection.Get<TConnectionFacts>().NodePairs[0];
    const TStructure& Beam = *View.Model().Structures.Find(Pair.LeadingStructure);
    const TPlotRecArrow& First = View.Records<TPlotRecArrow>(layerAboveStructures).at(0);
    const TSvkPoint Along = View.Mesh.Coords()[Beam.Nodes[1]] - View.Mesh.Coords()[Pair.LeadingNode];
    // A cosine of 0.95 allows about 18 degrees between the arrow and the beam.
    EXPECT_GT(TSvkPoint::InProd((First.EndPoint - First.StartPoint).Normalized(), Along.Normalized()), 0.95);

    View.Flags.Exclude(gfHinge);
    View.Rebuild();
    // Without the flag the hinge goes, but the connection itself stays visible through its two
    // nodes.
    EXPECT_TRUE(Colors<TPlotRecArrow>().empty());
    EXPECT_EQ(CountsOf(View, symNode).size(), 2u);

    // The beam's second node is a valid index but the wrong one for this pair, and -1 is no node.
    // Either way neither node of the pair may be drawn.
    for (const int Node : {int(Beam.Nodes[1]), -1}) {
        Pair.LeadingNode = Node;
        View.Rebuild();
        EXPECT_TRUE(CountsOf(View, symNode).empty());
    }
}

TEST_F(Connections3D, PlatesShowTheirWholeEdgeOnceAndOnlyFreeAxes)
{
    const TStructure& Connection = Only(scPlatePlateConnection);
    const auto& Pairs = Connection.Get<TConnectionFacts>().NodePairs;
    // A chain of n edges with three nodes each has 2n + 1 nodes, so 5 pairs give 2 edges; the
    // division drops the odd one.
    const std::size_t Edges = Pairs.size() / 2;
    // No grey here: fixed axes are left out, unlike those of a beam.
    EXPECT_EQ(Colors<TPlotRecArrow>(), std::vector(Edges, Color(clAxes3)));
    EXPECT_EQ(Colors<TPlotRecTorusSegmentWithArrows>(), std::vector(Edges, Color(clAxes1)));

    TBox Edge;
    for (const TConnectionNodePair& Pair : Pairs)
        Edge.ExpandToContain(View.Mesh.Coords()[Pair.LeadingNode]);
    double Length = 0;
    for (const TPlotRecPipe& Pipe : View.Records<TPlotRecPipe>(layerAboveStructures))
        if (Pipe.Color == Color(clConnectionLeading))
            Length += TSvkPoint::Distance(Pipe.StartPoint, Pipe.EndPoint);
    // The diagonal of the box equals the length of a straight edge. Pipes drawn twice would double
    // the sum, and a missing one would shorten it.
    EXPECT_NEAR(Length, Edge.Diagonal(), 0.01 * Length);
    const TSvkPoint Axis =
        View.Records<TPlotRecTorusSegmentWithArrows>(layerAboveStructures).at(0).LocalAxis3;
    // The axis may point either way along the edge, hence the absolute value.
    EXPECT_GT(std::abs(TSvkPoint::InProd(Axis, (Edge.Max - Edge.Min).Normalized())), 0.95);
}

} // namespace
