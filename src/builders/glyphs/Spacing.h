#pragma once

#include "core/math/SvkPoint.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <map>
#include <vector>

// Thins out marks that would cover each other: on a fine mesh, one at every node makes a solid area. The
// scene does not know the zoom, so "close" means a few pixels while the whole model is visible.
class TSpacing
{
public:
    using TPlace = std::array<std::int64_t, 3>;

    // Distance: between marks, as a fraction of the mesh diagonal.
    explicit TSpacing(double MeshDiagonal, double Distance = 0.01)
        : FDiagonal(MeshDiagonal), FDistance(Distance)
    {
    }

    // Returns whether a mark may stand here, and then keeps its surroundings free, though not the place
    // itself.
    bool Takes(const TSvkPoint& P)
    {
        const TPlace Cell = CellOf(P, FDistance);
        for (const int X : {-1, 0, 1})
            for (const int Y : {-1, 0, 1})
                for (const int Z : {-1, 0, 1})
                    if (IsCovered(P, {Cell[0] + X, Cell[1] + Y, Cell[2] + Z}))
                        return false;
        FTaken[Cell].push_back(P);
        return true;
    }
    // The same for points that differ by rounding only.
    TPlace PlaceOf(const TSvkPoint& P) const { return CellOf(P, 1e-7); }

private:
    bool IsCovered(const TSvkPoint& P, const TPlace& Cell) const
    {
        const auto Found = FTaken.find(Cell);
        return Found != FTaken.end() && std::ranges::any_of(Found->second, [&](const TSvkPoint& Other) {
                   return TSvkPoint::Distance(Other, P) < FDistance * FDiagonal &&
                          PlaceOf(Other) != PlaceOf(P);
               });
    }
    TPlace CellOf(const TSvkPoint& P, double RelativeSize) const
    {
        const double Size = RelativeSize * FDiagonal;
        return {std::llround(P.X / Size), std::llround(P.Y / Size), std::llround(P.Z / Size)};
    }

    const double FDiagonal, FDistance;
    std::map<TPlace, std::vector<TSvkPoint>> FTaken;
};
