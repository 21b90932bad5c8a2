#pragma once

#include "core/ValidIndex.h"
#include "model/mesh/Node.h"
#include "model/mesh/StressPoint.h"

#include <optional>
#include <utility>
#include <vector>

// The position of an element relative to a horizontal plane.
enum TWorkplanePos : std::uint8_t { wppAboveWorkplane, wppUnderWorkplane, wppNotOnWorkplane };

// Accessor for one soil element: the mesh and an index. What depends on the element type comes from
// TElementTraits. For its cluster and material, see TDataModel::ClusterOf.
class TSoilElem
{
public:
    TSoilElem() = default;
    TSoilElem(const TMesh& Mesh, int Index) : FMesh(&Mesh), FIndex(Index) {}

    explicit operator bool() const { return FIndex >= 0; }
    const TMesh& Mesh() const { return *FMesh; }
    int Index() const { return FIndex; }
    int Number() const { return FIndex + 1; }

    // --- Topology
    const TElementTraits& Type() const { return FMesh->ElementType(); }
    int NrNodes() const { return Type().NrNodes; }
    int TotalNrNodes() const { return Type().TotalNrNodes; }
    int NrStressPoints() const { return Type().NrStressPoints; }
    // Local is below TotalNrNodes. Returns no node for the middle of a wedge's collapsed face.
    TNode Node(int Local) const
    {
        Q_ASSERT(IsValidIndex(Local, TotalNrNodes()));
        return FMesh->Node(FMesh->AllElementNodes(FIndex)[Local]);
    }
    // Local index of a node, or -1 if it is not in this element.
    int LocalIndexOf(const TNode& Node) const;
    TStressPoint StressPoint(int Local) const
    {
        Q_ASSERT(IsValidIndex(Local, NrStressPoints()));
        return {*FMesh, FIndex * NrStressPoints() + Local};
    }
    // The stress point nearest a corner node; none for other nodes.
    TStressPoint StressPointForNode(const TNode& Node) const;
    int ClusterIndex() const { return FMesh->ClusterOf(FIndex); }

    // --- State
    bool IsActive() const { return FMesh->IsActive(FIndex); }
    bool IsDegenerated() const { return FMesh->IsDegenerated(FIndex); }
    bool IsCurved() const { return FMesh->IsCurved(FIndex); }

    // --- Sides, by side code
    TSoilElem AdjacentElement(int Side) const
    {
        const int Other = FMesh->AdjacentElement(FIndex, Side);
        return Other < 0 ? TSoilElem() : TSoilElem(*FMesh, Other);
    }
    // The side's nodes as local indices; null if there is no such side or it collapsed to a line.
    const TShapeData* SideShapeData(int Side) const;

    // --- Geometry
    // The volume; for triangles TWICE the area.
    double Det(bool IsUpdatedMesh = false) const;
    TSvkPoint CenterPoint() const;
    // Points on the border belong to the element. Curved sides count as straight.
    bool ContainsPoint(const TSvkPoint& P) const;
    // The local coordinates of a point, or nullopt if it lies outside. A wedge always returns a position.
    std::optional<TLocalPos> PointFactors(const TSvkPoint& P) const;
    // The same for a deformed element. Coords: a position for every entry of Type().ShapeData->Locations.
    std::optional<TLocalPos> DeformedPointFactors(std::span<const TSvkPoint> Coords,
                                                  const TSvkPoint& P) const;
    TSvkPoint PositionAt(const TLocalPos& Local, bool IsUpdatedMesh = false) const;

    // Computed from the nodes on each call. The mesh caches the results (Det, IsDegenerated, IsCurved) and
    // removes collapsed elements.
    double MeasureDet(bool IsUpdatedMesh) const;
    bool TestCollapsed() const;
    bool TestDegenerated() const;
    bool TestCurved() const;

    // --- Quality of the shape: 1 is perfect, 0 is flat
    double LengthQuality(bool IsUpdatedMesh) const;
    double AreaQuality(bool IsUpdatedMesh) const;
    double AngleQuality(bool IsUpdatedMesh) const;
    double QQuality(bool IsUpdatedMesh) const;
    double VolumeQQuality(bool IsUpdatedMesh) const;
    // How far the sharpest edge bends at its middle node: 0 straight, at most 2.
    double MaxCurve() const;
    bool IsInsideOut() const;

    // --- Horizontal planes
    TWorkplanePos TestOnWorkplane(double Level) const;
    // Local indices of the stress points to show on the plane; all of them when the level is NaN.
    std::vector<int> WorkplaneStressPoints(double Level) const;

    friend bool operator==(const TSoilElem&, const TSoilElem&) = default;

private:
    const TMesh* FMesh = nullptr;
    int FIndex = -1;
};

inline TSoilElem TMesh::Element(int Index) const
{
    Q_ASSERT(Index < ElementCount());
    return Index < 0 ? TSoilElem() : TSoilElem(*this, Index);
}
