/*
 * Times 2D plots of a generated project, from building the scene to the drawn picture.
 * OpenSample2D supplies an opened project, and TBenchView2D joins it to the display settings,
 * renderer and builder which a plot needs without a document or view window. FirstPlot2D and
 * NewLegend2D go through BuildAndDraw, which updates the scene and then draws it, while Pan2D
 * repeats the drawing alone. A view refers to its project, so the project must outlive it.
 */
#include "bench/render/BenchWindow.h"
#include "builders/model2d/VisualizationModel2D.h"
#include "catalogue/ReportCatalogue.h"
#include "project/OutputProjectManager.h"
#include "samples/SampleModel.h"
#include "visualization/annotations/PlotAnnotations.h"
#include "visualization/settings/DisplayManagerModel.h"

#include <QElapsedTimer>
#include <QTemporaryDir>

#include <benchmark/benchmark.h>

// The 2D sample in 15-node triangles, from loaded results to the finished picture. The counter "build_ms" is
// the part before drawing.
namespace {

// Each size is written once.
std::unique_ptr<TOutputProjectManager> OpenSample2D(std::int64_t NodeCount)
{
    EnsureApplication();
    // Folder and map last until the program ends, so later benchmarks with 1,000,000 nodes find
    // the file of the first one. The project itself is opened anew for each call.
    static const QTemporaryDir Folder;
    static std::map<std::int64_t, QString> Files;
    if (!Files.contains(NodeCount))
        Files[NodeCount] = WriteSampleProject(Folder.filePath(QString::number(NodeCount)),
                                              {.NodeCount = NodeCount, .StepCount = 1});
    auto Project = std::make_unique<TOutputProjectManager>(Files[NodeCount], catCalculationResults);
    if (!Project->InitializeProject(TSampleModel(skFooting).LastStep()))
        throw std::runtime_error(Project->Problems().toStdString());
    return Project;
}

// The order of the members matters: the renderer is given the addresses of the scene, camera and
// output, and the builder refers to the renderer and the settings, so it comes last. The colour
// function holds "this", so an object must stay where it was constructed.
struct TBenchView2D
{
    TBenchView2D(TOutputProjectManager& AProject, TContourType Quantity, TPlotType PlotType)
        : Project(AProject),
          Display(ReportCatalogue().FindInformationOfContourType(otImage, Quantity), nullptr,
                  TDisplayManager::FillDisplayManProjectData(Project.ResultData()))
    {
        Display.SetPlotTypes();
        Display.SetPlotType(PlotType);
        Visibility.Initialize(&Project.Model());
        // Nodes and stress points are hidden, so that their symbols add nothing to the time of the
        // plot.
        for (const TEntityClass Class : {TEntityClass::NodeGroupEntity, TEntityClass::StressPointGroupEntity})
            Visibility.Visibilities.SetStateByClass(Class, false);
        // Comes last, when the display type and the visibility that the builder refers to are set.
        Builder.PrepareResultData();
    }

    TOutputProjectManager& Project;
    TDisplayManagerModel Display;
    TVisibilityManager Visibility;
    TPlotAnnotationList Annotations;
    TPlotData Scene;
    TPlotWorld2D Camera;
    TPlotOutputSettings Output;
    TOpenGLRenderer Renderer{{&Scene, &Camera, &Output, &Project.RenderSettings(),
                              [this](int Index) { return ToTColor(Project.ColorManager().Color(Index)); }}};
    TVisualizationModel2D Builder{Project, {Display, Visibility, Annotations, Output, Renderer}};
};

void BuildAndDraw(benchmark::State& State, TBenchView2D& View, TBenchWindow& Window)
{
    QElapsedTimer Timer;
    Timer.start();
    View.Builder.UpdateScene();
    // Nanoseconds become milliseconds and are summed; the flag makes the library divide by the
    // iterations. Three builds of 40, 50 and 60 ms add up to 150 and are reported as 50.
    State.counters["build_ms"].value += double(Timer.nsecsElapsed()) / 1e6;
    State.counters["build_ms"].flags = benchmark::Counter::kAvgIterations;
    Window.Draw(View.Renderer);
}

// Nothing is cached, not even which elements are smoothed together.
void FirstPlot2D(benchmark::State& State, TContourType Quantity, TPlotType PlotType)
{
    const auto Project = OpenSample2D(State.range());
    TBenchWindow Window;
    // Optional, so that each iteration can replace the view in place by a new one.
    std::optional<TBenchView2D> View;
    for (auto _ : State) {
        State.PauseTiming();
        View.emplace(*Project, Quantity, PlotType);
        // Follows the construction of the view, which has already prepared result data, so that
        // anything this left in the results is dropped too. The pause keeps both out of the time.
        Project->ResultData().ModelChanged();
        State.ResumeTiming();
        BuildAndDraw(State, *View, Window);
    }
    // Taken from the mesh, as the argument is merely the number asked for.
    State.counters["nodes"] = Project->DataModel().Mesh.NodeCount();
}

void NewLegend2D(benchmark::State& State)
{
    const auto Project = OpenSample2D(State.range());
    TBenchWindow Window;
    TBenchView2D View(*Project, ctUy, ptShadings);
    // The first build and drawing happen before the loop, so the iterations time what a changed
    // legend costs in a view that is already there.
    View.Builder.UpdateScene();
    Window.Draw(View.Renderer);
    TLegendData& Legend = View.Display.LegendData();
    for (auto _ : State) {
        // Flipping the flag makes the legend differ from the previous iteration's.
        Legend.SetZebra(!Legend.Zebra());
        BuildAndDraw(State, View, Window);
    }
}

// One frame while the user drags the view.
void Pan2D(benchmark::State& State)
{
    const auto Project = OpenSample2D(State.range());
    TBenchWindow Window;
    TBenchView2D View(*Project, ctUy, ptShadings);
    View.Builder.UpdateScene();
    View.Renderer.SetQuality(rqLower);
    // Drawn once ahead of the loop, so that what the first drawing has to prepare is not timed.
    // The loop does not update the scene.
    Window.Draw(View.Renderer);
    for (auto _ : State)
        Window.Draw(View.Renderer);
}

void Timed(benchmark::internal::Benchmark* Benchmark)
{
    // Process CPU time includes all threads. Next to the real time it shows how much of the work
    // ran in parallel.
    Benchmark->Unit(benchmark::kMillisecond)->UseRealTime()->MeasureProcessCPUTime()->Iterations(3);
}

BENCHMARK_CAPTURE(FirstPlot2D, Shading, ctUy, ptShadings)->Arg(250'000)->Arg(1'000'000)->Apply(Timed);
BENCHMARK_CAPTURE(FirstPlot2D, StressShading, ctSigyyE, ptShadings)->Arg(1'000'000)->Apply(Timed);
BENCHMARK_CAPTURE(FirstPlot2D, ContourLines, ctUy, ptContourLines)->Arg(1'000'000)->Apply(Timed);
BENCHMARK_CAPTURE(FirstPlot2D, Arrows, ctUy, ptNodeArrows)->Arg(1'000'000)->Apply(Timed);
BENCHMARK(Pan2D)->Arg(1'000'000)->Apply(Timed);
BENCHMARK(NewLegend2D)->Arg(1'000'000)->Apply(Timed);

} // namespace
