#include "render/batches/Batch.h"

#include <cmath>

TShapeAxes AxesAlong(const TSvkPoint& Direction, double Width)
{
    const bool IsVertical = std::hypot(Direction.X, Direction.Y) < 1e-5 * std::abs(Direction.Z);
    const TSvkPoint Y = TSvkPoint::UitProd(Direction, IsVertical ? TSvkPoint::UnitX() : TSvkPoint::UnitZ());
    const TSvkPoint X = TSvkPoint::UitProd(Y, Direction);
    const auto Set = [](float(&Axis)[3], const TSvkPoint& V) {
        Axis[0] = float(V.X);
        Axis[1] = float(V.Y);
        Axis[2] = float(V.Z);
    };
    TShapeAxes Result;
    Set(Result.X, Width * X);
    Set(Result.Y, Width * Y);
    Set(Result.Z, Direction);
    return Result;
}
