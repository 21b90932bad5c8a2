#pragma once

#include "core/math/SvkPoint.h"

#include <QColor>

#include <cstdint>
#include <vector>

class TMesh;
class TSvkMaterial;

// Where a cluster's water pressures come from.
enum TPhreaticSurfaceDefinitionType : std::uint8_t {
    psGeneralPhreaticLevel,
    psInterpolatedPhreaticLevel,
    psDryCluster,
    psUserDefinedPhreaticLevel
};

// A soil volume of the project: the soil elements that share one material set in the current step. Its
// elements are TMesh::ElementsOfCluster(index); the user's number of a cluster is its index + 1.
class TCluster
{
public:
    int ID = 0;  // the kernel's ID, usually equal to the number
    int Nel = 0; // elements in the mesh file, collapsed ones included
    int NPts = 0;
    std::vector<int> Connectivity; // NPts node numbers of the outline, 2D
    double Volume = 0;
    double dVolume = 0;  // relative change of Volume, in total
    double ddVolume = 0; // relative change of Volume, in the phase

    bool DoDraw = true;
    bool IsDry = false;
    bool HasSoil = true;
    TPhreaticSurfaceDefinitionType PhreaticSurfaceType = psGeneralPhreaticLevel;
    std::vector<TSvkPoint> PhreaticLine; // unconnected segments, as pairs of end points

    // Weighted by the elements' determinants; (0, 0, 0) for a cluster without volume.
    TSvkPoint CenterPoint;

    // The soil material's number in the project's list, from 1; 0 without material.
    int SoilMatNo() const { return Material ? FSoilMatNo : 0; }
    // A negative number means the same material, hidden. TDataModel::ResolveMaterials then sets Material.
    void SetSoilMatNo(int Value);
    int RequestedSoilMatNo() const { return FSoilMatNo; }
    // Not owned. Valid until the material sets are read again.
    const TSvkMaterial* Material = nullptr;
    // Light blue without material.
    QColor SoilMatColor() const;

    // The range of TStateParameters::Descriptions that belongs to this cluster's user-defined soil model.
    int UDSMOffset = 0;
    int StateParameterCount = 0;

private:
    int FSoilMatNo = 0;
};

using TClusterList = std::vector<TCluster>;

// Whether the cluster holds soil and has an active element in this step.
bool IsClusterActive(const TClusterList& Clusters, int Cluster, const TMesh& Mesh);
void CalculateCenterPoints(TClusterList& Clusters, const TMesh& Mesh);
