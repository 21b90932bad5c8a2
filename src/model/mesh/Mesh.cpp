/*
 * Builds the soil mesh from file data and keeps its geometry, connectivity and step data
 * consistent. The calls go SetElementType, SetNodes, SetElements, then Finish, which drops
 * collapsed elements, finds neighbours and creates a wedge's middle nodes. Nodes share one list:
 * those of the file, then the middle nodes, then nodes added later; the arrays that run parallel
 * to it grow and shrink with it. Values known at the file's nodes reach the created ones through
 * CompleteCreatedNodes.
 */
#include "model/mesh/Mesh.h"

#include "core/ValidIndex.h"
#include "core/math/Fingerprint.h"
#include "core/tasks/ReserveInParallel.h"
#include "core/text/Translate.h"
#include "model/mesh/SoilElem.h"
#include "model/mesh/SoilSides.h"
#include "model/mesh/StressPoint.h"
#include "storage/quantities/PlasticPoints.h"

#include <algorithm>
#include <atomic>
#include <bit>
#include <cstdlib>
#include <limits>
#include <numeric>

// --- Filling

void TMesh::SetElementType(int NodesPerElement, bool Is3D)
{
    // The whole mesh is reset here, nodes, elements and step data included, so this call has to
    // come before SetNodes and SetElements.
    const TElementTraits& ElementType = TElementTraits::Find(NodesPerElement, Is3D);
    *this = TMesh();
    FElementType = &ElementType;
}

void TMesh::SetNodes(std::vector<TSvkPoint> Coords)
{
    if (Coords.size() >= std::size_t(std::numeric_limits<std::int32_t>::max()))
        throw EMesh(TranslateText("The mesh has too many nodes."));
    FCoords = std::move(Coords);
    FUpdatedCoords.clear();
    FIsSoilNode.assign(FCoords.size(), 1);
    // Nodes from this index on are created by the program. MakeFingerprint leaves them out, and
    // TruncateNodes never cuts below this count.
    FFileNodeCount = NodeCount();
    FMiddleNodeCount = 0;
    FCentreNodes.clear();
    FBounds.Clear();
    FBounds.ExpandToContain(FCoords);
}

void TMesh::SetElements(std::span<const std::int32_t> NodeNumbers, std::vector<std::int32_t> ClusterIndices)
{
    const TElementTraits& Type = *FElementType;
    const std::size_t Count = ClusterIndices.size();
    if (NodeNumbers.size() != Count * Type.NrNodes)
        throw EMesh(TranslateText("The number of element nodes does not match the number of soil elements."));
    // Sides and stress points are counted in 32 bits as well.
    if (Count >= std::size_t(std::numeric_limits<std::int32_t>::max()) / Type.TotalNrNodes)
        throw EMesh(TranslateText("The mesh has too many soil elements."));
    if (std::ranges::any_of(ClusterIndices, [](int Cluster) { return Cluster < 0; }))
        throw EMesh(TranslateText("A soil element belongs to no cluster."));

    // The nodes must be set already. All checks come before the first change, so a rejected list
    // leaves the previous elements in place. In the message, a wrong entry at offset 31 with 15
    // nodes per element belongs to element 31 / 15 + 1 = 3.
    const auto Wrong = std::ranges::find_if(NodeNumbers, [this](int Number) { return FindNode(Number) < 0; });
    if (Wrong != NodeNumbers.end())
        throw EMesh(TranslateFormat("Soil element %d refers to node %d, which does not exist.",
                                    (Wrong - NodeNumbers.begin()) / Type.NrNodes + 1, *Wrong));

    // Node numbers count from 1 in the file and from 0 here. Each element gets TotalNrNodes
    // entries; those beyond NrNodes stay -1 until CreateMiddleNodes fills them.
    FConnectivity.clear();
    ReserveInParallel(FConnectivity, Count * Type.TotalNrNodes);
    FConnectivity.assign(Count * Type.TotalNrNodes, -1);
    ParallelFor(std::int64_t(Count), [&](std::int64_t First, std::int64_t End) {
        for (std::int64_t Element = First; Element < End; ++Element)
            for (int Local = 0; Local < Type.NrNodes; ++Local)
                FConnectivity[Element * Type.TotalNrNodes + Local] =
                    NodeNumbers[Element * Type.NrNodes + Local] - 1;
    });

    FClusters = std::move(ClusterIndices);
    FFlags.assign(Count, flActive);
    FNeighbours.clear();
    FDet.clear();
}

