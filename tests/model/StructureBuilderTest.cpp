/*
 * Feeds raw node arrays to the structure builder and checks the structures that come out: their
 * numbers, chains, nodes, forces and links to one another. Most cases fill arrays, call a build
 * method and read the list, then take the collected problems. Node numbers in the arrays count
 * from one, while the structures hold indices from zero. The later cases look at the list itself,
 * where elements keep their global IDs when they are removed and built again.
 */
#include "model/DataModel.h"

#include "support/Printers.h"

#include <gtest/gtest.h>

#include <limits>

namespace {

// A model with nodes at (number, 0, 0), and no soil.
struct TStructures
{
    // Builder and List refer into this Model. A copy of the struct would still refer to the Model
    // of the first one.
    TDataModel Model;
    TStructureBuilder& Builder = Model.StructureBuilder;
    TStructureList& List = Model.Structures;

    // Node number n lies at X = n, so lengths and centres can be read off the node numbers. With
    // the default count, 41 is the first number that doesn't exist.
    explicit TStructures(int NodeCount = 40)
    {
        std::vector<TSvkPoint> Coords;
        for (int Number = 1; Number <= NodeCount; ++Number)
            Coords.push_back({double(Number), 0, 0});
        Model.Mesh.SetElementType(10, true);
        Model.Mesh.SetNodes(Coords);
    }

    using TNumbers = std::vector<std::pair<int, int>>; // ID and chain
    // The pairs come in the order of the list, so the expectations check the order of building as
    // well.
    TNumbers Numbers(TStructureType Type) const
    {
        TNumbers Result;
        for (const TStructure& Structure : List.Items(Type))
            Result.push_back({Structure.ID, Structure.ChainNo});
        return Result;
    }
};
using TNumbers = TStructures::TNumbers;

// A header and as many elements with the nodes 1, 2, 3 ...
void AddBlock(std::vector<int>& Blocks, int ElementCount, int NodesPerElement)
{
    // The header is the negated element count: two elements of three nodes become -2, 1, 2, 3, 1,
    // 2, 3. A count of 0 leaves a bare 0, a block without elements. All elements of one size lie
    // on the same nodes.
    Blocks.push_back(-ElementCount);
    for (int Node = 0; Node < ElementCount * NodesPerElement; ++Node)
        Blocks.push_back(Node % NodesPerElement + 1);
}

} // namespace

