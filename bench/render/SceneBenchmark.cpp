#include "BenchWindow.h"
#include "tests/render/TestView.h"

#include <benchmark/benchmark.h>

// What an engineer feels when rotating a large model and pointing at it. Run it on the GPU to be measured,
// or under Xvfb for software rendering.

namespace {
struct TLargeView : TTestView<TPlotWorldGimbleLockZTop>
{
    // A hilly surface of 2 x Side x Side triangles, coloured like a contour plot.
    TLargeView(int Side, TAAModes AAMode) : TTestView(900, AAMode)
    {
        World.SetDrawingSize(1200, 900);
        TPlotRecTris& Set = Data.AddPlotRecTris(layerMain, false, true);
        Set.Reserve(2 * Side * Side);
        const auto At = [&](int X, int Y) {
            return TSvkPoint{double(X), double(Y),
                             Side * 0.05 * std::sin(9.0 * X / Side) * std::cos(7.0 * Y / Side)};
        };
        for (int Y = 0; Y < Side; ++Y)
            for (int X = 0; X < Side; ++X)
                Set.AddQuad(At(X, Y), At(X + 1, Y), At(X + 1, Y + 1), At(X, Y + 1),
                            Rgb(255 * X / Side, 120, 80),
                            {.Side = esSoil_TSide_1, .Elem = X, .ElemNo = Y * Side + X});
        Fit();
    }
};

constexpr int LargeSide = 1000; // 2 million triangles

void TurnView(benchmark::State& State, TRenderQuality Quality)
{
    EnsureApplication();
    TLargeView View(LargeSide, TAAModes(State.range(0)));
    View.Settings.SetHardwareMode(int(State.range(1)));
    View.Renderer.SetQuality(Quality);
    TBenchWindow Window;
    Window.Draw(View.Renderer);
    for (auto _ : State) {
        View.World.Rotate(0.01, 0);
        Window.Draw(View.Renderer);
    }
}

void BM_Turn(benchmark::State& State)
{
    TurnView(State, rqLower);
}
BENCHMARK(BM_Turn)
    ->ArgNames({"AAMode", "Level"})
    ->Args({aaNone, 5})
    ->Args({aa4x, 5})
    ->Args({aaNone, 4})
    ->Args({aaNone, 3})
    ->Unit(benchmark::kMillisecond);

// The first pick after a rotation draws the ids, later ones look them up.
void BM_FirstPick(benchmark::State& State)
{
    EnsureApplication();
    TLargeView View(LargeSide, aaNone);
    View.Renderer.PlotRecsAt(600, 450);
    for (auto _ : State) {
        View.World.Rotate(0.01, 0);
        if (View.Renderer.PlotRecsAt(600, 450).empty())
            State.SkipWithError("nothing was hit");
    }
}
BENCHMARK(BM_FirstPick)->Unit(benchmark::kMillisecond);

void BM_LaterPick(benchmark::State& State)
{
    EnsureApplication();
    TLargeView View(LargeSide, aaNone);
    int X = 300;
    View.Renderer.PlotRecsAt(X, 450);
    for (auto _ : State)
        benchmark::DoNotOptimize(View.Renderer.PlotRecsAt(X = 300 + (X + 1) % 600, 450, 1));
}
BENCHMARK(BM_LaterPick)->Unit(benchmark::kMicrosecond);

// More items than three bytes of colour can tell apart.
void BM_PickAmong18Million(benchmark::State& State)
{
    EnsureApplication();
    constexpr int Side = 3000;
    TLargeView View(Side, aaNone);
    View.World.TopView();
    const TSvkPoint Near{Side - 20.5, Side - 30.4, 0};
    for (auto _ : State) {
        const auto Pixel = View.Renderer.WorldToClient(Near);
        const auto Picked = View.Renderer.PlotRecsAt(Pixel->x(), Pixel->y());
        if (Picked.empty() || std::abs(Picked[0].ElemSide.ElemNo / Side - Near.Y) > 20)
            State.SkipWithError("the wrong item was hit");
        View.World.SetChanged(true);
    }
}
BENCHMARK(BM_PickAmong18Million)->Unit(benchmark::kMillisecond)->Iterations(1);

// All nodes of a large mesh, as they show when the view has come to rest.
void BM_Nodes(benchmark::State& State)
{
    EnsureApplication();
    const int Side = int(State.range(0));
    TTestView<TPlotWorldGimbleLockZTop> View;
    View.World.SetDrawingSize(1200, 900);
    TPlotRecSymbolCollection& Nodes = View.Data.AddNodeCollection(layerMain);
    Nodes.Reserve(Side * Side * Side);
    for (int Node = 0; Node < Side * Side * Side; ++Node)
        Nodes.Add({double(Node % Side), double(Node / Side % Side), double(Node / Side / Side)}, Node + 1, 1,
                  TTestView<TPlotWorld2D>::Rgb(190, 0, 0));
    View.Fit();
    View.Draw();
    for (auto _ : State) {
        View.World.Rotate(0.01, 0);
        View.Draw();
    }
}
BENCHMARK(BM_Nodes)->Arg(100)->Unit(benchmark::kMillisecond);

// First picture of a new scene: batches, upload, drawing.
void BM_FirstPicture(benchmark::State& State)
{
    EnsureApplication();
    TLargeView View(LargeSide, aaNone);
    for (auto _ : State) {
        View.Data.Invalidate(layerMain);
        View.Draw();
    }
}
BENCHMARK(BM_FirstPicture)->Unit(benchmark::kMillisecond);
} // namespace