// The order matters. Removing elements changes their indices, so the cluster lists, the neighbours
// and the arrays per stress point have to come after it. CreateMiddleNodes needs the neighbours to
// share nodes between wedges.
void TMesh::Finish()
{
    TestElements();
    RemoveCollapsedElements();
    GroupByCluster();
    FNeighbours = TSoilSides(*this).MatchNeighbours();
    if (FElementType->Family == efWedge)
        CreateMiddleNodes();
    FPlasticity.assign(StressPointCount(), 0);
    FPlasticHistory.assign(StressPointCount(), 0);
    FFingerprint = MakeFingerprint();
}

QString TMesh::MakeFingerprint() const
{
    TFingerprint Fingerprint;
    Fingerprint.Add(FElementType->NrNodes);
    // The bit patterns are used, so the smallest change of a coordinate gives another fingerprint.
    // An element contributes its cluster and its first node.
    for (const TSvkPoint& Point : Coords().first(FFileNodeCount))
        for (const double Value : {Point.X, Point.Y, Point.Z})
            Fingerprint.Add(std::bit_cast<std::uint64_t>(Value));
    for (int Element = 0; Element < ElementCount(); ++Element) {
        Fingerprint.Add(ClusterOf(Element));
        Fingerprint.Add(ElementNodes(Element)[0]);
    }
    return Fingerprint.Text();
}

void TMesh::TestElements()
{
    FDet.resize(ElementCount());
    // Each range writes the determinants and flags of its own elements only, so no lock is needed.
    ParallelFor(ElementCount(), [this](std::int64_t First, std::int64_t End) {
        for (int Index = int(First); Index < End; ++Index) {
            const TSoilElem Element(*this, Index);
            FDet[Index] = Element.MeasureDet(false);
            Set(Index, flCollapsed, Element.TestCollapsed());
            Set(Index, flDegenerated, Element.TestDegenerated());
            Set(Index, flCurved, Element.TestCurved());
        }
    });
}

void TMesh::RemoveCollapsedElements()
{
    const std::size_t Stride = FElementType->TotalNrNodes;
    int Kept = 0;
    // Moves the kept elements forward in place. Kept never exceeds Element, so nothing is
    // overwritten before it is read. If element 1 of 0 to 3 is collapsed, 2 moves to 1 and 3 to 2.
    // From here on, indices can differ from the positions in the file.
    for (int Element = 0; Element < ElementCount(); ++Element) {
        if (Has(Element, flCollapsed))
            continue;
        if (Kept != Element) {
            std::copy_n(FConnectivity.begin() + Element * Stride, Stride,
                        FConnectivity.begin() + Kept * Stride);
            FClusters[Kept] = FClusters[Element];
            FDet[Kept] = FDet[Element];
            FFlags[Kept] = FFlags[Element];
        }
        ++Kept;
    }
    FConnectivity.resize(Kept * Stride);
    FClusters.resize(Kept);
    FDet.resize(Kept);
    FFlags.resize(Kept);
}

void TMesh::GroupByCluster()
{
    // A counting sort. Clusters 1, 0, 1 of three elements give the counts 0, 1, 2 and the starts
    // 0, 1, 3; the element list becomes 1, 0, 2, ascending within each cluster.
    const int ClusterCount = FClusters.empty() ? 0 : *std::ranges::max_element(FClusters) + 1;
    FClusterStarts.assign(std::size_t(ClusterCount) + 1, 0);
    for (const int Cluster : FClusters)
        ++FClusterStarts[Cluster + 1];
    std::partial_sum(FClusterStarts.begin(), FClusterStarts.end(), FClusterStarts.begin());
    // A copy moves along as the lists fill, because ElementsOfCluster needs the starts unchanged.
    std::vector<std::int32_t> Next = FClusterStarts;
    FClusterElements.resize(ElementCount());
    for (int Element = 0; Element < ElementCount(); ++Element)
        FClusterElements[Next[FClusters[Element]]++] = Element;
}

