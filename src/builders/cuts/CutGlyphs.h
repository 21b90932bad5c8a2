#pragma once

#include "builders/cuts/ShownCut.h"

// The symbols on a cut. The scene must have its node and stress-point collections.

// Arrows and principal directions at the points of the cut; labels and arrows at the nodes or stress points
// of its elements. Other plot types draw nothing.
void DrawCutGlyphs(const TPlotContext& Context, const TShownCut& Cut);
// The visible nodes and stress points of the cut elements, or their plastic points.
void DrawCutElementPoints(const TPlotContext& Context, const TShownCut& Cut, TPlotRecLayer PlasticLayer);
