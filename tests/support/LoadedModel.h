#pragma once

#include "materials/MaterialList.h"
#include "materials/soil/SoilMaterial.h"
#include "results/ResultData.h"
#include "samples/GeneratedMeshes.h"

#include <functional>

// A mesh with the results of a step, as if a loader had read it. Cluster k consists of soil material k + 1.
struct TLoadedModel
{
    TDataModel Model;
    TResultData Results{Model};

    explicit TLoadedModel(TMesh Mesh, TCallType CallType = catCalculationResults)
    {
        Model.CallType = CallType;
        Model.Mesh = std::move(Mesh);
        Model.GenInfo.Is3D = Model.Mesh.ElementType().Is3D();
        Model.GenInfo.WWater = 10;
        while (!Model.Mesh.ElementsOfCluster(int(Model.Clusters.size())).empty()) {
            Model.Materials->CreateMaterial<TMatSoil>().SetSoilModel(smvMohrCoulomb);
            Model.Clusters.emplace_back();
        }
        Results.Reset();
        UseSoil();
    }

    // What a step file says of the soil.
    void UseSoil()
    {
        for (std::size_t Cluster = 0; Cluster < Model.Clusters.size(); ++Cluster)
            Model.Clusters[Cluster].SetSoilMatNo(int(Cluster) + 1);
        Model.Mesh.SetAllActive(true);
        Model.ResolveMaterials();
        Results.ModelChanged();
    }

    // The steady pore pressure at the nodes of all elements; negative is pressure.
    void SetPorePressure(const std::function<double(const TSvkPoint& P, int Cluster)>& PressureAt)
    {
        const TMesh& Mesh = Model.Mesh;
        const auto Values = Results.EditAtElementNodes(rbPSteadyWithSuction);
        std::size_t Position = 0;
        for (int Element = 0; Element < Mesh.ElementCount(); ++Element)
            for (const int Node : Mesh.ElementNodes(Element))
                Values[Position++] = PressureAt(Mesh.Coords()[Node], Mesh.ClusterOf(Element));
    }
};
