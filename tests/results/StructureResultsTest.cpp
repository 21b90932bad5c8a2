/*
 * Builds a small block of ten-node tetrahedra, hangs structures on its nodes by coordinates,
 * writes forces straight into the records of each kind and checks what queries give back. The
 * structure tests share one path: add the structures, write the forces, call Finish to group them
 * and announce the change, then read values by node, stress point or element. The expected numbers
 * pin down where neighbouring elements are averaged, which quantities exist on which kind, and how
 * strength, units and missing data enter. Later tests use the same model for formulas of the user,
 * for hiding results that mean nothing in a cluster, and for the text shown in tables.
 */
#include "results/StructureResults.h"
#include "model/structures/StructureGroups.h"
#include "results/ResultInfo.h"
#include "results/ResultQuery.h"
#include "results/SkippedResults.h"
#include "support/LoadedModel.h"
#include "support/Printers.h"
#include "support/SampleMeshes.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

namespace {

// A block of ten-node tetrahedra with structures on its nodes.
struct TLoadedStructures : TLoadedModel
{
    // An alias of the list inside the model, so that what a test adds here is what the queries
    // see.
    TStructureList& List = Model.Structures;

    // The box is cut into two cells of width 2 each way, so corners and midside nodes lie at whole
    // coordinates from 0 to 4. With two clusters the cells alternate along the first index: I = 0
    // goes to cluster 0 and I = 1 to cluster 1. With one cluster everything is in cluster 0.
    explicit TLoadedStructures(int ClusterCount = 1)
        : TLoadedModel(GenerateTetrahedra(
              10, TBox{{0, 0, 0}, {4, 4, 4}}, 2, 2, 2,
              {.Cluster = [ClusterCount](int I, int, int) { return I % ClusterCount; }, .Displace = {}}))
    {
        Results.SetLoadedResultGroups(AllResultGroups());
    }

    // P must be the exact position of a node. Comparing without a tolerance works because the
    // tests use whole coordinates. For a point that is no node the search runs to the end and the
    // result is the number of nodes, which is no valid index.
    int NodeAt(const TSvkPoint& P) const
    {
        const auto Coords = Model.Mesh.Coords();
        return int(std::ranges::find(Coords, P) - Coords.begin());
    }
    // The places must come in the order in which the class numbers its nodes. The geometry is
    // computed from the mesh before the structure is moved into the list. The local object is
    // empty afterwards, so a test that wants to change something further has to use the returned
    // reference.
    TStructure& Add(TStructureClass Class, const std::vector<TSvkPoint>& Places)
    {
        TStructure Structure(Class, 1, int(Places.size()));
        for (std::size_t Local = 0; Local < Places.size(); ++Local)
            Structure.Nodes[Local] = NodeAt(Places[Local]);
        Structure.FirstChainNode = Structure.Nodes[0];
        Structure.InitializeGeometry(Model.Mesh);
        return List.Add(std::move(Structure), Model.Mesh);
    }
    // Call this once the structures are in the list, since the groups are built from what it holds
    // at that moment. The results are told last, so that they see the finished groups.
    void Finish()
    {
        BuildStructureGroups(List, Model.Mesh, true);
        Results.ModelChanged();
    }
    double Value(TContourType Quantity, const TResultEntity& Entity, bool IsSmoothed = true) const
    {
        // Storage units make the answer comparable with the number that a test wrote, whatever is
        // set for display. The query is made anew on each call, so it also sees changes made
        // between two calls.
        return TResultQuery(Results, Quantity, {.IsSmoothed = IsSmoothed, .InStorageUnits = true})
            .Value(Entity);
    }
    void SetDisplacement(int Node, const TSvkPoint& U)
    {
        // Three values per node lie one after another, so node 5 starts at index 15. Copying from
        // the address of X relies on X, Y and Z being adjacent in the point.
        std::copy_n(&U.X, 3, Results.Edit(rbTotalDisplacements).begin() + 3 * Node);
    }
};

std::vector<TSvkPoint> Triangle(const TSvkPoint& A, const TSvkPoint& B, const TSvkPoint& C)
{
    // Runs around the triangle: corners get the local numbers 0, 2 and 4, midside nodes 1, 3 and
    // 5. The common node of several plates is passed as A, which makes it local node 0 of each of
    // them.
    return {A, TSvkPoint::Average(A, B), B, TSvkPoint::Average(B, C), C, TSvkPoint::Average(C, A)};
}

// Of four plates around a node, where a line parts the first two from the others.
void ExpectSmoothingOnEachSide(TLoadedStructures& M)
{
    // A plate has six records, one per node, so 6 * Plate is its local node 0, the shared one. The
    // plates are equally large, hence plain averages: (10 + 20) / 2 = 15 on one side and (-50 -
    // 70) / 2 = -60 on the other. Smoothing across the line would give -22.5 everywhere.
    TStructureForces& Forces = M.List.Kind(fsPlate).Forces;
    for (int Plate = 0; Plate < 4; ++Plate)
        Forces.Set(6 * Plate, ffM11, std::array{10, 20, -50, -70}[Plate]);
    M.Finish();
    for (int Plate = 0; Plate < 4; ++Plate)
        EXPECT_DOUBLE_EQ(M.Value(ctPlaneStructureM11, TResultEntity::StructureNode(Plate, 0)),
                         Plate < 2 ? 15 : -60);
}

} // namespace

