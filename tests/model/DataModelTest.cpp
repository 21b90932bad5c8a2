/*
 * Checks how the model ties clusters to materials, to the mesh and to the search for an element.
 * Clusters refer to materials by number, and ResolveMaterials turns the numbers into pointers, so
 * it has to run again after the materials or their soil models change.
 */
#include "support/SampleMeshes.h"

#include "materials/MaterialList.h"
#include "materials/soil/SoilMaterial.h"
#include "model/DataModel.h"
#include "model/MaterialLookup.h"

#include <gtest/gtest.h>

namespace {
void Fill(TDataModel& Model)
{
    Model.Mesh =
        MakeSampleMeshes(1, {.Cluster = [](int I, int, int) { return I == 0 ? 0 : 1; }, .Displace = {}})[0]
            .Mesh;
    // One for each cluster number that the mesh uses, 0 and 1.
    Model.Clusters.resize(2);
}
} // namespace

TEST(DataModel, ClustersFindTheirMaterialAgainAfterEveryRead)
{
    TDataModel Model;
    Fill(Model);
    EXPECT_FALSE(Model.TestSoilMat());
    Model.Materials->CreateMaterial<TMatSoil>();
    TMatSoil& Clay = Model.Materials->CreateMaterial<TMatSoil>();
    Clay.SetColor(Qt::red);
    // The sign is a flag: -2 means material 2, not drawn.
    Model.Clusters[0].SetSoilMatNo(-2);
    // There is no third material yet, so the cluster reports 0 after resolving. The number asked
    // for is remembered, and the cluster finds Peat once that exists.
    Model.Clusters[1].SetSoilMatNo(3);
    Model.ResolveMaterials();
    EXPECT_EQ(Model.Clusters[0].Material, &Clay);
    EXPECT_EQ(Model.Clusters[0].SoilMatNo(), 2);
    EXPECT_EQ(Model.Clusters[0].SoilMatColor(), QColor(Qt::red));
    EXPECT_FALSE(Model.Clusters[0].DoDraw);
    EXPECT_EQ(Model.Clusters[1].SoilMatNo(), 0);
    EXPECT_FALSE(Model.TestSoilMat());

    EXPECT_FALSE(Model.AnySoilIs(MaterialIsCamClay));
    TMatSoil& Peat = Model.Materials->CreateMaterial<TMatSoil>();
    Peat.SetSoilModel(smvSoftSoilCreep);
    Clay.SetSoilModel(smvMohrCoulomb);
    Model.ResolveMaterials();
    EXPECT_EQ(Model.Clusters[1].Material, &Peat);
    EXPECT_TRUE(Model.TestSoilMat());
    EXPECT_EQ(Model.SoilModelTypes, (TSoilModelTypeSet{smMohrCoulomb, smSoftSoilCreep}));
    EXPECT_TRUE(Model.AnySoilIs(MaterialIsCamClay));
    EXPECT_FALSE(Model.AnySoilIs(MaterialIsSoftening));
}

TEST(DataModel, ClustersHaveAMiddleAndAnActivity)
{
    TDataModel Model;
    Fill(Model);
    CalculateCenterPoints(Model.Clusters, Model.Mesh);
    // The first soil runs from X = 0 to 4/3 and the second from there to 4.
    EXPECT_EQ(Model.Clusters[0].CenterPoint, (TSvkPoint{2. / 3, 1.5, 1}));
    EXPECT_EQ(Model.Clusters[1].CenterPoint, (TSvkPoint{8. / 3, 1.5, 1}));
    EXPECT_TRUE(IsClusterActive(Model.Clusters, 1, Model.Mesh));
    for (const int Element : Model.Mesh.ElementsOfCluster(1))
        Model.Mesh.SetActive(Element, false);
    EXPECT_FALSE(IsClusterActive(Model.Clusters, 1, Model.Mesh));
}

TEST(DataModel, SearchFollowsTheStep)
{
    TDataModel Model;
    Fill(Model);
    // X = 0.5 is left of 4/3 and thus in cluster 0.
    const TSvkPoint Place{0.5, 1, 1};
    EXPECT_EQ(Model.FindSoilElementAt(Place).ClusterIndex(), 0);
    Model.Clusters[0].SetSoilMatNo(1);
    Model.ResetSoilData();
    EXPECT_FALSE(Model.FindSoilElementAt(Place));
    Model.Mesh.SetAllActive(true);
    // The search keeps its own hash, which is dropped after the activity of elements has changed.
    Model.FreeSoilHash();
    EXPECT_TRUE(Model.FindSoilElementAt(Place));
}
