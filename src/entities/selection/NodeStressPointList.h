#pragma once

#include "core/MulticastEvent.h"
#include "entities/selection/NodeStressPoint.h"

// The curve points that the user chose after the calculation, in order and without duplicates. The project's
// curves manager owns the list and its file.
class TNodeStressPointList
{
public:
    int Count() const { return int(FList.size()); }
    const TNodeStressPoint& GetNodeStresspoint(int Index) const
    {
        Q_ASSERT(Index >= 0 && Index < Count());
        return FList[Index];
    }
    auto begin() const { return FList.begin(); }
    auto end() const { return FList.end(); }

    // --- Changes. Each returns whether it changed the list, and if so fires OnChanged.
    // Takes a node or a stress point as well, or {Node, StructureType, StructureNr}. A node that is in the
    // list changes to the soil element that it is chosen in now.
    bool Add(const TNodeStressPoint& Point);
    void Delete(int Index);
    // These remove the point as part of any structure, too.
    bool DeleteNode(const TNode& Node);
    bool DeleteStressPoint(const TStressPoint& StressPoint);
    bool DeleteStressPoint(const TStructureStressPoint& StressPoint);

    TMulticastEvent<> OnChanged;

    // --- Lookup
    // -1 when the point is not in the list.
    int Find(const TNodeStressPoint& Point) const;
    bool IsKnown(const TNode& Node) const;
    bool IsKnown(const TStressPoint& StressPoint) const;
    bool IsKnown(const TStructureStressPoint& StressPoint) const;

    // --- By kind. Structure nodes count as nodes, too; Index counts within the kind.
    int GetNrNodes() const { return CountOf(NodeKinds()); }
    int GetNrStressPoints() const { return CountOf(StressPointKinds()); }
    int GetNrStructureNodes() const { return CountOf({nspStructureNode}); }
    // TNodeStressPoint::ToString; empty when there are not that many.
    QString GetNodeName(int Index, double LengthFactor = 1) const;
    QString GetStressPointName(int Index, double LengthFactor = 1) const;
    QString GetStructureNodeName(int Index, double LengthFactor = 1) const;
    // FirstCode + Index; 0 when there are not that many.
    static constexpr int FirstCode = 1 << 28;
    int GetNodeCode(int Index) const { return CodeOf(NodeKinds(), Index); }
    int GetStressCode(int Index) const { return CodeOf(StressPointKinds(), Index); }
    int GetStructureNodeCode(int Index) const { return CodeOf({nspStructureNode}, Index); }

private:
    static TNSPTypeSet NodeKinds() { return {nspNode, nspStructureNode}; }
    static TNSPTypeSet StressPointKinds() { return {nspStressPoint, nspStructureStressPoint}; }
    int CountOf(const TNSPTypeSet& Kinds) const;
    QString NameOf(const TNSPTypeSet& Kinds, int Index, double LengthFactor) const;
    int CodeOf(const TNSPTypeSet& Kinds, int Index) const;
    bool DeleteIf(const std::function<bool(const TNodeStressPoint&)>& Matches);

    std::vector<TNodeStressPoint> FList;
};