TEST(StructureBuilder, NumbersElementsAndChains)
{
    TStructures S;
    TStructureArrays& Arrays = S.Builder.Arrays;

    // Blocks of chains; a short list of chain numbers holds for the first ones.
    AddBlock(Arrays.Beams, 2, 3);
    // This block has no entry among the chain numbers and falls back on its own position, 2. The
    // element IDs run on over the blocks.
    AddBlock(Arrays.Beams, 1, 3);
    Arrays.BeamChainNumbers = {7};
    EXPECT_TRUE(S.Builder.BuildBeams());
    EXPECT_EQ(S.Numbers(fsBeam), (TNumbers{{1, 7}, {2, 7}, {3, 2}}));

    // The elements of a heat pipe or a load share a number.
    EXPECT_TRUE(S.Builder.BuildHeatpipes(std::array{std::vector<int>(12, 1), std::vector<int>(6, 1)}));
    // Twelve nodes make four elements and six make two. The shared number is the running total at
    // the end of each pipe: 4, then 4 + 2 = 6.
    EXPECT_EQ(S.Numbers(fsHeatpipe), (TNumbers{{4, 1}, {4, 1}, {4, 1}, {4, 1}, {6, 2}, {6, 2}}));

    // A load takes two blocks, one of six-node and one of eight-node elements. The four blocks are
    // therefore two loads, with 2 + 1 and 1 + 0 elements, and the empty block is needed to
    // complete the second pair.
    AddBlock(Arrays.DistLoads, 2, 6);
    AddBlock(Arrays.DistLoads, 1, 8);
    AddBlock(Arrays.DistLoads, 1, 6);
    AddBlock(Arrays.DistLoads, 0, 8);
    Arrays.WDistLoads = Arrays.DistLoads;
    AddBlock(Arrays.LineLoads, 2, 3);
    AddBlock(Arrays.LineLoads, 1, 3);
    Arrays.PointLoads = {5, 6};
    for (int Time = 0; Time < 2; ++Time) { // another step replaces them
        EXPECT_TRUE(S.Builder.BuildDistLoads());
        EXPECT_TRUE(S.Builder.BuildWDistLoads());
        EXPECT_TRUE(S.Builder.BuildLineLoads());
        EXPECT_TRUE(S.Builder.BuildPointLoads());
    }
    // The eight-node element belongs to the first load and gets its number too. Chains count from
    // 1 here but from 0 for the water and line loads below.
    EXPECT_EQ(S.Numbers(fsDistLoad), (TNumbers{{2, 1}, {2, 1}, {2, 1}, {3, 2}}));
    EXPECT_EQ(S.Numbers(fsWDistLoad), (TNumbers{{2, 0}, {2, 0}, {2, 0}, {3, 1}}));
    EXPECT_EQ(S.Numbers(fsLineLoad), (TNumbers{{2, 0}, {2, 0}, {3, 1}}));
    EXPECT_EQ(S.Numbers(fsPointLoad), (TNumbers{{0, 1}, {1, 2}}));
    std::vector<int> Counters; // three loads lie on the same six nodes
    for (const TStructure& Load : S.List.Items(fsWDistLoad))
        Counters.push_back(Load.Get<TLoadFacts>().UniqueCounter);
    // The counter tells apart loads on identical nodes. The six-node elements get 0, 1 and 2 in
    // turn; the eight-node one between them has other nodes and starts at 0.
    EXPECT_EQ(Counters, (std::vector{0, 1, 0, 2}));

    // The last records are the grout bodies of the anchors.
    Arrays.Anchors = {1, 2, 3, 4};
    // Four anchor nodes are two anchors, so of these five records the last two are grout bodies
    // and the first three are piles. IDs run on from piles to grout bodies, while the chains start
    // again.
    for (int Record = 0; Record < 5; ++Record)
        Arrays.EmbeddedPilesAndAnchorGroutBodies.push_back({{1, 2, 3}, {Record + 10}});
    EXPECT_TRUE(S.Builder.BuildEmbeddedPileAndAnchorGroutBodys());
    EXPECT_EQ(S.Numbers(fsEmbeddedPile), (TNumbers{{1, 1}, {2, 2}, {3, 3}}));
    EXPECT_EQ(S.Numbers(fsAnchorGroutBody), (TNumbers{{4, 1}, {5, 2}}));
    EXPECT_EQ(S.List.Items(fsEmbeddedPile)[2].Get<TPileFacts>().SoilElement, 12);
    S.Model.InitializeEmbeddedPilesFootData(std::array{3, 4, 0}); // the last pile's foot, and no one's
    // All three piles end at node 3, and the last of them is the one that counts.
    EXPECT_EQ(S.Model.EmbeddedPileFeet.Forces[0].ChainNo, 3);
    for (const int NoOnes : {1, 2})
        EXPECT_EQ(S.Model.EmbeddedPileFeet.Traction[NoOnes].ChainNo, -1);
    // The node number is kept even where no pile was found for it.
    EXPECT_EQ(S.Model.EmbeddedPileFeet.RelDisplacement[1].NodeNo, 4);

    // Wells of several calls run on.
    const std::array Line{1, 2, 3, 4, 5, 6};
    // The six nodes give two elements of three nodes and then three elements of two nodes. The
    // second call continues the IDs at 3 and keeps its own chain and head.
    S.Builder.BuildNewDrains(3, 5, Line, 1.5);
    S.Builder.BuildNewDrains(2, 6, Line, 2.5);
    EXPECT_EQ(S.Numbers(fsDrain), (TNumbers{{1, 5}, {2, 5}, {3, 6}, {4, 6}, {5, 6}}));
    EXPECT_EQ(S.List.Items(fsDrain)[2].Get<TFlowFacts>().Head, 2.5);
    EXPECT_EQ(S.Builder.TakeProblems(), QStringList());
}

