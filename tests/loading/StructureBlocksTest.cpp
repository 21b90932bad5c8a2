/*
 * Feeds small hand-written blocks to the readers of step results and checks where each number ends
 * up. A test builds structures on a mesh, writes blocks to XXX or LXX, and calls Read, which
 * returns the text of the problem or an empty string. Writing a block again replaces its values,
 * so one step can serve for several reads. Most blocks count 1, 2, 3 ..., so that a value found in
 * the model tells its place in the block.
 */
#include "HandWrittenStep.h"
#include "model/mesh/StressPoint.h"
#include "results/ResultQuery.h"

#include <gmock/gmock.h>

// Results of structures, and displacements and temperatures that take another way than most.

using testing::DoubleNear;
using testing::Each;
using testing::ElementsAre;
using testing::Pointwise;

namespace {

using TInts = std::vector<int>;

TInts Chain(int Elements, int NodesPerElement)
{
    // The negated number of elements comes first, then the nodes: Chain(2, 3) gives -2 1 2 3 4 5
    // 6.
    TInts Result = Counting<int>(Elements * NodesPerElement);
    Result.insert(Result.begin(), -Elements);
    return Result;
}

// Two elements of every kind; in 3D a pile and a grout body of one element each.
void BuildAllKinds(THandWrittenStep& Step)
{
    TStructureBuilder& Builder = Step.Builder;
    TStructureArrays& Arrays = Builder.Arrays;
    if (!Step.Model.GenInfo.Is3D) {
        // Each element has a chain of its own here, so the two do not touch. Three nodes each make
        // the six numbers of the plates and geotextiles.
        const TInts Chains{1, 2};
        Builder.Build2DPlate(3, Chains, Counting<int>(6));
        Builder.Build2DGeoTextile(3, Chains, Counting<int>(6));
        Builder.Build2DInterface(Counting<int>(12), Chains, {}, {}, {});
        Builder.BuildEmbeddedBeams(3, Chains, Counting<int>(12));
        Builder.Build2DNodeToNodeAnchors(Counting<int>(4));
        Arrays.FixedAnchorData = {0, 1, 0, 1};
        Builder.Build2DFixedAnchors(Counting<int>(2));
        return;
    }
    // In 3D the builders take no node lists, so the arrays have to be filled before the calls
    // below.
    Arrays.Beams = Chain(2, 3);
    Arrays.Plates = Arrays.GeoGrids = Chain(2, 6);
    // Two groups of one wall each, the first with 6 nodes and the second with 8. A block for walls
    // thus covers 14 nodes.
    Arrays.Walls = {-1, 1, 2, 3, 4, 5, 6, -1, 1, 2, 3, 4, 5, 6, 7, 8};
    Arrays.Interfaces = Counting<int>(24);
    Arrays.PointSupports = {1, 2};
    Arrays.Anchors = {1, 2};
    // The pile and the grout body lie behind each other in the blocks they share. With five values
    // a node, the pile has 1 to 15 of FSEPILF and the grout body 16 to 30.
    Arrays.EmbeddedPilesAndAnchorGroutBodies = {{{1, 2, 3}, {1}}, {{4, 5, 6}, {1}}};
    Builder.BuildBeams();
    Builder.BuildPlates();
    Builder.BuildGeoGrids();
    Builder.BuildWalls();
    Builder.BuildInterfaces(6);
    Builder.BuildPointSupportElements();
    Builder.BuildEmbeddedPileAndAnchorGroutBodys();
    Builder.BuildAnchers();
}

} // namespace

