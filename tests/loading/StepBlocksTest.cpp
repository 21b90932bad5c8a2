/*
 * Writes blocks into copies of sample projects, or deletes them there, and checks what the model
 * and the results hold once the copies are read. Many of the tests take one path: Sample.Change
 * edits a step or phase file, ReloadPhaseData makes an open project notice it, SetStep fills the
 * model, and PrepareResultData loads the quantities that ResultData then gives as flat arrays. The
 * order matters, because a step is read from the file as it is at that moment. Values are often
 * numbered by their own index, so an expected number tells which place of the block was read.
 * Other tests compare with closed-form solutions or with linear fields.
 */
#include "SampleCopy.h"
#include "loading/projects/ProjectManager.h"
#include "model/mesh/SoilElem.h"
#include "results/ResultQuery.h"
#include "samples/ClosedForm.h"
#include "samples/GeneratedMeshes.h"

#include <gmock/gmock.h>

#include <array>
#include <cmath>
#include <numeric>

// Blocks of a step file that the samples don't have, or have in another form.

namespace {

// Returns the change instead of making it, so that it can be handed to Sample.Change or called at
// once on a file in memory. The values are captured by copy and so may be temporaries of the
// caller. TBlock must be named, while T follows from the vector.
template <typename TBlock, typename T> auto Write(const char* Name, std::vector<T> Values)
{
    return [=](TBinaryFile& File) { File.GetOrCreateDataBlock<TBlock>(Name, true).Append(Values); };
}

class StepBlocks : public testing::Test
{
protected:
    // The order of these members is the order in which they are made: the copy must exist before
    // the project opens it, and Model refers into Project. Googletest makes a new fixture for each
    // test, so a changed block doesn't reach the next one.
    TSampleCopy Sample{skFooting};
    TProjectManager Project{Sample.File, catCalculationResults};
    TDataModel& Model = Project.DataModel();

    // Opens at step 2, whose step file the tests of this fixture leave alone. Show(5) is thus a
    // real change of step, and Show(2) goes back to a step without the written blocks.
    void SetUp() override { ASSERT_TRUE(Project.InitializeProject(2)) << Project.Problems().toStdString(); }
    // A test may have changed the last step of a phase.
    void Show(int Step)
    {
        Project.ReloadPhaseData();
        ASSERT_EQ(Project.SetStep(Step), ceNone) << Project.Problems().toStdString();
    }
};

} // namespace

TEST_F(StepBlocks, TakeDisplacementsFromTheBlockOfAllThree)
{
    const int NodeCount = Model.Mesh.FileNodeCount();
    // The block has three parts of 2 * NodeCount values, with x and y side by side for each node.
    // The incremental part begins at 2 * NodeCount and the total one at 4 * NodeCount. Node 1 is
    // two values into its part, so its total x is value 4 * NodeCount + 2.
    std::vector<double> Values(6 * NodeCount);
    std::iota(Values.begin(), Values.end(), 0);
    Sample.Change(".005", Write<TDoubleBlock>("DISPE0T", Values));
    Show(5);
    ASSERT_TRUE(Project.PrepareResultData({ctUtot, ctdUtot}));
    // Results have three values per node even in 2D, so node 1 begins at index 3 and its z, at
    // index 5, is zero.
    const auto Total = Project.ResultData().Values(rbTotalDisplacements);
    const auto Incremental = Project.ResultData().Values(rbIncrementalDisplacements);
    EXPECT_EQ(Total[3], 4 * NodeCount + 2);
    EXPECT_EQ(Total[4], 4 * NodeCount + 3);
    EXPECT_EQ(Total[5], 0);
    EXPECT_EQ(Incremental[3], 2 * NodeCount + 2);
}

TEST_F(StepBlocks, GivePlasticPointsAndTheirHistory)
{
    const int Count = Model.Mesh.StressPointCount();
    // The block is 1000 values longer than the mesh has stress points, and the surplus must do no
    // harm. The history has four values per point.
    std::vector<std::int32_t> Points(Count + 1000), History(4 * Count);
    // The sign is dropped, so -3 must be read as state 3.
    Points[0] = -3;
    Points[1] = 7; // no state
    Points[2] = 12;
    // Fills the four values of point 1, which begin at index 4. Each that isn't zero sets one bit,
    // whatever its size: the first gives 2, the third 8 (a 7 counts like a 1) and the fourth 0x20,
    // together 42.
    std::ranges::copy(std::array{1, 0, 7, 1}, History.begin() + 4);
    Sample.Change(".005", Write<TIntegerBlock>("PLASGPS", Points));
    Sample.Change(".005", Write<TIntegerBlock>("IPLHIST", History));
    Show(5);
    EXPECT_EQ(Model.Mesh.Plasticity(0), 3);
    EXPECT_EQ(Model.Mesh.Plasticity(1), 0);
    EXPECT_EQ(Model.Mesh.Plasticity(2), 12);
    EXPECT_EQ(Model.Mesh.PlasticHistory(0), 0);
    EXPECT_EQ(Model.Mesh.PlasticHistory(1), 2 + 8 + 0x20);
    EXPECT_TRUE(Project.ResultData().IsContourTypePresent(ctPlasticPointHistoryCap));
    // Going back must clear the history, or step 2 would show what step 5 left in the mesh.
    Show(2);
    EXPECT_EQ(Model.Mesh.PlasticHistory(1), 0);
}

