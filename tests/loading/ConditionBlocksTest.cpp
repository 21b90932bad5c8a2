/*
 * Feeds small hand-written blocks to the readers of loads, fixities, flow boundaries, wells and
 * drains, and compares the model they leave. Each test fills a THandWrittenStep with integer and
 * double blocks for the step, phase and water files, runs one reader through Read and checks its
 * text, which is empty on success. Structures that a reader only fills in are first made with the
 * Builder. Blocks stay in the step between calls, so a later Read sees the earlier blocks plus
 * those replaced since.
 */
#include "HandWrittenStep.h"

#include <gmock/gmock.h>

// What acts on the model in a step: loads, fixities, flow boundaries, wells and drains.

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

using TInts = std::vector<int>;
// Marks a direction in which a node isn't held; 0 holds it, and another small value moves it.
constexpr double Free = 1e20;

// Lets Step.Each list one value of the flow facts, such as the head, for each well or drain.
auto Flow(double TFlowFacts::*Fact)
{
    return [Fact](const TStructure& Structure) { return Structure.Get<TFlowFacts>().*Fact; };
}

} // namespace

// --- Loads

TEST(Loads2D, OfBothSystemsShareTheirBlocks)
{
    THandWrittenStep Step(false);
    Step.Builder.BuildPointLoads2D(LoadTypeA, TInts{1, 2}, {});
    Step.Builder.BuildPointLoads2D(LoadTypeB, TInts{3, 4, 5}, {});
    Step.Builder.BuildLineLoads2D(LoadTypeA, 3, TInts{1}, TInts{1, 2, 3}, {});
    Step.Builder.BuildLineLoads2D(LoadTypeB, 3, TInts{1}, TInts{3, 4, 5}, {});
    // Per system all X values stand before all Y values. System A has 2 nodes: X 1, 2 and Y 3, 4.
    // System B has 3: X 5, 0, 0 and Y 6, 0, 0. The 99 behind these ten values is ignored.
    Step.Doubles("LXX", "NFORCES", {1, 2, 3, 4, 5, 0, 0, 6, 0, 0, 99});
    // One moment per point load: the 2 enables the fourth load, which has no force; the fifth has
    // neither and stays disabled.
    Step.Doubles("LXX", "NMOMENT", {0, 0, 0, 2, 0});
    EXPECT_EQ(Step.Read(ReadLoads), "Unable to find LXX.TRALOADR");
    // Unlike point loads, line loads have X and Y side by side for each node: the second load
    // reads (1, -2), (0, -3), (0, 0).
    Step.Doubles("LXX", "TRALOAD", {0, 0, 0, 0, 0, 0, 1, -2, 0, -3, 0, 0});
    ASSERT_EQ(Step.Read(ReadLoads), "");
    EXPECT_THAT(Step.AtNodes(fsPointLoad, ffExternalForce), ElementsAre(1, 2, 5, 0, 0));
    EXPECT_THAT(Step.AtNodes(fsPointLoad, ffExternalForceY), ElementsAre(3, 4, 6, 0, 0));
    EXPECT_THAT(Step.Each(fsPointLoad, &TStructure::Enabled), ElementsAre(true, true, true, true, false));
    EXPECT_THAT(Step.AtNodes(fsLineLoad, ffExternalForceY), ElementsAre(0, 0, 0, -2, -3, 0));
    EXPECT_THAT(Step.Each(fsLineLoad, &TStructure::Enabled), ElementsAre(false, true));
    EXPECT_FALSE(Step.Model.GenInfo.HasAppliedLoads);

    Step.Doubles("XXX", "APLOAD1", Counting(9));
    EXPECT_EQ(Step.Read(ReadLoads), "Wrong size of XXX.APLOAD1R");
    // Five loads need exactly ten values, in the same order as NFORCES: system B has X 5 to 7 and
    // Y 8 to 10.
    Step.Doubles("XXX", "APLOAD1", Counting(10));
    ASSERT_EQ(Step.Read(ReadLoads), "");
    EXPECT_THAT(Step.AtNodes(fsPointLoad, ffAppliedLoadY), ElementsAre(3, 4, 8, 9, 10));
    EXPECT_TRUE(Step.Model.GenInfo.HasAppliedLoads);
}