// A block that counts 1, 2, 3 ...: what the last node (or stress point) of the last element must get.
TEST(ForceBlocks, PutEveryValueInItsPlace)
{
    struct TCase
    {
        bool Is3D;
        const char* Name;
        // The size that fits the structures of BuildAllKinds, such as 14 wall nodes times 8 values
        // = 112 for FSWALLF.
        int Count;
        // Whether surplus values at the end are accepted; too few are refused in either case.
        bool MayBeLonger;
        TStructureType Type;
        // Shows the order within a block. BEAMFST gives one quantity after the other, so the last
        // of six nodes has 6, 12 and 18. FSBEAMF gives five quantities node by node, so its last
        // node has 26 to 30.
        std::vector<std::pair<TForceField, double>> Expected;
        // Tells in which table to look: that of the stress points or that of the nodes.
        bool IsAtStressPoint = false;
    };
    // clang-format off
    const TCase Cases[] = {
        {false, "BEAMFST", 18, true, fsPlate2D, {{ffM11, 6}, {ffN11, 12}, {ffQ12, 18}}},
        {false, "HOOP_BM", 6, false, fsPlate2D, {{ffN22, 6}}},
        {false, "BMFORMX", 48, false, fsPlate2D, {{ffM11_EMin, 41}, {ffN11_EMax, 44}, {ffQ12_EMin, 45}, {ffN22_EMax, 48}}},
        {false, "DROTTOT", 6, false, fsPlate2D, {{ffdRotX, 6}, {ffRotX, 0}}},
        {false, "GEOTEXF", 12, true, fsGeoGrid2D, {{ffN11, 6}, {ffN22, 12}}},
        {false, "GTFORMX", 24, false, fsGeoGrid2D, {{ffN11_EMax, 22}, {ffN22_EMin, 23}}},
        {false, "INTSTPR", 18, false, fsInterface, {{ffTrs, 6}, {ffTrn, 12}, {ffPExcess, 18}}},
        {false, "FLFORMX", 4, false, fsNodeToNodeAnchor, {{ffN_EMin, 3}, {ffN_EMax, 4}}},
        {false, "THNN__T", 4, false, fsNodeToNodeAnchor, {{ffTemperature, 4}}},
        {false, "ANCHRFO", 2, false, fsFixedAnchor, {{ffN, 2}}},
        {false, "EPILSIG", 12, false, fsEmbeddedPileRow, {{ffTractionN, 11}, {ffTractionS, 12}}},
        {false, "EPILFOR", 72, false, fsEmbeddedPileRow, {{ffM11, 61}, {ffN11, 62}, {ffQ12, 63}, {ffN22, 64}, {ffN22_EMax, 72}}},
        {true, "FSBEAMF", 30, false, fsBeam, {{ffN, 26}, {ffQy, 27}, {ffQz, 28}, {ffM22, 29}, {ffM33, 30}}},
        {true, "FSPLATF", 96, true, fsPlate, {{ffN11, 89}, {ffQ13, 92}, {ffQ23, 93}, {ffM12, 96}}},
        {true, "BMFOR__", 48, true, fsPlate, {{ffN11, 41}, {ffQ23, 44}, {ffQ13, 45}, {ffM12, 48}}, true},
        {true, "BMFORMX", 96, true, fsPlate, {{ffN11_EMin, 81}, {ffQ13_EMin, 87}, {ffM33_EMax, 96}}, true},
        {true, "ROTTOT_", 48, false, fsPlate, {{ffRotX, 40}, {ffRotZ, 42}}},
        {true, "FSWALLF", 112, true, fsWall, {{ffN11, 105}, {ffM12, 112}}},
        {true, "FSINTFF", 72, true, fsInterface, {{ffTrn, 70}, {ffTrsz, 71}, {ffTrs, 72}}},
        {true, "SIGIS10", 12, true, fsInterface, {{ffTrs, 12}, {ffTrsz, 0}}, true},
        {true, "FSEPILF", 30, true, fsAnchorGroutBody, {{ffN, 26}, {ffM33, 30}}},
        {true, "UEMBED_", 18, true, fsEmbeddedPile, {{ffRelDeformationN, 7}, {ffRelDeformationT, 9}}},
    };
    // clang-format on
    for (const TCase& Case : Cases) {
        SCOPED_TRACE(Case.Name);
        THandWrittenStep Step(Case.Is3D);
        BuildAllKinds(Step);
        const auto ReadWith = [&](int Count) {
            Step.Doubles("XXX", Case.Name, Counting(Count));
            return Step.Read(ReadStructureForces);
        };
        // The R at the end stands for a block of reals; messages about integer blocks end in I.
        const std::string WrongSize = std::string("Wrong size of XXX.") + Case.Name + "R";
        // An empty block is no problem, unlike one that is a value short.
        EXPECT_EQ(ReadWith(0), "");
        EXPECT_EQ(ReadWith(Case.Count - 1), WrongSize);
        EXPECT_EQ(ReadWith(Case.Count), "");
        // The values are compared after this read. They must be in place whether the longer block
        // was accepted or refused.
        EXPECT_EQ(ReadWith(Case.Count + 1), Case.MayBeLonger ? "" : WrongSize);
        const TStructureKind& Kind = Step.Structures.Kind(Case.Type);
        const TStructure& Last = Kind.Items.back();
        // Looks at the last node or stress point of the last element, where a wrong offset or
        // stride shows most clearly.
        for (const auto& [Field, Value] : Case.Expected)
            EXPECT_EQ(Case.IsAtStressPoint ? Kind.StressPointForces.Get(
                                                 Last.FirstStressPoint + Last.NrStressPoints() - 1, Field)
                                           : Kind.Forces.Get(Last.FirstForces + Last.NodeCount - 1, Field),
                      Value)
                << "field " << int(Field);
    }
}

