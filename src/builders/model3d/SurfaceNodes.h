#pragma once

#include "builders/model3d/OuterFaces.h"

#include <QVarLengthArray>

// The direction in which the faces of one cluster look at a node, and the first element that has the node.
struct TSoilNodeNormal
{
    int SoilElem = -1;
    TSvkPoint Normal;
};

// A node on the surface of the soil. Its normals are unit vectors, unless the faces cancel each other.
struct TNodeData
{
    int Node = -1;
    TSvkPoint Normal;
    QVarLengthArray<TSoilNodeNormal, 1> SoilNodeNormalList{}; // one entry per cluster
};

// The nodes of a set of faces, with their mean normals.
class TSurfaceNodes
{
public:
    TSurfaceNodes() = default;
    TSurfaceNodes(const TPlotContext& Context, std::span<const TSoilElemSide> Faces);

    // By node index.
    std::span<const TNodeData> All() const { return FNodes; }
    // Null for any other index, a negative one included.
    const TNodeData* Find(int Node) const;
    // Where the node's symbols go: once per cluster in an exploded view, else once and without an element.
    QVarLengthArray<TSoilNodeNormal, 1> PlacesOf(const TNodeData& Node) const;

private:
    std::vector<TNodeData> FNodes;
    bool FExplodes = false;
};

// ---- Symbols on the surface ----

void DrawSoilNodes(const TPlotContext& Context, const TSurfaceNodes& Nodes);
// Of the soil's surface, of the nodes of visible structures, and of rotations.
void DrawFixities3D(const TPlotContext& Context, const TSurfaceNodes& Nodes);
// The nodes of seepage, closed and head boundaries; each kind needs its geometry flag.
void DrawBoundaryConditionNodes(const TPlotContext& Context, const TSurfaceNodes& Nodes);
bool ShowsBoundaryConditionNodes(const TPlotContext& Context);

// The stress points next to the surface nodes, in the active, visible elements.
std::vector<TStressPoint> FindEdgeStressPoints(const TPlotContext& Context, const TSurfaceNodes& Nodes);
