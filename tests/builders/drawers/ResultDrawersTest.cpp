/*
 * Checks how tensors become crosses of principal directions and how values along a line become
 * filled diagrams. For the crosses, the stresses or displacements of a sample project are
 * overwritten with a field whose axes are known, and the routes through a stress point, an element
 * and an arbitrary place are compared with it. For the diagrams, values are drawn at true scale
 * over a segment of length 4, so that the expected areas are those of simple trapezoids.
 */
#include "builders/drawers/Distributions.h"
#include "builders/drawers/PrincipalDirections.h"
#include "tests/builders/ProbeBuilder.h"

#include <gmock/gmock.h>

#include <numbers>

// ---- Principal directions ----

namespace {

// A 2D model with the same effective stress everywhere.
struct TUniformStress : TProbeView
{
    explicit TUniformStress(const TStressRec& Stress) : TProbeView(skSlope)
    {
        Show(ctPrincipalTotalStress);
        const std::span<double> Values = Project.ResultData().Edit(rbStress);
        // Reads the record as six numbers in the order of its members. bit_cast does not compile
        // if the sizes differ, so a new member cannot go unnoticed.
        const auto Components = std::bit_cast<std::array<double, 6>>(Stress);
        // The values of the stress points follow each other in groups of six, so Index % 6 repeats
        // the tensor at each point.
        for (std::size_t Index = 0; Index < Values.size(); ++Index)
            Values[Index] = Components[Index % 6];
        Builder.RangeOf = {TValueSource::PrincipalValues};
    }
    // Below the water level.
    const TSoilElem Element = Model().Mesh.Element(Model().Mesh.ElementsOfCluster(scSand)[0]);
};

} // namespace

TEST(PrincipalDirections, PureShearIsACrossAt45DegreesWithTicksOnItsTension)
{
    // The principal stresses are -1, 0 and 1, with the outer two at 45 degrees in the plane.
    TUniformStress View({.Sxy = 1});
    View.Show(ctPrincipalEffectiveStress, ptPrincipalDirections);
    const TPlotContext Context = View.Builder.Context();
    const TPrincipalDirectionDrawer Drawer(Context);
    const TSoilElem& Element = View.Element;
    const TSvkPoint Center = Element.CenterPoint();

    std::vector<TPlotRecLinePieces> Crosses(3);
    Drawer.DrawStressPointPrincipalDirections(Element.StressPoint(0), Crosses[0]);
    Drawer.DrawElementPrincipalDirections(Element, Crosses[1]);
    Drawer.DrawStressPointDirectionAt(Center, Element, Crosses[2]);
    // The length of a line for a stress of 1. At 45 degrees its X and Y are each this length
    // divided by the root of 2.
    const double Length = View.Display.ScaleValue(1), Diagonal = Length / std::numbers::sqrt2;
    for (const TPlotRecLinePieces& Lines : Crosses) {
        // Compression, tension, and two ticks at each of its ends.
        ASSERT_EQ(Lines.Count(), 6);
        // An axis has no forward direction, so the vector is turned towards positive X before it
        // is compared.
        const auto Span = [&](int Index) {
            const TSvkPoint Vector = Lines.EndPoint(Index, 1) - Lines.EndPoint(Index, 0);
            return Vector.X < 0 ? -Vector : Vector;
        };
        // Compression runs down to the right and tension up to the right. The third stress is 0
        // and has no line, which the count of six confirms.
        EXPECT_TRUE(IsNear(Span(0), {Diagonal, -Diagonal, 0}));
        EXPECT_TRUE(IsNear(Span(1), {Diagonal, Diagonal, 0}));
        EXPECT_TRUE(IsNear(Lines.EndPoint(2, 0), Lines.EndPoint(1, 0)));
        // A tick goes 0.05 of the length one way and 0.025 at right angles to it.
        EXPECT_NEAR(Span(2).GetLength(), std::hypot(0.05, 0.025) * Length, 1e-4);
    }

    // Collects what must not be drawn: a stress point that is filtered out, a place far outside
    // the element, and values that are tiny, missing or huge. One count at the end covers them
    // together.
    TPlotRecLinePieces None;
    View.Visibility.FilterStates.SetState(Element.StressPoint(0), false);
    Drawer.DrawStressPointPrincipalDirections(Element.StressPoint(0), None);
    Drawer.DrawStressPointDirectionAt({-100, 0, 0}, Element, None);
    for (const double Value : {-0.009, std::nan(""), -1e6})
        Drawer.DrawPrincipalDirection(Center, {TSvkPoint::UnitX(), Value}, None);
    EXPECT_EQ(None.Count(), 0);
}

