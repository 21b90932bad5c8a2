#pragma once

#include "builders/PlotContext.h"

// The symbols at the nodes and stress points of a 2D model. Nodes are indices. The scene must have its node
// and stress-point collections.

// Where a node is drawn: deformed, and in the connectivity plot moved away from its interface.
inline TSvkPoint NodePosition2D(const TPlotContext& Context, int Node)
{
    return Context.Deformation.GetNodePosition(Node, Context.DisplayManager.IsConnectivityPlot());
}

// If the node is visible.
void DrawNodeSymbol(const TPlotContext& Context, int Node, const TSvkPoint& Position,
                    const TSvkPoint& Normal);
// Those of the shown soil, unless the plot labels them.
void DrawSoilNodes2D(const TPlotContext& Context);
// The nodes at the points that the user drew.
void DrawInputNodes(const TPlotContext& Context);
void DrawFixities2D(const TPlotContext& Context);
// In a plot of node arrows: those of plates, geogrids and pile rows, which may stand outside the shown soil.
void DrawStructureNodeArrows2D(const TPlotContext& Context);
TDisplayedRange RangeOfStructureNodeArrows2D(const TPlotContext& Context);
// Those of an active interface, whose nodes are drawn at these positions.
void DrawInterfacePlasticPoints2D(const TPlotContext& Context, const TStructure& Interface,
                                  std::span<const TSvkPoint> At);
// The plastic points of soil and interfaces if the view shows those, else the visible stress points.
void DrawStressPoints2D(const TPlotContext& Context);