TEST(StructureBuilder, DamagedArraysAreReportedNotFollowed)
{
    constexpr int Lowest = std::numeric_limits<int>::min();
    // In turn: a header that promises more nodes than follow, a positive header, a header whose
    // negation overflows, and a last one that holds node 41 for six-node elements. Read as beams,
    // the last array has 4 where the next header should be.
    const std::vector<int> Damaged[] = {
        {-2, 1, 2, 3}, {5, 1, 2, 3}, {Lowest, 1, 2, 3, 4}, {-1, 1, 2, 3, 4, 5, 41}};
    const QString Messages[] = {"Unable to load beams.", "Unable to load plates.",
                                "Unable to load geogrids."};
    for (const std::vector<int>& Array : Damaged) {
        TStructures S;
        S.Builder.Arrays.Beams = S.Builder.Arrays.Plates = S.Builder.Arrays.GeoGrids =
            S.Builder.Arrays.Walls = Array;
        EXPECT_FALSE(S.Builder.BuildBeams());
        EXPECT_FALSE(S.Builder.BuildPlates());
        EXPECT_FALSE(S.Builder.BuildGeoGrids());
        EXPECT_FALSE(S.Builder.BuildWalls());
        // A rejected array must not leave some of its elements behind, nor use up IDs.
        EXPECT_EQ(S.List.IDCount(), 0);
        const QStringList Problems = S.Builder.TakeProblems();
        // The array of messages covers the first three kinds; for the walls only the number of
        // problems is checked.
        ASSERT_EQ(Problems.size(), 4);
        for (int Kind = 0; Kind < 3; ++Kind)
            EXPECT_EQ(Problems[Kind], Messages[Kind]);
    }

    // Wells and loads: what stands before the damage can be trusted.
    TStructures S;
    // The leading 0 is an empty well that still uses chain 1, so the element on nodes 1 to 3 gets
    // chain 2. The 4 behind it is no valid header, and reading stops there.
    const std::vector<int> Wells{0, -1, 1, 2, 3, 4, 5, 6};
    S.Builder.Build3DWells(Wells, 3);
    EXPECT_EQ(S.Numbers(fsWell), (TNumbers{{1, 2}}));
    // The next four calls fail on zero nodes per element, four nodes where two elements need six,
    // ten nodes per element, and a chain without any nodes. With the damaged wells above that
    // makes five problems, and no further ID.
    S.Builder.Build3DWells(Wells, 0);
    S.Builder.BuildDrains(3, std::array{1, 2}, std::array{1, 2, 3, 4});
    S.Builder.Build2DPlate(10, std::array{1}, std::vector<int>(10, 1));
    S.Builder.Build2DInterface({}, std::array{1}, {}, {}, {});
    EXPECT_EQ(S.Builder.TakeProblems().size(), 5);
    EXPECT_EQ(S.List.IDCount(), 1);
}

// Results are counted by elements: one without its nodes must not shift those behind it.
TEST(StructureBuilder, ElementWithoutItsNodesKeepsItsPlace)
{
    TStructures S;
    // Node 0 doesn't exist, so the first beam has no geometry. It still occupies three force
    // entries, and the second beam starts at entry 3, which is where its results are.
    S.Builder.Arrays.Beams = {-2, 4, 0, 6, 7, 8, 9};
    EXPECT_TRUE(S.Builder.BuildBeams());
    ASSERT_EQ(S.List.Count(fsBeam), 2);
    EXPECT_EQ(S.List.Items(fsBeam)[0].AreaLength, 0);
    EXPECT_EQ(S.List.Items(fsBeam)[1].AreaLength, 2);
    EXPECT_EQ(S.List.Items(fsBeam)[1].FirstForces, 3);
    // Building succeeds as a whole, so the loss is told only by this message.
    EXPECT_EQ(S.Builder.TakeProblems(),
              QStringList{"Unable to load all structures of type " + CaptionOf(fsBeam) + "."});

    // Its other side shrinks with it: nothing may seem to have moved apart.
    S.Builder.BuildEmbeddedBeams(2, std::array{1}, std::array{99, 2, 3, 4});
    const TStructure& Row = S.List.Items(fsEmbeddedPileRow)[0];
    EXPECT_EQ(Row.NodesW, Row.Nodes);

    TStructures Empty(0);
    // In a mesh without nodes, node 1 can't carry a load.
    Empty.Builder.BuildPointLoads2D(LoadTypeA, std::array{1}, {});
    EXPECT_EQ(Empty.List.IDCount(), 0);
}

