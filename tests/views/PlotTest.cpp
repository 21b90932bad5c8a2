/*
 * Checks that a plot of a large scene drops its labels right after each of four moves of the view
 * and shows them again once it rests, while a small scene keeps them throughout. The plot draws
 * the scene through its renderer, and a label is recognised in the grabbed frame by the colour of
 * its box.
 */
#include "views/panels/Plot.h"

#include "render/TestView.h"

#include <QOpenGLWidget>
#include <QTest>

#include <gtest/gtest.h>

namespace {

using TScene = TTestView<TPlotWorldGimbleLockZTop>;

// A node with a label, among others.
void AddNodes(TPlotData& Data, int Count)
{
    Data.AddNodeCollection(layerMain);
    // Integer division puts 100 nodes in a row: number 250 lands at X 50 / 100.0 = 0.5 and Y 2 /
    // 1000.0 = 0.002.
    for (int Number = 1; Number <= Count; ++Number)
        Data.AddNode({Number % 100 / 100.0, Number / 100 / 1000.0, 0}, Number, 1, TScene::Rgb(255, 0, 0),
                     Number == 50, TSvkPoint::UnitZ());
}

bool HasLabel(const QImage& Picture)
{
    constexpr QRgb Box = 0xFFFACD; // clHintBoxBg
    for (int Y = 0; Y < Picture.height(); ++Y)
        for (int X = 0; X < Picture.width(); ++X)
            if ((Picture.pixel(X, Y) & RGB_MASK) == Box)
                return true;
    return false;
}

} // namespace

TEST(Plot, LeavesLabelsOutWhileALargeSceneMovesByWhateverInput)
{
    const std::function<void(TPlotWorld&)> Moves[] = {
        [](TPlotWorld& World) { World.Rotate(0.02, 0); },
        [](TPlotWorld& World) { World.KeyDown(Qt::Key_Left, {}); },
        [](TPlotWorld& World) { World.MouseWheel(-120); },
        [](TPlotWorld& World) { World.SetViewPoint(0.1, -0.5); }};
    for (const bool IsLarge : {false, true}) {
        TScene Scene;
        AddNodes(Scene.Data, IsLarge ? 100'001 : 1000);
        Scene.Fit();
        TPlot Plot;
        Plot.resize(400, 300);
        Plot.SetRenderData(&Scene.Renderer);
        Plot.show();
        ASSERT_TRUE(QTest::qWaitForWindowExposed(&Plot));
        auto& Canvas = *Plot.findChild<QOpenGLWidget*>();
        const auto IsWhole = [&] { return HasLabel(Canvas.grabFramebuffer()); };
        for (const auto& Move : Moves) {
            EXPECT_TRUE(QTest::qWaitFor(IsWhole));
            Move(Scene.World);
            // Grabbed at once, without waiting, because a large scene gets its labels back after a
            // pause.
            EXPECT_EQ(IsWhole(), !IsLarge);
        }
        EXPECT_TRUE(QTest::qWaitFor(IsWhole));
    }
}
