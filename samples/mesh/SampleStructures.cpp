/*
 * Turns the drawn structures of a sample into elements that use the node numbers of the soil mesh.
 * The constructor does the work: it makes a chain per drawn structure, in drawing order, lays
 * interfaces along a wall that has them, and then finds the soil around embedded piles. Where a
 * structure moves by itself, it adds nodes to the TSampleMesh it was given. A chain lists its
 * nodes element after element, so a node shared by two elements stands there twice. The queries
 * then only read these chains and interfaces.
 */
#include "samples/mesh/SampleStructures.h"

#include "model/mesh/SoilElem.h"
#include "model/mesh/SoilHash.h"

#include <algorithm>
#include <map>
#include <numeric>
#include <set>

namespace {
// Nodes in a row as elements that share their ends.
template <typename T> std::vector<T> ElementsOfRow(const std::vector<T>& Row, int NodesPerElement)
{
    // The step is one less than NodesPerElement, so the end of one element starts the next: five
    // nodes with three per element give 0 1 2 and 2 3 4. NodesPerElement must be at least 2, or
    // the step is zero. A rest too short for an element is dropped.
    std::vector<T> Result;
    for (std::size_t First = 0; First + NodesPerElement <= Row.size(); First += NodesPerElement - 1)
        Result.insert(Result.end(), Row.begin() + First, Row.begin() + First + NodesPerElement);
    return Result;
}

// Clockwise from the left foot.
std::vector<int> LiningNodes(const TSampleMesh& Mesh)
{
    std::vector<int> Result = Mesh.FindNodes([&](const TSvkPoint& P) { return Mesh.IsOnWall(P); });
    std::ranges::sort(Result, {}, [&](int Node) {
        // With X before Y the angle is measured from straight up: -90 degrees at the left foot, 0
        // at the crown, 90 at the right foot.
        const TSvkPoint Outwards = Mesh.Mesh().Coords()[Node] - Mesh.Model().TunnelCenter;
        return std::atan2(Outwards.X, Outwards.Y);
    });
    // Must follow the sorting, which needs indices into Coords() counted from 0, not numbers.
    for (int& Node : Result)
        Node = Mesh.WallNodeNumber(Node);
    return Result;
}

// The normal of an interface follows from the order of its nodes, and must point into its soil. That of a
// tetrahedron's face points out of it.
std::vector<int> FacingSoil(const std::vector<int>& Side)
{
    // Swapping corners 1 and 2 turns the face over, and the middle nodes must follow: edge 0-2 now
    // comes first, so its node 5 leads, then 4, then 3.
    return Side.size() == 6 ? std::vector{Side[0], Side[2], Side[1], Side[5], Side[4], Side[3]} : Side;
}

TSvkPoint MiddleOf(std::span<const TSvkPoint> Nodes)
{
    return 1. / double(Nodes.size()) * std::accumulate(Nodes.begin(), Nodes.end(), TSvkPoint());
}
} // namespace

std::vector<int> AroundFace(const std::vector<int>& Nodes)
{
    std::vector<int> Result;
    // Needs an even count, with the middle node after corner n at half + n: six nodes become 0 3 1
    // 4 2 5.
    for (std::size_t Corner = 0; Corner < Nodes.size() / 2; ++Corner)
        Result.insert(Result.end(), {Nodes[Corner], Nodes[Nodes.size() / 2 + Corner]});
    return Result;
}

TSampleStructures::TSampleStructures(TSampleMesh& Mesh) : FMesh(Mesh)
{
    if (!Mesh.HasStructures())
        return;
    for (const TDrawnStructure& Drawn : Mesh.Model().Structures) {
        FChains.push_back(MakeChain(Drawn));
        // Wall must be set before the call, which reads it. Like the pointers in the chains it
        // leads into the model's list, so the model must outlive this object.
        if (Drawn.HasInterfaces) {
            Wall = &Drawn;
            AddInterfaces();
        }
    }
    if (ChainsOf(fsEmbeddedPile).empty())
        return;
    // The middle node stands for its pile element: element 2 has the places 6 to 8 and is looked
    // up at 7.
    const TSoilHash Soil(Mesh.Mesh());
    for (TChain& Chain : FChains)
        for (int Element = 0; Chain.Drawn->Type == fsEmbeddedPile && Element < Chain.ElementCount();
             ++Element)
            Chain.Soil.push_back(
                Mesh.ElementNumber(Soil.GetSoilElemAt(Chain.Coords[3 * Element + 1]).Index()));
}