TEST(StructureBuilder, EightNodeKindsGetCentresThatStay)
{
    TStructures S;
    S.Builder.Arrays.Walls = {0, -1, 1, 2, 3, 4, 5, 6, 7, 8};
    // The pairs alternate between the two faces, 9 to 16 and 1 to 8. Each face needs a centre of
    // its own, while the wall needs one.
    S.Builder.Arrays.Interfaces = {9, 1, 10, 2, 11, 3, 12, 4, 13, 5, 14, 6, 15, 7, 16, 8};
    EXPECT_TRUE(S.Builder.BuildWalls());
    EXPECT_TRUE(S.Builder.BuildInterfaces(8));
    // Truncating removes the node added just before but spares the three centres, even with 0 as
    // the wanted count: 40 + 3 = 43. Structures refer to the centres by index, so losing them
    // would leave those indices dangling.
    S.Model.Mesh.AddNode({});
    S.Model.Mesh.TruncateNodes(0);
    EXPECT_EQ(S.Model.Mesh.NodeCount(), 43);
    const TStructure& Wall = S.List.Items(fsWall)[0];
    const TStructure& Interface = S.List.Items(fsInterface)[0];
    EXPECT_EQ(Wall.Nodes[8], 40);
    EXPECT_EQ(Interface.Nodes[8], 41);
    EXPECT_EQ(Interface.NodesW[8], 42);
    // They follow the nodes around: half the middles less a quarter of the corners.
    EXPECT_EQ(S.Model.Mesh.Coords()[40], (TSvkPoint{6, 0, 0}));
    std::vector<TSvkPoint> Moved(S.Model.Mesh.Coords().begin(), S.Model.Mesh.Coords().end());
    // Node 2 is a middle of the wall and lifts its centre by 2 / 2 = 1. In the interface face with
    // centre 42 a raised node is a corner and pushes the centre the other way, -2 / 4 = -0.5.
    Moved[1].Z = Moved[9].Z = 2;
    S.Model.Mesh.SetUpdatedCoords(Moved);
    EXPECT_EQ(S.Model.Mesh.UpdatedCoords()[40], (TSvkPoint{6, 0, 1}));
    EXPECT_EQ(S.Model.Mesh.UpdatedCoords()[42].Z, -0.5);
    EXPECT_EQ(Interface.Get<TInterfaceFacts>().VirtualThickness, 0.0001);

    // So do forces.
    for (int Local = 0; Local < 8; ++Local)
        S.List.Kind(fsWall).Forces.Set(Local, ffN11, Local % 2 ? 2 : 1);
    S.List.InterpolateCentreForces();
    // Four middles of 2 and four corners of 1 give 8 / 2 - 4 / 4 = 3.
    EXPECT_DOUBLE_EQ(S.List.Kind(fsWall).Forces.Get(8, ffN11), 3);
}

