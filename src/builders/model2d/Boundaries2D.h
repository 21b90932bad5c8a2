#pragma once

#include "builders/PlotContext.h"

// The lines that a 2D model shows over its soil. Each needs its geometry or view flag. A node number that the
// mesh does not have is skipped.

// The straight pieces of a cluster's outline, as pairs of node indices.
std::vector<int> ClusterBorderPieces(const TDataModel& Model, const TCluster& Cluster);
// Undeformed beside a deformed mesh; dashed around clusters without soil.
void DrawClusterBorders2D(const TPlotContext& Context, TPlotRecLayer Layer);
void DrawPhreaticAndFrostLines(const TPlotContext& Context);
// The viscous boundary and those of groundwater flow.
void DrawBoundaries2D(const TPlotContext& Context);
// The dotted bounding rectangle.
void DrawModelContour2D(const TPlotContext& Context);
