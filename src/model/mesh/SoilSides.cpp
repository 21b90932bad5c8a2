/*
 * Looks up element sides by their link nodes. The constructor files each selected side under its
 * highest link node, in one pass that counts and one that places; Find then searches a single
 * bucket, and MatchNeighbours pairs equal keys within each bucket. Only side numbers are stored,
 * and keys are made anew from the mesh, so the mesh must outlive the index and keep its element
 * nodes.
 */
#include "model/mesh/SoilSides.h"

#include "core/tasks/ReserveInParallel.h"

#include <algorithm>
#include <atomic>

// Takes the first four nodes at most. Missing ones stay -1 and sort to the end: 3, 9, 5 becomes 9,
// 5, 3, -1.
TLinkKey::TLinkKey(std::span<const std::int32_t> Nodes)
{
    std::copy_n(Nodes.begin(), std::min<std::size_t>(Nodes.size(), 4), FNodes.begin());
    // A sorting network: millions of keys have no pattern that a processor could predict.
    const auto Order = [this](int First, int Second) {
        const std::int32_t A = FNodes[First], B = FNodes[Second];
        FNodes[First] = std::max(A, B);
        FNodes[Second] = std::min(A, B);
    };
    Order(0, 1);
    Order(2, 3);
    Order(0, 2);
    Order(1, 3);
    // The extremes are in place by now; only the middle two can be out of order.
    Order(1, 2);
}

TLinkKey TLinkKey::OfSide(const TMesh& Mesh, int Element, int Side)
{
    const TElementTraits& Type = Mesh.ElementType();
    const auto ElementNodes = Mesh.ElementNodes(Element);
    std::array<std::int32_t, 4> Nodes{-1, -1, -1, -1};
    // Side codes start at FirstSide, the table at 0.
    const auto& LinkNodes = Type.LinkNodes[Side - Type.FirstSide];
    for (int Index = 0; Index < Type.LinkNodeCount; ++Index)
        if (LinkNodes[Index] != TElementTraits::NoNode)
            Nodes[Index] = ElementNodes[LinkNodes[Index]];
    return TLinkKey(Nodes);
}

namespace {
// Must agree with TLinkKey::HighestNode for the same side, or Find would look in the wrong bucket.
// Position counts from 0 and is not a side code.
int HighestLinkNode(const TMesh& Mesh, int Element, int Position)
{
    const TElementTraits& Type = Mesh.ElementType();
    const auto ElementNodes = Mesh.ElementNodes(Element);
    int Highest = -1;
    for (const int Local : std::span(Type.LinkNodes[Position]).first(Type.LinkNodeCount))
        if (Local != TElementTraits::NoNode)
            Highest = std::max(Highest, ElementNodes[Local]);
    return Highest;
}
} // namespace

// The sides are sorted into one bucket per node, by counting: linear in the number of sides, and a bucket is
// small.
TSoilSides::TSoilSides(const TMesh& Mesh, TSoilSideSelection Selection)
    : FMesh(Mesh), FStarts(std::size_t(Mesh.NodeCount()) + 1)
{
    const TElementTraits& Type = Mesh.ElementType();
    // Runs twice and must visit the same sides both times, as the first pass counts the room that
    // the second one fills.
    const auto ForEachSide = [&](auto Visit) {
        ParallelFor(Mesh.ElementCount(), [&](std::int64_t First, std::int64_t End) {
            for (int Element = int(First); Element < End; ++Element) {
                if (Selection == ssOuterSidesOfActiveSoil && !Mesh.IsActive(Element))
                    continue;
                for (int Position = 0; Position < Type.SideCount; ++Position) {
                    const int Side = Type.FirstSide + Position;
                    if (Selection == ssOuterSidesOfActiveSoil)
                        if (const int Other = Mesh.AdjacentElement(Element, Side);
                            Other >= 0 && Mesh.IsActive(Other))
                            continue;
                    const int Node = HighestLinkNode(Mesh, Element, Position);
                    // Several threads can meet at one node, hence the atomic access. With 4 sides
                    // per element, position 2 of element 5 is side 22.
                    Visit(std::atomic_ref(FStarts[Node]), std::uint32_t(Element) * Type.SideCount + Position);
                }
            }
        });
    };

    ForEachSide([](auto Count, std::uint32_t) { Count.fetch_add(1, std::memory_order_relaxed); });
    // Counts 2, 0, 3 and the extra 0 become the ends 2, 2, 5, 5, and after filling the starts 0,
    // 2, 2, 5. The extra entry closes the last bucket.
    std::uint32_t Total = 0;
    for (std::uint32_t& Start : FStarts)
        Start = Total += Start;
    // Each start stands at its bucket's end now, and comes back to its place while the bucket fills from
    // behind.
    ReserveInParallel(FSides, Total);
    FSides.resize(Total);
    ForEachSide([&](auto Start, std::uint32_t Side) {
        // Each decrement hands out a different slot. The order within a bucket depends on the
        // threads, so readers sort.
        FSides[Start.fetch_sub(1, std::memory_order_relaxed) - 1] = Side;
    });
}

