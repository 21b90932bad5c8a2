/*
 * Builds small meshes of plates, interfaces, piles and anchors, lets BuildStructureGroups divide
 * them, and checks which elements end up together at the small, large and curved level. Geometry
 * is initialized from the mesh before an element joins the list. The group numbers are then read
 * from the elements, and the axes from the elements or the groups. Several cases build the groups
 * twice, since a rebuild must start from the current materials and not from earlier results.
 */
#include "model/structures/StructureGroups.h"

#include "model/structures/LocalAxes.h"

#include <gtest/gtest.h>

#include <numbers>

namespace {

// Two plates with a common edge along X, of which the second is turned about it.
struct TTwoPlates
{
    TMesh Mesh;
    TStructureList List;

    explicit TTwoPlates(double Degrees, TStructureClass Class = scPlate)
    {
        const double Angle = Degrees * std::numbers::pi / 180;
        // At 0 degrees this points along -Y, so the second plate continues the first one in its
        // plane.
        const TSvkPoint Away{0, -std::cos(Angle), -std::sin(Angle)};
        Mesh.SetElementType(10, true);
        Mesh.SetNodes({{0, 0, 0},
                       {1, 0, 0},
                       {2, 0, 0},
                       {1, 1, 0},
                       {0, 2, 0},
                       {0, 1, 0},
                       TSvkPoint{1, 0, 0} + Away,
                       2. * Away,
                       Away});
        // The second plate runs through the common edge backwards. That gives both the same normal
        // at 0 degrees, so the kink equals the angle passed in.
        for (const std::array<int, 6> Nodes : {std::array{0, 1, 2, 3, 4, 5}, std::array{2, 1, 0, 8, 7, 6}}) {
            TStructure Plate(Class);
            std::ranges::copy(Nodes, Plate.Nodes.begin());
            Plate.InitializeGeometry(Mesh);
            List.Add(Plate, Mesh);
        }
    }
    // How many groups of each kind.
    std::array<int, 3> Build(bool Is3D = true)
    {
        // All groups share one numbering, small ones first, then large, then curved. The count of
        // a kind is its highest number less that of the kind before: small 0 and 1, large 2 and
        // curved 3 give 2, 1, 1.
        BuildStructureGroups(List, Mesh, Is3D);
        std::array<int, 3> Result{};
        int Before = 0;
        int Kind = 0;
        for (const auto Group :
             {&TStructure::SmallGroup, &TStructure::LargeGroup, &TStructure::CurvedGroup}) {
            int Last = Before - 1;
            for (const TStructureType Type : {fsPlate, fsWall, fsNodeToNodeAnchor, fsAnchorGroutBody})
                for (const TStructure& Structure : List.Items(Type))
                    Last = std::max(Last, Structure.*Group);
            Result[Kind++] = Last + 1 - Before;
            Before = Last + 1;
        }
        return Result;
    }
};

} // namespace

TEST(StructureGroups, AKinkPartsSmallGroupsAndASharpOneCurvedGroups)
{
    const struct
    {
        double Degrees;
        bool IsCurved;
        // A kink of 15 degrees parts the small groups only. At 20 the curved groups part as well,
        // unless a plate is marked as curved; at 60 the mark no longer helps. The large group
        // spans every kink here.
        std::array<int, 3> Groups; // small, large, curved
    } Cases[] = {{0, false, {1, 1, 1}},
                 {15, false, {2, 1, 1}},
                 {20, false, {2, 1, 2}},
                 {20, true, {2, 1, 1}},
                 {60, true, {2, 1, 2}}};
    for (const auto& Case : Cases) {
        TTwoPlates Plates(Case.Degrees);
        Plates.List.Items(fsPlate)[0].IsCurved = Case.IsCurved;
        EXPECT_EQ(Plates.Build(), Case.Groups) << Case.Degrees;
    }

    // The middle of a flat group is the origin of its elements.
    TTwoPlates Flat(0);
    Flat.Build();
    EXPECT_EQ(Flat.List.Items(fsPlate)[1].LocalCoords.Location,
              Flat.List.Groups[0].StructureCoordSystem.Location);
    // The mean of the nine distinct nodes, with those on the common edge counted once: their X
    // values add up to 5.
    EXPECT_EQ(Flat.List.Groups[0].StructureCoordSystem.Location, (TSvkPoint{5. / 9, 0, 0}));

    // Another material parts even plates in one plane, at all three levels.
    Flat.List.Items(fsPlate)[1].MaterialID = 2;
    EXPECT_EQ(Flat.Build(), (std::array{2, 2, 2}));
}

