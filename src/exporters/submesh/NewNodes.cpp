/*
 * Numbers the nodes of the subdivided mesh. The constructor registers the old nodes and the edges
 * of the parts, first for the soil and then for structures. Register gives a pair a number the
 * first time it comes by, so elements that share an edge share its node. Find looks a pair up in
 * the same map.
 */
#include "exporters/submesh/NewNodes.h"

#include "core/CheckedCast.h"
#include "exporters/submesh/SplitPatterns.h"
#include "model/DataModel.h"

namespace {

// Either order gives the same key: 3 and 7 give 3 in the upper half and 7 in the lower.
std::uint64_t KeyOf(int Org1, int Org2)
{
    const auto [Low, High] = std::minmax(Org1, Org2);
    return std::uint64_t(std::uint32_t(Low)) << 32 | std::uint32_t(High);
}

} // namespace

TNewNodes::TNewNodes(const TDataModel& Model)
{
    FNodeSearchList.reserve(8 * std::size_t(Model.Mesh.NodeCount()));
    for (int Element = 0; Element < Model.Mesh.ElementCount(); ++Element) {
        const auto Nodes = Model.Mesh.ElementNodes(Element);
        for (const int Node : Nodes)
            Register(Node, Node);
        for (const TFaceNodes& Corners : TetrahedronParts)
            for (int From = 0; From < 3; ++From)
                for (int To = From + 1; To < 4; ++To)
                    Register(Nodes[Corners[From]], Nodes[Corners[To]]);
    }
    // Must be taken here, before the structures add nodes of their own.
    FNrSoilNodes = NrNodes();

    const auto RegisterSide = [this](const TStructure& Element, const auto& NodeAt) {
        for (int Local = 0; Local < Element.NodeCount; ++Local)
            Register(NodeAt(Local), NodeAt(Local));
        if (Element.NodeCount == 6 && Element.ShapeData())
            for (const auto [From, To] : Element.ShapeData()->Edges)
                Register(NodeAt(From), NodeAt(To));
        if (Element.NodeCount == 3)
            for (const int From : {0, 1})
                Register(NodeAt(From), NodeAt(From + 1));
    };
    Model.Structures.ForEach([&](const TStructure& Element) {
        RegisterSide(Element, [&](int Local) { return Element.Nodes[Local]; });
    });
    // Between two interfaces there need not be a plate.
    for (const TStructure& Element : Model.Structures.Items(fsInterface))
        RegisterSide(Element, [&](int Local) { return Element.NodeW(Local); });
}

void TNewNodes::Register(int Index1, int Index2)
{
    // Indices from 0 come in, numbers from 1 are stored. A node's number is its position in
    // FNodesData plus one, so both containers must grow together.
    const TNodeData Node{std::min(Index1, Index2) + 1, std::max(Index1, Index2) + 1};
    if (FNodeSearchList.try_emplace(KeyOf(Node.Org1, Node.Org2), CheckedCast<int>(FNodesData.size() + 1))
            .second)
        FNodesData.push_back(Node);
}

int TNewNodes::Find(int Org1, int Org2) const
{
    const auto Found = FNodeSearchList.find(KeyOf(Org1, Org2));
    return Found == FNodeSearchList.end() ? -1 : Found->second;
}
