#pragma once

#include "core/math/SvkPoint.h"

#include <vector>

// Elements with a single stress point have a constant value, so the field jumps at the border of two soils. A
// level between the two values runs along that border, where contouring inside the elements misses it.
struct TBorderPoint
{
    TSvkPoint Position;
    double Here = 0;  // value minus level, in the soil on this side ...
    double There = 0; // ... and on the other
};

// Clips a side, given by its ends or corners, to where the value is below the level in this soil and above it
// in the other. Fewer than two points means no such part.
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
