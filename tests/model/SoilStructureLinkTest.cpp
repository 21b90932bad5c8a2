/*
 * Links structures and soil sides through the nodes they share, and checks the queries in both
 * directions. The fixture builds the mesh and the descriptions of plate and interfaces; a linker
 * then writes what it finds into Link, which the expectations read. Interfaces are linked before
 * the structures, because a plate between two interfaces has no node in common with the soil and
 * can reach it only through them.
 */
#include "support/SampleMeshes.h"

#include "model/structures/SoilStructureLink.h"

#include <gtest/gtest.h>

namespace {
// Two wedges, parted by a plate with an interface on either face: each wedge has its own nodes there, and so
// has the plate.
class SoilStructureLink : public testing::Test
{
protected:
    SoilStructureLink()
    {
        const TBox Box = MakeSampleMeshes()[2].Mesh.Bounds();
        const TMesh Whole = GenerateWedges(Box, 1, 1, 1);
        const int Left = Whole.SideTowards(0, 1), Right = Whole.SideTowards(1, 0);
        std::vector<TSvkPoint> Coords(Whole.Coords().begin(), Whole.Coords().begin() + Whole.FileNodeCount());
        std::vector<std::int32_t> Nodes;
        for (int Element = 0; Element < 2; ++Element)
            for (const int Node : Whole.ElementNodes(Element))
                Nodes.push_back(Node + 1);
        // The second wedge and the plate get copies of the nodes on the common face.
        std::vector<std::int32_t> PlateNodes;
        // Of the two copies made per node, the first is for the plate and the second for the
        // wedge. With N coordinates before, they get the indices N and N + 1; the wedge stores the
        // one-based number N + 2, and N + 2 - 2 = N is the index for the plate. The wedge's entry
        // is changed through the reference, and its nodes start at 15, behind those of the first
        // wedge.
        for (const int Local : Whole.ElementType().SideShapeData[Right - 4]->NodeIndices) {
            std::int32_t& Node = Nodes[15 + Local];
            Coords.push_back(Coords[Node - 1]);
            Coords.push_back(Coords[Node - 1]);
            Node = std::int32_t(Coords.size());
            if (PlateNodes.size() < 8)
                PlateNodes.push_back(Node - 2); // as index: the copy before
        }
        Mesh.SetElementType(15, true);
        Mesh.SetNodes(Coords);
        Mesh.SetElements(Nodes, {0, 0});
        Mesh.Finish();
        LeftSide = {0, Left};
        RightSide = {1, Right};
        // The key takes the last four of the eight plate nodes. The interfaces carry the same key
        // as their second one, which is how the plate is found from them.
        Plate = {30, fsPlate, TLinkKey(std::span(PlateNodes).subspan(4)), {}};
        Interfaces = {{10, fsInterface, TLinkKey::OfSide(Mesh, 0, Left), Plate.SoilNodes},
                      {20, fsInterface, TLinkKey::OfSide(Mesh, 1, Right), Plate.SoilNodes}};
    }

    TMesh Mesh;
    TSoilElemSide LeftSide, RightSide;
    TStructureSide Plate;
    std::vector<TStructureSide> Interfaces;
    TSoilStructureLink Link;
};
} // namespace

TEST_F(SoilStructureLink, APlateBetweenInterfacesJoinsTheSoilOfBoth)
{
    // The wedges must not be neighbours in the mesh itself, or the links below would prove nothing
    // about the plate.
    ASSERT_EQ(Mesh.AdjacentElement(0, LeftSide.Side), -1);
    TSoilSideLinker Linker(Mesh, Link);
    Linker.LinkInterfaces(Interfaces);
    Linker.LinkStructures(std::array{Plate});

    EXPECT_EQ(Link.GetLinkedSoil(30), (std::array{LeftSide, RightSide}));
    EXPECT_EQ(Link.GetLinkedInterface(LeftSide), 10);
    EXPECT_EQ(Link.GetLinkedInterface(RightSide), 20);
    EXPECT_EQ(Link.GetLinkedNonInterface(LeftSide), 30);
    EXPECT_EQ(Link.GetSoilOtherSide(LeftSide), RightSide);
    EXPECT_EQ(Link.GetSoilOtherSide(RightSide), LeftSide);
    EXPECT_EQ(Link.GetStructureLinkedInterfaces(30), (std::array{10, 20}));
    // A side that nothing was linked to has no opposite side.
    EXPECT_EQ(Link.GetSoilOtherSide({0, 4}), std::nullopt);
}

TEST_F(SoilStructureLink, APlateWithAnInterfaceOnOneFaceHasOne)
{
    // On its other face it shares the nodes of the soil.
    const TLinkKey Shared = TLinkKey::OfSide(Mesh, 1, RightSide.Side);
    TSoilSideLinker Linker(Mesh, Link);
    Linker.LinkInterfaces(std::array{TStructureSide{10, fsInterface, Interfaces[0].SoilNodes, Shared}});
    Linker.LinkStructures(std::array{TStructureSide{30, fsPlate, Shared, {}}});
    EXPECT_EQ(Link.GetLinkedSoil(30), (std::array{LeftSide, RightSide}));
    // The missing interface is reported as -1 and keeps its place, so the position still tells the
    // face.
    EXPECT_EQ(Link.GetStructureLinkedInterfaces(30), (std::array{10, -1}));
}

TEST_F(SoilStructureLink, AnInterfaceOnNoSoilGetsNoLink)
{
    TSoilSideLinker Linker(Mesh, Link);
    // No soil side consists of the nodes 0 and 1 alone.
    Linker.LinkInterfaces(std::array{TStructureSide{10, fsInterface, TLinkKey(std::array{0, 1}), {}}});
    EXPECT_FALSE(Link.GetLinkedSoil(10)[0]);
}

TEST_F(SoilStructureLink, WaterLoadsAreRelinkedWithoutTheRest)
{
    const auto Top = TLinkKey::OfSide(Mesh, 0, 5);
    const TStructureSide Slab{1, fsPlate, Top, {}}, Water{2, fsWDistLoad, Top, {}};
    TSoilSideLinker(Mesh, Link).LinkStructures(std::array{Slab, Water});
    EXPECT_EQ(Link.GetLinkedStructure({0, 5}, 0), 1);
    EXPECT_EQ(Link.GetLinkedWaterLoad({0, 5}), 2);

    // The link has to vanish from both directions, from the side to the load and from the load to
    // the side, while the slab on the same side stays.
    Link.RemoveWaterLoads();
    EXPECT_EQ(Link.GetLinkedWaterLoad({0, 5}), -1);
    EXPECT_FALSE(Link.GetLinkedSoil(2)[0]);
    EXPECT_EQ(Link.GetLinkedStructure({0, 5}, 0), 1);

    // The load was removed before, so the -1 below shows that the side of an inactive element is
    // refused, not that an old link was kept.
    Mesh.SetActive(0, false);
    TSoilSideLinker(Mesh, Link, ssOuterSidesOfActiveSoil).LinkStructures(std::array{Water});
    EXPECT_EQ(Link.GetLinkedWaterLoad({0, 5}), -1);
}

TEST_F(SoilStructureLink, AFourthStructureTakesTheThirdPlace)
{
    // The structures 0, 1 and 2 fill the three places; 3 then replaces 2, and the first two are
    // untouched.
    for (int Id = 0; Id < 4; ++Id)
        Link.AddLink({0, 5}, {Id, fsPlate, {}, {}});
    for (const int Slot : {0, 1, 2})
        EXPECT_EQ(Link.GetLinkedStructure({0, 5}, Slot), Slot == 2 ? 3 : Slot);
}
