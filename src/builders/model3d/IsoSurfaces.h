#pragma once

#include "builders/PlotContext.h"

// Surfaces of equal value through the active, visible soil, in layerSurface. The values are always smoothed,
// so that the pieces meet. Nothing is drawn unless the legend has a range.

// At the lower bound of each interval, except in clusters where the quantity does not apply.
void DrawIsoSurfaces(const TPlotContext& Context);
// At the legend's iso value, in all clusters.
void DrawSingleIsoSurface(const TPlotContext& Context);