TEST(StructureResults, MomentsAreSmoothedWithinAFlatPartOnly)
{
    TLoadedStructures M;
    // Two plates of area 2 and 4 in a plane, a third at a right angle; they meet at the origin.
    M.Add(scPlate, Triangle({0, 0, 0}, {2, 0, 0}, {0, 2, 0}));
    M.Add(scPlate, Triangle({0, 0, 0}, {2, 0, 0}, {4, 4, 0}));
    M.Add(scPlate, Triangle({0, 0, 0}, {0, 0, 2}, {0, 2, 0}));
    // The area is set by hand to get a round result. The expected 5 fits weights inverse to the
    // area: (4 / 2 + 8 / 6) / (1 / 2 + 1 / 6) = 5. Weights proportional to the area would give 7.
    M.List.Items(fsPlate)[1].AreaLength = 6;
    TStructureForces& Forces = M.List.Kind(fsPlate).Forces;
    Forces.Set(0, ffM11, 4);
    Forces.Set(6, ffM11, 8);
    Forces.Set(12, ffM11, 100);
    M.Finish();
    for (const int Plate : {0, 1})
        EXPECT_DOUBLE_EQ(M.Value(ctPlaneStructureM11, TResultEntity::StructureNode(Plate, 0)), 5);
    // The upright plate shares the node but lies in another plane, so its 100 neither changes nor
    // leaks into the other two.
    EXPECT_DOUBLE_EQ(M.Value(ctPlaneStructureM11, TResultEntity::StructureNode(2, 0)), 100);
    EXPECT_DOUBLE_EQ(M.Value(ctPlaneStructureM11, TResultEntity::StructureNode(0, 0), false), 4);

    // A plate that doesn't exist takes no part.
    M.List.Items(fsPlate)[1].Enabled = false;
    // The flag was changed directly in the list, so the results have to be told before the next
    // query.
    M.Results.ModelChanged();
    // With its neighbour gone each plate is left with its own value. The disabled plate can still
    // be asked and answers 8.
    EXPECT_DOUBLE_EQ(M.Value(ctPlaneStructureM11, TResultEntity::StructureNode(0, 0)), 4);
    EXPECT_DOUBLE_EQ(M.Value(ctPlaneStructureM11, TResultEntity::StructureNode(1, 0)), 8);
}

// The limit below which a moment counts as zero has to follow the unit of force. In N the value
// 5e-9 must vanish, while in MN the smaller number 5e-11 must survive, so no fixed limit on the
// stored number could pass all three rounds.
TEST(StructureResults, ASmallForceInLargeUnitsIsNoRoundingError)
{
    for (const auto& [Unit, kN] : {std::pair{"kN", 1.}, {"MN", 1e-3}, {"N", 1e3}}) {
        TLoadedStructures M;
        M.Model.GenInfo.SetUnitF(Unit);
        M.Add(scPlate, Triangle({0, 0, 0}, {2, 0, 0}, {0, 2, 0}));
        TStructureForces& Forces = M.List.Kind(fsPlate).Forces;
        Forces.Set(0, ffM11, 5e-8 * kN);
        Forces.Set(1, ffM11, 5e-12 * kN);
        M.Finish();
        EXPECT_DOUBLE_EQ(M.Value(ctPlaneStructureM11, TResultEntity::StructureNode(0, 0)), 5e-8 * kN) << Unit;
        // Compared exactly, because a rounding error is to be replaced by a true zero and not just
        // by something small.
        EXPECT_EQ(M.Value(ctPlaneStructureM11, TResultEntity::StructureNode(0, 1)), 0) << Unit;
    }
}

// A beam on a wall that an anchor pulls in the middle: the shear force changes its sign there.
TEST(StructureResults, ForcesJumpWhereSomethingIsAttached)
{
    // The first case, an empty optional, is the control: nothing is attached, so beams and walls
    // alone must not cause a jump.
    for (const std::optional<TStructureClass> Attached :
         {std::optional<TStructureClass>(), std::optional(scNodeToNodeAnchor), std::optional(scPointSupport),
          std::optional(scPointLoad), std::optional(scBeam)}) {
        TLoadedStructures M;
        M.Add(scBeam, {{0, 0, 0}, {1, 0, 0}, {2, 0, 0}});
        M.Add(scBeam, {{2, 0, 0}, {3, 0, 0}, {4, 0, 0}});
        M.Add(scWall6, Triangle({0, 0, 0}, {2, 0, 0}, {0, 2, 0}));
        M.Add(scWall6, Triangle({2, 0, 0}, {4, 0, 0}, {4, 2, 0}));
        if (Attached == scNodeToNodeAnchor)
            M.Add(*Attached, {{2, 0, 0}, {2, 4, 4}});
        else if (Attached == scBeam)
            M.Add(*Attached, {{2, 0, 0}, {2, 0, 1}, {2, 0, 2}});
        else if (Attached)
            M.Add(*Attached, {{2, 0, 0}});
        TStructureForces& Forces = M.List.Kind(fsBeam).Forces;
        // A beam has three records, so record 2 is the last node of the first beam and record 3
        // the first node of the second. Both are the node at (2, 0, 0). An attached beam is added
        // after these two and leaves their records where they are.
        Forces.Set(2, ffQz, 65.8);
        Forces.Set(3, ffQz, -65.8);
        M.Finish();
        // Without an attachment the two values are averaged to (65.8 - 65.8) / 2 = 0, which would
        // hide the peak. With one, each beam keeps its own value and sign.
        const double Expected = Attached ? 65.8 : 0;
        EXPECT_DOUBLE_EQ(M.Value(ctLinearStructureQ12, TResultEntity::StructureNode(0, 2)), Expected);
        EXPECT_DOUBLE_EQ(M.Value(ctLinearStructureQ12, TResultEntity::StructureNode(1, 0)), -Expected);
    }
}

