#include "model/StructureGroups.h"

#include <algorithm>
#include <numbers>

namespace {

enum TGroupKind : std::uint8_t { gkSmall, gkLarge, gkCurved };

TSvkPoint DirectionOf(const TStructure& Structure)
{
    switch (Structure.StructureType()) {
    case fsPlate:
    case fsWall:
    case fsInterface:
    case fsGeoGrid:
    case fsFloor:
        return Structure.LocalCoords.Axis3;
    case fsBeam:
    case fsWell:
    case fsDrain:
    case fsHeatpipe:
    case fsEmbeddedPile:
    case fsVolumePile:
    case fsFixedAnchor:
    case fsNodeToNodeAnchor:
    case fsAnchorGroutBody:
    case fsHingePoint:
    case fsSurfaceDrain:
        return Structure.LocalCoords.Axis1;
    default:
        return {};
    }
}

// A curved element may turn further.
bool IsSlightBend(const TStructure& A, const TStructure& B)
{
    constexpr double Degree = std::numbers::pi / 180;
    const TSvkPoint DirectionA = DirectionOf(A), DirectionB = DirectionOf(B);
    return DirectionA.GetLength() >= 1e-5 && DirectionB.GetLength() >= 1e-5 &&
           TSvkPoint::Angle(DirectionA, DirectionB) <= (16 + 8 * A.IsCurved + 8 * B.IsCurved) * Degree;
}

bool HaveSameAxes(const TStructure& A, const TStructure& B)
{
    return A.LocalCoords.IsEqual(B.LocalCoords) ||
           (A.StructureType() == fsInterface && A.LocalCoords.Axis3 == B.LocalCoords.Axis3);
}

// The elements of one pass and who shares their nodes.
class TConnectedElements
{
public:
    TConnectedElements(TStructureList& List, std::initializer_list<TStructureType> Types)
    {
        for (const TStructureType Type : Types)
            for (TStructure& Structure : List.Items(Type)) {
                for (int Local = 0; Local < Structure.NodeCount; ++Local)
                    FAtNodes.push_back({Structure.Nodes[Local], Count()});
                FElements.push_back(&Structure);
            }
        std::ranges::sort(FAtNodes);
    }

    int Count() const { return int(FElements.size()); }
    TStructure& operator[](int Index) const { return *FElements[Index]; }

    template <typename F> void ForEachNeighbour(int Index, F Visit) const
    {
        for (int Local = 0; Local < FElements[Index]->NodeCount; ++Local) {
            const int Node = FElements[Index]->Nodes[Local];
            for (auto At = std::ranges::lower_bound(FAtNodes, std::pair(Node, 0));
                 At != FAtNodes.end() && At->first == Node; ++At)
                Visit(At->second);
        }
    }

private:
    std::vector<TStructure*> FElements;
    std::vector<std::pair<int, int>> FAtNodes;
};

TSvkPoint CentreOf(const TConnectedElements& Elements, std::span<const int> Members, const TMesh& Mesh)
{
    std::vector<int> Nodes;
    for (const int Member : Members)
        Nodes.insert(Nodes.end(), Elements[Member].Nodes.begin(),
                     Elements[Member].Nodes.begin() + Elements[Member].NodeCount);
    std::ranges::sort(Nodes);
    Nodes.erase(std::unique(Nodes.begin(), Nodes.end()), Nodes.end());
    TSvkPoint Sum;
    for (const int Node : Nodes)
        Sum += Mesh.Coords()[Node];
    return 1. / double(Nodes.size()) * Sum;
}

// Each element that has no group yet starts one, which takes in neighbours of neighbours.
void BuildGroups(TStructureList& List, const TConnectedElements& Elements, TGroupKind Kind, const TMesh& Mesh,
                 bool Is3D)
{
    constexpr int TStructure::*GroupOfKind[] = {&TStructure::SmallGroup, &TStructure::LargeGroup,
                                                &TStructure::CurvedGroup};
    const auto Group = GroupOfKind[Kind];
    const auto Belongs = [&](const TStructure& First, const TStructure& From, const TStructure& To) {
        const bool IsAnchor =
            First.StructureType() == fsNodeToNodeAnchor || First.StructureType() == fsAnchorGroutBody;
        if (First.MaterialID != To.MaterialID && !IsAnchor)
            return false;
        switch (Kind) {
        case gkSmall:
            return HaveSameAxes(First, To);
        case gkCurved:
            return Is3D ? IsSlightBend(From, To) : From.LocalCoords.IsEqual(To.LocalCoords);
        case gkLarge:
            break;
        }
        return true;
    };

    for (int Index = 0; Index < Elements.Count(); ++Index)
        Elements[Index].*Group = -1;
    std::vector<int> Members;
    for (int Seed = 0; Seed < Elements.Count(); ++Seed) {
        TStructure& First = Elements[Seed];
        if (First.*Group >= 0)
            continue;
        const int Number = int(List.Groups.size());
        First.*Group = Number;
        Members = {Seed};
        for (std::size_t Next = 0; Next < Members.size(); ++Next)
            Elements.ForEachNeighbour(Members[Next], [&, From = Members[Next]](int To) {
                if (Elements[To].*Group >= 0 || !Belongs(First, Elements[From], Elements[To]))
                    return;
                Elements[To].*Group = Number;
                Members.push_back(To);
            });

        TStructureGroup Result{First.StructureType(), First.MaterialID, First.LocalCoords, {}};
        if (!First.LocalCoords.IsCircle)
            Result.StructureCoordSystem.Location = CentreOf(Elements, Members, Mesh);
        for (const int Member : Members) {
            Result.Structures.push_back(Elements[Member].GlobalID);
            if (Kind == gkSmall && !First.LocalCoords.IsCircle)
                Elements[Member].LocalCoords.Location = Result.StructureCoordSystem.Location;
        }
        List.Groups.push_back(std::move(Result));
    }
}

} // namespace

void BuildStructureGroups(TStructureList& List, const TMesh& Mesh, bool Is3D)
{
    List.Groups.clear();
    // An anchor and its grout body belong together.
    std::vector<TConnectedElements> Passes;
    Passes.emplace_back(List, std::initializer_list{fsNodeToNodeAnchor, fsAnchorGroutBody});
    for (int Type = fsNone; Type < StructureTypeCount; ++Type)
        if ((Type < fsDistLoad || Type > fsPrediscDispl) && Type != fsNodeToNodeAnchor &&
            Type != fsAnchorGroutBody)
            Passes.emplace_back(List, std::initializer_list{TStructureType(Type)});
    for (const TGroupKind Kind : {gkSmall, gkLarge, gkCurved})
        for (const TConnectedElements& Elements : Passes)
            BuildGroups(List, Elements, Kind, Mesh, Is3D);
}
