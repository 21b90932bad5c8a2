/*
 * Checks that dividing 10-node tetrahedra into eight keeps the model the same. The first half
 * calls RefineBlocks on a single element in memory, where each new node and value can be computed
 * by hand. The second half runs TSubMeshExporter on project folders and opens them again,
 * comparing them with models that were loaded before the export, since the export replaces their
 * files. Hashes of the folder show that a refused, cancelled or failed export changes nothing, and
 * that a successful one keeps the old contents under other names.
 */
#include "exporters/submesh/NewNodes.h"
#include "exporters/submesh/SubMeshExporter.h"
#include "loading/projects/ProjectManager.h"
#include "model/DataModel.h"
#include "support/DivisibleSample.h"
#include "support/FolderHashes.h"
#include "support/ProjectFolder.h"

#include <gmock/gmock.h>

#include <set>

namespace {

using testing::HasSubstr;

// --- One tetrahedron, in memory

class OneTetrahedron : public testing::Test
{
protected:
    // Old begins with the four corners and gets the middles of the edges here, in the order that
    // gives nodes 5 to 10: 5 lies between 1 and 2, 6 between 2 and 3, 7 between 3 and 1, and 8 to
    // 10 between 4 and each of 1, 2 and 3.
    OneTetrahedron()
    {
        for (const auto& [A, B] : {std::pair{0, 1}, {1, 2}, {2, 0}, {0, 3}, {1, 3}, {2, 3}})
            Old.push_back(TSvkPoint::Average(Old[A], Old[B]));
        Model.Mesh.SetElementType(10, true);
        Model.Mesh.SetNodes(Old);
        Model.Mesh.SetElements(All, {0});
        Model.Mesh.Finish();
        Add("FSSOILC", All);
        AddCoords("NODECOO", All);
    }

    void Add(const char* Name, const std::vector<int>& Values)
    {
        File.Add<TIntegerBlock>(Name).Append(Values);
    }
    // Numbers are node numbers from 1, as in the file, while Old is indexed from 0.
    void AddCoords(const char* Name, const std::vector<int>& Numbers)
    {
        auto& Block = File.Add<TDoubleBlock>(Name);
        for (const int Number : Numbers)
            Block.Append(std::array{Old[Number - 1].X, Old[Number - 1].Y, Old[Number - 1].Z});
    }
    // Reads the old nodes from Model and rewrites the blocks of File, so a test adds its blocks
    // before this call and reads them afterwards.
    void Refine() { RefineBlocks(File, TKernelFileKind::Mesh, Model, TNewNodes(Model)); }
    std::span<const int> Integers(const char* Name) const { return File.Find<TIntegerBlock>(Name)->Values(); }
    std::span<const double> Doubles(const char* Name) const
    {
        return File.Find<TDoubleBlock>(Name)->Values();
    }
    TSvkPoint Triple(const char* Name, std::size_t Index) const
    {
        return {Doubles(Name)[3 * Index], Doubles(Name)[3 * Index + 1], Doubles(Name)[3 * Index + 2]};
    }
    TSvkPoint New(int Number) const { return Triple("NODECOO", Number - 1); }
    // The volume is signed: exchanging two corners changes its sign. For the four corners in Old
    // it is 86 / 6, so each part must have 10.75 / 6.
    static double Volume(const TSvkPoint& A, const TSvkPoint& B, const TSvkPoint& C, const TSvkPoint& D)
    {
        return TSvkPoint::InProd(TSvkPoint::CrossProd(B - A, C - A), D - A) / 6;
    }

