#pragma once

#include "entities/selection/NodeStressPoint.h"

// Keeps the candidates for curve points that lie nearest to a point in the loaded step. Of equally near ones,
// the earlier wins.
class TClosestPoints
{
public:
    static constexpr std::size_t MaxCount = 11;

    explicit TClosestPoints(const TSvkPoint& Point) : FPoint(Point) {}

    // Adds the stress points, then the nodes of these soil elements.
    void AddSoil(const TMesh& Mesh, std::span<const int> Elements);
    // Each of its nodes, as a node of this structure.
    void AddNodesOf(const TStructure& Structure, const TMesh& Mesh);
    // Nearest first.
    std::vector<TNodeStressPoint> Points() const;

private:
    struct TEntry
    {
        double Distance;
        std::ptrdiff_t Rank; // at one place, the first element of each structure comes before the others
        int Structure;       // its group, or -1
        TNodeStressPoint Point;
        auto Order() const { return std::pair(Distance, Rank); }
    };
    void Add(const TNodeStressPoint& Candidate, const TSvkPoint& Position, int Structure = -1);

    TSvkPoint FPoint;
    std::vector<TEntry> FNearest; // in their order
};