std::span<const std::int32_t> TMesh::ElementsOfCluster(int Cluster) const
{
    // The starts reach only to the highest cluster that had an element left, so a later cluster
    // gets an empty range, not an error.
    if (Cluster < 0 || std::size_t(Cluster) + 1 >= FClusterStarts.size())
        return {};
    return std::span(FClusterElements)
        .subspan(FClusterStarts[Cluster], FClusterStarts[Cluster + 1] - FClusterStarts[Cluster]);
}

namespace {
// Interpolates ValueOf(Node) of the surrounding nodes to the middle of a side face or structure.
template <typename F> auto MiddleOf(const TShapeArray& Weights, const std::int32_t* Nodes, F ValueOf)
{
    // The type of the product is a plain value even where ValueOf returns a reference. Nodes with
    // weight 0 are never looked up: AddCentreNode passes only eight nodes for fifteen weights.
    decltype(0. * ValueOf(0)) Result{};
    for (std::size_t Local = 0; Local < Weights.size(); ++Local)
        if (Weights[Local] != 0)
            Result += Weights[Local] * ValueOf(Nodes[Local]);
    return Result;
}
} // namespace

// Results are extrapolated to a wedge's 15 nodes and to the middles of its side faces. Two wedges share the
// node of the face between them.
void TMesh::CreateMiddleNodes()
{
    constexpr int FirstSideFace = 6;
    const auto& Middles = FElementType->ShapeFunctions->SideMiddleValues;
    const auto CreatedNode = [this](int Element, int Face) -> std::int32_t& {
        return FConnectivity[std::size_t(Element) * FElementType->TotalNrNodes + FElementType->NrNodes +
                             Face];
    };
    for (int Element = 0; Element < ElementCount(); ++Element) {
        // Stays valid in the loop, since AddNode extends the arrays per node but not
        // FConnectivity.
        const std::int32_t* Nodes = ElementNodes(Element).data();
        for (int Face = 0; Face < std::ssize(Middles); ++Face) {
            const int Side = FirstSideFace + Face;
            // A side face collapsed to a line has no shape data and keeps its -1. A face whose
            // node was already created from the neighbouring wedge is skipped as well.
            const bool IsLine = !TSoilElem(*this, Element).SideShapeData(Side);
            if (IsLine || CreatedNode(Element, Face) >= 0)
                continue;
            const int Created =
                AddNode(MiddleOf(Middles[Face], Nodes, [this](int Node) { return FCoords[Node]; }));
            CreatedNode(Element, Face) = Created;
            ++FMiddleNodeCount;

            // The neighbour gets the same node, so that the face has one value. SideTowards
            // returns 0 if it finds no side, which gives 0 - 6 = -6 and is rejected, like any side
            // below 6.
            if (const int Other = AdjacentElement(Element, Side); Other >= 0)
                if (const int OtherFace = SideTowards(Other, Element) - FirstSideFace;
                    OtherFace >= 0 && CreatedNode(Other, OtherFace) < 0)
                    CreatedNode(Other, OtherFace) = Created;
        }
    }
    // AddNode marks a new node as not belonging to soil; the middle nodes do belong to it.
    std::fill(FIsSoilNode.begin() + FFileNodeCount, FIsSoilNode.end(), 1);
}

// --- Nodes

int TMesh::AddNode(const TSvkPoint& Coord)
{
    // Updated coordinates start at the original position. The arrays per node must keep equal
    // lengths, because one index serves them all.
    FCoords.push_back(Coord);
    if (HasUpdatedCoords())
        FUpdatedCoords.push_back(Coord);
    FIsSoilNode.push_back(0);
    FBounds.ExpandToContain(Coord);
    return NodeCount() - 1;
}

