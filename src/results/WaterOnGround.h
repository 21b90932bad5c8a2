#pragma once

#include "core/math/SvkPoint.h"

#include <optional>

// A point of the ground and the depth of the free water above it; 0 where it is dry.
struct TWaterOnGround
{
    TSvkPoint Ground;
    double Depth = 0;
    bool IsWet() const { return Depth > 0; }
};

// Where the level over the wet one of two neighbours meets the ground between them. Rise is how much higher
// the dry one lies; there is no shore towards lower ground.
inline std::optional<TSvkPoint> ShoreBetween(const TWaterOnGround& Wet, const TWaterOnGround& Dry,
                                             double Rise)
{
    if (!(Rise >= 0))
        return std::nullopt;
    return Wet.Depth >= Rise ? Dry.Ground : Wet.Ground + Wet.Depth / Rise * (Dry.Ground - Wet.Ground);
}