    const std::vector<int> All{1, 2, 3, 4, 5, 6, 7, 8, 9, 10};
    std::vector<TSvkPoint> Old{{1, 1, 1}, {2, 1, 6}, {5, -1, 3}, {3, 5, 4}}; // halving them is exact
    TDataModel Model;
    TBinaryFile File;
};

TEST_F(OneTetrahedron, BecomesEightOfEqualVolumeAndSignWith35Nodes)
{
    // These values are linear in the position, so the average of two nodes is exactly the value at
    // their middle. The different factors for X, Y and Z make a value at the wrong node stand out.
    for (const TSvkPoint& P : Old)
        File.GetOrCreateDataBlock<TDoubleBlock>("FSWPRES", false).Add(P.X + 7 * P.Y + 50 * P.Z);
    Refine();

    // The 10 old nodes stay. The 6 edges get 2 new ones each, the 4 faces 3 each and the inside 1,
    // which makes 10 + 12 + 12 + 1 = 35. The two blocks below list nodes per element instead, so
    // they hold 8 * 10 entries.
    ASSERT_EQ(Doubles("NODECOO").size(), 3 * 35);
    ASSERT_EQ(Integers("FSSOILC").size(), 80);
    ASSERT_EQ(Doubles("FSWPRES").size(), 80);
    for (int Part = 0; Part < 8; ++Part) {
        std::vector<TSvkPoint> P;
        for (const int Number : Integers("FSSOILC").subspan(10 * Part, 10)) {
            const TSvkPoint& Node = P.emplace_back(New(Number));
            EXPECT_EQ(Doubles("FSWPRES")[10 * Part + P.size() - 1], Node.X + 7 * Node.Y + 50 * Node.Z);
        }
        EXPECT_DOUBLE_EQ(Volume(P[0], P[1], P[2], P[3]), Volume(Old[0], Old[1], Old[2], Old[3]) / 8) << Part;
        // Nodes 4 to 9 of a part must be the middles of its own corners, in the order in which the
        // shape data lists the edges.
        for (int Middle = 4; const auto [A, B] : ShapeDataTetra.Edges)
            EXPECT_EQ(P[Middle++], TSvkPoint::Average(P[A], P[B])) << Part;
    }
}

// The load at a node is its position, so each new value must be the position of its new node.
TEST_F(OneTetrahedron, LoadsStayWithTheirNodes)
{
    // Corners and middles alternate: 5 lies between 1 and 2, and 8 between 1 and 4.
    const std::vector Face{1, 5, 2, 6, 3, 7}, Edge{1, 8, 4};
    const std::tuple<const char*, const char*, std::vector<int>, int> Rows[] = {
        {"FSDLOAC", "FSDLOAD", Face, 4}, {"FSEWPRC", "FSEWPRS", Face, 4}, {"FSLOA3C", "FSLOAD3", Edge, 2}};
    for (const auto& [Nodes, Values, Numbers, Parts] : Rows) {
        // The block starts with minus the number of loads, followed by their nodes. One face
        // becomes four, so -1 turns into -4 and 6 nodes into 24; an edge gives -2 and 6 nodes.
        Add(Nodes, {-1});
        File.Find<TIntegerBlock>(Nodes)->Append(Numbers);
        AddCoords(Values, Numbers);
    }
    Refine();
    for (const auto& [Nodes, Values, Numbers, Parts] : Rows) {
        const std::size_t Count = Parts * Numbers.size();
        ASSERT_EQ(Integers(Nodes).size(), 1 + Count) << Nodes;
        ASSERT_EQ(Doubles(Values).size(), 3 * Count) << Nodes;
        EXPECT_EQ(Integers(Nodes)[0], -Parts);
        for (std::size_t Index = 0; Index < Count; ++Index)
            EXPECT_EQ(Triple(Values, Index), New(Integers(Nodes)[1 + Index])) << Nodes << Index;
    }
}

TEST_F(OneTetrahedron, ANewNodeIsHeldWhereBothOfItsOldNodesAre)
{
    constexpr double Free = 1e20;
    // Each record is a node number and its three displacements, with Free for a direction that is
    // not held. Only nodes 1 and 5 have a record.
    File.Add<TDoubleBlock>("DISPLA2").Append(std::vector{1., 0., 0., -2., 5., 0., Free, -4.});
    Refine();
    const std::vector<double> Records(Doubles("DISPLA2").begin(), Doubles("DISPLA2").end());
    // Node 11 lies between 1 and 5. Both hold X at 0, so it does too; Y is free at node 5 and so
    // stays free; Z becomes (-2 - 4) / 2 = -3. The other new nodes have an old node without a
    // record and get none.
    EXPECT_EQ(Records, (std::vector{1., 0., 0., -2., 5., 0., Free, -4., 11., 0., Free, -3.}));
    EXPECT_EQ(New(11), TSvkPoint::Average(Old[0], Old[4]));
}

// --- Whole projects

class SubMesh : public testing::Test
{
protected:
    // Throws if the project does not load or reports problems, so that a test cannot go on with
    // half a model.
    static std::unique_ptr<TProjectManager> Open(const QString& File, TCallType CallType, int Phase = -1)
    {
        auto Project = std::make_unique<TProjectManager>(File, CallType);
        if (!Project->InitializeProject(Phase) || !Project->Problems().isEmpty())
            throw std::runtime_error(Project->Problems().toStdString());
        return Project;
    }
    static bool Export(const TProjectManager& Project, const TLoadProgress& Progress = {})
    {
        return TSubMeshExporter(Project.ProjectDir(), Project.DataModel()).Export(Progress);
    }
    // The message of an export that fails and leaves every byte as it was.
    std::string Refusal(const TProjectManager& Project, const TLoadProgress& Progress = {}) const
    {
        const auto Before = FolderHashes(Folder(""));
        std::string Message;
        // An export can decline in two ways: it returns false when the progress callback cancels
        // it, which leaves the message empty, or it throws with a reason. Returning true fails the
        // test.
        try {
            EXPECT_FALSE(Export(Project, Progress));
        } catch (const ESvkException& Error) {
            Message = Error.what();
        }
        // The obstacle was made by the test and not by the export, so it has to go before the
        // hashes are compared.
        QFile::remove(Obstacle);
        EXPECT_EQ(FolderHashes(Folder("")), Before) << Message;
        return Message;
    }

