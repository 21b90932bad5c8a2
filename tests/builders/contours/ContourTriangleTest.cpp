/*
 * Cuts one triangle into coloured bands and into lines at the bounds of a legend, with areas and
 * positions that can be worked out by hand. The fixture holds the display settings and the legend
 * inside them; a test adjusts these, makes a generator for three corner values and collects its
 * faces or lines. Values on a bound, or a rounding error away from one, get most of the attention,
 * since slivers, gaps and doubled pieces arise there. The last test compares the cut bands with
 * the textured ones pixel by pixel.
 */
#include "builders/contours/ContourTriangle.h"

#include "render/TestView.h"
#include "visualization/settings/DisplayManagerModel.h"

#include <gtest/gtest.h>

#include <map>
#include <set>

namespace {

// The colour handed in for what the legend does not cover. No interval may have it, because Areas
// tells the outside from a band by colour alone.
constexpr TColor Outside = 0x123456;
constexpr int OutsideBand = -1;

// The triangle (0, 0), (1, 0), (0, 1) under a legend of four intervals from 0 to 2.
struct ContourTriangle : testing::Test
{
    ContourTriangle()
    {
        // Without this flag nothing outside the legend would be filled, and the cases with an
        // OutsideBand would fail.
        Display.FlagManager().AddGeometryFlag(gfMaterials);
        Display.SetMinMaxValues({0, 2});
        Legend.SetManual(0, 2, 4);
    }

    TContourTriangle Generator(const std::array<double, 3>& Values, std::array<int, 3> Order = {0, 1, 2})
    {
        constexpr TSvkPoint Corners[] = {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}};
        TContourTriangle Result(Display, Colors);
        // Place and value move together, so another order describes the same field and only the
        // numbering and the winding change.
        for (int Corner = 0; Corner < 3; ++Corner)
            Result.DataPoint[Corner] = {Corners[Order[Corner]], Values[Order[Corner]]};
        return Result;
    }

    // By interval; positive for faces that were generated counter-clockwise.
    std::map<int, double> Areas(TContourTriangle Contour)
    {
        TPlotRecTris Faces;
        // Contour is a copy, so the pointer to the local set does not reach the generator of the
        // caller.
        Contour.PlotRecTris = &Faces;
        Contour.GenerateContourFaces({}, Scene, Outside);
        std::map<int, double> Result;
        const TContourIntervalArray& Intervals = Legend.ContourIntervalArray();
        for (int Face = 0; Face < Faces.Count(); ++Face) {
            const auto Band = std::ranges::find(Intervals, Faces.Colors()[Face], &TContourInterval::Color);
            const TSvkPoint First = Faces.Corner(Face, 2); // a set stores them reversed
            // Half the Z of the cross product is the signed area. Pieces of opposite winding would
            // cancel here, so a single reversed one makes the sum too small.
            Result[Band == Intervals.end() ? OutsideBand : int(Band - Intervals.begin())] +=
                TSvkPoint::CrossProd(Faces.Corner(Face, 1) - First, Faces.Corner(Face, 0) - First).Z / 2;
        }
        return Result;
    }

    // Legend refers into Display, so Display has to be declared, and thereby constructed, first.
    TDisplayManagerModel Display{nullptr, nullptr, {.ProjectType = ptSorvik2DX, .MeshDiagonal = 1}};
    TLegendData& Legend = Display.LegendData();
    TColorManager Colors;
    TPlotData Scene;
};

