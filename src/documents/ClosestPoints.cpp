#include "documents/ClosestPoints.h"

#include "model/mesh/SoilElem.h"

void TClosestPoints::Add(const TNodeStressPoint& Candidate, const TSvkPoint& Position)
{
    const double Away = TSvkPoint::Distance(Position, FPoint);
    const auto Place =
        std::ranges::upper_bound(FNearest, Away, {}, [](const auto& Entry) { return Entry.first; });
    if (Place - FNearest.begin() >= std::ptrdiff_t(MaxCount))
        return;
    FNearest.emplace(Place, Away, Candidate);
    if (FNearest.size() > MaxCount)
        FNearest.pop_back();
}

void TClosestPoints::AddSoil(const TMesh& Mesh, std::span<const int> Elements)
{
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
            TSvkPoint::Distance(Reach.CenterPoint(), FPoint) > FNearest.back().first + Reach.Diagonal())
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
            Add({Mesh.Node(Node), Structure}, Mesh.UpdatedCoords()[Node]);
}

std::vector<TNodeStressPoint> TClosestPoints::Points() const
{
    std::vector<TNodeStressPoint> Result;
    for (const auto& Entry : FNearest)
        Result.push_back(Entry.second);
    return Result;
}