// Span 6, load 10.
TEST(ForceBlocks, GiveASimplySupportedPlateItsParabola)
{
    THandWrittenStep Step(false);
    TInts Nodes;
    // Three quantities for six nodes: moments at 0 to 5, normal forces at 6 to 11, which stay
    // zero, and shear forces at 12 to 17.
    std::vector<double> Forces(18);
    // The middle of the span is there twice, as the end of the first plate and the start of the
    // second.
    for (const double X : {0., 1.5, 3., 3., 4.5, 6.}) {
        // The moment is zero at both supports and 5 * 3 * 3 = 45 in the middle. The shear force is
        // its derivative, from 30 down to -30.
        Forces[Nodes.size()] = 5 * X * (6 - X);
        Forces[12 + Nodes.size()] = 30 - 10 * X;
        // Comes last, because the size of Nodes is the index for both lines above.
        Nodes.push_back(Step.NodeNumberAt({X, 8, 0}));
    }
    // The same chain for both plates, unlike in BuildAllKinds, so that they form one beam of
    // length 6.
    Step.Builder.Build2DPlate(3, TInts{1, 1}, Nodes);
    Step.Doubles("XXX", "BEAMFST", Forces);
    ASSERT_EQ(Step.Read(ReadStructureForces), "");
    const auto Value = [&](TContourType Quantity, int Plate, int Local) {
        return TResultQuery(Step.Results, Quantity, {.IsSmoothed = true})
            .Value(TResultEntity::StructureNode(Plate, Local));
    };
    EXPECT_EQ(Value(ct2DM, 0, 2), 45);
    EXPECT_EQ(Value(ct2DQ, 0, 0), 30);
    EXPECT_EQ(Value(ct2DQ, 1, 2), -30);
    // The mean slope of a parabola equals its slope halfway. For the first plate that is (45 - 0)
    // / 3 = 15, which is also 30 - 10 * 1.5.
    for (int Plate = 0; Plate < 2; ++Plate)
        EXPECT_EQ((Value(ct2DM, Plate, 2) - Value(ct2DM, Plate, 0)) / 3, Value(ct2DQ, Plate, 1));
}

TEST(ForceBlocks, GoToTheFloorsOfALayeredProject)
{
    THandWrittenStep Step(true);
    BuildAllKinds(Step);
    // Must come before the read, which then has to find the same 12 nodes under another kind.
    Step.Structures.TurnPlatesIntoFloors();
    Step.Doubles("XXX", "FSPLATF", Counting(96));
    ASSERT_EQ(Step.Read(ReadStructureForces), "");
    EXPECT_EQ(Step.AtNodes(fsFloor, ffM12).back(), 96);
}

// f = 2 + 3 xi - 5 eta. The nodes of a geogrid go around it: corner, middle, corner ...
TEST(ForceBlocks, ExtrapolateGeogridsToTheirNodes)
{
    THandWrittenStep Step(true);
    Step.Builder.Arrays.GeoGrids = Chain(1, 6);
    Step.Builder.BuildGeoGrids();
    // Three values for each of three stress points, with f in the second place. At xi = 1/6 and
    // eta = 2/3 it is 2 + 1/2 - 10/3 = -5/6; at (1/6, 1/6) it is 5/3 and at (2/3, 1/6) it is 19/6.
    Step.Doubles("XXX", "GTFOR__", {0, -5. / 6, 0, 0, 5. / 3, 0, 0, 19. / 6, 0});
    ASSERT_EQ(Step.Read(ReadStructureForces), "");
    // The corners (0, 0), (1, 0) and (0, 1) give 2, 5 and -3. As f is linear, the nodes between
    // them have the means 3.5, 1 and -0.5.
    EXPECT_THAT(Step.AtNodes(fsGeoGrid, ffN22), Pointwise(DoubleNear(1e-9), {2., 3.5, 5., 1., -3., -0.5}));
}

TEST(ForceBlocks, IgnoreHeatFlowWithoutTemperatures)
{
    THandWrittenStep Step(false);
    BuildAllKinds(Step);
    Step.Doubles("XXX", "THPL_QT", Counting(6));
    ASSERT_EQ(Step.Read(ReadStructureForces), "");
    EXPECT_THAT(Step.AtNodes(fsPlate2D, ffTemperatureFlow), testing::IsEmpty());
    // The heat flow is still in the step from before, and is taken now that the temperatures are
    // there too.
    Step.Doubles("XXX", "THPL__T", Counting(6));
    ASSERT_EQ(Step.Read(ReadStructureForces), "");
    EXPECT_EQ(Step.AtNodes(fsPlate2D, ffTemperatureFlow), Counting(6));
}