int TMesh::AddCentreNode(const std::array<std::int32_t, 8>& Around)
{
    const int Node =
        AddNode(MiddleOf(CentreWeights, Around.data(), [this](int Other) { return FCoords[Other]; }));
    // The surrounding nodes are remembered so that CompleteCreatedNodes can interpolate results to
    // this node later.
    FCentreNodes.push_back({Node, Around});
    return Node;
}

void TMesh::TruncateNodes(int Count)
{
    // Nodes that elements or centre nodes rely on cannot be cut off. With 100 file nodes, 20
    // middle nodes and no centre nodes, a Count of 50 becomes 120. Centre nodes are appended in
    // ascending order, so the last one sets the limit.
    const int KeptCount =
        FCentreNodes.empty() ? FFileNodeCount + FMiddleNodeCount : FCentreNodes.back().Node + 1;
    Count = std::clamp(Count, KeptCount, NodeCount());
    FCoords.resize(Count);
    FIsSoilNode.resize(Count);
    if (HasUpdatedCoords())
        FUpdatedCoords.resize(Count);
    // Bounds can only expand, so they are built anew from the nodes that remain.
    FBounds.Clear();
    FBounds.ExpandToContain(FCoords);
}

void TMesh::SetUpdatedCoords(std::vector<TSvkPoint> Coords)
{
    // An empty list removes the updated coordinates. A longer list than the mesh is cut; a shorter
    // one is filled up with original positions, so 100 values for 120 nodes take the last 20 from
    // FCoords.
    if (!Coords.empty()) {
        const std::size_t Given = std::min(Coords.size(), FCoords.size());
        Coords.resize(Given);
        Coords.insert(Coords.end(), FCoords.begin() + Given, FCoords.end());
    }
    FUpdatedCoords = std::move(Coords);
    static_assert(sizeof(TSvkPoint) == 3 * sizeof(double));
    // The points are passed as a flat row of doubles, three per node, which the assertion on their
    // size permits. Created nodes then follow the nodes around them.
    if (HasUpdatedCoords())
        CompleteCreatedNodes({&FUpdatedCoords[0].X, 3 * FUpdatedCoords.size()}, 3);
}

std::span<TSvkPoint> TMesh::EditUpdatedCoords()
{
    if (!HasUpdatedCoords())
        FUpdatedCoords = FCoords;
    return FUpdatedCoords;
}

// Values holds ValuesPerNode numbers for each node in turn: with 3 per node, value 2 of node 7 is
// at 7 * 3 + 2 = 23. Entries of created nodes are overwritten in place. Elements, if given, limits
// the middle nodes to those elements, but not the centre nodes.
void TMesh::CompleteCreatedNodes(std::span<double> Values, int ValuesPerNode,
                                 const std::vector<int>* Elements) const
{
    Q_ASSERT(std::ssize(Values) >= qint64(FFileNodeCount + FMiddleNodeCount) * ValuesPerNode);
    const auto Complete = [&](int Created, const TShapeArray& Weights, const std::int32_t* Nodes) {
        for (int Index = 0; Index < ValuesPerNode; ++Index) {
            const auto ValueOf = [&](int Node) -> double& {
                return Values[std::size_t(Node) * ValuesPerNode + Index];
            };
            ValueOf(Created) = MiddleOf(Weights, Nodes, ValueOf);
        }
    };
    const auto& Middles = FElementType->ShapeFunctions->SideMiddleValues;
    const int Count = FMiddleNodeCount == 0 ? 0 : Elements ? int(Elements->size()) : ElementCount();
    for (int Index = 0; Index < Count; ++Index) {
        const std::int32_t* Nodes = AllElementNodes(Elements ? (*Elements)[Index] : Index).data();
        for (int Face = 0; Face < std::ssize(Middles); ++Face)
            if (const int Created = Nodes[FElementType->NrNodes + Face]; Created >= 0)
                Complete(Created, Middles[Face], Nodes);
    }
    // Centre nodes come last, so that one with middle nodes around it reads finished values.
    for (const TCentreNode& Centre : FCentreNodes)
        Complete(Centre.Node, CentreWeights, Centre.Around.data());
}

