/*
 * Times questions about soil results: whole smoothed fields, values at element nodes, the first
 * question after a change, and single values. The benchmarks share one project, built at the first
 * call of Instance before any timed loop. Its buffers hold made-up values, so nothing is read from
 * disk. FirstQuestionOfAStep calls ModelChanged on this shared project, while the others only read
 * it.
 */
#include "core/tasks/Tasks.h"
#include "materials/MaterialList.h"
#include "materials/soil/SoilMaterial.h"
#include "results/NodeSmoothing.h"
#include "results/ResultQuery.h"
#include "samples/GeneratedMeshes.h"

#include <benchmark/benchmark.h>

#include <cmath>

// How long a view waits for the smoothed nodal field of a quantity, on a million tetrahedra of ten nodes.
namespace {

struct TLargeProject
{
    TDataModel Model;
    // Bound to Model, so it must be declared after it.
    TResultData Results{Model};

    TLargeProject()
    {
        Model.CallType = catCurveResults;
        Model.GenInfo.Is3D = true;
        TBox Box;
        Box.Min = {0, 0, 0};
        Box.Max = {55, 55, 55};
        // 55 x 55 x 55 cells of six tetrahedra are 998,250 elements. J / 14 makes four clusters:
        // layers 0 to 13 give 0, and the last one, 42 to 54, has only 13 layers.
        Model.Mesh = GenerateTetrahedra(10, Box, 55, 55, 55,
                                        {.Cluster = [](int, int J, int) { return J / 14; }, .Displace = {}});
        Model.Clusters.resize(4);
        for (int Cluster = 0; Cluster < 4; ++Cluster) {
            Model.Materials->CreateMaterial<TMatSoil>().SetSoilModel(smvMohrCoulomb);
            // Material numbers start at 1, cluster indices at 0.
            Model.Clusters[Cluster].SetSoilMatNo(Cluster + 1);
        }
        Model.ResolveMaterials();
        // The formula that ElementNodes passes on as At(0).
        Model.CalculatedResults = TCalculatedResults({{{{ctSigxxE}, {ctUx}}, {}, {}, "2*A^2+B", true}});
        Results.Reset();
        // Runs between -150 and -50 and differs from entry to entry, so the field is not uniform.
        Fill(rbStress, [](std::size_t Index) { return -100 + 50 * std::sin(double(Index)); });
        Fill(rbTotalDisplacements, [](std::size_t Index) { return 0.01 * std::sin(0.1 * double(Index)); });
        for (const TResultBuffer Buffer : {rbPExcess, rbPSteadyWithSuction, rbFlowEffSaturation})
            Fill(Buffer, [](std::size_t) { return 0.5; });
    }
    // ValueAt is a plain function pointer, so only lambdas without captures fit. It is called from
    // several threads and must depend on the index alone; then the division into ranges does not
    // affect the result.
    void Fill(TResultBuffer Buffer, double (*ValueAt)(std::size_t))
    {
        const auto Values = Results.Edit(Buffer);
        ParallelFor(std::ssize(Values), [&](std::int64_t First, std::int64_t End) {
            for (std::int64_t Index = First; Index < End; ++Index)
                Values[Index] = ValueAt(std::size_t(Index));
        });
    }
    static TLargeProject& Instance()
    {
        static TLargeProject Project;
        return Project;
    }
};

void SmoothedField(benchmark::State& State, TContourType Quantity)
{
    const TLargeProject& Project = TLargeProject::Instance();
    const TResultQuery Query(Project.Results, Quantity, {.IsSmoothed = true});
    // Asked once ahead of the loop, so that the shared preparation is not charged to the quantity
    // measured.
    benchmark::DoNotOptimize(Query.SmoothedValues()); // strains and smoothing are made for all quantities
    for (auto _ : State)
        benchmark::DoNotOptimize(Query.SmoothedValues());
    State.counters["elements"] = Project.Model.Mesh.ElementCount();
    State.counters["nodes"] = Project.Model.Mesh.NodeCount();
}

void ElementNodes(benchmark::State& State, TContourType Quantity)
{
    const TLargeProject& Project = TLargeProject::Instance();
    // Ten nodes for each element; the same memory is filled again in every iteration.
    std::vector<double> Values(std::size_t(Project.Model.Mesh.ElementCount()) * 10);
    for (auto _ : State)
        TResultQuery(Project.Results, Quantity,
                     {.IsSmoothed = true, .Parameter = Project.Model.CalculatedResults.At(0)})
            .ElementValues(nspNode, 0, Values);
}

// Once per step: which elements share their values, and the strains.
void FirstQuestionOfAStep(benchmark::State& State)
{
    TLargeProject& Project = TLargeProject::Instance();
    for (auto _ : State) {
        // Without this call only the first iteration would ask a first question.
        Project.Results.ModelChanged();
        benchmark::DoNotOptimize(TResultQuery(Project.Results, ctEpsxx, {.IsSmoothed = true})
                                     .Value(TResultEntity::SoilNode(0, 0)));
    }
}

void OneValue(benchmark::State& State)
{
    const TLargeProject& Project = TLargeProject::Instance();
    int Element = 0;
    for (auto _ : State)
        benchmark::DoNotOptimize(TResultQuery(Project.Results, ctSigxxE, {.IsSmoothed = true})
                                     .Value(TResultEntity::SoilNode(Element = (Element + 7919) % 900000, 2)));
}

// Real time is used here so that work done on other threads is counted as waiting time too.
BENCHMARK_CAPTURE(SmoothedField, StressComponent, ctSigxxE)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK_CAPTURE(SmoothedField, PrincipalStress, ctSigmaEffective1)
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();
BENCHMARK_CAPTURE(SmoothedField, TotalStress, ctSigxxT)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK_CAPTURE(SmoothedField, RelativeShearStress, ctRelativeShearStress)
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();
BENCHMARK_CAPTURE(SmoothedField, DeviatoricStrain, ctTotalDeviatoricStrain)
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();
BENCHMARK_CAPTURE(SmoothedField, Displacement, ctUtot)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK_CAPTURE(ElementNodes, PrincipalStress, ctSigmaEffective1)
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();
BENCHMARK_CAPTURE(ElementNodes, UserFormula, ctCalcParameter)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(FirstQuestionOfAStep)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(OneValue);

} // namespace
