#pragma once

#include "builders/PlotContext.h"

#include <future>

// What a model view draws besides soil and structures. Each is drawn only with its geometry or view flag.

// ---- 3D; never deformed ----
void DrawClusterBorders3D(const TPlotContext& Context);
bool ShowsPhreaticLevel(const TPlotContext& Context);
// Without the parts that run along the given faces of the soil or a visible structure: the level would tint
// them, and cut through them where they are deformed. It is drawn in the background, as soon as it IsFound
// (if that is given). Wait for it before anything reads the scene.
[[nodiscard]] std::future<void> DrawPhreaticLevel(const TPlotContext& Context,
                                                  std::span<const TSoilElemSide> SoilFaces,
                                                  std::future<void> IsFound);
void DrawFrames(const TPlotContext& Context);

// ---- 2D and 3D ----
void DrawAxes(const TPlotContext& Context);
// The dotted bounding box of a model that extends in all three directions.
void DrawModelContour3D(const TPlotContext& Context);
// The lines or planes of the project's open cross sections, in layerCrossSection. Needs no flag.
void DrawOpenCuts(const TPlotContext& Context);
