#pragma once

#include "entities/selection/NodeStressPoint.h"

// Keeps the candidates for curve points that lie nearest to a point in the loaded step. Of equally near ones,
// the earlier wins.
class TClosestPoints
{
public:
    static constexpr std::size_t MaxCount = 11;

    explicit TClosestPoints(const TSvkPoint& Point) : FPoint(Point) {}

    void Add(const TNodeStressPoint& Candidate, const TSvkPoint& Position);
    // Adds the stress points, then the nodes of these soil elements.
    void AddSoil(const TMesh& Mesh, std::span<const int> Elements);
    // Each of its nodes, as a node of this structure.
    void AddNodesOf(const TStructure& Structure, const TMesh& Mesh);
    // Nearest first.
    std::vector<TNodeStressPoint> Points() const;

private:
    TSvkPoint FPoint;
    std::vector<std::pair<double, TNodeStressPoint>> FNearest; // by distance
};
