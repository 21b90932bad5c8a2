/*
 * Runs the stages that prepare a model after loading, on small generated meshes in place of
 * project files, and checks what they leave in it. The helpers play the part of a step's files:
 * they find the ground's surface, put water loads on it or split the mesh. The pond tests then set
 * pore pressures, call ProcessAfterResultsLoaded and look at the water level. The test that goes
 * through several steps shows the order of calls: ProcessAfterMeshLoaded, the step's data,
 * ProcessAfterResultsLoaded, and for each further step ResetReInitializedData, new data and
 * ProcessAfterReLoaded.
 */
#include "loading/mesh/ModelPreparation.h"
#include "loading/mesh/MeshStructures.h"
#include "materials/StructureMaterials.h"
#include "model/MaterialLookup.h"
#include "model/mesh/SoilElem.h"
#include "results/PhreaticSurface.h"
#include "results/ResultInfo.h"
#include "support/LoadedModel.h"

#include <gtest/gtest.h>

#include <map>

namespace {

TBox MakeBox(const TSvkPoint& Min, const TSvkPoint& Max)
{
    TBox Box;
    Box.Min = Min;
    Box.Max = Max;
    return Box;
}

// Node numbers around the ground's faces (along its lines in 2D), as a file of water loads has them.
std::vector<std::vector<int>> GroundSides(const TMesh& Mesh)
{
    std::vector<std::vector<int>> Result;
    const TElementTraits& Type = Mesh.ElementType();
    for (int Index = 0; Index < Mesh.ElementCount(); ++Index)
        for (int Side = Type.FirstSide; Type.SupportsSideType(Side); ++Side) {
            // A side with a neighbour lies inside the soil. What is left are the outer sides, of
            // which the conditions below keep those on top.
            if (Mesh.AdjacentElement(Index, Side) >= 0)
                continue;
            const TSoilElem Element = Mesh.Element(Index);
            const TShapeData& Shape = *Element.SideShapeData(Side);
            std::vector<int> Nodes;
            if (Type.Is3D())
                for (const int Local : Shape.OutsideContour)
                    Nodes.push_back(Element.Node(Local).Number());
            else
                for (const int Local : Shape.NodeIndices)
                    Nodes.push_back(Element.Node(Local).Number());
            const auto Coord = [&](int Position) { return Mesh.Coords()[Nodes[Position] - 1]; };
            if (Type.Is3D()) {
                // Positions 0, 2 and 4 are corners, because the contour has corners and middle
                // nodes in turn. A vertical face has a normal without a Y part, and a bottom face
                // has its element's centre above it; neither is ground.
                const double Normal = TSvkPoint::TriNormal(Coord(0), Coord(2), Coord(4)).Y;
                if (std::abs(Normal) < 0.5 || Element.CenterPoint().Y > Coord(0).Y)
                    continue;
                // Keeping the first node in place gives 0, 5, 4, 3, 2, 1, so even positions still
                // hold corners. Reversing all six would begin with a middle node.
                if (Normal > 0)
                    std::reverse(Nodes.begin() + 1, Nodes.end()); // corners stay corners
            } else if (Coord(0).X - Coord(int(Nodes.size()) - 1).X < 0.01) {
                // Vertical sides have no extent in X, and sides below the soil run from left to
                // right. The ones on top run from right to left and are turned round below.
                continue;
            } else {
                std::reverse(Nodes.begin(), Nodes.end());
            }
            Result.push_back(Nodes);
        }
    return Result;
}

constexpr double UnitWeight = 10;
double PressureUnderWater(const TSvkPoint& P, double Weight)
{
    return std::max(0., -Weight * P.Y); // the water level is at 0
}

// What a step's files say of the water that stands on the ground.
void ReadWaterLoads(TDataModel& Model, double Weight = UnitWeight)
{
    const TMesh& Mesh = Model.Mesh;
    const auto Sides = GroundSides(Mesh);
    std::vector<int> Nodes, Chains(Sides.size(), 1);
    std::vector<double> Pressures;
    for (const auto& Side : Sides)
        for (const int Node : Side) {
            Nodes.push_back(Node);
            Pressures.push_back(PressureUnderWater(Mesh.Coords()[Node - 1], Weight));
        }
    if (!Model.GenInfo.Is3D) {
        Model.StructureBuilder.BuildWaterLoads2D(int(Sides.front().size()), Chains, Nodes, Pressures);
        return;
    }
    Model.StructureBuilder.Arrays.WDistLoads = {-int(Sides.size())};
    Model.StructureBuilder.Arrays.WDistLoads.insert(Model.StructureBuilder.Arrays.WDistLoads.end(),
                                                    Nodes.begin(), Nodes.end());
    Model.StructureBuilder.BuildWDistLoads();
    TStructureKind& Loads = Model.Structures.Kind(fsWDistLoad);
    // BuildWDistLoads gets nodes but no pressures, so the forces are set on the finished loads:
    // the pressure times the normal, with a minus because the water pushes against it.
    for (const TStructure& Load : Loads.Items)
        for (int Local = 0; Local < Load.NodeCount; ++Local)
            Loads.Forces.SetVector(Load.FirstForces + Local, ffExternalForce,
                                   -PressureUnderWater(Mesh.Coords()[Load.Nodes[Local]], Weight) *
                                       Load.WaterLoadNormal(Mesh));
}

// In 2D the preparation leaves the line in the model, in 3D the surface is built here from the
// results. Either way ProcessAfterResultsLoaded has to come first.
std::vector<TSvkPoint> WaterLevel(const TLoadedModel& Loaded)
{
    return Loaded.Model.GenInfo.Is3D ? BuildPhreaticSurface(Loaded.Results).Points
                                     : Loaded.Model.PhreaticLine;
}

void ExpectLevelFromTo(const std::vector<TSvkPoint>& Points, double MinX, double MaxX)
{
    ASSERT_FALSE(Points.empty());
    TBox Extent;
    for (const TSvkPoint& Point : Points) {
        EXPECT_NEAR(Point.Y, 0, 1e-9);
        Extent.ExpandToContain(Point);
    }
    EXPECT_NEAR(Extent.Min.X, MinX, 1e-9);
    EXPECT_NEAR(Extent.Max.X, MaxX, 1e-9);
}

// The soil above Level gets nodes of its own there.
TMesh Split(const TMesh& Mesh, double Level)
{
    std::vector<TSvkPoint> Coords(Mesh.Coords().begin(), Mesh.Coords().begin() + Mesh.FileNodeCount());
    // Maps a node at the level to its copy, so that elements above it which shared the node share
    // the copy too and stay connected.
    std::map<int, int> Twins;
    std::vector<std::int32_t> Numbers;
    for (int Element = 0; Element < Mesh.ElementCount(); ++Element)
        for (int Node : Mesh.ElementNodes(Element)) {
            // Compares without a tolerance, so Level must be a height that the mesh has exactly,
            // as -4 is for two rows between -6 and -2.
            if (Coords[Node].Y == Level && Mesh.Element(Element).CenterPoint().Y > Level) {
                const auto [Twin, IsNew] = Twins.try_emplace(Node, int(Coords.size()));
                if (IsNew)
                    Coords.push_back(TSvkPoint(Coords[Node]));
                Node = Twin->second;
            }
            Numbers.push_back(Node + 1);
        }
    TMesh Result;
    Result.SetElementType(Mesh.ElementType().NrNodes, Mesh.ElementType().Is3D());
    Result.SetNodes(std::move(Coords));
    Result.SetElements(Numbers, std::vector<std::int32_t>(Mesh.ElementCount()));
    Result.Finish();
    return Result;
}

// A pond over a bed that rises to the right; all borders are fixed.
struct TPond : testing::TestWithParam<int>
{
    static TMesh MakeMesh(int Nodes, double Rise)
    {
        return MakeMesh(Nodes, [Rise](double X) { return Rise * X; });
    }
    // Rise: of the bed above -2.
    static TMesh MakeMesh(int Nodes, const std::function<double(double X)>& Rise)
    {
        // The lift grows from nothing at the bottom, Y = -6, to the full Rise at the bed, Y = -2;
        // the middle row at -4 moves by half of it. So the rows are stretched or squeezed together
        // and none runs into the next.
        const TGeneratedMeshOptions Options{.Cluster = {}, .Displace = [=](const TSvkPoint& P) {
                                                return TSvkPoint{P.X, P.Y + (P.Y + 6) / 4 * Rise(P.X), P.Z};
                                            }};
        const TBox Box = MakeBox({0, -6, 0}, {4, -2, 2}), Flat = MakeBox({0, -6, 0}, {4, -2, 0});
        // The number is the test's parameter: 10 for tetrahedra, -15 for wedges, since 15 is taken
        // by a triangle, and otherwise triangles with as many nodes.
        return Nodes == 10    ? GenerateTetrahedra(10, Box, 4, 2, 2, Options)
               : Nodes == -15 ? GenerateWedges(Box, 4, 2, 2, Options)
                              : GenerateTriangles(Nodes, Flat, 4, 2, Options);
    }
};

TEST_P(TPond, HasALevelSurface)
{
    for (const double Rise : {0., 0.1}) {
        TLoadedModel Loaded(MakeMesh(GetParam(), Rise));
        TDataModel& Model = Loaded.Model;
        ReadWaterLoads(Model);
        for (int Node = 0; Node < Model.Mesh.NodeCount(); ++Node)
            if (const TSvkPoint& P = Model.Mesh.Coords()[Node]; P.X == 0 || P.X == 4 || P.Z == 0 || P.Z == 2)
                for (auto* Fixed : {&Model.Fixities.X, &Model.Fixities.Z})
                    Fixed->push_back(Node + 1);
        Loaded.SetPorePressure([](const TSvkPoint& P, int) { return UnitWeight * P.Y; });
        ProcessAfterResultsLoaded(Model, Loaded.Results);

        const auto Points = WaterLevel(Loaded);
        ASSERT_FALSE(Points.empty());
        TBox Extent;
        for (const TSvkPoint& Point : Points) {
            EXPECT_NEAR(Point.Y, 0, 1e-9);
            Extent.ExpandToContain(Point);
        }
        EXPECT_NEAR(Extent.Max.X - Extent.Min.X, 4, 1e-9);
        EXPECT_NEAR(Model.MaximumLoads.Water, 20, 0.2);
    }
}

// Two millimetres of water, in kN and mm.
TEST_P(TPond, HasALevelAlsoInTheLaboratory)
{
    // Pressures reach just 2 x 1e-8 here, so a fixed threshold meant for kN and m would take them
    // for no water.
    constexpr double Weight = 1e-8;
    TLoadedModel Loaded(MakeMesh(GetParam(), 0));
    Loaded.Model.GenInfo.WWater = Weight;
    ReadWaterLoads(Loaded.Model, Weight);
    Loaded.SetPorePressure([](const TSvkPoint&, int) { return -Weight; });
    ProcessAfterResultsLoaded(Loaded.Model, Loaded.Results);
    ExpectLevelFromTo(WaterLevel(Loaded), 0, 4);
}

TEST_P(TPond, EndsAtTheShore)
{
    // The bed comes up to 0 at X = 3.
    TLoadedModel Loaded(MakeMesh(GetParam(), 2. / 3));
    ReadWaterLoads(Loaded.Model);
    const int LoadCount = Loaded.Model.Structures.Count(fsWDistLoad);
    // This pore pressure is nowhere zero, so the level at 0 has to come from the water loads.
    Loaded.SetPorePressure([](const TSvkPoint&, int) { return -1; });
    ProcessAfterResultsLoaded(Loaded.Model, Loaded.Results);
    // The mesh has four columns, each 1 wide. In the last one, beyond the shore, the loads carry
    // no pressure and are dropped.
    EXPECT_EQ(Loaded.Model.Structures.Count(fsWDistLoad), LoadCount * 3 / 4);
    const auto Points = WaterLevel(Loaded);
    ASSERT_FALSE(Points.empty());
    for (const TSvkPoint& Point : Points) {
        EXPECT_NEAR(Point.Y, 0, 1e-9);
        EXPECT_LT(Point.X, 3 + 1e-9);
    }
}

TEST_P(TPond, ReachesBothShoresBetweenTheNodes)
{
    // The bed reaches 0 where it has risen by 2, thus 1.6 from the middle, at 0.4 and 3.6. It is
    // at 0.5 for X = 0 and at -0.75 for X = 1, so the shore has to be found between the nodes.
    TLoadedModel Loaded(MakeMesh(GetParam(), [](double X) { return 1.25 * std::abs(X - 2); }));
    ReadWaterLoads(Loaded.Model);
    Loaded.SetPorePressure([](const TSvkPoint&, int) { return -1; });
    ProcessAfterResultsLoaded(Loaded.Model, Loaded.Results);
    ExpectLevelFromTo(WaterLevel(Loaded), 0.4, 3.6);
}

// The interface leads from the nodes of the slab to those of the soil above, which was excavated.
TEST_P(TPond, StandsOnASlabWithAnInterface)
{
    constexpr double Slab = -4;
    TLoadedModel Loaded(Split(MakeMesh(GetParam(), 0), Slab));
    TDataModel& Model = Loaded.Model;
    const TMesh& Mesh = Model.Mesh;
    const bool Is3D = Model.GenInfo.Is3D;
    // Split puts the copies behind the nodes it copied, so the search from the end meets the copy
    // first. For a node without one it stops at the node itself.
    const auto TwinOf = [&](int Node) {
        int Twin = Mesh.FileNodeCount() - 1;
        while (Mesh.Coords()[Twin] != Mesh.Coords()[Node])
            --Twin;
        return Twin;
    };
    ReadWaterLoads(Model);
    const auto Loads = Model.Structures.Items(fsWDistLoad);
    // Works on a copy of the loads, as Add changes the structures while the loop runs.
    for (const TStructure& Load : std::vector(Loads.begin(), Loads.end())) {
        if (Mesh.Coords()[Load.Nodes[0]].Y != Slab)
            continue;
        TStructure Interface(Is3D ? scInterface6 : scInterface2D, 1, Load.NodeCount);
        Interface.Nodes = Interface.NodesW = Load.Nodes;
        // A load has corners and middle nodes in turn, this interface the three corners first:
        // load nodes 0, 2, 4, 1, 3, 5.
        if (Is3D)
            for (int Corner = 0; Corner < 3; ++Corner) {
                Interface.NodesW[Corner] = Load.Nodes[2 * Corner];
                Interface.NodesW[Corner + 3] = Load.Nodes[2 * Corner + 1];
            }
        // NodesW keeps the nodes of the slab, on which the loads stand; Nodes gets the copies that
        // belong to the soil above.
        for (int Local = 0; Local < Load.NodeCount; ++Local)
            Interface.Nodes[Local] = TwinOf(Interface.NodesW[Local]);
        Model.Structures.Add(Interface, Model.Mesh);
    }
    ASSERT_TRUE(Model.Structures.Exists(fsInterface));
    for (int Element = 0; Element < Mesh.ElementCount(); ++Element)
        Model.Mesh.SetActive(Element, Mesh.Element(Element).CenterPoint().Y < Slab);
    ConnectMesh(Model);
    Loaded.SetPorePressure([](const TSvkPoint&, int) { return -1; });
    ProcessAfterResultsLoaded(Model, Loaded.Results);
    ExpectLevelFromTo(WaterLevel(Loaded), 0, 4);
}

INSTANTIATE_TEST_SUITE_P(ElementTypes, TPond, testing::Values(3, 6, 15, 10, -15));

TEST(TModelPreparation, RefusesWhatACallTypeHasNot)
{
    struct TStage
    {
        const char* Name;
        std::function<void(TDataModel&, TResultData&)> Run;
        TCallTypeSet In2D;
        TCallTypeSet In3D;
    };
    const TCallTypeSet Meshes{catGeneratedMesh, catMeshPointSelection};
    const TCallTypeSet Results{catWaterPreview, catPreview, catCalculationResults, catCurveResults,
                               catPreviewIntermediateResults};
    const TStage Stages[] = {
        {"ProcessAfterMeshLoaded", ProcessAfterMeshLoaded, Meshes | Results,
         Meshes | Results | TCallTypeSet{catGeneratedMeshKNV2D, catGenerateLines}},
        {"ProcessAfterResultsLoaded", ProcessAfterResultsLoaded, Meshes | Results,
         Meshes | Results | TCallTypeSet{catGenerateLines}},
        {"ProcessAfterReLoaded", ProcessAfterReLoaded, Results, Results},
        {"ProcessAfterLoadResultGroups", ProcessAfterLoadResultGroups, Results, Meshes | Results}};
    for (const bool Is3D : {false, true})
        for (int CallType = 0; CallType <= catPreviewIntermediateResults; ++CallType) {
            const TBox Box = MakeBox({0, 0, 0}, {1, 1, Is3D ? 1. : 0.});
            TLoadedModel Loaded(Is3D ? GenerateTetrahedra(10, Box, 1, 1, 1) : GenerateTriangles(6, Box, 1, 1),
                                TCallType(CallType));
            for (const TStage& Stage : Stages) {
                // Stays empty if the stage runs, so one comparison covers both outcomes and the
                // text of the refusal.
                QString Refusal;
                try {
                    Stage.Run(Loaded.Model, Loaded.Results);
                } catch (const EModelPreparation& Error) {
                    Refusal = Error.Message();
                }
                const bool IsKnown = (Is3D ? Stage.In3D : Stage.In2D).Has(TCallType(CallType));
                EXPECT_EQ(Refusal, IsKnown ? QString() : QString(Stage.Name) + " unexpected CallType")
                    << Is3D << CallType;
            }
        }
}

TEST(TModelPreparation, GoesToAnotherStepAndBack)
{
    TLoadedModel Loaded(GenerateTetrahedra(10, MakeBox({0, 0, 0}, {2, 2, 2}), 2, 2, 2,
                                           {.Cluster = [](int, int J, int) { return J; }, .Displace = {}}));
    TDataModel& Model = Loaded.Model;
    Model.Materials->CreateMaterial<TMatEmbeddedPile>();
    const int NodeCount = Model.Mesh.NodeCount();
    const std::vector<int> Ground = GroundSides(Model.Mesh).front();

    TStructure Interface(scInterface6);
    constexpr int CornersFirst[] = {0, 2, 4, 1, 3, 5};
    for (int Local = 0; Local < 6; ++Local)
        Interface.Nodes[Local] = Interface.NodesW[Local] = Ground[CornersFirst[Local]] - 1;
    Model.Structures.Add(Interface, Model.Mesh);
    TStructure GroutBody(scAnchorGroutBody);
    GroutBody.Nodes = Interface.Nodes;
    Model.Structures.Add(GroutBody, Model.Mesh);

    // Puts in what a step brings, with the raw material numbers that the preparation has to
    // replace. It runs again after each reset.
    const auto ReadStep = [&] {
        Loaded.UseSoil();
        Model.Structures.Items(fsInterface)[0].MaterialID = 1000000; // as the soil
        Model.Structures.Items(fsAnchorGroutBody)[0].MaterialID = 3; // the second after one pile material
        TStructure Displacement(scPrescribedDisplacement, 1, 1);
        Displacement.Nodes[0] = 0;
        const int Record = Model.Structures.Add(Displacement, Model.Mesh).FirstForces;
        // Half a unit in X; 1e20 marks a direction that stays free, as FreeDirections confirms
        // below.
        Model.Structures.Kind(fsPrediscDispl).Forces.SetVector(Record, ffExternalForce, {0.5, 1e20, 1e20});
        Model.Mesh.AddNode({1, 1, 1}); // of a volume pile
        Loaded.SetPorePressure([](const TSvkPoint& P, int) { return P.Y - 0.7; });
    };
    ProcessAfterMeshLoaded(Model, Loaded.Results);
    ReadStep();
    ProcessAfterResultsLoaded(Model, Loaded.Results);
    // Each round checks the step, resets it and reads it again. The counts show that nothing piles
    // up: one prescribed displacement and one node more than the mesh had, no matter how many
    // steps came before.
    for (int Step = 0; Step < 3; ++Step) {
        // The ground belongs to the upper layer, whose material is 2.
        EXPECT_EQ(Model.Structures.Items(fsInterface)[0].MaterialID, 2);
        EXPECT_EQ(Model.Structures.Items(fsAnchorGroutBody)[0].MaterialID, 2);
        EXPECT_EQ(Model.Structures.Count(fsPrediscDispl), 1);
        EXPECT_EQ(Model.Structures.FreeDirections(Model.Structures.Items(fsPrediscDispl)[0]),
                  (std::array{false, true, true}));
        EXPECT_EQ(Model.MaximumLoads.PrescribedDisplacement, 0.5);
        EXPECT_EQ(Model.Mesh.NodeCount(), NodeCount + 1);
        Model.PhreaticSurface = BuildPhreaticSurface(Loaded.Results);
        EXPECT_FALSE(Model.PhreaticSurface.Triangles.empty());
        EXPECT_TRUE(Model.FindSoilElementAt({0.3, 0.3, 0.3}));

        // The reset drops what was derived for the step, such as the search for elements and the
        // clusters' links to materials; ProcessAfterReLoaded must bring it back before the next
        // round's checks.
        ResetReInitializedData(Model, Loaded.Results);
        EXPECT_FALSE(Model.FindSoilElementAt({0.3, 0.3, 0.3}));
        EXPECT_EQ(Model.Clusters[0].Material, nullptr);
        EXPECT_TRUE(Model.PhreaticSurface.Triangles.empty());
        ReadStep();
        ProcessAfterReLoaded(Model, Loaded.Results);
    }
}

TEST(TModelPreparation, KeepsAnInterfaceThroughTwoLayersInOneGroup)
{
    TLoadedModel Loaded(GenerateTriangles(6, MakeBox({0, 0, 0}, {1, 2, 0}), 1, 2,
                                          {.Cluster = [](int, int J, int) { return J; }, .Displace = {}}));
    TDataModel& Model = Loaded.Model;
    std::vector<int> Pairs; // up the left side
    // The two elements of the interface share the node at Y = 1, so it occurs twice. Each number
    // is written double, one for either side, since the mesh isn't split here.
    for (const double Y : {0., 0.5, 1., 1., 1.5, 2.}) {
        const auto Node = std::ranges::find(Model.Mesh.Coords(), TSvkPoint{0, Y, 0});
        Pairs.insert(Pairs.end(), 2, int(Node - Model.Mesh.Coords().begin()) + 1);
    }
    Model.StructureBuilder.Build2DInterface(Pairs, std::vector{1, 1}, {}, {}, {});
    const auto Interfaces = Model.Structures.Items(fsInterface);
    for (TStructure& Interface : Interfaces)
        Interface.MaterialID = 1000000; // as the soil
    ConnectMesh(Model);
    ProcessAfterResultsLoaded(Model, Loaded.Results);

    // The elements lie in different layers and so get different materials, 1 and 2, yet they
    // belong to one chain and stay in one group.
    EXPECT_EQ(Interfaces[0].MaterialID, 1);
    EXPECT_EQ(Interfaces[1].MaterialID, 2);
    EXPECT_EQ(Interfaces[0].SmallGroup, Interfaces[1].SmallGroup);
    EXPECT_EQ(Interfaces[0].CurvedGroup, Interfaces[1].CurvedGroup);
}

TEST(TModelPreparation, KeepsPrescribedDisplacementsOfTheMesh)
{
    TLoadedModel Loaded(GenerateTriangles(6, MakeBox({0, 0, 0}, {1, 1, 0}), 1, 1));
    TDataModel& Model = Loaded.Model;
    const auto Build = [&](const std::vector<int>& Nodes) {
        Model.StructureBuilder.Build2DPrescibedDispl(int(Nodes.size()), std::vector{1}, Nodes,
                                                     std::vector{1., 1e20});
    };
    Build({1, 2, 3});
    ProcessAfterMeshLoaded(Model, Loaded.Results);
    // Their values are the step's, also in the first one.
    EXPECT_EQ(Model.Structures.Kind(fsPrediscDispl).Forces.Get(0, ffExternalForce), 0);
    // What existed when ProcessAfterMeshLoaded ran outlives the reset, here the line on nodes 1, 2
    // and 3; the single node that is added later doesn't.
    for (int Step = 0; Step < 3; ++Step) {
        Build({5}); // a single node comes with every step
        EXPECT_EQ(Model.Structures.Count(fsPrediscDispl), 2);
        ResetReInitializedData(Model, Loaded.Results);
        EXPECT_EQ(Model.Structures.Count(fsPrediscDispl), 1);
    }
}

TEST(TModelPreparation, WorksOnSoilWithoutMaterial)
{
    for (const bool Is3D : {false, true}) {
        const TBox Box = MakeBox({0, 0, 0}, {1, 1, Is3D ? 1. : 0.});
        TLoadedModel Loaded(Is3D ? GenerateTetrahedra(10, Box, 1, 1, 1) : GenerateTriangles(6, Box, 1, 1));
        Loaded.SetPorePressure([](const TSvkPoint& P, int) { return P.Y - 0.5; });
        // No material has the number 7 here. The pore pressure does change sign at Y = 0.5, but
        // the surface stays empty, and no stage throws.
        Loaded.Model.Clusters[0].SetSoilMatNo(7);
        ProcessAfterResultsLoaded(Loaded.Model, Loaded.Results);
        EXPECT_FALSE(Loaded.Model.TestSoilMat());
        EXPECT_TRUE(BuildPhreaticSurface(Loaded.Results).Triangles.empty());
    }
}

TEST(TModelPreparation, GivesMaterialsOfOneUserModelOneBlockOfStateParameters)
{
    TLoadedModel Loaded(GenerateTriangles(6, MakeBox({0, 0, 0}, {4, 1, 0}), 4, 1,
                                          {.Cluster = [](int I, int, int) { return I; }, .Displace = {}}));
    TDataModel& Model = Loaded.Model;
    ProcessAfterMeshLoaded(Model, Loaded.Results);
    const std::pair<int, const char*> Models[] = {{2, ""}, {3, "Clay"}, {2, "Sand"}, {3, "Clay"}};
    for (int Number = 1; Number <= 4; ++Number) {
        const auto& [Count, Name] = Models[Number - 1];
        Model.StateParameters.CountOfMaterial[Number] = Count;
        if (TMatSoil& Soil = *GetSoilMaterial(*Model.Materials, Number); *Name) {
            Soil.SetSoilModel(smvUserDefined);
            Soil.SetText(ppUserModel, Name);
        }
    }
    Model.StateParameters.Descriptions = {{"Void ratio", "-"}}; // as the kernel's list has it
    ProcessAfterResultsLoaded(Model, Loaded.Results);

    // The list had one line for five parameters: Clay takes three and Sand two. The first line
    // keeps its text, the missing ones are numbered within their model, so Sand starts again at 1.
    ASSERT_EQ(Model.StateParameters.Descriptions.size(), 5u);
    EXPECT_EQ(Model.StateParameters.Descriptions[0].Name, "[Clay] Void ratio");
    EXPECT_EQ(Model.StateParameters.Descriptions[3].Name, "[Sand] State parameter 1");
    std::vector<int> Offsets;
    for (const TCluster& Cluster : Model.Clusters)
        Offsets.push_back(Cluster.UDSMOffset);
    // Both Clay clusters start at 0 and Sand follows at 3. The first cluster gets 5, the length of
    // the list and thus past its last line.
    EXPECT_EQ(Offsets, (std::vector{5, 0, 3, 0}));
    EXPECT_EQ(Model.Clusters[2].StateParameterCount, 2);
}

TEST(TModelPreparation, KnowsStateParametersByTheirModelWhicheverHaveSoilInThePhase)
{
    TLoadedModel Loaded(GenerateTriangles(6, MakeBox({0, 0, 0}, {3, 1, 0}), 3, 1,
                                          {.Cluster = [](int I, int, int) { return I; }, .Displace = {}}));
    TDataModel& Model = Loaded.Model;
    ProcessAfterMeshLoaded(Model, Loaded.Results);
    const char* const Names[] = {"Clay", "Sand", "Peat"};
    for (int Number = 1; Number <= 3; ++Number) {
        TMatSoil& Soil = *GetSoilMaterial(*Model.Materials, Number);
        Soil.SetSoilModel(smvUserDefined);
        Soil.SetText(ppUserModel, Names[Number - 1]);
    }
    // Two lines for Clay, two for Sand and one for Peat. The list stays this long in each phase
    // below, also when a model has no soil.
    const std::vector<TStateParameterRec> OfKernel{
        {"e", ""}, {"p", ""}, {"OCR", ""}, {"Bond", ""}, {"Fibres", ""}};
    // Prepares a phase in which the materials have these counts and returns the names shown. The 0
    // put in front makes the material number the index.
    const auto InPhase = [&](std::vector<int> Counts) {
        Counts.insert(Counts.begin(), 0);
        Model.StateParameters.CountOfMaterial = Counts;
        Model.StateParameters.Descriptions = OfKernel;
        ProcessAfterReLoaded(Model, Loaded.Results);
        QStringList Shown;
        for (const TStateParameterRec& Parameter : Model.StateParameters.Descriptions)
            Shown += Parameter.Name;
        return Shown.join(", ");
    };
    EXPECT_EQ(InPhase({2, 2, 1}), "[Clay] e, [Clay] p, [Sand] OCR, [Sand] Bond, [Peat] Fibres");
    const TResultParameter Bond = Model.StateParameters.At(3);
    // The five lines less two for Sand and one for Peat leave two, which are Clay's and are passed
    // over.
    EXPECT_EQ(InPhase({0, 2, 1}), "[Sand] OCR, [Sand] Bond, [Peat] Fibres");
    EXPECT_EQ(Model.StateParameters.PositionOf(Bond), 1);
    EXPECT_EQ(InPhase({2, 0, 1}), "[Clay] e, [Clay] p, [Peat] Fibres");
    EXPECT_EQ(Model.StateParameters.PositionOf(Bond), -1);
    EXPECT_EQ(GetStateParameterData(Model, Bond).Name, "[Sand] Bond");
    // How many lines belong to which of the absent ones?
    EXPECT_EQ(InPhase({0, 0, 1}), "[Peat] Fibres");
    // In the phase before, the four spare lines all lay ahead of Peat, so its line was the last.
    // Here Clay and Peat are absent on both sides of Sand, the three spare lines can't be shared
    // out between them, and Sand gets numbered names.
    EXPECT_EQ(InPhase({0, 2, 0}), "[Sand] State parameter 1, [Sand] State parameter 2");
}

} // namespace
