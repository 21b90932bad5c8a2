#include "charts/documents/ChartData.h"

#include "core/text/MarkupText.h"
#include "curves/CurveQuantities.h"

namespace {

TChartAxis AxisOf(const TChartData::TAxis& Axis)
{
    return {.Title = WithUnit(Axis.Caption, Axis.Unit),
            .Inverted = Axis.IsInverted,
            .WholeNumbers = Axis.HasWholeNumbers};
}

} // namespace

TChart TChartData::ToChart() const
{
    constexpr TChartMarker Markers[] = {TChartMarker::Circle, TChartMarker::Square, TChartMarker::Triangle,
                                        TChartMarker::Diamond};
    TChart Chart{.Title = EscapeMarkupText(Title),
                 .BottomAxis = AxisOf(X),
                 .LeftAxis = AxisOf(Y),
                 .LegendVisible = HasLegend};
    for (const TSeries& Curve : Series) {
        const TChartMarker Marker = Markers[Chart.Series.size() % std::size(Markers)];
        TChartSeries& Line = Chart.AddLineSeries();
        Line.Title = Curve.Title;
        if (HasMarkers || Curve.Points.size() == 1)
            Line.Marker = Marker;
        for (const TPoint& Point : Curve.Points)
            Line.AddXY(Point.X, Point.Y);
    }
    return Chart;
}
