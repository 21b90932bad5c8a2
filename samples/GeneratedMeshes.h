#pragma once

#include "core/math/Box.h"
#include "model/mesh/Mesh.h"

#include <functional>

// Meshes made in code, with known volume, faces and edges: for the sample projects, tests and benchmarks.
// They fail with "ElType Not set" for a number of nodes that no such element has.

struct TGeneratedMeshOptions
{
    // Cluster index of an element by its cell; by default all elements are cluster 0.
    std::function<int(int I, int J, int K)> Cluster;
    // Moves every node, middle nodes included: for curved or distorted meshes.
    std::function<TSvkPoint(const TSvkPoint&)> Displace;
};

// A box of Nx x Ny x Nz cells, each cut into 6 tetrahedra of 4 or 10 nodes.
TMesh GenerateTetrahedra(int NodesPerElement, const TBox& Box, int Nx, int Ny, int Nz,
                         const TGeneratedMeshOptions& Options = {});
// A box of 15-node wedges in Ny layers, each cell cut into 2 wedges.
TMesh GenerateWedges(const TBox& Box, int Nx, int Ny, int Nz, const TGeneratedMeshOptions& Options = {});
// A rectangle in the X-Y plane, each cell cut into 2 triangles of 3, 6 or 15 nodes.
TMesh GenerateTriangles(int NodesPerElement, const TBox& Box, int Nx, int Ny,
                        const TGeneratedMeshOptions& Options = {});
