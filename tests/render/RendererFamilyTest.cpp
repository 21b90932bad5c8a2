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
        int Right = 0;
        while (Right < 40 && Pick(Center + QPoint(Right, 0)) != TTestFamily::OpenText)
            ++Right;
        EXPECT_GT(Right, 5);
        EXPECT_LT(Right, 35);
        EXPECT_EQ(Pick({80, 300}), TTestFamily::Pointer);

        View.World.SetViewPoint(std::numbers::pi, 0);
        EXPECT_EQ(PickAt({5, 3, 0.5}), TTestFamily::BoxedText);
        EXPECT_EQ(PickAt({0, 0, 0.75}), Plate);
        EXPECT_EQ(Pick({80, 300}), TTestFamily::Pointer);
    }
}