    const TProjectFolder Folder;
    QString Obstacle = Folder("none"); // a file that a test creates during an export
};

// A side without a neighbour counts as border. Dividing gives four faces for each, so a larger
// number would mean that parts which should touch do not share their nodes.
int BorderFaces(const TMesh& Mesh)
{
    int Count = 0;
    for (int Element = 0; Element < Mesh.ElementCount(); ++Element)
        for (int Side = esSoil_TSide_1; Side <= esSoil_TSide_4; ++Side)
            Count += Mesh.AdjacentElement(Element, Side) < 0;
    return Count;
}

// Relies on the order of the parts: the eight of element N stand at 8 * N to 8 * N + 7, so Part /
// 8 leads back to the whole. Structures are ordered likewise, in fours, or in twos for line loads.
// An ASSERT that fails leaves only this function, not the test.
void ExpectSameModel(const TDataModel& Coarse, const TDataModel& Fine)
{
    ASSERT_EQ(Fine.Mesh.ElementCount(), 8 * Coarse.Mesh.ElementCount());
    EXPECT_EQ(BorderFaces(Fine.Mesh), 4 * BorderFaces(Coarse.Mesh));
    EXPECT_EQ(Fine.GenInfo.NumIntEl, Fine.Structures.Count(fsInterface));
    for (int Part = 0; Part < Fine.Mesh.ElementCount(); ++Part) {
        ASSERT_EQ(Fine.Mesh.ClusterOf(Part), Coarse.Mesh.ClusterOf(Part / 8));
        ASSERT_EQ(Fine.Mesh.IsActive(Part), Coarse.Mesh.IsActive(Part / 8));
    }
    const auto Facts = [](const TStructure& Element) {
        return std::tuple(Element.ChainNo, Element.MaterialID, Element.Enabled);
    };
    for (const TStructureType Type : {fsPlate, fsGeoGrid, fsInterface, fsDistLoad, fsWDistLoad, fsLineLoad}) {
        const int Parts = Type == fsLineLoad ? 2 : 4;
        ASSERT_EQ(Fine.Structures.Count(Type), Parts * Coarse.Structures.Count(Type)) << Type;
        for (int Part = 0; const TStructure& Element : Fine.Structures.Items(Type)) {
            const TStructure& Whole = Coarse.Structures.Items(Type)[Part++ / Parts];
            ASSERT_EQ(Facts(Element), Facts(Whole)) << Type;
            // The parts of a curved element are not equal shares and do not face the same way, so
            // only their number and properties are compared.
            if (Whole.IsCurved)
                continue;
            ASSERT_NEAR(Element.AreaLength, Whole.AreaLength / Parts, 1e-9) << Type;
            ASSERT_LT(TSvkPoint::Distance(Element.LocalCoords.Axis3, Whole.LocalCoords.Axis3), 1e-9) << Type;
            for (int Local = 0; Local < Element.NodeCount; ++Local) // both sides lie on each other
                ASSERT_EQ(Fine.Mesh.Coords()[Element.NodeW(Local)], Fine.Mesh.Coords()[Element.Nodes[Local]]);
        }
    }
    // The samples are fixed vertically at the bottom only.
    const double Bottom = Fine.Mesh.Bounds().Min.Z;
    if (!Coarse.Fixities.Z.empty()) {
        // The heights are compared exactly, which works because the middle of two nodes at the
        // same height gets that very height.
        EXPECT_EQ(std::ssize(Fine.Fixities.Z), std::ranges::count(Fine.Mesh.Coords(), Bottom, &TSvkPoint::Z));
    }
}

TEST_F(SubMesh, EveryPhaseOpensAsTheSameModelWithFinerElements)
{
    for (const TSampleKind Kind : {skBlock, skPiles}) {
        const QString Here = Folder(InfoOf(Kind).Name), File = WriteDivisibleSample(Here, Kind);
        std::vector<std::unique_ptr<TProjectManager>> Coarse;
        Coarse.push_back(Open(File, catGeneratedMesh));
        const int Phases = Coarse[0]->PhaseList().Count();
        // Exporting is done from phase 2 alone, yet the other phases must be refined as well.
        for (const int Phase : {2, Phases - 1})
            Coarse.push_back(Open(File, catPreview, Phase));
        // Behind a gap, above ten, and as the copy that a calculation keeps.
        const TProjectDir& Files = Coarse[0]->ProjectDir();
        const QString Late = Files.LXX(1).chopped(3) + "CALC.L14";
        QFile::copy(Files.LXX(1), Late);

        const auto Before = FolderHashes(Here);
        ASSERT_TRUE(Export(*Coarse[1]));
        for (const auto& Each : Coarse)
            ExpectSameModel(Each->DataModel(), Open(File, Each->CallType(), Each->Phase())->DataModel());
        EXPECT_EQ(TBinaryFile(Late).Find<TIntegerBlock>("FSSOILS")->Count(),
                  8 * Coarse[0]->DataModel().Mesh.ElementCount());
        EXPECT_EQ(Open(File, catCalculationResultsPhase)->CallType(), catPreview)
            << "no results of the old mesh";

        // Backups have other names, so the old contents are looked for by hash, anywhere in the
        // folder.
        std::set<std::string> Kept;
        for (const auto& [Name, Hash] : FolderHashes(Here))
            Kept.insert(Hash);
        for (const auto& [Name, Hash] : Before)
            EXPECT_TRUE(Kept.contains(Hash)) << Name << " has no backup";
        EXPECT_THAT(Refusal(*Open(File, catGeneratedMesh)), HasSubstr("subdivided before"));
    }
}

// The nodes are renumbered, so these would point at other places.
TEST_F(SubMesh, TheUsersFilesAreSetAsideEvenIfSavedAtTheLastMoment)
{
    const QString File = WriteDivisibleSample(Folder("Dam"), skBlock);
    EXPECT_THAT(Refusal(*Open(File, catMeshPointSelection)), HasSubstr("being edited"));

    const auto Project = Open(File, catGeneratedMesh);
    const TProjectDir& Files = Project->ProjectDir();
    // Made before the user's files are written below, so the exporter has to look for them when it
    // exports and not when it is constructed.
    TSubMeshExporter Exporter(Files, Project->DataModel());
    constexpr auto Use = TProjectDir::fuWrite;
    const QStringList Names{Files.NSL(Use), Files.Charts(Use), Files.ANT(Use), Files.SVS(Use)};
    for (const QString& Name : Names) {
        WriteBytes(Name, "node 17");
        // A .bak file that is already there must not get in the way; the file is set aside as
        // .coarse.
        WriteBytes(Name + ".bak", "once damaged");
    }
    ASSERT_TRUE(Exporter.Export());
    for (const QString& Name : Names) {
        EXPECT_FALSE(QFile::exists(Name)) << qPrintable(Name);
        EXPECT_EQ(BytesOfFile(Name + ".coarse"), "node 17");
    }
}

TEST_F(SubMesh, OtherProjectsAreRefused)
{
    // The plain version of skBlock is refused for its FSBEAMC block, while the divisible version
    // of the same sample is accepted in the tests above.
    for (const auto& [Kind, Reason] :
         {std::pair{skSlope, "10-node"}, {skWedges, "10-node"}, {skBlock, "FSBEAMC"}})
        EXPECT_THAT(
            Refusal(*Open(WriteSampleProject(Folder(InfoOf(Kind).Name), {.Kind = Kind, .StepCount = 1}),
                          catGeneratedMesh)),
            HasSubstr(Reason));
}

TEST_F(SubMesh, CancellingOrFailingChangesNothing)
{
    const auto Project = Open(WriteDivisibleSample(Folder("Dam"), skBlock), catGeneratedMesh);
    const TProjectDir& Files = Project->ProjectDir();
    // Cancels at the last report, when the most work has been done. An empty message means that it
    // was cancelled and did not fail.
    EXPECT_EQ(Refusal(*Project, [](double Done, const QString&) { return Done < 1; }), "");

    // Most files have been swapped when this one turns out to be in the way.
    Obstacle = Files.WXX(2) + ".bak";
    EXPECT_THAT(Refusal(*Project,
                        [&](double, const QString&) {
                            WriteBytes(Obstacle, "x");
                            return true;
                        }),
                HasSubstr("Could not replace"));

    // In turn: two nodes where one line load needs three, a count that is not negative, and a node
    // number beyond the mesh. The project was opened before the damage, so the exporter has to
    // check the file itself.
    for (const std::vector<int>& Damaged : {std::vector{-1, 1, 2}, {1, 1, 2, 3}, {-1, 1, 2, 999999}}) {
        TBinaryFile Phase(Files.LXX(3));
        Phase.GetOrCreateDataBlock<TIntegerBlock>("FSLOA3C", true).Append(Damaged);
        Phase.Save();
        EXPECT_THAT(Refusal(*Project), HasSubstr("FSLOA3C"));
    }
}

} // namespace
