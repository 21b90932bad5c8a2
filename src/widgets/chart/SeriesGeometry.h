#pragma once

#include "widgets/chart/ChartLayout.h"

// What is visible of a line series, in pixels and reduced to what the device can show.
struct TSeriesGeometry
{
    using TPolyline = std::vector<QPointF>;

    // DevicePixel is the size of the device's pixel in those of the layout.
    TSeriesGeometry(const TChartSeries& Series, const TChartLayout& Layout, double DevicePixel);

    // Clipped to a little more than the plot. Every peak is kept.
    std::vector<TPolyline> Lines;
    double Length = 0;
    std::size_t PointCount = 0;
    // The points to mark. A point between two gaps is always among them, since no line shows it.
    std::vector<QPointF> Markers;
};

constexpr double ChartMarkerSize = 7;
