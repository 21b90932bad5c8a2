#pragma once

#include "core/ValidIndex.h"
#include "core/math/Box.h"
#include "core/math/SvkPoint.h"
#include "model/elements/ElementType.h"
#include "platform/SvkException.h"

#include <cstdint>
#include <span>
#include <vector>

class TNode;
class TSoilElem;
class TStressPoint;

// The mesh is unusable; the message names the faulty element or node.
class EMesh : public ESvkException
{
    using ESvkException::ESvkException;
};

// The finite-element mesh of a project: nodes, soil elements and their stress points, as flat arrays.
//
// Inside the program nodes, elements, stress points and clusters are INDICES, counted from 0; -1 is none. The
// user, the kernel's files and the result texts see NUMBERS, counted from 1: number = index + 1, always.
// Stress point k of element e has the index e * NrStressPoints + k.
//
// TNode, TSoilElem and TStressPoint (Node.h, SoilElem.h, StressPoint.h) are accessors for one entity: cheap
// values of (mesh, index). Loops over the whole mesh read the arrays directly.
//
// Node order: the nodes of the mesh file, the middle nodes that Finish creates on the side faces of wedges,
// the centre nodes of structures (all permanent), then nodes that exist for one step only (AddNode,
// TruncateNodes).
class TMesh
{
public:
    // --- Filling, by the loaders

    // Clears the mesh. Throws "ElType Not set" for an unsupported node count.
    void SetElementType(int NodesPerElement, bool Is3D);
    void SetNodes(std::vector<TSvkPoint> Coords);
    // NodeNumbers: NrNodes per element, as in the file. ClusterIndices: one per element. Throws EMesh, naming
    // the element, for an invalid node number.
    void SetElements(std::span<const std::int32_t> NodeNumbers, std::vector<std::int32_t> ClusterIndices);
    // Removes collapsed elements (renumbering the rest), finds neighbours, computes determinants and flags,
    // and creates middle nodes. Neighbours and determinants are not available before this call.
    void Finish();

    // AddNode appends a node for the current step and returns its index. TruncateNodes drops the nodes from
    // index Count on.
    int AddNode(const TSvkPoint& Coord);
    void TruncateNodes(int Count);
    // Adds a permanent node at the centre of eight others: four corners, then four mid-side nodes.
    int AddCentreNode(const std::array<std::int32_t, 8>& Around);
    // The weights of those eight nodes at the centre, for positions and for values.
    static constexpr TShapeArray CentreWeights{-0.25, -0.25, -0.25, -0.25, 0.5, 0.5, 0.5, 0.5};

    // --- Nodes

    int NodeCount() const { return static_cast<int>(FCoords.size()); }
    // The number of nodes in the mesh file; result files cover only these.
    int FileNodeCount() const { return FFileNodeCount; }
    TNode Node(int Index) const;
    // Index of the node with this number, or -1.
    int FindNode(int Number) const { return Number >= 1 && Number <= NodeCount() ? Number - 1 : -1; }

    std::span<const TSvkPoint> Coords() const { return FCoords; }
    // Positions in the deformed mesh; the undeformed ones while the step has none.
    std::span<const TSvkPoint> UpdatedCoords() const
    {
        return FUpdatedCoords.empty() ? FCoords : FUpdatedCoords;
    }
    std::span<const TSvkPoint> Coords(bool IsUpdatedMesh) const
    {
        return IsUpdatedMesh ? UpdatedCoords() : Coords();
    }
    bool HasUpdatedCoords() const { return !FUpdatedCoords.empty(); }
    // One position per node. Nodes beyond the end of Coords stay undeformed, and created nodes are
    // interpolated. An empty vector restores the undeformed mesh.
    void SetUpdatedCoords(std::vector<TSvkPoint> Coords);
    // For moving single nodes; the caller completes the created ones. Starts from the undeformed mesh.
    std::span<TSvkPoint> EditUpdatedCoords();

    // Whether the program created this node on a wedge's side face.
    bool IsSoilMiddleNode(int Node) const
    {
        return Node >= FFileNodeCount && Node < FFileNodeCount + FMiddleNodeCount;
    }
    // Interpolates the values of created middle and centre nodes from the surrounding nodes. Values holds
    // ValuesPerNode entries per node. With a list of elements, the middle nodes of the others are left out.
    void CompleteCreatedNodes(std::span<double> Values, int ValuesPerNode,
                              const std::vector<int>* Elements = nullptr) const;
    // Whether the node belongs to an active soil element (to any element, before activity is known).
    bool IsSoilNode(int Node) const
    {
        Q_ASSERT(IsValidIndex(Node, NodeCount()));
        return FIsSoilNode[Node] != 0;
    }
    // Updates IsSoilNode after element activity changed.
    void MarkSoilNodes();

    const TBox& Bounds() const { return FBounds; }
    // Of the mesh file's nodes and elements, the same in every step.
    const QString& Fingerprint() const { return FFingerprint; }

    // --- Soil elements

    // What all elements have in common.
    const TElementTraits& ElementType() const { return *FElementType; }
    int ElementCount() const { return static_cast<int>(FFlags.size()); }
    TSoilElem Element(int Index) const;
    // Index of the element with this number, or -1.
    int FindElement(int Number) const { return Number >= 1 && Number <= ElementCount() ? Number - 1 : -1; }

