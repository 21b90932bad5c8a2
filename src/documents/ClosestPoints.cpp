#include "documents/ClosestPoints.h"

void TClosestPoints::Add(const TNodeStressPoint& Candidate)
{
    const double Away = TSvkPoint::Distance(Candidate.Coord(), FPoint);
    const auto Place =
        std::ranges::upper_bound(FNearest, Away, {}, [](const auto& Entry) { return Entry.first; });
    if (Place - FNearest.begin() >= std::ptrdiff_t(MaxCount))
        return;
    FNearest.emplace(Place, Away, Candidate);
    if (FNearest.size() > MaxCount)
        FNearest.pop_back();
}

void TClosestPoints::AddNodesOf(const TStructure& Structure, const TMesh& Mesh)
{
    for (const int Node : std::span(Structure.Nodes).first(Structure.NodeCount))
        if (Node >= 0)
            Add({Mesh.Node(Node), Structure.StructureType(), Structure.ID});
}

std::vector<TNodeStressPoint> TClosestPoints::Points() const
{
    std::vector<TNodeStressPoint> Result;
    for (const auto& Entry : FNearest)
        Result.push_back(Entry.second);
    return Result;
}
