#pragma once

#include "builders/PlotContext.h"
#include "builders/contours/DataPoint.h"

#include <functional>

// A triangle of a surface with the displayed quantity at its corners.
struct TContourFace
{
    std::array<TDataPoint, 3> Corners;
    TColor Color; // shows where the values are outside the legend, NaN or infinite
    T3DElemSide Item;
};

// A surface made of Count items, such as elements or their faces. Triangles is called in parallel for blocks
// of consecutive items, and passes their triangles to Add.
struct TContourSurface
{
    using TAdd = std::function<void(const TContourFace&)>;

    int Count = 0;
    std::function<void(int First, int End, const TAdd& Add)> Triangles;
    int TrianglesPerItem = 0; // at most, if known: saves reallocations
};

// Fills a shading from TVisualizationBase::AddShading. The GPU cannot look up the bands of a logarithmic
// legend: those are cut here and go to a set of the same look in layerSurface.
void DrawShading(const TPlotContext& Context, const TContourSurface& Surface, TPlotRecContourTris& Shading);

enum class TContourLineKind {
    Plain,   // at the legend's bounds, in the isoline colour of the quantity
    Colored, // the same in the colours of the intervals
    IsoValue // one line, at the legend's iso value
};
// Adds one set of lines to layerMain. ScanLine, if any, labels the lines at the bounds.
void DrawContourLines(const TPlotContext& Context, const TContourSurface& Surface, TContourLineKind Kind,
                      TPlotRecScanline* ScanLine = nullptr);
