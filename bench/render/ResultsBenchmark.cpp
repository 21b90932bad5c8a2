/*
 * Times the drawing of synthetic result plots into an offscreen window. A fill function puts
 * arrows, stress points, shading or lines into the plot data; BM_Build repeats this with the first
 * frame, while BM_Rotate fills once and times later frames only. TBenchWindow waits for the
 * graphics card after each frame, so the times include its work. EnsureApplication must come
 * first, since the window needs a Qt application for its context.
 */
#include "BenchWindow.h"
#include "tests/render/TestView.h"

#include <benchmark/benchmark.h>

#include <QElapsedTimer>

// Result plots of a large model: building the scene with its first frame, and the frame at the end of a
// rotation. Arrows and symbols are not drawn during the rotation itself.

namespace {
using TView = TTestView<TPlotWorldGimbleLockZTop>;
using TFill = void (*)(TPlotData& Data);

constexpr int GridSide = 100;     // a million points
constexpr int SurfaceSide = 1000; // 2 million triangles

// Counts along X first, then Y, then Z: index 12,345 gives (45, 23, 1).
TSvkPoint GridPoint(int Index)
{
    return {double(Index % GridSide), double(Index / GridSide % GridSide),
            double(Index / GridSide / GridSide)};
}

// Z stays between -87.5 and 87.5 on the surface, inside the range of Legend. At (1000, 1000) it is
// 1e-7 x 500 x 700 x 500 x 5 = 87.5.
TSvkPoint SurfacePoint(int X, int Y)
{
    return {double(X), double(Y), 1e-7 * (X - 500) * (X - 300) * (Y - 500) * 5};
}

// Divides -90 to 90 into equal bands. With 20 bands each is 9 high, the first from -90 to -81, and
// red rises from 0 to 242.
std::vector<TContourInterval> Legend(int Count)
{
    std::vector<TContourInterval> Intervals;
    for (int Index = 0; Index < Count; ++Index)
        Intervals.push_back({-90 + 180.0 * Index / Count, -90 + 180.0 * (Index + 1) / Count,
                             TView::Rgb(255 * Index / Count, 120, 80)});
    return Intervals;
}

void Arrows(TPlotData& Data)
{
    TPlotRecArrows& Set = Data.AddArrows(layerGeo);
    for (int Index = 0; Index < GridSide * GridSide * GridSide; ++Index) {
        const TSvkPoint P = GridPoint(Index);
        // The arrows circle the Z axis and grow with the distance from it: the one at (50, 0, 0)
        // ends at (50, -1, 0.2).
        Set.Add(P, P + 0.02 * TSvkPoint{P.Y, -P.X, 10}, 0x0000FF);
    }
}

void AddStressPoints(TPlotData& Data, bool HasLabels)
{
    Data.AddStressPointCollection(layerGeo);
    for (int Index = 0; Index < GridSide * GridSide * GridSide; ++Index)
        Data.AddStressPoint(GridPoint(Index), Index + 1, 0.8, 0xC000C0, HasLabels);
}

void StressPoints(TPlotData& Data)
{
    AddStressPoints(Data, false);
}

void LabelledStressPoints(TPlotData& Data)
{
    AddStressPoints(Data, true);
}

TPlotRecContourTris& AddShading(TPlotData& Data)
{
    TPlotRecContourTris& Set = Data.AddPlotRecContourTris(layerMain, false, true);
    Set.Reserve(2 * SurfaceSide * SurfaceSide);
    for (int Y = 0; Y < SurfaceSide; ++Y)
        for (int X = 0; X < SurfaceSide; ++X) {
            const TSvkPoint A = SurfacePoint(X, Y), B = SurfacePoint(X + 1, Y),
                            C = SurfacePoint(X + 1, Y + 1), D = SurfacePoint(X, Y + 1);
            // Both triangles of a cell carry the same element number, counted row by row.
            const T3DElemSide Side{.Side = esSoil_TSide_1, .ElemNo = Y * SurfaceSide + X};
            Set.AddTri(A, B, C, {A.Z, B.Z, C.Z}, 0, Side);
            Set.AddTri(C, D, A, {C.Z, D.Z, A.Z}, 0, Side);
        }
    Set.SetBands(Legend(20), true);
    return Set;
}

void Shading(TPlotData& Data)
{
    AddShading(Data);
}

void MeshLines(TPlotData& Data)
{
    TPlotRecLinePieces& Lines = Data.AddPlotRecLinePieces(layerMain);
    // Each second point starts one line along X and one along Y, so no piece is added twice:
    // 500,000 lines in all.
    for (int Y = 0; Y < SurfaceSide; Y += 2)
        for (int X = 0; X < SurfaceSide; X += 2)
            for (const TSvkPoint& End : {SurfacePoint(X + 2, Y), SurfacePoint(X, Y + 2)})
                Lines.AddLine(SurfacePoint(X, Y), End, 0);
}

void BM_Build(benchmark::State& State, TFill Fill)
{
    EnsureApplication();
    TBenchWindow Window;
    TView View;
    for (auto _ : State) {
        // Without this, each iteration would add to the plots of the previous one.
        View.Data.Clear();
        Fill(View.Data);
        View.Fit();
        Window.Draw(View.Renderer);
    }
}

void BM_Rotate(benchmark::State& State, TFill Fill, TAAModes AAMode)
{
    EnsureApplication();
    TBenchWindow Window;
    TView View(900, AAMode);
    Fill(View.Data);
    View.Fit();
    // Takes the building of the scene out of the timed loop.
    Window.Draw(View.Renderer);
    for (auto _ : State) {
        View.World.Rotate(0.01, 0);
        Window.Draw(View.Renderer);
    }
}

void InMilliseconds(benchmark::internal::Benchmark* Benchmark)
{
    Benchmark->Unit(benchmark::kMillisecond)->UseRealTime()->MeasureProcessCPUTime();
}

BENCHMARK_CAPTURE(BM_Build, Arrows, Arrows)->Apply(InMilliseconds);
BENCHMARK_CAPTURE(BM_Build, StressPoints, StressPoints)->Apply(InMilliseconds);
BENCHMARK_CAPTURE(BM_Build, Shading, Shading)->Apply(InMilliseconds);
BENCHMARK_CAPTURE(BM_Rotate, Arrows, Arrows, aaNone)->Apply(InMilliseconds);
BENCHMARK_CAPTURE(BM_Rotate, StressPoints, StressPoints, aaNone)->Apply(InMilliseconds);
BENCHMARK_CAPTURE(BM_Rotate, LabelledStressPoints, LabelledStressPoints, aaNone)->Apply(InMilliseconds);
BENCHMARK_CAPTURE(BM_Rotate, Shading, Shading, aaNone)->Apply(InMilliseconds);
BENCHMARK_CAPTURE(BM_Rotate, AntiAliasedMeshLines, MeshLines, aa4x)->Apply(InMilliseconds);

// What a new legend adds to a frame, to be compared with BM_Build/Shading less BM_Rotate/Shading.
void BM_NewLegend(benchmark::State& State)
{
    EnsureApplication();
    TBenchWindow Window;
    TView View;
    TPlotRecContourTris& Set = AddShading(View.Data);
    View.Fit();
    const auto TimeOfFrame = [&] {
        QElapsedTimer Timer;
        Timer.start();
        Window.Draw(View.Renderer);
        return 1e-9 * double(Timer.nsecsElapsed());
    };
    // The first frame also builds the scene and must not count.
    TimeOfFrame();
    int Count = 20;
    double Added = 0;
    for (auto _ : State) {
        // The count rises from 21, so no iteration repeats an earlier legend.
        Set.SetBands(Legend(++Count), true);
        // Kept in a variable because C++ does not fix which side of a subtraction is evaluated
        // first. The second frame shows the same legend again, so the difference is what the new
        // one costs.
        const double WithNewLegend = TimeOfFrame();
        Added += WithNewLegend - TimeOfFrame();
    }
    State.counters["added_ms"] = {1000 * Added, benchmark::Counter::kAvgIterations};
}
BENCHMARK(BM_NewLegend)->Iterations(20)->Apply(InMilliseconds);
} // namespace
