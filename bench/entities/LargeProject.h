/*
 * Builds a large soil model with plates in memory and hands the same writable instance to every
 * caller of Project(), so a change made by one caller is seen by the next.
 */
#pragma once

#include "materials/MaterialList.h"
#include "materials/soil/SoilMaterial.h"
#include "model/DataModel.h"
#include "samples/GeneratedMeshes.h"
#include "storage/project/ProjectDir.h"

#include <QCoreApplication>

// Ten-node tetrahedra with 5 million nodes (23 million leaves) in 85 clusters, one of them excavated, and
// 100,000 plate elements in 50 chains.
struct TLargeProject
{
    TDataModel Model;
    TProjectDir Dir{"Bench.Q3D"};

    TLargeProject()
    {
        TGeneratedMeshOptions Options;
        // Clusters are layers in J, each of 85 x 85 cells.
        Options.Cluster = [](int, int J, int) { return J; };
        Model.Mesh = GenerateTetrahedra(10, {{0, 0, 0}, {100, 100, 100}}, 85, 85, 85, Options);
        Model.Materials->CreateMaterial<TMatSoil>().SetSoilModel(smvMohrCoulomb);
        Model.Clusters.resize(85);
        for (TCluster& Cluster : Model.Clusters)
            Cluster.SetSoilMatNo(1);
        Model.ResolveMaterials();
        for (const int Element : Model.Mesh.ElementsOfCluster(84))
            Model.Mesh.SetActive(Element, false);
        // Chains count from 1: plates 0 to 1999 form chain 1, and plate 99,999 falls in chain 50.
        for (int Index = 0; Index < 100'000; ++Index)
            Model.Structures.Add(TStructure(scPlate, Index + 1), Model.Mesh).ChainNo = Index / 2000 + 1;
    }
};

inline TLargeProject& Project()
{
    static int ArgumentCount = 1;
    static char* Arguments[] = {const_cast<char*>("bench"), nullptr};
    // Qt keeps a reference to the argument count, so it is static too.
    static const QCoreApplication Application(ArgumentCount, Arguments);
    static TLargeProject Instance;
    return Instance;
}
