/*
 * Groups the active elements around each node into entries that can share one smoothed value. The
 * constructor counts the elements per node, turns the counts into offsets, fills one flat array
 * and sorts each node's part by material. It then cuts each part into entries, again by counting
 * before writing. EntryOf leads from a node of an element to an entry, and IsMember tells whether
 * the element really belongs to it.
 */
#include "results/NodeSmoothing.h"

#include "core/ValidIndex.h"
#include "core/math/Tolerances.h"
#include "core/tasks/ReserveInParallel.h"

#include <algorithm>
#include <atomic>
#include <numeric>

TNodeSmoothing::TNodeSmoothing(const TDataModel& Model, std::span<const int> UnsmoothedNodes)
    : FMesh(Model.Mesh), FNodesPerElement(std::uint32_t(Model.Mesh.ElementType().TotalNrNodes))
{
    const int NodeCount = FMesh.NodeCount(), ElementCount = FMesh.ElementCount();
    for (const TCluster& Cluster : Model.Clusters)
        FKeyOfCluster.push_back(ContinuityKey(Cluster));
    double SumOfDets = 0;
    for (int Element = 0; Element < ElementCount; ++Element)
        SumOfDets += FMesh.Det(Element);
    // Flat elements have no say; small models have small elements.
    FSmallestDet = MinDivisor * std::min(1.0, ElementCount > 0 ? SumOfDets / ElementCount : 1.0);

    // Left empty if no nodes are listed; the tests below and in EntryOf take that as all nodes
    // being smoothed.
    if (!UnsmoothedNodes.empty())
        FIsUnsmoothed.assign(NodeCount, 0);
    for (const int Node : UnsmoothedNodes)
        FIsUnsmoothed.at(Node) = 1;

    // Gather the elements of every other node: count, make room, fill, sort.
    const auto ForEachElementNode = [&](auto Visit) {
        ParallelFor(ElementCount, [&](std::int64_t First, std::int64_t End) {
            for (int Element = int(First); Element < End; ++Element) {
                if (!FMesh.IsActive(Element))
                    continue;
                const auto Nodes = FMesh.AllElementNodes(Element);
                for (std::uint32_t Local = 0; Local < FNodesPerElement; ++Local)
                    if (Nodes[Local] >= 0 && (FIsUnsmoothed.empty() || !FIsUnsmoothed[Nodes[Local]]))
                        Visit(Nodes[Local], std::uint32_t(Element) * FNodesPerElement + Local);
            }
        });
    };
    // One more than there are nodes, so that the sum over all of them ends up in the last place.
    std::vector<std::uint32_t> Ends(std::size_t(NodeCount) + 1, 0);
    ForEachElementNode([&](int Node, std::uint32_t) {
        std::atomic_ref(Ends[Node]).fetch_add(1, std::memory_order_relaxed);
    });
    // Counts become starts: 3, 2, 0 turns into 0, 3, 5.
    std::exclusive_scan(Ends.begin(), Ends.end(), Ends.begin(), std::uint32_t(0));
    ReserveInParallel(FElementNodes, Ends.back());
    FElementNodes.resize(Ends.back());
    ForEachElementNode([&](int Node, std::uint32_t ElementNode) {
        // Each call takes the next free place of its node. The order within a node depends on the
        // threads until the sort below.
        FElementNodes[std::atomic_ref(Ends[Node]).fetch_add(1, std::memory_order_relaxed)] = ElementNode;
    });

    // Each Ends[Node] is now where the next node starts. Entries are counted first and written then.
    const auto MaterialOf = [&](std::uint32_t ElementNode) { return KeyOf(Split(ElementNode).Element) / 2; };
    const auto ForEachEntry = [&](int Node, auto Visit) {
        const std::uint32_t NodeEnd = Ends[Node];
        for (std::uint32_t First = Node > 0 ? Ends[Node - 1] : 0, End; First < NodeEnd; First = End) {
            End = First + 1;
            while (End < NodeEnd && MaterialOf(FElementNodes[End]) == MaterialOf(FElementNodes[First]))
                ++End;
            const int Key = KeyOf(Split(FElementNodes[First]).Element);
            // The entry covers the whole run of one material, with its first element as the
            // sample.
            Visit(TEntry{First, End, FElementNodes[First], Key});
            for (std::uint32_t Other = First + 1; Other < End; ++Other)
                if (const int OtherKey = KeyOf(Split(FElementNodes[Other]).Element); OtherKey != Key) {
                    // A second key in the run gets its own entry over the same elements, with
                    // another sample. A material has no more than two keys, so the search ends
                    // here.
                    Visit(TEntry{First, End, FElementNodes[Other], OtherKey});
                    break;
                }
        }
    };
    FFirstEntry.assign(std::size_t(NodeCount) + 1, 0);
    ParallelFor(NodeCount, [&](std::int64_t First, std::int64_t End) {
        for (int Node = int(First); Node < End; ++Node) {
            const auto Begin = FElementNodes.begin() + (Node > 0 ? Ends[Node - 1] : 0);
            // Brings equal materials together, as ForEachEntry expects. Ties go by number, which
            // makes the result independent of the threads.
            std::sort(Begin, FElementNodes.begin() + Ends[Node], [&](std::uint32_t A, std::uint32_t B) {
                const int MaterialA = MaterialOf(A), MaterialB = MaterialOf(B);
                return MaterialA != MaterialB ? MaterialA < MaterialB : A < B;
            });
            ForEachEntry(Node, [&](const TEntry&) { ++FFirstEntry[Node]; });
        }
    });
    std::exclusive_scan(FFirstEntry.begin(), FFirstEntry.end(), FFirstEntry.begin(), std::uint32_t(0));
    ReserveInParallel(FEntries, FFirstEntry.back());
    FEntries.resize(FFirstEntry.back());
    ParallelFor(NodeCount, [&](std::int64_t First, std::int64_t End) {
        for (int Node = int(First); Node < End; ++Node)
            ForEachEntry(Node, [&, Next = FFirstEntry[Node]](const TEntry& Entry) mutable {
                FEntries[Next++] = Entry;
            });
    });
}

// Gives -1 for a missing or unsmoothed node and for one without active elements.
int TNodeSmoothing::EntryOf(int Element, int Local) const
{
    Q_ASSERT(IsValidIndex(Local, FNodesPerElement));
    const int Node = FMesh.AllElementNodes(Element)[Local];
    if (Node < 0 || std::size_t(Node) + 1 >= FFirstEntry.size() ||
        (!FIsUnsmoothed.empty() && FIsUnsmoothed[Node]))
        return -1;
    const std::uint32_t First = FFirstEntry[Node], End = FFirstEntry[Node + 1];
    if (First == End)
        return -1;
    if (End - First > 1)
        for (std::uint32_t Entry = First; Entry < End; ++Entry)
            if (FEntries[Entry].Key == KeyOf(Element))
                return int(Entry);
    // Reached with a single entry, whose key is not compared, or when no key matches. The entry
    // may therefore not be the element's own, which IsMember checks.
    return int(First);
}

bool TNodeSmoothing::IsMember(int Entry, int Element) const
{
    Q_ASSERT(IsValidIndex(Entry, EntryCount()));
    // Inactive elements were left out when the entries were gathered, so a matching key alone is
    // not enough.
    return FMesh.IsActive(Element) && FEntries[Entry].Key == KeyOf(Element);
}