void TMesh::MarkSoilNodes()
{
    std::ranges::fill(FIsSoilNode, 0);
    // Elements in different ranges share nodes, so the stores are atomic. Relaxed order is enough
    // because every thread writes the same 1.
    ParallelFor(ElementCount(), [this](std::int64_t First, std::int64_t End) {
        for (int Element = int(First); Element < End; ++Element)
            if (IsActive(Element))
                for (const int Node : AllElementNodes(Element))
                    if (Node >= 0)
                        std::atomic_ref(FIsSoilNode[Node]).store(1, std::memory_order_relaxed);
    });
}

// --- Elements

int TMesh::SideTowards(int Element, int Other) const
{
    // The highest side wins if two sides adjoin the same element. 0 means that Other is no
    // neighbour, and callers test for it.
    for (int Side = FElementType->FirstSide + FElementType->SideCount - 1; Side >= FElementType->FirstSide;
         --Side)
        if (AdjacentElement(Element, Side) == Other)
            return Side;
    return 0;
}

void TMesh::SetAllActive(bool Value)
{
    for (int Element = 0; Element < ElementCount(); ++Element)
        SetActive(Element, Value);
}

// --- Stress points

void TMesh::SetPlasticity(int StressPoint, int Code)
{
    Q_ASSERT(IsValidIndex(StressPoint, StressPointCount()));
    // A code that ReadPlasticCode does not accept leaves the stored value as it was.
    if (const auto Valid = ReadPlasticCode(Code))
        FPlasticity[StressPoint] = *Valid;
}

void TMesh::ResetStepData()
{
    // Elements are inactive after this, whereas SetElements starts them active. Nodes, neighbours
    // and fingerprint stay.
    SetAllActive(false);
    SetUpdatedCoords({});
    std::ranges::fill(FPlasticity, 0);
    std::ranges::fill(FPlasticHistory, 0);
}

void TMesh::SetStressPointCoords(std::span<const double> X, std::span<const double> Y)
{
    Q_ASSERT(std::ssize(X) == StressPointCount() && Y.size() == X.size());
    constexpr double RelativeRoundOff = 1e-6; // of the element's size; files in text form have few digits
    // Old offsets go first, so that none remain when the given positions agree with the computed
    // ones.
    FStressPointOffsets.clear();
    std::vector<TSvkPoint> Offsets(X.size());
    std::atomic<bool> Differ = false;
    ParallelFor(StressPointCount(), [&](std::int64_t First, std::int64_t End) {
        for (int Index = int(First); Index < End; ++Index) {
            const TStressPoint Point = StressPoint(Index);
            const TSvkPoint Computed = Point.Coord();
            // Squares are compared, with the determinant as the square of the element's size: for
            // a determinant of 4 the size is 2 and a distance above 2e-6 counts. A position that
            // is not finite keeps offset 0.
            const double DX = X[Index] - Computed.X, DY = Y[Index] - Computed.Y, Square = DX * DX + DY * DY;
            if (std::isfinite(Square) &&
                Square > RelativeRoundOff * RelativeRoundOff * std::abs(Det(Point.ElementIndex()))) {
                Offsets[Index] = {DX, DY, 0};
                Differ.store(true, std::memory_order_relaxed);
            }
        }
    });
    // Offsets are stored for all stress points or for none, with zeros where the positions agree.
    if (Differ)
        FStressPointOffsets = std::move(Offsets);
}

std::size_t TMesh::MemoryUsed() const
{
    // Counts the reserved capacity, not the size. sizeof does not evaluate its operand, so empty
    // vectors are no problem.
    const auto Bytes = [](const auto&... Vectors) {
        return ((Vectors.capacity() * sizeof(Vectors[0])) + ...);
    };
    return Bytes(FCoords, FUpdatedCoords, FIsSoilNode, FCentreNodes, FConnectivity, FNeighbours, FClusters,
                 FFlags, FDet, FClusterElements, FClusterStarts, FStressPointOffsets, FPlasticity,
                 FPlasticHistory);
}
