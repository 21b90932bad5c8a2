/*
 * Checks that contour shading gives a pixel the colour its value has in the legend, by comparing
 * drawn images with colours worked out on the CPU. Strips of two triangles carry values at their
 * corners, SetBands lays a legend over them, and the same triangles are drawn at several hardware
 * levels. Most care goes to values on or next to a bound, where rounding could tip a pixel into
 * the wrong interval. The last tests cover missing values, picking, lighting and transparency.
 */
#include "render/TestView.h"

#include <gtest/gtest.h>

#include <limits>

namespace {
constexpr TColor Own = 0x804020, Background = 0xFFFFFF;

// Neighbouring intervals have clearly different colours.
std::vector<TContourInterval> Legend(double Min, double Max, int Count, bool IsZebra = false)
{
    std::vector<TContourInterval> Intervals;
    // Infinite for a Count of 0, but then the loop does not use it.
    const double Width = (Max - Min) / Count;
    // A zebra legend fills the lower half of each step: -25 to 15 in 4 steps gives -25 to -20, -15
    // to -10, -5 to 0 and 5 to 10. The index in the blue byte keeps colours distinct, and green
    // jumps by 100 between neighbours.
    for (int Index = 0; Index < Count; ++Index)
        Intervals.push_back({Min + Index * Width, Min + (Index + (IsZebra ? 0.5 : 1)) * Width,
                             TColor(Index << 16 | (Index % 2 ? 200 : 100) << 8 | 10)});
    return Intervals;
}

// Red goes into the lowest byte, as in TColor: red 32, green 64 and blue 128 give 0x804020, which
// is Own.
TColor ColorAt(const QImage& Image, int X, int Y)
{
    const QColor Color = Image.pixelColor(X, Y);
    return Color.red() | Color.green() << 8 | Color.blue() << 16;
}

// A shading on the unit square, without directional light.
template <typename TWorld> struct TShadedView : TTestView<TWorld>
{
    TPlotRecContourTris& Shading = this->Data.AddPlotRecContourTris(layerMain, false, true);

    explicit TShadedView(TAAModes AAMode = aaNone) : TTestView<TWorld>(240, AAMode)
    {
        // Without diffuse light the drawn colours can be compared exactly with those of the
        // legend.
        this->Settings.SetDiffuseFactor(0);
        this->World.SetBoundingBox({{0, 0, 0}, {1, 1, 0}});
    }
    template <typename F> void AddStrip(double Left, double Right, F ValueAt)
    {
        // Only the corners get values and the rest is interpolated, so ValueAt has to be linear if
        // the pixels in between are to match it.
        const TSvkPoint A{Left, 0, 0}, B{Right, 0, 0}, C{Right, 1, 0}, D{Left, 1, 0};
        const T3DElemSide Side{.Side = esSoil_TSide_1, .ElemNo = 1};
        Shading.AddTri(A, B, C, {ValueAt(A), ValueAt(B), ValueAt(C)}, Own, Side);
        Shading.AddTri(A, C, D, {ValueAt(A), ValueAt(C), ValueAt(D)}, Own, Side);
    }
    TColor ColorOfPoint(const QImage& Image, const TSvkPoint& Point) const
    {
        const QPoint Pixel = *this->Renderer.WorldToClient(Point);
        return ColorAt(Image, Pixel.x(), Pixel.y());
    }
};
} // namespace

// The same triangles stay on the GPU for all legends. The offset is far beyond the precision of a float.
TEST(Shading, EveryPixelHasTheColorOfItsValue)
{
    // Floats near 1e9 are 64 apart, while the whole legend is 1 wide.
    constexpr double Offset = 1e9;
    // Runs from 0.1 below the legend at (0, 0) to 0.1 above it at (1, 1), so both outsides are
    // seen.
    const auto ValueAt = [](const TSvkPoint& P) { return Offset + 0.83 * P.X + 0.37 * P.Y - 0.1; };
    TShadedView<TPlotWorld2D> View;
    for (int Strip = 0; Strip < 3; ++Strip)
        View.AddStrip(Strip / 3.0, (Strip + 1) / 3.0, ValueAt);
    const struct
    {
        int Count;
        bool IsZebra, ShowsOutside;
    } Cases[] = {{20, false, true}, {255, false, false}, {7, true, true}, {1, false, true}, {0, false, true}};
    for (int Level = 1; Level <= 5; ++Level)
        for (const auto& [Count, IsZebra, ShowsOutside] : Cases) {
            const auto Intervals = Legend(Offset, Offset + 1, Count, IsZebra);
            View.Settings.SetHardwareMode(Level);
            View.Shading.SetBands(Intervals, ShowsOutside);
            const QImage Image = View.Draw();
            const auto ColorOf = [&](double Value) {
                for (const TContourInterval& Interval : Intervals)
                    if (Value >= Interval.Low && Value <= Interval.High)
                        return Interval.Color;
                // Count is tested first because an empty legend has no back(). A value in a gap
                // between two stripes is not outside and shows the background, whatever
                // ShowsOutside says.
                const bool IsOutside = Count == 0 || Value < Offset || Value > Intervals.back().High;
                return IsOutside && ShowsOutside ? Own : Background;
            };
            constexpr double Slack = 1e-4; // the change of the value over a fiftieth of a pixel
            int Wrong = 0;
            for (int Y = 21; Y < 219; ++Y)
                for (int X = 21; X < 219; ++X) {
                    const double Value = ValueAt(*View.Renderer.ClientToWorldNoHit(X, Y));
                    const TColor Drawn = ColorAt(Image, X, Y);
                    // At a bound either neighbour will do: a pixel is wrong only if it has neither
                    // the colour just below its value nor the one just above.
                    Wrong += Drawn != ColorOf(Value - Slack) && Drawn != ColorOf(Value + Slack);
                }
            EXPECT_EQ(Wrong, 0) << "level " << Level << ", " << Count << " intervals";
        }
}

