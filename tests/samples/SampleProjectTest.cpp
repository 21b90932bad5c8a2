/*
 * Writes sample projects and reads their files back block by block, to compare them with the drawn
 * model and its closed-form solution. SetUp writes a project once per case, then builds a mesh
 * from the node, element and cluster blocks. The tests use that mesh as the reference for volumes,
 * step results and structures, so they also check that the files agree with each other on order
 * and numbering. Numbers of nodes, elements and clusters start at 1 in the files and at 0 in the
 * mesh. Two tests without the fixture cover the options for steps, size and element type.
 */
#include "samples/SampleProject.h"

#include "materials/MaterialFileReader.h"
#include "materials/soil/SoilMaterial.h"
#include "model/MaterialLookup.h"
#include "model/mesh/SoilElem.h"
#include "model/phases/PhaseData.h"
#include "samples/ClosedForm.h"
#include "storage/blocks/BinaryFile.h"
#include "storage/project/OutputProjectInformation.h"
#include "storage/project/ProjectDir.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

#include <map>
#include <numeric>
#include <set>

namespace {
// An absent block gives an empty span, so callers that index the result need the block to be
// there. The span doesn't own its values, and File has to outlive it.
std::span<const double> Doubles(const TBinaryFile& File, const char* Name)
{
    const auto* Block = File.Find<TDoubleBlock>(Name);
    return Block ? Block->Values() : std::span<const double>();
}
std::span<const int> Integers(const TBinaryFile& File, const char* Name)
{
    const auto* Block = File.Find<TIntegerBlock>(Name);
    return Block ? Block->Values() : std::span<const int>();
}

// One row is one instance of the whole fixture. The name is both the suffix of the test and the
// folder of its project.
struct TCase
{
    const char* Name;
    TSampleKind Kind;
    int NodesPerElement;
};
constexpr TCase Cases[] = {{"Footing3", skFooting, 3},   {"Footing6", skFooting, 6},
                           {"Footing15", skFooting, 15}, {"Slope6", skSlope, 6},
                           {"Block4", skBlock, 4},       {"Block10", skBlock, 10},
                           {"Wedges", skWedges, 15}};

// A small sample, written once for all tests, and its mesh as the files have it.
class SampleProject : public testing::TestWithParam<TCase>
{
protected:
    // Runs before each test, but the statics keep the written projects until the program ends.
    // Only the first test of a case finds an empty path and writes; the later ones open the same
    // files, so no test may change them.
    void SetUp() override
    {
        static std::map<std::string, QString> Written;
        static const QTemporaryDir Folder;
        QString& Project = Written[GetParam().Name];
        if (Project.isEmpty())
            Project =
                WriteSampleProject(Folder.filePath(GetParam().Name),
                                   {.Kind = GetParam().Kind, .NodesPerElement = GetParam().NodesPerElement});
        Dir = std::make_unique<TProjectDir>(Project);

        const TBinaryFile File(Model.Is3D() ? Dir->ZMS() : Dir->MSH());
        const auto Places = Doubles(File, "NODECOO");
        // The coordinates of a node are stored together, three in 3D and two in 2D, where Z
        // becomes 0.
        std::vector<TSvkPoint> Coords;
        for (std::size_t Index = 0; Index < Places.size(); Index += Model.Is3D() ? 3 : 2)
            Coords.push_back({Places[Index], Places[Index + 1], Model.Is3D() ? Places[Index + 2] : 0});
        std::vector<int> Clusters;
        std::span<const int> Nodes;
        if (Model.Is3D()) {
            // The file counts clusters from 1, the mesh from 0.
            for (const int Number : Integers(File, "ELCLUST"))
                Clusters.push_back(Number - 1);
            Nodes = Integers(File, Model.Kind == skWedges ? "SOILELM" : "FSSOILC");
        } else {
            // In 2D the clusters come as pairs, ended by -1 in the first place of a pair. The
            // second number of a pair says how many successive elements the cluster has: counts of
            // 3 and 2 give 0, 0, 0, 1, 1. This works because the elements are stored cluster by
            // cluster.
            const auto Header = Integers(File, "CLUSTER");
            for (int Cluster = 0; Header[2 * Cluster] != -1; ++Cluster)
                Clusters.insert(Clusters.end(), Header[2 * Cluster + 1], Cluster);
            // In 2D one number stands in front of the element nodes. Left in, it would shift the
            // nodes of all elements by one.
            Nodes = Integers(File, "SOILELM").subspan(1);
        }
        // The element type comes first, as it tells how many of the node numbers belong to one
        // element. Finish comes after all the data and before any question to the mesh.
        Mesh.SetElementType(GetParam().NodesPerElement, Model.Is3D());
        Mesh.SetNodes(std::move(Coords));
        Mesh.SetElements(Nodes, std::move(Clusters));
        Mesh.Finish();
    }