TEST(BoundaryForces, NeedTwoValuesPerNode)
{
    THandWrittenStep Step(false);
    Step.Integers("XXX", "BFORCES", {7, 3});
    Step.Doubles("XXX", "BFORCES", Counting(4));
    ASSERT_EQ(Step.Read(ReadLoads), "");
    // Node 3 is second in the integer block, so it gets the second pair of 1, 2, 3, 4.
    EXPECT_EQ(Step.Model.BoundaryForces.at(3), TSvkPoint(3, 4, 0));
    Step.Doubles("XXX", "BFORCES", Counting(3));
    EXPECT_EQ(Step.Read(ReadLoads), "Wrong size of XXX.BFORCESI and XXX.BFORCESR");
}

TEST(StepForces, HaveAComponentPerDimension)
{
    for (const bool Is3D : {false, true}) {
        THandWrittenStep Step(Is3D);
        TCalcInfo Info;
        const auto ReadWith = [&](int Count) {
            Step.Doubles("XXX", Is3D ? "FORCES_" : "FORCEXY", Counting(Count));
            return Step.Read(
                [&](const TStepReading& R) { ReadCalculationNotes(R.Files.XXX, Is3D, 0, Info); });
        };
        // In 2D a third value is refused, but in 3D a fourth one is merely left unread.
        EXPECT_EQ(ReadWith(Is3D ? 2 : 3), Is3D ? "Wrong size of XXX.FORCES_R" : "Wrong size of XXX.FORCER");
        EXPECT_EQ(ReadWith(Is3D ? 4 : 2), "");
        EXPECT_EQ(TSvkPoint(Info.ForceX, Info.ForceY, Info.ForceZ), TSvkPoint(1, 2, Is3D ? 3 : 0));
    }
}

TEST(Loads3D, ExistWhereTheyHaveAValue)
{
    THandWrittenStep Step(true);
    Step.Builder.Arrays.PointLoads = {1, 2, 3};
    Step.Builder.BuildPointLoads();
    Step.Doubles("LXX", "FSLOAD1", Counting(9)); // for previews
    // Dynamic loads alone enable nothing as long as the step has no FSLOAD1; the one in the phase
    // file doesn't count here.
    Step.Doubles("XXX", "DYLOAD1", {0, 0, 0, 0, 0, 1e-12, 0, 5, 0});
    ASSERT_EQ(Step.Read(ReadLoads), "");
    EXPECT_THAT(Step.Each(fsPointLoad, &TStructure::Enabled), ElementsAre(false, false, false));

    // The first load exists by its static -4e-12 and the third by its dynamic 5, while the dynamic
    // 1e-12 of the second is too small. Applied loads don't enable a load either: the second has
    // 4, 5, 6.
    Step.Doubles("XXX", "FSLOAD1", {0, 0, -4e-12, 0, 0, 0, 0, 0, 0});
    Step.Doubles("XXX", "APLOAD1", Counting(9));
    ASSERT_EQ(Step.Read(ReadLoads), "");
    EXPECT_THAT(Step.Each(fsPointLoad, &TStructure::Enabled), ElementsAre(true, false, true));
    EXPECT_THAT(Step.AtNodes(fsPointLoad, ffExternalForceZ), ElementsAre(-4e-12, 0, 0));
    EXPECT_THAT(Step.AtNodes(fsPointLoad, ffAppliedLoadZ), ElementsAre(3, 6, 9));
    EXPECT_THAT(Step.AtNodes(fsPointLoad, ffDynamicLoadY), ElementsAre(0, 0, 5));
    Step.Doubles("XXX", "APLOAD1", Counting(12));
    EXPECT_EQ(Step.Read(ReadLoads), "The number of loads differs from the number of expected loads.");
}

TEST(Loads3D, OfAPreviewComeFromThePhaseFile)
{
    THandWrittenStep Step(true, catPreview);
    // The -1 opens a line of nodes 4, 5, 6, which the model counts from 0, hence first node 3. No
    // load was built beforehand: in a preview this block creates it.
    Step.Integers("LXX", "FSLOA3C", {-1, 4, 5, 6});
    Step.Doubles("LXX", "FSLOAD3", Counting(9));
    ASSERT_EQ(Step.Read(ReadLoads), "");
    EXPECT_THAT(Step.Each(fsLineLoad, &TStructure::FirstNode), ElementsAre(3));
    EXPECT_THAT(Step.AtNodes(fsLineLoad, ffExternalForce), ElementsAre(1, 4, 7));
}