// A leg and a roof, as interfaces through two soils. A step that is reached by a change builds the groups
// again.
TEST(StructureGroups, AnInterfaceIsOnePieceWhoseArcsKeepTheirCentre)
{
    TMesh Mesh;
    Mesh.SetElementType(6, false);
    // The leg ends at (2, 0) in the direction in which the quarter circle around the origin
    // begins, so there is no kink between them.
    Mesh.SetNodes({{2, -2, 0}, {2, -1, 0}, {2, 0, 0}, {std::sqrt(2), std::sqrt(2), 0}, {0, 2, 0}});
    TStructureList List;
    for (const std::array<int, 3> Nodes : {std::array{0, 1, 2}, std::array{2, 3, 4}}) {
        TStructure Interface(scInterface2D, 0, 3);
        std::ranges::copy(Nodes, Interface.Nodes.begin());
        // Both faces use the same nodes, so the interface is closed.
        Interface.NodesW = Interface.Nodes;
        Interface.ChainNo = 1;
        Interface.MaterialID = Nodes[0];
        Interface.InitializeGeometry(Mesh);
        List.Add(Interface, Mesh);
    }
    // The second round runs on elements whose axes were already set by the first. The centre of
    // the arc has to stay at the origin and must not be replaced by a middle of the group.
    for (int Step = 0; Step < 2; ++Step) {
        BuildStructureGroups(List, Mesh, false);
        const auto Interfaces = List.Items(fsInterface);
        EXPECT_NE(Interfaces[0].SmallGroup, Interfaces[1].SmallGroup) << "other materials";
        EXPECT_EQ(Interfaces[0].CurvedGroup, Interfaces[1].CurvedGroup);
        ASSERT_TRUE(Interfaces[1].LocalCoords.IsCircle);
        EXPECT_LT(Interfaces[1].LocalCoords.Location.GetLength(), 1e-9);
        // The materials stay different in both rounds, so the small groups remain parted while the
        // curved one holds both elements.
        for (TStructure& Interface : List.Items(fsInterface))
            Interface.MaterialID = Interface.FirstNode() + Step;
    }
    for (TStructure& Interface : List.Items(fsInterface))
        Interface.MaterialID = 1;
    BuildStructureGroups(List, Mesh, false);
    EXPECT_EQ(List.Items(fsInterface)[0].SmallGroup, List.Items(fsInterface)[1].SmallGroup);
    EXPECT_LT(List.Items(fsInterface)[1].LocalCoords.Location.GetLength(), 1e-9);
}

TEST(StructureGroups, TheElementsOfAVolumePileAreOnePieceWithoutCommonNodes)
{
    TMesh Mesh;
    Mesh.SetElementType(10, true);
    std::vector<TSvkPoint> Coords;
    std::vector<TStructure> Segments;
    for (int Pile = 0; Pile < 2; ++Pile)
        for (int Element = 0; Element < 3; ++Element) {
            TStructure Segment(scVolumePile);
            Segment.ChainNo = Pile + 1;
            // Segments of one pile have only the chain and this first node in common. Every
            // segment gets three nodes of its own, even where it touches the next one at the same
            // coordinates, so nothing can be found through shared nodes.
            Segment.FirstChainNode = 9 * Pile;
            for (int Local = 0; Local < 3; ++Local) {
                Segment.Nodes[Local] = int(Coords.size());
                const double Depth = Element + 0.5 * Local;
                Coords.push_back({Pile + 0.1 * Depth * Depth, 0, -Depth}); // they bend
            }
            Segments.push_back(Segment);
        }
    // The nodes of all segments have to be in the mesh before any geometry is initialized, hence
    // the separate loop below.
    Mesh.SetNodes(std::move(Coords));
    TStructureList List;
    for (TStructure& Segment : Segments) {
        Segment.InitializeGeometry(Mesh);
        List.Add(Segment, Mesh);
    }
    BuildStructureGroups(List, Mesh, true);
    // Two piles at three levels make six groups of three segments each; the bend parts none of
    // them.
    EXPECT_EQ(List.Groups.size(), 6u);
    for (const TStructureGroup& Group : List.Groups)
        EXPECT_EQ(Group.Structures.size(), 3u);
}

