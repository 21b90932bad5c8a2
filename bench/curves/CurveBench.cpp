#include "curves/CurveReader.h"
#include "curves/PointValue.h"
#include "loading/projects/ProjectManager.h"
#include "samples/SampleModel.h"
#include "samples/SampleProject.h"

#include <QCoreApplication>
#include <QTemporaryDir>

#include <benchmark/benchmark.h>

// One node's displacement in 1,000 steps of one phase of the 3D sample. The argument is the number of nodes.
// "first" is the time up to the first value, for which the reader loads the mesh and the phase.

namespace {

void CurveOverThousandSteps(benchmark::State& State)
{
    static int ArgumentCount = 1;
    static char* Arguments[] = {const_cast<char*>("bench-curves"), nullptr};
    static const QCoreApplication Application(ArgumentCount, Arguments);
    const QTemporaryDir Folder;
    TProjectManager Project(
        WriteSampleProject(Folder.path(), {.Kind = skBlock, .NodeCount = State.range(0), .StepCount = 1}),
        catCalculationResults);
    if (!Project.InitializeProject(TSampleModel(skBlock).LastStep()))
        return State.SkipWithError("The sample did not open.");

    TCurveReader Reader(Project);
    const TPointValue Value(Project.DataModel(), {.ID = 1}, ctUz, 0);
    TStepPart Part;
    Value.AddNeeds(Part);
    const auto Read = [&](int StepCount) {
        Reader.ForEachStep(
            std::vector(StepCount, Project.ExistingSteps().back()), Part,
            [&](std::size_t, const TResultData& Results) { benchmark::DoNotOptimize(Value.Of(Results)); });
    };
    const auto Start = std::chrono::steady_clock::now();
    Read(1);
    State.counters["first_s"] =
        std::chrono::duration<double>(std::chrono::steady_clock::now() - Start).count();
    for (auto _ : State)
        Read(1000);
}
BENCHMARK(CurveOverThousandSteps)
    ->Arg(100'000)
    ->Arg(1'000'000)
    ->Iterations(1)
    ->UseRealTime()
    ->MeasureProcessCPUTime()
    ->Unit(benchmark::kMillisecond);

} // namespace
