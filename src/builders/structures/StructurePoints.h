#pragma once

#include "builders/structures/StructurePlot.h"

// The symbols on the structures of a view. The scene must have its node and stress-point collections.

// The visible nodes, or under ptNodeLabels all nodes with their values.
void DrawViewNodes(const TStructurePlot& Plot);
// The visible stress points, or under ptStressPointColoring all of them in the legend's colours.
void DrawViewStressPoints(const TStructurePlot& Plot);
// The plastic points of a 2D view, which stand at the nodes of its interfaces.
void DrawViewPlasticPoints2D(const TStructurePlot& Plot);

// ---- Each needs its geometry flag ----
void DrawViewFixities(const TStructurePlot& Plot);
// Once per group of elements with the same axes. A 2D view shows them only with results that refer to them,
// and not on arcs.
void DrawViewLocalAxes(const TStructurePlot& Plot);