TEST(StructureBuilder, LoadsOf2DModels)
{
    TStructures S;
    // Water on a straight side along +X and on one along +Y.
    TStructures Corner(0);
    Corner.Model.Mesh.SetNodes({{0, 0, 0}, {1, 0, 0}, {2, 0, 0}, {2, 1, 0}, {2, 2, 0}});
    // The second round replaces the loads of the first, so there are still two afterwards.
    for (int Time = 0; Time < 2; ++Time)
        Corner.Builder.BuildWaterLoads2D(3, std::array{0, 1}, std::array{1, 2, 3, 3, 4, 5},
                                         std::vector<double>(6, 10.));
    ASSERT_EQ(Corner.List.Count(fsWDistLoad), 2);
    const TStructureForces& Forces = Corner.List.Kind(fsWDistLoad).Forces;
    // The pressure acts to the right of the direction in which the nodes run: downwards for a side
    // along +X, and along +X for a side along +Y. The entries of the second side start at 3,
    // behind the three nodes of the first.
    EXPECT_EQ(Forces.GetVector(0, ffExternalForce), (TSvkPoint{0, -10, 0}));
    EXPECT_EQ(Forces.GetVector(3, ffExternalForce), (TSvkPoint{10, 0, 0}));
    EXPECT_EQ(Corner.List.WaterPressure(Corner.List.Items(fsWDistLoad)[1], 2), -10);

    // Prescribed displacements: a huge value marks a free direction, on every query.
    S.Builder.Build2DPrescibedDispl(2, std::array{1}, std::array{1, 2}, std::array{20000., 10000., 3., 4.});
    const TStructure& Displacement = S.List.Items(fsPrediscDispl)[0];
    // 20000 marks X as free, whereas 10000 is still an ordinary displacement. The marker itself
    // must not be handed out, so the first node reports 0 for X. The second node has real values
    // and reports both.
    EXPECT_EQ(S.List.FreeDirections(Displacement), (std::array{true, false, false}));
    EXPECT_EQ(S.List.PrescribedDisplacement(Displacement, 0), (TSvkPoint{0, 10000, 0}));
    EXPECT_EQ(S.List.PrescribedDisplacement(Displacement, 1), (TSvkPoint{3, 4, 0}));

    // The second load system keeps the forces of the first.
    S.Builder.BuildPointLoads2D(LoadTypeA, std::array{1, 2}, std::array{1., 2., 3., 4.});
    // The forces of the second call are appended, which puts its only load at entry 2 behind the
    // two of the first call.
    S.Builder.BuildPointLoads2D(LoadTypeB, std::array{3}, std::array{5., 6.});
    const TStructureForces& Loads = S.List.Kind(fsPointLoad).Forces;
    EXPECT_EQ(Loads.GetVector(1, ffExternalForce), (TSvkPoint{3, 4, 0}));
    EXPECT_EQ(Loads.GetVector(2, ffExternalForce), (TSvkPoint{5, 6, 0}));
    EXPECT_EQ(S.List.Items(fsPointLoad)[2].Get<TLoadFacts>().LoadType, LoadTypeB);

    // Each anchor takes two values, the second of them its length. Five values don't fit two
    // anchors and are refused; without the 7 they do.
    S.Builder.Arrays.FixedAnchorData = {0.1, 5, 0.2, 6, 7};
    EXPECT_FALSE(S.Builder.Build2DFixedAnchors(std::array{1, 2}));
    S.Builder.Arrays.FixedAnchorData.pop_back();
    EXPECT_TRUE(S.Builder.Build2DFixedAnchors(std::array{1, 2}));
    EXPECT_EQ(S.List.Items(fsFixedAnchor)[1].Get<TFixedAnchorFacts>().Length, 6);
}

TEST(StructureBuilder, HingesAreListedByNode)
{
    TStructures S;
    S.Builder.Build2DPlate(3, std::array{1, 1}, std::array{1, 2, 3, 3, 4, 5});
    const int First = S.List.Items(fsPlate2D)[0].GlobalID, Second = S.List.Items(fsPlate2D)[1].GlobalID;
    // The hinge is at the positive node; both plates meet at node 3.
    EXPECT_TRUE(S.Builder.BuildHinges(std::array{1, -1, 3, 2, 3, -5, 2, 5, std::numeric_limits<int>::min()}));
    EXPECT_TRUE(S.Builder.BuildRotationSprings(std::array{1, 2, 3}, std::array{4., -5., 6.}));
    EXPECT_TRUE(S.Builder.TakeProblems().empty());
    // The bad records add no hinge and leave the two existing ones in place.
    S.Builder.BuildHinges(std::array{1, 99, 3, 1, 0, 0}); // nodes that the mesh hasn't got
    EXPECT_EQ(S.Builder.TakeProblems().size(), 1);
    ASSERT_EQ(S.List.Count(fsHingePoint), 2);
    THingeFacts& Hinge = S.List.Items(fsHingePoint)[0].Get<THingeFacts>();
    // Adding a plate that the hinge already has must not create a second entry.
    Hinge.AddPlate(First, 0); // known
    ASSERT_EQ(Hinge.Plates.size(), 2u);
    EXPECT_EQ(Hinge.Plates[0].Plate, First);
    EXPECT_EQ(Hinge.Plates[0].OtherNode, 0);
    EXPECT_EQ(Hinge.Plates[1].Plate, Second);
    EXPECT_EQ(Hinge.Plates[1].OtherNode, 4);
    ASSERT_EQ(Hinge.RotationSprings.size(), 1u);
    // The three values belong to a single spring, and the second is its lower moment.
    EXPECT_EQ(Hinge.RotationSprings[0].MinMoment, -5);
}

