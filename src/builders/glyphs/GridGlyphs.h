#pragma once

#include "builders/PlotContext.h"

// Draws the arrows, boxes, glyphs or principal directions of a grid plot; other plot types draw nothing. A
// grid with too many points is replaced by a message in the plot.
void DrawGridGlyphs(const TPlotContext& Context);
