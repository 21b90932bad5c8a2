#include "model/mesh/PointHash.h"

#include <cmath>

namespace {
// Wide against the tolerance, so that a point hardly ever lies near a second cell. Round coordinates, which
// are frequent, lie in the middle of theirs.
constexpr double CellSize = 1e-4;

std::uint64_t HashOfCell(double X, double Y, double Z)
{
    std::uint64_t Result = 0;
    for (const double Coordinate : {X, Y, Z})
        Result = (Result ^ std::hash<double>()(std::round(Coordinate / CellSize) + 0.)) * 0x9e3779b97f4a7c15;
    return Result;
}
} // namespace

int TSvkPointHash::FindOrAdd(const TSvkPoint& Point)
{
    const std::uint64_t Own = HashOfCell(Point.X, Point.Y, Point.Z);
    const auto FindIn = [&](std::uint64_t Cell) {
        const auto [Begin, End] = FCells.equal_range(Cell);
        for (auto Item = Begin; Item != End; ++Item)
            if (FPoints[Item->second].IsIdenticalTo(Point))
                return Item->second;
        return -1;
    };
    if (const int Found = FindIn(Own); Found >= 0)
        return Found;
    // An identical point can stand just across the border of the cell.
    for (int Corner = 0; Corner < 8; ++Corner) {
        const auto Shifted = [&](double Coordinate, int Bit) {
            return Coordinate + (Corner & Bit ? PointTolerance : -PointTolerance);
        };
        if (const std::uint64_t Cell =
                HashOfCell(Shifted(Point.X, 1), Shifted(Point.Y, 2), Shifted(Point.Z, 4));
            Cell != Own)
            if (const int Found = FindIn(Cell); Found >= 0)
                return Found;
    }
    FCells.emplace(Own, int(FPoints.size()));
    FPoints.push_back(Point);
    return int(FPoints.size()) - 1;
}