TEST(PrincipalDirections, CrossesWithoutALegendHaveTheColorOfTheirKind)
{
    TUniformStress View({.Sxy = 1});
    const std::pair<TContourType, TColorIndex> Kinds[] = {{ctPrincipalEffectiveStress, clStressDirections},
                                                          {ctPrincipalTotalStress, clStressDirections},
                                                          {ctTotPrincipalStrain, clDeformationsDirections},
                                                          {ctPActive, clContourIsolinesWater}};
    for (const auto& [Quantity, Color] : Kinds) {
        // Back to the defaults for each kind. Otherwise a colour changed in an earlier turn would
        // still be there, and a kind that uses the wrong one could pass.
        View.Project.ColorManager().SetDefaultColors();
        View.Project.ColorManager().SetColor(Color, QColor(1, 2, 3));
        View.Show(Quantity, ptPrincipalDirectionsNoColour);
        TPlotRecLinePieces Lines;
        const TPlotContext Context = View.Builder.Context();
        TPrincipalDirectionDrawer(Context).DrawPrincipalDirection(View.Element.CenterPoint(),
                                                                  {TSvkPoint::UnitX(), 1}, Lines);
        ASSERT_GT(Lines.Count(), 0) << Quantity;
        EXPECT_EQ(ToQColor(Lines.Colors()[0]), QColor(1, 2, 3)) << Quantity;
    }
}

TEST(PrincipalDirections, ATypedLegendLeavesOutWhatItHasNoColorFor)
{
    TUniformStress View({.Sxx = -20, .Syy = -30, .Szz = -10});
    // The axes have -30, -20 and -10. A legend from -25 to 0 leaves out the first and one from
    // -100 to -25 keeps only that. In the fourth case the legend ends 1e-9 short of the outer
    // values, which still have to be drawn. The last quantity has -20 only, below its legend.
    const struct
    {
        TContourType Quantity;
        double Min, Max; // of the legend; automatic if equal
        std::vector<double> Drawn;
    } Cases[] = {{ctPrincipalEffectiveStress, 0, 0, {-30, -20, -10}},
                 {ctPrincipalEffectiveStress, -25, 0, {-20, -10}},
                 {ctPrincipalEffectiveStress, -100, -25, {-30}},
                 {ctPrincipalEffectiveStress, -30 + 1e-9, -10 - 1e-9, {-30, -20, -10}}, // rounded
                 {ctSigmaEffective2, -15, 0, {}}};
    for (const auto& [Quantity, Min, Max, Drawn] : Cases) {
        SCOPED_TRACE(std::to_string(Min) + " to " + std::to_string(Max));
        View.Builder.RangeOf = {Quantity == ctPrincipalEffectiveStress ? TValueSource::PrincipalValues
                                                                       : TValueSource::StressPoints};
        View.Show(Quantity, ptPrincipalDirections);
        TLegendData& Legend = View.Display.LegendData();
        // The legend is typed after Show and before the context is made. Equal limits leave the
        // automatic one in place.
        if (Min < Max)
            Legend.SetManual(Min, Max, 10);
        std::vector<TColor> Colors;
        // The clamp gives -30 the colour of the lowest interval in the rounded case, where it lies
        // just outside the legend.
        for (const double Value : Drawn)
            Colors.push_back(
                Legend.GetValueColor(std::clamp(Value, Legend.MinValue(), Legend.MaxValue()), -1));

        const TPlotContext Context = View.Builder.Context();
        const TPrincipalDirectionDrawer Drawer(Context);
        TPlotRecLinePieces Lines;
        Drawer.DrawElementPrincipalDirections(View.Element, Lines);
        // The stresses are compressive, so there are no ticks and each line stands for one axis.
        // The order counts as well: the most compressive comes first.
        EXPECT_THAT(Lines.Colors(), testing::ElementsAreArray(Colors));
    }
}