TSampleStructures::TChain TSampleStructures::MakeChain(const TDrawnStructure& Drawn)
{
    TChain Chain{&Drawn};
    const TStructureType Type = Drawn.Type;
    const auto NumberAt = [&](const TSvkPoint& Local) { return FMesh.WallNodeNumber(FMesh.NodeAt(Local)); };
    // Piles leave early because AddPile fills Coords itself; the loop at the end would add those
    // of embedded piles a second time.
    if (Type == fsEmbeddedPile || Type == fsVolumePile) {
        AddPile(Chain);
        return Chain;
    }
    if (Drawn.IsSurface())
        AddSurface(Chain);
    else if (Type == fsNodeToNodeAnchor) {
        Chain.NodesPerElement = 2;
        Chain.Nodes = {NumberAt(Drawn.From), NumberAt(Drawn.To)};
    } else if (Drawn.From == Drawn.To)
        Chain.Nodes = {NumberAt(Drawn.From)};
    else {
        Chain.NodesPerElement = FMesh.NodesPerLine();
        // Wells and drains take the soil's nodes where they meet the wall, other lines those of
        // the wall.
        std::vector<int> Row =
            Drawn.IsRing ? LiningNodes(FMesh)
                         : FMesh.NumbersAlong({Drawn.From, Drawn.To}, Type == fsWell || Type == fsDrain);
        if (Type == fsEmbeddedPileRow) {
            // Must be taken before the row gets its own slipping nodes. Both lists are split
            // alike, so Soil[n] is the node beside Nodes[n].
            Chain.Soil = ElementsOfRow(Row, Chain.NodesPerElement);
            for (int& Node : Row)
                Node = FMesh.AddNode(FMesh.Coord(Node), true);
        }
        Chain.Nodes = ElementsOfRow(Row, Chain.NodesPerElement);
    }
    if (*Drawn.HingedTo && FMesh.Model().Is3D())
        AddHinges(Chain);
    for (const int Node : Chain.Nodes)
        Chain.Coords.push_back(FMesh.Coord(Node));
    return Chain;
}

void TSampleStructures::AddSurface(TChain& Chain) const
{
    const TDrawnStructure& Drawn = *Chain.Drawn;
    const auto IsBetween = [&](const TSvkPoint& P, double TSvkPoint::*Axis) {
        // Where From and To agree on an axis, Min equals Max, and without the margin these strict
        // comparisons would accept no node.
        const auto [Min, Max] = std::minmax(Drawn.From.*Axis, Drawn.To.*Axis);
        return P.*Axis > Min - 1e-6 && P.*Axis < Max + 1e-6;
    };
    for (const TSampleMesh::TSide& Side : FMesh.FindSides([&](const TSvkPoint& P) {
             return IsBetween(P, &TSvkPoint::X) && IsBetween(P, &TSvkPoint::Y) && IsBetween(P, &TSvkPoint::Z);
         })) {
        Chain.NodesPerElement = int(Side.Nodes.size());
        // The axes of a wall follow from the order of its nodes, so all elements are seen from one side.
        const bool IsFromBeyond = Drawn.Type == fsWall && FMesh.IsBeyondWall(Side.Element);
        // Across gives the same face as the neighbour has it, which goes around the other way.
        // With interfaces the wall has nodes apart from the soil's, and those are taken.
        std::ranges::copy(
            AroundFace(FMesh.NumbersOf(IsFromBeyond ? FMesh.Across(Side) : Side, !Drawn.HasInterfaces)),
            std::back_inserter(Chain.Nodes));
    }
}

