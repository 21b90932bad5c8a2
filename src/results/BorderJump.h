#pragma once

#include "core/math/SvkPoint.h"

#include <vector>

// Elements with a single stress point have one value each, so that two soils hardly ever agree at their
// border. A level that lies between their values runs along the border, where no element finds it.
struct TBorderPoint
{
    TSvkPoint Position;
    double Here = 0;  // less the level, in the soil on this side ...
    double There = 0; // ... and on the other
};

// The part of a side, given by its two ends or by its corners, where this soil lies below the level and the
// other one above it. Fewer than two points: there is none.
inline std::vector<TSvkPoint> JumpAlong(std::vector<TBorderPoint> Side)
{
    const auto Keep = [&Side](auto ValueOf) {
        std::vector<TBorderPoint> Kept;
        for (std::size_t Index = 0; Index < Side.size(); ++Index) {
            const TBorderPoint &A = Side[Index], &B = Side[(Index + 1) % Side.size()];
            const double ValueA = ValueOf(A), ValueB = ValueOf(B), Share = ValueA / (ValueA - ValueB);
            if (ValueA < 0)
                Kept.push_back(A);
            if ((ValueA < 0) != (ValueB < 0))
                Kept.push_back({A.Position + Share * (B.Position - A.Position),
                                A.Here + Share * (B.Here - A.Here), A.There + Share * (B.There - A.There)});
        }
        Side = std::move(Kept);
    };
    Keep([](const TBorderPoint& Point) { return Point.Here; });
    Keep([](const TBorderPoint& Point) { return -Point.There; });
    std::vector<TSvkPoint> Result;
    for (const TBorderPoint& Point : Side)
        Result.push_back(Point.Position);
    return Result;
}