TEST(StructureGroups, AnAnchorBelongsToItsGroutBody)
{
    TTwoPlates Model(0);
    TStructure Anchor(scNodeToNodeAnchor), GroutBody(scAnchorGroutBody), Load(scPointLoad);
    Anchor.Nodes[0] = 3;
    Anchor.Nodes[1] = GroutBody.Nodes[0] = 4;
    GroutBody.Nodes[1] = GroutBody.Nodes[2] = 5;
    // The grout body differs from its anchor in material, which would part two plates but must not
    // part these.
    GroutBody.MaterialID = 9;
    Load.Nodes[0] = 4;
    for (const TStructure& Structure : {Anchor, GroutBody, Load})
        Model.List.Add(Structure, Model.Mesh);
    EXPECT_EQ(Model.Build(), (std::array{2, 2, 2}));
    // The plates have the IDs 0 and 1, so 2 and 3 are the anchor and its grout body.
    EXPECT_EQ(Model.List.Groups[0].Structures, (std::vector{2, 3}));
    // A point load belongs to no group, even on a node that the others use.
    EXPECT_EQ(Model.List.Items(fsPointLoad)[0].SmallGroup, -1);
}

// A leg, an arch in eight straight pieces, and a floor that turns by a right angle.
TEST(StructureGroups, StraightPiecesOfAnArcAreOnePieceWithTurningAxes)
{
    constexpr int Pieces = 8;
    std::vector<TSvkPoint> Nodes{{5, 0, 0}, {5, 1, 0}, {5, 2, 0}};
    // Half a circle of radius 5 around (0, 2), so each straight piece turns by 180 / 8 = 22.5
    // degrees against the one before.
    for (int Node = 1; Node <= Pieces; ++Node) {
        const double Angle = Node * std::numbers::pi / Pieces;
        Nodes.push_back({5 * std::cos(Angle), 2 + 5 * std::sin(Angle), 0});
    }
    Nodes.push_back({-4, 2, 0});
    Nodes.push_back({-3, 2, 0});
    TMesh Mesh;
    Mesh.SetElementType(3, false);
    Mesh.SetNodes(Nodes);
    TStructureList List;
    for (int Node = 1; Node < std::ssize(Nodes); ++Node) {
        TStructure Plate(scPlate2D, Node, 2);
        Plate.Nodes[0] = Node - 1;
        Plate.Nodes[1] = Node;
        if (Node % 3 == 0) // generated meshes don't turn all the same way
            std::swap(Plate.Nodes[0], Plate.Nodes[1]);
        Plate.ChainNo = 1;
        Plate.InitializeGeometry(Mesh);
        List.Add(Plate, Mesh);
    }
    BuildStructureGroups(List, Mesh, false);
    const auto Plates = List.Items(fsPlate2D);
    // The first two plates are the leg and the last two the floor. Neither may join the arc,
    // although the leg meets it without a sharp turn.
    const auto Arc = Plates.subspan(2, Pieces);
    for (const TStructure& Plate : Plates) {
        // The arc is a view into the same elements, so comparing addresses tells whether a plate
        // lies in it.
        const bool IsInArc = &Plate >= &Arc.front() && &Plate <= &Arc.back();
        EXPECT_EQ(Plate.LocalCoords.IsCircle, IsInArc) << Plate.ID;
        EXPECT_EQ(Plate.CurvedGroup == Arc[0].CurvedGroup, IsInArc) << Plate.ID;
        for (int Local = 0; IsInArc && Local < 2; ++Local) {
            const TSvkPoint Outwards = (Nodes[Plate.Nodes[Local]] - TSvkPoint{0, 2, 0}).Normalized();
            const TStructureCoordSystem Axes = LocalAxesAtNode(Plate, Mesh, Local);
            // At the node, not the middle of the piece, the second axis has to lie on the radius
            // and the first at a right angle to it. The sign is left open because some plates are
            // turned round.
            EXPECT_NEAR(std::abs(TSvkPoint::InProd(Axes.Axis2, Outwards)), 1, 1e-9);
            EXPECT_NEAR(TSvkPoint::InProd(Axes.Axis1, Outwards), 0, 1e-9);
        }
    }
}