TEST_F(StepBlocks, MoveTheNodesOfAnUpdatedMesh)
{
    EXPECT_FALSE(Model.Mesh.HasUpdatedCoords());
    // Either says that the mesh is updated.
    const std::function<void(TBinaryFile&)> Header = [](TBinaryFile& File) {
        File.SetHeader("SORVIK 9.10 UPDA");
    };
    // Both changes are declared as std::function because the tuples in the list below share one
    // type, while two lambdas would have two.
    const std::function<void(TBinaryFile&)> Mode = [](TBinaryFile& File) {
        // The old block goes first, so that the new one holds these nine values and nothing else;
        // the calculation mode is the last of them.
        File.Delete("CALTYPE", btInteger);
        Write<TIntegerBlock>("CALTYPE", std::vector{0, 1, 0, 0, 0, 0, 0, 0, int(cmAdvanced)})(File);
    };
    for (const auto& [Extension, Step, Change] : {std::tuple(".005", 5, Header), {".007", 7, Mode}}) {
        SCOPED_TRACE(Extension);
        Sample.Change(Extension, Change);
        // The second pass begins at step 2 again, where the mesh isn't updated, so what it finds
        // can't come from the first.
        Show(Step);
        const auto U = Project.ResultData().Values(rbTotalDisplacements);
        const int Node = Model.Mesh.FileNodeCount() - 1;
        // Without a node that really moves, the comparison below would also pass for coordinates
        // that were merely copied.
        EXPECT_GT(TSvkPoint(U[3 * Node], U[3 * Node + 1], 0).GetLength(), 1e-6);
        EXPECT_EQ(Model.Mesh.UpdatedCoords()[Node],
                  Model.Mesh.Coords()[Node] + TSvkPoint(U[3 * Node], U[3 * Node + 1], 0));
        Show(2);
        EXPECT_FALSE(Model.Mesh.HasUpdatedCoords());
    }
}

// Displacements begin at zero in the last phase, after the ground had settled.
TEST(UpdatedMesh, StaysWhereItWasWhenDisplacementsAreSetToZero)
{
    const TSampleCopy Sample(skSoftGround);
    const TSampleModel Drawn(skSoftGround);
    TProjectManager Project(Sample.File, catCalculationResults);
    // Starts one step before the last, so that the step under test is loaded after its file has
    // been changed.
    ASSERT_TRUE(Project.InitializeProject(Drawn.LastStep() - 1)) << Project.Problems().toStdString();
    // Only the block of the calculation's settings says that the mesh is updated.
    Sample.Change(".003", [](TBinaryFile& File) { File.SetHeader("SORVIK 9.10 PLAS"); });
    // SumDisplacement serves as the expected shift because the step's own displacements begin at
    // zero again. Adding just those to the coordinates would lose the earlier settlement.
    const TClosedForm Exact(Drawn, Drawn.LastStep());
    // The extension .003 above is written out, so the test holds only while the sample's last step
    // is 3.
    ASSERT_EQ(Drawn.LastStep(), 3);
    const TMesh& Mesh = Project.DataModel().Mesh;
    // Looks at every node of the mesh and is called twice, after each way of loading. An ASSERT in
    // a lambda leaves the lambda and not the test, so a failure in the first call doesn't stop the
    // second.
    const auto ExpectInPlace = [&] {
        for (int Node = 0; Node < Mesh.NodeCount(); ++Node)
            ASSERT_LT(TSvkPoint::Distance(Mesh.UpdatedCoords()[Node],
                                          Mesh.Coords()[Node] + Exact.SumDisplacement(Mesh.Coords()[Node])),
                      1e-12)
                << Node;
    };
    Project.ReloadPhaseData();
    ASSERT_EQ(Project.SetStep(Drawn.LastStep()), ceNone) << Project.Problems().toStdString();
    ExpectInPlace();
    // Loading the displacements again without a change of step must put the nodes in the same
    // place: the earlier settlement may be neither lost nor added twice.
    Project.ResultData().UnloadResultGroups({rgTotalDisplacements});
    ASSERT_TRUE(Project.PrepareResultData({ctUtot}));
    ExpectInPlace();
}

TEST(UpdatedMesh, MovesTheMiddleNodesOfWedges)
{
    TBox Box;
    Box.Min = {0, 0, 0};
    Box.Max = {4, 3, 2};
    TMesh Mesh = GenerateWedges(Box, 2, 2, 2);
    // A linear movement, so the middle of two moved nodes is the moved middle. For example (0, 0,
    // 0) goes to (0, 0, 1) and (4, 0, 0) to (4, -0.4, 2.2); halfway is (2, -0.2, 1.6), which is
    // also where (2, 0, 0) goes.
    const auto Moved = [](const TSvkPoint& P) {
        return P + TSvkPoint{0.1 * P.Y, 0.2 * P.Z - 0.1 * P.X, 0.3 * P.X + 1};
    };
    std::vector<TSvkPoint> Coords;
    // Gives coordinates for the nodes of the file alone; the mesh has to work out the others
    // itself.
    for (int Node = 0; Node < Mesh.FileNodeCount(); ++Node)
        Coords.push_back(Moved(Mesh.Coords()[Node]));
    Mesh.SetUpdatedCoords(std::move(Coords));
    // Makes sure that there are such other nodes, as the loop below would otherwise check nothing
    // but what was passed in.
    ASSERT_GT(Mesh.NodeCount(), Mesh.FileNodeCount());
    for (int Node = 0; Node < Mesh.NodeCount(); ++Node)
        EXPECT_EQ(Mesh.UpdatedCoords()[Node], Moved(Mesh.Coords()[Node])) << Node;
}

