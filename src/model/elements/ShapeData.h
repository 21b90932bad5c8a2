#pragma once

#include "core/ValidIndex.h"

#include <array>
#include <cstdint>
#include <initializer_list>

// A position inside an element, in the element's own coordinates.
struct TLocalPos
{
    double Xi = 0;
    double Eta = 0;
    double Zeta = 0;

    friend constexpr TLocalPos operator+(const TLocalPos& A, const TLocalPos& B)
    {
        return {A.Xi + B.Xi, A.Eta + B.Eta, A.Zeta + B.Zeta};
    }
    friend constexpr TLocalPos operator*(double Factor, const TLocalPos& A)
    {
        return {Factor * A.Xi, Factor * A.Eta, Factor * A.Zeta};
    }
    friend constexpr bool operator==(const TLocalPos&, const TLocalPos&) = default;
};

struct TEdge
{
    std::uint8_t NodeIndex1 = 0;
    std::uint8_t NodeIndex2 = 0;
    friend constexpr bool operator==(const TEdge&, const TEdge&) = default;
};

// A list of fixed capacity with inline storage, so that a TShapeData is one block of constant data.
template <typename T, std::size_t Capacity> class TShortList
{
public:
    constexpr TShortList() = default;
    constexpr TShortList(std::initializer_list<T> Items)
    {
        for (const T& Item : Items)
            Add(Item);
    }
    constexpr void Add(const T& Item) { FItems.at(FCount++) = Item; }

    constexpr int Count() const { return FCount; }
    constexpr const T& operator[](int Index) const
    {
        Q_ASSERT(IsValidIndex(Index, FCount));
        return FItems[Index];
    }
    constexpr T& operator[](int Index)
    {
        Q_ASSERT(IsValidIndex(Index, FCount));
        return FItems[Index];
    }
    constexpr const T* begin() const { return FItems.data(); }
    constexpr const T* end() const { return FItems.data() + FCount; }
    constexpr T* begin() { return FItems.data(); }
    constexpr T* end() { return FItems.data() + FCount; }

private:
    std::array<T, Capacity> FItems{};
    std::uint8_t FCount = 0;
};

using TFaceNodes = TShortList<std::uint8_t, 4>;

// The topology of an element, face or side, in local node indices (from 0). The instances are shared
// constants that elements and structures refer to.
struct TShapeData
{
    // The element's nodes that belong to the shape, in the shape's own order: corners first.
    TShortList<std::uint8_t, 15> NodeIndices;
    // Local positions of the shape's points. Some shapes have more points than nodes: face and volume
    // centres.
    TShortList<TLocalPos, 19> Locations;
    TShortList<TEdge, 30> Edges;
    // The sub-triangles that cover a flat shape, or the faces of a volume.
    TShortList<TFaceNodes, 16> Faces;
    // Nodes in order along the outline, mid-side nodes included. Empty for volumes.
    TShortList<std::uint8_t, 12> OutsideContour;
    // Indices in Faces of the triangles that have no edge on the outline.
    TShortList<std::uint8_t, 6> InsideFaces;
};

// Triangles. ...ClockWise: for elements that store their nodes around the contour.
extern const TShapeData ShapeData2DDeformed3Nodes;
extern const TShapeData ShapeData2DDeformed6Nodes;
extern const TShapeData ShapeData2DDeformed6NodesClockWise;
extern const TShapeData ShapeData2DDeformed15Nodes;

// Quadrilaterals. Index 8 is the centre, a point without a node of its own in most elements.
extern const TShapeData ShapeData2DDeformed8Nodes;
extern const TShapeData ShapeData2DDeformed8NodesClockWise;

// Lines and a single point.
extern const TShapeData ShapeData1D2Nodes;
extern const TShapeData ShapeData1D3Nodes;
extern const TShapeData ShapeData1D5Nodes;
extern const TShapeData ShapeDataPoint;

// Sides of the triangles, from the side's first corner to its second (side codes 9, 10, 11).
extern const std::array<TShapeData, 3> ShapeData1D3NSides;
extern const std::array<TShapeData, 3> ShapeData2D6NSides;
extern const std::array<TShapeData, 3> ShapeData2D15NSides;

// The tetrahedron by its corners, and its faces with 3 and with 6 nodes (side codes 9 to 12).
extern const TShapeData ShapeDataTetra;
extern const std::array<TShapeData, 4> ShapeData2DDeformed3NodesSides;
extern const std::array<TShapeData, 4> ShapeData2DDeformed6NodesSides;

// The wedge by its corners, and its faces: bottom, top and the three sides (side codes 4 to 8).
extern const TShapeData ShapeDataPrism;
extern const std::array<TShapeData, 5> ShapeDataPrismSides;
// Side faces 6, 7, 8 collapsed to triangles: [side - 6][0] if the first vertical edge collapsed, [1] if the
// second did.
extern const std::array<std::array<TShapeData, 2>, 3> ShapeDataPrismCollapsedSides;
