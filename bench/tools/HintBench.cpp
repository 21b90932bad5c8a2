#include "../render/BenchWindow.h"
#include "catalogue/ReportCatalogue.h"
#include "documents/VisualizationDataModel.h"
#include "project/OutputProjectManager.h"
#include "samples/SampleModel.h"
#include "tools/hint/HintTool.h"

#include <QApplication>
#include <QTemporaryDir>
#include <QWidget>

#include <benchmark/benchmark.h>

// The hint tool over the 3D sample, from a mouse move up to the repainted hint box. The first argument is the
// number of nodes, the second whether they are shown. The aim for 5 million: one frame, 16 ms.

namespace {

using TClock = std::chrono::steady_clock;

double MillisecondsOf(const std::function<void()>& Work)
{
    const TClock::time_point Start = TClock::now();
    Work();
    return std::chrono::duration<double, std::milli>(TClock::now() - Start).count();
}

void HintMove(benchmark::State& State)
{
    static int ArgumentCount = 1;
    static char Name[] = "bench-tools", *Arguments[] = {Name, nullptr};
    [[maybe_unused]] static const auto* Application = new QApplication(ArgumentCount, Arguments);
    const QTemporaryDir Folder;
    TOutputProjectManager Project(
        WriteSampleProject(Folder.path(), {.Kind = skBlock, .NodeCount = State.range(0), .StepCount = 1}),
        catCalculationResults);
    if (!Project.InitializeProject(TSampleModel(skBlock).LastStep()))
        throw std::runtime_error(Project.Problems().toStdString());
    TBenchWindow Window;
    const auto Document = TVisualizationDataModel::CreateEmpty(Project);
    Document->DisplayManager().SetDisplayType(*ReportCatalogue().FindInformationOfContourType(otImage, ctUz));
    Document->DisplayManager().SetPlotTypes();
    Document->Initialize();
    Document->VisibilityManager().Visibilities.SetStateByClass(TEntityClass::NodeGroupEntity, State.range(1));
    Document->UpdateScene();
    Window.Draw(Document->Renderer());

    QWidget Owner;
    TManipulatorHint Tool(*Document, Owner);
    const QPoint Center(Document->PlotWorld().DrawingWidth() / 2, Document->PlotWorld().DrawingHeight() / 2);
    int Moves = 0;
    const auto Move = [&] {
        Tool.MouseMove({Center + QPoint(Moves * 7 % 300 - 150, Moves * 3 % 100)});
        ++Moves;
        QApplication::processEvents();
    };
    State.counters["activate_ms"] = MillisecondsOf([&] { Tool.Activate(); });
    // Every view draws this once per camera position, for its status bar.
    State.counters["id_buffer_ms"] = MillisecondsOf([&] { Document->Renderer().PlotRecsAt(1, 1); });
    State.counters["first_move_ms"] = MillisecondsOf(Move);
    double Slowest = 0;
    for (auto _ : State)
        Slowest = std::max(Slowest, MillisecondsOf(Move));
    State.counters["slowest_move_ms"] = Slowest;
}
BENCHMARK(HintMove)
    ->ArgsProduct({{100'000, 5'000'000}, {false, true}})
    ->Iterations(300)
    ->Unit(benchmark::kMillisecond);

} // namespace
