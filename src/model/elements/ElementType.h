#pragma once

#include "model/elements/ShapeFunctions.h"
#include "storage/quantities/SharedEnums.h"

#include <array>
#include <cstdint>

enum TElementFamily : std::uint8_t { efTriangle, efTetrahedron, efWedge };

// What all soil elements of one type have in common: counts, sides, topology and shape functions. There is
// one constant object per type; a mesh has elements of one type only and looks it up once.
//
// A side is named by its side code: the edges of triangles are 9 to 11, the faces of tetrahedra 9 to 12, of
// wedges 4 (bottom), 5 (top), 6, 7 and 8. Arrays per side start at the first code: position = code -
// FirstSide.
struct TElementTraits
{
    TSoilElemType SoilElemType;
    TElementFamily Family;
    int NrNodes;
    int TotalNrNodes; // with the middle nodes that the program adds to the wedge's side faces
    int NrStressPoints;
    int NrSides; // faces that can be drawn: 1 for a triangle
    int FirstSide;
    int SideCount;     // sides across which elements are neighbours
    int LinkNodeCount; // per side, at most; see LinkNodes
    const TShapeData* ShapeData;
    const TSvkShapeFunctions* ShapeFunctions;
    std::array<const TShapeData*, 5> SideShapeData;
    // The local nodes that identify each side in the mesh, padded with NoNode.
    std::array<std::array<std::int8_t, 4>, 5> LinkNodes;

    static constexpr std::int8_t NoNode = -1;

    bool SupportsSideType(int Side) const { return Side >= FirstSide && Side < FirstSide + SideCount; }
    bool Is3D() const { return Family != efTriangle; }

    // Throws "ElType Not set" for an unsupported node count. Is3D only decides between the two 15-node
    // elements.
    static const TElementTraits& Find(int NodesPerElement, bool Is3D);
};
