/*
 * Times the integration of stresses to body forces and to section forces, on generated soil with a
 * uniform stress state. TSoil prepares model, results and smoothing once, outside the timed loops.
 */
#include "forces/BodyForces.h"
#include "forces/SectionForces.h"
#include "materials/MaterialList.h"
#include "materials/soil/SoilMaterial.h"
#include "samples/GeneratedMeshes.h"

#include <benchmark/benchmark.h>

namespace {

// Takes over any soil mesh, flat or spatial: Is3D follows from its element type. Results is bound
// to Model and must be declared after it.
struct TSoil
{
    TDataModel Model;
    TResultData Results{Model};

    explicit TSoil(TMesh Mesh)
    {
        Model.CallType = catCurveResults;
        Model.Mesh = std::move(Mesh);
        Model.GenInfo.Is3D = Model.Mesh.ElementType().Is3D();
        Model.Materials->CreateMaterial<TMatSoil>().SetValue(ppGammaSat, 20);
        Model.Clusters.emplace_back().SetSoilMatNo(1);
        Model.ResolveMaterials();
        // Results was made for an empty model, so it is reset once mesh and materials are in
        // place, before buffers are edited.
        Results.Reset();
        std::ranges::fill(Results.Edit(rbStress), -100);
        std::ranges::fill(Results.Edit(rbPSteadyWithSuction), -10);
        Results.NodeSmoothing(); // once per step, for all views
    }
};

bool All(int)
{
    return true;
}

// 3,556,224 tetrahedra of ten nodes, about 2 GB.
void BodyOfAllSoil(benchmark::State& State)
{
    const TSoil Soil(GenerateTetrahedra(10, {{0, 0, 0}, {84, 84, 84}}, 84, 84, 84));
    for (auto _ : State)
        benchmark::DoNotOptimize(ComputeBodyForces(Soil.Results, All, true));
}
BENCHMARK(BodyOfAllSoil)->Unit(benchmark::kMillisecond)->UseRealTime()->MeasureProcessCPUTime();

// 100,000 triangles; the sections are 20 cells wide.
void SectionsOfOneSegment(benchmark::State& State)
{
    const TSoil Soil(GenerateTriangles(6, {{0, 0, 0}, {250, 200, 0}}, 250, 200));
    // At Y = 100.3 the line runs inside a row of cells, not along their edges.
    TCenterLineSegment Segment({20, 100.3, 0}, {104, 100.3, 0});
    Segment.SetRadius(0, 10);
    Segment.SetRadius(1, 10);
    for (auto _ : State)
        State.counters["stations"] =
            double(ComputeSectionForces(Soil.Results, All, Segment, true).Stations.Coords.size());
}
BENCHMARK(SectionsOfOneSegment)->Unit(benchmark::kMillisecond)->UseRealTime()->MeasureProcessCPUTime();

} // namespace
