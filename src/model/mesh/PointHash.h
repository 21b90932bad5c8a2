#pragma once

#include "core/math/Box.h"

#include <cstdint>
#include <vector>

// Within which points that were computed in two ways are one place of a model. Far from the origin
// coordinates have fewer decimals.
double SamePlaceIn(const TBox& Bounds);

// A set of points without duplicates, for building a triangulated surface with shared vertices.
class TSvkPointHash
{
public:
    explicit TSvkPointHash(double Tolerance = PointTolerance) : FTolerance(Tolerance) {}

    // Returns the index of the point, adding it unless one within the tolerance exists.
    int FindOrAdd(const TSvkPoint& Point);

    const std::vector<TSvkPoint>& Points() const { return FPoints; }
    std::vector<TSvkPoint> TakePoints() { return std::move(FPoints); }

private:
    double CellOf(double Coordinate) const;
    int FindIn(std::uint64_t Cell, const TSvkPoint& Point) const;
    void AddSlot(int Index);

    const double FTolerance;
    std::vector<TSvkPoint> FPoints;
    std::vector<std::uint64_t> FCells; // for each point, a hash of the cell that holds it
    // Indices of points, in the first free place from that of their cell on. At least half of the places are
    // free: -1.
    std::vector<int> FSlots;
};
