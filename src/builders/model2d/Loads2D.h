#pragma once

#include "builders/PlotContext.h"

// The visible point, line and water loads and prescribed displacements of a 2D model. The arrow of a load
// ends at its node; that of a displacement starts there.
void DrawLoads2D(const TPlotContext& Context);
