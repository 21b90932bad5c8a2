#include "entities/selection/NodeStressPointList.h"

namespace {

auto IsAt(const TNode& Node)
{
    return [Node](const TNodeStressPoint& Point) { return Point.IsAt(Node); };
}

auto IsAt(const TStressPoint& StressPoint)
{
    return [StressPoint](const TNodeStressPoint& Point) {
        return StressPoint && Point.IsStressPointKind() && Point.StressPoint() == StressPoint;
    };
}

auto IsAt(const TStructureStressPoint& StressPoint)
{
    return [StressPoint](const TNodeStressPoint& Point) {
        return StressPoint && Point.StructureStressPoint() == StressPoint;
    };
}

} // namespace

bool TNodeStressPointList::Add(const TNodeStressPoint& Point)
{
    if (const int Known = Find(Point); Known < 0)
        FList.push_back(Point);
    else if (const int Element = Point.SoilElement(); Element != 0 && Element != FList[Known].SoilElement())
        FList[Known] = Point;
    else
        return false;
    OnChanged.Notify();
    return true;
}

void TNodeStressPointList::Delete(int Index)
{
    Q_ASSERT(Index >= 0 && Index < Count());
    FList.erase(FList.begin() + Index);
    OnChanged.Notify();
}

bool TNodeStressPointList::DeleteIf(const std::function<bool(const TNodeStressPoint&)>& Matches)
{
    if (std::erase_if(FList, Matches) == 0)
        return false;
    OnChanged.Notify();
    return true;
}

bool TNodeStressPointList::DeleteNode(const TNode& Node)
{
    return DeleteIf(IsAt(Node));
}

bool TNodeStressPointList::DeleteStressPoint(const TStressPoint& StressPoint)
{
    return DeleteIf(IsAt(StressPoint));
}

bool TNodeStressPointList::DeleteStressPoint(const TStructureStressPoint& StressPoint)
{
    return DeleteIf(IsAt(StressPoint));
}

int TNodeStressPointList::Find(const TNodeStressPoint& Point) const
{
    const auto Found = std::ranges::find(FList, Point);
    return Found == FList.end() ? -1 : int(Found - FList.begin());
}

bool TNodeStressPointList::IsKnown(const TNode& Node) const
{
    return std::ranges::any_of(FList, IsAt(Node));
}

bool TNodeStressPointList::IsKnown(const TStressPoint& StressPoint) const
{
    return std::ranges::any_of(FList, IsAt(StressPoint));
}

bool TNodeStressPointList::IsKnown(const TStructureStressPoint& StressPoint) const
{
    return std::ranges::any_of(FList, IsAt(StressPoint));
}

int TNodeStressPointList::CountOf(const TNSPTypeSet& Kinds) const
{
    return int(std::ranges::count_if(FList, [&](const auto& Point) { return Kinds.Has(Point.NSPType()); }));
}

QString TNodeStressPointList::NameOf(const TNSPTypeSet& Kinds, int Index, double LengthFactor) const
{
    for (const TNodeStressPoint& Point : FList)
        if (Kinds.Has(Point.NSPType()) && Index-- == 0)
            return Point.ToString(LengthFactor);
    return {};
}

int TNodeStressPointList::CodeOf(const TNSPTypeSet& Kinds, int Index) const
{
    return Index >= 0 && Index < CountOf(Kinds) ? FirstCode + Index : 0;
}

QString TNodeStressPointList::GetNodeName(int Index, double LengthFactor) const
{
    return NameOf(NodeKinds(), Index, LengthFactor);
}

QString TNodeStressPointList::GetStressPointName(int Index, double LengthFactor) const
{
    return NameOf(StressPointKinds(), Index, LengthFactor);
}

QString TNodeStressPointList::GetStructureNodeName(int Index, double LengthFactor) const
{
    return NameOf({nspStructureNode}, Index, LengthFactor);
}
