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

// The mesh can't be used; the text says which element or node is at fault.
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
// TNode, TSoilElem and TStressPoint (Node.h, SoilElem.h, StressPoint.h) answer for one entity. They are
// values made from the mesh and an index, free to copy; loops over millions read the arrays.
//
// Nodes stand in this order: those of the mesh file, the middle nodes that Finish creates on the side faces
// of wedges, the centres of structures (both stay for good), and nodes that live for one step only (AddNode,
// TruncateNodes).
class TMesh
{
public:
    // --- Filling, by the loaders

    // Fails with "ElType Not set" for a number of nodes that no element has. Empties the mesh.
    void SetElementType(int NodesPerElement, bool Is3D);
    void SetNodes(std::vector<TSvkPoint> Coords);
    // NodeNumbers: as in the file, NrNodes per element, element after element. ClusterIndices: one per
    // element. A number that names no node fails with a message that names the element.
    void SetElements(std::span<const std::int32_t> NodeNumbers, std::vector<std::int32_t> ClusterIndices);
    // Takes out collapsed elements (the others move up, and with them their numbers), finds neighbours,
    // measures, tests and completes the rest. Until then there are no neighbours and no determinants.
    void Finish();

    // Appends a node for the current step and answers its index; TruncateNodes drops all from Count on.
    int AddNode(const TSvkPoint& Coord);
    void TruncateNodes(int Count);
    // A node in the middle of eight others: four corners, then the nodes between them. It stays for good.
    int AddCentreNode(const std::array<std::int32_t, 8>& Around);
    // How much each of the eight counts there, for places as for values.
    static constexpr TShapeArray CentreWeights{-0.25, -0.25, -0.25, -0.25, 0.5, 0.5, 0.5, 0.5};

    // --- Nodes

    int NodeCount() const { return static_cast<int>(FCoords.size()); }
    // Nodes of the mesh file alone, the ones that the kernel's result files speak of.
    int FileNodeCount() const { return FFileNodeCount; }
    TNode Node(int Index) const;
    // Index of the node with a number, -1 when there is none.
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
    // One position per node. Nodes beyond the end keep their coordinate, created ones follow the others.
    // Empty: back to the undeformed mesh.
    void SetUpdatedCoords(std::vector<TSvkPoint> Coords);

    // A middle node that the program created on a wedge's side face.
    bool IsSoilMiddleNode(int Node) const
    {
        return Node >= FFileNodeCount && Node < FFileNodeCount + FMiddleNodeCount;
    }
    // Gives those and the centres of structures values that follow from the nodes around. ValuesPerNode for
    // every node.
    void CompleteCreatedNodes(std::span<double> Values, int ValuesPerNode) const;
    // The node belongs to an active soil element (to any, before activity is known).
    bool IsSoilNode(int Node) const
    {
        Q_ASSERT(IsValidIndex(Node, NodeCount()));
        return FIsSoilNode[Node] != 0;
    }
    // Brings IsSoilNode up to date after activity changed.
    void MarkSoilNodes();

    const TBox& Bounds() const { return FBounds; }

    // --- Soil elements

    // What all elements have in common.
    const TElementTraits& ElementType() const { return *FElementType; }
    int ElementCount() const { return static_cast<int>(FFlags.size()); }
    TSoilElem Element(int Index) const;
    // Index of the element with a number, -1 when there is none.
    int FindElement(int Number) const { return Number >= 1 && Number <= ElementCount() ? Number - 1 : -1; }

    // The element's own nodes, in the element type's order.
    std::span<const std::int32_t> ElementNodes(int Element) const
    {
        Q_ASSERT(IsValidIndex(Element, ElementCount()));
        return {FConnectivity.data() + std::size_t(Element) * FElementType->TotalNrNodes,
                std::size_t(FElementType->NrNodes)};
    }
    // With the created middle nodes; -1 where a side face has none because it collapsed.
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
    // The side code by which Element sees Other, the highest if there are several; 0 when they aren't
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
    // Some of the element's nodes are the same.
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
    // From the computed position to the file's.
    TSvkPoint StressPointOffset(int StressPoint) const
    {
        Q_ASSERT(IsValidIndex(StressPoint, StressPointCount()));
        return FStressPointOffsets.empty() ? TSvkPoint() : FStressPointOffsets[StressPoint];
    }

    // The kernel's code for plastic points: 0 to 5 and 11 to 15. The sign is dropped; any other code changes
    // nothing.
    int Plasticity(int StressPoint) const
    {
        Q_ASSERT(IsValidIndex(StressPoint, StressPointCount()));
        return FPlasticity[StressPoint];
    }
    void SetPlasticity(int StressPoint, int Code);
    // What the point went through up to this step, one bit per state.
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

    // Forgets what belongs to one step: activity, deformed positions, plastic points.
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