TEST(Shading, AFaceOnABoundHasOneColor)
{
    const auto Intervals = Legend(-0.3, 0.2, 5);
    // The intervals are 0.1 wide. A face on an inner bound takes the interval above, so 0 belongs
    // to 0 to 0.1, while the top bound 0.2 stays in the last one. A distance of 1e-5 already
    // counts as a different value.
    const std::pair<double, TColor> Cases[] = {{0, Intervals[3].Color},
                                               {-0.3, Intervals[0].Color},
                                               {0.2, Intervals[4].Color},
                                               {-1e-5, Intervals[2].Color},
                                               {0.20001, Own}};
    TShadedView<TPlotWorldGimbleLock> View(aa4x);
    View.World.SetViewPoint(0.5, -0.4);
    // The values waver by 9e-8 to both sides of the bound along Y, as results with rounding errors
    // do. An exact comparison would split the face into two colours.
    for (int Strip = 0; Strip < 5; ++Strip)
        View.AddStrip(Strip * 0.2, (Strip + 1) * 0.2,
                      [&](const TSvkPoint& P) { return Cases[Strip].first + 9e-8 * (2 * P.Y - 1); });
    View.Shading.SetBands(Intervals, true);
    for (int Level : {1, 4, 5}) {
        View.Settings.SetHardwareMode(Level);
        const QImage Image = View.Draw();
        // The strips share their corners but not their values.
        for (int Strip = 0; Strip < 5; ++Strip)
            for (double X : {0.03, 0.1, 0.17})
                for (double Y = 0.05; Y < 0.95; Y += 0.01)
                    ASSERT_EQ(View.ColorOfPoint(Image, {Strip * 0.2 + X, Y, 0}), Cases[Strip].second)
                        << "level " << Level << ", value " << Cases[Strip].first;
    }
}

// Far from a load, results are a tiny fraction of an interval, and 0 on the boundary of the model.
TEST(Shading, ValuesNextToABoundKeepTheirSide)
{
    // Plain has bounds at -30, -20, -10, 0 and 10. Unlike a face that lies on a bound as a whole,
    // one that only touches it takes the side of its other values: falling from 0 gives the
    // interval -10 to 0.
    const auto Plain = Legend(-30, 10, 4), Zebra = Legend(-25, 15, 4, true), Point = Legend(0, 0, 1);
    const struct
    {
        const char* Name;
        const std::vector<TContourInterval>& Intervals;
        double Left, Right; // the values at X = 0 and 1
        // With 1 no sample reaches the border, and RightColor is not used. Otherwise it is where
        // the value meets the bound: from 2e-5 to -8e-5, 0 is reached at 0.2.
        double Border;      // the X at which the colour changes
        TColor LeftColor, RightColor;
    } Cases[] = {
        {"falls from 0", Plain, 0, -1e-3, 1, Plain[2].Color, 0},
        {"falls from a bound", Plain, -20, -20.001, 1, Plain[0].Color, 0},
        {"rises from the top", Plain, 10, 10.001, 1, Own, 0},
        {"crosses 0", Plain, 2e-5, -8e-5, 0.2, Plain[3].Color, Plain[2].Color},
        {"crosses a bound", Plain, -10.002, -9.992, 0.2, Plain[1].Color, Plain[2].Color},
        {"lies on the end of a stripe", Zebra, 0, 0, 1, Zebra[2].Color, 0},
        {"rises from the end of a stripe", Zebra, 0, 1e-3, 1, Background, 0},
        {"is 0 in a legend without width", Point, 0, 0, 1, Point[0].Color, 0},
    };
    for (const auto& Case : Cases) {
        TShadedView<TPlotWorldGimbleLockZTop> View(aa4x);
        View.AddStrip(0, 1, [&](const TSvkPoint& P) { return std::lerp(Case.Left, Case.Right, P.X); });
        View.Shading.SetBands(Case.Intervals, true);
        for (int Level : {1, 4, 5}) {
            View.Settings.SetHardwareMode(Level);
            const QImage Image = View.Draw();
            // The samples nearest to a border of 0.2 are at 0.175 and 0.225, so none falls on the
            // change itself.
            int Wrong = 0;
            for (double X = 0.025; X < 1; X += 0.05)
                for (double Y = 0.05; Y < 1; Y += 0.1)
                    Wrong += View.ColorOfPoint(Image, {X, Y, 0}) !=
                             (X < Case.Border ? Case.LeftColor : Case.RightColor);
            EXPECT_EQ(Wrong, 0) << Case.Name << ", level " << Level;
        }
    }
}