    // The determinant of a triangle is twice its area; in 3D it is taken as the volume itself.
    double Volume(int Element) const { return Mesh.Det(Element) * (Model.Is3D() ? 1 : 0.5); }

    const TSampleModel Model{GetParam().Kind};
    std::unique_ptr<TProjectDir> Dir;
    TMesh Mesh;
};
} // namespace

TEST_P(SampleProject, MeshFillsTheDrawnSection)
{
    // Summed per cluster, so that one pass serves both the total and the comparison with the
    // volumes in the step file.
    std::vector<double> Volumes(SampleClusterCount);
    for (int Element = 0; Element < Mesh.ElementCount(); ++Element)
        Volumes[Mesh.ClusterOf(Element)] += Volume(Element);
    // The site measures 48 by 20, and 24 across in 3D: 960 in 2D and 23040 in 3D.
    EXPECT_NEAR(std::accumulate(Volumes.begin(), Volumes.end(), 0.), 48 * 20 * (Model.Is3D() ? 24 : 1), 1e-6);
    const TBinaryFile Step(Dir->XXX(Model.LastStep()));
    for (int Cluster = 0; Cluster < SampleClusterCount; ++Cluster)
        EXPECT_NEAR(Doubles(Step, "V0CLUST")[Cluster], Volumes[Cluster], 1e-6);

    if (!Model.Is3D()) {
        const TBinaryFile File(Dir->MSH());
        // All X come first, then all Y. With 100 points, point 7 has its X at 7 and its Y at 107.
        const auto Points = Doubles(File, "GPOINTS");
        ASSERT_EQ(std::ssize(Points), 2 * Mesh.StressPointCount());
        for (int Point = 0; Point < Mesh.StressPointCount(); ++Point)
            EXPECT_EQ(Mesh.StressPoint(Point).Coord(),
                      (TSvkPoint{Points[Point], Points[Mesh.StressPointCount() + Point], 0}));
    }
}

TEST_P(SampleProject, StepsHoldTheClosedFormInTheOrderOfTheMesh)
{
    // The first step, the start of a later phase and the last step, so that different stages of
    // the construction are covered.
    for (const int Number : {1, Model.Phases[5].FirstStep, Model.LastStep()}) {
        const TBinaryFile Step(Dir->XXX(Number));
        const TClosedForm Exact(Model, Number);
        const int Axes = Model.Is3D() ? 3 : 2;

        const auto Displacements = Doubles(Step, "UTOT___");
        ASSERT_EQ(std::ssize(Displacements), Axes * Mesh.FileNodeCount());
        for (int Node = 0; Node < Mesh.FileNodeCount(); ++Node) {
            // The components of a node lie side by side, so node 10 starts at 20 in 2D and at 30
            // in 3D.
            const double* U = &Displacements[Axes * Node];
            ASSERT_EQ(Exact.TotalDisplacement(Mesh.Coords()[Node]),
                      (TSvkPoint{U[0], U[1], Model.Is3D() ? U[2] : 0}))
                << "node " << Node + 1;
        }

        const int Count = Mesh.StressPointCount();
        // In 3D each stress component has its own block, and the name of the vertical one depends
        // on which axis points up. In 2D the components follow each other in one block, and the
        // vertical one is the second run of Count values.
        const auto Vertical = Model.Is3D() ? Doubles(Step, Model.IsZUp() ? "SIG_ZZ0" : "SIG_YY0")
                                           : Doubles(Step, "SOILSTP").subspan(Count, Count);
        ASSERT_EQ(std::ssize(Vertical), Count);
        const auto Switches = Integers(Step, Model.Is3D() ? "FSSOILS" : "SMATSET");
        for (int Point = 0; Point < Count; ++Point) {
            const TStressPoint At = Mesh.StressPoint(Point);
            const TStressRec S = Exact.EffectiveStress(At.Coord());
            ASSERT_NEAR(Vertical[Point], Model.IsZUp() ? S.Szz : S.Syy, 1e-6) << "stress point " << Point + 1;
            // Only what was dug away may lie above the ground.
            const int Cluster = Mesh.ClusterOf(At.ElementIndex());
            const TSvkPoint P = Model.Local(At.Coord());
            // Points less than 2 to the right of the wall are left out. A negative switch means
            // that the soil is off; it is stored per element in 3D and per cluster in 2D.
            if (P.Y > Exact.Phase().Ground.At(P.X) + 1e-6 && P.X > Model.WallX(P.Y) + 2) {
                EXPECT_LT(Switches[Model.Is3D() ? At.ElementIndex() : Cluster], 0);
            }
        }
    }
}