TSoilElemSide TSoilSides::SideAt(std::uint32_t Position) const
{
    const TElementTraits& Type = FMesh.ElementType();
    const std::uint32_t Side = FSides[Position];
    return {int(Side / Type.SideCount), int(Side % Type.SideCount) + Type.FirstSide};
}

std::vector<TSoilElemSide> TSoilSides::Find(const TLinkKey& Key) const
{
    std::vector<TSoilElemSide> Result;
    const int Node = Key.HighestNode();
    // The last entry of FStarts only marks an end and belongs to no node.
    if (Node < 0 || std::size_t(Node) + 1 >= FStarts.size())
        return Result;
    for (std::uint32_t Position = FStarts[Node]; Position < FStarts[Node + 1]; ++Position)
        if (const TSoilElemSide Side = SideAt(Position);
            TLinkKey::OfSide(FMesh, Side.Element, Side.Side) == Key)
            Result.push_back(Side);
    std::ranges::sort(Result, {},
                      [](const TSoilElemSide& Side) { return std::pair(Side.Element, Side.Side); });
    return Result;
}

std::vector<std::int32_t> TSoilSides::MatchNeighbours() const
{
    const TElementTraits& Type = FMesh.ElementType();
    std::vector<std::int32_t> Result;
    const std::size_t SideCount = std::size_t(FMesh.ElementCount()) * Type.SideCount;
    ReserveInParallel(Result, SideCount);
    Result.assign(SideCount, -1);
    // Sides with equal keys share a bucket, so no two threads write the same entry of Result.
    ParallelFor(std::int64_t(FStarts.size()) - 1, [&](std::int64_t First, std::int64_t End) {
        std::vector<std::pair<TLinkKey, std::uint32_t>> Sides;
        for (std::int64_t Node = First; Node < End; ++Node) {
            Sides.clear();
            for (std::uint32_t Position = FStarts[Node]; Position < FStarts[Node + 1]; ++Position) {
                const TSoilElemSide Side = SideAt(Position);
                Sides.emplace_back(TLinkKey::OfSide(FMesh, Side.Element, Side.Side), FSides[Position]);
            }
            std::ranges::sort(Sides);
            for (std::size_t Begin = 0, Next; Begin < Sides.size(); Begin = Next) {
                for (Next = Begin + 1; Next < Sides.size() && Sides[Next].first == Sides[Begin].first;)
                    ++Next;
                // A lone side has no neighbour in the index; with three or more the neighbour is
                // ambiguous. Both stay -1.
                if (Next - Begin != 2)
                    continue;
                const std::uint32_t SideA = Sides[Begin].second, SideB = Sides[Begin + 1].second;
                const std::uint32_t ElementA = SideA / Type.SideCount, ElementB = SideB / Type.SideCount;
                if (ElementA == ElementB) // two sides of a collapsed element on each other
                    continue;
                Result[SideA] = int(ElementB);
                Result[SideB] = int(ElementA);
            }
        }
    });
    return Result;
}
