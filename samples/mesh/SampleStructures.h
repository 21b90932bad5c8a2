#pragma once

#include "samples/mesh/SampleMesh.h"

// What stands in the ground of a sample project, in the numbers and the order of its files.
struct TSampleStructures
{
    explicit TSampleStructures(const TSampleMesh& Mesh);

    struct TElement
    {
        std::vector<int> Nodes;
    };
    std::vector<TElement> Wall, Footing;
    std::vector<TElement> Geogrid; // 2D: grout of the anchor, 3D: mattress under the footing
    std::vector<TElement> Walers;  // 3D: beams along the wall

    // Between the wall and the soil on one side of it.
    struct TInterface
    {
        std::vector<int> SoilNodes, WallNodes;
        int SoilElement, SoilSide;
        TSampleCluster Cluster;
    };
    std::vector<TInterface> Interfaces;

    std::vector<std::array<int, 2>> Anchors; // from the wall into the ground
    std::vector<int> Struts;                 // nodes at the top of the wall
    std::vector<int> PointLoads;             // the same

    // Nodes of all elements, one after the other.
    static std::vector<int> NodesOf(const std::vector<TElement>& Elements);
};
