#include "results/Attachments.h"

#include <unordered_map>

namespace {

// These lie beside a structure, or press on all of it.
const TStructureTypeSet NotAttached{fsInterface, fsDistLoad, fsLineLoad, fsWDistLoad,   fsPrediscDispl,
                                    fsWell,      fsDrain,    fsHeatpipe, fsSurfaceDrain};

// Which small groups have a node. Supports and point loads have no group, but a number of their own.
class TGroupsAtNodes
{
public:
    explicit TGroupsAtNodes(const TStructureList& Structures)
    {
        Structures.ForEach([&](const TStructure& Structure) {
            if (!Structures.IsEnabled(Structure) || NotAttached.Has(Structure.StructureType()))
                return;
            const int Group = Structure.SmallGroup >= 0 ? Structure.SmallGroup : -1 - Structure.GlobalID;
            const auto Add = [&](int Node) {
                if (std::vector<int>& Here = FGroups[Node]; std::ranges::find(Here, Group) == Here.end())
                    Here.push_back(Group);
            };
            for (int Local = 0; Local < Structure.TotalNodeCount(); ++Local)
                Add(Structure.Nodes[Local]);
            if (const auto* Connection = std::get_if<TConnectionFacts>(&Structure.Facts))
                for (const TConnectionNodePair& Pair : Connection->NodePairs) {
                    Add(Pair.LeadingNode);
                    Add(Pair.SlaveNode);
                }
        });
    }
    std::span<const int> At(int Node) const
    {
        const auto Found = FGroups.find(Node);
        return Found == FGroups.end() ? std::span<const int>() : Found->second;
    }
    // How many nodes of an element the group has.
    int CommonNodes(const TStructure& Element, int Group) const
    {
        return int(std::ranges::count_if(std::span(Element.Nodes).first(Element.NodeCount), [&](int Node) {
            const auto Here = At(Node);
            return std::ranges::find(Here, Group) != Here.end();
        }));
    }

private:
    std::unordered_map<int, std::vector<int>> FGroups;
};

enum class TAttachment : std::uint8_t { None, AlongEdge, AtPoint };

struct TPlace
{
    const TStructure* Element;
    int Local;
};
using TPlaces = std::vector<TPlace>; // of one meeting

// What continues along all of the elements, as a wall does along its beam, is not attached to them.
TAttachment AttachmentAt(const TPlaces& Places, const TGroupsAtNodes& Groups)
{
    const TStructure& First = *Places[0].Element;
    TAttachment Result = TAttachment::None;
    for (const int Group : Groups.At(First.Nodes[Places[0].Local])) {
        int Most = 0;
        bool ContainsAll = true;
        for (const TPlace& Place : Places) {
            const int Common = Groups.CommonNodes(*Place.Element, Group);
            Most = std::max(Most, Common);
            ContainsAll = ContainsAll && Common == Place.Element->NodeCount;
        }
        if (ContainsAll) // as their own group does
            continue;
        if (Most == 1 || First.ShapeData()->Faces.Count() == 0)
            return TAttachment::AtPoint;
        Result = TAttachment::AlongEdge;
    }
    return Result;
}

} // namespace

int PartAtAttachments(const TStructureList& Structures, TStructureType Type, std::span<int> Meeting,
                      int Count)
{
    const TGroupsAtNodes Groups(Structures);
    std::unordered_map<int, TPlaces> Meetings; // where more than their own group has the node
    for (const TStructure& Element : Structures.Items(Type))
        for (int Local = 0; Local < Element.TotalNodeCount(); ++Local)
            if (const int Here = Meeting[Element.FirstForces + Local];
                Here >= 0 && Groups.At(Element.Nodes[Local]).size() > 1)
                Meetings[Here].push_back({&Element, Local});

    std::unordered_map<int, TAttachment> Attachments;
    for (const auto& [Number, Places] : Meetings)
        Attachments[Number] = AttachmentAt(Places, Groups);
    // Two flat elements are on one side of the edge if they share another node at which nothing is attached.
    const auto AreOnOneSide = [&](const TPlace& A, const TPlace& B, std::span<const int> Before) {
        for (int Local = 0; Local < A.Element->NodeCount; ++Local) {
            const int Other = Before[A.Element->FirstForces + Local];
            const auto Found = Attachments.find(Other);
            if (Local != A.Local && B.Element->LocalNodeIndex(A.Element->Nodes[Local]) >= 0 &&
                (Found == Attachments.end() || Found->second == TAttachment::None))
                return true;
        }
        return false;
    };

    const std::vector<int> Before(Meeting.begin(), Meeting.end());
    for (const auto& [Number, Places] : Meetings) {
        const TAttachment Attachment = Attachments[Number];
        if (Attachment == TAttachment::None)
            continue;
        for (std::size_t First = 0; First < Places.size(); ++First) {
            const auto RecordOf = [](const TPlace& Place) {
                return Place.Element->FirstForces + Place.Local;
            };
            if (Meeting[RecordOf(Places[First])] != Number)
                continue;
            // All that follow from side to side.
            TPlaces Side{Places[First]};
            Meeting[RecordOf(Places[First])] = Count;
            for (std::size_t Next = 0; Next < Side.size() && Attachment == TAttachment::AlongEdge; ++Next)
                for (const TPlace& Other : Places)
                    if (Meeting[RecordOf(Other)] == Number &&
                        AreOnOneSide(TPlace(Side[Next]), Other, Before)) {
                        Meeting[RecordOf(Other)] = Count;
                        Side.push_back(Other);
                    }
            ++Count;
        }
    }
    return Count;
}