// Across a rib the moment may jump, but not between neighbours on one side of it.
TEST(StructureResults, APlateIsSmoothedOnEachSideOfARib)
{
    TLoadedStructures M;
    const TSvkPoint Middle{2, 2, 0}, East{4, 2, 0}, West{0, 2, 0}, North{2, 4, 0}, South{2, 0, 0};
    // The order matters to the shared check: the first two plates lie at Y above 2, the last two
    // below. The beams added next run along Y = 2 between them.
    for (const auto& [A, B] : {std::pair{East, North}, {North, West}, {West, South}, {South, East}})
        M.Add(scPlate, Triangle(Middle, A, B));
    M.Add(scBeam, {West, {1, 2, 0}, Middle});
    M.Add(scBeam, {Middle, {3, 2, 0}, East});
    ExpectSmoothingOnEachSide(M);
}

TEST(StructureResults, APlateIsSmoothedOnEachSideOfAHingeWhateverTheNumbersOfItsNodes)
{
    const TSvkPoint Middle{2, 2, 0}, East{4, 2, 0}, West{0, 2, 0}, North{2, 4, 0}, South{2, 0, 0};
    std::vector<TSvkPoint> Line{West, {1, 2, 0}, Middle, {3, 2, 0}, East};
    // Each round moves the first place to the end, so that each of the five nodes leads once.
    // After the first round the list no longer runs from one end to the other: it may start in the
    // middle and step from East back to West. The result must not depend on that.
    for (int First = 0; First < std::ssize(Line); ++First, std::ranges::rotate(Line, Line.begin() + 1)) {
        TLoadedStructures M;
        for (const auto& [A, B] : {std::pair{East, North}, {North, West}, {West, South}, {South, East}})
            M.Add(scPlate, Triangle(Middle, A, B));
        TStructure Hinge(scPlatePlateConnection, -1);
        Hinge.Nodes[0] = M.NodeAt(Line[0]);
        for (const TSvkPoint& Place : Line) {
            TConnectionNodePair& Pair = Hinge.Get<TConnectionFacts>().NodePairs.emplace_back();
            Pair.LeadingNode = M.NodeAt(Place);
            // The partner is the node straight above on the top face, a different node from the
            // leading one. The plates use the leading nodes alone.
            Pair.SlaveNode = M.NodeAt(Place + TSvkPoint{0, 0, 4});
            Pair.LeadingStructure = Pair.SlaveStructure = 0;
        }
        M.List.Add(std::move(Hinge), M.Model.Mesh);
        ExpectSmoothingOnEachSide(M);
    }
}

TEST(StructureResults, InterfacesAreNotSmoothedIn2DAndSaturatedUnlessTheFileSaysOtherwise)
{
    TLoadedStructures M;
    M.Add(scInterface6, Triangle({0, 0, 0}, {2, 0, 0}, {0, 2, 0}));
    M.Add(scInterface6, Triangle({0, 0, 0}, {0, 2, 0}, {2, 0, 0}));
    TStructureForces& Forces = M.List.Kind(fsInterface).Forces;
    Forces.Set(0, ffTrn, -100);
    // The second interface is asked where its records start instead of assuming a fixed number per
    // interface.
    Forces.Set(M.List.Items(fsInterface)[1].FirstForces, ffTrn, -20);
    Forces.Set(0, ffPExcess, -7);
    M.Finish();
    // Puts both interfaces into one group by hand, after Finish has built the groups, so that
    // nothing but the dimension of the model can keep them from being smoothed together.
    for (TStructure& Interface : M.List.Items(fsInterface))
        Interface.SmallGroup = 0;
    const auto Node = TResultEntity::StructureNode(0, 0);
    // Makes sure that they are averaged in 3D, (-100 - 20) / 2 = -60. Without this the unsmoothed
    // -100 below would prove nothing.
    ASSERT_DOUBLE_EQ(M.Value(ctInterfaceEffectiveNormalStress, Node), -60);

    M.Model.GenInfo.Is3D = false;
    M.Model.GenInfo.HasEffectiveSaturation = true; // of the soil only
    EXPECT_DOUBLE_EQ(M.Value(ctInterfaceEffectiveNormalStress, Node), -100);
    // Total stress is the effective stress plus saturation times the pore pressure. As long as no
    // saturation was written for the interface it counts as 1: -100 - 7 = -107. With 0.5 it
    // becomes -100 - 3.5 = -103.5.
    EXPECT_DOUBLE_EQ(M.Value(ctInterfaceTotalNormalStress, Node), -107);
    Forces.Set(0, ffEffSat, 0.5);
    EXPECT_DOUBLE_EQ(M.Value(ctInterfaceTotalNormalStress, Node), -103.5);
}

