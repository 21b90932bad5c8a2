/*
 * Ties a mesh and a node index into one small value and looks up positions and flags in the mesh,
 * so it must not outlive that mesh.
 */
#pragma once

#include "model/mesh/Mesh.h"

// Accessor for one node: the mesh and an index. A default-constructed one means "no node" and converts to
// false.
class TNode
{
public:
    TNode() = default;
    TNode(const TMesh& Mesh, int Index) : FMesh(&Mesh), FIndex(Index) {}

    explicit operator bool() const { return FIndex >= 0; }
    int Index() const { return FIndex; }
    int Number() const { return FIndex + 1; }

    const TMesh& Mesh() const { return *FMesh; }
    const TSvkPoint& Coord() const { return FMesh->Coords()[FIndex]; }
    const TSvkPoint& UpdatedCoord() const { return FMesh->UpdatedCoords()[FIndex]; }
    const TSvkPoint& Coord(bool IsUpdatedMesh) const { return FMesh->Coords(IsUpdatedMesh)[FIndex]; }

    bool IsSoilNode() const { return FMesh->IsSoilNode(FIndex); }
    bool IsSoilMiddleNode() const { return FMesh->IsSoilMiddleNode(FIndex); }

    // Compares the mesh's address too, so equal indices in two meshes are different nodes.
    friend bool operator==(const TNode&, const TNode&) = default;

private:
    const TMesh* FMesh = nullptr;
    int FIndex = -1;
};

// Every negative index, such as the -1 that FindNode returns for an unknown number, becomes the
// empty accessor.
inline TNode TMesh::Node(int Index) const
{
    Q_ASSERT(Index < NodeCount());
    return Index < 0 ? TNode() : TNode(*this, Index);
}