    // The element's own nodes, in the element type's order.
    std::span<const std::int32_t> ElementNodes(int Element) const
    {
        Q_ASSERT(IsValidIndex(Element, ElementCount()));
        return {FConnectivity.data() + std::size_t(Element) * FElementType->TotalNrNodes,
                std::size_t(FElementType->NrNodes)};
    }
    // The same plus the created middle nodes, which are -1 on a collapsed side face.
    std::span<const std::int32_t> AllElementNodes(int Element) const
    {
        Q_ASSERT(IsValidIndex(Element, ElementCount()));
        return {FConnectivity.data() + std::size_t(Element) * FElementType->TotalNrNodes,
                std::size_t(FElementType->TotalNrNodes)};
    }
    // The element across a side (by side code), -1 at the border of the mesh.
    int AdjacentElement(int Element, int Side) const
    {
        Q_ASSERT(IsValidIndex(Element, ElementCount()));
        return FElementType->SupportsSideType(Side)
                   ? FNeighbours[std::size_t(Element) * FElementType->SideCount + Side -
                                 FElementType->FirstSide]
                   : -1;
    }
    // The code of the side of Element that faces Other (the highest, if several do); 0 if they are not
    // neighbours.
    int SideTowards(int Element, int Other) const;

    int ClusterOf(int Element) const
    {
        Q_ASSERT(IsValidIndex(Element, ElementCount()));
        return FClusters[Element];
    }
    // Elements of one cluster in the order of their numbers.
    std::span<const std::int32_t> ElementsOfCluster(int Cluster) const;

    // Active: exists in the current step. All elements start active.
    bool IsActive(int Element) const { return Has(Element, flActive); }
    void SetActive(int Element, bool Value) { Set(Element, flActive, Value); }
    void SetAllActive(bool Value);
    // Whether the element uses a node more than once.
    bool IsDegenerated(int Element) const { return Has(Element, flDegenerated); }
    bool IsCurved(int Element) const { return Has(Element, flCurved); }
    // The volume; for triangles TWICE the area.
    double Det(int Element) const
    {
        Q_ASSERT(IsValidIndex(Element, ElementCount()));
        return FDet[Element];
    }

    // --- Soil stress points

    int StressPointCount() const { return ElementCount() * FElementType->NrStressPoints; }
    TStressPoint StressPoint(int Index) const;
    int FindStressPoint(int Number) const
    {
        return Number >= 1 && Number <= StressPointCount() ? Number - 1 : -1;
    }

    // Where the 2D mesh file puts its stress points, one value per point. The positions are kept only if some
    // differ from those computed from the elements, as when the kernel numbers them in another order.
    void SetStressPointCoords(std::span<const double> X, std::span<const double> Y);
    // The file's position minus the computed one.
    TSvkPoint StressPointOffset(int StressPoint) const
    {
        Q_ASSERT(IsValidIndex(StressPoint, StressPointCount()));
        return FStressPointOffsets.empty() ? TSvkPoint() : FStressPointOffsets[StressPoint];
    }

    // The plastic-point code (PlasticPoints.h). SetPlasticity takes the file's value and ignores an invalid
    // one.
    int Plasticity(int StressPoint) const
    {
        Q_ASSERT(IsValidIndex(StressPoint, StressPointCount()));
        return FPlasticity[StressPoint];
    }
    void SetPlasticity(int StressPoint, int Code);
    // The states that the point has been in up to this step; see PlasticHistoryBit.
    std::uint16_t PlasticHistory(int StressPoint) const
    {
        Q_ASSERT(IsValidIndex(StressPoint, StressPointCount()));
        return FPlasticHistory[StressPoint];
    }
    void SetPlasticHistory(int StressPoint, std::uint16_t States)
    {
        Q_ASSERT(IsValidIndex(StressPoint, StressPointCount()));
        FPlasticHistory[StressPoint] = States;
    }

    // --- Change of step

    // Clears the data of one step: activity, deformed positions, plastic points.
    void ResetStepData();

    std::size_t MemoryUsed() const;

private:
    enum TElementFlag : std::uint8_t { flActive = 1, flCollapsed = 2, flDegenerated = 4, flCurved = 8 };

    bool Has(int Element, TElementFlag Flag) const
    {
        Q_ASSERT(IsValidIndex(Element, ElementCount()));
        return (FFlags[Element] & Flag) != 0;
    }
    void Set(int Element, TElementFlag Flag, bool Value)
    {
        Q_ASSERT(IsValidIndex(Element, ElementCount()));
        FFlags[Element] = static_cast<std::uint8_t>(Value ? FFlags[Element] | Flag : FFlags[Element] & ~Flag);
    }
    void TestElements();
    void RemoveCollapsedElements();
    void GroupByCluster();
    void CreateMiddleNodes();
    QString MakeFingerprint() const;

    const TElementTraits* FElementType = &TElementTraits::Find(10, true);

    std::vector<TSvkPoint> FCoords;
    std::vector<TSvkPoint> FUpdatedCoords;
    std::vector<std::uint8_t> FIsSoilNode;
    int FFileNodeCount = 0;
    int FMiddleNodeCount = 0;
    struct TCentreNode
    {
        int Node;
        std::array<std::int32_t, 8> Around;
    };
    std::vector<TCentreNode> FCentreNodes;
    TBox FBounds;
    QString FFingerprint;

    std::vector<std::int32_t> FConnectivity; // TotalNrNodes node indices per element
    std::vector<std::int32_t> FNeighbours;   // SideCount element indices per element
    std::vector<std::int32_t> FClusters;
    std::vector<std::uint8_t> FFlags;
    std::vector<double> FDet;
    std::vector<std::int32_t> FClusterElements; // element indices, cluster after cluster ...
    std::vector<std::int32_t> FClusterStarts;   // ... and where each cluster starts

    std::vector<TSvkPoint> FStressPointOffsets;
    std::vector<std::uint8_t> FPlasticity;
    std::vector<std::uint16_t> FPlasticHistory;
};