TEST(StructureResults, PileTractionsStayWhereElasticSoilEnds)
{
    TLoadedStructures M(2);
    MaterialsOfType<TMatSoil>(*M.Model.Materials)[0]->SetSoilModel(smvLinearElastic);
    // A pile refers to its soil element by a number that is one above the index in the mesh.
    const int Elastic = M.Model.Mesh.ElementsOfCluster(0)[0] + 1,
              Sand = M.Model.Mesh.ElementsOfCluster(1)[0] + 1;
    // Three elements of one pile: in elastic soil, in sand, in sand.
    const double Length = 4. / 3;
    int Soil[] = {Elastic, Sand, Sand};
    for (int Element = 0; Element < 3; ++Element) {
        TStructure& Pile = M.Add(scEmbeddedPile, {{0, 0, 0}, {0, 1, 0}, {0, 2, 0}});
        // Replaces the nodes found from the places, which merely served to create the element. The
        // three elements now form the chain 0-10-1, 1-11-2, 2-12-3, so that neighbours share an
        // end node.
        Pile.Nodes = {Element, Element + 10, Element + 1, -1, -1, -1, -1, -1, -1};
        Pile.AreaLength = Length;
        Pile.Get<TPileFacts>().SoilElement = Soil[Element];
    }
    TStructureForces& Forces = M.List.Kind(fsEmbeddedPile).Forces;
    // The division is one of integers: records 0 to 2 get 0, records 3 to 5 get 1 and records 6 to
    // 8 get 2, a constant value per element with a step at each joint.
    for (int Record = 0; Record < 9; ++Record) {
        Forces.Set(Record, ffTractionN, Record / 3);
        Forces.Set(Record, ffN, Record / 3);
    }
    M.Finish();
    const auto End = TResultEntity::StructureNode(0, 2), Middle = TResultEntity::StructureNode(1, 2);
    // At the border of the elastic soil the traction keeps the element's own 0. Between the two
    // elements in sand it is averaged to (1 + 2) / 2 = 1.5. The axial force runs on through the
    // pile, so at the same border it is smoothed to (0 + 1) / 2 = 0.5.
    EXPECT_DOUBLE_EQ(M.Value(ctLinearStructureT1, End), 0);
    EXPECT_DOUBLE_EQ(M.Value(ctLinearStructureT1, Middle), 1.5);
    EXPECT_DOUBLE_EQ(M.Value(ctLinearStructureN, End), 0.5);
}

