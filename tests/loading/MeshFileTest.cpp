/*
 * Writes small input and mesh files of named blocks into a temporary folder, reads them with the
 * loaders and checks the model that comes out. A 2D and a 3D fixture each hold a valid set of
 * blocks; a test changes or adds a few and then calls Read, which writes the files anew before
 * loading them. The model lives as long as the test, so a second Read loads into one that is
 * already filled.
 */
#include "loading/KernelFile.h"
#include "loading/projects/ProjectFiles.h"
#include "model/DataModel.h"
#include "model/mesh/StressPoint.h"
#include "storage/blocks/BlockWriter.h"
#include "storage/project/ProjectDir.h"

#include <QDir>
#include <QTemporaryDir>

#include <gmock/gmock.h>

#include <map>

using testing::ElementsAre;

namespace {

// Integers and reals have a map each because one name may stand for a block of both kinds, as
// GENERAL and SOILELM do.
struct TBlocks
{
    std::map<QString, std::vector<std::int32_t>> Integers;
    std::map<QString, std::vector<double>> Doubles;

    void Write(const QString& FileName, const QByteArray& Header = "SORVIK 9.10 PLAS") const
    {
        TBlockWriter Writer(FileName, Header);
        for (const auto& [Name, Values] : Integers)
            Writer.Write(Name, std::span<const std::int32_t>(Values));
        for (const auto& [Name, Values] : Doubles)
            Writer.Write(Name, std::span<const double>(Values));
        Writer.Commit();
    }
};

// A square of 2 x 2 with its middle nodes: corners 1 to 4 around it, then 5 to 8 on the sides and 9 in the
// centre. Its two triangles have a collapsed one between them.
class MeshFile2D : public testing::Test
{
protected:
    QTemporaryDir Folder;
    TDataModel Model;
    TBlocks Input{{{"COUNTER", {3, 9, 0, 0, 0, 0, 0}}, {"GENERAL", {6, 3, 0, 3}}}, {{"GENERAL", {-90, 10}}}};
    // SOILELM lists corners and then middle nodes: 1, 2, 3 with 5, 6, 9, then the collapsed
    // element, which is node 1 six times, then 1, 3, 4 with 9, 7, 8. Its reals 4, 0, 4 are twice
    // the areas. GPOINTS has two coordinates for three points of two elements, so nothing for the
    // collapsed one.
    TBlocks Mesh{{{"CLUSTER", {3, 2, 4, 1, -1, 1, 2, 3, 1, 3, 4, 1}},
                  {"CONTOUR", {1, 2, 3, 4}},
                  {"SOILELM", {0, 1, 2, 3, 5, 6, 9, 1, 1, 1, 1, 1, 1, 1, 3, 4, 9, 7, 8}},
                  {"INTCHAI", {}},
                  {"INTFACE", {}},
                  {"MINBEAM", {}},
                  {"TEXTILE", {}},
                  {"NODANCH", {}},
                  {"FIXANCH", {}},
                  {"TRALOAD", {-1, -1, -1}},
                  {"NFORCES", {0, 0}}},
                 {{"NODECOO", {0, 0, 2, 0, 2, 2, 0, 2, 1, 0, 2, 1, 1, 2, 0, 1, 1, 1}},
                  {"SOILELM", {4, 0, 4}},
                  {"GPOINTS", std::vector<double>(2 * 2 * 3)},
                  {"TRALOAD", {}},
                  {"NFORCES", {}}}};

    // The input file is read first: of the two, it alone has the COUNTER and GENERAL blocks.
    void Read(const QByteArray& Header = "SORVIK 9.10 PLAS")
    {
        Model.CallType = catGeneratedMesh;
        Input.Write(Folder.filePath("a.INP"));
        Mesh.Write(Folder.filePath("a.MSH"), Header);
        ReadInputFile2D(Folder.filePath("a.INP"), Model);
        TLoadSteps Steps;
        ReadMeshFile2D(Folder.filePath("a.MSH"), Model, Steps);
    }
};

std::vector<int> NodeNumbers(const TStructure& Structure)
{
    std::vector<int> Result;
    for (int Local = 0; Local < Structure.NodeCount; ++Local)
        Result.push_back(Structure.Nodes[Local] + 1);
    return Result;
}

} // namespace

TEST_F(MeshFile2D, ClosesTheGapsOfCollapsedElements)
{
    Read();
    // Three elements go in and two come out, so the file's third element has index 1 and belongs
    // to the second cluster. The determinants add up to twice the square's area of 4.
    EXPECT_EQ(Model.Mesh.ElementCount(), 2);
    EXPECT_THAT(Model.Mesh.ElementsOfCluster(0), ElementsAre(0));
    EXPECT_THAT(Model.Mesh.ElementsOfCluster(1), ElementsAre(1));
    EXPECT_THAT(Model.Clusters[1].Connectivity, ElementsAre(1, 3, 4, 1));
    EXPECT_NEAR(Model.Mesh.Det(0) + Model.Mesh.Det(1), 2 * 4, 1e-12);
    EXPECT_EQ(Model.GenInfo.AnalysisType, atPlaneStrain);
    EXPECT_EQ(Model.GenInfo.NrSideNodes, 3);
}

