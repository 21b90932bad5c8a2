#pragma once

#include "core/math/SvkPoint.h"

#include <array>
#include <cmath>
#include <cstdint>
#include <map>

// Thins out marks that would cover each other: on a fine mesh, one at every node makes a solid area. The
// scene does not know the zoom, so "close" means a few pixels while the whole model is visible.
class TSpacing
{
public:
    using TPlace = std::array<std::int64_t, 3>;

    explicit TSpacing(double MeshDiagonal) : FDiagonal(MeshDiagonal) {}

    // Returns whether a mark may stand here, and then keeps its surroundings free, though not the place
    // itself.
    bool Takes(const TSvkPoint& P)
    {
        return FTaken.try_emplace(CellOf(P, 0.01), PlaceOf(P)).first->second == PlaceOf(P);
    }
    // The same for points that differ by rounding only.
    TPlace PlaceOf(const TSvkPoint& P) const { return CellOf(P, 1e-7); }

private:
    TPlace CellOf(const TSvkPoint& P, double RelativeSize) const
    {
        const double Size = RelativeSize * FDiagonal;
        return {std::llround(P.X / Size), std::llround(P.Y / Size), std::llround(P.Z / Size)};
    }

    const double FDiagonal;
    std::map<TPlace, TPlace> FTaken;
};
