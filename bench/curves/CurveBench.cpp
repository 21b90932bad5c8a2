/*
 * Times how fast a curve reader delivers one value over many steps, and what it costs in memory.
 * ThousandSteps writes and opens a sample, picks a point, lets the value state which part of a
 * step it needs, and has the reader go through the steps with that part. One read before the timed
 * loop takes the loading, so the loop shows the cost of the steps alone.
 */
#include "curves/CurveReader.h"
#include "curves/PointValue.h"
#include "loading/projects/ProjectManager.h"
#include "samples/SampleModel.h"
#include "samples/SampleProject.h"

#include <QCoreApplication>
#include <QFile>
#include <QTemporaryDir>

#include <benchmark/benchmark.h>

// One value in 1,000 steps of one phase. The argument is the number of nodes. "first_s" is the time up to the
// first value, for which the reader loads the mesh and the phase; "reader_MB" is what it holds in the end.

namespace {

double ResidentMegabytes()
{
    // The second number in the file is the count of resident pages. With pages of 4 kB, 256 make a
    // megabyte: 25,600 pages give 100.
    QFile File("/proc/self/statm");
    return File.open(QIODevice::ReadOnly) ? File.readLine().split(' ').value(1).toDouble() / 256 : 0;
}

// For nodes and stress points the number 1 will do. A structure node is taken from the first
// plate, so the model must have one.
TCurvePoint PointOf(const TDataModel& Model, TNSPType Kind)
{
    if (Kind != nspStructureNode)
        return {.NodeType = Kind, .ID = 1};
    const TStructure& Plate = Model.Structures.Items(fsPlate)[0];
    return TNodeStressPoint(Model.Mesh.Node(Plate.Nodes[0]), Plate).ToCurvePoint();
}

void ThousandSteps(benchmark::State& State, TSampleKind Sample, TNSPType Kind, TContourType Quantity)
{
    // Static, because the benchmark runs several times in one process but the application may
    // exist only once, and it refers to these arguments as long as it lives.
    static int ArgumentCount = 1;
    static char* Arguments[] = {const_cast<char*>("bench-curves"), nullptr};
    static const QCoreApplication Application(ArgumentCount, Arguments);
    const QTemporaryDir Folder;
    TProjectManager Project(
        WriteSampleProject(Folder.path(), {.Kind = Sample, .NodeCount = State.range(0), .StepCount = 1}),
        catCalculationResults);
    if (!Project.InitializeProject(TSampleModel(Sample).LastStep()))
        return State.SkipWithError("The sample did not open.");

    // Read after the project was opened, so the project's own memory is not charged to the reader.
    const double Before = ResidentMegabytes();
    TCurveReader Reader(Project);
    const TPointValue Value(Project.DataModel(), PointOf(Project.DataModel(), Kind), Quantity, {});
    TStepPart Part;
    Value.AddNeeds(Part);
    const auto Read = [&](int StepCount) {
        // The list repeats the last existing step, so a sample written with one step can serve for
        // 1,000.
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
    State.counters["reader_MB"] = ResidentMegabytes() - Before;
}

void Sizes(benchmark::internal::Benchmark* Benchmark)
{
    // One iteration already covers 1,000 steps: 250 ms for it means 0.25 ms a step.
    Benchmark->Arg(200'000)->Arg(1'000'000)->Iterations(1)->UseRealTime()->MeasureProcessCPUTime();
    Benchmark->Unit(benchmark::kMillisecond);
}
BENCHMARK_CAPTURE(ThousandSteps, Displacement2D, skFooting, nspNode, ctUy)->Apply(Sizes);
BENCHMARK_CAPTURE(ThousandSteps, DisplacementOfWedges, skWedges, nspNode, ctUy)->Apply(Sizes);
BENCHMARK_CAPTURE(ThousandSteps, Displacement3D, skBlock, nspNode, ctUz)->Apply(Sizes);
BENCHMARK_CAPTURE(ThousandSteps, PorePressure3D, skBlock, nspNode, ctPActive)->Apply(Sizes);
BENCHMARK_CAPTURE(ThousandSteps, Strain3D, skBlock, nspStressPoint, ctEpszz)->Apply(Sizes);
BENCHMARK_CAPTURE(ThousandSteps, PlateMoment3D, skBlock, nspStructureNode, ctPlaneStructureM11)->Apply(Sizes);

} // namespace