// --- Fixities and prescribed displacements

TEST(Fixities2D, OfTheStepGoBeforeThoseOfThePhase)
{
    THandWrittenStep Step(false);
    const TNodeFixities& Fixities = Step.Model.Fixities;
    Step.Integers("LXX", "FIXROTA", {4});
    // Records of node, X and Y. Node 5 is held in both directions, 7 in X only since it moves 0.01
    // in Y, and 8 in Y only. Node numbers that are no number or far too large are skipped, and so
    // is the cut-off record of node 9.
    Step.Doubles("LXX", "DISPLA2", {5, 0, 0, 7, 0, 0.01, 8, Free, 0, std::nan(""), 0, 1, 1e300, 0, 1, 9, 0});
    ASSERT_EQ(Step.Read(ReadFixities), "");
    EXPECT_THAT(Fixities.X, ElementsAre(5, 7));
    EXPECT_THAT(Fixities.Y, ElementsAre(5, 8));
    EXPECT_THAT(Fixities.Z, IsEmpty());
    EXPECT_THAT(Fixities.Rotation, ElementsAre(4));

    // The step's own block replaces the fixities of the phase completely: nodes 5, 7 and 8 are
    // gone.
    Step.Doubles("XXX", "DISPLA2", {3, Free, 0, 4, 1, 1});
    ASSERT_EQ(Step.Read(ReadFixities), "");
    EXPECT_THAT(Fixities.X, IsEmpty());
    EXPECT_THAT(Fixities.Y, ElementsAre(3));
    // What is prescribed stands in the phase file.
    ASSERT_EQ(Step.Read(ReadNodeDisplacements), "");
    // The ID is the position of the record, here the second, and its node 7 becomes 6 when counted
    // from 0.
    ASSERT_THAT(Step.Each(fsPrediscDispl, &TStructure::ID), ElementsAre(2));
    const TStructure& Point = Step.Structures.Items(fsPrediscDispl)[0];
    EXPECT_EQ(Point.FirstNode(), 6);
    EXPECT_EQ(Step.Structures.PrescribedDisplacement(Point, 0), TSvkPoint(0, 0.01, 0));
    EXPECT_THAT(Step.Structures.FreeDirections(Point), ElementsAre(false, false, true));
}

TEST(Fixities3D, OfSingleNodesReplaceThoseOfAllNodes)
{
    THandWrittenStep Step(true);
    const TNodeFixities& Fixities = Step.Model.Fixities;
    // Three values per node, with 1e5 for a free direction. Node 2 moves 0.01 in Y, which also
    // keeps its X, though 0, out of the fixities.
    std::vector<double> All{0, 1e5, 0, 0, 0.01, 1e5, 0, 0, 1e5};
    Step.Doubles("LXX", "DISPLAC", All);
    EXPECT_EQ(Step.Read(ReadFixities), "Wrong size of LXX.DISPLACR");
    // The block must cover all nodes of the mesh; the added ones are free.
    All.resize(3 * Step.Model.Mesh.NodeCount(), 1e5);
    Step.Doubles("LXX", "DISPLAC", All);
    ASSERT_EQ(Step.Read(ReadFixities), "");
    EXPECT_THAT(Fixities.X, ElementsAre(1, 3));
    EXPECT_THAT(Fixities.Y, ElementsAre(3));
    EXPECT_THAT(Fixities.Z, ElementsAre(1));

    // Records of node, X, Y and Z. Those of node 12 are added up to one displacement of 0.25 + 0.5
    // = 0.75 in X; free directions add nothing.
    Step.Doubles("LXX", "DISPLA2",
                 {12, 0.25, 0, Free, 2, Free, Free, 0, 12, 0.5, Free, Free, 12, Free, Free, Free});
    ASSERT_EQ(Step.Read(ReadFixities), "");
    EXPECT_THAT(Fixities.X, IsEmpty());
    EXPECT_THAT(Fixities.Z, ElementsAre(2));
    ASSERT_EQ(Step.Read(ReadNodeDisplacements), "");
    EXPECT_THAT(Step.Each(fsPrediscDispl, &TStructure::ID), ElementsAre(1));
    EXPECT_THAT(Step.AtNodes(fsPrediscDispl, ffExternalForce), ElementsAre(0.75));
}

