/*
 * Times the painting of a chart with one line series of 100,000 marked points into an image. A
 * curve function turns each T, from 0 to just below 1, and a random number into a point.
 * PaintFrame fills the series, paints once untimed and then times the same painting again.
 */
#include "widgets/chart/ChartPainter.h"

#include <QGuiApplication>
#include <QImage>
#include <QPainter>

#include <benchmark/benchmark.h>

#include <random>

namespace {

constexpr int PointCount = 100'000;

QPointF Settlement(double T, double)
{
    return {T, std::exp(-4 * T) - 1};
}

QPointF Earthquake(double T, double Noise)
{
    return {T, Noise * std::exp(-3 * T)};
}

QPointF Hysteresis(double T, double)
{
    // The amplitude grows with T, and the shift of 0.6 between the two sines opens the line into
    // about 95 loops.
    return {T * std::sin(600 * T), T * std::sin(600 * T + 0.6)};
}

// One frame of 1200 x 800 pixels, zoomed in by the benchmark's argument.
void PaintFrame(benchmark::State& State, QPointF (*Curve)(double T, double Noise))
{
    static int ArgumentCount = 1;
    static char Name[] = "bench-widgets", *Arguments[] = {Name, nullptr};
    qputenv("QT_QPA_PLATFORM", "offscreen");
    [[maybe_unused]] static const auto* Application = new QGuiApplication(ArgumentCount, Arguments);

    TChart Chart;
    TChartSeries& Series = Chart.AddLineSeries();
    Series.Marker = TChartMarker::Circle;
    // The default seed is fixed, so each run paints the same points.
    std::mt19937 Random;
    std::normal_distribution Noise;
    for (int Index = 0; Index < PointCount; ++Index)
        Series.Points.push_back(Curve(double(Index) / PointCount, Noise(Random)));

    TChartPaintOptions Options{.Scale = 1};
    if (State.range() > 1) {
        Options.Zoom = DataBounds(Chart);
        TAxisRange& X = Options.Zoom->X;
        // Span is read again after Min has moved. For X from 0 to 1 and the argument 20, Min
        // becomes 0.333 and Max 0.333 + 0.667 / 20 = 0.367.
        X.Min += X.Span() / 3;
        X.Max = X.Min + X.Span() / double(State.range());
    }
    QImage Image(1200, 800, QImage::Format_RGB32);
    QPainter Painter(&Image);
    PaintChart(Painter, Image.rect(), Chart, Options); // loads the fonts
    for (auto _ : State)
        PaintChart(Painter, Image.rect(), Chart, Options);
}

BENCHMARK_CAPTURE(PaintFrame, Settlement, Settlement)->Arg(1)->Arg(20)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(PaintFrame, Earthquake, Earthquake)
    ->Arg(1)
    ->Arg(20)
    ->Arg(300)
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(PaintFrame, Hysteresis, Hysteresis)->Arg(1)->Arg(20)->Unit(benchmark::kMillisecond);

} // namespace