TEST(StructureResults, EveryKindHasItsOwnQuantities)
{
    TLoadedStructures M;
    // Here several kinds share one list, so an entity needs the global number that the list gave
    // out, not the position within the kind.
    const int Anchor = M.Add(scNodeToNodeAnchor, {{0, 0, 0}, {2, 0, 0}}).GlobalID;
    const int Beam = M.Add(scBeam, {{0, 0, 0}, {1, 0, 0}, {2, 0, 0}}).GlobalID;
    const int Plate = M.Add(scPlate, Triangle({0, 0, 0}, {2, 0, 0}, {0, 2, 0})).GlobalID;
    const int Load = M.Add(scWDistLoad6, Triangle({0, 0, 0}, {2, 0, 0}, {0, 2, 0})).GlobalID;
    const int Support = M.Add(scPointSupport, {{0, 0, 0}}).GlobalID;
    const int Well = M.Add(scWell, {{0, 0, 0}, {2, 0, 0}}).GlobalID;
    const int Prescribed = M.Add(scPrescribedDisplacement, {{0, 0, 0}, {2, 0, 0}}).GlobalID;
    // Record 1 is the second node. The expected length there is 0.5, so the component of 20000 is
    // left out of it.
    M.List.Kind(fsPrediscDispl).Forces.SetVector(1, ffExternalForce, {0, -0.5, 20000});
    TStructure& Pile = M.Add(scEmbeddedPile, {{0, 0, 0}, {1, 0, 0}, {2, 0, 0}});
    Pile.ChainNo = 4;
    // The force at the foot is stored apart from the pile and found through the chain number and
    // the node number, which again is one above the index. The other nodes of the pile therefore
    // have no such value.
    TStructureFootData& Foot = M.Model.EmbeddedPileFeet.Forces.emplace_back();
    Foot.ChainNo = 4;
    Foot.NodeNo = Pile.Nodes[2] + 1;
    Foot.FNValue = -40;
    // Every force has its number as value.
    for (const TStructureType Type : {fsNodeToNodeAnchor, fsBeam, fsPlate, fsWDistLoad})
        for (int Field = 0; Field < ForceFieldCount; ++Field) {
            TStructureKind& Kind = M.List.Kind(Type);
            // One is added so that the first field isn't zero either. As no two fields hold the
            // same number, a query that reads the wrong field is caught.
            std::ranges::fill(Kind.Forces.Edit(TForceField(Field)), Field + 1);
            std::ranges::fill(Kind.StressPointForces.Edit(TForceField(Field)), Field + 1);
        }
    // These values must be written after the loop, which would overwrite them. Flow and pressure
    // are negative to show where a result is a magnitude: the flow of -3 is reported as 3, whereas
    // the pressure keeps its sign.
    M.List.Kind(fsPlate).Forces.Set(0, ffTemperatureFlow, -3);
    M.List.Kind(fsWDistLoad).Forces.SetVector(0, ffExternalForce, {0, 0, 3});
    M.List.Kind(fsWDistLoad).Forces.Set(0, ffWaterPressure, -3);
    M.List.Find(Support)->Get<TPointSupportFacts>().PSForce = 7;
    M.List.Find(Well)->Facts = TFlowFacts{1, 2, 3};
    M.Finish();

    // NaN stands for a quantity that the structure or place doesn't have, as opposed to one that
    // is zero.
    constexpr double None = std::numeric_limits<double>::quiet_NaN(), Degrees = 180 / std::numbers::pi;
    // The rotations are expected in degrees although storage units are asked for. The relative
    // skin friction is the traction divided by its limit, with a cast because both are integers
    // here. The length quality of the plate is its shortest side over its longest, 2 / sqrt(8) =
    // sqrt(0.5).
    const struct
    {
        TContourType Quantity;
        TResultEntity Entity;
        double Value;
    } Cases[] = {
        {ctLinearStructureN, TResultEntity::StructureNode(Anchor, 0), ffN + 1},
        {ctLinearStructureQ12, TResultEntity::StructureNode(Anchor, 0), None},
        {ctLinearStructureQ12, TResultEntity::StructureNode(Beam, 0), ffQz + 1},
        {ctLinearStructureM2, TResultEntity::StructureNode(Beam, 0), ffM33 + 1},
        {ctPlaneStructureQ13, TResultEntity::StructureNode(Plate, 0), ffQ13 + 1},
        {ctPlaneStructureQ13, TResultEntity::StructureStressPoint(Plate, 2), ffQ13 + 1},
        {ctPExcess, TResultEntity::StructureStressPoint(Plate, 2), ffPExcess + 1},
        {ctIncPlateRotX, TResultEntity::StructureNode(Plate, 0), (ffdRotX + 1) * Degrees},
        {ctIncPlateRotY, TResultEntity::StructureNode(Plate, 0), (ffdRotY + 1) * Degrees},
        {ctPExcess, TResultEntity::StructureNode(Load, 0), None},
        {ctPWater, TResultEntity::StructureNode(Load, 0), -3},
        {ctWaterLoad, TResultEntity::StructureNode(Load, 0), 3},
        {ctWaterLoadZ, TResultEntity::StructureNode(Load, 0), 3},
        {ctSpringForce, TResultEntity::StructureNode(Support, 0), 7},
        {ctSpringForce, TResultEntity::StructureNode(Beam, 0), None},
        {ctStructureFootForces, TResultEntity::StructureNode(Pile.GlobalID, 2), -40},
        {ctStructureFootForces, TResultEntity::StructureNode(Pile.GlobalID, 0), None},
        // Its files have no heat flow.
        {ctSoilTemperatures, TResultEntity::StructureNode(Pile.GlobalID, 0), None},
        {ctQtTot, TResultEntity::StructureNode(Pile.GlobalID, 0), None},
        // Nor the limit of its skin friction.
        {ctTMax, TResultEntity::StructureNode(Pile.GlobalID, 0), None},
        {ctTRel, TResultEntity::StructureNode(Pile.GlobalID, 0), None},
        {ctTRel, TResultEntity::StructureNode(Beam, 0), double(ffTractionN + 1) / (ffTMax + 1)},
        {ctQtTot, TResultEntity::StructureNode(Plate, 0), 3},
        {ctWellDischarge, TResultEntity::StructureElement(Well), 3},
        {ctWellDrainHead, TResultEntity::StructureElement(Well), 2},
        {ctWellDrainHead, TResultEntity::StructureElement(Plate), None},
        {ctArea, TResultEntity::StructureElement(Plate), 2},
        {ctLength, TResultEntity::StructureElement(Plate), None},
        {ctArea, TResultEntity::StructureElement(Beam), None},
        {ctQualityLinLength, TResultEntity::StructureElement(Beam), 1},
        // Nodes show what holds for their element.
        {ctLength, TResultEntity::StructureNode(Beam, 1), 2},
        {ctWellDrainHead, TResultEntity::StructureNode(Well, 0), 2},
        {ctQualityLength, TResultEntity::StructureNode(Plate, 4), std::sqrt(0.5)},
        {ctX, TResultEntity::StructureNode(Beam, 1), 1},
        {ctPrescribedDisplacement, TResultEntity::StructureNode(Prescribed, 1), 0.5},
        {ctPrescribedDisplacementX, TResultEntity::StructureNode(Beam, 2), ffExternalForce + 1},
        // Places that there aren't.
        {ctLinearStructureN, TResultEntity::StructureNode(Anchor, 2), None},
        {ctLinearStructureN, TResultEntity::StructureNode(99, 0), None},
        {ctPlaneStructureQ13, TResultEntity::StructureStressPoint(Plate, 3), None},
    };
    for (const auto& Case : Cases) {
        const double Value = M.Value(Case.Quantity, Case.Entity);
        // NaN equals nothing, itself included, so it needs a test of its own. If a number is
        // expected and NaN comes, the comparison with the tolerance is false and the case fails.
        EXPECT_TRUE(std::isnan(Case.Value) ? std::isnan(Value) : std::abs(Value - Case.Value) < 1e-9)
            << IdentifierOf(Case.Quantity).toStdString() << ' ' << Value << " instead of " << Case.Value;
    }
    EXPECT_DOUBLE_EQ(TResultQuery(M.Results, ctLinearStructureN, {.IsSmoothed = true})
                         .ValueAt(TResultEntity::StructureElement(Beam), {0.3, 0, 0}),
                     ffN + 1);
}

