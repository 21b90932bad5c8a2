#pragma once

#include "builders/PlotContext.h"

// The scan line of a plot, which labels its contour lines where they cross it.

// Adds the view's kind of scan line to the scene. Min and Max are where the displayed extremes lie.
TPlotRecScanline& FillScanline(const TPlotContext& Context, const TSvkPoint& Min, const TSvkPoint& Max,
                               const TSvkPoint& Normal);
// Whether the legend is shown and the displayed values differ.
bool NeedsScanLine(const TPlotContext& Context);
// Between the nodes of the displayed extremes; null unless NeedsScanLine.
TPlotRecScanline* FillMinMaxScanLine(const TPlotContext& Context,
                                     const TSvkPoint& Normal = TSvkPoint::UnitZ());

// Offers the piece A-B of the contour line at the lower bound of interval Iso. Of a legend with many
// intervals only every second, third ... line is labelled, so that the letters suffice. Not thread-safe.
void CheckScanLineCrossing(TPlotRecScanline& ScanLine, const TLegendData& Legend, const TSvkPoint& A,
                           const TSvkPoint& B, const TSvkPoint& Normal, int Iso);
