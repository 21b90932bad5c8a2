#include "model/mesh/Workplanes.h"
#include "samples/GeneratedMeshes.h"

#include <gtest/gtest.h>

TEST(TWorkplanes, AreFoundByTheirLevel)
{
    const TWorkplanes Planes({5, 0, 10, 5 + 5e-6, std::numeric_limits<double>::quiet_NaN()});
    ASSERT_EQ(Planes.Count(), 3);
    EXPECT_EQ(Planes.Level(2), 10);
    EXPECT_EQ(Planes.FindAt(5 + 5e-6), 1);
    EXPECT_EQ(Planes.FindAt(5 + 2e-5), -1);
}

TEST(TWorkplanes, HaveTheElementsThatTouchThem)
{
    TBox Box;
    Box.Min = {0, 0, 0};
    Box.Max = {2, 3, 2};
    TMesh Mesh = GenerateWedges(Box, 1, 3, 1); // 2 elements per layer
    std::vector<int> Touching = SoilElementsOfWorkplane(Mesh, 1, false);
    ASSERT_EQ(Touching.size(), 4u);
    EXPECT_GT(Mesh.Coords()[Mesh.ElementNodes(Touching.front())[3]].Y, 1);
    EXPECT_EQ(Mesh.Coords()[Mesh.ElementNodes(Touching.back())[3]].Y, 1);

    Mesh.SetActive(Touching.front(), false);
    EXPECT_EQ(SoilElementsOfWorkplane(Mesh, 1, false).size(), 3u);
    EXPECT_EQ(SoilElementsOfWorkplane(Mesh, 1, true).size(), 4u);
    EXPECT_TRUE(SoilElementsOfWorkplane(Mesh, 1.5, true).empty());
}
