/*
 * Checks how a renderer treats primitive renderers added by overriding MakeRenderers, and how it
 * recovers when making or drawing them throws. The family tests pick pixels through PlotRecsAt and
 * compare the ids found: from both sides of a wall, in a flat view, and before and after an
 * unpicked text appears. The failure tests switch flags of a renderer between draws and look at
 * the picture that follows. MakeRenderers is called per layer, and the overrides recognise a layer
 * by its address.
 */
#include "render/TestFamily.h"

#include <gtest/gtest.h>

#include <numbers>

// Whatever a family asks for beyond plain geometry: texts that can be picked, a look that depends on the
// camera, a camera of its own.
TEST(RendererFamily, GetsWhatItAsksForAtEveryLevel)
{
    for (int Level = 1; Level <= 6; ++Level) {
        SCOPED_TRACE(Level);
        TTestFamilyView View(400);
        View.Settings.SetHardwareMode(Level);
        // Items count from 0, so -1 for nothing and -2 for the wall cannot be mistaken for one.
        const auto Pick = [&](const QPoint& Pixel) {
            const auto Picked = View.Renderer.PlotRecsAt(Pixel.x(), Pixel.y());
            return Picked.empty()                            ? -1
                   : Picked.front().ElemSide.Side == esPlate ? -2
                                                             : Picked.front().ElemSide.Elem;
        };
        const auto PickAt = [&](const TSvkPoint& Place) { return Pick(*View.Renderer.WorldToClient(Place)); };
        constexpr int Plate = -2;

        View.World.SetViewPoint(0, 0);
        EXPECT_EQ(PickAt({0, 0, 0.75}), TTestFamily::HiddenFromBehind);
        EXPECT_EQ(PickAt({6, 0, 0.75}), TTestFamily::Sphere);
        EXPECT_EQ(PickAt({5, 3, 0.5}), Plate); // the text is behind it
        // This one shines through, where there are letters.
        const QPoint Center = *View.Renderer.WorldToClient({9, 3, 0.5});
        EXPECT_EQ(Pick(Center), Plate);
        // The middle of the O is a hole that shows the wall. The search walks right until it meets
        // the stroke and gives up at 40, which then fails the upper limit of 35.
        int Right = 0;
        while (Right < 40 && Pick(Center + QPoint(Right, 0)) != TTestFamily::OpenText)
            ++Right;
        EXPECT_GT(Right, 5);
        EXPECT_LT(Right, 35);
        // The corner camera spans 10 units over 400 pixels, which puts its origin at (80, 320).
        // This pixel is 20 higher, half a unit up the pointer.
        EXPECT_EQ(Pick({80, 300}), TTestFamily::Pointer);

        // From here the wall at Y = 1 covers the row at Y = 0, and the text at Y = 3 stands in
        // front of the wall.
        View.World.SetViewPoint(std::numbers::pi, 0);
        EXPECT_EQ(PickAt({5, 3, 0.5}), TTestFamily::BoxedText);
        EXPECT_EQ(PickAt({0, 0, 0.75}), Plate);
        EXPECT_EQ(Pick({80, 300}), TTestFamily::Pointer);
    }
}

namespace {
// A text in the first layer that is only looked at.
class TNote : public TBasePlotRecRenderer
{
public:
    TNote() { FLabels.emplace_back().Text = QStringLiteral("Note"); }
    TPickedPlotRec ItemAt(int, std::size_t, const TPickRay&) const override { return {}; }
};

class TNotingRenderer : public TTestFamilyRenderer
{
public:
    using TTestFamilyRenderer::TTestFamilyRenderer;

private:
    TPlotRecRendererList MakeRenderers(const TPlotLayer& Layer, bool Is3D) const override
    {
        TPlotRecRendererList Result = TTestFamilyRenderer::MakeRenderers(Layer, Is3D);
        // The first round of the test finds this layer empty and gets no note; the triangle added
        // at the end of that round brings one for the second.
        if (&Layer == &View().PlotData->Layer(layerMaterial) && Layer.RecordCount() > 0)
            Result.push_back(std::make_unique<TNote>());
        return Result;
    }
};
} // namespace

// Ids are not drawn again when such a text comes or goes.
TEST(RendererFamily, TextsThatAreNotPickedChangeNoAnswer)
{
    TTestView<TPlotWorldGimbleLockZTop, TNotingRenderer> View(400);
    // No record has been added yet that could give the view its extent.
    View.World.SetBoundingBox({{-1, -1, -1}, {11, 4, 4}});
    View.World.SetViewPoint(std::numbers::pi, 0);
    const QPoint Text = *View.Renderer.WorldToClient({5, 3, 0.5});
    for (bool HasNote : {false, true}) {
        const auto Picked = View.Renderer.PlotRecsAt(Text.x(), Text.y());
        ASSERT_FALSE(Picked.empty());
        EXPECT_EQ(Picked.front().ElemSide.Elem, TTestFamily::BoxedText) << HasNote;
        View.Data.AddSelectedTriangle({0, 0, 0}, {1, 0, 0}, {0, 0, 1}, false, true, layerMaterial, 0);
    }
}

