#include "samples/mesh/SampleMesh.h"

#include "core/tasks/Tasks.h"
#include "model/mesh/SoilElem.h"
#include "samples/mesh/SoilMesh.h"

#include <algorithm>
#include <cmath>
#include <numeric>

TSampleMesh::TSampleMesh(const TSampleModel& Model, const TSampleOptions& Options)
    : FModel(Model), FMesh(MeshSoil(Model, Options))
{
    FElements.reserve(FMesh.ElementCount());
    for (int Cluster = 0; Cluster < SampleClusterCount; ++Cluster) {
        const auto Elements = FMesh.ElementsOfCluster(Cluster);
        FElements.insert(FElements.end(), Elements.begin(), Elements.end());
    }
    FNumbers.resize(FElements.size());
    for (std::size_t Position = 0; Position < FElements.size(); ++Position)
        FNumbers[FElements[Position]] = int(Position) + 1;

    if (!HasStructures())
        return;
    // The wall's lower end is one node with the soil.
    for (int Node = 0; Node < FMesh.FileNodeCount(); ++Node) {
        const TSvkPoint P = Model.Local(FMesh.Coords()[Node]);
        if (P.Y > Model.WallToe() + 1e-6 && IsSame(P.X, Model.WallX(P.Y))) {
            FWallPlaces.emplace(Node, int(FWallNodes.size()));
            FWallNodes.push_back(Node);
        }
    }
}

// --- Nodes

bool TSampleMesh::IsRightOfWall(int Element) const
{
    const TSvkPoint P = FModel.Local(FMesh.Element(Element).CenterPoint());
    return P.X > FModel.WallX(P.Y);
}

int TSampleMesh::NodeNumber(int Element, int Node) const
{
    const auto Place = FWallPlaces.find(Node);
    if (Place == FWallPlaces.end() || !IsRightOfWall(Element))
        return Node + 1;
    return FMesh.FileNodeCount() + 2 * Place->second + 2;
}

int TSampleMesh::WallNodeNumber(int Node) const
{
    const auto Place = FWallPlaces.find(Node);
    return Place == FWallPlaces.end() ? Node + 1 : FMesh.FileNodeCount() + 2 * Place->second + 1;
}

int TSampleMesh::NodeAt(const TSvkPoint& LocalPlace) const
{
    const TSvkPoint P = FModel.Global(LocalPlace);
    const auto Coords = FMesh.Coords().first(FMesh.FileNodeCount());
    return int(std::ranges::min_element(
                   Coords, {}, [&](const TSvkPoint& Coord) { return (Coord - P).GetSquaredLength(); }) -
               Coords.begin());
}

// --- Sides

TSampleMesh::TSide TSampleMesh::SideOf(int Element, int Side) const
{
    TSide Result{Element, Side, {}};
    const auto Nodes = FMesh.ElementNodes(Element);
    for (const int Local :
         FMesh.ElementType().SideShapeData[Side - FMesh.ElementType().FirstSide]->NodeIndices)
        if (Local < std::ssize(Nodes)) // not the centres of a wedge's faces, which no file has
            Result.Nodes.push_back(Nodes[Local]);
    return Result;
}

std::vector<TSampleMesh::TSide>
TSampleMesh::FindSides(const std::function<bool(const TSvkPoint&)>& Contains) const
{
    std::vector<std::uint8_t> IsOn(FMesh.FileNodeCount());
    ParallelFor(std::ssize(IsOn), [&](std::int64_t First, std::int64_t End) {
        for (std::int64_t Node = First; Node < End; ++Node)
            IsOn[Node] = Contains(FModel.Local(FMesh.Coords()[Node]));
    });
    const TElementTraits& Type = FMesh.ElementType();
    const int LeastNodes = Type.Is3D() ? 3 : 2;
    std::vector<TSide> Result;
    for (int Element = 0; Element < FMesh.ElementCount(); ++Element) {
        const auto Nodes = FMesh.ElementNodes(Element);
        if (std::ranges::count_if(Nodes, [&](int Node) { return IsOn[Node]; }) < LeastNodes)
            continue;
        for (int Side = Type.FirstSide; Side < Type.FirstSide + Type.SideCount; ++Side) {
            TSide Found = SideOf(Element, Side);
            const int Other = FMesh.AdjacentElement(Element, Side);
            if (std::ranges::all_of(Found.Nodes, [&](int Node) { return IsOn[Node]; }) &&
                (Other < 0 || Element < Other))
                Result.push_back(std::move(Found));
        }
    }
    return Result;
}

TSampleMesh::TSide TSampleMesh::Across(const TSide& Side) const
{
    const int Other = FMesh.AdjacentElement(Side.Element, Side.Side);
    return {Other, Other < 0 ? 0 : FMesh.SideTowards(Other, Side.Element), Side.Nodes};
}

std::vector<TSampleMesh::TSide> TSampleMesh::Outline() const
{
    std::unordered_map<int, TSide> Sides; // by their first node
    const TElementTraits& Type = FMesh.ElementType();
    for (int Element = 0; Element < FMesh.ElementCount(); ++Element)
        for (int Side = Type.FirstSide; Side < Type.FirstSide + Type.SideCount; ++Side)
            if (FMesh.AdjacentElement(Element, Side) < 0) {
                TSide Found = SideOf(Element, Side);
                const int FirstNode = Found.Nodes.front();
                Sides.emplace(FirstNode, std::move(Found));
            }
    std::vector<TSide> Result;
    for (int Node = NodeAt({0, -TSampleModel::Depth, 0}); Result.size() < Sides.size();) {
        Result.push_back(Sides.at(Node));
        Node = Result.back().Nodes.back();
    }
    return Result;
}
