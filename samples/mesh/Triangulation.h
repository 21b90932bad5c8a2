#pragma once

#include "core/math/SvkPoint.h"

#include <cstdint>
#include <functional>
#include <vector>

// A number from 0 to 1 that looks random and depends on the keys alone, so every run writes the same sample.
double Scatter(std::uint64_t Key, std::uint64_t SecondKey = 0);

// Points within 1e-6 m are one place.
inline bool IsSame(double A, double B)
{
    return std::abs(A - B) < 1e-6;
}

struct TMeshLine
{
    TSvkPoint From, To; // the same point twice is a single point

    // Position of the nearest point, from 0 to 1.
    double Along(const TSvkPoint& P) const;
    double DistanceTo(const TSvkPoint& P) const;
};

// A rectangle in the X-Y plane, with the lines and points that its mesh has to follow.
struct TMeshOutline
{
    TSvkPoint Min, Max;
    std::vector<TMeshLine> Lines{}; // they may cross and overlap
    TSvkPoint CircleCenter{};
    double CircleRadius = 0;   // 0: no circle. It starts as equal arcs, at whose ends lines may end.
    bool IsHalfCircle = false; // the upper half alone
    // The element size at a point, relative to that elsewhere.
    std::function<double(const TSvkPoint&)> SizeAt{};
};

// Counter-clockwise triangles of 3, 6 or 15 nodes, each starting at any of its corners. Sides on the circle
// are curved. Neighboring nodes and triangles have numbers that are close together.
struct TPlaneMesh
{
    std::vector<TSvkPoint> Coords;
    std::vector<std::int32_t> Nodes; // indices, triangle after triangle
};

// An unstructured, graded Delaunay mesh with CornerCount corner nodes, or as many as the outline needs.
TPlaneMesh Triangulate(const TMeshOutline& Outline, int CornerCount, int NodesPerElement);
