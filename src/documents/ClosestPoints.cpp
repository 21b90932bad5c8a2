/*
 * Gathers stress points and nodes and keeps the few that are nearest to a given point. AddSoil and
 * AddNodesOf feed Add, which keeps the list sorted and within MaxCount, so that Points only has to
 * copy it. The order of the calls settles ties.
 */
#include "documents/ClosestPoints.h"

#include "model/mesh/SoilElem.h"

void TClosestPoints::Add(const TNodeStressPoint& Candidate, const TSvkPoint& Position, int Structure)
{
    TEntry New{TSvkPoint::Distance(Position, FPoint), 0, Structure, Candidate};
    // With two elements of structure A and one of B at one distance, the ranks are 0, 1 and 0, so
    // the order becomes A, B, A.
    if (Structure >= 0)
        New.Rank = std::ranges::count_if(FNearest, [&](const TEntry& Entry) {
            return Entry.Structure == Structure && Entry.Distance == New.Distance;
        });
    // The upper bound lies behind equal entries, which lets the earlier one win.
    const auto Place = std::ranges::upper_bound(FNearest, New.Order(), {}, &TEntry::Order);
    if (Place - FNearest.begin() >= std::ptrdiff_t(MaxCount))
        return;
    FNearest.insert(Place, New);
    if (FNearest.size() > MaxCount)
        FNearest.pop_back();
}

void TClosestPoints::AddSoil(const TMesh& Mesh, std::span<const int> Elements)
{
    // Elements share nodes. Marking them first adds each node once, including those of elements
    // that are skipped below.
    std::vector<bool> IsShown(Mesh.NodeCount());
    for (const int Index : Elements) {
        const TSoilElem Element = Mesh.Element(Index);
        TBox Reach;
        for (const int Node : Mesh.ElementNodes(Index)) {
            IsShown[Node] = true;
            Reach.ExpandToContain(Mesh.UpdatedCoords()[Node]);
        }
        // Positions of stress points are computed: skip the elements that are farther than all points found.
        if (FNearest.size() == MaxCount &&
            TSvkPoint::Distance(Reach.CenterPoint(), FPoint) > FNearest.back().Distance + Reach.Diagonal())
            continue;
        for (int Local = 0; Local < Element.NrStressPoints(); ++Local)
            Add(Element.StressPoint(Local), Element.StressPoint(Local).Coord(true));
    }
    for (int Node = 0; Node < Mesh.NodeCount(); ++Node)
        if (IsShown[Node])
            Add(Mesh.Node(Node), Mesh.UpdatedCoords()[Node]);
}

void TClosestPoints::AddNodesOf(const TStructure& Structure, const TMesh& Mesh)
{
    for (const int Node : std::span(Structure.Nodes).first(Structure.NodeCount))
        if (Node >= 0)
            Add({Mesh.Node(Node), Structure}, Mesh.UpdatedCoords()[Node], Structure.SmallGroup);
}

std::vector<TNodeStressPoint> TClosestPoints::Points() const
{
    std::vector<TNodeStressPoint> Result;
    for (const TEntry& Entry : FNearest)
        Result.push_back(Entry.Point);
    return Result;
}
