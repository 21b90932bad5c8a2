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

// The world point under a pixel of a 3D view. On a face of the soil it lies exactly in the plane of the
// undeformed face: the drawn face is rounded to floats and may be deformed, so it can lie outside the soil.
std::optional<TSvkPoint> UndeformedPointAt(const TVisualizationData& Document, const QPoint& Pixel);
