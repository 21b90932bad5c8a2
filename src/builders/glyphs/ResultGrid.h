#pragma once

#include "builders/PlotContext.h"

// The result grid: points at regular distances, at which a plot interpolates its quantity.

// The search for a finer grid would take minutes, and its glyphs gigabytes.
inline constexpr int MaxResultGridPoints = 2'000'000;

bool IsGridPlotType(TPlotType PlotType);

// The view's step; if it has none, a 100th of the largest extent of a 2D mesh or a 30th of a 3D one.
TSvkPoint ResultGridStep(const TDisplayManager& DisplayManager, const TMesh& Mesh);
// While a grid is shown, makes that the view's step, so that the user can start from it.
void StoreResultGridStep(TDisplayManager& DisplayManager, const TMesh& Mesh);

struct TGridPoint
{
    TSvkPoint Position;
    TSoilElem Element;
};

// The points that lie in active, visible soil, by X, then Y, then Z. There are none unless the step is
// positive along each axis of the mesh. Nullopt if the mesh's box holds more than MaxResultGridPoints.
std::optional<std::vector<TGridPoint>> FindGridPoints(const TPlotContext& Context);
