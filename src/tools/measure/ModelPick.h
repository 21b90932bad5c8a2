#pragma once

#include "builders/HitData.h"
#include "render/batches/PlotRecRenderer.h"

class TVisualizationData;

// The item nearest to a pixel, at most one pixel away. Unlike a THitData it may be kept across redraws and
// step changes.
std::optional<TPickedPlotRec> PickAt(const TVisualizationData& Document, const QPoint& Pixel);

// The node, stress point, soil element or structure of a pick, completed by the view's builder. For anything
// else, and for what the loaded step no longer has, ComponentType is esNone.
THitData HitOf(const TVisualizationData& Document, const std::optional<TPickedPlotRec>& Pick);
