#pragma once

#include <QColor>
#include <QPointF>
#include <QString>

#include <cmath>
#include <deque>
#include <optional>
#include <vector>

// What a chart shows, as plain data. TSorvikChart puts it on the screen, PaintChart anywhere else. All titles
// are markup.

enum class TSeriesKind : std::uint8_t { Line, Bars };
enum class TChartMarker : std::uint8_t { None, Circle, Square, Triangle, Diamond };

struct TChartSeries
{
    TSeriesKind Kind = TSeriesKind::Line;
    QString Title{};
    // Joined in this order. A point that is not IsPlottable is a gap.
    std::vector<QPointF> Points{};
    QColor Color{}; // by default the next of the chart's own colours
    double LineWidth = 1.5;
    Qt::PenStyle LineStyle = Qt::SolidLine;
    // Left out where the points of a line are too dense to be told apart.
    TChartMarker Marker = TChartMarker::None;
    double BarWidth = 1; // in units of x; a bar is centred on its x and stands on y = 0
    bool ShowInLegend = true;

    void AddXY(double X, double Y) { Points.emplace_back(X, Y); }
};

// False for NaN, infinity and the huge numbers that stand for "no value".
inline bool IsPlottable(const QPointF& Point)
{
    return std::abs(Point.x()) <= 1e100 && std::abs(Point.y()) <= 1e100;
}

struct TChartAxis
{
    QString Title{};
    bool Inverted = false;
    std::optional<double> Minimum{}, Maximum{}; // automatic without a value
    bool WholeNumbers = false;                  // no ticks between them: steps, counts
    bool LabelsVisible = true;
    std::vector<int> Names{}; // if there are any, the ticks at 0, 1, 2 and so on are labelled with these
};

struct TChart
{
    QString Title{};
    TChartAxis BottomAxis{}, LeftAxis{};
    bool LegendVisible = true;
    bool OrthoNormal = false;          // a unit is equally long on both axes
    std::deque<TChartSeries> Series{}; // adding one keeps references to the others valid

    TChartSeries& AddLineSeries() { return Series.emplace_back(); }
    TChartSeries& AddBarSeries() { return Series.emplace_back(TChartSeries{.Kind = TSeriesKind::Bars}); }
};

struct TAxisRange
{
    double Min = 0, Max = 1;

    double Span() const { return Max - Min; }
    bool operator==(const TAxisRange&) const = default;
};

// The part of the plane that a chart shows.
struct TChartView
{
    TAxisRange X{}, Y{};
    bool operator==(const TChartView&) const = default;
};