TEST(PrincipalDirections, EachQuantityShowsItsOwnAxesByAllThreeRoutes)
{
    TUniformStress View({.Sxx = -20, .Syy = -30, .Szz = -10});
    const TSoilElem& Element = View.Element;
    const TSvkPoint X = TSvkPoint::UnitX(), Y = TSvkPoint::UnitY(), Z = TSvkPoint::UnitZ();
    // Expected axes in order of rising value, without pore pressure. For ctPActive the axes have
    // nothing but the pressure, so each starts from 0.
    const struct
    {
        TContourType Quantity;
        bool AddsPressure;
        std::vector<TPrincipalAxes::TAxis> Axes;
    } Cases[] = {{ctSigmaEffective2, false, {{X, -20}}},
                 {ctSigmaTotal3, true, {{Z, -10}}},
                 {ctPrincipalTotalStress, true, {{Y, -30}, {X, -20}, {Z, -10}}},
                 {ctPActive, true, {{X, 0}, {Y, 0}, {Z, 0}}}};
    for (const auto& [Quantity, AddsPressure, Expected] : Cases) {
        SCOPED_TRACE(qPrintable(IdentifierOf(Quantity)));
        View.Show(Quantity);
        const TElementTensors Tensors(View.Builder.Context());
        const TSvkPoint Center = Element.CenterPoint();
        // The three routes: at a stress point, summed over the element, and interpolated between
        // nodes. Each is paired with the place it stands for, because the pressure varies within
        // the element.
        for (const auto& [Place, Found] :
             {std::pair{Element.StressPoint(0).Coord(), Tensors.AtStressPoint(Element.StressPoint(0))},
              {Center, Tensors.SumStressPointTensors(Element)},
              {Center, Tensors.InterpolateNodeTensor(Center, Element)}}) {
            const double Pressure = AddsPressure ? View.Exact().ActivePorePressure(Place) : 0;
            ASSERT_EQ(Found.Axes.Count(), std::ssize(Expected));
            for (int Axis = 0; Axis < Found.Axes.Count(); ++Axis) {
                EXPECT_NEAR(Found.Axes[Axis].Value, Expected[Axis].Value + Pressure, 0.5);
                // The absolute value accepts an axis that points the other way; 1 means that it is
                // parallel.
                EXPECT_NEAR(std::abs(TSvkPoint::InProd(Found.Axes[Axis].Direction, Expected[Axis].Direction)),
                            1, 1e-9);
            }
        }
    }
}

TEST(PrincipalDirections, InterpolatedStrainsAreThoseOfTheDisplacementField)
{
    TProbeView View(skSlope);
    View.Show(ctTotPrincipalStrain);
    // Simple shear: the principal strains are half the engineering shear strain.
    const std::span<double> Displacements = View.Project.ResultData().Edit(rbTotalDisplacements);
    std::ranges::fill(Displacements, 0);
    const TMesh& Mesh = View.Model().Mesh;
    // There are three numbers per node, and the first is the displacement along X. It grows by
    // 0.002 per unit of Y, so the principal strains are -0.001, 0 and 0.001.
    for (int Node = 0; Node < Mesh.NodeCount(); ++Node)
        Displacements[3 * Node] = 0.002 * Mesh.Coords()[Node].Y;

    const TSoilElem Element = Mesh.Element(Mesh.ElementsOfCluster(scSand)[0]);
    const TPrincipalAxes Found =
        TElementTensors(View.Builder.Context()).InterpolateNodeTensor(Element.CenterPoint(), Element);
    ASSERT_EQ(Found.Axes.Count(), 3);
    EXPECT_NEAR(Found.Axes[0].Value, -0.001, 1e-9);
    EXPECT_NEAR(Found.Axes[2].Value, 0.001, 1e-9);
}

// ---- Distributions ----

namespace {

// Diagrams at true scale over the segment from (0, 0) to (4, 0), with a legend from -40 to 40 in steps of 5.
struct TDiagram : TProbeView
{
    TDiagram() : TProbeView(skSlope)
    {
        Show(ctUy);
        // At true scale a value of 10 is drawn 10 high, so areas can be worked out straight from
        // values and lengths.
        Display.SetScalingType(stTrueScaling);
        Display.LegendData().SetManual(-40, 40, 16);
    }
    // Empties the layer first, so that the first record of each kind belongs to this drawing. The
    // readers below depend on that.
    template <typename F> void Draw(F Segment)
    {
        Scene.Clear(layerGeo);
        const TPlotContext Context = Builder.Context();
        TDistributionDrawer Drawer(Context);
        Segment(Drawer);
    }
    static TDistributionEnd At(double X, double Value) { return {{X, 0, 0}, TSvkPoint::UnitY(), Value}; }

    std::map<TColor, double> Areas() const
    {
        std::map<TColor, double> Result;
        const TPlotRecTris& Tris = Records<TPlotRecTris>(layerGeo).at(0);
        for (int Index = 0; Index < Tris.Count(); ++Index)
            Result[Tris.Colors()[Index]] +=
                TSvkPoint::TriArea(Tris.Corner(Index, 0), Tris.Corner(Index, 1), Tris.Corner(Index, 2));
        return Result;
    }
    // A colour that was not drawn is not in the map and gives 0.
    double AreaIn(TColorIndex Index) { return Areas()[ToTColor(Project.ColorManager().Color(Index))]; }
    int LineCount() const { return Records<TPlotRecLinePieces>(layerGeo).at(0).Count(); }
};

} // namespace