// Velocities and accelerations of all nodes one after the other; extremes in pairs.
TEST_F(StepBlocks, HoldVelocitiesAndExtremes)
{
    const int NodeCount = Model.Mesh.FileNodeCount();
    // In 2D there are two velocities and two accelerations per node, and five extremes.
    std::vector<double> Motion(4 * NodeCount, 1), Extremes(5 * NodeCount);
    // The accelerations begin behind the 2 * NodeCount velocities, so this is the x acceleration
    // of node 0, told apart from the ones around it.
    Motion[2 * NodeCount] = 5;
    std::iota(Extremes.begin(), Extremes.end(), 1);
    EXPECT_FALSE(Project.ResultData().IsContourTypePresent(ctVx));
    Sample.Change(".005", Write<TDoubleBlock>("VELACC1", Motion));
    Sample.Change(".005", Write<TDoubleBlock>("UEXTRCA", Extremes));
    Show(5);
    EXPECT_TRUE(Project.ResultData().IsContourTypePresent(ctVx));
    EXPECT_TRUE(Project.ResultData().IsContourTypePresent(ctUxMin));
    // The fifth extreme is the maximum of the length. The file has no minimum of it, so that
    // quantity must not be offered.
    EXPECT_FALSE(Project.ResultData().IsContourTypePresent(ctUtotMin));
    EXPECT_TRUE(Model.GenInfo.HasDynamicResults);
    ASSERT_TRUE(Project.PrepareResultData({ctVx, ctAx, ctUxMin}));
    EXPECT_EQ(Project.ResultData().Values(rbVelocities)[0], 1);
    EXPECT_EQ(Project.ResultData().Values(rbAccelerations)[0], 5);
    // Minimum of x, y, z, maximum of x, y, z and of the length
    EXPECT_THAT(Project.ResultData().Values(rbDisplacementTotalExtremes).first(7),
                testing::ElementsAre(1, 3, 0, 2, 4, 0, 5));
}

// 3D steps may have blocks of their own for both; an empty one leaves it to the common block.
TEST(StepBlocks3D, TakeMotionFromTheBlockThatHasIt)
{
    const TSampleCopy Sample(skBlock);
    TProjectManager Project(Sample.File, catCalculationResults);
    ASSERT_TRUE(Project.InitializeProject(2)) << Project.Problems().toStdString();
    const int Size = 3 * Project.DataModel().Mesh.FileNodeCount();
    // The common block has all velocities first and the accelerations from Size on, hence the 5
    // there.
    std::vector<double> Motion(2 * Size, 1);
    Motion[Size] = 5;
    Sample.Change(".005", Write<TDoubleBlock>("VELACC1", Motion));
    // Its 2 must win over the 1 of the common block. The accelerations get an empty block, so
    // their 5 must still come from the common one.
    Sample.Change(".005", Write<TDoubleBlock>("VELOCIN", std::vector<double>(Size, 2)));
    Sample.Change(".005", Write<TDoubleBlock>("ACCELEN", std::vector<double>()));
    Project.ReloadPhaseData();
    ASSERT_EQ(Project.SetStep(5), ceNone) << Project.Problems().toStdString();
    ASSERT_TRUE(Project.PrepareResultData({ctVx, ctAx}));
    EXPECT_EQ(Project.ResultData().Values(rbVelocities)[0], 2);
    EXPECT_EQ(Project.ResultData().Values(rbAccelerations)[0], 5);
}

// Elements have as many state parameters as their material; those without soil have none in the file.
TEST_F(StepBlocks, HoldStateParametersByMaterial)
{
    const int ClusterCount = int(Model.Clusters.size());
    // There are three numbers per cluster, of which the second is the number of state parameters.
    // It stays zero for clusters with another material than the last one.
    std::vector<std::int32_t> Info(3 * ClusterCount);
    const int Material = Model.Clusters[ClusterCount - 1].SoilMatNo();
    std::size_t ValueCount = 0;
    for (int Cluster = 0; Cluster < ClusterCount; ++Cluster)
        if (Model.Clusters[Cluster].SoilMatNo() == Material) {
            Info[3 * Cluster + 1] = 2;
            // Counts values just for the clusters that have parameters, because the file leaves no
            // gaps for the others. A reader that gave every element a place would run out of
            // values.
            ValueCount +=
                2 * Model.Mesh.ElementsOfCluster(Cluster).size() * Model.Mesh.ElementType().NrStressPoints;
        }
    std::vector<double> Values(ValueCount);
    std::iota(Values.begin(), Values.end(), 1);
    Sample.Change(".005", Write<TIntegerBlock>("CLUSINF", Info));
    Sample.Change(".005", Write<TDoubleBlock>("STVARAL", Values));
    Show(5);
    ASSERT_TRUE(Project.PrepareResultData({ctStateParameter})) << Project.Problems().toStdString();
    ASSERT_EQ(Project.ResultData().ValuesPerEntity(rbStateParameters), 2);
    const auto Parameters = Project.ResultData().Values(rbStateParameters);
    const int Last = Model.Mesh.ElementsOfCluster(ClusterCount - 1).back();
    // The results do have a place for every stress point, so the index here counts all elements,
    // unlike the one in the file.
    const std::size_t Point = std::size_t(Last) * Model.Mesh.ElementType().NrStressPoints;
    // Values run from 1 to ValueCount and the last element has the final 2 * NrStressPoints of
    // them. With 12 points and 240 values, it would begin at 240 - 24 + 1 = 217.
    EXPECT_EQ(Parameters[2 * Point], ValueCount - 2 * Model.Mesh.ElementType().NrStressPoints + 1);
    EXPECT_EQ(Parameters.back(), double(ValueCount));
}

