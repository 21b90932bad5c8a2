#pragma once

#include "model/mesh/Mesh.h"
#include "storage/quantities/PlasticPoints.h"

// One stress point of a soil element, as a value: the mesh and an index. Its place follows from the element's
// nodes, unless the mesh file says otherwise.
class TStressPoint
{
public:
    TStressPoint() = default;
    TStressPoint(const TMesh& Mesh, int Index) : FMesh(&Mesh), FIndex(Index) {}

    explicit operator bool() const { return FIndex >= 0; }
    int Index() const { return FIndex; }
    int Number() const { return FIndex + 1; }

    // Which element it belongs to, and which of that element's stress points it is (from 0).
    int ElementIndex() const { return FIndex / FMesh->ElementType().NrStressPoints; }
    int LocalIndex() const { return FIndex % FMesh->ElementType().NrStressPoints; }

    TSvkPoint Coord(bool IsUpdatedMesh = false) const;
    TSvkPoint UpdatedCoord() const { return Coord(true); }

    int IPL() const { return FMesh->Plasticity(FIndex); }
    TPlasticPointSet IPLHistory() const;
    bool IsInaccuratePlasticPoint() const { return IsInaccuratePlasticCode(IPL()); }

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