TEST_F(MeshFile2D, KeepsTheStressPointsWhereTheFilePutsThem)
{
    const double NaN = std::nan("");
    // The X of all points come before their Y: point 0 takes 1.5 and the seventh number, 0.25, and
    // point 5 takes 1 and 1.75. Point 1 is NaN in both.
    Mesh.Doubles["GPOINTS"] = {1.5, NaN, 1.5, 0.5, 0.5, 1, 0.25, NaN, 1, 1, 1.5, 1.75};
    Read();
    EXPECT_LT((Model.Mesh.StressPoint(0).Coord() - TSvkPoint{1.5, 0.25, 0}).GetLength(), 1e-12);
    EXPECT_LT((Model.Mesh.StressPoint(5).Coord() - TSvkPoint{1, 1.75, 0}).GetLength(), 1e-12);
    EXPECT_TRUE(std::isfinite(Model.Mesh.StressPoint(1).Coord().X))
        << "NaN falls back to the computed position";
}

TEST_F(MeshFile2D, ReadsFixities)
{
    // A -1 ends a list: 4 and 7 go to X, 9 to Y, and the 2 of the third list to X again. In
    // SIGNODE repeated numbers are dropped, while 0 and 99 stay although the mesh has nine nodes.
    Mesh.Integers["FIXATIO"] = {4, 7, -1, 9, -1, 2};
    Mesh.Integers["SIGNODE"] = {5, 3, 8, 0, 3, 99, 8}; // the first one isn't a node
    Read();
    EXPECT_THAT(Model.Fixities.X, ElementsAre(4, 7, 2));
    EXPECT_THAT(Model.Fixities.Y, ElementsAre(9));
    EXPECT_THAT(Model.InputNodes, ElementsAre(3, 8, 0, 99));

    // Prescribed displacements know better. The last node's number is none.
    Mesh.Doubles["DISPLA2"] = {5, 0, 1e15, 6, 0, 0, 7, 1e15, 0, 8, 0.001, 0, 1e300, 0, 0};
    // Triples of node, X and Y replace the fixities above: 0 fixes and 1e15 leaves free, so 5 is
    // fixed in X, 7 in Y and 6 in both. Node 8 moves by 0.001 in X and so isn't listed for its
    // zero in Y either. The number 1e300 fits no node and becomes 0.
    Read();
    EXPECT_THAT(Model.Fixities.X, ElementsAre(5, 6, 0));
    EXPECT_THAT(Model.Fixities.Y, ElementsAre(6, 7, 0));
}