// Older files have all switches in one block: soil first, then one kind of structures after another.
TEST_F(StepBlocks, KnowTheSwitchesOfOlderFiles)
{
    // Removes the separate blocks of newer files before it writes the common one, so that the
    // switches can come from nowhere else.
    const auto MakeOlder = [&](const char* Extension, const std::vector<std::int32_t>& Switches) {
        Sample.Change(Extension, [&](TBinaryFile& File) {
            for (const char* Name : {"SMATSET", "PLATSET", "GEOTSET", "NNANSET", "FEANSET"})
                File.Delete(Name, btInteger);
            Write<TIntegerBlock>("ELEMSWT", Switches)(File);
        });
    };
    const auto IsEnabled = [](const TDataModel& Model, TStructureType Type) {
        std::vector<bool> Result;
        for (const TStructure& Structure : Model.Structures.Items(Type))
            Result.push_back(Structure.Enabled);
        return Result;
    };
    const std::size_t InterfaceCount = Model.Structures.Count(fsInterface),
                      GeogridCount = Model.Structures.Count(fsGeoGrid2D);
    // The lists of switches below have two entries for plates, and with another number of chains
    // everything behind them would shift.
    ASSERT_EQ(Model.Structures.GetNrChains(fsPlate2D), 2);

    // Steps: a switch per soil element, interface and geogrid element, and per chain of the others.
    std::vector<std::int32_t> Switches, Materials;
    for (int Cluster = 0; Cluster < std::ssize(Model.Clusters); ++Cluster) {
        const std::size_t Count = Model.Mesh.ElementsOfCluster(Cluster).size();
        // Cluster 1 is switched off as a whole. The materials go 1, 2, 3, 1 and so on by cluster,
        // so that a shift between clusters shows.
        Switches.insert(Switches.end(), Count, Cluster != 1);
        Materials.insert(Materials.end(), Count, Cluster % 3 + 1);
    }
    Switches.insert(Switches.end(), InterfaceCount, 1);
    Switches.insert(Switches.end(), {0, 1, 1, 0}); // plates, strut, anchor
    Switches.insert(Switches.end(), GeogridCount, 1);
    // Switches off the last geogrid element alone. As it is also the end of the block, a wrong
    // count of any kind before it would show here.
    Switches.back() = 0;
    MakeOlder(".005", Switches);
    Project.ReloadPhaseData();
    // The switches don't tell the materials of the soil, so a step without that block must fail
    // and name what it missed. The same step loads once the block is there.
    EXPECT_EQ(Project.SetStep(5), ceDataModelError);
    EXPECT_THAT(Project.Problems().toStdString(), testing::HasSubstr("Unable to find XXX.SOILSETI"));
    Sample.Change(".005", Write<TIntegerBlock>("SOILSET", Materials));
    Show(5);
    for (int Cluster = 0; Cluster < std::ssize(Model.Clusters); ++Cluster) {
        EXPECT_EQ(Model.Mesh.IsActive(Model.Mesh.ElementsOfCluster(Cluster).back()), Cluster != 1);
        EXPECT_EQ(Model.Clusters[Cluster].SoilMatNo(), Cluster % 3 + 1);
    }
    EXPECT_THAT(IsEnabled(Model, fsInterface), testing::Each(true));
    EXPECT_FALSE(IsEnabled(Model, fsPlate2D).front());
    EXPECT_TRUE(IsEnabled(Model, fsPlate2D).back());
    EXPECT_THAT(IsEnabled(Model, fsFixedAnchor), testing::Each(true));
    EXPECT_THAT(IsEnabled(Model, fsNodeToNodeAnchor), testing::Each(false));
    EXPECT_FALSE(IsEnabled(Model, fsGeoGrid2D).back());

    // Phases: a material set per cluster, interface and chain, negative for what isn't there.
    Switches = {1, -3, 2, 2, 2, 3};
    Switches.insert(Switches.end(), InterfaceCount, -2);
    // The order differs from that of steps: the geogrid comes before strut and anchor, and has one
    // entry for its chain. The size is the material set and the sign the switch, so -2 means set
    // 2, switched off.
    Switches.insert(Switches.end(), {1, -2, 1, -1, 1}); // plates, geogrid, strut, anchor
    MakeOlder(".L02", Switches);
    // A preview takes its model from the phase file, here .L02, and not from a step file.
    TProjectManager Preview(Sample.File, catPreview);
    ASSERT_TRUE(Preview.InitializeProject(2)) << Preview.Problems().toStdString();
    const TDataModel& Phase = Preview.DataModel();
    EXPECT_EQ(Phase.Clusters[1].SoilMatNo(), 3);
    EXPECT_FALSE(Phase.Mesh.IsActive(Phase.Mesh.ElementsOfCluster(1)[0]));
    EXPECT_TRUE(Phase.Mesh.IsActive(Phase.Mesh.ElementsOfCluster(2)[0]));
    EXPECT_THAT(IsEnabled(Phase, fsInterface), testing::Each(false));
    // The material set must be kept for a plate that is switched off, without its sign.
    EXPECT_EQ(Phase.Structures.Items(fsPlate2D).back().MaterialID, 2);
    EXPECT_FALSE(IsEnabled(Phase, fsPlate2D).back());
    EXPECT_THAT(IsEnabled(Phase, fsGeoGrid2D), testing::Each(true));
    EXPECT_THAT(IsEnabled(Phase, fsFixedAnchor), testing::Each(false));
    EXPECT_THAT(IsEnabled(Phase, fsNodeToNodeAnchor), testing::Each(true));
}

