/*
 * Cuts a tetrahedron at the bounds of a legend and compares the area of each surface with one
 * worked out by hand. The corners are tried in every order, because the result must not depend on
 * how a mesh numbers them. Further tests cover input that gives no surface and the single face at
 * the iso value.
 */
#include "builders/contours/ContourTetra.h"

#include "visualization/settings/LegendData.h"

#include <gtest/gtest.h>

#include <map>

namespace {

// The unit tetrahedron under a legend of four intervals from 0 to 2.
struct ContourTetra : testing::Test
{
    ContourTetra() { Legend.SetManual(0, 2, 4); }

    // The area of the surface at each bound.
    std::map<double, double> Areas(const std::array<TDataPoint, 4>& Corners)
    {
        TPlotRecTris Faces;
        // The second argument is the distance within which a value counts as lying on a bound; the
        // snapped cases below differ from 1 by a tenth of it.
        TContourTetra Contour(Legend, 1e-7);
        Contour.PlotRecTris = &Faces;
        Contour.DataPoint = Corners;
        Contour.GenerateContourFaces({}, Scene);
        // The generator hands over some faces in this list and not in the set, so without this
        // step their area would be missing from the sums.
        for (const auto& [Corners, Color, Item] : Contour.FacesInSurfaces)
            Faces.AddTri(Corners[0], Corners[1], Corners[2], Color, Item);
        std::map<double, double> Result;
        // The set keeps a colour and no bound, so the interval is looked up by its colour. This
        // needs intervals that differ in colour.
        for (int Face = 0; Face < Faces.Count(); ++Face)
            Result[std::ranges::find(Legend.ContourIntervalArray(), Faces.Colors()[Face],
                                     &TContourInterval::Color)
                       ->Low] +=
                TSvkPoint::TriArea(Faces.Corner(Face, 0), Faces.Corner(Face, 1), Faces.Corner(Face, 2));
        return Result;
    }

    static constexpr TSvkPoint Unit[] = {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
    TLegendData Legend;
    TPlotData Scene;
};

TEST_F(ContourTetra, SurfacesHaveTheirExactAreasInEveryCornerOrder)
{
    const double Root2 = std::sqrt(2), Root3 = std::sqrt(3);
    // In the first case the surface at 0.5 halves the three edges from the low corner. It is a
    // quarter of the opposite face, Root3 / 2 / 4. In the third, the value is twice the height, so
    // the cut at 0.5 has sides of 0.75 and an area of 0.75 * 0.75 / 2 = 0.28125.
    const struct
    {
        const char* Name;
        std::array<double, 4> Values;
        std::map<double, double> Areas;
    } Cases[] = {
        {"one corner below; a point at 0, a face at 1", {0, 1, 1, 1}, {{0.5, Root3 / 8}, {1, Root3 / 2}}},
        {"two and two", {0, 1, 1, 0}, {{0.5, Root2 / 4}}},
        {"one above; a face at 0", {0, 0, 0, 2}, {{0, 0.5}, {0.5, 0.28125}, {1, 0.125}, {1.5, 0.03125}}},
        {"snapped up and down", {1 + 1e-8, 1 - 1e-8, 1 + 1e-8, 1.2}, {{1, 0.5}}},
        {"snapped to the maximum", {0.9, 1 + 1e-8, 1, 1}, {{1, Root3 / 2}}},
        {"all at the bound", {1, 1 + 1e-8, 1, 1}, {}},
        {"none at the top of the legend", {1.6, 1.7, 1.8, 3}, {}},
    };
    for (const auto& Case : Cases) {
        SCOPED_TRACE(Case.Name);
        // Has to start sorted, or next_permutation would end before it has given all 24 orders.
        std::array Order{0, 1, 2, 3};
        do {
            std::array<TDataPoint, 4> Corners;
            for (int Corner = 0; Corner < 4; ++Corner)
                Corners[Corner] = {Unit[Order[Corner]], Case.Values[Order[Corner]]};
            auto Found = Areas(Corners);
            ASSERT_EQ(Found.size(), Case.Areas.size());
            for (const auto& [Bound, Area] : Case.Areas)
                ASSERT_NEAR(Found[Bound], Area, 1e-6) << Bound;
        } while (std::ranges::next_permutation(Order).found);
    }
}

TEST_F(ContourTetra, ACollapsedTetrahedronOrAnEmptyLegendGivesNothing)
{
    // The first and the last corner coincide, so there is no volume although the values span the
    // whole legend.
    EXPECT_TRUE(Areas({{{Unit[0], 0}, {Unit[1], 2}, {Unit[2], 2}, {Unit[0], 0.2}}}).empty());
    Legend = {};
    EXPECT_TRUE(Areas({{{Unit[0], 0}, {Unit[1], 2}, {Unit[2], 2}, {Unit[3], 2}}}).empty());
}

TEST_F(ContourTetra, AnIsoFaceHasTheColourOfItsIntervalOrElseTheIsoColour)
{
    Legend.IsoColor = 0x123456;
    for (const double Value : {0.7, 2.5}) {
        Legend.SetIsoValue(Value);
        TContourTetra Contour(Legend, 0);
        Contour.DataPoint = {{{Unit[0], 0}, {Unit[1], 0}, {Unit[2], 0}, {Unit[3], 4}}};
        Contour.GenerateIsoFace({}, Scene);
        // Both passes add to the same scene, so the newest record is the one to check.
        const TPlotRecTriangle& Face = Scene.Layer(layerMain).Records<TPlotRecTriangle>().back();
        // The value rises from 0 at the base to 4 at the top, so 0.7 lies at a height of 0.175. It
        // falls into the interval from 0.5 to 1, while 2.5 is beyond the legend.
        EXPECT_DOUBLE_EQ(Face.P1.Z, Value / 4);
        EXPECT_TRUE(Face.IsTwoSided);
        EXPECT_EQ(Face.Color, Value < 2 ? Legend.ContourIntervalArray()[1].Color : Legend.IsoColor);
    }
}

} // namespace