// --- Flow boundaries

TEST(BoundaryChains, BecomeSides)
{
    // Neighbouring sides share a node, so it is written twice: nine nodes give 8 sides of two
    // nodes, 4 of three or 2 of five.
    const std::pair<int, TInts> Cases[] = {{2, {1, 2, 2, 3, 3, 4, 4, 5, 5, 6, 6, 7, 7, 8, 8, 9}},
                                           {3, {1, 2, 3, 3, 4, 5, 5, 6, 7, 7, 8, 9}},
                                           {5, {1, 2, 3, 4, 5, 5, 6, 7, 8, 9}}};
    for (const auto& [SideNodes, Sides] : Cases) {
        THandWrittenStep Step(false);
        Step.Model.GenInfo.NrSideNodes = SideNodes;
        Step.Integers("WXX", "BCCLOSC", Counting<int>(9));
        Step.Integers("WXX", "BCCLOSI", {9});
        ASSERT_EQ(Step.Read(ReadBoundaryConditions), "");
        EXPECT_EQ(Step.Model.BoundaryConditions.ClosedNodes, Sides);
        for (const int Count : {10, -1}) {
            Step.Integers("WXX", "BCCLOSI", {Count});
            EXPECT_EQ(Step.Read(ReadBoundaryConditions), "Wrong size of WXX.BCCLOSCI");
        }
    }
}

TEST(BoundaryConditions2D, GoToTheListOfTheirKind)
{
    THandWrittenStep Step(false);
    const TBoundaryConditions& Conditions = Step.Model.BoundaryConditions;
    Step.Model.Contour = {1, 2, 3, 3, 4, 5};
    // Of the two contour sides, 1 2 3 is listed completely while 3 4 5 lacks node 4; the latter
    // becomes the flow side.
    Step.Integers("WXX", "GWRANDV", {1, 2, 3, 5});
    Step.Integers("WXX", "BCINFIC", Counting<int>(6));
    // Four integers per chain, beginning with its number of nodes. A second value of 1 sends nodes
    // 1 to 3 to the flux list, 0 sends nodes 4 to 6 to infiltration. Heads have three integers per
    // chain.
    Step.Integers("WXX", "BCINFII", {3, 1, 0, 0, 3, 0, 0, 0});
    Step.Integers("WXX", "BCHEADC", {7, 8, 9});
    Step.Integers("WXX", "BCHEADI", {3, 0, 0});
    Step.Integers("WXX", "BCSEEPC", {7, 8, 9}); // without its counts
    Step.Integers("LXX", "VISCOUS", {20, 21});
    ASSERT_EQ(Step.Read(ReadBoundaryConditions), "");
    EXPECT_THAT(Conditions.FlowNodes, ElementsAre(3, 4, 5));
    EXPECT_THAT(Conditions.FluxNodes, ElementsAre(1, 2, 3));
    EXPECT_THAT(Conditions.InfiltrationNodes, ElementsAre(4, 5, 6));
    EXPECT_THAT(Conditions.HeadNodes, ElementsAre(7, 8, 9));
    EXPECT_THAT(Conditions.SeepageNodes, IsEmpty());
    EXPECT_THAT(Conditions.ViscousNodes, ElementsAre(20, 21));

    // Without a full record of four there is no chain, which isn't an error.
    Step.Integers("WXX", "BCINFII", {3, 1, 0});
    ASSERT_EQ(Step.Read(ReadBoundaryConditions), "");
    EXPECT_THAT(Conditions.FluxNodes, IsEmpty());
    Step.Integers("WXX", "GWFBC__", Counting<int>(6));
    EXPECT_EQ(Step.Read(ReadBoundaryConditions), "Wrong size of XXX.GWFBC__I");
}