TEST(StructureBuilder, ConnectionsFindTheirStructures)
{
    TStructures S(0);
    // A beam stands on a plate; a second plate shares the edge of nodes 1 and 3.
    S.Model.Mesh.SetNodes(
        {{0, 0, 0}, {1, 0, 0}, {2, 0, 0}, {1, 1, 0}, {0, 2, 0}, {0, 1, 0}, {1, 0, 1}, {0, 0, 2}, {0, 0, 1}});
    S.Builder.Arrays.Plates = {-1, 1, 2, 3, 4, 5, 6, -1, 1, 2, 3, 7, 8, 9};
    S.Builder.Arrays.Beams = {-1, 5, 9, 8};
    ASSERT_TRUE(S.Builder.BuildPlates() && S.Builder.BuildBeams());
    // Each connection has 18 parameters, in groups of three for x, y and z. Index 1 is y in the
    // first group, and 16 = 5 * 3 + 1 is y in the sixth.
    std::vector<double> Parameters(18 * 4);
    Parameters[1] = 11;  // rotation about y: stiffness
    Parameters[16] = 12; // translation along y: largest moment
    std::vector<int> Freedoms(6 * 4, cfElastoplastic);
    Freedoms[0] = cfPlastic;
    // Records of three. Those that start with 2 are collected in one connection: nodes 1 and 3
    // give it two pairs, and the one with node 99 is reported and left out.
    const std::array Data{1, 5, 5, 2, 1, 1, 2, 3, 3, 2, 2, 99};
    EXPECT_TRUE(S.Builder.BuildConnections(Data, Freedoms, Parameters));
    EXPECT_EQ(S.Builder.TakeProblems().size(), 1); // node 99
    ASSERT_EQ(S.List.Count(fsHingePoint), 2);

    const TStructure& OnPlate = S.List.Items(fsHingePoint)[0];
    const TConnectionNodePair& Pair = OnPlate.Get<TConnectionFacts>().NodePairs[0];
    const TStructure& Beam = S.List.Items(fsBeam)[0];
    TStructure& Plate = S.List.Items(fsPlate)[0];
    EXPECT_EQ(Pair.LeadingStructure, Beam.GlobalID);
    EXPECT_EQ(Pair.SlaveStructure, Plate.GlobalID);
    // The connection takes its axes from the leading structure, here the beam.
    EXPECT_EQ(OnPlate.LocalCoords.Axis1, Beam.LocalCoords.Axis1);
    EXPECT_EQ(Pair.Rotation[1].Effective().Stiffness, 11);
    EXPECT_EQ(Pair.Translation[1].Effective().MaximalMoment, 12);
    // The parameter is 0 here, yet for this plastic freedom the moment is unlimited.
    EXPECT_EQ(Pair.Rotation[0].Effective().MaximalMoment, std::numeric_limits<double>::infinity());
    EXPECT_TRUE(S.List.IsEnabled(OnPlate));
    // A connection is enabled only while the structures it joins are, so switching off the plate
    // is enough.
    Plate.Enabled = false;
    EXPECT_FALSE(S.List.IsEnabled(OnPlate));

    const TStructure& Edge = S.List.Items(fsHingePoint)[1];
    EXPECT_EQ(Edge.Get<TConnectionFacts>().NodePairs.size(), 2u);
    // With two node pairs, the first axis follows the common edge, which runs along X from node 1
    // to node 3.
    EXPECT_EQ(Edge.LocalCoords.Axis1, TSvkPoint::UnitX());
}

