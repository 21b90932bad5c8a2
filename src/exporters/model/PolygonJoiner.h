#pragma once

#include "core/math/SvkPoint.h"

#include <QHash>

#include <cstdint>
#include <span>
#include <vector>

class TJSONWriter;

// A closed polygon as indices of points, in boundary order.
struct TJoinPoly : std::vector<int>
{
    using std::vector<int>::vector;

    // Removes repeated vertices, and spikes that go out and back along one edge.
    void Cleanup();
};

// Merges small polygons that share edges into few outlines. A hole is joined to its outline by a slit.
class TPolygonJoiner
{
public:
    // Points that are closer are one point.
    static constexpr double Tolerance = 1e-5;

    // Merges a closed polygon with all that share an edge with it, in either direction. One that collapses to
    // a line is dropped. Throws EExport if overlapping polygons cannot be merged.
    void AddPolygon(std::span<const TSvkPoint> Points);
    // Removes the vertices at which a boundary runs straight on.
    void FixAllStraightLines();

    // In the order in which they last grew.
    std::vector<std::vector<TSvkPoint>> Polygons() const;
    // Writes the member "polygons" of the current object.
    void Encode(TJSONWriter& Writer) const;

private:
    // Of a fine grid, in whole numbers.
    struct TCell
    {
        double X, Y, Z;
        bool operator==(const TCell&) const = default;
        friend std::size_t qHash(const TCell& Cell, std::size_t Seed)
        {
            return qHashMulti(Seed, Cell.X, Cell.Y, Cell.Z);
        }
    };

    int IndexOfPoint(const TSvkPoint& Point);
    void RegisterEdges(const TJoinPoly& Poly, int Position);
    int CurrentPosition(int Position);

    std::vector<TSvkPoint> FPoints;
    // The points of each cell as a linked list; -1 ends it.
    QHash<TCell, int> FLastInCell;
    std::vector<int> FPreviousInCell;
    // One that was merged into another is empty, and FMergedInto has the position of that one, else its own.
    std::vector<TJoinPoly> FPolygons;
    std::vector<int> FMergedInto;
    // The position of the polygon that last brought each edge. Edges that vanished in a merge stay listed.
    QHash<std::uint64_t, int> FEdges;
};
