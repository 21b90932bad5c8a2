/*
 * Turns the soil mesh into what the project's files need: numbers for elements and nodes, and the
 * nodes and sides at a given place. The constructor numbers the elements by cluster and splits the
 * nodes on the wall or lining, so that soil and structure can move apart. Later queries find nodes
 * and sides by zero-based index and local coordinates, then translate them to one-based numbers,
 * which depend on the side of the wall. The constructor must have filled FSplitNodes before any of
 * these translations.
 */
#include "samples/mesh/SampleMesh.h"

#include "core/tasks/Tasks.h"
#include "model/mesh/SoilElem.h"
#include "samples/Lining.h"
#include "samples/mesh/SoilMesh.h"

#include <algorithm>
#include <cmath>

TSampleMesh::TSampleMesh(const TSampleModel& Model, const TSampleOptions& Options)
    : FModel(Model), FMesh(MeshSoil(Model, Options)), FRoughness(Options.Roughness)
{
    FElements.reserve(FMesh.ElementCount());
    // Puts the elements of a cluster next to each other.
    for (int Cluster = 0; Cluster < std::ssize(Model.Clusters); ++Cluster) {
        const auto Elements = FMesh.ElementsOfCluster(Cluster);
        FElements.insert(FElements.end(), Elements.begin(), Elements.end());
    }
    // The inverse of FElements, counted from one: if FElements is 2, 0, 1, then element 2 gets
    // number 1, element 0 number 2 and element 1 number 3. This needs each element to be in
    // exactly one cluster.
    FNumbers.resize(FElements.size());
    for (std::size_t Position = 0; Position < FElements.size(); ++Position)
        FNumbers[FElements[Position]] = int(Position) + 1;

    // Only the first structure with interfaces splits nodes.
    const auto Wall = std::ranges::find(Model.Structures, true, &TDrawnStructure::HasInterfaces);
    if (!HasStructures() || Wall == Model.Structures.end())
        return;
    for (int Node = 0; Node < FMesh.FileNodeCount(); ++Node) {
        const TSvkPoint P = Model.Local(FMesh.Coords()[Node]);
        // The lower end of a wall is one node with the soil.
        const double Foot = Wall->IsRing ? Model.TunnelCenter.Y - Model.TunnelRadius : Model.WallToe();
        // Leaving out the foot keeps the soil below it in one piece.
        if (!IsOnWall(P) || IsSame(P.Y, Foot))
            continue;
        // The soil on the near side keeps the old node. A straight wall adds two, one for itself
        // and one for the soil beyond; a ring adds one, which also serves the elements inside the
        // tunnel.
        const int OfWall = AddNode(FMesh.Coords()[Node], true);
        FSplitNodes[Node] = {OfWall, Wall->IsRing ? OfWall : AddNode(FMesh.Coords()[Node], false)};
    }
}

// --- Nodes

int TSampleMesh::AddNode(const TSvkPoint& Coord, bool Slips)
{
    FAddedNodes.push_back({Coord, Slips});
    // The count after adding is the one-based number of the new node.
    return NodeCount();
}

// Lies between 1 - Jump and 1, so a Jump of 0.2 lowers a result by a fifth at most. It depends on
// nothing but the place and the seed, which shifts the waves; a seed of 0 turns it off.
double TSampleMesh::RoughFactor(const TSvkPoint& Place, double Jump) const
{
    // Waves much shorter than an element. The numbers of nodes and elements don't matter.
    return FRoughness == 0
               ? 1
               : 1 - Jump * (0.5 + 0.5 * std::sin(FRoughness + 97 * Place.X + 61 * Place.Y + 43 * Place.Z));
}

bool TSampleMesh::IsOnWall(const TSvkPoint& Local) const
{
    // The distance covers arch and legs alike. For a straight wall X is compared at the height of
    // the point, since the wall's position can vary with Y. The toe counts as on the wall, which
    // is why the constructor excludes it itself.
    if (FModel.TunnelRadius > 0)
        return IsSame(DistanceToLining(FModel, Local), 0);
    return Local.Y > FModel.WallToe() - 1e-6 && IsSame(Local.X, FModel.WallX(Local.Y));
}

bool TSampleMesh::IsBeyondWall(int Element) const
{
    // Decided by the centre, because nodes on the wall belong to elements on both sides.
    const TSvkPoint P = FModel.Local(FMesh.Element(Element).CenterPoint());
    return FModel.TunnelRadius > 0 ? FModel.Clusters[FMesh.ClusterOf(Element)].IsTunnel
                                   : P.X > FModel.WallX(P.Y);
}

int TSampleMesh::NodeNumber(int Element, int Node) const
{
    const auto Split = FSplitNodes.find(Node);
    // The side is looked up only for split nodes; elsewhere both sides share Node + 1.
    return Split == FSplitNodes.end() || !IsBeyondWall(Element) ? Node + 1 : Split->second.Beyond;
}

int TSampleMesh::WallNodeNumber(int Node) const
{
    const auto Split = FSplitNodes.find(Node);
    return Split == FSplitNodes.end() ? Node + 1 : Split->second.Wall;
}

