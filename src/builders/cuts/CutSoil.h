#pragma once

#include "builders/contours/ContourSurface.h"
#include "builders/cuts/ShownCut.h"

// The visible soil of a cut.

// ---- A plane ----
// Its triangles with the displayed quantity, NaN where that does not apply. It refers to Cut's cached values.
TContourSurface CutContourSurface(const TPlotContext& Context, const TShownCut& Cut);
// In the colours of the materials, in layerSurface.
void DrawCutFaces(const TPlotContext& Context, const TShownCut& Cut, bool IsTransparent);
// The polygons' edges, the cluster borders and the rim, as their flags ask; in layerSurface.
void DrawCutEdges(const TPlotContext& Context, const TShownCut& Cut);

// ---- A line ----
// Its pieces in the colours of their materials. They can be picked in every plot type.
void DrawCutLinePieces(const TPlotContext& Context, const TShownCut& Cut);
// The displayed quantity along the normal, filled or open as the plot type says.
void DrawCutDistribution(const TPlotContext& Context, const TShownCut& Cut);