TEST(InterfacePoints3D, AreReadOnlyWhenTheStepHasThoseOfTheModel)
{
    // The two interfaces have six stress points each. With 12 codes more than the soil has points,
    // the step covers them; with none extra, its interface blocks must be left alone.
    for (const int Extra : {12, 0}) {
        THandWrittenStep Step(true);
        BuildAllKinds(Step);
        TInts Codes(Step.Model.Mesh.StressPointCount() + Extra);
        // The last code belongs to the last interface point. It is stored without its sign, as 2.
        Codes.back() = -2;
        Step.Integers("XXX", "PLASGPS", Codes);
        Step.Doubles("XXX", "WP_INTE", std::vector(12, -7.));
        // One low value among ones makes a plain extrapolation to the nodes overshoot, while a
        // saturation has to stay between 0 and 1.
        Step.Doubles("XXX", "SATEFFI", {1, 1, 0.2, 1, 1, 1, 1, 1, 1, 1, 1, 1});
        ASSERT_EQ(Step.Read(ReadStructureForces), "");
        ASSERT_EQ(Step.Read(ReadPlasticPoints), "");
        // Point 5 of the second interface is the last of the twelve.
        const TResultEntity Point =
            TResultEntity::StructureStressPoint(Step.Structures.Items(fsInterface)[1].GlobalID, 5);
        const double Pressure =
            TResultQuery(Step.Results, ctPSteadyWithSuction, {.IsSmoothed = true}).Value(Point);
        // Nothing was read, and that must show as NaN rather than as a pressure of zero.
        if (Extra == 0) {
            EXPECT_TRUE(std::isnan(Pressure));
            continue;
        }
        EXPECT_EQ(Pressure, -7);
        // A constant field has to stay constant on its way from the stress points to the nodes.
        EXPECT_THAT(Step.AtNodes(fsInterface, ffPSteadyWithSuction),
                    Pointwise(DoubleNear(1e-9), std::vector(12, -7.)));
        EXPECT_THAT(Step.AtNodes(fsInterface, ffEffSat),
                    Each(testing::AllOf(testing::Ge(0), testing::Le(1))));
        EXPECT_EQ(Step.Structures.Kind(fsInterface).StressPointPlasticity.back(), 2);
    }
}

TEST(OlderSwitches, HaveMaterialSetsInBlocksOfTheirOwn)
{
    THandWrittenStep Step(false);
    BuildAllKinds(Step);
    Step.Integers("XXX", "ELEMSWT", TInts(100, 1));
    Step.Integers("XXX", "SOILSET", TInts(100, 1));
    // One set more than there are plates; the surplus 9 is ignored.
    Step.Integers("XXX", "BEAMSET", {3, 4, 9});
    Step.Integers("XXX", "NNANSET", {5, 6});
    // With interfaces in the model, their block of material sets may not be missing.
    EXPECT_EQ(Step.Read(ReadSwitches), "Unable to find XXX.INTFSETI");
    Step.Integers("XXX", "INTFSET", {7, 8});
    ASSERT_EQ(Step.Read(ReadSwitches), "");
    EXPECT_THAT(Step.Each(fsPlate2D, &TStructure::MaterialID), ElementsAre(3, 4));
    EXPECT_THAT(Step.Each(fsNodeToNodeAnchor, &TStructure::MaterialID), ElementsAre(5, 6));
    EXPECT_THAT(Step.Each(fsInterface, &TStructure::MaterialID), ElementsAre(7, 8));

    // Once SMATSET is there, the plates take their sets from PLATSET, although BEAMSET still holds
    // 3 and 4.
    Step.Integers("XXX", "SMATSET", {1});
    Step.Integers("XXX", "PLATSET", {1, 2});
    ASSERT_EQ(Step.Read(ReadSwitches), "");
    EXPECT_THAT(Step.Each(fsPlate2D, &TStructure::MaterialID), ElementsAre(1, 2));
}

TEST(OptionalBlocks, OfConnectionsAndVolumesMayBeMissing)
{
    THandWrittenStep Step(true);
    // There are no other structures in this step; the connection alone brings the hinge point.
    Step.Integers("LXX", "CONNECC", {1, 1, 2});
    EXPECT_EQ(Step.Read(ReadSwitches), "");
    EXPECT_TRUE(Step.Structures.Exists(fsHingePoint));
    // Without V0CLUST the five volume changes are not held against the number of clusters. With
    // it, as below, a wrong count is reported.
    Step.Doubles("XXX", "DVOLCLU", Counting(5));
    EXPECT_EQ(Step.Read(ReadClusterData), "");
    Step.Doubles("XXX", "V0CLUST", {96});
    EXPECT_EQ(Step.Read(ReadClusterData), "Wrong size of XXX.DVOLCLUR");

    THandWrittenStep Step2D(false);
    ASSERT_EQ(Step2D.Read(ReadClusterData), "");
    // No block gives a volume here, so it is the area of the mesh, 48.
    EXPECT_NEAR(Step2D.Model.Clusters[0].Volume, 6 * 8, 1e-9); // from the mesh
}

