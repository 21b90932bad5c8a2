#pragma once

#include "builders/PlotContext.h"

// For views that show a part of the mesh, such as a work plane, and so work node by node.

// A running range with the positions of its extremes.
struct TPlacedRange : TDisplayedRange
{
    TSvkPoint MinPosition, MaxPosition;
};
// Widen a range by the displayed value at a node of a soil element. Main thread only.
void UpdateNodeMinMax(const TPlotContext& Context, int Element, int Local, TDisplayedRange& Range);
void UpdateNodeMinMaxWithPosition(const TPlotContext& Context, int Element, int Local, TPlacedRange& Range);

// The largest total displacement in the active soil that passes the filter, hidden or not; for the deformed
// mesh also in the visible structures. For the quantities of a connectivity plot it is the largest offset.
// Returns -1e200 without any.
double GetMaxDisplacement(const TPlotContext& Context, TContourType Quantity);

// Where a node is; if the view shows a displacement, where its scaled arrow ends. Structure may be null.
TSvkPoint GetDisplacedNodePosition(const TPlotContext& Context, int Node, bool UseConnectivityOffset = false,
                                   const TStructure* Structure = nullptr);
