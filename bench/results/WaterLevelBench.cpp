#include "results/PhreaticSurface.h"
#include "tests/support/LoadedModel.h"

#include <benchmark/benchmark.h>

// The water level of a step, in a block of ten-node tetrahedra with a slightly sloping level.
static void WaterLevel(benchmark::State& State)
{
    const int Cells = int(State.range(0));
    TBox Box;
    Box.Min = {0, 0, 0};
    Box.Max = {100, 100, 100};
    TLoadedModel Loaded(GenerateTetrahedra(10, Box, Cells, Cells, Cells));
    Loaded.SetPorePressure([](const TSvkPoint& P, int) { return 10 * (P.Y - 51 - 0.01 * P.X); });
    for (auto Step : State)
        benchmark::DoNotOptimize(BuildPhreaticSurface(Loaded.Results));
    State.counters["nodes"] = Loaded.Model.Mesh.NodeCount();
}
BENCHMARK(WaterLevel)->Arg(20)->Arg(50)->Arg(84)->Unit(benchmark::kMillisecond);
