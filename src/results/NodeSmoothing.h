#pragma once

#include "core/ValidIndex.h"
#include "model/DataModel.h"

#include <cstdint>
#include <span>
#include <vector>

// Which elements share their results at a node. A node value is the mean of the elements around the node,
// small ones counting more, but never across different soils: a node between two materials has an entry for
// each. Where dry and wet clusters of one material meet, both have an entry, with the same elements.
//
// It follows from the activity, materials and structures of a step and serves all its results.
class TNodeSmoothing
{
public:
    // At the unsmoothed nodes every element keeps its own value.
    TNodeSmoothing(const TDataModel& Model, std::span<const int> UnsmoothedNodes);

    int EntryCount() const { return int(FEntries.size()); }
    // The entry that holds for an element's node; -1: the element's own value holds. An element that doesn't
    // exist in the step finds what the others have there.
    int EntryOf(int Element, int Local) const;

    // A node of an element, for which a value of the entry can be asked.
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
    // The same entry serves this node of the element, and the element exists: all that is asked there is the
    // same.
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
    // Element * TotalNrNodes + local node.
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
    std::vector<std::uint32_t> FElementNodes; // node after node, material after material
    std::vector<std::uint32_t> FFirstEntry;   // per node, and the end
    std::vector<std::uint8_t> FIsUnsmoothed;  // per node; empty when there is none
    std::vector<TEntry> FEntries;
};
