#pragma once

#include "builders/PlotContext.h"

// The visible hinges, interfaces, plates, pile rows, geogrids, anchors, drains and wells of a 2D model, and
// their material numbers.
void DrawStructures2D(const TPlotContext& Context);

// The mark of a selected or highlighted structure element.
void DrawSelectedStructure2D(const TPlotContext& Context, const TStructure& Structure, TPlotRecLayer Layer,
                             TColor Color);
