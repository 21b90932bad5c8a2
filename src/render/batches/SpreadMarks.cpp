#include "render/batches/SpreadMarks.h"

#include "core/tasks/Tasks.h"

#include <algorithm>
#include <bit>

namespace {

// The space around the marks is halved so often along each axis.
constexpr int Levels = 21;

struct TPlacedMark
{
    std::uint64_t Cell; // three bits for each level, the coarsest first
    int Index;
};

std::uint64_t CellOf(std::array<double, 3> Share)
{
    std::uint64_t Cell = 0;
    std::array<std::uint32_t, 3> Place;
    for (int Axis = 0; Axis < 3; ++Axis)
        Place[Axis] = std::uint32_t(Share[Axis] * ((1 << Levels) - 1));
    for (int Bit = Levels - 1; Bit >= 0; --Bit)
        for (const std::uint32_t Coordinate : Place)
            Cell = Cell << 1 | (Coordinate >> Bit & 1);
    return Cell;
}

} // namespace

std::vector<TSpreadGroup> SpreadOut(std::span<const TSymbolInstance> Marks)
{
    TBox Box;
    for (const TSymbolInstance& Mark : Marks)
        Box.ExpandToContain(Mark.Place());
    const TSvkPoint Extent = Box.Max - Box.Min;
    const double Size = std::max({Extent.X, Extent.Y, Extent.Z, 1e-30});

    std::vector<TPlacedMark> Sorted(Marks.size());
    ParallelFor(
        std::ssize(Marks),
        [&](std::int64_t First, std::int64_t End) {
            for (std::int64_t Index = First; Index < End; ++Index) {
                const TSvkPoint Place = Marks[Index].Place() - Box.Min;
                Sorted[Index] = {CellOf({Place.X / Size, Place.Y / Size, Place.Z / Size}), int(Index)};
            }
        },
        10000);
    std::ranges::sort(Sorted, {}, [](const TPlacedMark& Mark) { return std::pair(Mark.Cell, Mark.Index); });

    // The first mark of a cell stands for it: it shows as soon as the cell is large enough on the screen.
    std::vector<TSpreadGroup> Groups{{{}, 0}};
    for (int Level = 1; Level <= Levels; ++Level)
        Groups.push_back({{}, std::ldexp(Size, -Level)});
    int Level = 0;
    for (std::size_t Place = 0; Place < Sorted.size(); ++Place) {
        if (Place > 0 && Sorted[Place].Cell != Sorted[Place - 1].Cell)
            Level = (std::countl_zero(Sorted[Place].Cell ^ Sorted[Place - 1].Cell) - 1) / 3 + 1;
        Groups[Level].Marks.push_back(Sorted[Place].Index);
    }
    std::erase_if(Groups, [](const TSpreadGroup& Group) { return Group.Marks.empty(); });
    return Groups;
}
