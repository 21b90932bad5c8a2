/*
 * Turns flat number arrays into connections, hinge points and rotation springs in FList. Plates
 * and beams must be in FList beforehand, as the records refer to them by node or number.
 * BuildConnections adds a beam-plate connection as soon as it reads one, but collects plate-plate
 * pairs by their chains for a second pass. In 2D, BuildHinges and BuildRotationSprings both go
 * through HingePointAt, so that all data of one node ends up in one hinge point. A connection or
 * hinge at an unknown node is left out with one message in FProblems, and the rest still loads.
 */
#include "core/text/Translate.h"
#include "model/structures/StructureBuilder.h"

#include <map>
#include <set>

namespace {

// The elements of one kind at every node, in their order.
class TElementsAtNodes
{
public:
    explicit TElementsAtNodes(std::span<const TStructure> Elements)
    {
        // Elements come one after another, so an element that names a node twice finds itself at
        // the back of the list and is not added again.
        for (const TStructure& Element : Elements)
            for (int Local = 0; Local < Element.NodeCount; ++Local)
                if (auto& Here = FElements[Element.Nodes[Local]]; Here.empty() || Here.back() != &Element)
                    Here.push_back(&Element);
    }
    std::span<const TStructure* const> At(int Node) const
    {
        const auto Found = FElements.find(Node);
        return Found == FElements.end() ? std::span<const TStructure* const>() : Found->second;
    }
    int FirstAt(int Node) const { return At(Node).empty() ? -1 : At(Node).front()->GlobalID; }

private:
    std::unordered_map<int, std::vector<const TStructure*>> FElements;
};

// One side of all plate-plate pairs. A plate takes part with an edge, so with two nodes or more.
struct TConnectedPlates
{
    std::map<const TStructure*, std::set<int>> Nodes;

    int StructureAt(std::span<const TStructure* const> Plates) const
    {
        // Every plate passed in must have an entry in Nodes, as at() throws otherwise;
        // BuildConnections enters them all in its first pass. A plate that touches the edge with a
        // single node is passed over.
        for (const TStructure* Plate : Plates)
            if (Nodes.at(Plate).size() >= 2)
                return Plate->GlobalID;
        return -1;
    }
};

TConnectionNodePair ReadNodePair(std::span<const int> Freedoms, std::span<const double> Parameters)
{
    TConnectionNodePair Result;
    for (int Axis = 0; Axis < 6; ++Axis) {
        TConnectionAxis& Read = Axis < 3 ? Result.Rotation[Axis] : Result.Translation[Axis - 3];
        if (!Freedoms.empty() && Freedoms[Axis] >= cfFixed && Freedoms[Axis] <= cfElastoplastic)
            Read.Freedom = TConnectionFreedom(Freedoms[Axis]);
        // Rotations take values 0 to 8 and translations 9 to 17. Axis 4, the second translation,
        // starts at 6 + 4 = 10 and so reads values 10, 13 and 16.
        if (Parameters.empty())
            continue;
        // Stiffness of the three axes, then their smallest, then their largest moments.
        const auto Own = Parameters.subspan(Axis < 3 ? Axis : 6 + Axis);
        Read.Stiffness = Own[0];
        Read.MinimalMoment = Own[3];
        Read.MaximalMoment = Own[6];
    }
    return Result;
}

} // namespace

void TStructureBuilder::ReportDamagedConnections()
{
    const QString Text = TranslateText(QStringLiteral("Unable to load all connections."));
    if (!FProblems.contains(Text))
        FProblems += Text;
}

