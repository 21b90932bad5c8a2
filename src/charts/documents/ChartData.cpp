/*
 * Converts the neutral chart data into the chart that is drawn. Axes are translated first; then
 * each point passes through TPlaceOnAxis, which replaces a value by its position where the axis
 * has a step order of its own.
 */
#include "charts/documents/ChartData.h"

#include "core/text/MarkupText.h"
#include "curves/CurveQuantities.h"

#include <unordered_map>

namespace {

TChartAxis AxisOf(const TChartData::TAxis& Axis)
{
    return {.Title = WithUnit(Axis.Caption, Axis.Unit),
            .Inverted = Axis.IsInverted,
            .WholeNumbers = Axis.HasWholeNumbers,
            .Names = Axis.StepOrder};
}

// Where a point stands on an axis.
class TPlaceOnAxis
{
public:
    explicit TPlaceOnAxis(const TChartData::TAxis& Axis)
    {
        // The size before the insertion is the position: the order 5, 2, 9 puts step 5 at 0, step
        // 2 at 1 and step 9 at 2.
        for (const int Step : Axis.StepOrder)
            FPositions.emplace(Step, FPositions.size());
    }
    double Of(int Step, double Value) const
    {
        // NaN is kept, so that a gap stays a gap; a step outside the order keeps its value.
        const auto Found = std::isfinite(Value) ? FPositions.find(Step) : FPositions.end();
        return Found == FPositions.end() ? Value : Found->second;
    }

private:
    std::unordered_map<int, int> FPositions;
};

} // namespace

TChart TChartData::ToChart() const
{
    constexpr TChartMarker Markers[] = {TChartMarker::Circle, TChartMarker::Square, TChartMarker::Triangle,
                                        TChartMarker::Diamond};
    TChart Chart{.Title = EscapeMarkupText(Title),
                 .BottomAxis = AxisOf(X),
                 .LeftAxis = AxisOf(Y),
                 .LegendVisible = HasLegend};
    const TPlaceOnAxis OnX(X), OnY(Y);
    for (const TSeries& Curve : Series) {
        // Taken before the series is added, so the first curve gets the circle, and so does the
        // fifth.
        const TChartMarker Marker = Markers[Chart.Series.size() % std::size(Markers)];
        TChartSeries& Line = Chart.AddLineSeries();
        Line.Title = Curve.Title;
        // A single point makes no line and would be invisible without a marker.
        if (HasMarkers || Curve.Points.size() == 1)
            Line.Marker = Marker;
        for (const TPoint& Point : Curve.Points)
            Line.AddXY(OnX.Of(Point.Step, Point.X), OnY.Of(Point.Step, Point.Y));
    }
    return Chart;
}
