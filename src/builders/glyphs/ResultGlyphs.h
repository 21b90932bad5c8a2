#pragma once

#include "builders/PlotContext.h"

// Shows the displayed quantity in the soil of a 2D or 3D model by arrows, principal directions, coloured
// stress points, labels or glyphs on the result grid, as the plot type asks. Other plot types draw nothing.
// The scene must have its node and stress-point collections.
void DrawResultGlyphs(const TPlotContext& Context);

// Arrows at nodes that need not belong to the soil, such as those of plates. Nodes are indices.
void DrawNodeArrows(const TPlotContext& Context, std::span<const int> Nodes);

// A displayed value beside its point.
TLabelValue LabelOf(const TPlotContext& Context, double Value);

// Whether a plot type draws the nodes, or the stress points, itself. The builder then leaves out the plain
// symbols.
inline bool DrawsOwnNodes(TPlotType PlotType)
{
    return PlotType == ptNodeLabels;
}
inline bool DrawsOwnStressPoints(TPlotType PlotType)
{
    return PlotType == ptStressPointColoring || PlotType == ptStressPointLabels;
}

// Vectors of at most 1 % of the displayed maximum get no arrow or glyph; nor do those with a NaN.
inline bool IsWorthDrawing(const TPlotContext& Context, const TSvkPoint& Vector)
{
    return Vector.IsFinite() && Vector.GetLength() > 0.01 * Context.DisplayManager.DisplayedRange().MaxValue;
}
// The displayed vector of the soil that is drawn at Position, if it is worth drawing.
void AddArrow(const TPlotContext& Context, TPlotRecArrows& Arrows, const TSvkPoint& Position,
              const TSvkPoint& Vector, TColor Color);
