/*
 * Times the JSON export of a sample project that is written to a temporary folder and opened
 * before the timed loop.
 */
#include "../render/BenchWindow.h"
#include "exporters/model/JSONExporter.h"
#include "project/OutputProjectManager.h"
#include "samples/SampleModel.h"

#include <QTemporaryDir>

#include <benchmark/benchmark.h>

namespace {

// The 2D sample as JSON. The argument is the number of nodes.
void ExportJSON(benchmark::State& State)
{
    EnsureApplication();
    // Deletes its files when destroyed; declared before Project, it outlasts it.
    const QTemporaryDir Folder;
    TOutputProjectManager Project(
        WriteSampleProject(Folder.path(), {.Kind = skFooting, .NodeCount = State.range(0), .StepCount = 1}),
        catCalculationResults);
    if (!Project.InitializeProject(TSampleModel(skFooting).LastStep()))
        throw std::runtime_error(Project.Problems().toStdString());
    // Each iteration writes to the same file name, so the exports do not pile up.
    for (auto _ : State)
        TJSONExporter::Export(Project, Folder.filePath("a.json"));
}
BENCHMARK(ExportJSON)
    ->Arg(200'000)
    ->Arg(1'000'000)
    ->Unit(benchmark::kSecond)
    ->MeasureProcessCPUTime()
    ->UseRealTime();

} // namespace
