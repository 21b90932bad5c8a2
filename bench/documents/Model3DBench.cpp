#include "BenchView.h"
#include "documents/cuts/VisualizationDataCrossSection.h"

#include <benchmark/benchmark.h>

// A model view of the 3D sample with its results loaded, from a change up to the finished picture. The
// argument is the number of nodes. The aims for 1.4 million: another quantity 0.15 s, a new legend or an
// annotation 0.05 s, hiding a cluster 0.2 s, 20 iso-surfaces 1 s. Rotating 5 million: 30 frames a second.

namespace {

// An open view that reports how long the last change of its scene took.
struct TView : TBenchView
{
    explicit TView(benchmark::State& State) : TBenchView(State.range(0)), State(State) { Open(); }
    ~TView() { State.counters["scene_ms"] = SceneMilliseconds(); }

    benchmark::State& State;
};

void AnotherQuantity3D(benchmark::State& State)
{
    TView View(State);
    View.Show(ctSigzzE);
    View.Show(ctUz);
    bool IsStress = false;
    for (auto _ : State)
        View.Show((IsStress = !IsStress) ? ctSigzzE : ctUz);
}

void NewLegend3D(benchmark::State& State)
{
    TView View(State);
    View.Show(ctUz);
    int Count = 0;
    for (auto _ : State) {
        View.SetIntervals(10 + ++Count % 10);
        View.Redraw();
    }
}

// An annotation, like any other change of the overlays, rebuilds all but the soil's surface.
void Annotation3D(benchmark::State& State)
{
    TView View(State);
    View.Show(ctUz);
    for (auto _ : State)
        View.Redraw();
}

void HideCluster3D(benchmark::State& State)
{
    TView View(State);
    View.Show(ctUz);
    const TMesh& Mesh = View.Project().DataModel().Mesh;
    const auto Elements =
        Mesh.ElementsOfCluster(Mesh.ClusterOf(View.Display().DisplayedRange().MinElement - 1));
    TStateAccessor& Visibilities = View.Document().VisibilityManager().Visibilities;
    bool IsShown = true;
    for (auto _ : State) {
        Visibilities.SetStates(TLeafRange::Of(TEntityKind::SoilElem, Elements), IsShown = !IsShown);
        View.Redraw();
    }
}

void IsoSurfaces3D(benchmark::State& State)
{
    TView View(State);
    View.Show(ctSigzzE, ptIsoAreas);
    int Count = 0;
    for (auto _ : State) {
        View.SetIntervals(20 + ++Count % 2);
        View.Redraw();
    }
    State.counters["triangles"] = double(View.Document().PlotData().Layer(layerSurface).Revision().SetItems);
}

void Rotate3D(benchmark::State& State, bool IsShaded)
{
    TView View(State);
    IsShaded ? View.Show(ctUz) : View.Show(ReportCatalogue()[riDeformedMesh], ptNone);
    View.Document().Renderer().SetQuality(rqLower);
    View.Draw();
    for (auto _ : State)
        View.Rotate();
}

// With the numbers of all nodes, as they are drawn when the view has come to rest.
void NumberedNodes3D(benchmark::State& State)
{
    TView View(State);
    View.Document().VisibilityManager().Visibilities.SetStateByClass(TEntityClass::NodeGroupEntity, true);
    View.Display().FlagManager().AddGeometryFlag(gfNodeNumbers);
    View.Show(ReportCatalogue()[riDeformedMesh], ptNone);
    for (auto _ : State)
        View.Rotate();
}

void Labels3D(benchmark::State& State, TContourType Quantity, TPlotType PlotType)
{
    TView View(State);
    View.Show(Quantity, PlotType);
    for (auto _ : State)
        View.Redraw();
}

// From the moved points to the records of the scene. The aims: 0.2 s for a plane, 0.05 s for a line.
void MoveCut3D(benchmark::State& State, const TCrossSectionPoints& Points, TContourType Quantity)
{
    TView View(State);
    TVisualizationDataCrossSection Document(View.Project(), nullptr, Points);
    Document.DisplayManager().SetDisplayType(
        *ReportCatalogue().FindInformationOfContourType(otImage, Quantity));
    Document.DisplayManager().SetPlotTypes();
    Document.DisplayManager().FlagManager().AddGeometryFlag(gfCSElementContours);
    Document.UpdateScene();
    for (auto _ : State) {
        Document.CrossSectionData().Move(0.11);
        Document.Initialize();
        Document.UpdateScene();
    }
    State.counters["elements"] = View.Project().DataModel().Mesh.ElementCount();
    State.counters["pieces"] = Document.CrossSectionData().CrossSectionSoilElemList().Count();
}

// A fixed number of iterations, so that the project is opened once.
template <int NodeCount, int Iterations> void Sized(benchmark::internal::Benchmark* Benchmark)
{
    Benchmark->Arg(NodeCount)->Iterations(Iterations);
    Benchmark->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();
}

BENCHMARK(AnotherQuantity3D)->Apply(Sized<1'400'000, 10>);
BENCHMARK(NewLegend3D)->Apply(Sized<1'400'000, 10>);
BENCHMARK(Annotation3D)->Apply(Sized<1'400'000, 10>);
BENCHMARK(HideCluster3D)->Apply(Sized<1'400'000, 10>);
BENCHMARK(IsoSurfaces3D)->Apply(Sized<1'400'000, 2>);
BENCHMARK(NumberedNodes3D)->Apply(Sized<1'500'000, 20>);
BENCHMARK_CAPTURE(Labels3D, Nodes, ctUz, ptNodeLabels)->Apply(Sized<1'400'000, 5>);
BENCHMARK_CAPTURE(Labels3D, StressPoints, ctSigzzE, ptStressPointLabels)->Apply(Sized<1'400'000, 5>);
BENCHMARK_CAPTURE(Rotate3D, Mesh, false)->Apply(Sized<5'000'000, 60>);
BENCHMARK_CAPTURE(Rotate3D, Shading, true)->Apply(Sized<5'000'000, 60>);
BENCHMARK_CAPTURE(MoveCut3D, Displacement, CrossSectionPointsHorizontal(false, -10.3), ctUz)
    ->Apply(Sized<5'000'000, 10>);
BENCHMARK_CAPTURE(MoveCut3D, Stress, CrossSectionPointsHorizontal(false, -10.3), ctSigzzE)
    ->Apply(Sized<5'000'000, 10>);
BENCHMARK_CAPTURE(MoveCut3D, Line, CrossSectionPoints3DLine({0, 11, -10.3}, {48, 11, -10.3}, false), ctSigzzE)
    ->Apply(Sized<5'000'000, 10>);

} // namespace