// The table of active structures must agree with the plots.
TEST(StructureSets3D, SwitchPhasesAndStepsAlike)
{
    THandWrittenStep Step(true);
    BuildAllKinds(Step);
    // The meaning of 0 differs by kind: a beam with 0 is active and one with -1 is not, whereas a
    // point support or pile with 0 is inactive.
    Step.Integers("XXX", "FSBEAMS", {0, -1});
    Step.Integers("XXX", "FSSUP1S", {0, 2});
    // The first number is for the pile, the second for the grout body.
    Step.Integers("XXX", "FSEPILS", {0, 1});
    TPhaseResult Phase;
    // Both readers get the same files in one read, so a difference between them cannot come from
    // the input.
    ASSERT_EQ(Step.Read([&](const TStepReading& Reading) {
        ReadSwitches(Reading);
        ReadEnabledStructures(Reading.Files.XXX, Reading.Model, Phase);
    }),
              "");
    EXPECT_THAT(Step.Each(fsBeam, &TStructure::Enabled), ElementsAre(true, false));
    // The numbers in this table count from 1, so the first beam is 1 and the second support is 2.
    EXPECT_THAT(Phase.EnabledStructures[fsBeam], ElementsAre(1));
    EXPECT_THAT(Step.Each(fsPointSupport, &TStructure::Enabled), ElementsAre(false, true));
    EXPECT_THAT(Phase.EnabledStructures[fsPointSupport], ElementsAre(2));
    EXPECT_THAT(Step.Each(fsEmbeddedPile, &TStructure::Enabled), ElementsAre(false));
    EXPECT_THAT(Phase.EnabledStructures[fsEmbeddedPile], ElementsAre());
}

// --- Anchors

TEST(Anchors2D, TakeTheirForceAlongTheNodesOfTheStep)
{
    THandWrittenStep Step(false);
    const int Origin = Step.NodeNumberAt({0, 0, 0}), Middle = Step.NodeNumberAt({3, 4, 0});
    // The second anchor has both ends in the origin and thus no direction.
    Step.Builder.Build2DNodeToNodeAnchors(TInts{Origin, Step.NodeNumberAt({6, 0, 0}), Origin, Origin});
    // A node given by the step replaces that of the mesh, and 0 keeps it. The first anchor now
    // runs from (0, 0) to (3, 4), which makes its direction (0.6, 0.8).
    Step.Integers("XXX", "NODANCH", {0, Middle, 0, 0});
    Step.Doubles("XXX", "LINEFOR", {3, 1, 4, 1, 9, 9, 9, 9});
    ASSERT_EQ(Step.Read(ReadAnchors), "");
    // The first and third values make 3 * 0.6 + 4 * 0.8 = 5, which is stored with the opposite
    // sign at both nodes. The ones do not enter. Without a direction the result is NaN, not a
    // number made from the nines.
    EXPECT_THAT(Step.AtNodes(fsNodeToNodeAnchor, ffN),
                ElementsAre(-5, -5, testing::IsNan(), testing::IsNan()));
    EXPECT_EQ(Step.Structures.Items(fsNodeToNodeAnchor)[0].LocalCoords.Axis1, TSvkPoint(0.6, 0.8, 0));
}

TEST(Anchors2D, ArePrestressedWhereTheirFlagIsSet)
{
    THandWrittenStep Step(false);
    BuildAllKinds(Step);
    // The flags and the forces share a name, one as integers and one as reals. Fixed anchors come
    // first, then node-to-node anchors, and a flag of -1 counts as set just as 1 does.
    Step.Integers("LXX", "PRESTRE", {0, 1, -1, 0});
    Step.Doubles("LXX", "PRESTRE", Counting(4));
    ASSERT_EQ(Step.Read(ReadAnchors), "");
    EXPECT_THAT(Step.Each(fsFixedAnchor, &TStructure::PreStress), ElementsAre(0, 2));
    EXPECT_THAT(Step.Each(fsNodeToNodeAnchor, &TStructure::PreStress), ElementsAre(3, 0));
    // Four anchors need four values, even where some of the flags are not set.
    Step.Doubles("LXX", "PRESTRE", Counting(3));
    EXPECT_EQ(Step.Read(ReadAnchors), "Wrong size of LXX.PRESTRE_(I/R)");
}

