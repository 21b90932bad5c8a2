#include "model/structures/StructureGroups.h"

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
        for (const std::array<int, 6> Nodes : {std::array{0, 1, 2, 3, 4, 5}, std::array{2, 1, 0, 8, 7, 6}}) {
            TStructure Plate(Class);
            std::ranges::copy(Nodes, Plate.Nodes.begin());
            Plate.InitializeGeometry(Mesh);
            List.Add(Plate);
        }
    }
    // How many groups of each kind.
    std::array<int, 3> Build(bool Is3D = true)
    {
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
    EXPECT_EQ(Flat.List.Groups[0].StructureCoordSystem.Location, (TSvkPoint{5. / 9, 0, 0}));

    Flat.List.Items(fsPlate)[1].MaterialID = 2;
    EXPECT_EQ(Flat.Build(), (std::array{2, 2, 2}));
}

TEST(StructureGroups, AnAnchorBelongsToItsGroutBody)
{
    TTwoPlates Model(0);
    TStructure Anchor(scNodeToNodeAnchor), GroutBody(scAnchorGroutBody), Load(scPointLoad);
    Anchor.Nodes[0] = 3;
    Anchor.Nodes[1] = GroutBody.Nodes[0] = 4;
    GroutBody.Nodes[1] = GroutBody.Nodes[2] = 5;
    GroutBody.MaterialID = 9;
    Load.Nodes[0] = 4;
    for (const TStructure& Structure : {Anchor, GroutBody, Load})
        Model.List.Add(Structure);
    EXPECT_EQ(Model.Build(), (std::array{2, 2, 2}));
    EXPECT_EQ(Model.List.Groups[0].Structures, (std::vector{2, 3}));
    EXPECT_EQ(Model.List.Items(fsPointLoad)[0].SmallGroup, -1);
}
