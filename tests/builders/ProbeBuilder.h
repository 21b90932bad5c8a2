/*
 * Gives tests a builder whose drawing they supply, a view around it, and a comparison of points.
 * The base class calls the overrides while the scene is rebuilt: the range comes from the values
 * that RangeOf selects, and the counters tell which stages have run.
 */
#pragma once

#include "tests/builders/TestView.h"

// A builder that draws what a test tells it to, and counts its stages.
class TProbeBuilder : public TVisualizationBase
{
public:
    using TVisualizationBase::TVisualizationBase;

    // Empty but callable, since calling a std::function without a target throws.
    std::function<void(const TPlotContext&)> Draw = [](const TPlotContext&) {};
    TValueSet RangeOf{TValueSource::ElementNodes};
    int Surfaces = 0, Plots = 0;

private:
    std::optional<TDisplayedRange> FindRange(const TPlotContext& Context) override
    {
        return Context.Values.Range(RangeOf);
    }
    void DrawSurface(const TPlotContext&) override
    {
        ++Surfaces;
        AddShading(true);
    }
    void DoDrawPlot(const TPlotContext& Context) override
    {
        ++Plots;
        Context.PlotData.AddNodeCollection(layerGeo);
        Context.PlotData.AddStressPointCollection(layerGeo);
        // Comes last, when layerGeo already has its two collections.
        Draw(Context);
    }
    void DrawModelContour(const TPlotContext&) override {}
};

using TProbeView = TBuilderView<TProbeBuilder>;

// The scene holds floats.
inline testing::AssertionResult IsNear(const TSvkPoint& Actual, const TSvkPoint& Expected,
                                       double Tolerance = 1e-4)
{
    // A distance that is NaN compares false and so counts as a failure.
    return TSvkPoint::Distance(Actual, Expected) <= Tolerance
               ? testing::AssertionSuccess()
               : testing::AssertionFailure()
                     << qPrintable(Actual.AsString() + " instead of " + Expected.AsString());
}