bool TStructureBuilder::BuildConnections(std::span<const int> ConnectionData,
                                         std::span<const int> ConnectionFreedom,
                                         std::span<const double> ConnectionParameters)
{
    // This removes every element of the kind, also the hinge points that HingePointAt has made, so
    // hinges have to be built after this call.
    FList.Clear(fsHingePoint);
    const auto Add = [this](TStructureClass Class, std::vector<TConnectionNodePair> Pairs) {
        TStructure Connection(Class, -1);
        Connection.Nodes[0] = Pairs[0].LeadingNode;
        TStructureCoordSystem& Axes = Connection.LocalCoords;
        if (const TStructure* Leading = FList.Find(Pairs[0].LeadingStructure))
            Axes = Leading->LocalCoords;
        // The origin becomes the leading node, so the axes no longer describe an arc around a
        // centre, even if the leading structure is curved.
        Axes.IsCircle = false;
        Axes.Location = FMesh.Coords()[Pairs[0].LeadingNode];
        // Axis 1 follows the edge from the first pair to the second, which needs two pairs. Axis 3
        // is still that of the leading plate, and axis 2 is made perpendicular to both.
        if (Class == scPlatePlateConnection) {
            Axes.Axis1 = FMesh.Coords()[Pairs[1].LeadingNode] - Axes.Location;
            Axes.Normalize();
            Axes.Axis2 = TSvkPoint::CrossProd(Axes.Axis3, Axes.Axis1);
        }
        Axes.Normalize();
        Axes.TestValid();
        Connection.Get<TConnectionFacts>().NodePairs = std::move(Pairs);
        FList.Add(std::move(Connection), FMesh);
    };

    // Both lookups hold pointers into FList, so no plate or beam may be added or removed while
    // they are in use.
    const TElementsAtNodes Plates(FList.Items(fsPlate)), Beams(FList.Items(fsBeam));
    TConnectedPlates Leading, Slaves;
    std::map<std::pair<int, int>, std::vector<TConnectionNodePair>> PairsOfChains;
    for (std::size_t Index = 0; 3 * Index + 2 < ConnectionData.size(); ++Index) {
        // The block of this record, or an empty span if the array is too short: 12 freedoms make 2
        // blocks of 6, so the record with Index 2 gets none and keeps its defaults.
        const auto Own = [Index](auto Array, std::size_t Count) {
            return Array.size() / Count > Index ? Array.subspan(Count * Index, Count) : decltype(Array)();
        };
        TConnectionNodePair Pair = ReadNodePair(Own(ConnectionFreedom, 6), Own(ConnectionParameters, 18));
        Pair.LeadingNode = FMesh.FindNode(ConnectionData[3 * Index + 1]);
        Pair.SlaveNode = FMesh.FindNode(ConnectionData[3 * Index + 2]);
        const int Kind = ConnectionData[3 * Index];
        const auto LeadingPlates = Plates.At(Pair.LeadingNode), SlavePlates = Plates.At(Pair.SlaveNode);
        if (Pair.LeadingNode < 0 || Pair.SlaveNode < 0 ||
            (Kind == 2 && (LeadingPlates.empty() || SlavePlates.empty()))) {
            ReportDamagedConnections();
        } else if (Kind == 1) {
            Pair.LeadingStructure = Beams.FirstAt(Pair.LeadingNode);
            Pair.SlaveStructure = Plates.FirstAt(Pair.SlaveNode);
            Add(scBeamPlateConnection, {Pair});
        } else if (Kind == 2) {
            // All plates at the node are noted, because only after the last pair is it known which
            // of them have two connected nodes.
            for (const TStructure* Plate : LeadingPlates)
                Leading.Nodes[Plate].insert(Pair.LeadingNode);
            for (const TStructure* Plate : SlavePlates)
                Slaves.Nodes[Plate].insert(Pair.SlaveNode);
            // The last plate at each node decides the chains. Pairs with the same two chains
            // become one connection and keep their order.
            PairsOfChains[{LeadingPlates.back()->ChainNo, SlavePlates.back()->ChainNo}].push_back(Pair);
        }
    }
    for (auto& [Chains, Pairs] : PairsOfChains) {
        // A single pair has no edge, and Add would read a second one.
        if (Pairs.size() < 2)
            continue;
        for (TConnectionNodePair& Pair : Pairs) {
            Pair.LeadingStructure = Leading.StructureAt(Plates.At(Pair.LeadingNode));
            Pair.SlaveStructure = Slaves.StructureAt(Plates.At(Pair.SlaveNode));
        }
        Add(scPlatePlateConnection, std::move(Pairs));
    }
    return !ConnectionData.empty();
}

// --- 2D

// The hinge point at a node, made when there is none; null without the node. NewCount numbers the new ones of
// a call.
TStructure* TStructureBuilder::HingePointAt(int NodeNumber, int& NewCount)
{
    const int Node = FMesh.FindNode(NodeNumber);
    if (Node < 0) {
        ReportDamagedConnections();
        return nullptr;
    }
    // The pointer returned from here on lasts only until the next hinge point is added, since that
    // may move the list.
    const auto Hinges = FList.Items(fsHingePoint);
    if (const auto Found = std::ranges::find(Hinges, Node, &TStructure::FirstNode); Found != Hinges.end())
        return &*Found;
    TStructure Hinge(scHingePoint, ++NewCount);
    Hinge.Nodes[0] = Node;
    return &FList.Add(std::move(Hinge), FMesh);
}

bool TStructureBuilder::BuildHinges(std::span<const int> HingeData)
{
    int NewCount = 0;
    for (std::size_t Index = 0; Index + 2 < HingeData.size(); Index += 3) {
        // The hinge is at the positive one of both nodes.
        const int A = HingeData[Index + 1], B = HingeData[Index + 2];
        // In 64 bits the absolute value cannot overflow, and the comparison comes before the cast
        // back to int. With A = -7 and B = 5 the hinge is at node 5 and the other node is 7.
        const std::int64_t Other = std::abs(std::int64_t(A > 0 ? B : A));
        const int OtherNode = Other <= FMesh.NodeCount() ? FMesh.FindNode(int(Other)) : -1;
        TStructure* Hinge = HingePointAt(A > 0 ? A : B, NewCount);
        const TStructure* Plate = FList.FindElement(fsPlate2D, HingeData[Index]);
        if (Hinge && Plate && OtherNode >= 0)
            Hinge->Get<THingeFacts>().Plates.push_back({Plate->GlobalID, OtherNode, true});
    }
    return !HingeData.empty();
}

bool TStructureBuilder::BuildRotationSprings(std::span<const int> Links, std::span<const double> Data)
{
    int NewCount = 0;
    for (std::size_t Index = 0; 3 * Index + 2 < Links.size(); ++Index) {
        TStructure* Hinge = HingePointAt(Links[3 * Index + 2], NewCount);
        const TStructure* Plate1 = FList.FindElement(fsPlate2D, Links[3 * Index]);
        const TStructure* Plate2 = FList.FindElement(fsPlate2D, Links[3 * Index + 1]);
        // A spring without both plates or all three values is left out, but its hinge point stays.
        if (Hinge && Plate1 && Plate2 && 3 * Index + 2 < Data.size())
            Hinge->Get<THingeFacts>().RotationSprings.push_back({int(Index), Plate1->GlobalID,
                                                                 Plate2->GlobalID, Data[3 * Index],
                                                                 Data[3 * Index + 1], Data[3 * Index + 2]});
    }
    return !Links.empty();
}