TEST_F(StepBlocks, HoldTheNotesOfTheKernelColumnByColumn)
{
    // Two iterations of 15 values each. Column by column, value c of iteration i is at 2 * c + i:
    // value 1 of the first is at 2, and value 14 of the second at 2 * 14 + 1 = 29.
    std::vector<double> Iterations(30);
    std::iota(Iterations.begin(), Iterations.end(), 0);
    Sample.Change(".005", [&](TBinaryFile& File) {
        Write<TDoubleBlock>("ITERINF", Iterations)(File);
        File.SetHeader("SORVIK 9.10 PLAS CONS");
    });
    Show(5);
    EXPECT_EQ(Model.CalcInfo.CalculationType, calConsolidation);
    ASSERT_EQ(Model.CalcInfo.IterInfo.size(), 2u);
    EXPECT_EQ(Model.CalcInfo.IterInfo[0].Data[1], 2);
    EXPECT_EQ(Model.CalcInfo.IterInfo[1].Data[14], 29);
    // The first value of the last iteration, which is at index 1.
    EXPECT_EQ(Model.CalcInfo.GlobalError, 1);
}

// The notes of all steps are for lists: the step on display stays as it is.
TEST_F(StepBlocks, DescribeAllStepsWithoutChangingTheOneOnDisplay)
{
    // Collects what a change of step would alter, materials and switches alike, in one list of
    // numbers that can be compared as a whole.
    const auto Materials = [&] {
        std::vector<int> Result;
        for (const TCluster& Cluster : Model.Clusters)
            Result.push_back(Cluster.SoilMatNo());
        for (const TStructureType Type : {fsPlate2D, fsNodeToNodeAnchor})
            for (const TStructure& Structure : Model.Structures.Items(Type))
                Result.push_back(Structure.Enabled);
        return Result;
    };
    const auto Before = Materials();
    const TSampleModel Drawn(skFooting);
    // Must come after Before is taken, because this call reads the other steps too.
    const TPhaseResults& Results = Project.PhaseResults();
    EXPECT_EQ(Project.Problems(), "");
    EXPECT_EQ(Materials(), Before);
    ASSERT_EQ(Results.Phases.size(), Drawn.Phases.size());
    for (std::size_t Phase = 0; Phase < Drawn.Phases.size(); ++Phase) {
        EXPECT_EQ(Results.Phases[Phase].Steps.size(), std::size_t(Drawn.Phases[Phase].StepCount));
        // A phase lists anchors exactly if the sample was drawn with one in that phase.
        EXPECT_EQ(!Results.Phases[Phase].EnabledStructures[fsNodeToNodeAnchor].empty(),
                  Drawn.Phases[Phase].Parts.Has(spAnchor))
            << Phase;
    }
    EXPECT_NE(Results.Steps.back().CalcInfo.CalculationType, calUndefined);
}

TEST(SoilStresses, ReadAMissingComponentAsZeroUnlessItIsTheFirst)
{
    const TSampleCopy Sample(skBlock);
    TProjectManager Project(Sample.File, catCalculationResults);
    ASSERT_TRUE(Project.InitializeProject(2));
    // The two steps lose different components: step 5 can still be read, with zeros for yz, while
    // step 7 must fail.
    Sample.Change(".005", [](TBinaryFile& File) { File.Delete("SIG_YZ0", btDouble); });
    Sample.Change(".007", [](TBinaryFile& File) { File.Delete("SIG_XX0", btDouble); });
    Project.ReloadPhaseData();
    ASSERT_EQ(Project.SetStep(5), ceNone);
    ASSERT_TRUE(Project.PrepareResultData({ctSigxxE})) << Project.Problems().toStdString();
    const TSampleModel Drawn(skBlock);
    const TClosedForm Exact(Drawn, 5);
    const auto Stresses = Project.ResultData().Values(rbStress);
    for (int Point = 0; Point < Project.DataModel().Mesh.StressPointCount(); ++Point) {
        const TStressRec S = Exact.EffectiveStress(Project.DataModel().Mesh.StressPoint(Point).Coord());
        // The order of the components in the results is xx, yy, zz, xy, yz, zx, so the deleted one
        // is the fifth.
        const std::array Expected{S.Sxx, S.Syy, S.Szz, S.Sxy, 0., S.Szx};
        for (int Component = 0; Component < 6; ++Component)
            ASSERT_NEAR(Stresses[6 * Point + Component], Expected[Component], 1e-9) << Point;
    }
    ASSERT_EQ(Project.SetStep(7), ceNone);
    // SetStep succeeds for this step, since stresses are loaded when they are asked for; the
    // problem appears here.
    EXPECT_FALSE(Project.PrepareResultData({ctSigxxE}));
    EXPECT_THAT(Project.Problems().toStdString(), testing::HasSubstr("XXX.SIG_XX0R"));
}

