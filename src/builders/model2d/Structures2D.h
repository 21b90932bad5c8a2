#pragma once

#include "builders/PlotContext.h"

// The visible hinges, interfaces, plates, pile rows, geogrids, anchors, drains and wells of a 2D model, and
// their material numbers.
void DrawStructures2D(const TPlotContext& Context);
// It has a single node, so it is drawn as a symbol.
void DrawFixedAnchor(const TPlotContext& Context, const TStructure& Anchor);

// The mark of a selected or highlighted structure element.
void DrawSelectedStructure2D(const TPlotContext& Context, const TStructure& Structure, TPlotRecLayer Layer,
                             TColor Color);
