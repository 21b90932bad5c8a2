#pragma once

#include "model/elements/ShapeData.h"

#include <span>

// How a quadratic element is split into elements of its own kind. Its nodes become their corners.
struct TSplitPattern
{
    std::size_t NodeCount; // of an element
    // For the nodes of one part after another: the two local nodes of the old element between which it lies.
    // For a corner both are the same.
    TShortList<TEdge, 80> Nodes{};

    // Parts: the corners of each. Order: the nodes of a part, as pairs of its corners.
    constexpr TSplitPattern(std::initializer_list<TFaceNodes> Parts, std::initializer_list<TEdge> Order)
        : NodeCount(Order.size())
    {
        for (const TFaceNodes& Corners : Parts)
            for (const auto [A, B] : Order)
                Nodes.Add({Corners.begin()[A], Corners.begin()[B]});
    }
    constexpr int PartCount() const { return Nodes.Count() / int(NodeCount); }
};

// Nodes 4 to 9 of a tetrahedron lie on the edges 0-1, 1-2, 2-0, 0-3, 1-3 and 2-3.
inline constexpr std::initializer_list<TFaceNodes> TetrahedronParts = {
    {0, 4, 6, 7}, {1, 5, 4, 8}, {2, 6, 5, 9}, {3, 8, 7, 9},
    {5, 7, 4, 8}, {5, 6, 7, 9}, {5, 7, 8, 9}, {5, 4, 7, 6}};
inline constexpr TSplitPattern SplitTetrahedron{
    TetrahedronParts, {{0, 0}, {1, 1}, {2, 2}, {3, 3}, {0, 1}, {1, 2}, {2, 0}, {0, 3}, {1, 3}, {2, 3}}};

// Plates, geogrids and loads list their nodes around the contour, interfaces list the corners first.
inline constexpr std::initializer_list<TFaceNodes> ContourParts = {
    {0, 1, 5}, {1, 2, 3}, {3, 4, 5}, {1, 3, 5}};
inline constexpr std::initializer_list<TEdge> CornersFirst = {{0, 0}, {1, 1}, {2, 2}, {0, 1}, {1, 2}, {2, 0}};
inline constexpr TSplitPattern SplitSurface{ContourParts, {{0, 0}, {0, 1}, {1, 1}, {1, 2}, {2, 2}, {2, 0}}};
inline constexpr TSplitPattern SplitInterface{{{0, 3, 5}, {3, 1, 4}, {4, 2, 5}, {3, 4, 5}}, CornersFirst};
// The water pressures on interfaces are read around the contour and written with the corners first.
inline constexpr TSplitPattern SplitInterfacePressures{ContourParts, CornersFirst};

inline constexpr TSplitPattern SplitLine{{{0, 1}, {1, 2}}, {{0, 0}, {0, 1}, {1, 1}}};