// Piles in 3D cross the soil elements anywhere.
void TSampleStructures::AddPile(TChain& Chain)
{
    // 17 places, which make 8 elements of three nodes.
    constexpr int Steps = 2 * 8;
    const TDrawnStructure& Drawn = *Chain.Drawn;
    std::vector<TSvkPoint> Coords;
    std::vector<int> Nodes;
    for (int Step = 0; Step <= Steps; ++Step) {
        Coords.push_back(FMesh.Model().Global(Drawn.From + double(Step) / Steps * (Drawn.To - Drawn.From)));
        if (Drawn.Type == fsEmbeddedPile)
            Nodes.push_back(FMesh.AddNode(Coords.back(), true));
    }
    Chain.NodesPerElement = 3;
    Chain.Coords = ElementsOfRow(Coords, 3);
    // Empty for volume piles, which get places but no nodes.
    Chain.Nodes = ElementsOfRow(Nodes, 3);
}

// The structure gets nodes of its own where it meets the plate.
void TSampleStructures::AddHinges(TChain& Chain)
{
    // The plate must be drawn before what hangs on it: a chain enters FChains only once MakeChain
    // has returned.
    const auto Plate =
        std::ranges::find(FChains, FMesh.Model().FindStructure(Chain.Drawn->HingedTo), &TChain::Drawn);
    Q_ASSERT(Plate != FChains.end());
    const std::set<int> OfPlate(Plate->Nodes.begin(), Plate->Nodes.end());
    // From a plate node to its double, so that elements sharing a node still share it afterwards,
    // and the hinge is listed once.
    std::map<int, int> Own;
    for (int& Node : Chain.Nodes)
        if (OfPlate.contains(Node)) {
            if (!Own.contains(Node)) {
                Own[Node] = FMesh.AddNode(FMesh.Coord(Node), false);
                Hinges.push_back({Chain.Drawn, Own[Node], Node});
            }
            Node = Own[Node];
        }
}

void TSampleStructures::AddInterfaces()
{
    const auto Sides = FMesh.FindSides([&](const TSvkPoint& P) { return FMesh.IsOnWall(P); });
    for (int ChainNo = 1; ChainNo <= (Wall->IsRing ? 1 : 2); ++ChainNo)
        for (const TSampleMesh::TSide& Found : Sides) {
            // A side found on the right serves chain 2 as it is and chain 1 by way of Across. This
            // needs soil on both sides of the wall, since Across gives Element -1 at the border.
            const TSampleMesh::TSide Side =
                FMesh.IsBeyondWall(Found.Element) == (ChainNo == 2) ? Found : FMesh.Across(Found);
            // Both lists are turned in the same way, so that node n of the soil stays opposite
            // node n of the wall.
            Interfaces.push_back({FacingSoil(FMesh.NumbersOf(Side, true)),
                                  FacingSoil(FMesh.NumbersOf(Side, false)), FMesh.ElementNumber(Side.Element),
                                  Side.Side, FMesh.Mesh().ClusterOf(Side.Element), ChainNo});
        }
}

// --- In the order of the files

std::vector<const TSampleStructures::TChain*> TSampleStructures::ChainsOf(TStructureType Type) const
{
    std::vector<const TChain*> Result;
    for (const TChain& Chain : FChains)
        if (Chain.Drawn->Type == Type)
            Result.push_back(&Chain);
    return Result;
}

std::vector<int> TSampleStructures::NodesOf(TStructureType Type) const
{
    std::vector<int> Result;
    for (const TChain* Chain : ChainsOf(Type))
        Result.insert(Result.end(), Chain->Nodes.begin(), Chain->Nodes.end());
    return Result;
}

std::vector<TSampleStructures::TPlace> TSampleStructures::NodePlaces(TStructureType Type) const
{
    std::vector<TPlace> Result;
    for (const TChain* Chain : ChainsOf(Type))
        std::ranges::copy(NodePlaces(*Chain), std::back_inserter(Result));
    return Result;
}

