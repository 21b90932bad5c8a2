/*
 * Divides the elements into connected groups, three times over with different rules. For each set
 * of kinds BuildStructureGroups makes one TConnectedElements, which lists the elements at each
 * node, and AddGroups spreads from element to element over it while Belongs decides who joins. The
 * groups are first collected apart, and only when all are known are they moved to List.Groups and
 * their indices written to the elements. The lookup points into List, so its elements must stay
 * where they are until then.
 */
#include "model/structures/StructureGroups.h"

#include "model/structures/Arcs.h"
#include "model/structures/LocalAxes.h"

#include <numbers>
#include <numeric>

namespace {

// The values index Groups and GroupOfKind in BuildStructureGroups, so their order has to match
// there.
enum TGroupKind : std::uint8_t { gkSmall, gkLarge, gkCurved };

// The normal of a surface or the direction of a line. Other kinds get a zero vector, for which
// IsSlightBend is false.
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
    // The limit is 16 degrees between two straight elements, 24 if one is curved and 32 if both
    // are. A vector without length has no angle and is ruled out first.
    return DirectionA.GetLength() >= 1e-5 && DirectionB.GetLength() >= 1e-5 &&
           TSvkPoint::Angle(DirectionA, DirectionB) <= (16 + 8 * A.IsCurved + 8 * B.IsCurved) * Degree;
}

bool HaveSameAxes(const TStructure& A, const TStructure& B)
{
    // Far from the origin the normals of one plane differ by the rounding of its coordinates.
    constexpr double SameDirection = 1e-7;
    // Comparing normals is enough for interfaces, as the candidate shares a node with a member of
    // the group: with the same normal it lies in the same plane.
    return ShareAxes(A, B) ||
           (A.StructureType() == fsInterface &&
            TSvkPoint::Distance(A.LocalCoords.Axis3, B.LocalCoords.Axis3) <= SameDirection);
}

// Some kinds of elements and who shares their nodes. They have few of the mesh's nodes, which are counted
// anew.
class TConnectedElements
{
public:
    // Counted: -1 for every node of the mesh; so it is again afterwards, for the next kinds.
    TConnectedElements(TStructureList& List, std::initializer_list<TStructureType> Types,
                       std::vector<int>& Counted)
    {
        for (const TStructureType Type : Types)
            for (const TStructure& Structure : List.Items(Type)) {
                FElements.push_back(&Structure);
                FFirstNodes.push_back(int(FNodes.size()));
                for (const int MeshNode : std::span(Structure.Nodes).first(Structure.NodeCount))
                    AddNode(MeshNode, Counted);
                // The elements of a volume pile have nodes of their own, but know where their chain starts.
                if (Type == fsVolumePile && Structure.FirstChainNode >= 0)
                    AddNode(Structure.FirstChainNode, Counted);
            }
        // The extra entry lets NodesOf find the end of the last element too.
        FFirstNodes.push_back(int(FNodes.size()));
        // Only the nodes met are reset, so the cost depends on these elements and not on the size
        // of the mesh.
        for (const int MeshNode : FMeshNodes)
            Counted[MeshNode] = -1;

        // Counts are summed to the end of each node's part, and filling steps each end back to its
        // start. Elements with nodes {0, 1} and {1, 2} give the counts 1, 2, 1, 0 and the sums 1,
        // 3, 4, 4; after filling, the starts are 0, 1, 3, 4. The last entry belongs to no node and
        // stays the total.
        FStarts.assign(NodeCount() + 1, 0);
        for (const int Node : FNodes)
            ++FStarts[Node];
        std::partial_sum(FStarts.begin(), FStarts.end(), FStarts.begin());
        FAtNodes.resize(FStarts.back());
        for (int Index = 0; Index < Count(); ++Index)
            for (const int Node : NodesOf(Index))
                FAtNodes[--FStarts[Node]] = Index;
    }

    int Count() const { return int(FElements.size()); }
    const TStructure& operator[](int Index) const { return *FElements[Index]; }
    int NodeCount() const { return int(FMeshNodes.size()); }
    int MeshNode(int Node) const { return FMeshNodes[Node]; }
    std::span<const int> NodesOf(int Index) const
    {
        return std::span(FNodes).subspan(FFirstNodes[Index], FFirstNodes[Index + 1] - FFirstNodes[Index]);
    }
    std::span<const int> AtNode(int Node) const
    {
        return std::span(FAtNodes).subspan(FStarts[Node], FStarts[Node + 1] - FStarts[Node]);
    }

private:
    void AddNode(int MeshNode, std::vector<int>& Counted)
    {
        // A node gets its own small number when it is first met, so that arrays per node need only
        // NodeCount() entries.
        if (Counted[MeshNode] < 0) {
            Counted[MeshNode] = NodeCount();
            FMeshNodes.push_back(MeshNode);
        }
        FNodes.push_back(Counted[MeshNode]);
    }

    std::vector<const TStructure*> FElements;
    std::vector<int> FFirstNodes; // per element, and the end
    std::vector<int> FNodes;
    std::vector<int> FMeshNodes;
    std::vector<int> FStarts;  // where each node's elements begin ...
    std::vector<int> FAtNodes; // ... in this list
};

// A chain is one volume pile, and one interface through all layers of soil.
bool AreOfOneChain(TGroupKind Kind, const TStructure& A, const TStructure& B)
{
    const TStructureType Type = A.StructureType();
    return (Type == fsVolumePile || (Type == fsInterface && Kind == gkCurved)) && A.ChainNo == B.ChainNo;
}