TEST_P(SampleProject, StructuresStandWhereTheyWereDrawn)
{
    const TBinaryFile File(Model.Is3D() ? Dir->ZMS() : Dir->MSH());
    if (GetParam().NodesPerElement == 4) {
        EXPECT_TRUE(Integers(File, "FSINTFA").empty()); // no middle nodes to join them to
        return;
    }
    // Takes a node number as the files have it, counted from 1.
    const auto Coord = [&](int Number) { return Mesh.Coords()[Number - 1]; };

    // Interfaces hold wall and soil nodes in one place; only the wall's lower end is one node.
    const auto Pairs = Integers(File, Model.Is3D() ? "FSINTFA" : "INTFACE");
    const TBinaryFile Input(Model.Is3D() ? Dir->ZIN() : Dir->INP());
    const int Interfaces = Integers(Input, "COUNTER")[Model.Is3D() ? 4 : 2];
    ASSERT_GT(Interfaces, 0);
    // In 2D two more numbers per interface follow after all the pairs. Four interfaces with three
    // pairs each take 24 + 8 = 32 numbers, and (32 - 8) / 2 gives the 12 pairs.
    const std::size_t PairCount =
        Model.Is3D() ? Pairs.size() / 2 : (Pairs.size() - 2 * std::size_t(Interfaces)) / 2;
    if (Model.Is3D()) {
        EXPECT_EQ(std::ssize(Pairs), 2 * (Model.Kind == skWedges ? 8 : 6) * Interfaces);
    }
    for (std::size_t Pair = 0; Pair < PairCount; ++Pair) {
        const int Wall = Pairs[2 * Pair], Soil = Pairs[2 * Pair + 1];
        EXPECT_EQ(Coord(Wall), Coord(Soil));
        const double V = Model.Local(Coord(Wall)).Y;
        EXPECT_NEAR(Model.Local(Coord(Wall)).X, Model.WallX(V), 1e-9);
        // The two numbers must be equal at the toe and different above it. One shared node higher
        // up would tie the wall to the soil there.
        EXPECT_EQ(Wall == Soil, V < Model.WallToe() + 1e-6) << V;
    }
    if (Model.Is3D()) {
        // Plates go around: corner, middle, corner ...
        const auto Plates = Integers(File, "FSPLATC");
        // A negative number opens a group and gives its count of plates, with six nodes for each:
        // -2 is followed by 12 node numbers, and then by the next group. Only the first middle
        // node of a plate is compared with its neighbors.
        for (std::size_t Position = 0; Position < Plates.size();)
            for (int Count = -Plates[Position++]; Count > 0; --Count, Position += 6)
                EXPECT_EQ(Coord(Plates[Position + 1]),
                          TSvkPoint::Average(Coord(Plates[Position]), Coord(Plates[Position + 2])));
    } else {
        // The soil that an interface names has the interface's soil nodes on that side.
        const std::size_t PerElement = PairCount / Interfaces;
        for (int Interface = 0; Interface < Interfaces; ++Interface) {
            // Sides are numbered from FirstSide, which is why it is subtracted to get an index.
            const int Side = Pairs[2 * PairCount + 2 * Interface];
            const int Element = Pairs[2 * PairCount + 2 * Interface + 1] - 1;
            const auto& Locals =
                Mesh.ElementType().SideShapeData[Side - Mesh.ElementType().FirstSide]->NodeIndices;
            ASSERT_EQ(Locals.Count(), int(PerElement));
            // Sets, because the interface may list the nodes in another order than the side of the
            // element does.
            std::set<int> OfSoil, OfInterface;
            for (std::size_t Node = 0; Node < PerElement; ++Node) {
                OfSoil.insert(Mesh.ElementNodes(Element)[Locals[int(Node)]] + 1);
                OfInterface.insert(Pairs[2 * (Interface * PerElement + Node) + 1]);
            }
            EXPECT_EQ(OfSoil, OfInterface);
        }
    }
}

