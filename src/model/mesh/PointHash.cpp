#include "model/mesh/PointHash.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>

namespace {
// Wide against the tolerance, so that a point hardly ever lies near a second cell. Round coordinates, which
// are frequent, lie in the middle of theirs.
constexpr double CellSize = 1e-4;

double CellOf(double Coordinate)
{
    return std::round(Coordinate / CellSize) + 0.; // not -0
}

std::uint64_t HashOfCell(const std::array<double, 3>& Cell)
{
    std::uint64_t Result = 0;
    for (const double Number : Cell) {
        Result = (Result ^ std::bit_cast<std::uint64_t>(Number)) * 0x9e3779b97f4a7c15;
        Result ^= Result >> 32;
    }
    return Result;
}
} // namespace

int TSvkPointHash::FindOrAdd(const TSvkPoint& Point)
{
    const std::array<double, 3> OwnCell{CellOf(Point.X), CellOf(Point.Y), CellOf(Point.Z)};
    const std::uint64_t Own = HashOfCell(OwnCell);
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
    const auto CellsAround = [](double Coordinate) {
        return std::array{CellOf(Coordinate - PointTolerance), CellOf(Coordinate + PointTolerance)};
    };
    const std::array Around{CellsAround(Point.X), CellsAround(Point.Y), CellsAround(Point.Z)};
    const bool IsNearBorder =
        std::ranges::any_of(Around, [](const auto& Cells) { return Cells[0] != Cells[1]; });
    for (int Corner = 0; IsNearBorder && Corner < 8; ++Corner) {
        const std::array<double, 3> Cell{Around[0][Corner & 1], Around[1][Corner >> 1 & 1],
                                         Around[2][Corner >> 2 & 1]};
        if (Cell != OwnCell)
            if (const int Found = FindIn(HashOfCell(Cell)); Found >= 0)
                return Found;
    }
    FCells.emplace(Own, int(FPoints.size()));
    FPoints.push_back(Point);
    return int(FPoints.size()) - 1;
}