TEST(StructureResults, InterfacesShowHowTheirSidesMoveApart)
{
    TLoadedStructures M;
    // Its wall side is a node of its own at one corner only.
    M.Add(scInterface6, {{0, 0, 0}, {2, 0, 0}, {0, 2, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}});
    TStructure& Interface = M.List.Items(fsInterface)[0];
    Interface.NodesW = Interface.Nodes;
    // Both sides start with the same nodes. Giving one corner another node creates a single pair
    // that can move apart, here (3, 2, 1) - (1, 1, 1) = (2, 1, 0). At the other nodes the
    // difference is zero by construction.
    Interface.NodesW[0] = M.NodeAt({4, 4, 4});
    Interface.MaterialID = 1;
    M.SetDisplacement(Interface.Nodes[0], {3, 2, 1});
    M.SetDisplacement(Interface.NodesW[0], {1, 1, 1});
    M.Finish();
    EXPECT_EQ(TResultQuery(M.Results, ctIRelUtot, {.IsSmoothed = true, .InStorageUnits = true})
                  .Vector(TResultEntity::StructureNode(0, 0)),
              (TSvkPoint{2, 1, 0}));
    EXPECT_EQ(M.Value(ctIRelUx, TResultEntity::StructureNode(0, 1)), 0);

    // The soil is drawn apart along the normal where there are two nodes, outwards at the rim.
    const TSvkPoint Normal = Interface.LocalCoords.Axis3;
    EXPECT_EQ(SoilConnectivityDisplacement(M.Results, Interface.Nodes[0]).Z != 0, Normal.Z != 0);
    // The slanting side runs from (2, 0) to (0, 2), so the way out of the triangle at its middle
    // is along (1, 1, 0). The shift has length 1.
    EXPECT_EQ(SoilConnectivityDisplacement(M.Results, Interface.Nodes[4]), (TSvkPoint{1, 1, 0}.Normalized()));
    // A node without an interface stays where it is.
    EXPECT_EQ(SoilConnectivityDisplacement(M.Results, M.NodeAt({4, 4, 0})), TSvkPoint());
    // Stresses that were not written are unknown. Without strength everything is used up.
    EXPECT_TRUE(std::isnan(M.Value(ctInterfaceRelativeShearStress, TResultEntity::StructureNode(0, 0))));
    // Asking for a field to edit is enough to make it count as written, even though no value is
    // set. The answer then changes from unknown to fully used.
    for (const TForceField Stress : {ffTrn, ffTrs, ffTrsz})
        M.List.Kind(fsInterface).Forces.Edit(Stress);
    EXPECT_EQ(M.Value(ctInterfaceRelativeShearStress, TResultEntity::StructureNode(0, 0)), 1);
}

TEST(StructureResults, InterfacesHoldAPartOfTheSoilsStrength)
{
    TLoadedStructures M;
    TMatSoil& Sand = *MaterialsOfType<TMatSoil>(*M.Model.Materials)[0];
    Sand.SetParameterValue(ppCRef, 10);
    Sand.SetParameterValue(ppPhi, 30);
    Sand.SetParameterValue(ppCIncr, 2);
    Sand.SetParameterValue(ppVerticalRef, 1);
    Sand.SetParameterValue(ppRInter, 0.5);
    // Divides the whole strength, cohesion as well as friction.
    M.Model.CalcInfo.SMSf = 1.25;
    // Its first node lies 1 below the level of reference, the third 1 above.
    M.Add(scInterface6, {{0, 0, 0}, {2, 0, 0}, {0, 2, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}}).MaterialID = 1;
    // The records are filled evenly, so the two nodes differ in their height alone, which is
    // measured along Y.
    TStructureForces& Forces = M.List.Kind(fsInterface).Forces;
    for (const auto& [Field, Value] :
         {std::pair(ffTrn, -50.), {ffTrs, 12.}, {ffTrsz, -5.}, {ffPExcess, -3.}, {ffPSteadyWithSuction, -7.}})
        std::ranges::fill(Forces.Edit(Field), Value);
    M.Finish();
    // The cohesion grows by 2 per unit of depth below the reference level: 10 + 2 * 1 = 12 at the
    // first node. Above the level it stays 10 and doesn't fall to 8. Friction is 50 * tan(30°),
    // about 28.87. Half of the sum divided by 1.25 gives about 16.35.
    const double Friction = 50 / std::sqrt(3.), Deep = 0.5 * (12 + Friction) / 1.25;
    const auto First = TResultEntity::StructureNode(0, 0), Third = TResultEntity::StructureNode(0, 2);
    EXPECT_NEAR(M.Value(ctInterfaceTauMax, First), Deep, 1e-9);
    EXPECT_NEAR(M.Value(ctInterfaceTauMax, Third), 0.5 * (10 + Friction) / 1.25, 1e-9);
    // The two shear components combine to sqrt(12² + 5²) = 13.
    EXPECT_NEAR(M.Value(ctInterfaceRelativeShearStress, First), 13 / Deep, 1e-9);
    // Both water pressures add to the effective stress: -50 - 3 - 7 = -60.
    EXPECT_NEAR(M.Value(ctInterfaceTotalNormalStress, First), -60, 1e-9);
}

