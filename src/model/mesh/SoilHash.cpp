/*
 * Finds the soil element at a point through a tree of bounding boxes. The constructor orders the
 * elements along a curve through space, boxes each run of eight, and boxes those boxes again until
 * one is left. A search starts at that last box, descends into the boxes that contain the point
 * and tests the remaining elements themselves. Children are found by arithmetic on positions
 * alone, so FElements and the levels must keep the order in which they were built.
 */
#include "model/mesh/SoilHash.h"

#include "core/tasks/Tasks.h"

#include <algorithm>

namespace {
constexpr std::size_t Fanout = 8;

// Rounds up, so that a last, partly filled group counts too: 17 items make 3 groups, 0 items none.
std::size_t GroupCount(std::size_t Count)
{
    return (Count + Fanout - 1) / Fanout;
}

// A little wider than the nodes: a point counts as inside when it misses the element by less than the
// tolerance.
TBox BoxOf(const TMesh& Mesh, int Element)
{
    TBox Result;
    for (const int Node : Mesh.ElementNodes(Element))
        Result.ExpandToContain(Mesh.Coords()[Node]);
    const double Margin = 1e-4 * Result.Diagonal();
    Result.Min -= {Margin, Margin, Margin};
    Result.Max += {Margin, Margin, Margin};
    return Result;
}

// Interleaves the bits of three coordinates, each a fraction of the whole from 0 to 1: what is near in space
// is near in the order of these codes.
std::uint64_t SpatialCode(const std::array<double, 3>& Fractions)
{
    std::uint64_t Result = 0;
    for (int Axis = 0; Axis < 3; ++Axis) {
        // 21 bits per axis, so that three axes fit into 64 bits.
        std::uint64_t Bits = std::uint64_t(std::clamp(Fractions[Axis], 0., 1.) * ((1 << 21) - 1));
        // Each step spreads the bits further, until two free bits follow each one for the other
        // axes: 0b11 ends as 0b1001.
        Bits = (Bits | Bits << 32) & 0x1f00000000ffff;
        Bits = (Bits | Bits << 16) & 0x1f0000ff0000ff;
        Bits = (Bits | Bits << 8) & 0x100f00f00f00f00f;
        Bits = (Bits | Bits << 4) & 0x10c30c30c30c30c3;
        Bits = (Bits | Bits << 2) & 0x1249249249249249;
        Result |= Bits << Axis;
    }
    return Result;
}

void Include(TBox& Box, const TBox& Other)
{
    if (Other.IsEmpty())
        return;
    Box.ExpandToContain(Other.Min);
    Box.ExpandToContain(Other.Max);
}
} // namespace

TSoilHash::TSoilHash(const TMesh& Mesh, TSearchedSoil Soil) : FMesh(Mesh)
{
    const TBox& Whole = Mesh.Bounds();
    // One size for all axes keeps the proportions of the mesh; the tiny minimum avoids a division
    // by zero when it has no extent.
    const double Size =
        std::max({Whole.Max.X - Whole.Min.X, Whole.Max.Y - Whole.Min.Y, Whole.Max.Z - Whole.Min.Z, 1e-100});

    std::vector<std::pair<std::uint64_t, std::int32_t>> Order;
    for (int Element = 0; Element < Mesh.ElementCount(); ++Element)
        if (Soil == TSearchedSoil::All || Mesh.IsActive(Element))
            Order.emplace_back(0, Element);
    ParallelFor(std::int64_t(Order.size()), [&](std::int64_t First, std::int64_t End) {
        for (std::int64_t Index = First; Index < End; ++Index) {
            const TBox Box = BoxOf(Mesh, Order[Index].second);
            const TSvkPoint Place = 1 / Size * (Box.CenterPoint() - Whole.Min);
            Order[Index].first = SpatialCode({Place.X, Place.Y, Place.Z});
        }
    });
    std::ranges::sort(Order);
    FElements.resize(Order.size());
    std::ranges::transform(Order, FElements.begin(), [](const auto& Item) { return Item.second; });

    const auto AddLevel = [this](std::size_t ItemCount, auto BoxOfItem) {
        std::vector<TBox> Level(GroupCount(ItemCount));
        ParallelFor(std::int64_t(Level.size()), [&](std::int64_t First, std::int64_t End) {
            for (std::size_t Group = First; Group < std::size_t(End); ++Group)
                for (std::size_t Item = Group * Fanout; Item < std::min((Group + 1) * Fanout, ItemCount);
                     ++Item)
                    Include(Level[Group], BoxOfItem(Item));
        });
        // Added only when complete, because the threads read the level below from FLevels
        // meanwhile.
        FLevels.push_back(std::move(Level));
    };
    // 20 elements get 3 boxes and then 1. Without elements the first level stays empty and the
    // loop does not start.
    AddLevel(FElements.size(), [&](std::size_t Item) { return BoxOf(Mesh, FElements[Item]); });
    while (FLevels.back().size() > 1) {
        const std::size_t Below = FLevels.size() - 1;
        AddLevel(FLevels[Below].size(), [&](std::size_t Item) { return FLevels[Below][Item]; });
    }
}

// The box itself is not tested, only its children: box 2 of level 1 has boxes 16 to 23 of level 0.
template <typename F>
void TSoilHash::ForEachCandidate(std::size_t Level, std::size_t Box, const TSvkPoint& Point, F& Visit) const
{
    const std::size_t ItemCount = Level == 0 ? FElements.size() : FLevels[Level - 1].size();
    for (std::size_t Item = Box * Fanout; Item < std::min((Box + 1) * Fanout, ItemCount); ++Item)
        if (Level == 0)
            Visit(FElements[Item]);
        else if (FLevels[Level - 1][Item].Contains(Point))
            ForEachCandidate(Level - 1, Item, Point, Visit);
}

TSoilElem TSoilHash::GetSoilElemAt(const TSvkPoint& Point, const TSoilSelectFunc& Select) const
{
    if (FElements.empty())
        return {};
    if (!Select) {
        // Stands for nothing found. Comparing indices first spares the geometric test for elements
        // that cannot win.
        int Lowest = FMesh.ElementCount();
        const auto Visit = [&](int Element) {
            if (Element < Lowest && TSoilElem(FMesh, Element).ContainsPoint(Point))
                Lowest = Element;
        };
        ForEachCandidate(FLevels.size() - 1, 0, Point, Visit);
        return Lowest < FMesh.ElementCount() ? TSoilElem(FMesh, Lowest) : TSoilElem();
    }

    // A node in the middle of a curved side lies beside its element with straight sides.
    const auto HasNodeThere = [&](int Element) {
        // BoxOf spans these same nodes, so the tree does not miss such an element.
        return std::ranges::any_of(FMesh.ElementNodes(Element),
                                   [&](int Node) { return FMesh.Coords()[Node] == Point; });
    };
    std::vector<int> Found;
    const auto Visit = [&](int Element) {
        if (TSoilElem(FMesh, Element).ContainsPoint(Point) || HasNodeThere(Element))
            Found.push_back(Element);
    };
    ForEachCandidate(FLevels.size() - 1, 0, Point, Visit);
    // The tree yields spatial order, but Select is promised index order.
    std::ranges::sort(Found);
    TSoilElem Result;
    for (const int Element : Found)
        Result = Select(Result, TSoilElem(FMesh, Element));
    return Result;
}