TEST_F(MeshFile2D, PutsLoadsAndStructuresWhereTheFileSays)
{
    Mesh.Integers["MINBEAM"] = {1, 2, 1, 5, 2, 2, 6, 3}; // two chains, two elements
    // Names chain 2, so the second plate becomes part of tunnel 1 and the first keeps 0.
    Mesh.Integers["CIRBEAM"] = {2};
    // The hinge sits on node 2, where the two plates meet. The blank fills the block name up to
    // seven characters.
    Mesh.Integers["HINGES "] = {1, -1, 2};
    Mesh.Integers["NFORCES"] = {1, 1, 5, 7};
    Mesh.Doubles["NFORCES"] = {10, -20, 1, 2};
    Mesh.Integers["TRALOAD"] = {-1, 0, 4, -1, 3, 7, 4}; // none of system A, one element of B
    Mesh.Doubles["TRALOAD"] = {1, 2, 3, 4, 5, 6};
    Mesh.Integers["NODANCH"] = {1, 3};
    Mesh.Integers["EMBBEAM"] = {1, 1, 9, 9, 3, 3};
    Mesh.Integers["EMBBECH"] = {7};
    Mesh.Integers["NDRAINS"] = {1, 1, 8, 4}; // replaced by the newer blocks
    // Node counts of the drains: the first two numbers of BCDRAIC make one drain, the next three
    // the other.
    Mesh.Integers["BCDRAII"] = {2, 3};
    Mesh.Integers["BCDRAIC"] = {5, 6, 7, 8, 9};
    Read();

    const TStructureList& List = Model.Structures;
    ASSERT_EQ(List.Count(fsPlate2D), 2);
    EXPECT_THAT(NodeNumbers(List.Items(fsPlate2D)[1]), ElementsAre(2, 6, 3));
    EXPECT_EQ(List.Items(fsPlate2D)[0].Get<TTunnelFacts>().TunnelID, 0);
    EXPECT_EQ(List.Items(fsPlate2D)[1].Get<TTunnelFacts>().TunnelID, 1);
    ASSERT_EQ(List.Count(fsHingePoint), 1);
    EXPECT_EQ(List.Items(fsHingePoint)[0].FirstNode() + 1, 2);

    ASSERT_EQ(List.Count(fsPointLoad), 2);
    const auto ForceOf = [&](TStructureType Type, int Item, int Node) {
        const TStructureKind& Kind = List.Kind(Type);
        return Kind.Forces.GetVector(Kind.Items[Item].FirstForces + Node, ffExternalForce);
    };
    EXPECT_EQ(ForceOf(fsPointLoad, 0, 0), TSvkPoint(10, -20, 0));
    EXPECT_EQ(List.Items(fsPointLoad)[1].Get<TLoadFacts>().LoadType, LoadTypeB);
    EXPECT_EQ(ForceOf(fsPointLoad, 1, 0), TSvkPoint(1, 2, 0));
    ASSERT_EQ(List.Count(fsLineLoad), 1);
    EXPECT_THAT(NodeNumbers(List.Items(fsLineLoad)[0]), ElementsAre(3, 7, 4));
    EXPECT_EQ(List.Items(fsLineLoad)[0].ChainNo, 4);
    EXPECT_EQ(ForceOf(fsLineLoad, 0, 2), TSvkPoint(5, 6, 0));

    EXPECT_THAT(NodeNumbers(List.Items(fsNodeToNodeAnchor)[0]), ElementsAre(1, 3));
    EXPECT_EQ(List.Items(fsEmbeddedPileRow)[0].ChainNo, 7);
    ASSERT_EQ(List.Count(fsDrain), 2);
    EXPECT_THAT(NodeNumbers(List.Items(fsDrain)[0]), ElementsAre(5, 6));
    EXPECT_THAT(NodeNumbers(List.Items(fsDrain)[1]), ElementsAre(7, 8, 9));
}

TEST_F(MeshFile2D, ReadsOnlyTheSoilOfFlowProjects)
{
    Mesh.Integers["MINBEAM"] = {1, 1, 5, 2};
    Mesh.Integers.erase("CONTOUR");
    Read("SORVIK7 1.0");
    EXPECT_EQ(Model.Mesh.ElementCount(), 2);
    EXPECT_FALSE(Model.Structures.Exists(fsPlate2D));
}

// Groups that run past their block are reported, not read.
TEST_F(MeshFile2D, RefusesPartsThatAreNotThere)
{
    // Swaps one block, reads, and puts the old one back. The result is the message from its second
    // line on, or empty if Read succeeds. A name that wasn't there stays behind as an empty block.
    const auto Problem = [&](const char* Name, std::vector<std::int32_t> Values) {
        const auto Before = std::exchange(Mesh.Integers[Name], std::move(Values));
        QString Result;
        try {
            Read();
        } catch (const EKernelFile& Error) {
            Result = Error.Message().section("\r\n", 1);
        }
        Mesh.Integers[Name] = Before;
        return Result;
    };
    Mesh.Integers["BCDRAIC"] = {5, 6, 7};
    EXPECT_EQ(Problem("MINBEAM", {1, 1, 5}), "Wrong size of MSH.MINBEAMI");
    EXPECT_EQ(Problem("TRALOAD", {1, 1, -1, 1, 5, 2}), "Wrong size of MSH.TRALOADR");
    // The sum of these two counts would wrap to -2 in 32 bits, so a check that adds them that way
    // could let them pass.
    EXPECT_EQ(Problem("NFORCES", {2147483647, 2147483647}), "Wrong size of MSH.NFORCESI");
    EXPECT_EQ(Problem("EMBBEAM", {1, 1, 9, 9, 3, 3}), "Unable to find MSH.EMBBEAMI, EMBBECHI.Count ");
    EXPECT_EQ(Problem("BCDRAII", {2, 2}), "Wrong size of MSH.BCDRAICI");
    EXPECT_EQ(Problem("BCDRAII", {-2}), "Wrong size of MSH.BCDRAICI");
    EXPECT_EQ(Problem("FIXATIO", {}), "");
}

namespace {

// Two tetrahedra of 4 nodes on one face.
class MeshFile3D : public testing::Test
{
protected:
    QTemporaryDir Folder;
    TDataModel Model;
    TBlocks Input{{{"COUNTER", {2, 5, 0, 0, 0, 0, 0}}, {"GENERAL", {4, 0, 0, 1}}}, {{"GENERAL", {0, 10}}}};
    TBlocks Mesh{{{"CLUSTEL", {1, 1}}, {"ELCLUST", {2, 1}}, {"FSSOILC", {1, 2, 3, 4, 2, 3, 4, 5}}},
                 {{"NODECOO", {0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0, 1, 1, 1, 1}}}};