TEST_P(SampleProject, HasItsPhasesStepsAndMaterials)
{
    EXPECT_EQ(Dir->ProjectType(), Model.Is3D() ? ptSorvik3DComplete : ptSorvik2DX);
    TOutputProjectInformation Information;
    ASSERT_TRUE(Information.Load(Dir->OPI()));
    ASSERT_EQ(Information.PhaseList.size(), Model.Phases.size());
    // Runs on through all phases. After a phase that ends at step 4 it is 5, so the next one has
    // to start there, without a gap or an overlap.
    int Step = 0;
    for (const TOPIPhase& Phase : Information.PhaseList) {
        EXPECT_EQ(Phase.StartStep, Step);
        for (; Step <= Phase.EndStep; ++Step) {
            ASSERT_TRUE(Dir->HasStepFile(Step));
            const TBinaryFile File(Dir->XXX(Step));
            // The step file names its own phase, which has to be the one whose range it lies in.
            EXPECT_EQ(Integers(File, "LXXFILE")[0], Phase.ID);
        }
        EXPECT_TRUE(QFile::exists(Dir->LXX(Phase.ID)) && QFile::exists(Dir->WXX(Phase.ID)));
    }

    TSvkMaterialList Materials;
    TMaterialFileReader(Dir->MAT(0)).Read(Materials, true);
    ASSERT_EQ(GetSoilMaterialCount(Materials), 3);
    EXPECT_EQ(GetSoilMaterial(Materials, 2)->Identification(), "Soft clay");
    EXPECT_NEAR(GetSoilMaterial(Materials, 2)->GetParameterValue(ppERef), 8000, 1e-6);
    for (const TStructureType Type : {Model.Is3D() ? fsPlate : fsPlate2D, fsNodeToNodeAnchor, fsGeoGrid})
        EXPECT_TRUE(GetStructureMaterialByNumber(Materials, Type, 1)) << Type;
}

INSTANTIATE_TEST_SUITE_P(Kinds, SampleProject, testing::ValuesIn(Cases),
                         [](const auto& Info) { return std::string(Info.param.Name); });

TEST(SampleProjectOptions, OnlyTheLastStepsAreWritten)
{
    const QTemporaryDir Folder;
    const TProjectDir Dir(
        WriteSampleProject(Folder.path(), {.Kind = skSlope, .NodeCount = 4000, .StepCount = 2}));
    const int LastStep = TSampleModel(skSlope).LastStep();
    // Step files keep their own numbers: with a last step of 20, just 19 and 20 exist.
    for (int Step = 0; Step <= LastStep; ++Step)
        EXPECT_EQ(Dir.HasStepFile(Step), Step > LastStep - 2) << Step;
    // Two coordinates per node. The size is met to within 5 percent.
    EXPECT_NEAR(double(Doubles(TBinaryFile(Dir.MSH()), "NODECOO").size()) / 2, 4000, 200);
}

TEST(SampleProjectOptions, ElementsHaveTheNodesOfTheirKind)
{
    const QTemporaryDir Folder;
    // Returns an empty text if the project is written after all, so a refusal that doesn't come
    // fails the comparison.
    const auto Refusal = [&](TSampleKind Kind, int NodesPerElement) {
        try {
            WriteSampleProject(Folder.path(), {.Kind = Kind, .NodesPerElement = NodesPerElement});
        } catch (const EMesh& Error) {
            return Error.Message().toStdString();
        }
        return std::string();
    };
    EXPECT_EQ(Refusal(skFooting, 10), "Elements of \"2d\" cannot have 10 nodes. Possible: 3, 6, 15.");
    EXPECT_EQ(Refusal(skBlock, 15), "Elements of \"3d\" cannot have 15 nodes. Possible: 4, 10.");
    EXPECT_EQ(Refusal(skWedges, 4), "Elements of \"wedge\" cannot have 4 nodes. Possible: 15.");
}
