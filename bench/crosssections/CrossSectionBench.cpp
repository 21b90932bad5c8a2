/*
 * Times cuts through large generated meshes: moving a cut and evaluating it, asking a kept cut for
 * a quantity, finding its borders, and placing many short cuts across a long one. The first three
 * share one 3D project with uniform results, which is built on first use and then only read. The
 * last makes a 2D mesh of its own and works with cut frames directly.
 */
#include "crosssections/CrossSection.h"
#include "materials/MaterialList.h"
#include "materials/soil/SoilMaterial.h"
#include "samples/GeneratedMeshes.h"

#include <benchmark/benchmark.h>

// Cuts through 84 x 84 x 84 cells: 3,556,224 tetrahedra of ten nodes, about 2 GB with their stresses.
namespace {

// Results is constructed from Model and so has to be declared after it.
struct TLargeProject
{
    TDataModel Model;
    TResultData Results{Model};

    TLargeProject()
    {
        Model.CallType = catCurveResults;
        Model.GenInfo.Is3D = true;
        // Cells of size 1, six tetrahedra in each: 84 x 84 x 84 x 6 = 3,556,224.
        Model.Mesh = GenerateTetrahedra(10, {{0, 0, 0}, {84, 84, 84}}, 84, 84, 84);
        // The cluster below refers to this material by number 1, so both have to be there before
        // ResolveMaterials.
        Model.Materials->CreateMaterial<TMatSoil>().SetSoilModel(smvMohrCoulomb);
        Model.Clusters.emplace_back().SetSoilMatNo(1);
        Model.ResolveMaterials();
        // Results was constructed while the model was still empty, so it is reset once the mesh is
        // there and before its arrays are filled.
        Results.Reset();
        std::ranges::fill(Results.Edit(rbStress), -100);
        std::ranges::fill(Results.Edit(rbTotalDisplacements), 0.01);
        Results.NodeSmoothing(); // once per step, for all views
    }
    // Built by the first call, which the benchmarks make before their timed loops. It is const
    // because they share it.
    static const TLargeProject& Instance()
    {
        static const TLargeProject Project;
        return Project;
    }
};

// At 41.5 the plane runs through the middle of a layer of cells, not along their faces.
const TCrossSectionPoints Plane = CrossSectionPointsVertical({41.5, 0, 0}, {41.5, 0, 1}, true, true);
const TCrossSectionPoints Line = CrossSectionPoints3DLine({0, 1.3, 2.6}, {84, 80, 70}, false);

// From the points to geometry and values, as for every move.
void MovedCut(benchmark::State& State, const TCrossSectionPoints& Points, TContourType Quantity)
{
    const TLargeProject& Project = TLargeProject::Instance();
    TBaseCrossSection Cut(Project.Model, 0, Points);
    double Step = 0.01;
    for (auto _ : State) {
        // The moves are -0.01, 0.01, -0.01 and so on, so the points change each time but the cut
        // does not drift away.
        Cut.Move(Step = -Step);
        benchmark::DoNotOptimize(Cut.CalculateValuesForCrossSectionSoilElemList(
            Project.Results, {.Scalars = {Quantity, ctNone, ctNone}, .Options = {.IsSmoothed = true}}));
    }
    State.counters["pieces"] = Cut.CrossSectionSoilElemList().Count();
}

// The geometry is kept.
void NewQuantity(benchmark::State& State, TContourType Quantity)
{
    const TLargeProject& Project = TLargeProject::Instance();
    TBaseCrossSection Cut(Project.Model, 0, Plane);
    // Built ahead of the loop, so that finding the pieces is not part of the time.
    Cut.Build();
    for (auto _ : State)
        benchmark::DoNotOptimize(
            Cut.Query(Project.Results, Quantity, {.IsSmoothed = true}).Values(Cut.BuildCrossSectionList()));
}

void Borders(benchmark::State& State)
{
    const TBaseCrossSection Cut(TLargeProject::Instance().Model, 0, Plane);
    for (auto _ : State)
        benchmark::DoNotOptimize(Cut.GetBorders());
}

// 500 short lines across one long one, in 100,000 triangles.
void NormalLines(benchmark::State& State)
{
    TDataModel Model;
    // 224 x 224 squares of two triangles make 100,352.
    Model.Mesh = GenerateTriangles(6, {{0, 0, 0}, {224, 224, 0}}, 224, 224);
    const auto FrameOf = [&](const TSvkPoint& From, const TSvkPoint& To) {
        return *TCutFrame::Of(CrossSectionPoints2D(From, To, false), Model);
    };
    const TCutFrame Segment = FrameOf({10, 10, 0}, {130, 100, 0});
    const double Radius = 5;
    for (auto _ : State) {
        // One search along the long line narrows the mesh for all 500 short ones. Its radius
        // equals their reach to either side; with a smaller one they could miss elements near
        // their ends.
        const std::vector<int> Near = FindElementsNearCut(Model.Mesh, Segment, Radius);
        for (int Station = 0; Station < 500; ++Station) {
            // Both ends count as stations, so there are 499 gaps: Station 0 gives 0 and Station
            // 499 gives Segment.End.
            const TSvkPoint P = Segment.PointAt(Segment.End * Station / 499), Reach = Radius * Segment.Normal;
            benchmark::DoNotOptimize(CutSoilElements(Model.Mesh, FrameOf(P - Reach, P + Reach), Near));
        }
    }
}

void Timing(benchmark::internal::Benchmark* Benchmark)
{
    Benchmark->Unit(benchmark::kMillisecond)->UseRealTime()->MeasureProcessCPUTime();
}

// With ctNone for the quantity this is the base: what the next one takes beyond it is the price of
// the values.
BENCHMARK_CAPTURE(MovedCut, PlaneGeometry, Plane, ctNone)->Apply(Timing);
BENCHMARK_CAPTURE(MovedCut, PlaneWithNormalStress, Plane, ctEffNormalStress)->Apply(Timing);
BENCHMARK_CAPTURE(MovedCut, LineWithStress, Line, ctSigxxE)->Apply(Timing);
BENCHMARK_CAPTURE(NewQuantity, Displacement, ctUtot)->Apply(Timing);
BENCHMARK_CAPTURE(NewQuantity, PrincipalStress, ctSigmaEffective1)->Apply(Timing);
BENCHMARK(Borders)->Apply(Timing);
BENCHMARK(NormalLines)->Apply(Timing);

} // namespace
