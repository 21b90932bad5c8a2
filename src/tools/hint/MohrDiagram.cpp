#include "tools/hint/MohrDiagram.h"

#include "core/text/Translate.h"

#include <algorithm>
#include <array>
#include <numbers>

namespace {

// The upper half of the circle from (From, 0), which the series has already, to (To, 0).
void AddHalfCircle(TChartSeries& Series, double From, double To)
{
    constexpr int Steps = 600;
    if (From == To)
        return;
    const double Center = (From + To) / 2, Radius = (From - To) / 2;
    for (int Step = 1; Step < Steps; ++Step) {
        const double Angle = Step * std::numbers::pi / Steps;
        Series.AddXY(Center + Radius * std::cos(Angle), std::abs(Radius) * std::sin(Angle));
    }
    Series.AddXY(To, 0);
}

// Over the circles; with tension, also as far again beyond them on that side.
void DrawFailureLine(TChartSeries& Series, const TMohrState& State, const TShearStrength& Soil)
{
    constexpr double Noise = 1e-9; // at the tension cut-off, Sigma3 is a rounding error of either sign
    const bool HasTension = State.Sigma3 > Noise * std::abs(State.Sigma1);
    for (const double Sigma : {HasTension ? 2 * State.Sigma3 - State.Sigma1 : 0, std::min(State.Sigma1, 0.0)})
        Series.AddXY(Sigma, Soil.At(Sigma));
}

// From the tensile strength on, until it is as high as the large circle is wide.
void DrawFailureLineHoekBrown(TChartSeries& Series, const TMohrState& State, const THoekBrownEnvelope& Rock)
{
    constexpr std::size_t MaxPoints = 2000; // the step may be tiny, or 0
    const double S = std::exp((Rock.GSI - 100) / (9 - 3 * Rock.Disturbance));
    const double A = 0.5 + (std::exp(-Rock.GSI / 15) - std::exp(-20.0 / 3)) / 6;
    const double Mb = Rock.Mi * std::exp((Rock.GSI - 100) / (28 - 14 * Rock.Disturbance));
    double Sigma3 = S * Rock.SigCi / Mb;
    const double Step = std::abs(State.Sigma1 - Sigma3) / 100;
    for (QPointF Point(Sigma3, 0); IsPlottable(Point) && Series.Points.size() < MaxPoints;) {
        Series.Points.push_back(Point);
        if (!(std::abs(State.Sigma1 - State.Sigma3) > Point.y()))
            break;
        // Where the failure circle of this confining stress touches the envelope.
        Sigma3 -= Step;
        const double Base = S - Mb * Sigma3 / Rock.SigCi, Radius = Rock.SigCi * std::pow(Base, A) / 2;
        const double Slope = A * Mb * std::pow(Base, A - 1);
        const double Angle = std::numbers::pi / 2 - std::asin(Slope / (Slope + 2));
        Point = {Sigma3 - (1 - std::cos(Angle)) * Radius, Radius * std::sin(Angle) / Rock.StrengthReduction};
    }
}

TChartSeries& AddSeries(TChart& Chart, double LineWidth)
{
    TChartSeries& Series = Chart.AddLineSeries();
    Series.Color = Qt::blue;
    Series.LineWidth = LineWidth;
    Series.ShowInLegend = false;
    return Series;
}

TChartSeries& AddFailureSeries(TChart& Chart)
{
    TChartSeries& Series = AddSeries(Chart, 1);
    Series.Title = TranslateText("M-C failure");
    Series.LineStyle = Qt::DotLine;
    return Series;
}

} // namespace

TChart MohrDiagram(const TMohrState& State, const QString& StressUnit)
{
    TChart Chart{.BottomAxis = {.Title = "@s#' [" + StressUnit + ']', .Inverted = true},
                 .LeftAxis = {.Title = "@t# [" + StressUnit + ']', .Minimum = 0},
                 .LegendVisible = false,
                 .OrthoNormal = true};
    std::array Stresses{State.Sigma1, State.Sigma2, State.Sigma3};
    if (std::ranges::any_of(Stresses, [](double Stress) { return std::isnan(Stress); }))
        return Chart;
    std::ranges::sort(Stresses);

    TChartSeries& Circles = AddSeries(Chart, 2);
    Circles.AddXY(Stresses[0], 0);
    for (int Index = 0; Index < 3; ++Index)
        AddHalfCircle(Circles, Stresses[Index], Stresses[(Index + 1) % 3]);
    if (const auto* Soil = std::get_if<TShearStrength>(&State.Envelope))
        DrawFailureLine(AddFailureSeries(Chart), State, *Soil);
    else if (const auto* Rock = std::get_if<THoekBrownEnvelope>(&State.Envelope))
        DrawFailureLineHoekBrown(AddFailureSeries(Chart), State, *Rock);
    return Chart;
}