TEST(StructureResults, PlatesWithinOneSoilKeepItsValuesApart)
{
    TLoadedStructures M(2);
    // Both stand across X: one inside the first cluster's border to the second, one within a soil.
    const TMesh& Mesh = M.Model.Mesh;
    int Count = 0;
    // The first round looks for a face between two elements of one cluster, the second for a face
    // between different clusters. Each takes the first that fits and stops, so one plate is added
    // per round.
    for (const auto& [Class, IsSameSoil] : {std::pair(scPlate, true), std::pair(scPlate, false)}) {
        for (int Element = 0; Element < Mesh.ElementCount(); ++Element) {
            bool IsFound = false;
            for (int Side = 9; Side <= 12 && !IsFound; ++Side) {
                const int Other = Mesh.AdjacentElement(Element, Side);
                // A negative neighbour means that the face lies on the outside of the block, where
                // there is no soil on the other side.
                IsFound = Other >= 0 && (Mesh.ClusterOf(Other) == Mesh.ClusterOf(Element)) == IsSameSoil;
                if (!IsFound)
                    continue;
                // The contour lists the nodes of the face by their number within the element. They
                // have to be translated into nodes of the mesh before the plate can use them.
                const auto& Nodes = Mesh.Element(Element).SideShapeData(Side)->OutsideContour;
                TStructure Plate(Class);
                for (int Local = 0; Local < 6; ++Local)
                    Plate.Nodes[Local] = Mesh.ElementNodes(Element)[Nodes[Local]];
                const TStructure& Added = M.List.Add(Plate, Mesh);
                // Links the plate to the soil beside it. The stored copy is linked, not the local
                // one, because the model is what gets evaluated below.
                TSoilSideLinker(Mesh, M.Model.SoilStructureLink).LinkStructures(std::array{Added.LinkSide()});
                ++Count;
            }
            if (IsFound)
                break;
        }
    }
    // Had one of the searches found nothing, the comparison below would say nothing about the
    // difference between the two plates.
    ASSERT_EQ(Count, 2);
    // The plate between two clusters adds no nodes: there the soil values are parted by the change
    // of cluster anyway.
    const std::vector<int> Unsmoothed = UnsmoothedStructureNodes(M.Model);
    const auto& Inside = M.List.Items(fsPlate)[0].Nodes;
    EXPECT_EQ(Unsmoothed, std::vector<int>(Inside.begin(), Inside.begin() + 6));
}

TEST(UserFormulas, AreResultsLikeAllOthers)
{
    TLoadedStructures M;
    // The displacement equals the coordinate, so it varies within an element and a formula applied
    // to the wrong node shows up.
    for (int Node = 0; Node < M.Model.Mesh.NodeCount(); ++Node)
        M.SetDisplacement(Node, {M.Model.Mesh.Coords()[Node].X, 0, 0});
    // A stands for the first variable. The name is left empty, which is why the result is later
    // called by its position, counted from 1.
    M.Model.CalculatedResults = TCalculatedResults({{{{ctUx}}, {}, "F/L^2", "2*A^2", true}});
    const TResultParameter First = M.Model.CalculatedResults.At(0);
    const TResultQuery Formula(M.Results, ctCalcParameter, {.IsSmoothed = true, .Parameter = First});
    const TResultQuery Ux(M.Results, ctUx, {.IsSmoothed = true});
    std::vector<double> Values(M.Model.Mesh.ElementCount() * 10), Displacements(Values.size());
    Formula.ElementValues(nspNode, 0, Values);
    Ux.ElementValues(nspNode, 0, Displacements);
    for (std::size_t Index = 0; Index < Values.size(); ++Index)
        ASSERT_NEAR(Values[Index], 2 * Displacements[Index] * Displacements[Index], 1e-9);
    EXPECT_NEAR(Formula.ValueAt(TResultEntity::SoilElement(0), {0, 0, 0}), Values[0], 1e-9); // a picked point
    // Neither an empty parameter nor a name that no formula has may fail. Both give NaN.
    for (const auto Unknown : {TResultParameter(), TResultParameter("Gone")})
        EXPECT_TRUE(
            std::isnan(TResultQuery(M.Results, ctCalcParameter, {.IsSmoothed = true, .Parameter = Unknown})
                           .Value(TResultEntity::SoilNode(0, 0))));

    EXPECT_EQ(GetCalcParameterData(M.Model, First).Name, "Calculated result 1");
    EXPECT_EQ(GetCalcParameterData(M.Model, First).UnitType, utStress);
    EXPECT_EQ(GetCalcParameterData(M.Model, TResultParameter("Gone")).Name, "Gone (not available)");

    // State parameters are shown in the same units.
    const TResultParameter P("[Clay] p"), Q("[Clay] q");
    M.Model.StateParameters.Descriptions = {{"p", "F/L^2#", P}, {"q", "rad/day", Q}};
    // The letters for force and length are replaced by the units of the project and the rest of
    // the text is kept. A unit without these letters passes unchanged.
    EXPECT_EQ(GetStateParameterData(M.Model, P).Units, "kN/m^2#");
    EXPECT_EQ(GetStateParameterData(M.Model, Q).Units, "rad/day");
}

TEST(UserFormulas, MeanTheSameInAllDisplayUnits)
{
    TLoadedStructures M;
    for (int Node = 0; Node < M.Model.Mesh.NodeCount(); ++Node)
        M.SetDisplacement(Node, {0.25, 0, 0});
    // The constant 0.05 is meant in the unit of storage, so the difference is 0.25 - 0.05 = 0.2 m,
    // shown as 200 in mm. Calculating with displayed numbers would give 249.95. The second formula
    // takes the first by its name, and the ratio 0.2 / 0.25 = 0.8 must not change with the unit.
    M.Model.CalculatedResults = TCalculatedResults(
        {{{{ctUx}}, "Difference", "L", "A-0.05", true},
         {{{ctCalcParameter, TResultParameter("Difference")}, {ctUx}}, {}, "", "A/B", true}});
    for (const auto& [Unit, Factor] : {std::pair{"m", 1}, {"mm", 1000}}) {
        M.Model.GenInfo.PresentationUnits.SetProjectUnit(unLength, Unit);
        // Storage units are not asked for here, unlike in most queries above, because the
        // conversion for display is what is being tested.
        const auto Value = [&](int Formula) {
            return TResultQuery(M.Results, ctCalcParameter,
                                {.IsSmoothed = true, .Parameter = M.Model.CalculatedResults.At(Formula)})
                .Value(TResultEntity::SoilNode(0, 0));
        };
        EXPECT_NEAR(Value(0), 0.2 * Factor, 1e-9) << Unit;
        EXPECT_NEAR(Value(1), 0.8, 1e-9) << Unit;
    }
}