TEST(Distributions, TheAreaIsSplitByItsSign)
{
    TDiagram Diagram;
    // From 10 to 30 the trapezoid has (10 + 30) / 2 * 4 = 80. From 10 to -30 the line crosses zero
    // at X = 1, which leaves 10 * 1 / 2 = 5 above and 30 * 3 / 2 = 45 below. The end of 1e-16 adds
    // no positive area. If one end is infinite or not a number, nothing is drawn at all.
    const struct
    {
        double A, B, Positive, Negative;
        int Lines;
    } Cases[] = {{10, 30, 80, 0, 4},     {10, -30, 5, 45, 6},       {5, 0, 10, 0, 3},
                 {0, -5, 0, 10, 3},      {0, 0, 0, 0, 1},           {1e-16, -3, 0, 6, 4},
                 {HUGE_VAL, 1, 0, 0, 0}, {1, std::nan(""), 0, 0, 0}};
    for (const auto& Case : Cases) {
        SCOPED_TRACE(std::to_string(Case.A) + " to " + std::to_string(Case.B));
        const TDistributionEnd A = TDiagram::At(0, Case.A), B = TDiagram::At(4, Case.B);
        Diagram.Draw([&](TDistributionDrawer& Drawer) { Drawer.DrawDistributionFilled(A, B); });
        EXPECT_NEAR(Diagram.AreaIn(clPositive), Case.Positive, 1e-3);
        EXPECT_NEAR(Diagram.AreaIn(clNegative), Case.Negative, 1e-3);
        EXPECT_EQ(Diagram.LineCount(), Case.Lines);

        // The outline has the same lines as the filled diagram but no area.
        Diagram.Draw([&](TDistributionDrawer& Drawer) { Drawer.DrawDistributionOutline(A, B); });
        EXPECT_TRUE(Diagram.Areas().empty());
        EXPECT_EQ(Diagram.LineCount(), Case.Lines);
    }
}

TEST(Distributions, BandsTileTheAreaWithoutOverlap)
{
    TDiagram Diagram;
    // From 10 to 30 the value rises by 5 per unit of length, so the first band is 1 wide and 12.5
    // high on average. From 2 to -6 the bands also split at zero: 2 * 1 / 2 = 1 above, then 5 *
    // 2.5 / 2 = 6.25 down to -5, and 5.5 * 0.5 = 2.75 for the rest. A constant 10 takes the band
    // above that bound, 40 still takes the last one, and 50 has none.
    const struct
    {
        double A, B;
        std::vector<std::pair<double, double>> Bands; // a value in the band, and its area
    } Cases[] = {{10, 30, {{12, 12.5}, {17, 17.5}, {22, 22.5}, {27, 27.5}}},
                 {30, 10, {{12, 12.5}, {17, 17.5}, {22, 22.5}, {27, 27.5}}},
                 {2, -6, {{1, 1}, {-1, 6.25}, {-7, 2.75}}},
                 {11, 13, {{12, 48}}},
                 {10, 10, {{12, 40}}},
                 {40, 40, {{39, 160}}},
                 {50, 50, {}}};
    for (const auto& Case : Cases) {
        SCOPED_TRACE(std::to_string(Case.A) + " to " + std::to_string(Case.B));
        Diagram.Draw([&](TDistributionDrawer& Drawer) {
            Drawer.DrawDistributionContoured(TDiagram::At(0, Case.A), TDiagram::At(4, Case.B));
        });
        std::map<TColor, double> Areas = Diagram.Areas();
        // The number of colours has to match too, or an extra band that is not listed would go
        // unnoticed.
        EXPECT_EQ(Areas.size(), Case.Bands.size());
        for (const auto& [Value, Area] : Case.Bands)
            EXPECT_NEAR(Areas[Diagram.Display.LegendData().GetValueColor(Value, -1)], Area, 1e-3) << Value;
    }
}

TEST(Distributions, AnEnvelopeFillsTheBandBetweenItsCurves)
{
    TDiagram Diagram;
    // The curves are 3 apart at the start and 6 at the end, so the area is (3 + 6) / 2 * 4 = 18.
    // One missing value drops the whole piece, lines included.
    for (const auto& [Last, Area] : {std::pair{7.0, 18.0}, {std::nan(""), 0.0}}) {
        Diagram.Draw([&](TDistributionDrawer& Drawer) {
            Drawer.DrawEnvelopeFilled({{0, 0, 0}, TSvkPoint::UnitY(), -1, 2},
                                      {{4, 0, 0}, TSvkPoint::UnitY(), 1, Last});
        });
        EXPECT_NEAR(Diagram.AreaIn(clEnvelope), Area, 1e-3);
        EXPECT_EQ(Diagram.LineCount(), Area > 0 ? 4 : 0);
    }
}