TEST(Displacements, AreUnknownWhereAStepHasOthersOnlyAndZeroWhereItHasNone)
{
    // One missing block beside others makes that quantity unknown, as zeros would look like a
    // result. If all three are missing, the step has no displacements at all and they count as
    // zero.
    const struct
    {
        std::vector<const char*> Lacks;
        std::array<bool, 3> IsKnown; // total, phase, incremental
    } Cases[] = {{{"UTOT___"}, {false, true, true}},
                 {{"DUTOTPH"}, {true, false, true}},
                 {{"DUTOT__"}, {true, true, false}},
                 {{"UTOT___", "DUTOTPH", "DUTOT__"}, {true, true, true}}};
    for (const TSampleKind Kind : {skSlope, skBlock})
        for (const auto& Case : Cases) {
            const TSampleCopy Sample(Kind);
            const int Step = TSampleModel(Kind).LastStep();
            Sample.Change(QString::asprintf(".%03d", Step), [&](TBinaryFile& File) {
                for (const char* Name : Case.Lacks)
                    File.Delete(Name, btDouble);
            });
            TProjectManager Project(Sample.File, catCalculationResults);
            ASSERT_TRUE(Project.InitializeProject(Step));
            constexpr std::array Quantities{ctUtot, ctPUtot, ctdUtot};
            // Succeeds even where a quantity is unknown. Its values are then NaN, and
            // IsContourTypePresent says that it isn't there.
            ASSERT_TRUE(Project.PrepareResultData(Quantities));
            for (std::size_t Index = 0; Index < Quantities.size(); ++Index) {
                const double Value =
                    TResultQuery(Project.ResultData(), Quantities[Index], {.IsSmoothed = true})
                        .Value(TResultEntity::SoilNode(0, 0));
                EXPECT_EQ(!std::isnan(Value), Case.IsKnown[Index]) << Case.Lacks[0] << Index;
                EXPECT_EQ(Project.ResultData().IsContourTypePresent(Quantities[Index]), Case.IsKnown[Index]);
                if (Case.Lacks.size() == 3) {
                    EXPECT_EQ(Value, 0);
                }
            }
        }
}

// As the kernel writes an initial phase without movement.
TEST(Displacements, OfThePhaseAreZeroWhereNothingHasMovedYet)
{
    for (const bool HasMoved : {false, true}) {
        const TSampleCopy Sample(skSlope);
        const int Step = TSampleModel(skSlope).LastStep();
        Sample.Change(QString::asprintf(".%03d", Step), [&](TBinaryFile& File) {
            File.Delete("DUTOTPH", btDouble);
            for (const char* Name : {"UTOT___", "DUTOT__"}) {
                // The size is taken before the block is deleted, because its replacement must have
                // as many values.
                std::vector<double> Values(File.Find<TDoubleBlock>(Name)->Count());
                // A single value at the very end decides, so a reader has to look through the
                // whole block before it takes the ground as unmoved.
                Values.back() = HasMoved ? 1 : 0;
                File.Delete(Name, btDouble);
                File.Add<TDoubleBlock>(Name).Append(Values);
            }
        });
        TProjectManager Project(Sample.File, catCalculationResults);
        ASSERT_TRUE(Project.InitializeProject(Step) && Project.PrepareResultData({ctPUtot, ctPEpsxx}));
        // Strains and relative displacements of the phase follow from its displacements and must
        // come and go with them.
        for (const TContourType Quantity : {ctPUtot, ctPEpsxx, ctPhaseVolumetricStrain, ctIRelPUtot})
            EXPECT_EQ(Project.ResultData().IsContourTypePresent(Quantity), !HasMoved);
        // Total strains need the total displacements alone, which are there in both cases.
        EXPECT_TRUE(Project.ResultData().IsContourTypePresent(ctEpsxx));
        for (const TContourType Quantity : {ctPUtot, ctPEpsxx})
            if (const double Value = TResultQuery(Project.ResultData(), Quantity, {.IsSmoothed = true})
                                         .Value(TResultEntity::SoilNode(0, 0));
                HasMoved)
                EXPECT_TRUE(std::isnan(Value));
            else
                EXPECT_EQ(Value, 0);
    }
}

TEST(Displacements, AreZeroWhereTheirBlockIsEmpty)
{
    // An empty block is a statement that nothing moved, unlike a missing one, which leaves the
    // quantity unknown if there are others. In the second case the block is deleted and then added
    // again without values.
    const struct
    {
        std::vector<const char*> Lacks;
        const char* Empty;
        std::vector<TContourType> Zeros;
    } Cases[] = {{{"UTOT___", "DUTOT__"}, "DISPE0T", {ctUtot, ctdUtot}}, // older files have one for both
                 {{"DUTOTPH"}, "DUTOTPH", {ctPUtot}}};
    for (const auto& Case : Cases) {
        const TSampleCopy Sample(skSlope);
        const int Step = TSampleModel(skSlope).LastStep();
        Sample.Change(QString::asprintf(".%03d", Step), [&](TBinaryFile& File) {
            for (const char* Name : Case.Lacks)
                File.Delete(Name, btDouble);
            File.Add<TDoubleBlock>(Case.Empty);
        });
        TProjectManager Project(Sample.File, catCalculationResults);
        ASSERT_TRUE(Project.InitializeProject(Step) && Project.PrepareResultData(Case.Zeros));
        for (const TContourType Quantity : Case.Zeros) {
            EXPECT_TRUE(Project.ResultData().IsContourTypePresent(Quantity)) << Case.Empty;
            EXPECT_EQ(TResultQuery(Project.ResultData(), Quantity, {.IsSmoothed = true})
                          .Value(TResultEntity::SoilNode(0, 0)),
                      0)
                << Case.Empty;
        }
    }
}