TEST_F(ContourTriangle, BandsTileTheTriangleAndKeepItsWindingInEveryCornerOrder)
{
    // With 0, 1 and 2 at the corners the value is X + 2 * Y. Below 0.5 lies a triangle with sides
    // of 0.5 and 0.25, area 0.0625; below 1 lies 0.25, which leaves 0.1875 for the second band. A
    // value on a bound belongs to the interval above it, as 1 does to band 2, except that the
    // maximum of 2 still belongs to the last band.
    const struct
    {
        std::array<double, 3> Values;
        std::map<int, double> Areas;
    } Cases[] = {
        {{0, 1, 2}, {{0, 0.0625}, {1, 0.1875}, {2, 0.1875}, {3, 0.0625}}},
        {{0, 2, 0}, {{0, 0.21875}, {1, 0.15625}, {2, 0.09375}, {3, 0.03125}}},
        {{0.25, 0.75, 1.25}, {{0, 0.0625}, {1, 0.375}, {2, 0.0625}}},
        {{0.6, 0.7, 0.8}, {{1, 0.5}}},
        {{0.5 - 1e-7, 0.5 - 1e-7, 1 + 1e-7}, {{1, 0.5}}}, // snapped: no slivers
        {{-0.5, 0.5, -0.5}, {{OutsideBand, 0.375}, {0, 0.125}}},
        {{1.5, 2.5, 1.5}, {{OutsideBand, 0.125}, {3, 0.375}}},
        {{0, 0, 0}, {{0, 0.5}}},
        {{1, 1, 1}, {{2, 0.5}}},
        {{2, 2, 2}, {{3, 0.5}}},
        {{3, 3, 3}, {{OutsideBand, 0.5}}},
    };
    for (const auto& Case : Cases) {
        std::array<int, 3> Order{0, 1, 2};
        do {
            SCOPED_TRACE(testing::PrintToString(Case.Values) + testing::PrintToString(Order));
            for (const bool Invert : {false, true}) {
                TContourTriangle Contour = Generator(Case.Values, Order);
                Contour.InvertNormal = Invert;
                std::map<int, double> Found = Areas(Contour);
                ASSERT_EQ(Found.size(), Case.Areas.size());
                // An order in which the second corner follows the first cyclically, such as 1, 2,
                // 0, is a rotation and stays counter-clockwise. The other three are mirrored, and
                // InvertNormal turns the sign once more.
                const double Sign = (Order[1] == (Order[0] + 1) % 3) != Invert ? 1 : -1;
                for (const auto& [Band, Area] : Case.Areas)
                    EXPECT_NEAR(Found[Band], Sign * Area, 1e-7) << "band " << Band;
            }
        } while (std::ranges::next_permutation(Order).found);
    }
}

TEST_F(ContourTriangle, WhatLiesOutsideTheLegendIsFilledOnlyWithSoilAndMaterialsShown)
{
    // The values pass both ends of the legend, so there is something to fill below 0 as well as
    // above 2.
    TContourTriangle WithoutSoil = Generator({-1, 3, 1});
    WithoutSoil.ShowSoil = false;
    EXPECT_FALSE(Areas(WithoutSoil).contains(OutsideBand));
    Display.FlagManager().RemoveGeometryFlag(gfMaterials);
    EXPECT_FALSE(Areas(Generator({-1, 3, 1})).contains(OutsideBand));
    // Assigns through the reference and so empties the legend inside Display, from which the next
    // generator is made.
    Legend = TLegendData();
    EXPECT_TRUE(Areas(Generator({-1, 3, 1})).empty());
}

TEST_F(ContourTriangle, LinesLieAtTheLowerBoundsAndAtTheIsoValue)
{
    // The linear field that has the values given to the generator below at the three corners. An
    // end of a line is right if the field has the level of the line there.
    const auto ValueAt = [](const TSvkPoint& P) { return 0.25 + P.X + 2 * P.Y; };
    Legend.SetIsoValue(2.125);
    TContourTriangle Contour = Generator({0.25, 1.25, 2.25});
    std::vector<int> Reported;
    Contour.OnCheckScanLine = [&](const TSvkPoint&, const TSvkPoint&, const TSvkPoint&, int Iso) {
        Reported.push_back(Iso);
    };
    Contour.GenerateColorContourLines({}, Scene);
    Contour.GenerateIsoLine({}, Scene);

    // The numbers are those of the intervals whose lower bound is drawn. Bound 0 lies below the
    // smallest value, 0.25, and gives no line; the iso line is not reported.
    EXPECT_EQ(Reported, (std::vector{1, 2, 3}));
    const auto& Lines = Scene.Layer(layerMain).Records<TPlotRecLine>();
    // The iso line comes last because it is generated last. At 2.125 it is above the legend but
    // still below the highest corner.
    const double Levels[] = {0.5, 1, 1.5, 2.125};
    ASSERT_EQ(Lines.size(), std::size(Levels));
    for (std::size_t Index = 0; Index < Lines.size(); ++Index) {
        EXPECT_NEAR(ValueAt(Lines[Index].StartPoint), Levels[Index], 1e-12);
        EXPECT_NEAR(ValueAt(Lines[Index].EndPoint), Levels[Index], 1e-12);
        EXPECT_NE(Lines[Index].StartPoint, Lines[Index].EndPoint);
        EXPECT_EQ(Lines[Index].Color, Legend.GetValueColor(Levels[Index], Legend.IsoColor));
    }
}