TEST(PointSupports, ActAlongTheirDirection)
{
    THandWrittenStep Step(true);
    BuildAllKinds(Step);
    Step.Integers("XXX", "FSSUP1S", {0, 2});
    Step.Doubles("XXX", "FSSUP1F", {1, -10});
    // Three components for each support. The direction is used as it is, without being scaled to
    // length one: -10 * 0.5 = -5 along Y.
    Step.Doubles("LXX", "SPRIDIR", {1, 0, 0, 0, 0.5, 0.25});
    Step.Doubles("LXX", "FIXANCH", Counting(4));
    ASSERT_EQ(Step.Read(ReadAnchors), "");
    EXPECT_THAT(Step.Each(fsPointSupport, &TStructure::Enabled), ElementsAre(false, true));
    EXPECT_THAT(Step.AtNodes(fsPointSupport, ffExternalForceY), ElementsAre(0, -5));
    const auto Second = TResultEntity::StructureNode(Step.Structures.Items(fsPointSupport)[1].GlobalID, 0);
    EXPECT_EQ(TResultQuery(Step.Results, ctSpringForce, {.IsSmoothed = true}).Value(Second), -10);
    // FIXANCH has two values for each support; the length is the second of them, so here the
    // fourth of the block.
    EXPECT_EQ(TResultQuery(Step.Results, ctAnchorLength, {.IsSmoothed = true}).Value(Second), 4);
    Step.Doubles("LXX", "SPRIDIR", Counting(5));
    EXPECT_EQ(Step.Read(ReadAnchors), "Wrong size of XXX.SPRIDIRR");
}

// --- Tunnels and hinges

TEST(Tunnels2D, GetTheirContractionAndTheMomentsOfTheirSprings)
{
    THandWrittenStep Step(false);
    BuildAllKinds(Step);
    Step.Builder.BuildRotationSprings(TInts{1, 2, 3, 2, 1, 3}, Counting(6));
    // A reference into the structures, so the results of the read below can be seen through it.
    TTunnelFacts& Lining = Step.Structures.Items(fsPlate2D)[1].Get<TTunnelFacts>();
    Lining.TunnelID = 2;
    // One moment for more than one spring: the first gets it, the second stays at 0.
    Step.Doubles("XXX", "ROTSPRM", {17});
    // The first half holds the realized contractions and the second half the total ones. Tunnel 2
    // of two therefore gets 2 and 4.
    Step.Doubles("XXX", "CONTRAC", Counting(4));
    ASSERT_EQ(Step.Read(ReadTunnelsAndHinges), "");
    EXPECT_EQ(Lining.RealizedContraction, 2);
    EXPECT_EQ(Lining.TotalContraction, 4);
    const auto& Springs = Step.Structures.Items(fsHingePoint)[0].Get<THingeFacts>().RotationSprings;
    EXPECT_EQ(Springs[0].BendingMoment, 17);
    EXPECT_EQ(Springs[1].BendingMoment, 0);
    // An odd number of values cannot be split into two halves.
    Step.Doubles("XXX", "CONTRAC", Counting(3));
    EXPECT_EQ(Step.Read(ReadTunnelsAndHinges), "Wrong size of XXX.CONTRACR");
}

TEST(Tunnels3D, NameTheirPlates)
{
    THandWrittenStep Step(true);
    BuildAllKinds(Step);
    const auto ReadWith = [&](const std::vector<double>& Values) {
        Step.Doubles("LXX", "TUNCONT", Values);
        return Step.Read(ReadTunnelsAndHinges);
    };
    // Each record has eight values: the number of a plate, a radius and six contractions for its
    // nodes. Plate 2 comes first here, which shows that the number decides and not the order.
    ASSERT_EQ(ReadWith({2, 4.5, 1, 2, 3, 4, 5, 6, 1, 3.5, 7, 7, 7, 7, 7, 8}), "");
    EXPECT_THAT(Step.AtNodes(fsPlate, ffTunnelContraction), ElementsAre(7, 7, 7, 7, 7, 8, 1, 2, 3, 4, 5, 6));
    EXPECT_EQ(Step.AtNodes(fsPlate, ffTunnelRadius).back(), 4.5);
    // Plate numbers run from 1 to 2. A number too large for an integer and NaN must be refused as
    // well, before they can serve as an index.
    for (const double Plate : {0., 3., 1e300, std::nan("")})
        EXPECT_EQ(ReadWith({Plate, 4.5, 1, 2, 3, 4, 5, 6}), "TUNCONTR.PlateNr does not exist") << Plate;
    // Three values do not fill a record of eight.
    EXPECT_EQ(ReadWith({1, 4.5, 1}), "Wrong size of LXX.TUNCONTR");
}

// --- Piles

TEST(PileFeet, TakeNoMoreRecordsThanThereAreFeet)
{
    for (const bool Is3D : {false, true}) {
        THandWrittenStep Step(Is3D);
        BuildAllKinds(Step);
        // FOOTFOR is meant for 2D and FSEPFOF for 3D. Both are written in both rounds, so that the
        // reader has to choose.
        Step.Integers("XXX", "FOOTFOR", {3});
        Step.Doubles("XXX", "FOOTFOR", {1});
        // In 3D there is one pile, so one foot is made although nine values would do for more. Its
        // forces 1 and 3 are the first and third value.
        Step.Doubles("XXX", "FSEPFOF", Counting(9));
        ASSERT_EQ(Step.Read(ReadPileFeet), "");
        const TStructureFootDataArray& Feet = Step.Model.EmbeddedPileFeet.Forces;
        ASSERT_EQ(Feet.size(), 1u);
        EXPECT_EQ(Feet[0].ChainNo, 1);
        EXPECT_EQ(Feet[0].FNValue, 1);
        EXPECT_EQ(Feet[0].FTValue, Is3D ? 3 : 0);
        Step.Doubles("XXX", "FOOTFOR", {1, 2});
        // A wrong size matters only where the block is used, so in 3D it goes unnoticed.
        EXPECT_EQ(Step.Read(ReadPileFeet), Is3D ? "" : "Wrong size of XXX.FOOTFORR");
    }
}