std::vector<TSampleStructures::TPlace> TSampleStructures::NodePlaces(const TChain& Chain) const
{
    std::vector<TPlace> Result;
    for (std::size_t Node = 0; Node < Chain.Coords.size(); ++Node) {
        // Goes back to the first node of the element: with three per element, node 7 belongs to 6
        // to 8. Its nodes thus share one factor.
        const auto Element =
            std::span(Chain.Coords).subspan(Node - Node % Chain.NodesPerElement, Chain.NodesPerElement);
        Result.push_back({Chain.Drawn, Chain.Coords[Node], FMesh.RoughFactor(MiddleOf(Element))});
    }
    return Result;
}

std::vector<TSampleStructures::TPlace> TSampleStructures::StressPointPlaces(TStructureType Type) const
{
    const std::vector<TPlace> Nodes = NodePlaces(Type);
    std::vector<TPlace> Result;
    // Needs six-node triangles in the order of AroundFace, with the corners at 0, 2 and 4.
    for (std::size_t First = 0; First < Nodes.size(); First += 6) {
        // Each lies halfway between the center and a corner, the third corner first.
        const TSvkPoint Center = 1. / 3 * (Nodes[First].P + Nodes[First + 2].P + Nodes[First + 4].P);
        for (const int Corner : {4, 0, 2})
            Result.push_back({Nodes[First].Drawn, TSvkPoint::Average(Center, Nodes[First + Corner].P),
                              Nodes[First].RoughFactor});
    }
    return Result;
}

double TSampleStructures::RoughFactor(const TInterface& Interface) const
{
    std::vector<TSvkPoint> Nodes;
    for (const int Node : Interface.SoilNodes)
        Nodes.push_back(FMesh.Coord(Node));
    // Both sides of a wall have the same middle. Moving it by 1 or 2 along X lets their factors
    // differ.
    return FMesh.RoughFactor(MiddleOf(Nodes) + Interface.ChainNo * TSvkPoint::UnitX());
}

std::vector<TSampleStructures::TPlace> TSampleStructures::InterfaceNodes() const
{
    std::vector<TPlace> Result;
    for (const TInterface& Interface : Interfaces)
        for (const int Node : Interface.SoilNodes)
            Result.push_back({Wall, FMesh.Coord(Node), RoughFactor(Interface)});
    return Result;
}

std::vector<TSampleStructures::TPlace> TSampleStructures::InterfaceStressPoints() const
{
    if (!FMesh.Model().Is3D())
        return InterfaceNodes();
    std::vector<TPlace> Result;
    for (const TInterface& Interface : Interfaces) {
        const double Factor = RoughFactor(Interface);
        const auto Corner = [&](int Index) { return FMesh.Coord(Interface.SoilNodes[Index]); };
        // The places are mapped from the corners alone, as on a flat face with straight edges; for
        // four corners, as on a parallelogram.
        const TSvkPoint Origin = Corner(0), U = Corner(1) - Origin;
        if (Interface.SoilNodes.size() == 6) {
            // A + A + B and C + D + D are 1, so the weight left for corner 0 is again one of these
            // values: A for the first point.
            constexpr double A = 0.091576213509771, B = 0.816847572980459, C = 0.10810301816807,
                             D = 0.445948490915965;
            constexpr double Places[][2] = {{A, B}, {A, A}, {B, A}, {C, D}, {D, C}, {D, D}};
            for (const auto& [Xi, Eta] : Places)
                Result.push_back({Wall, Origin + Xi * U + Eta * (Corner(2) - Origin), Factor});
        } else {
            constexpr double Places[] = {0.112701665379258, 0.5, 0.887298334620742};
            for (const double Eta : Places)
                for (const double Xi : Places)
                    Result.push_back({Wall, Origin + Xi * U + Eta * (Corner(3) - Origin), Factor});
        }
    }
    return Result;
}