    void Read()
    {
        Model.CallType = catGeneratedMesh;
        Model.GenInfo.Is3D = true;
        Model.GenInfo.ProjectType = ptSorvik3DComplete;
        QDir(Folder.path()).mkpath("a.Q3DAT");
        Input.Write(Folder.filePath("a.Q3DAT/a.ZIN"));
        Mesh.Write(Folder.filePath("a.Q3DAT/a.ZMS"));
        const TProjectDir ProjectDir(Folder.filePath("a.Q3D"));
        ReadInputFile3D(ProjectDir.ZIN(), Model);
        TLoadSteps Steps;
        ReadMeshFile3D(ProjectDir, Model, Steps);
        ReadGeneratedConditions3D(ProjectDir, Model);
    }
};

} // namespace

TEST_F(MeshFile3D, KnowsBothLayoutsOfClusters)
{
    Read();
    EXPECT_EQ(Model.Mesh.ClusterOf(0), 1);
    EXPECT_EQ(Model.Mesh.ClusterOf(1), 0);

    // Present beside ELCLUST, this block wins: the elements now go to clusters 0 and 1 in turn,
    // which take 101 and 102 as ids.
    Mesh.Integers["FSCLUST"] = {9, 101, 102};
    Read();
    EXPECT_EQ(Model.Mesh.ClusterOf(0), 0);
    EXPECT_EQ(Model.Mesh.ClusterOf(1), 1);
    EXPECT_EQ(Model.Clusters[0].ID, 101);
    EXPECT_EQ(Model.Clusters[1].ID, 102);
}

// The kernel counts the axes from 1.
TEST_F(MeshFile3D, KnowsWhichAxisIsVertical)
{
    Read();
    EXPECT_TRUE(Model.GenInfo.IsYUP);
    for (const int Direction : {3, 0, 2}) {
        Input.Integers["GRAVTDI"] = {Direction};
        Read();
        EXPECT_EQ(Model.GenInfo.IsYUP, Direction == 2);
    }
}

TEST_F(MeshFile3D, ReadsWhatTheGeneratedMeshHolds)
{
    // DISPLAC gives three values a node from node 1 on, DISPLA2 puts the node number first. Node 1
    // is free in Y, node 4 in X and Y; node 5 has a real displacement of 0.01, so its zero in Z
    // isn't a fixity.
    Mesh.Doubles["DISPLAC"] = {0, 1e5, 0, 0, 0, 7};
    Mesh.Doubles["DISPLA2"] = {4, 1e15, 1e15, 0, 5, 0.01, 1e15, 0};
    Mesh.Integers["FSLOA1C"] = {4, 5};
    Mesh.Doubles["FSLOAD1"] = {0, 0, 0, 0, 0, -10};
    // After the -2 come two elements, each with three nodes and its soil element: 1, 2, 3 in 1 and
    // 3, 4, 5 in 2.
    Mesh.Integers["FSEPILC"] = {0, 0, -2, 1, 2, 3, 1, 3, 4, 5, 2};
    // An element count of either sign leads each pipe: 1 with three nodes, 2 with six.
    Mesh.Integers["HPNODES"] = {-1, 5, 4, 3, 2, 1, 2, 3, 3, 4, 5};
    Read();
    EXPECT_THAT(Model.Fixities.X, ElementsAre(1, 2));
    EXPECT_THAT(Model.Fixities.Y, ElementsAre(2));
    EXPECT_THAT(Model.Fixities.Z, ElementsAre(1, 4));

    const TStructureKind& Loads = Model.Structures.Kind(fsPointLoad);
    ASSERT_EQ(Loads.Items.size(), 2u);
    EXPECT_FALSE(Loads.Items[0].Enabled);
    EXPECT_TRUE(Loads.Items[1].Enabled);
    EXPECT_EQ(Loads.Forces.GetVector(Loads.Items[1].FirstForces, ffExternalForce), TSvkPoint(0, 0, -10));

    const auto& Piles = Model.StructureBuilder.Arrays.EmbeddedPilesAndAnchorGroutBodies;
    ASSERT_EQ(Piles.size(), 1u);
    EXPECT_THAT(Piles[0].Nodes, ElementsAre(1, 2, 3, 3, 4, 5));
    EXPECT_THAT(Piles[0].SoilElem, ElementsAre(1, 2));
    EXPECT_THAT(Model.VarmonData.MshHeatpipes,
                ElementsAre(ElementsAre(5, 4, 3), ElementsAre(1, 2, 3, 3, 4, 5)));

    Mesh.Integers["FSEPILC"].pop_back();
    EXPECT_THROW(Read(), EKernelFile);
}
