#pragma once

#include "model/mesh/Mesh.h"
#include "samples/SampleModel.h"
#include "samples/mesh/Triangulation.h"

#include <functional>
#include <unordered_map>
#include <vector>

// The mesh of a sample project as its files have it: elements cluster after cluster, and along the wall three
// nodes in one place, for the soil on either side and for the wall between them. A tunnel has two: the
// soil inside shares the nodes of the lining.
//
// Nodes and elements are those of Mesh(), counted from 0; numbers are those of the files, from 1.
class TSampleMesh
{
public:
    TSampleMesh(const TSampleModel& Model, const TSampleOptions& Options);

    const TMesh& Mesh() const { return FMesh; }
    const TSampleModel& Model() const { return FModel; }
    // Elements of four-node tetrahedra have no middle nodes to which structures could be joined.
    bool HasStructures() const { return FMesh.ElementType().NrNodes != 4; }

    // --- Elements in the order of the files
    std::span<const std::int32_t> Elements() const { return FElements; }
    int ElementNumber(int Element) const { return FNumbers[Element]; }
    std::int64_t StressPointCount() const
    {
        return std::int64_t(FElements.size()) * FMesh.ElementType().NrStressPoints;
    }

    // --- Nodes
    int NodeCount() const { return FMesh.FileNodeCount() + int(FAddedNodes.size()); }
    TSvkPoint Coord(int Number) const
    {
        const int Added = Number - 1 - FMesh.FileNodeCount();
        return Added < 0 ? FMesh.Coords()[Number - 1] : FAddedNodes[Added].Coord;
    }
    // A node of a structure alone; returns its number. Slips: see TSampleModel::Slip.
    int AddNode(const TSvkPoint& Coord, bool Slips);
    // How many times the soil's movement at its place a node moves.
    double MovementFactor(int Number) const
    {
        constexpr double Jump = 0.005; // makes strains jump by some per cent
        const int Added = Number - 1 - FMesh.FileNodeCount();
        return RoughFactor(Coord(Number), Jump) *
               (Added >= 0 && FAddedNodes[Added].Slips ? 1 + FModel.Slip : 1);
    }
    // As the soil element has it.
    int NodeNumber(int Element, int Node) const;
    int WallNodeNumber(int Node) const; // the soil's own away from the wall
    int NodeAt(const TSvkPoint& LocalPlace) const;
    using TPlaceTest = std::function<bool(const TSvkPoint& Local)>;
    std::vector<int> FindNodes(const TPlaceTest& Contains) const;
    // The nodes on a line, in order. Where it meets the wall: the node of the soil, or that of the wall.
    std::vector<int> NumbersAlong(const TMeshLine& Line, bool IsInSoil) const;
    int NodesPerLine() const
    {
        return FModel.Is3D() ? 3 : FMesh.ElementType().SideShapeData[0]->NodeIndices.Count();
    }

    // --- Roughness, as in TSampleOptions
    std::uint32_t Roughness() const { return FRoughness; }
    // What all results of an element around this place are multiplied by. At most 1, so that they stay within
    // the strength.
    double RoughFactor(const TSvkPoint& Place, double Jump = 0.1) const;

    // --- The wall, or the tunnel's lining
    bool IsOnWall(const TSvkPoint& Local) const;
    bool IsBeyondWall(int Element) const; // to the right of it, or inside

    // --- Sides of soil elements
    struct TSide
    {
        int Element;
        int Side;               // code
        std::vector<int> Nodes; // in the order of the side's shape
    };
    // All sides whose nodes lie on a surface, each once: lines (2D) or faces (3D).
    std::vector<TSide> FindSides(const TPlaceTest& Contains) const;
    // Which side of a neighbour it is; Element -1 at the border of the mesh.
    TSide Across(const TSide& Side) const;
    std::vector<int> NumbersOf(const TSide& Side, bool IsInSoil) const;
    // The outline of a 2D mesh, in order.
    std::vector<TSide> Outline() const;

private:
    TSide SideOf(int Element, int Side) const;

    const TSampleModel& FModel;
    TMesh FMesh;
    std::uint32_t FRoughness;
    std::vector<std::int32_t> FElements, FNumbers;
    struct TAddedNode
    {
        TSvkPoint Coord;
        bool Slips;
    };
    std::vector<TAddedNode> FAddedNodes;
    struct TSplitNode
    {
        int Wall, Beyond; // numbers
    };
    std::unordered_map<std::int32_t, TSplitNode> FSplitNodes;
};