// From: the member of the group that To touches.
bool Belongs(TGroupKind Kind, bool Is3D, const TStructure& First, const TStructure& From,
             const TStructure& To)
{
    const bool IsAnchor =
        First.StructureType() == fsNodeToNodeAnchor || First.StructureType() == fsAnchorGroutBody;
    // This comes before the test of the material, so a chain stays together where its material
    // changes.
    if (AreOfOneChain(Kind, From, To))
        return true;
    // An anchor and its grout body may differ in material and still join.
    if (From.MaterialID != To.MaterialID && !IsAnchor)
        return false;
    switch (Kind) {
    case gkSmall:
        // The comparison is with the first element, not the neighbour, so that small deviations
        // cannot add up along the group. A curved group compares neighbours instead and may turn
        // by any angle in total.
        return HaveSameAxes(First, To);
    case gkCurved:
        return Is3D ? IsSlightBend(From, To) : ShareAxes(From, To);
    case gkLarge:
        break;
    }
    return true;
}

// Each element that has no group yet starts one, which takes in neighbours of neighbours.
void AddGroups(std::vector<TStructureGroup>& Groups, const TConnectedElements& Elements, TGroupKind Kind,
               const TMesh& Mesh, bool Is3D)
{
    std::vector<bool> IsTaken(Elements.Count());
    // Holds the seed that last reached each node. As every group has another seed, nothing needs
    // to be reset between groups.
    std::vector<int> SeenFrom(Elements.NodeCount(), -1);
    std::vector<int> Members;
    for (int Seed = 0; Seed < Elements.Count(); ++Seed) {
        if (IsTaken[Seed])
            continue;
        const TStructure& First = Elements[Seed];
        IsTaken[Seed] = true;
        Members = {Seed};
        TSvkPoint Sum;
        int NodeCount = 0;
        // Members grows inside the loop, hence the index: an iterator would become invalid.
        for (std::size_t Next = 0; Next < Members.size(); ++Next) {
            const int From = Members[Next];
            for (const int Node : Elements.NodesOf(From)) {
                const bool IsNew = std::exchange(SeenFrom[Node], Seed) != Seed;
                if (IsNew) {
                    // Each node counts once, however many members share it. Two beams with nodes
                    // at 0, 1 and 1, 2 have their mean at 3 / 3 = 1.
                    Sum += Mesh.Coords()[Elements.MeshNode(Node)];
                    ++NodeCount;
                } else if (Kind != gkCurved) {
                    continue; // the matching elements at this node have joined already
                }
                for (const int To : Elements.AtNode(Node))
                    if (!IsTaken[To] && Belongs(Kind, Is3D, First, Elements[From], Elements[To])) {
                        IsTaken[To] = true;
                        Members.push_back(To);
                    }
            }
        }

        TStructureGroup& Group = Groups.emplace_back(
            TStructureGroup{First.StructureType(), First.MaterialID, First.LocalCoords, {}});
        // The location of a circle is its centre and must not be replaced by the mean of the
        // nodes.
        if (!First.LocalCoords.IsCircle)
            Group.StructureCoordSystem.Location = 1. / NodeCount * Sum;
        for (const int Member : Members)
            Group.Structures.push_back(Elements[Member].GlobalID);
    }
}

} // namespace

void BuildStructureGroups(TStructureList& List, const TMesh& Mesh, bool Is3D)
{
    // Comes first, because the grouping compares local axes and looks at IsCircle.
    if (!Is3D)
        FindArcsOfStraightElements(List, Mesh);
    std::array<std::vector<TStructureGroup>, 3> Groups;
    std::vector<int> Counted(Mesh.NodeCount(), -1);
    const auto AddGroupsOf = [&](std::initializer_list<TStructureType> Types) {
        const TConnectedElements Elements(List, Types, Counted);
        for (const TGroupKind Kind : {gkSmall, gkLarge, gkCurved})
            AddGroups(Groups[Kind], Elements, Kind, Mesh, Is3D);
    };
    AddGroupsOf({fsNodeToNodeAnchor, fsAnchorGroutBody}); // an anchor and its grout body belong together
    // Leaves out the loads, which relies on their kinds lying together in the enumeration, from
    // fsDistLoad to fsPrediscDispl.
    for (int Type = fsNone; Type < StructureTypeCount; ++Type)
        if ((Type < fsDistLoad || Type > fsPrediscDispl) && Type != fsNodeToNodeAnchor &&
            Type != fsAnchorGroutBody)
            AddGroupsOf({TStructureType(Type)});

    List.Groups.clear();
    constexpr int TStructure::*GroupOfKind[] = {&TStructure::SmallGroup, &TStructure::LargeGroup,
                                                &TStructure::CurvedGroup};
    for (const TGroupKind Kind : {gkSmall, gkLarge, gkCurved})
        for (TStructureGroup& Group : Groups[Kind]) {
            for (const int ID : Group.Structures) {
                TStructure& Structure = *List.Find(ID);
                // The index is the size before the group is appended below. Small groups come
                // first in the list, then large and then curved ones.
                Structure.*GroupOfKind[Kind] = int(List.Groups.size());
                // An arc keeps its centre, also in an interface that begins straight.
                if (Kind == gkSmall && !Structure.LocalCoords.IsCircle &&
                    !Group.StructureCoordSystem.IsCircle)
                    Structure.LocalCoords.Location = Group.StructureCoordSystem.Location;
            }
            List.Groups.push_back(std::move(Group));
        }
}