TEST_F(ContourTriangle, ALineAlongAnEdgeNeedsNoNeighbour)
{
    // An edge at the value gives a line whether the third corner is lower or higher, so it shows
    // at the border of a mesh too. A single corner at the value gives none, and neither does a
    // flat triangle, which has no edge to prefer.
    for (const auto& [Values, Count] : {std::pair(std::array{0.75, 1.0, 1.0}, 1),
                                        {{1.0, 0.75, 1.0}, 1},
                                        {{1.0, 1.0, 1.25}, 1},
                                        {{0.75, 0.75, 1.0}, 0},
                                        {{1.0, 1.0, 1.0}, 0}}) {
        Legend.SetIsoValue(1);
        TPlotRecLinePieces Lines, Iso;
        TContourTriangle Contour = Generator(Values);
        Contour.PlotRecLinePieces = &Lines;
        Contour.GenerateContourLines({}, Scene);
        Contour.PlotRecLinePieces = &Iso;
        Contour.GenerateIsoLine({}, Scene);
        EXPECT_EQ(Lines.Count(), Count) << testing::PrintToString(Values);
        EXPECT_EQ(Iso.Count(), Count) << testing::PrintToString(Values);
    }
}

// Such as the water level, where it lies on the border of a layer: above it the soil is dry.
TEST_F(ContourTriangle, RoundingErrorsDoNotTearTheLineOfASingleValue)
{
    // In the second case the three values are below 0.3, so an exact comparison would find no line
    // at all. In the first it would find one that starts halfway along the edge. Corners this
    // close count as lying on the value, and if all three do, the triangle is flat and has no
    // line.
    for (const auto& [Values, Count] : {std::pair(std::array{0.1, 0.3 - 1e-12, 0.3 + 1e-12}, 1),
                                        {{0.1, 0.3 - 1e-12, 0.3 - 2e-12}, 1},
                                        {{0.3 + 1e-12, 0.3 - 1e-12, 0.3}, 0}}) {
        Legend.SetIsoValue(0.3);
        TPlotRecLinePieces Iso;
        TContourTriangle Contour = Generator(Values);
        Contour.PlotRecLinePieces = &Iso;
        Contour.GenerateIsoLine({}, Scene);
        EXPECT_EQ(Iso.Count(), Count) << testing::PrintToString(Values);
    }
}

TEST_F(ContourTriangle, CutBandsAndTheLookupTextureGiveTheSamePicture)
{
    for (const bool Zebra : {false, true}) {
        Legend.SetZebra(Zebra);
        // Runs from below the legend to above it, so the four bands and the outside appear in one
        // picture.
        TContourTriangle Contour = Generator({-0.4, 1.3, 2.7});
        TTestView<TPlotWorld2D> Cut, LookedUp;
        Contour.PlotRecTris = &Cut.Data.AddPlotRecTris(layerMain, false, true);
        Contour.GenerateContourFaces({}, Cut.Data, Outside);
        TPlotRecContourTris& Shading = LookedUp.Data.AddPlotRecContourTris(layerMain, false, true);
        Contour.GenerateTextureContourFaces({}, Shading, Outside);
        // The shading gets its intervals here, apart from its faces, whereas the cut faces already
        // carry their colours.
        Shading.SetBands(Legend.ContourIntervalArray(), true);
        // Both worlds need the same bounding box, or equal pixels would not show equal places.
        for (auto* View : {&Cut, &LookedUp})
            View->World.SetBoundingBox(LookedUp.Data.BoundingBox());

        const QImage A = Cut.Draw(), B = LookedUp.Draw();
        int Differing = 0;
        // Two blank pictures would agree as well. Counting the colours proves that there was
        // something to compare.
        std::set<QRgb> Seen;
        for (int Y = 0; Y < A.height(); ++Y)
            for (int X = 0; X < A.width(); ++X) {
                Differing += A.pixel(X, Y) != B.pixel(X, Y);
                Seen.insert(A.pixel(X, Y));
            }
        EXPECT_EQ(Seen.size(), 6u); // four bands, the outside and the background
        EXPECT_LT(Differing, 20);   // pixel centres on a bound
    }
}

} // namespace
