/*
 * Checks which structures a cut meets, where it meets them and which one counts when several share
 * the place. The fixture puts floors, beams, a wall and a load on a cube; its helper builds a
 * section, compares the values read at the found points with a displacement field that equals the
 * position, and returns the structure numbers in the order of the list. Other tests build their
 * own models for shared sides without shared nodes, filters, layers and the trace of a surface.
 * Structures have to be added before a section is built from them.
 */
#include "CutFixtures.h"

#include <gtest/gtest.h>

namespace {

// A floor of two triangles at y = 2, a beam of two elements along x, a wall that is a trapezium, and a load.
struct StructuresOnCuts : testing::Test, TLoadedModel
{
    // The names follow the order of the Add calls below, since structures are numbered from 0 as
    // they are added. The load comes last and has no name here, because no cut is expected to list
    // it.
    enum { Floor1, Floor2, Beam1, Beam2, Wall };

    StructuresOnCuts() : TLoadedModel(Cube())
    {
        Add(scPlate, {{0, 2, 0}, {2, 2, 0}, {2, 2, 2}});
        Add(scPlate, {{0, 2, 0}, {2, 2, 2}, {0, 2, 2}});
        Add(scBeam, {{0, 4, 1}, {2, 4, 1}});
        Add(scBeam, {{2, 4, 1}, {4, 4, 1}});
        // The top of the wall is y = 1 + x, from 1 at x = 0 to 3 at x = 2. A box around the wall
        // would therefore not be enough to decide whether a line meets it.
        Add(scWall8, {{0, 0, 3}, {2, 0, 3}, {2, 3, 3}, {0, 1, 3}});
        Add(scWDistLoad6, {{0, 4, 0}, {4, 4, 0}, {4, 4, 4}});
        // Each point is displaced by its own position, so a value read anywhere must equal the
        // coordinates there. A wrong element or wrong local coordinates show at once.
        SetDisplacements(Results, rbTotalDisplacements, [](const TSvkPoint& P) { return P; });
    }

    void Add(TStructureClass Class, const std::vector<TSvkPoint>& Corners)
    {
        AddStructure(Model, Class, Corners);
    }