TEST(VolumePiles, HaveNodesOfTheirOwn)
{
    THandWrittenStep Step(true);
    const TMesh& Mesh = Step.Model.Mesh;
    // Taken before the first read, since the nodes of the piles are added behind those of the
    // mesh.
    const int First = Mesh.NodeCount();
    Step.Integers("XXX", "FSVPILM", {4, 5});
    // Nine nodes with three coordinates each, enough for three elements of three nodes.
    Step.Doubles("XXX", "FSVPILC", Counting(27));
    const auto ReadWith = [&](const TInts& Counts) {
        Step.Integers("XXX", "FSVPILC", Counts);
        return Step.Read(ReadVolumePiles);
    };
    // The first number counts the piles, and the others count the elements of each. Here 2 + 2
    // elements would need 36 coordinates.
    EXPECT_EQ(ReadWith({2, 2, 2}), "Wrong size of XXX.FSVPILCR");
    // The smallest integer has no positive counterpart, so dropping its sign would overflow. It
    // has to end in a message too.
    EXPECT_EQ(ReadWith({1, std::numeric_limits<int>::min()}), "Wrong size of XXX.FSVPILCR");
    // Three piles are announced but two counts follow, so it is the integer block that is wrong.
    EXPECT_EQ(ReadWith({3, 2, 1}), "Wrong size of XXX.FSVPILCI");
    // The sign of a count is ignored: 2 + 1 elements take 27 coordinates. The first two belong to
    // one pile and share material 4.
    ASSERT_EQ(ReadWith({2, -2, 1}), "");
    EXPECT_THAT(Step.Each(fsVolumePile, &TStructure::FirstNode), ElementsAre(First, First + 3, First + 6));
    EXPECT_THAT(Step.Each(fsVolumePile, &TStructure::MaterialID), ElementsAre(4, 4, 5));
    EXPECT_EQ(Mesh.Coords().back(), TSvkPoint(25, 26, 27));

    // Nine values for each of nine nodes: total, incremental and phase displacements, three
    // components each. The last node has 73 to 81, of which 79 to 81 are those of the phase.
    Step.Doubles("XXX", "FSVPILU", Counting(81));
    ASSERT_EQ(Step.ReadGroups({rgPhaseDisplacements}), "");
    EXPECT_THAT(Step.Results.Values(rbPhaseDisplacements).last(3), ElementsAre(79, 80, 81));
    // Stays empty, since just the groups that are asked for are filled.
    EXPECT_TRUE(Step.Results.Values(rbTotalDisplacements).empty());
    ASSERT_EQ(Step.ReadGroups({rgIncrementalDisplacements}), "");
    // The displacements of the mesh nodes come first, so the piles start at three times the number
    // of those nodes.
    EXPECT_THAT(Step.Results.Values(rbIncrementalDisplacements).subspan(3 * First, 3), ElementsAre(4, 5, 6));

    // With an updated mesh the total displacements are also added to the coordinates, including
    // those of the pile nodes.
    Step.Model.CalcInfo.UpdatedMesh = true;
    ASSERT_EQ(Step.ReadGroups({rgTotalDisplacements}), "");
    EXPECT_EQ(Mesh.UpdatedCoords().back(), TSvkPoint(25 + 73, 26 + 74, 27 + 75));
}

// --- Heat