TEST(BoundaryNodes, ComeFromTheStepElseFromThePhase)
{
    THandWrittenStep Step(true);
    const TBoundaryConditions& Conditions = Step.Model.BoundaryConditions;
    // Records of four, beginning with node and kind: 1 is closed, 2 a head and 0 seepage. Node 14,
    // of kind 3, is in none of the lists checked here.
    Step.Integers("WXX", "GWFBC__", {12, 1, 0, 0, 13, 2, 0, 0, 14, 3, 0, 0, 15, 0, 0, 0});
    Step.Integers("XXX", "LXXFILE", {1});
    ASSERT_EQ(Step.Read(ReadBoundaryConditions), "");
    EXPECT_THAT(Conditions.ClosedNodes, ElementsAre(12));
    EXPECT_THAT(Conditions.HeadNodes, ElementsAre(13));
    EXPECT_THAT(Conditions.SeepageNodes, ElementsAre(15));
    Step.Integers("XXX", "GWFBC__", {16, 1, 0, 0});
    ASSERT_EQ(Step.Read(ReadBoundaryConditions), "");
    EXPECT_THAT(Conditions.ClosedNodes, ElementsAre(16));
}

// A head on the left, a closed bottom; their common corner has one kind only.
TEST(BoundaryNodes, BecomeSidesIn2D)
{
    constexpr double Width = 3, Height = 2;
    for (const int NodesPerElement : {3, 6, 15}) {
        SCOPED_TRACE(NodesPerElement);
        THandWrittenStep Step(GenerateTriangles(NodesPerElement, {{0, 0, 0}, {Width, Height, 0}}, 3, 2));
        Step.Model.GenInfo.NrSideNodes = NodesPerElement == 15 ? 5 : NodesPerElement / 3 + 1;
        const auto Coords = Step.Model.Mesh.Coords();
        std::vector<int> Records;
        // Y is tested first, so the corner at (0, 0) becomes a closed node and gets no head.
        for (int Node = 0; Node < std::ssize(Coords); ++Node)
            if (Coords[Node].Y == 0)
                Records.insert(Records.end(), {Node + 1, 1, 0, 0});
            else if (Coords[Node].X == 0)
                Records.insert(Records.end(), {Node + 1, 2, 0, 0});
        Step.Integers("WXX", "GWFBC__", Records);
        ASSERT_EQ(Step.Read(ReadBoundaryConditions), "");

        // Adds up the distance between the end nodes of each side, so a missing side makes the sum
        // too small and a repeated one too large.
        const auto LengthOf = [&](std::span<const int> Nodes, double TSvkPoint::*Along) {
            const std::size_t SideNodes = Step.Model.GenInfo.NrSideNodes;
            EXPECT_EQ(Nodes.size() % SideNodes, 0u);
            double Length = 0;
            for (std::size_t Side = 0; Side + SideNodes <= Nodes.size(); Side += SideNodes)
                Length +=
                    std::abs(Coords[Nodes[Side] - 1].*Along - Coords[Nodes[Side + SideNodes - 1] - 1].*Along);
            return Length;
        };
        // With 3 nodes per element the lowest side on the left has one closed and one head node
        // and nothing between them to decide, so 1 of the height of 2 remains.
        const TBoundaryConditions& Conditions = Step.Model.BoundaryConditions;
        EXPECT_DOUBLE_EQ(LengthOf(Conditions.ClosedNodes, &TSvkPoint::X), Width);
        // A side without a middle node is left out where the kind changes.
        EXPECT_DOUBLE_EQ(LengthOf(Conditions.HeadNodes, &TSvkPoint::Y), NodesPerElement == 3 ? 1 : Height);
        EXPECT_THAT(Conditions.SeepageNodes, IsEmpty());
    }
}

