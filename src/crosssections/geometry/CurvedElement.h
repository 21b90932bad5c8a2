#pragma once

#include "crosssections/geometry/Slice.h"
#include "model/mesh/SoilElem.h"

#include <vector>

// Whether a polygon in the order of TSlice is not convex.
bool HasHollowSide(const TSlicePoints& Polygon, const TSvkPoint& Normal);
// The triangles that fill it. Their points count its corners and the middles of its sides, in turn.
std::vector<std::array<int, 3>> TrianglesOfHollow(const TSlicePoints& Polygon, const TSvkPoint& Normal);

// A soil element with curved sides as plots draw it, where it is in the loaded step: flat between the nodes
// of such a side. Straight edges stay straight, so that it meets its neighbours exactly.
class TCurvedElement
{
public:
    explicit TCurvedElement(const TSoilElem& Element);

    // What a plane has in common with a volume, with the corners in order around it. A plane that grazes a
    // curved side may cut off several pieces, and they need not be convex.
    std::vector<TSlice> Slices(const TCutFrame& Frame) const;
    // The corners of elements of the same family, with straight edges, that fill it.
    std::vector<TCorners> Parts() const;

private:
    static constexpr int MaxNodes = 18;
    static constexpr TEdge NoEdge{0, 0};

    bool IsBent(const TShapeData& Side) const;
    // By the nodes of the mesh at its ends: the same for both faces that meet there.
    std::pair<int, int> EdgeBetween(int From, int To) const;

    TSoilElem FElement;
    std::span<const std::int32_t> FNodes;
    std::array<TSvkPoint, MaxNodes> FPlaces{};   // by local node
    std::array<TEdge, MaxNodes> FStraightEdge{}; // of a node between its ends; NoEdge for the others
};