// Older files of wedges have stresses at the nodes of every element.
TEST(NodeStresses, AreTakenToTheStressPoints)
{
    const TSampleCopy Sample(skWedges);
    TProjectManager Project(Sample.File, catCalculationResults);
    ASSERT_TRUE(Project.InitializeProject(2));
    const TMesh& Mesh = Project.DataModel().Mesh;
    // Linear in the position, so that taking it from the nodes to the stress points must give it
    // back up to rounding. Each component has its own factors, which shows a mix-up: at (2, 0, 0)
    // they are 2, 3, 4, 5, 6 and 7.
    const auto StressAt = [](const TSvkPoint& P, int Component) {
        return (Component + 1) * (P.X - 2 * P.Y) + 3 * P.Z - Component;
    };
    std::vector<double> Normal, Shear;
    // Nodes that elements share are written once for each element, with three normal and three
    // shear stresses in blocks of their own.
    for (int Element = 0; Element < Mesh.ElementCount(); ++Element)
        for (const int Node : Mesh.ElementNodes(Element))
            for (int Component = 0; Component < 3; ++Component) {
                Normal.push_back(StressAt(Mesh.Coords()[Node], Component));
                Shear.push_back(StressAt(Mesh.Coords()[Node], Component + 3));
            }
    Sample.Change(".005", [&](TBinaryFile& File) {
        // Without the first component at the stress points, the reader turns to the stresses at
        // the nodes.
        File.Delete("SIG_XX0", btDouble);
        Write<TDoubleBlock>("FSNSTRS", Normal)(File);
        Write<TDoubleBlock>("FSSSTRS", Shear)(File);
    });
    Project.ReloadPhaseData();
    ASSERT_EQ(Project.SetStep(5), ceNone);
    ASSERT_TRUE(Project.PrepareResultData({ctSigxxE})) << Project.Problems().toStdString();
    const auto Stresses = Project.ResultData().Values(rbStress);
    for (int Point = 0; Point < Mesh.StressPointCount(); ++Point)
        for (int Component = 0; Component < 6; ++Component)
            ASSERT_NEAR(Stresses[6 * Point + Component], StressAt(Mesh.StressPoint(Point).Coord(), Component),
                        1e-9);
}

// Projects of the groundwater-flow program have a step and a water file of their own.
TEST(GroundwaterFlow, HasFilesOfItsOwn)
{
    const TSampleCopy Sample(skFooting);
    TProjectDir ProjectDir(Sample.File);
    ProjectDir.ForceSorvFlow();
    TDataModel Model;
    // TDataLoader is used directly here, so the test sets what it needs to know about the project
    // itself.
    Model.CallType = catCalculationResults;
    Model.GenInfo.ProjectType = ptSorvik2DFlow;
    TResultData Results(Model);
    const TBinaryFile Input(ProjectDir.INP());
    const int ElementCount = Input.GetIntValue("COUNTER", 0),
              InterfaceCount = Input.GetIntValue("COUNTER", 2);
    // Two components for each of 12 stress points per element.
    std::vector<double> Flow(2 * ElementCount * 12), Times(20);
    std::iota(Flow.begin(), Flow.end(), 0);
    Times[18] = 7.5;

    TBinaryFile Step;
    Write<TDoubleBlock>("DARCYFL", Flow)(Step);
    Write<TDoubleBlock>("PHREATF", std::vector{0., -3., 48., -5.})(Step);
    Write<TIntegerBlock>("ITERCAL", std::vector{12})(Step);
    // A block is known by its name and type together, so this one stands beside the integer block
    // of the same name. The expected end time is the 2, and MTime is 2 - 0.5 = 1.5.
    Write<TDoubleBlock>("ITERCAL", std::vector{0.5, 2., 0.01})(Step);
    Write<TIntegerBlock>("WCONFIL", std::vector{2})(Step); // the water file of another phase
    Step.SaveAsBinary(Sample.DataFile(".N01"));
    TBinaryFile AllSteps;
    Write<TDoubleBlock>("STEPSD_", Times)(AllSteps);
    AllSteps.SaveAsBinary(Sample.DataFile(".KG"));
    // One switch per soil element and interface, then one for each of the two chains of plates.
    std::vector<std::int32_t> Switches(ElementCount + InterfaceCount + 2, 1);
    Switches[1] = 0;
    Switches.back() = 0; // the second chain of plates
    Sample.Change(".W02", [&](TBinaryFile& File) {
        Write<TIntegerBlock>("ELEMSWT", Switches)(File);
        Write<TIntegerBlock>("SOILSET", std::vector(ElementCount, 3))(File);
        Write<TIntegerBlock>("INTFSET", std::vector(InterfaceCount, 2))(File);
    });

    TDataLoader Loader(ProjectDir, Model, Results);
    // Reads the step from .N01 and, through the number 2 in it, the switches and materials from
    // .W02.
    ASSERT_TRUE(Loader.Load(1, 1)) << Loader.LoadProblems().toStdString();
    EXPECT_EQ(Model.CalcInfo.NrIterations, 12);
    EXPECT_EQ(Model.CalcInfo.EndTime, 2);
    EXPECT_EQ(std::pair(Model.CalcInfo.MTime, Model.CalcInfo.SMTime), std::pair(1.5, 2.));
    EXPECT_EQ(Model.CalcInfo.TotalWaterTime, 7.5);
    EXPECT_EQ(Model.InputPhreaticLine.size(), 2u);
    EXPECT_EQ(Model.Clusters[0].SoilMatNo(), 3);
    EXPECT_TRUE(Model.Mesh.IsActive(0));
    EXPECT_FALSE(Model.Mesh.IsActive(1));
    EXPECT_EQ(Model.Structures.Items(fsInterface)[0].MaterialID, 2);
    EXPECT_TRUE(Model.Structures.Items(fsPlate2D).front().Enabled);
    EXPECT_FALSE(Model.Structures.Items(fsPlate2D).back().Enabled);
    // Stresses are asked for as well, though the step file has no block for them, and that must
    // not make loading fail.
    ASSERT_TRUE(Loader.LoadResultGroups({rgGroundwaterFlow, rgStresses}))
        << Loader.LoadProblems().toStdString();
    // The x component of stress point 1: index 2 in the file with two values per point, index 3 in
    // the results with three.
    EXPECT_EQ(Results.Values(rbFlowVector)[3], 2);
}