TEST(BoundarySides, OfFlowProjectsHaveHeadersAndSeparators)
{
    THandWrittenStep Step(false);
    Step.IsFlow = true;
    Step.Model.GenInfo.NrSideNodes = 2;
    const TBoundaryConditions& Conditions = Step.Model.BoundaryConditions;
    // The leading 2 announces two header values, 7 and 8. Of what follows, 0 and -1 are no nodes,
    // which leaves 5 and 6.
    Step.Integers("WXX", "BCCLOSE", {2, 7, 8, 5, 0, -1, 6});
    Step.Integers("WXX", "BCSEEPA", {0, 3, 4, -1, 5, -1});
    Step.Integers("WXX", "BCWFLUX", {1, 99, 0, 4});
    // One header value is skipped in both blocks, 99 and 3. Here node 0 is kept, so that nodes and
    // values still match.
    Step.Doubles("WXX", "BCWFLUX", {3, 1.5, 2.5});
    Step.Integers("WXX", "BCINFIL", {0, 1, 2}); // without values
    // A leading -1 is a separator, not a header. Separators take a place among the values, so 1
    // and 4 are passed over.
    Step.Integers("WXX", "BCWHEAD", {-1, 1, 2, -1, 8, 9});
    Step.Doubles("WXX", "BCWHEAD", Counting(6));
    ASSERT_EQ(Step.Read(ReadBoundaryConditions), "");
    EXPECT_THAT(Conditions.ClosedNodes, ElementsAre(5, 6));
    EXPECT_THAT(Conditions.SeepageNodes, ElementsAre(3, 4));
    EXPECT_THAT(Conditions.FluxNodes, ElementsAre(0, 4));
    EXPECT_THAT(Conditions.FluxValues, ElementsAre(1.5, 2.5));
    EXPECT_THAT(Conditions.InfiltrationNodes, IsEmpty());
    EXPECT_THAT(Conditions.HeadNodes, ElementsAre(1, 2, 8, 9));
    EXPECT_THAT(Conditions.HeadValues, ElementsAre(2, 3, 5, 6));

    Step.Doubles("WXX", "BCWHEAD", Counting(5));
    EXPECT_EQ(Step.Read(ReadBoundaryConditions), "Wrong size of WXX.BCWHEADR");
    Step.Integers("WXX", "BCCLOSE", {-5, 7});
    EXPECT_EQ(Step.Read(ReadBoundaryConditions), "Wrong size of WXX.BCCLOSEI");
}

TEST(BoundarySides, MayEndWithAGroupThatIsShorterThanASide)
{
    THandWrittenStep Step(false);
    Step.IsFlow = true;
    // Node 5 can't fill a side of three and is dropped, which is accepted because a separator
    // closes its group.
    Step.Integers("WXX", "BCSEEPA", {0, 1, 2, 3, -1, 5, -1});
    ASSERT_EQ(Step.Read(ReadBoundaryConditions), "");
    EXPECT_THAT(Step.Model.BoundaryConditions.SeepageNodes, ElementsAre(1, 2, 3));
    Step.Integers("WXX", "BCSEEPA", {0, 1, 2, 3, -1, 5, 6}); // cut off
    EXPECT_EQ(Step.Read(ReadBoundaryConditions), "Wrong size of WXX.BCSEEPAI");
}

// --- Wells and drains

TEST(WellsAndDrains, AreAddressedByChain)
{
    for (const bool Is3D : {false, true}) {
        THandWrittenStep Step(Is3D);
        for (const int Chain : {1, 2, 3, 4, 0}) {
            Step.Builder.BuildNewWells(3, Chain, TInts{1, 2, 3}, 0, 0);
            Step.Builder.BuildNewDrains(3, Chain, TInts{1, 2, 3}, 0);
        }
        // Pairs of discharge and head for chains 1 to 3. Any discharge but 0 enables a well, even
        // 1e-9; chains 4 and 0 have no pair and get nothing.
        Step.Doubles("WXX", "WELLSPR", {-2.5, 10, 0, 12, 1e-9, 14});
        Step.Doubles("WXX", "DRAINLH", {7, 8});
        // Only 1 switches a drain on. Chain 3 has a 1 but no head in DRAINLH, so it stays
        // disabled.
        Step.Integers("WXX", "DRAINLA", {1, 2, 1});
        Step.Doubles("XXX", "DRAINLD", {0.5});
        Step.Doubles("XXX", "DRN_DIS", {0.25});
        ASSERT_EQ(Step.Read(ReadWellsAndDrains), "");
        EXPECT_THAT(Step.Each(fsWell, &TStructure::Enabled), ElementsAre(true, false, true, false, false));
        EXPECT_THAT(Step.Each(fsWell, Flow(&TFlowFacts::Head)), ElementsAre(10, 12, 14, 0, 0));
        EXPECT_THAT(Step.Each(fsDrain, &TStructure::Enabled), ElementsAre(true, false, false, false, false));
        EXPECT_THAT(Step.Each(fsDrain, Flow(&TFlowFacts::Head)), ElementsAre(7, 8, 0, 0, 0));
        EXPECT_THAT(Step.Each(fsDrain, Flow(&TFlowFacts::TotalDischarge)),
                    ElementsAre(Is3D ? 0.5 : 0.25, 0, 0, 0, 0));
    }
}

