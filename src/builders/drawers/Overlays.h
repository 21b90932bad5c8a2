#pragma once

#include "builders/PlotContext.h"

// What a model view draws besides soil and structures. Each is drawn only with its geometry or view flag.

// ---- 3D; never deformed ----
void DrawClusterBorders3D(const TPlotContext& Context);
void DrawPhreaticLevel(const TPlotContext& Context);
void DrawFrames(const TPlotContext& Context);

// ---- 2D and 3D ----
void DrawAxes(const TPlotContext& Context);
// The dotted bounding box of a model that extends in all three directions.
void DrawModelContour3D(const TPlotContext& Context);
// The lines or planes of the project's open cross sections, in layerCrossSection. Needs no flag.
void DrawOpenCuts(const TPlotContext& Context);
