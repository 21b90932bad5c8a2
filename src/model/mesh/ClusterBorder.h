#pragma once

#include "core/math/SvkPoint.h"

#include <span>
#include <vector>

class TMesh;

// A piece of a feature line between two nodes (indices, P1 < P2).
struct TClusterLinePiece
{
    int P1 = -1;
    int P2 = -1;
    // Unit normals of the two faces that meet in a soft line; zero for a hard one.
    TSvkPoint Normal1;
    TSvkPoint Normal2;
};

// The outlines of the soil volumes in 3D views: edges of the faces between different materials, or between
// soil and outside. Hard lines where the faces bend by more than 60 degrees, soft lines above 1 degree.
// Meshes without middle nodes have none.
struct TClusterBorder3D
{
    std::vector<TClusterLinePiece> HardLines;
    std::vector<TClusterLinePiece> SoftLines;
};

// MaterialOfCluster: per cluster, any key that is equal for the same material.
TClusterBorder3D BuildClusterBorder3D(const TMesh& Mesh, std::span<const int> MaterialOfCluster);
