/*
 * Times the preparation of a tetrahedral mesh and the searches in it: finishing, linking
 * neighbours, outlining a cluster, building the point search and using it. MeshOf makes one mesh
 * per size and keeps it, so the benchmarks work on the same constant mesh.
 */
#include "model/mesh/ClusterBorder.h"
#include "model/mesh/SoilHash.h"
#include "model/mesh/SoilSides.h"
#include "samples/GeneratedMeshes.h"

#include <benchmark/benchmark.h>

#include <map>
#include <random>

// Ten-node tetrahedra; the argument is thousands of nodes. Time must grow with the mesh, no faster.
namespace {
const TMesh& MeshOf(const benchmark::State& State)
{
    static std::map<std::int64_t, TMesh> Meshes;
    TMesh& Mesh = Meshes[State.range(0)];
    if (Mesh.NodeCount() == 0) {
        // Mid-side nodes give 2 x Cells + 1 nodes along an edge, solved here for Cells and rounded
        // down. For 500 the cube root is 79.4, so Cells is 39 and the mesh has 79 cubed, or
        // 493,039 nodes.
        const int Cells = int((std::cbrt(State.range(0) * 1000.) - 1) / 2);
        TBox Box;
        Box.Min = {0, 0, 0};
        Box.Max = {100, 100, 100};
        Mesh = GenerateTetrahedra(10, Box, Cells, Cells, Cells);
    }
    return Mesh;
}

void ShowSizes(benchmark::State& State, const TMesh& Mesh)
{
    State.counters["nodes"] = Mesh.NodeCount();
    State.counters["elements"] = Mesh.ElementCount();
    State.counters["MB"] = double(Mesh.MemoryUsed()) / 1e6;
}

void FinishMesh(benchmark::State& State)
{
    const TMesh& Mesh = MeshOf(State);
    for (auto _ : State) {
        State.PauseTiming();
        // Finish changes its mesh, so it gets a copy, made while the clock stands still.
        TMesh Copy = Mesh;
        State.ResumeTiming();
        Copy.Finish();
    }
    ShowSizes(State, Mesh);
}

void LinkNeighbours(benchmark::State& State)
{
    const TMesh& Mesh = MeshOf(State);
    for (auto _ : State)
        benchmark::DoNotOptimize(TSoilSides(Mesh).MatchNeighbours());
}

void BuildOutline(benchmark::State& State)
{
    const TMesh& Mesh = MeshOf(State);
    for (auto _ : State)
        benchmark::DoNotOptimize(BuildClusterBorder3D(Mesh, std::array{1}));
}

void BuildSearch(benchmark::State& State)
{
    const TMesh& Mesh = MeshOf(State);
    for (auto _ : State)
        benchmark::DoNotOptimize(TSoilHash(Mesh));
}

void LocatePoint(benchmark::State& State)
{
    const TMesh& Mesh = MeshOf(State);
    const TSoilHash Hash(Mesh);
    // The fixed seed gives the same series of points in every run.
    std::mt19937 Random(1);
    std::uniform_real_distribution<double> Place(0, 100);
    for (auto _ : State)
        if (!Hash.GetSoilElemAt({Place(Random), Place(Random), Place(Random)}))
            State.SkipWithError("a point inside the block was not found");
}
} // namespace

// Starts with Arg, without an arrow, because it is used behind one.
#define MESH_SIZES Arg(500)->Arg(5000)->Unit(benchmark::kMillisecond)->UseRealTime()
BENCHMARK(FinishMesh)->MESH_SIZES;
BENCHMARK(LinkNeighbours)->MESH_SIZES;
BENCHMARK(BuildOutline)->MESH_SIZES;
BENCHMARK(BuildSearch)->MESH_SIZES;
BENCHMARK(LocatePoint)->Arg(500)->Arg(5000)->Unit(benchmark::kMicrosecond);