    std::vector<int> StructuresOn(const TCrossSectionPoints& Points)
    {
        TBaseCrossSection Cut(Model, 0, Points, csdmStructure);
        Cut.Build();
        const TCutQuery Displacement = Cut.Query(Results, ctUtot, {.IsSmoothed = true}),
                        Ux = Cut.Query(Results, ctUx, {.IsSmoothed = true});
        std::vector<int> IDs;
        for (const TCrossSectionStructure& Piece : Cut.CSStructureList()) {
            IDs.push_back(Piece.Structure);
            const bool IsBeam = Piece.Structure == Beam1 || Piece.Structure == Beam2;
            // A line meets a structure in one point, and so does a plane that crosses a beam. A
            // plane through a floor or wall gives a stretch with three points.
            EXPECT_EQ(Piece.NrPoints(), Points.IsLine() || IsBeam ? 1 : 3);
            for (const TCSStructurePoint& Point : Piece.Points) {
                EXPECT_NEAR(Cut.Frame()->DistanceTo(Point.Coord), 0, 1e-12);
                EXPECT_EQ(Displacement.Vector(Point), Point.Coord);
                EXPECT_NEAR(Ux.Value(Point), Point.Coord.X, 1e-12);
            }
        }
        // With csdmStructure the soil does not count: the line above the wall runs through the
        // cube and the cut is still empty.
        EXPECT_EQ(Cut.IsEmpty(), IDs.empty());
        return IDs;
    }
};

TEST_F(StructuresOnCuts, AreMetOnceWithTheirValues)
{
    const auto Line = [](const TSvkPoint& From, const TSvkPoint& To) {
        return CrossSectionPoints3DLine(From, To, false);
    };
    // From (0, 0) to (2, 2) in x and z the plane runs exactly along the side that the two floors
    // share.
    const TCrossSectionPoints Diagonal = CrossSectionPointsVertical({0, 0, 0}, {2, 0, 2}, true, false);
    // At x = 2 the beams meet and the direction decides which one is listed, never both. Floor2
    // has just a corner there and is left out. A floor that lies in a level plane is not cut by
    // it. At x = 1.5 the wall reaches 2.5 and is met at height 2.2; at x = 0.5 it ends at 1.5 and
    // is missed.
    const struct
    {
        const char* Name;
        TCrossSectionPoints Points;
        std::vector<int> Expected;
    } Rows[] = {{"across", PlaneAtX(0.5), {Floor1, Floor2, Beam1, Wall}},
                {"oblique", CrossSectionPointsFree({0, 0.5, 3}, {2, 2.5, 3}, {0, 9, 4}), {Wall}},
                {"at the ends and a shared node", PlaneAtX(2), {Floor1, Beam2, Wall}},
                {"the same, reversed", Reversed(PlaneAtX(2)), {Floor1, Beam1, Wall}},
                {"along a shared side", Diagonal, {Floor2, Beam1}},
                {"the same, reversed", Reversed(Diagonal), {Floor1, Beam1}},
                {"finite", CrossSectionPointsVertical({0.5, 0, 0}, {0.5, 0, 0.5}, true, false), {Floor1}},
                {"ending within a floor",
                 CrossSectionPointsVertical({0.5, 0, 0}, {0.5, 0, 1.5}, true, false),
                 {Floor1, Floor2, Beam1}},
                {"a structure in the plane", CrossSectionPointsHorizontal(true, 2), {Wall}},
                {"line through floor and beam", Line({0.5, 0, 1}, {0.5, 4, 1}), {Floor2, Beam1}},
                {"line that ends before the beam", Line({1.5, 0, 1}, {1.5, 3, 1}), {Floor1}},
                {"line through a shared side", Line({1, 0, 1}, {1, 3, 1}), {Floor1}},
                {"line through a shared node", Line({2, 4, 0}, {2, 4, 4}), {Beam1}},
                {"line through the wall", Line({1.5, 2.2, 0}, {1.5, 2.2, 4}), {Wall}},
                {"line above the wall", Line({0.5, 2.2, 0}, {0.5, 2.2, 4}), {}}};
    for (const auto& Row : Rows) {
        SCOPED_TRACE(Row.Name);
        EXPECT_EQ(StructuresOn(Row.Points), Row.Expected);
    }
    // This direction preferred Floor2 for the shared side. Once it is disabled the side must pass
    // to Floor1, so disabled structures have to drop out before the choice is made.
    Model.Structures.Find(Floor2)->Enabled = false;
    EXPECT_EQ(StructuresOn(Diagonal), (std::vector<int>{Floor1, Beam1}));
}

// Unlike a floor in the plane, a beam in the plane is shown as a stretch. The finite plane from x
// = 0.5 to 1.5 keeps just that part of Beam1.
TEST_F(StructuresOnCuts, ALineInThePlaneBelongsToItBetweenTheEnds)
{
    const auto StretchesOn = [this](const TCrossSectionPoints& Points) {
        TBaseCrossSection Cut(Model, 0, Points);
        std::vector<std::tuple<int, TSvkPoint, TSvkPoint>> Stretches;
        for (const TCrossSectionStructure& Piece : Cut.BuildStructureList(Model.Structures))
            if (Piece.Structure == Beam1 || Piece.Structure == Beam2)
                Stretches.emplace_back(Piece.Structure, Piece.Points[0].Coord,
                                       Piece.Points[Piece.NrPoints() - 1].Coord);
        // The ends of a stretch are its first and last point; points in between are not compared.
        return Stretches;
    };
    using T = std::vector<std::tuple<int, TSvkPoint, TSvkPoint>>;
    EXPECT_EQ(StretchesOn(CrossSectionPointsHorizontal(true, 4)),
              (T{{Beam1, {0, 4, 1}, {2, 4, 1}}, {Beam2, {2, 4, 1}, {4, 4, 1}}}));
    EXPECT_EQ(StretchesOn(CrossSectionPointsVertical({0.5, 0, 1}, {1.5, 0, 1}, true, false)),
              (T{{Beam1, {0.5, 4, 1}, {1.5, 4, 1}}}));
}

TEST(CutStructures, ElementsThatMeetWithoutSharingNodesCountOnceUnlessTheyAreInterfaces)
{
    // Two stretches along x that meet at x = 1, each with its own nodes.
    const std::vector<TSvkPoint> Nodes = {{0, 0, 0},   {0.5, 0, 0}, {1, 0, 0}, {1, 0, 0},
                                          {1.5, 0, 0}, {2, 0, 0},   {0, 1, 0}, {0, 0, 1}};
    // The one soil element is there to carry the structures. MeshOf counts its nodes from 1,
    // whereas the structures below count them from 0.
    TLoadedModel Solid(MeshOf(4, true, Nodes, {1, 6, 7, 8})), Flat(MeshOf(3, false, Nodes, {1, 6, 7}));
    const auto Add = [](TDataModel& Model, TStructureClass Class, int FirstNode) {
        TStructure Structure(Class, 1, 3);
        std::iota(Structure.Nodes.begin(), Structure.Nodes.begin() + 3, FirstNode);
        Model.Structures.Add(std::move(Structure), Model.Mesh);
    };
    const auto StructuresOn = [](const TDataModel& Model, const TCrossSectionPoints& Points) {
        TBaseCrossSection Cut(Model, 0, Points);
        std::vector<int> IDs;
        for (const TCrossSectionStructure& Piece : Cut.BuildStructureList(Model.Structures))
            IDs.push_back(Piece.Structure);
        return IDs;
    };
    Add(Solid.Model, scVolumePile, 0);
    Add(Solid.Model, scVolumePile, 3);
    // The second stretch is listed in one direction, the first in the other, and a line settles on
    // the first. Interfaces are exempt from this rule, as two of them may lie at the same place:
    // both are listed.
    EXPECT_EQ(StructuresOn(Solid.Model, PlaneAtX(1)), std::vector{1});
    EXPECT_EQ(StructuresOn(Solid.Model, Reversed(PlaneAtX(1))), std::vector{0});
    EXPECT_EQ(StructuresOn(Solid.Model, CrossSectionPoints3DLine({1, 0, 0}, {1, 1, 0}, true)),
              std::vector{0});

    Add(Flat.Model, scInterface2D, 0);
    Add(Flat.Model, scInterface2D, 3);
    EXPECT_EQ(StructuresOn(Flat.Model, CrossSectionPoints2D({1, 0, 0}, {1, 1, 0}, true)),
              (std::vector{0, 1}));
}

// Where two walls stand on each other, a level cut shows the lower one, however it was defined.
TEST(CutStructures, ASharedSideBelongsToOneOfThoseThatAreWanted)
{
    TLoadedModel Loaded(Cube());
    AddStructure(Loaded.Model, scWall8, {{0, 0, 0}, {2, 0, 0}, {2, 2, 0}, {0, 2, 0}});
    AddStructure(Loaded.Model, scWall8, {{0, 2, 0}, {2, 2, 0}, {2, 4, 0}, {0, 4, 0}});
    // The second and third definitions give the same level with opposite normals. The choice of
    // the lower wall therefore must not follow from the direction of the normal.
    for (const TCrossSectionPoints& Points :
         {CrossSectionPointsHorizontal(true, 2), CrossSectionPointsFree({0, 2, 0}, {1, 2, 0}, {0, 2, 1}),
          CrossSectionPointsFree({0, 2, 0}, {0, 2, 1}, {1, 2, 0})}) {
        TBaseCrossSection Cut(Loaded.Model, 0, Points);
        for (const int Wanted : {-1, 0, 1}) {
            // The filter has to act before a shared side is assigned. If the lower wall won first
            // and were filtered out afterwards, asking for wall 1 would give nothing. With -1 both
            // are wanted and wall 0 is expected.
            const auto& Pieces = Cut.BuildStructureList(Loaded.Model.Structures, [&](const TStructure& Wall) {
                return Wanted < 0 || Wall.GlobalID == Wanted;
            });
            ASSERT_EQ(Pieces.size(), 1u);
            EXPECT_EQ(Pieces[0].Structure, std::max(Wanted, 0));
        }
    }
}

TEST_F(StructuresOnCuts, AreCutByEveryLayer)
{
    TBaseCrossSection Cut(Model, 0, PlaneAtX(0.5), csdmBoth);
    Cut.SetMultiLayer(true);
    Cut.SetLayerDistance(1);
    Cut.Build();
    // The layers stand at x = 0.5, 1.5, 2.5 and 3.5. The first two meet both floors, Beam1 and the
    // wall; the last two meet just Beam2, hence 2 * 4 + 2. The soil fills all four with 96 pieces
    // each.
    EXPECT_EQ(Cut.CSStructureList().size(), 2 * 4 + 2u);
    EXPECT_EQ(Cut.CrossSectionSoilElemList().Count(), 4 * 96);
}

TEST_F(StructuresOnCuts, TheTraceOfASurfaceEndsWithTheCut)
{
    // The surface is y = z and ends at x + z = 4. At x = 1 it runs from z = 0 to z = 3, while the
    // cut runs from 1 to 4. What remains goes from 1, the start of the cut, to 3, the end of the
    // surface.
    const TTriangulatedSurface Slope{{{0, 0, 0}, {4, 0, 0}, {0, 4, 4}}, {{0, 1, 2}}};
    const TVerticalCrossSection Cut(Model, false, true, {1, 0, 1}, {1, 0, 4}, 0);
    EXPECT_EQ(CutSurface(Slope, Cut.Layers()), (std::vector<TSvkPoint>{{1, 1, 1}, {1, 3, 3}}));
}

} // namespace
