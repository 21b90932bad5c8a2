#pragma once

#include "builders/PlotContext.h"

struct TCrossSectionStructure;

// The places where a cut meets structures: a disc for one point, else pipes.

// In the colour of its structure, if that is visible. Normal is that of the cut.
void DrawCutStructure(const TPlotContext& Context, const TCrossSectionStructure& Piece,
                      const TSvkPoint& Normal);
// Marks that of a selected or highlighted structure.
void DrawSelectedCutStructure(const TPlotContext& Context, const TCrossSectionStructure& Piece,
                              const TSvkPoint& Normal, TPlotRecLayer Layer, TColor Color);
