#pragma once

#include "builders/PlotContext.h"

// The active, visible soil elements of a 2D model.

// The faces of a large mesh are in the scene twice, the second time through the elements' corners only.
std::vector<TSurfaceDetail> SoilDetails2D(const TPlotContext& Context);

// ---- In layerSurface, from the bottom up ----
// In the colours of their materials, or of their values in a ptSoilFill plot. It leaves out what a shading
// covers.
void DrawSoilFill2D(const TPlotContext& Context);
// Whether the plot is a shading or gradient, and has values to show.
bool ShowsShading2D(const TPlotContext& Context);
void DrawShading2D(const TPlotContext& Context, TPlotRecContourTris& Shading, TSurfaceDetail Detail);
// The triangles inside the elements and the elements' outlines.
void DrawMeshLines2D(const TPlotContext& Context);
// The element, cluster or material number: on every element, or once per cluster.
void DrawMaterialLabels2D(const TPlotContext& Context);

// ---- Above it ----
bool IsContourLinePlot2D(TPlotType PlotType);
// Contour lines with their scan line, or the iso line of a gradient.
void DrawContourLines2D(const TPlotContext& Context);
// In a plot of the mesh quality: a circle around the poorest element, if it is really poor.
void DrawMeshQualityCircle(const TPlotContext& Context);
void DrawSelectedSoilElement2D(const TPlotContext& Context, int Element, TPlotRecLayer Layer, TColor Color);