// What no record has been added for has no order of its own.
TEST(RendererFamily, LiesInItsLayerInFlatViews)
{
    TTestView<TPlotWorld2D, TTestFamilyRenderer> View;
    View.Data.AddQuad({0, -2, 0}, {8, -2, 0}, {8, 2, 0}, {0, 2, 0}, layerMaterial,
                      {.IsTwoSided = true, .Item = {.Side = esPlate}});
    View.Fit();
    const QPoint Pixel = *View.Renderer.WorldToClient({2, 0, 0});
    const auto Picked = [&] { return View.Renderer.PlotRecsAt(Pixel.x(), Pixel.y()).front().ElemSide; };
    EXPECT_EQ(Picked(), T3DElemSide::Link(TTestFamily::Cylinder)) << "alone in its layer";
    // Lies in a corner, away from (2, 0), so the layer gains a record while nothing new covers the
    // pixel.
    View.Data.AddTriangle({8, 2, 0}, {7, 2, 0}, {8, 1, 0}, layerMain, {.IsTwoSided = true});
    EXPECT_EQ(Picked(), T3DElemSide::Link(TTestFamily::Cylinder)) << "with a record that came later";
}

namespace {
// Fails while it is drawn.
class TFailingFamily : public TBasePlotRecRenderer
{
public:
    TFailingFamily()
    {
        TBatch& Batch = FBatches.emplace_back();
        // Throws when the shape is asked for, not when the family is made. The plus turns the
        // lambda into a function pointer.
        Batch.Shape = +[](int) -> const TUnitShape& { throw std::bad_alloc(); };
        Batch.Instances = {&FInstance, 1};
    }
    TPickedPlotRec ItemAt(int, std::size_t, const TPickRay&) const override { return {}; }

private:
    TSymbolInstance FInstance{{}, 0, 1};
};

class TForgetfulRenderer : public TOpenGLRenderer
{
public:
    using TOpenGLRenderer::TOpenGLRenderer;
    bool HasMemory = true;
    bool CanDraw = true;

private:
    TPlotRecRendererList MakeRenderers(const TPlotLayer& Layer, bool Is3D) const override
    {
        // Fails while the renderers of one layer are being made, whereas CanDraw lets them be made
        // and fails later.
        if (!HasMemory && &Layer == &View().PlotData->Layer(layerGeo))
            throw std::bad_alloc();
        TPlotRecRendererList Result = TOpenGLRenderer::MakeRenderers(Layer, Is3D);
        if (!CanDraw)
            Result.push_back(std::make_unique<TFailingFamily>());
        return Result;
    }
};
} // namespace

TEST(Renderer, RebuildsAfterItFailedHalfWay)
{
    TTestView<TPlotWorld2D, TForgetfulRenderer> View;
    const auto AddSquare = [&](TColor Color, TPlotRecLayer Layer) {
        View.Data.AddQuad({0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}, Layer,
                          {.Color = Color, .IsTwoSided = true});
    };
    AddSquare(0, layerMain);
    View.Fit();
    View.Draw();
    AddSquare(View.Rgb(255, 0, 0), layerGeo);
    View.Renderer.HasMemory = false;
    EXPECT_THROW(View.Draw(), std::bad_alloc);
    View.Renderer.HasMemory = true;
    // The data has not changed since the failed draw, so red appears only if that draw did not
    // leave the layer marked as done.
    EXPECT_GT(View.Draw().pixelColor(100, 100).red(), 200);
}

TEST(Renderer, DrawsAgainAfterItFailedManyTimes)
{
    for (int Level : {1, 5}) {
        TTestView<TPlotWorld2D, TForgetfulRenderer> View;
        View.Settings.SetHardwareMode(Level);
        View.Data.AddQuad({0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}, layerMain, {.IsTwoSided = true});
        View.Fit();
        const QImage Expected = View.Draw();
        View.Renderer.CanDraw = false;
        // CanDraw is read only in MakeRenderers, so the renderers have to be made anew for it to
        // count.
        View.Data.Invalidate(layerMain);
        for (int Time = 0; Time < 50; ++Time)
            EXPECT_THROW(View.Draw(), std::bad_alloc);
        View.Renderer.CanDraw = true;
        View.Data.Invalidate(layerMain);
        EXPECT_TRUE(View.Draw() == Expected) << "level " << Level;
    }
}
