/*
 * Merges points that lie within a tolerance of each other, using a grid of large cells and a hash
 * table of point indices. FindOrAdd searches the point's own cell, then the cells across a nearby
 * border, and stores the point only if neither holds a match. An index found in a slot refers to
 * both the points and their cell hashes, which grow together.
 */
#include "model/mesh/PointHash.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <limits>

namespace {
// In tolerances: so wide that a point hardly ever lies near a second cell. Round coordinates, which are
// frequent, lie in the middle of theirs.
constexpr double CellSize = 1e6;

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

double SamePlaceIn(const TBox& Bounds)
{
    constexpr double Relative = 2e-12, Roundings = 8;
    const double Farthest = std::max(Bounds.Min.GetLength(), Bounds.Max.GetLength());
    // The second term takes over far from the origin: for a diagonal of 10 at a distance of 1e6
    // the first gives 2e-11, the second 1.8e-9.
    return Relative * Bounds.Diagonal() + Roundings * std::numeric_limits<double>::epsilon() * Farthest;
}

double TSvkPointHash::CellOf(double Coordinate) const
{
    // HashOfCell works on the bits, and those of 0 and -0 differ; without the addition one cell
    // would get two hashes.
    return std::round(Coordinate / (CellSize * FTolerance)) + 0.; // not -0
}

int TSvkPointHash::FindIn(std::uint64_t Cell, const TSvkPoint& Point) const
{
    int Found = -1;
    const auto IsSame = [&](const TSvkPoint& Other) {
        const TSvkPoint Apart = Other - Point;
        return std::max({std::abs(Apart.X), std::abs(Apart.Y), std::abs(Apart.Z)}) < FTolerance;
    };
    const std::size_t Mask = FSlots.size() - 1;
    // Without slots the mask is meaningless, so emptiness is tested before a slot is read.
    for (std::size_t Slot = Cell & Mask; !FSlots.empty() && FSlots[Slot] >= 0; Slot = (Slot + 1) & Mask)
        if (const int Index = FSlots[Slot]; FCells[Index] == Cell && IsSame(FPoints[Index]))
            Found = std::max(Found, Index);
    return Found;
}

void TSvkPointHash::AddSlot(int Index)
{
    const std::size_t Mask = FSlots.size() - 1;
    std::size_t Slot = FCells[Index] & Mask;
    while (FSlots[Slot] >= 0)
        Slot = (Slot + 1) & Mask;
    FSlots[Slot] = Index;
}

int TSvkPointHash::FindOrAdd(const TSvkPoint& Point)
{
    const std::array<double, 3> OwnCell{CellOf(Point.X), CellOf(Point.Y), CellOf(Point.Z)};
    const std::uint64_t Own = HashOfCell(OwnCell);
    if (const int Found = FindIn(Own, Point); Found >= 0)
        return Found;

    // An identical point can stand just across the border of the cell.
    const auto CellsAround = [this](double Coordinate) {
        return std::array{CellOf(Coordinate - FTolerance), CellOf(Coordinate + FTolerance)};
    };
    const std::array Around{CellsAround(Point.X), CellsAround(Point.Y), CellsAround(Point.Z)};
    const bool IsNearBorder =
        std::ranges::any_of(Around, [](const auto& Cells) { return Cells[0] != Cells[1]; });
    for (int Corner = 0; IsNearBorder && Corner < 8; ++Corner) {
        // The bits of Corner choose the lower or upper cell per axis: 5, binary 101, is upper X,
        // lower Y, upper Z.
        const std::array<double, 3> Cell{Around[0][Corner & 1], Around[1][Corner >> 1 & 1],
                                         Around[2][Corner >> 2 & 1]};
        if (Cell != OwnCell)
            if (const int Found = FindIn(HashOfCell(Cell), Point); Found >= 0)
                return Found;
    }
    const int Index = int(FPoints.size());
    FPoints.push_back(Point);
    FCells.push_back(Own);
    // Beyond half full the table doubles and all points are entered anew, because the mask
    // changes: the 33rd point turns 64 places into 128. The mask needs sizes that are powers of
    // two.
    if (2 * FPoints.size() <= FSlots.size()) {
        AddSlot(Index);
        return Index;
    }
    constexpr std::size_t FirstSize = 64;
    FSlots.assign(std::max(2 * FSlots.size(), FirstSize), -1);
    for (int Other = 0; Other <= Index; ++Other)
        AddSlot(Other);
    return Index;
}
