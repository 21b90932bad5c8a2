#pragma once

#include "samples/mesh/SampleMesh.h"

// The elements of what is drawn in a sample project, in the numbers and the order of its files.
class TSampleStructures
{
public:
    // Adds the nodes that piles and hinged structures have for themselves.
    explicit TSampleStructures(TSampleMesh& Mesh);

    struct TPlace
    {
        const TDrawnStructure* Drawn;
        TSvkPoint P;
        double RoughFactor = 1; // of its element
    };
    struct TChain
    {
        const TDrawnStructure* Drawn;
        int NodesPerElement = 1;
        std::vector<int> Nodes{};        // element after element; volume piles have none in the mesh
        std::vector<TSvkPoint> Coords{}; // the same
        // Pile rows: the soil's node beside each node. Embedded piles: the soil element around each element.
        std::vector<int> Soil{};

        int ElementCount() const { return int(Coords.size()) / NodesPerElement; }
    };
    std::vector<TPlace> NodePlaces(const TChain& Chain) const;
    std::vector<const TChain*> ChainsOf(TStructureType Type) const;

    // Of all elements of a type, one element after the other.
    std::vector<int> NodesOf(TStructureType Type) const;
    std::vector<TPlace> NodePlaces(TStructureType Type) const;
    std::vector<TPlace> StressPointPlaces(TStructureType Type) const; // of 3D plates and geogrids

    // Between the wall and the soil on one side of it.
    struct TInterface
    {
        std::vector<int> SoilNodes, WallNodes;
        int SoilElement, SoilSide;
        int Cluster;
        int ChainNo; // 1 on the left or outside, 2 on the right
    };
    std::vector<TInterface> Interfaces;
    const TDrawnStructure* Wall = nullptr;
    std::vector<TPlace> InterfaceNodes() const;
    std::vector<TPlace> InterfaceStressPoints() const;

    // 3D: a node of a hinged structure, and the node of the plate that it holds on to.
    struct THinge
    {
        const TDrawnStructure* Drawn;
        int Node, PlateNode;
    };
    std::vector<THinge> Hinges;

private:
    double RoughFactor(const TInterface& Interface) const;
    TChain MakeChain(const TDrawnStructure& Drawn);
    void AddSurface(TChain& Chain) const;
    void AddPile(TChain& Chain);
    void AddHinges(TChain& Chain);
    void AddInterfaces();

    TSampleMesh& FMesh;
    std::vector<TChain> FChains;
};

// Faces name their corners first; flat structures go around: corner, middle, corner ...
std::vector<int> AroundFace(const std::vector<int>& Nodes);
