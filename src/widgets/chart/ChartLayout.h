#pragma once

#include "widgets/chart/ChartScale.h"
#include "widgets/chart/ChartStyle.h"

#include <QRectF>

// Where the parts of a chart lie in an area, in pixels of a screen at 100 %.
struct TChartLayout
{
    struct TLegendEntry
    {
        std::optional<std::size_t> Series; // nullopt for the count of entries that did not fit
        QString Text;
        QRectF Rect;
    };
    static constexpr double TickLength = 4, LabelGap = 3;
    static constexpr double LegendSampleWidth = 24, LegendTextIndent = 30;

    // Without Zoom the axes fit the data.
    TChartLayout(const TChart& Chart, const QRectF& Area, const TChartStyle& Style,
                 const std::optional<TChartView>& Zoom = {});

    // False when the area is too small for a plot; the other members then mean nothing.
    bool IsValid() const { return Plot.width() >= 10 && Plot.height() >= 10; }
    TChartView View() const { return {X.Range, Y.Range}; }
    QPointF ToPixel(const QPointF& Point) const { return {X.ToPixel(Point.x()), Y.ToPixel(Point.y())}; }
    QPointF ToValue(const QPointF& Pixel) const { return {X.ToValue(Pixel.x()), Y.ToValue(Pixel.y())}; }

    QRectF Plot, Title, BottomTitle, LeftTitle;
    TAxisScale X, Y;
    std::vector<TAxisTick> XTicks, YTicks;
    std::vector<TLegendEntry> Legend;

private:
    void PlaceLegend(const TChart& Chart, const QFont& Font, QRectF& Free);
    void PlaceAxes(const TChart& Chart, const QFont& Font, const QRectF& Free,
                   const std::optional<TChartView>& Zoom);
};
