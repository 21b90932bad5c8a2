#pragma once

#include "core/ValidIndex.h"
#include "model/DataModel.h"

#include <cstdint>
#include <span>
#include <vector>

// Equal for clusters between which stresses and pore pressures are continuous: material and dryness.
inline int ContinuityKey(const TCluster& Cluster)
{
    return 2 * Cluster.SoilMatNo() + Cluster.IsDry;
}

// Which elements are averaged at each node. A smoothed value is the mean over the elements around the node,
// weighted by inverse size, but never across materials: a node between two materials has an entry for each.
// Where dry and wet clusters of one material meet, each has an entry, with the same elements.
//
// It depends on a step's activity, materials and structures, and is shared by all quantities.
class TNodeSmoothing
{
public:
    // At the unsmoothed nodes every element keeps its own value.
    TNodeSmoothing(const TDataModel& Model, std::span<const int> UnsmoothedNodes);

    int EntryCount() const { return int(FEntries.size()); }
    // The entry for an element's node, or -1 if the element keeps its own value. An inactive element gets the
    // entry of its active neighbours.
    int EntryOf(int Element, int Local) const;

    // An element node at which the value of an entry can be queried.
    struct TElementNode
    {
        int Element;
        int Local;
    };
    TElementNode SampleOf(int Entry) const
    {
        Q_ASSERT(IsValidIndex(Entry, EntryCount()));
        return Split(FEntries[Entry].Sample);
    }
    // Whether the element is active and has the entry's material and dryness, so that every quantity has the
    // entry's value there.
    bool IsMember(int Entry, int Element) const;

    // Calls Add(Element, Local, Weight) for the elements of an entry, in their order.
    template <typename F> void ForEach(int Entry, F Add) const
    {
        Q_ASSERT(IsValidIndex(Entry, EntryCount()));
        const TEntry& Range = FEntries[Entry];
        for (std::uint32_t Index = Range.First; Index < Range.End; ++Index) {
            const TElementNode Node = Split(FElementNodes[Index]);
            if (const double Det = FMesh.Det(Node.Element); Det > FSmallestDet)
                Add(Node.Element, Node.Local, 1 / Det);
        }
    }

private:
    struct TEntry
    {
        std::uint32_t First; // in FElementNodes
        std::uint32_t End;
        std::uint32_t Sample;
        int Key;
    };
    // Decodes Element * TotalNrNodes + local node.
    TElementNode Split(std::uint32_t ElementNode) const
    {
        return {int(ElementNode / FNodesPerElement), int(ElementNode % FNodesPerElement)};
    }
    // Material and dryness.
    int KeyOf(int Element) const { return FKeyOfCluster[FMesh.ClusterOf(Element)]; }

    const TMesh& FMesh;
    const std::uint32_t FNodesPerElement;
    double FSmallestDet = 0;
    std::vector<int> FKeyOfCluster;
    std::vector<std::uint32_t> FElementNodes; // sorted by node, then by material
    std::vector<std::uint32_t> FFirstEntry;   // per node, and the end
    std::vector<std::uint8_t> FIsUnsmoothed;  // per node; empty when there is none
    std::vector<TEntry> FEntries;
};
