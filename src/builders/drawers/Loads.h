#pragma once

#include "builders/PlotContext.h"

// The loads of a 3D model, as arrows in layerMain. The largest of each kind is about a twentieth of the model
// long.

void DrawPointLoads(const TPlotContext& Context);
void DrawLineLoads(const TPlotContext& Context);
void DrawDistributedLoads(const TPlotContext& Context);
void DrawPrescribedDisplacements(const TPlotContext& Context);
// Only below the water level.
void DrawWaterLoads(const TPlotContext& Context);
