#include "loading/mesh/MeshBlocks.h"
#include "loading/steps/StepFiles.h"

#include <algorithm>
#include <unordered_set>

// Boundary conditions of groundwater flow, consolidation and waves. Flow boundaries come in three formats:
// chains of nodes (2D), sides (projects of the groundwater-flow program), and a kind per node (3D, newer 2D).

namespace {

using TNodeNumbers = std::vector<int> TBoundaryConditions::*;

std::vector<int> NumbersOf(const TKernelFile& File, const char* Name)
{
    const auto Values = File.Values<std::int32_t>(Name);
    return {Values.begin(), Values.end()};
}

// --- Chains

struct TChainBlocks
{
    TNodeLineBlocks Blocks;
    TNodeNumbers Target;
    TNodeNumbers TargetWithKind = nullptr; // for chains whose record has a second value other than 0
};
constexpr TChainBlocks ChainBlocks[] = {
    {{"BCSEEPI", "BCSEEPC", 3}, &TBoundaryConditions::SeepageNodes},
    {{"BCCLOSI", "BCCLOSC", 1}, &TBoundaryConditions::ClosedNodes},
    {{"BCINFII", "BCINFIC", 4}, &TBoundaryConditions::InfiltrationNodes, &TBoundaryConditions::FluxNodes},
    {{"BCHEADI", "BCHEADC", 3}, &TBoundaryConditions::HeadNodes},
};

// A chain becomes a list of sides: the corner between two of them is listed twice.
void ReadChains(const TStepReading& R, const TChainBlocks& Row)
{
    const std::size_t NodesPerStep = std::max(R.Model.GenInfo.NrSideNodes - 1, 1);
    for (const TNodeLine& Chain : ReadNodeLines(R.Files.WXX, Row.Blocks)) {
        std::vector<int>& Sides =
            R.Model.BoundaryConditions.*
            (Row.TargetWithKind && Chain.Record[1] != 0 ? Row.TargetWithKind : Row.Target);
        for (std::size_t Index = 0; Index < Chain.Nodes.size(); ++Index) {
            const bool IsInnerCorner =
                Index > 0 && Index + 1 < Chain.Nodes.size() && Index % NodesPerStep == 0;
            Sides.insert(Sides.end(), IsInnerCorner ? 2 : 1, Chain.Nodes[Index]);
        }
    }
}

// Water flows through the sides of the outline that have a node which the block doesn't list.
void ReadFlowSides(const TStepReading& R)
{
    const auto Values = R.Files.WXX.Values<std::int32_t>("GWRANDV");
    if (Values.empty())
        return;
    const std::unordered_set<int> Listed(Values.begin(), Values.end());
    const std::span<const int> Contour = R.Model.Contour;
    const std::size_t SideNodes = R.Model.GenInfo.NrSideNodes;
    std::vector<int>& FlowNodes = R.Model.BoundaryConditions.FlowNodes;
    for (std::size_t Pos = 0; Pos + SideNodes <= Contour.size(); Pos += SideNodes)
        if (const auto Side = Contour.subspan(Pos, SideNodes);
            !std::ranges::all_of(Side, [&](int Node) { return Listed.contains(Node); }))
            FlowNodes.insert(FlowNodes.end(), Side.begin(), Side.end());
}

// --- A kind per node: its number, the kind, and two more values

constexpr TNodeNumbers ListOfKind[] = {&TBoundaryConditions::SeepageNodes, &TBoundaryConditions::ClosedNodes,
                                       &TBoundaryConditions::HeadNodes};

constexpr std::int8_t NoKind = -1;

// 2D views draw sides. The middle node of a side tells its kind; without one, both corners must agree.
void AddSidesOfKinds(const TStepReading& R, std::span<const std::int8_t> KindOfNode)
{
    const TMesh& Mesh = R.Model.Mesh;
    const TElementTraits& Type = Mesh.ElementType();
    for (int Element = 0; Element < Mesh.ElementCount(); ++Element)
        for (int Side = 0; Side < Type.SideCount; ++Side) {
            const int Other = Mesh.AdjacentElement(Element, Type.FirstSide + Side);
            if (Other > Element)
                continue; // its turn comes
            const auto& Locals = Type.SideShapeData[Side]->NodeIndices;
            const auto Nodes = Mesh.ElementNodes(Element);
            const auto KindAt = [&](int Position) { return KindOfNode[Nodes[Locals[Position]]]; };
            const int Last = Locals.Count() - 1;
            const bool IsOuter = Other < 0 || Mesh.IsActive(Element) != Mesh.IsActive(Other);
            int Kind = Last % 2 == 0 ? KindAt(Last / 2) : NoKind;
            if (Kind == NoKind && IsOuter && KindAt(0) == KindAt(Last))
                Kind = KindAt(0);
            if (Kind != NoKind)
                for (const int Local : Locals)
                    (R.Model.BoundaryConditions.*ListOfKind[Kind]).push_back(Nodes[Local] + 1);
        }
}

void ReadNodeKinds(const TStepReading& R)
{
    // The conditions of the phase hold in a step that doesn't repeat them.
    const TKernelFile& File = R.Files.XXX.Has<std::int32_t>("GWFBC__") ? R.Files.XXX : R.Files.WXX;
    File.Check({{"GWFBC__", btInteger, TBlockRule::Optional, TBlockRule::Multiple, 4, "XXX.GWFBC__I"}});
    const auto Values = File.Values<std::int32_t>("GWFBC__");
    std::vector<std::int8_t> KindOfNode(R.Model.Mesh.NodeCount(), NoKind);
    for (std::size_t Pos = 0; Pos < Values.size(); Pos += 4) {
        const int Node = R.Model.Mesh.FindNode(Values[Pos]), Kind = Values[Pos + 1];
        if (Node < 0 || Kind < 0 || Kind >= std::ssize(ListOfKind))
            continue;
        if (R.Is3D())
            (R.Model.BoundaryConditions.*ListOfKind[Kind]).push_back(Values[Pos]);
        else
            KindOfNode[Node] = std::int8_t(Kind);
    }
    if (!R.Is3D() && !Values.empty())
        AddSidesOfKinds(R, KindOfNode);
}

// --- Sides

// The first value is the number of further header values.
std::span<const int> BehindHeader(const TKernelFile& File, const char* Name)
{
    const auto Block = CutterOf<std::int32_t>(File, Name);
    return Block.Values().empty() ? Block.Values()
                                  : Block.Values().subspan(1 + Block.Cut(1, Block.Value(0)).size());
}

// Where the nodes of whole sides stand in a list of sides with -1 between its groups. A side with a negative
// number is none, also where the list ends inside it.
std::vector<qint64> PositionsOfSides(const TStepReading& R, const char* Name, std::span<const int> Values)
{
    const int SideNodes = R.Model.GenInfo.NrSideNodes;
    std::vector<qint64> Result;
    for (qint64 Pos = 0; Pos < std::ssize(Values); Pos += Values[Pos] == -1 ? 1 : SideNodes) {
        const auto Side = Values.subspan(Pos, std::min<qint64>(SideNodes, std::ssize(Values) - Pos));
        if (std::ranges::min(Side) < 0)
            continue;
        if (std::ssize(Side) < SideNodes)
            R.Files.WXX.ThrowWrongSize(R.Files.WXX.LabelOf(Name, btInteger));
        for (int Local = 0; Local < SideNodes; ++Local)
            Result.push_back(Pos + Local);
    }
    return Result;
}

bool HasNodesAndValues(const TKernelFile& File, const char* Name)
{
    return File.Count<std::int32_t>(Name) > 0 && File.Count<double>(Name) > 0;
}

void ReadNodesWithValues(const TKernelFile& File, const char* Name, std::vector<int>& Nodes,
                         std::vector<double>& Values)
{
    if (!HasNodesAndValues(File, Name))
        return;
    std::ranges::copy_if(BehindHeader(File, Name), std::back_inserter(Nodes),
                         [](int Node) { return Node >= 0; });
    const auto Given = File.Values<double>(Name).subspan(1);
    Values.assign(Given.begin(), Given.end());
}

void ReadSides(const TStepReading& R)
{
    const TKernelFile& File = R.Files.WXX;
    TBoundaryConditions& Conditions = R.Model.BoundaryConditions;
    std::ranges::copy_if(BehindHeader(File, "BCCLOSE"), std::back_inserter(Conditions.ClosedNodes),
                         [](int Node) { return Node > 0; });
    const auto Seepage = BehindHeader(File, "BCSEEPA");
    for (const qint64 Pos : PositionsOfSides(R, "BCSEEPA", Seepage))
        Conditions.SeepageNodes.push_back(Seepage[Pos]);
    ReadNodesWithValues(File, "BCINFIL", Conditions.InfiltrationNodes, Conditions.InfiltrationValues);
    ReadNodesWithValues(File, "BCWFLUX", Conditions.FluxNodes, Conditions.FluxValues);

    if (!HasNodesAndValues(File, "BCWHEAD"))
        return;
    const auto Nodes = File.Values<std::int32_t>("BCWHEAD");
    const auto Heads = CutterOf<double>(File, "BCWHEAD");
    for (const qint64 Pos : PositionsOfSides(R, "BCWHEAD", Nodes)) {
        Conditions.HeadNodes.push_back(Nodes[Pos]);
        Conditions.HeadValues.push_back(Heads.Value(Pos));
    }
}

} // namespace

void ReadBoundaryConditions(const TStepReading& R)
{
    TBoundaryConditions& Conditions = R.Model.BoundaryConditions;
    Conditions = {};
    if (R.Files.IsFlow)
        return ReadSides(R);
    if (R.Is3D())
        return ReadNodeKinds(R);
    ReadFlowSides(R);
    Conditions.ConsolidationNodes = NumbersOf(R.Files.WXX, "CLSCONS");
    Conditions.ViscousNodes = NumbersOf(R.Files.LXX, "VISCOUS");
    for (const TChainBlocks& Row : ChainBlocks)
        ReadChains(R, Row);
    if (R.Model.CallType != catGeneratedMesh && HasResultsByChain(R.Files.WXX))
        ReadNodeKinds(R);
}