TEST(UserFormulas, DifferFromElementToElementAsTheirVariablesDo)
{
    TLoadedModel M(std::move(MakeSampleMeshes()[0].Mesh));
    M.Model.CalculatedResults = TCalculatedResults({{{{ctQualityAngle}}, {}, {}, "2*A", true}});
    std::vector<double> Values(M.Model.Mesh.ElementCount() * 10);
    TResultQuery(M.Results, ctCalcParameter,
                 {.IsSmoothed = true, .Parameter = M.Model.CalculatedResults.At(0)})
        .ElementValues(nspNode, 0, Values);
    // Makes sure that the elements differ at all. Otherwise a formula evaluated for one element
    // and copied to the rest would pass the loop.
    EXPECT_NE(Values.front(), Values.back());
    // Ten values per element lie together, so Index / 10 is the element. All ten must equal twice
    // its single quality.
    for (std::size_t Index = 0; Index < Values.size(); ++Index)
        ASSERT_DOUBLE_EQ(Values[Index], 2 * M.Model.Mesh.Element(int(Index / 10)).AngleQuality(false));
}

TEST(ResultInfo, HidesWhatMeansNothingInACluster)
{
    TLoadedModel M(std::move(MakeSampleMeshes()[0].Mesh));
    TMatSoil& Soil = *MaterialsOfType<TMatSoil>(*M.Model.Materials)[0];
    const TCluster Porous = M.Model.Clusters[0];
    // Each copy differs from the porous cluster in a single property, so a changed answer can be
    // traced to it.
    TCluster Dry = Porous, Empty = Porous, WithoutMaterial = Porous;
    Dry.IsDry = true;
    Empty.HasSoil = false;
    WithoutMaterial.Material = nullptr;
    const struct
    {
        TContourType Quantity;
        const TCluster& Cluster;
        bool IsHidden;
    } Cases[] = {
        {ctZ, WithoutMaterial, false},
        {ctUx, WithoutMaterial, true},
        {ctUx, Empty, true},
        {ctUx, Porous, false},
        {ctPExcess, Porous, false},
        {ctPExcess, Dry, true},
        {ctPSteadyWithSuction, Dry, true},
        {ctSigxxE, Dry, false},
        {ctRelativeShearStress, Porous, false},
        {ctStateParameter, Porous, true},
        {ctMinRelStiff, Porous, true},
        {ctIsotropicOCR, Porous, true},
    };
    for (const auto& Case : Cases)
        EXPECT_EQ(DoSkipResultDisplay(M.Model, {Case.Quantity}, Case.Cluster), Case.IsHidden)
            << IdentifierOf(Case.Quantity).toStdString();

    // The clusters refer to this material, so changing it here changes the answers for Porous
    // without touching the cluster. Relative shear stress was shown for the former soil model in
    // the table above.
    Soil.SetSoilModel(smvLinearElastic);
    EXPECT_TRUE(DoSkipResultDisplay(M.Model, {ctRelativeShearStress}, Porous));
    Soil.SetDrainage(dsNonPorous);
    EXPECT_TRUE(DoSkipResultDisplay(M.Model, {ctPExcess}, Porous, ssfnpAlways));
    // The last argument overrules the setting of the model in either direction. Without it the
    // model decides, which hides the stress until ShowStressForNonPorous is switched on at the
    // end. Excess pressure stays hidden even if stresses are to be shown.
    EXPECT_FALSE(DoSkipResultDisplay(M.Model, {ctSigxxE}, Porous, ssfnpAlways));
    EXPECT_TRUE(DoSkipResultDisplay(M.Model, {ctSigxxE}, Porous, ssfnpNever));
    EXPECT_TRUE(DoSkipResultDisplay(M.Model, {ctSigxxE}, Porous));
    // Displacement could be shown, excess pressure not. One hidden variable is enough to hide the
    // formula.
    M.Model.CalculatedResults = TCalculatedResults({{{{ctUx}, {ctPExcess}}, {}, {}, "A+B", true}});
    EXPECT_TRUE(DoSkipResultDisplay(M.Model, {ctCalcParameter, M.Model.CalculatedResults.At(0)}, Porous))
        << "a formula of such a result";
    M.Model.ShowStressForNonPorous = true;
    EXPECT_FALSE(DoSkipResultDisplay(M.Model, {ctSigxxE}, Porous));
}

TEST(ResultInfo, WritesResultsAsTablesShowThem)
{
    // A flag is written as a cross or left blank, so that a column of zeros doesn't hide the few
    // points that matter.
    EXPECT_EQ(ResultText(ctPlasticPointHistoryMohrCoulomb, nspStressPoint, 0), "");
    EXPECT_EQ(ResultText(ctPlasticPointHistoryMohrCoulomb, nspStressPoint, 1), "X");
    EXPECT_EQ(ResultText(ctPlasticPointTypeText, nspStressPoint, 1), PlasticPointCaption(1));
    // Numbers are written out in full: no separator for thousands, and small ones without an
    // exponent.
    EXPECT_EQ(ResultText(ctUx, nspNode, 12345), "12345");
    EXPECT_EQ(ResultText(ctUx, nspNode, 0.00005), "0.00005");

    TLoadedStructures M;
    TStructure Beam(scBeam);
    // The model has no material set with this number, so the name falls back to the number itself.
    Beam.MaterialID = 7;
    EXPECT_EQ(GetStructureMaterialName(M.Model, Beam), "(Mat. Set: 7)");
}