TEST(Heatpipes, GetSettingsTemperaturesAndEnergies)
{
    THandWrittenStep Step(true);
    TVarmonData& Varmon = Step.Model.VarmonData;
    // Two pipes of two elements each, which gives the four entries checked below.
    Varmon.MshHeatpipes = {Counting<int>(6), Counting<int>(6)};
    Step.Builder.BuildHeatpipes(Varmon.MshHeatpipes);
    Step.Integers("LXX", "HTPPHAS", {0, 1, 0});
    // Two records of six values, so the second starts at 7 and has 8 as its inlet temperature.
    // Switches are stored as reals, and 0.4 still counts as off.
    Step.Doubles("LXX", "STEPCFG", {1, 2, 3, 4, 0.4, 6, 7, 8, 9, 1, 11, 12});
    Step.Doubles("LXX", "TEMPBC_", {0.4, 0, 2});
    Step.Doubles("XXX", "HTHPTMP", Counting(33));
    Step.Doubles("XXX", "HTPHENG", {10, 20});
    Step.Doubles("XXX", "HTSTENG", {1, 2});
    Step.Doubles("XXX", "STEPTIM", {2});
    ASSERT_EQ(Step.Read(ReadHeatpipes), "");
    EXPECT_THAT(Step.Each(fsHeatpipe, &TStructure::Enabled), ElementsAre(true, true, false, false));
    ASSERT_EQ(Varmon.HPStepConfiguration.size(), 2u);
    EXPECT_FALSE(Varmon.HPStepConfiguration[0].UpdateTin);
    EXPECT_EQ(Varmon.HPStepConfiguration[1].TIn, 8);
    EXPECT_TRUE(Varmon.HeatFlowIsSteadyState && Varmon.HeatFlowReadBCSYREFR && !Varmon.HeatFlowReadBCENVERR);
    // The end of the first pipe and the start of the second have the same value, 16, and the last
    // value used is 33. One value fewer is therefore refused below.
    EXPECT_EQ(Varmon.HPTemp[0].back().RefIn, 16);
    EXPECT_EQ(Varmon.HPTemp[1].front().RefIn, 16);
    EXPECT_EQ(Varmon.HPTemp[1].back().Grout, 33);
    EXPECT_EQ(Varmon.HPEnergy[1].Phase, 20);
    EXPECT_EQ(Varmon.HPEnergy[1].Step, 2);
    // The duration is converted by a factor of 24: 2 becomes 48.
    EXPECT_EQ(Varmon.StepDuration, 48);

    Step.Doubles("XXX", "HTHPTMP", Counting(32));
    EXPECT_EQ(Step.Read(ReadHeatpipes), "Wrong size of XXX.HTHPTMPR");
    // NaN cannot be turned into a switch, and is reported as a wrong size although there are three
    // values.
    Step.Doubles("LXX", "TEMPBC_", {std::nan(""), 0, 2});
    EXPECT_EQ(Step.Read(ReadHeatpipes), "Wrong size of LXX.TEMPBC_R");
}

TEST(NodeTemperatures, AreTakenToTheStressPoints)
{
    const TBox Box = THandWrittenStep::Box(2);
    for (TMesh Mesh : {GenerateWedges(Box, 1, 1, 1), GenerateTetrahedra(10, Box, 1, 1, 1)}) {
        // A linear field, because both kinds of element reproduce it exactly. Each stress point
        // must then get the value at its own place.
        const auto TemperatureAt = [](const TSvkPoint& P) { return 280 + P.X - 2 * P.Y + 3 * P.Z; };
        THandWrittenStep Step(Mesh);
        std::vector<double> Values;
        for (int Element = 0; Element < Mesh.ElementCount(); ++Element) {
            for (const int Node : Mesh.ElementNodes(Element))
                Values.push_back(TemperatureAt(Mesh.Coords()[Node]));
            // The block has 15 places for each element, however many nodes that has. A tetrahedron
            // fills 10, and the other 5 become zeros.
            Values.resize(15 * (Element + 1));
        }
        Step.Doubles("XXX", "HTTEMPN", Values);
        ASSERT_EQ(Step.ReadGroups({rgTemperature}), "");
        for (int Point = 0; Point < Mesh.StressPointCount(); ++Point)
            EXPECT_NEAR(Step.Results.Values(rbHeatFlowTemperature)[Point],
                        TemperatureAt(Mesh.StressPoint(Point).Coord()), 1e-8);
    }
}

// --- Displacements

TEST(MissingDisplacements, AreZeroAndSoAreTheirStrains)
{
    THandWrittenStep Step(false);
    // The block of total displacements is there but empty, and none is written for the phase.
    Step.Doubles("XXX", "DISPE0T", {});
    // Filled with other numbers than zero, so the total would not be 0 below if this block took
    // the place of the empty one.
    Step.Doubles("XXX", "UTOT___", Counting(2 * Step.Model.Mesh.NodeCount()));
    // Asks for displacements and strains in one read, and none of the four groups may report a
    // problem.
    ASSERT_EQ(Step.ReadGroups({rgTotalDisplacements, rgTotalStrains, rgPhaseDisplacements, rgPhaseStrains}),
              "");
    EXPECT_EQ(TResultQuery(Step.Results, ctUtot, {.IsSmoothed = true}).Value(TResultEntity::Node(1)), 0);
    for (const TContourType Strain : {ctEpsxx, ctPEpsxx})
        EXPECT_EQ(TResultQuery(Step.Results, Strain, {.IsSmoothed = true})
                      .Value(TResultEntity::SoilStressPoint(0, 0)),
                  0);
}
