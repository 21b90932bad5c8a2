#pragma once

#include "model/mesh/Mesh.h"
#include "storage/quantities/PlasticPoints.h"

// Accessor for one soil stress point: the mesh and an index. Its position is computed from the element's
// nodes, unless the mesh file gives another.
class TStressPoint
{
public:
    TStressPoint() = default;
    TStressPoint(const TMesh& Mesh, int Index) : FMesh(&Mesh), FIndex(Index) {}

    explicit operator bool() const { return FIndex >= 0; }
    int Index() const { return FIndex; }
    int Number() const { return FIndex + 1; }

    // Its element, and its index within that element (from 0).
    int ElementIndex() const { return FIndex / FMesh->ElementType().NrStressPoints; }
    int LocalIndex() const { return FIndex % FMesh->ElementType().NrStressPoints; }

    TSvkPoint Coord(bool IsUpdatedMesh = false) const;
    TSvkPoint UpdatedCoord() const { return Coord(true); }

    int IPL() const { return FMesh->Plasticity(FIndex); }
    TPlasticPointSet IPLHistory() const;

    friend bool operator==(const TStressPoint&, const TStressPoint&) = default;

private:
    const TMesh* FMesh = nullptr;
    int FIndex = -1;
};

inline TStressPoint TMesh::StressPoint(int Index) const
{
    Q_ASSERT(Index < StressPointCount());
    return Index < 0 ? TStressPoint() : TStressPoint(*this, Index);
}