// A name per line, with its unit behind a tab.
TEST(StateParameterFile, NamesStateParameters)
{
    const TSampleCopy Sample(skFooting);
    QFile File(Sample.DataFile(".UDSMOUTPUT")); // names are case-insensitive
    ASSERT_TRUE(File.open(QIODevice::WriteOnly));
    File.write("Porenzahl \xfc\r\nRate\t1/day\tmore\r\n\r\n"); // as Windows wrote it
    File.close();
    TProjectManager Project(Sample.File, catPreview);
    ASSERT_TRUE(Project.InitializeProject(2));
    const auto& Descriptions = Project.DataModel().StateParameters.Descriptions;
    // The empty third line counts as a parameter without a name, so that the numbers of later ones
    // would not shift. The line end behind it starts no fourth.
    ASSERT_EQ(Descriptions.size(), 3u);
    EXPECT_EQ(Descriptions[0].Name, u"Porenzahl \u00fc"_qs);
    // Just the first tab separates; a later one stays part of the unit.
    EXPECT_EQ(Descriptions[1].Units, "1/day\tmore");
    EXPECT_EQ(Descriptions[2].Name, "");
}

// Results are shown with the materials that the calculation kept, and while it runs with copies of all files.
TEST(StateParameterFile, IsFoundFromCopiesOfTheMaterials)
{
    const TSampleCopy Sample(skTunnel);
    const QString Materials = Sample.DataFile(".MAT");
    // The number isn't padded, so the extension has its two digits only for phases below 10.
    for (int Phase = 0; Phase < 9; ++Phase)
        ASSERT_TRUE(QFile::copy(Materials, Sample.DataFile(QString(".CALC.M0%1").arg(Phase))));
    TBinaryFile Running;
    Write<TIntegerBlock>("GENERAL", std::vector{1})(Running); // the phase
    Running.SaveAsBinary(Sample.DataFile(".001.CXX"));
    QFile Log(Sample.DataFile(".LOG"));
    ASSERT_TRUE(Log.open(QIODevice::WriteOnly));
    Log.write("[General]\r\nStepsCount=1\r\n");
    Log.close();
    for (const TCallType CallType : {catCalculationResults, catPreviewIntermediateResults}) {
        TProjectManager Project(Sample.File, CallType);
        ASSERT_TRUE(Project.InitializeProject(1)) << Project.Problems().toStdString();
        const auto& Descriptions = Project.DataModel().StateParameters.Descriptions;
        ASSERT_EQ(Descriptions.size(), 2u) << int(CallType);
        // The parameter's name is preceded by that of its material in brackets.
        EXPECT_EQ(Descriptions[0].Name, "[Compacting sand] Void ratio") << int(CallType);
    }
}

// Each phase has connections of its own, or none.
TEST(Connections, GoWithTheirPhase)
{
    const TSampleCopy Sample(skBlock);
    // Changed before the project opens, so no ReloadPhaseData is needed.
    Sample.Change(".L02", [](TBinaryFile& File) {
        Write<TIntegerBlock>("CONNECC", std::vector{1, 1, 2})(File);
        Write<TIntegerBlock>("CONNEC3", std::vector(6, 0))(File);
        Write<TDoubleBlock>("CONNEC3", std::vector(18, 0.))(File);
    });
    TProjectManager Project(Sample.File, catCalculationResults);
    ASSERT_TRUE(Project.InitializeProject(3)) << Project.Problems().toStdString();
    EXPECT_TRUE(Project.DataModel().Structures.Exists(fsHingePoint));
    // Step 8 belongs to a phase without these blocks, so the hinge points of step 3 must be taken
    // out of the model again.
    ASSERT_EQ(Project.SetStep(8), ceNone);
    EXPECT_FALSE(Project.DataModel().Structures.Exists(fsHingePoint));
}
