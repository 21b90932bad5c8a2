#pragma once

#include "builders/PlotContext.h"

// The marks of selected and highlighted items.

// The nodes to mark in the project's selection mode: "A", "B" ... before a calculation, and after it also
// the curve points, "Node 57".
struct TSelectedNode
{
    int Node;
    QString Label;
};
std::vector<TSelectedNode> SelectedNodes(const TPlotContext& Context);

// The label needs the flag gfSelectionLabels. With an Element the mark follows the explosion.
void DrawSelectedNode(const TPlotContext& Context, const TSelectedNode& Node, TPlotRecLayer Layer,
                      TColor Color, int Element = -1, const TSvkPoint* Normal = nullptr);
// All of them, in layerSelection: "K", "L" ... and "Stress point 12".
void DrawSelectedStressPoints(const TPlotContext& Context);
// A node or stress point, in layerInteraction. Other items are ignored.
void DrawHighlightedPoint(const TPlotContext& Context, const T3DElemSide& Item);

void DrawSelectedAreaStructure(const TPlotContext& Context, const TStructure& Structure, TPlotRecLayer Layer,
                               TColor Color);
void DrawSelectedLineStructure(const TPlotContext& Context, const TStructure& Structure, TPlotRecLayer Layer,
                               TColor Color);