TEST(StructureList, ElementsKeepTheirIdsInEveryStepAndModel)
{
    TStructures S;
    const auto IDsOfLoads = [](const TStructures& Of) {
        std::vector<int> IDs;
        for (const TStructure& Load : Of.List.Items(fsPointLoad))
            IDs.push_back(Load.GlobalID);
        return IDs;
    };
    S.Builder.BuildPointLoads2D(LoadTypeA, std::array{1, 2, 3}, std::array{1., 0., 2., 0., 3., 0.});
    S.Builder.Build2DPlate(2, std::array{1}, std::array{1, 2});
    EXPECT_EQ(IDsOfLoads(S), (std::vector{0, 1, 2}));
    EXPECT_EQ(S.List.Items(fsPlate2D)[0].GlobalID, 3);

    // Single loads go with their forces.
    S.List.RemoveIf(fsPointLoad, [](const TStructure& Load) { return Load.ID == 2; });
    EXPECT_EQ(IDsOfLoads(S), (std::vector{0, 2}));
    EXPECT_EQ(S.List.Kind(fsPointLoad).Forces.Get(S.List.Find(2)->FirstForces, ffExternalForce), 3);
    EXPECT_EQ(S.List.Find(1), nullptr);

    // Two on one node, and a new one.
    S.Builder.Arrays.PointLoads = {3, 4, 2, 2};
    S.Builder.BuildPointLoads();
    // IDs belong to the nodes: node 3 keeps 2, and node 2 gets back the 1 of the load removed
    // above. Node 4 is new and takes 4, after the plate's 3. The second load on node 2 can't share
    // its ID and takes 5.
    EXPECT_EQ(IDsOfLoads(S), (std::vector{2, 4, 1, 5}));
    // Index 1 is node 2, which carries both loads and one end of the plate.
    EXPECT_EQ(S.List.GetStructuresUsingNode(1), (std::vector{1, 3, 5}));
    for (const int None : {-1, 0, 6})
        EXPECT_EQ(S.List.Find(None), nullptr) << None;

    TStructures Other;
    Other.List.ShareIDs(S.List);
    Other.Builder.Arrays.PointLoads = {9, 4};
    Other.Builder.BuildPointLoads();
    // The shared numbering gives node 4 the same ID in both models, and node 9 the next free one,
    // 6. The first list still has no element for that ID.
    EXPECT_EQ(IDsOfLoads(Other), (std::vector{6, 4}));
    EXPECT_EQ(S.List.Find(6), nullptr);
}

TEST(StructureList, ChainsSwitchAndGetMaterials)
{
    TStructures S;
    S.Builder.Build2DPlate(2, std::array{1, 2, 3, 0}, std::vector<int>(8, 1));
    // Entry n is for chain n + 1, and the sign switches: 3 means on with material 3, -5 means off
    // with material 5. Chain 3 has no entry, and chain 0 is no chain, so both stay as they were.
    S.List.SetEnableMatByChain(fsPlate2D, std::array{3, -5});
    const auto Plates = S.List.Items(fsPlate2D);
    EXPECT_TRUE(Plates[0].Enabled && !Plates[1].Enabled && Plates[2].Enabled && Plates[3].Enabled);
    EXPECT_EQ(Plates[0].MaterialID, 3);
    EXPECT_EQ(Plates[1].MaterialID, 5);
    EXPECT_EQ(Plates[2].MaterialID, 0);
    // Here 1 means on and 2 means off, again by chain.
    S.List.EnableByChain(fsPlate2D, std::array{2, 1});
    EXPECT_TRUE(!Plates[0].Enabled && Plates[1].Enabled);
    EXPECT_EQ(S.List.GetNrChains(fsPlate2D), 3);
}

TEST(HeatpipeData, CountsTheEnergyOfAHeatPipeOnce)
{
    TStructures S;
    TVarmonData& Data = S.Model.VarmonData;
    Data.MshHeatpipes = {{1, 2, 3, 3, 4, 5, 5, 6, 7}, {8, 9, 10}};
    S.Builder.BuildHeatpipes(Data.MshHeatpipes);
    Data.HPEnergy = {{7.2e6, 3.6e6}}; // nothing for the second one
    // With 3.6e6 to the unit, the energies become 2 and 1, and 2 / 4 = 0.5 is the power. The first
    // pipe has three elements, so counting by element would give 6 instead of 2.
    Data.StepDuration = 4;
    TEnergyGain Gain = Data.GetEnergyGainInformation(S.List);
    EXPECT_DOUBLE_EQ(Gain.EnergyGainStep, 2);
    EXPECT_DOUBLE_EQ(Gain.EnergyGainPhase, 1);
    EXPECT_DOUBLE_EQ(Gain.PowerGainStep, 0.5);
    Data.ResetHeatpipeData();
    Gain = Data.GetEnergyGainInformation(S.List);
    EXPECT_EQ(Gain.EnergyGainStep, 0);
}