TEST(WellsAndDrains, OfOlderWaterFilesReplaceThoseOfTheMesh)
{
    THandWrittenStep Step(false);
    Step.Builder.BuildNewWells(3, 1, TInts{1, 2, 3}, 0, 0);
    // The first well takes nodes 5 and 6, the second 7, 8 and 9; counted from 0 they end at 5 and
    // 8. The well built above is gone.
    Step.Integers("WXX", "BCWELLI", {2, 3});
    Step.Integers("WXX", "BCWELLC", {5, 6, 7, 8, 9});
    Step.Doubles("WXX", "BCWELLD", {1, 4, 0, 2});
    Step.Doubles("XXX", "WLL_DIS", {30});
    // Eleven nodes in a row become five elements of three that share their end nodes, with one
    // head for the whole drain.
    Step.Integers("WXX", "BCDRAII", {11}); // more nodes than an element has
    Step.Integers("WXX", "BCDRAIC", Counting<int>(11));
    Step.Doubles("WXX", "BCDRAIH", {-3});
    ASSERT_EQ(Step.Read(ReadWellsAndDrains), "");
    EXPECT_THAT(Step.Each(fsWell, &TStructure::LastNode), ElementsAre(5, 8));
    EXPECT_THAT(Step.Each(fsWell, Flow(&TFlowFacts::QWell)), ElementsAre(1, 0));
    EXPECT_THAT(Step.Each(fsWell, Flow(&TFlowFacts::Head)), ElementsAre(4, 2));
    EXPECT_THAT(Step.Each(fsWell, Flow(&TFlowFacts::TotalDischarge)), ElementsAre(30, 0));
    EXPECT_THAT(Step.Each(fsDrain, &TStructure::LastNode), ElementsAre(2, 4, 6, 8, 10));
    EXPECT_THAT(Step.Builder.TakeProblems(), IsEmpty());

    Step.Integers("WXX", "BCWELLI", {2, 4});
    EXPECT_EQ(Step.Read(ReadWellsAndDrains), "Wrong size of WXX.BCWELLCI");
    // The well counts are still wrong, so this message shows that the drains are read first.
    Step.Doubles("WXX", "BCDRAIH", {-3, 1});
    EXPECT_EQ(Step.Read(ReadWellsAndDrains), "Wrong size of WXX.BCDRAIHR");
}

TEST(WellsAndDrains, OfFlowProjectsHaveMaterialSets)
{
    THandWrittenStep Step(false);
    Step.IsFlow = true;
    Step.Builder.BuildWells(3, Counting<int>(6));
    Step.Builder.BuildDrains(3, TInts{1, 1}, Counting<int>(6));
    // One set is too few for two drains, whereas a surplus is accepted: of 4, 5, 6 the two wells
    // take 4 and 5. They keep these although the drains then fail.
    Step.Integers("WXX", "DRAINSW", {1});
    EXPECT_EQ(Step.Read(ReadWellsAndDrains), "Unable to find WXX.WELLSSWI");
    Step.Integers("WXX", "WELLSSW", {4, 5, 6});
    EXPECT_EQ(Step.Read(ReadWellsAndDrains), "Wrong size of WXX.DRAINSW");
    EXPECT_THAT(Step.Each(fsWell, &TStructure::MaterialID), ElementsAre(4, 5));
}

// A flag and a number of points per cluster, behind the number of the general line.
TEST(PhreaticLines, NeedThePointsThatTheyAnnounce)
{
    THandWrittenStep Step(false);
    // Three general points and two of the first cluster need 5 x 2 = 10 values; the cluster begins
    // behind the first six, at 7. Six values would cover the general line only.
    Step.Integers("WXX", "PHREAT_", {3, 1, 2});
    Step.Doubles("WXX", "PHREAT_", Counting(10));
    ASSERT_EQ(Step.Read(ReadWater), "");
    EXPECT_EQ(Step.Model.InputPhreaticLine.size(), 4u);
    EXPECT_THAT(Step.Model.Clusters[0].PhreaticLine, ElementsAre(TSvkPoint(7, 8, 0), TSvkPoint(9, 10, 0)));
    Step.Doubles("WXX", "PHREAT_", Counting(6));
    EXPECT_EQ(Step.Read(ReadWater), "Wrong size of WXX.PHREAT_R");
}
