#pragma once

#include "model/mesh/Mesh.h"
#include "samples/SampleModel.h"
#include "samples/mesh/Triangulation.h"

#include <functional>
#include <unordered_map>
#include <vector>

// The mesh of a sample project as its files have it: elements cluster after cluster, and along the wall three
// nodes in one place, for the soil on either side and for the wall between them.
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
    int NodeCount() const { return FMesh.FileNodeCount() + 2 * int(FWallNodes.size()); }
    TSvkPoint Coord(int Number) const
    {
        const int Extra = Number - 1 - FMesh.FileNodeCount();
        return FMesh.Coords()[Extra < 0 ? Number - 1 : FWallNodes[Extra / 2]];
    }
    // As the soil element has it.
    int NodeNumber(int Element, int Node) const;
    int WallNodeNumber(int Node) const; // the soil's own away from the wall
    bool IsRightOfWall(int Element) const;
    int NodeAt(const TSvkPoint& LocalPlace) const;

    // --- Sides of soil elements
    struct TSide
    {
        int Element;            // the one on the left, or below
        int Side;               // code
        std::vector<int> Nodes; // in the order of the side's shape
    };
    // All sides whose nodes lie on a surface, each once; Contains gets X, V and B. Lines (2D) and faces (3D).
    std::vector<TSide> FindSides(const std::function<bool(const TSvkPoint&)>& Contains) const;
    // Which side of a neighbour it is; Element -1 at the border of the mesh.
    TSide Across(const TSide& Side) const;
    // The outline of a 2D mesh, in order.
    std::vector<TSide> Outline() const;

private:
    TSide SideOf(int Element, int Side) const;

    const TSampleModel& FModel;
    TMesh FMesh;
    std::vector<std::int32_t> FElements, FNumbers;
    std::vector<std::int32_t> FWallNodes;
    std::unordered_map<std::int32_t, std::int32_t> FWallPlaces; // of a node in FWallNodes
};
