#pragma once

#include "widgets/chart/ChartLayout.h"

class QPainter;

struct TChartPaintOptions
{
    // The painter's pixels per pixel of a screen at 100 %: sizes text, lines and markers. By default what the
    // resolution of the painter's device asks for.
    std::optional<double> Scale{};
    TChartStyle Style = TChartStyle::Paper();
    std::optional<TChartView> Zoom{};
};

// Paints a chart into a rectangle of any painter, as text and lines; it needs no widget. The painter keeps
// its state.
void PaintChart(QPainter& Painter, const QRectF& Rect, const TChart& Chart,
                const TChartPaintOptions& Options = {});
