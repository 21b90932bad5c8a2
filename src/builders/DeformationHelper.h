#pragma once

#include "model/mesh/SoilElem.h"
#include "results/ResultQuery.h"

class TDisplayManager;

// Where a view draws nodes and stress points: their coordinates, moved by the connectivity offset, the scaled
// deformation or the updated mesh, and by the explosion. Nodes and elements are indices. It reads the result
// buffers directly, so a position is cheap enough to ask for at every corner. Thread-safe.
class TDeformationHelper
{
public:
    // Valid until the results or the kind of plot change.
    TDeformationHelper(const TResultData& Results, const TDisplayManager& DisplayManager);

    // ---- Not exploded ----
    // The offset draws the two sides of interfaces and connections apart; plates and beams have their own.
    TSvkPoint GetNodePosition(int Node, bool UseConnectivityOffset = false,
                              const TStructure* Structure = nullptr) const
    {
        return UseConnectivityOffset || FIsDeformed ? MovedNode(Node, UseConnectivityOffset, Structure)
                                                    : FCoords[Node];
    }
    TSvkPoint GetStressPointPosition(const TStressPoint& StressPoint) const;
    // Where the node is in the state that the view shows, with a deformation at its true scale.
    TSvkPoint GetTrueNodePosition(int Node) const;
    // Where a displacement begins that the view shows at a drawn position: an updated mesh has moved by it
    // already. Shown is the displayed vector.
    TSvkPoint BeforeShownDisplacement(const TSvkPoint& Position, const TSvkPoint& Shown) const
    {
        return Position - FMovementPerShown * Shown;
    }

    // ---- Exploded with their cluster, or shrunk towards its centre ----
    // Element may be -1, for the position without explosion.
    TSvkPoint GetSoilNodePosition(int Element, int Node, bool UseConnectivityOffset = false) const
    {
        return ExplodedWithSoil(Element, GetNodePosition(Node, UseConnectivityOffset));
    }
    TSvkPoint GetSoilStressPointPosition(const TStressPoint& StressPoint) const
    {
        return ExplodedWithSoil(StressPoint.ElementIndex(), GetStressPointPosition(StressPoint));
    }
    TSvkPoint ExplodedWithSoil(int Element, const TSvkPoint& Position) const
    {
        return FExplodes && Element >= 0 ? MovedWithCluster(Element, Position) : Position;
    }

    // ---- Exploded, but never shrunk ----
    TSvkPoint GetStructureNodePosition(const TStructure& Structure, int Node,
                                       bool UseConnectivityOffset = false) const;
    // The unit normal of a plate at one of its nodes.
    TSvkPoint GetDeformedPlateNodeNormal(const TStructure& Plate, int Node) const;
    // For what belongs to no element, such as cluster borders: each point moves by itself.
    TSvkPoint Exploded(const TSvkPoint& Position) const { return Position + ExplosionOffset(Position); }

private:
    TSvkPoint MovedNode(int Node, bool UseConnectivityOffset, const TStructure* Structure) const;
    TSvkPoint MovedWithCluster(int Element, const TSvkPoint& Position) const;
    TSvkPoint ExplosionOffset(const TSvkPoint& Center) const;
    TSvkPoint ShownDisplacement(int Node) const;
    TSvkPoint BeforeDisplacement(const TSvkPoint& Position, const TSvkPoint& Displacement) const;

    const TResultData& FResults;
    const TDisplayManager& FDisplayManager;
    const bool FIsDeformed;
    const bool FIsUpdatedMesh;
    const bool FExplodes;           // 2D soil is never drawn exploded, so nothing on it is
    const double FMovementPerShown; // 0 if the drawn mesh has not moved by what is shown
    const std::span<const TSvkPoint> FCoords;
    const std::span<const double> FDisplacements;
};
