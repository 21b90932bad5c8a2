/*
 * Draws one triangle with corner angles on both sides of the jump, first as shading and then as
 * contour lines, and reads the records back. The pieces of shading have to keep to steep angles of
 * one sign and still fill the whole triangle. The number of lines shows whether they take the
 * shorter way too.
 */
#include "builders/contours/ContourSurface.h"

#include "tests/builders/ProbeBuilder.h"

// The angle of an axis jumps from 90 to -90 degrees. Across the jump, a face has to show the directions near
// it and not all others. A corner without stress has none.
TEST(ContourSurface, DirectionsRunTheShorterWayRound)
{
    TProbeView View(skSlope);
    View.Show(ctSigmaTAngle);
    // Intervals of 10 degrees. From 85 to -80 it is 15 degrees across the jump but 165 through
    // zero, which would give a line every 10 degrees.
    View.Display.LegendData().SetManual(-90, 90, 18);
    constexpr TSvkPoint Corners[] = {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}};
    for (const std::array<double, 3>& Values : {std::array{85., -80., 75.},
                                                {-85., 72., 89.},
                                                {-90., 88., 90.},
                                                {90., -90., -90.},
                                                {NAN, 80., -85.}}) {
        const TContourSurface Surface{
            1, [&](int, int, const TContourSurface::TAdd& Add) {
                Add({{{{Corners[0], Values[0]}, {Corners[1], Values[1]}, {Corners[2], Values[2]}}}, 0, {}});
            }};
        View.Scene.Clear(layerMain);
        TPlotRecContourTris& Shading = View.Scene.AddPlotRecContourTris(layerMain, false, true, true);
        DrawShading(View.Builder.Context(), Surface, Shading);
        double Area = 0;
        for (int Triangle = 0; Triangle < Shading.Count(); ++Triangle)
            Area += TSvkPoint::TriArea(Shading.Corner(Triangle, 0), Shading.Corner(Triangle, 1),
                                       Shading.Corner(Triangle, 2));
        for (std::size_t Corner = 0; Corner < Shading.Values().size(); ++Corner) {
            EXPECT_GT(std::abs(Shading.Values()[Corner]), 70);
            // Corner / 3 * 3 is the first corner of the same piece, 3 for corner 5. With unlike
            // signs in one piece, the colours between its corners would pass through 0.
            EXPECT_GT(Shading.Values()[Corner] * Shading.Values()[Corner / 3 * 3], 0)
                << "runs through all colours";
        }
        EXPECT_NEAR(Area, 0.5, 1e-6);

        DrawContourLines(View.Builder.Context(), Surface, TContourLineKind::Plain);
        EXPECT_LE(View.Records<TPlotRecLinePieces>(layerMain).at(0).Count(), 3);
    }
}