// With multisampling, the center of a pixel on the edge of a triangle can lie outside the triangle.
TEST(Shading, ShowsNoCrackWhereValuesReachTheEndOfTheLegend)
{
    TShadedView<TPlotWorld2D> View(aa4x);
    constexpr double Edge = 0.5015;
    View.AddStrip(0, Edge, [](const TSvkPoint&) { return 0.0; });
    // Falls from 0, the end of the legend, to -0.4985, which is still in the upper interval of
    // -0.5 to 0. A value extrapolated to a pixel center left of the edge would be above 0, and
    // with outside values hidden the background would show there.
    View.AddStrip(Edge, 1, [](const TSvkPoint& P) { return Edge - P.X; });
    const auto Intervals = Legend(-1, 0, 2);
    View.Shading.SetBands(Intervals, false);
    for (int Level : {3, 5})
        for (int Shift = 0; Shift < 4; ++Shift) {
            View.Settings.SetHardwareMode(Level);
            // The shifts add up, so the edge meets the pixels at a different place in each
            // picture.
            View.World.Pan(0.25 / 240, 0);
            const QImage Image = View.Draw();
            for (int X = 110; X < 130; ++X)
                EXPECT_EQ(ColorAt(Image, X, 120), Intervals[1].Color) << "level " << Level;
        }
}

TEST(Shading, KeepsTrianglesWithoutValuesAndIsPickedWhereItIsClear)
{
    // Task only collects triangles; they are appended to the shading of View, which is the one
    // drawn.
    TShadedView<TPlotWorld2D> View, Task;
    // Both triangles of the strip have a corner at X = 0.5 and so at least one NaN, which is
    // enough to show them in their own colour.
    Task.AddStrip(0, 0.5,
                  [](const TSvkPoint& P) { return P.X > 0 ? std::numeric_limits<double>::quiet_NaN() : 0; });
    // Above the legend, so not drawn, yet PlotRecsAt must still find it.
    Task.AddStrip(0.5, 1, [](const TSvkPoint&) { return 5.0; });
    View.Shading.Append(Task.Shading);
    View.Shading.SetBands(Legend(0, 1, 4), false);
    for (int Level : {2, 5}) {
        View.Settings.SetHardwareMode(Level);
        const QImage Image = View.Draw();
        EXPECT_EQ(ColorAt(Image, 60, 120), Own);
        EXPECT_EQ(ColorAt(Image, 180, 120), Background);
        for (int X : {60, 180})
            EXPECT_EQ(View.Renderer.PlotRecsAt(X, 120).at(0).ElemSide.ElemNo, 1);
    }
}

TEST(Shading, IsLitAndBlendedLikePlainTriangles)
{
    const TSvkPoint A{0, 0, 0}, B{0.5, 1, 0}, C{1, 0, 0};
    for (int Level : {1, 4, 5})
        for (bool IsTransparent : {false, true}) {
            // Not a TShadedView, as that would switch off the diffuse light compared here.
            TTestView<TPlotWorldGimbleLock> View;
            View.Settings.SetHardwareMode(Level);
            View.Data.AddPlotRecTris(layerMain, IsTransparent).AddTri(A, B, C, 0x64C8DC);
            View.Fit();
            View.World.SetViewPoint(0, 0);
            const QColor Expected = View.Draw().pixelColor(100, 100);
            View.Data.Clear();
            TPlotRecContourTris& Shading = View.Data.AddPlotRecContourTris(layerMain, IsTransparent);
            Shading.AddTri(A, B, C, {0, 0.5, 1}, 0);
            // One interval holds the values 0 to 1 of the corners, so the whole triangle has the
            // colour of the plain one and only the way it is drawn differs.
            Shading.SetBands({{{0, 1, 0x64C8DC}}}, true);
            const QColor Shaded = View.Draw().pixelColor(100, 100);
            EXPECT_NEAR(Shaded.red(), Expected.red(), 2) << "level " << Level;
            EXPECT_NEAR(Shaded.blue(), Expected.blue(), 2) << "level " << Level;
        }
}