std::vector<int> TSampleMesh::FindNodes(const TPlaceTest& Contains) const
{
    // Bytes and not bool: a vector of bool packs its values into shared words, which threads would
    // overwrite for each other. Contains runs on several threads at once and must not change
    // shared state.
    std::vector<std::uint8_t> IsOn(FMesh.FileNodeCount());
    ParallelFor(std::ssize(IsOn), [&](std::int64_t First, std::int64_t End) {
        for (std::int64_t Node = First; Node < End; ++Node)
            IsOn[Node] = Contains(FModel.Local(FMesh.Coords()[Node]));
    });
    // Collected on one thread, so the indexes come out in ascending order.
    std::vector<int> Result;
    for (int Node = 0; Node < FMesh.FileNodeCount(); ++Node)
        if (IsOn[Node])
            Result.push_back(Node);
    return Result;
}

std::vector<int> TSampleMesh::NumbersAlong(const TMeshLine& Line, bool IsInSoil) const
{
    std::vector<int> Result = FindNodes([&](const TSvkPoint& P) { return IsSame(Line.DistanceTo(P), 0); });
    // Sorting needs indexes into the coordinates and so must precede the loop that replaces them
    // with numbers.
    std::ranges::sort(Result, {}, [&](int Node) { return Line.Along(FModel.Local(FMesh.Coords()[Node])); });
    const TSvkPoint Middle = TSvkPoint::Average(Line.From, Line.To);
    for (int& Node : Result)
        if (const auto Split = FSplitNodes.find(Node); Split != FSplitNodes.end() && IsInSoil)
            Node = Middle.X > FModel.WallX(Middle.Y) ? Split->second.Beyond : Node + 1;
        else
            Node = WallNodeNumber(Node);
    return Result;
}

int TSampleMesh::NodeAt(const TSvkPoint& LocalPlace) const
{
    const TSvkPoint P = FModel.Global(LocalPlace);
    const auto Coords = FMesh.Coords().first(FMesh.FileNodeCount());
    // Takes the nearest node, even if none lies at the place, and the first of several equally
    // near. The result is an index, not a number.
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

// A side counts only if all its nodes pass the test. The test runs once per node beforehand, as
// neighbouring elements share nodes.
std::vector<TSampleMesh::TSide> TSampleMesh::FindSides(const TPlaceTest& Contains) const
{
    std::vector<bool> IsOn(FMesh.FileNodeCount());
    for (const int Node : FindNodes(Contains))
        IsOn[Node] = true;
    const TElementTraits& Type = FMesh.ElementType();
    const int MinNodes = Type.Is3D() ? 3 : 2;
    std::vector<TSide> Result;
    for (int Element = 0; Element < FMesh.ElementCount(); ++Element) {
        const auto Nodes = FMesh.ElementNodes(Element);
        // A quick way out: no side can lie there with fewer nodes than the corners of an edge or a
        // triangle.
        if (std::ranges::count_if(Nodes, [&](int Node) { return IsOn[Node]; }) < MinNodes)
            continue;
        for (int Side = Type.FirstSide; Side < Type.FirstSide + Type.SideCount; ++Side) {
            TSide Found = SideOf(Element, Side);
            const int Other = FMesh.AdjacentElement(Element, Side);
            // Both neighbours come across a shared side, and the one with the lower index reports
            // it: between elements 4 and 9 it comes from 4. Across gives the other view.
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
    // At the edge of the mesh the element is -1 and there are no nodes, so callers have to check
    // before they use it.
    return Other < 0 ? TSide{-1, 0, {}} : SideOf(Other, FMesh.SideTowards(Other, Side.Element));
}

std::vector<int> TSampleMesh::NumbersOf(const TSide& Side, bool IsInSoil) const
{
    std::vector<int> Result;
    // Keeps the order of the side's nodes. In the soil the numbers depend on the side's element,
    // so the two views of a side on the wall can differ.
    for (const int Node : Side.Nodes)
        Result.push_back(IsInSoil ? NodeNumber(Side.Element, Node) : WallNodeNumber(Node));
    return Result;
}

std::vector<TSampleMesh::TSide> TSampleMesh::Outline() const
{
    // Works as a chain: each side ends at the node where the next begins. That takes a flat mesh
    // whose sides all run the same way round and form a single loop.
    std::unordered_map<int, TSide> Sides; // by their first node
    const TElementTraits& Type = FMesh.ElementType();
    for (int Element = 0; Element < FMesh.ElementCount(); ++Element)
        for (int Side = Type.FirstSide; Side < Type.FirstSide + Type.SideCount; ++Side)
            if (FMesh.AdjacentElement(Element, Side) < 0) {
                TSide Found = SideOf(Element, Side);
                // Copied before the side is moved into the map.
                const int FirstNode = Found.Nodes.front();
                Sides.emplace(FirstNode, std::move(Found));
            }
    std::vector<TSide> Result;
    // Starts at the lower left corner and stops when as many sides are taken as there are. If no
    // side begins at a node, at() throws instead of leaving a gap.
    for (int Node = NodeAt({0, -TSampleModel::Depth, 0}); Result.size() < Sides.size();) {
        Result.push_back(Sides.at(Node));
        Node = Result.back().Nodes.back();
    }
    return Result;
}
