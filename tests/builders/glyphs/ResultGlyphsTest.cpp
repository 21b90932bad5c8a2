/*
 * Draws result glyphs on sample models and compares the produced records with a displacement field
 * known in closed form. TGlyphView overwrites the total displacements with LinearField, so a test
 * can work out the right arrow, colour or label for any place itself. Each test then sets display,
 * visibility or model state, calls Show or Rebuild, and only afterwards reads the records from the
 * layers. State set on a view stays for its next plot, which several tests build on.
 */
#include "builders/glyphs/ResultGlyphs.h"

#include "builders/glyphs/ResultGrid.h"
#include "core/text/SignificantDigits.h"
#include "tests/builders/ProbeBuilder.h"

namespace {

// X depends on P.X alone and Y on all three coordinates, so swapped axes give a different vector.
// At (10, -5, 0) the result is (0.02, -0.015, 0).
TSvkPoint LinearField(const TSvkPoint& P)
{
    return {0.01 + 0.001 * P.X, 0.002 * P.Y - 0.0005 * P.X + 0.0003 * P.Z, 0};
}

// A sample whose displacements are linear, so that interpolation is exact.
struct TGlyphView : TProbeView
{
    explicit TGlyphView(TSampleKind Kind) : TProbeView(Kind)
    {
        Builder.Draw = DrawResultGlyphs;
        Show(ctUy);
        const std::span<double> Values = Project.ResultData().Edit(rbTotalDisplacements);
        for (int Node = 0; Node < Model().Mesh.NodeCount(); ++Node) {
            // The field is evaluated at the updated coordinates, so on an updated mesh it is a
            // function of the place after the movement. The arrow test has to solve for that
            // place.
            const TSvkPoint U = LinearField(Model().Mesh.UpdatedCoords()[Node]);
            // Values holds three components per node in a row: node 2 fills entries 6 to 8.
            std::ranges::copy(std::array{U.X, U.Y, U.Z}, Values.begin() + 3 * Node);
        }
    }
    // The search result is dereferenced without a check, so a plot with this kind of symbol must
    // have been drawn before. If there are several such collections, the first one counts.
    const TPlotRecSymbolCollection& Collection(TSymbol Kind) const
    {
        return *std::ranges::find(Records<TPlotRecSymbolCollection>(layerGeo), Kind,
                                  &TPlotRecSymbolCollection::SymbolType);
    }
};

TEST(ResultGlyphs, ArrowsAtNodesAndOnTheGridReproduceALinearField)
{
    for (const TSampleKind Kind : {skFooting, skSlope, skBlock, skWedges, skSoftGround, skSoftGround3D})
        for (const TPlotType PlotType : {ptNodeArrows, ptGridArrows}) {
            SCOPED_TRACE(InfoOf(Kind).Keyword + IdentifierOf(PlotType).toStdString());
            TGlyphView View(Kind);
            View.Show(riTotalDisplacements, PlotType);
            // Only node arrows of 2D samples lie in layerGeo. Those of 3D samples and all grid
            // arrows are in layerMain.
            const TPlotRecArrows& Arrows =
                View.Records<TPlotRecArrows>(PlotType == ptNodeArrows && !InfoOf(Kind).Is3D ? layerGeo
                                                                                            : layerMain)
                    .at(0);
            // Without a minimum count, a plot with no arrows would pass the loop below unchecked.
            ASSERT_GT(Arrows.Count(), 100);
            for (int Index = 0; Index < Arrows.Count(); ++Index) {
                const TPlotRecArrow Arrow = Arrows.Arrow(Index);
                // An updated mesh has moved already: there an arrow begins where its soil was before.
                TSvkPoint Place = Arrow.StartPoint;
                // Solves Place = StartPoint + LinearField(Place) by repeated insertion. The slopes
                // of the field are about 0.002 at most, so each pass reduces the error several
                // hundredfold and five passes are plenty. Without updated coordinates the loop
                // does not run and Place stays the start of the arrow.
                for (int Iteration = 0; View.Model().Mesh.HasUpdatedCoords() && Iteration < 5; ++Iteration)
                    Place = Arrow.StartPoint + LinearField(Place);
                ASSERT_TRUE(
                    IsNear(Arrow.EndPoint - Arrow.StartPoint, View.Display.ScaleVector(LinearField(Place))));
            }
        }
}

TEST(ResultGlyphs, SmallFilteredAndMissingVectorsGetNoArrow)
{
    TGlyphView View(skSlope);
    const TSoilElem Element = View.Model().FindSoilElementAt({5, -15, 0});
    const std::span<double> Values = View.Project.ResultData().Edit(rbTotalDisplacements);
    std::ranges::fill(Values, 0);
    const double Lengths[] = {1, 0.0101, 0.01, std::nan(""), 0.5};
    // Sets the X displacement of the first five nodes of one element; all other displacements are
    // zero. With 1 as the greatest length, 0.0101 still gets an arrow but 0.01 does not. NaN gets
    // none either, and the node with 0.5 is filtered out below, which leaves two arrows.
    for (int Local = 0; Local < std::ssize(Lengths); ++Local)
        Values[3 * Element.Node(Local).Index()] = Lengths[Local];
    View.Visibility.FilterStates.SetState(Element.Node(4), false);
    View.Show(riTotalDisplacements, ptNodeArrows);
    EXPECT_EQ(View.Records<TPlotRecArrows>(layerGeo).at(0).Count(), 2);
}

TEST(ResultGlyphs, GridBoxesHaveTheColourOfTheValueAtTheirCenterAndFaceOutwards)
{
    for (const TSampleKind Kind : {skFooting, skBlock}) {
        TGlyphView View(Kind);
        View.Display.ResultGridStep = {3, 2, 2.5};
        View.Display.ResultGridOffSet = {0.123, 0.321, 0.213};
        View.Show(ctUy, ptGridGradientBoxes);
        const std::vector<TGridPoint> Points = *FindGridPoints(View.Builder.Context());
        const TPlotRecTris& Boxes = View.Records<TPlotRecTris>(layerMain).at(0);
        // A box in 3D has six sides of two triangles each, a flat one is a single rectangle of
        // two. The triangles follow the order of the grid points, so in 3D triangle 25 belongs to
        // point 25 / 12 = 2.
        const int PerBox = InfoOf(Kind).Is3D ? 12 : 2;
        ASSERT_GT(Points.size(), 100u);
        ASSERT_EQ(Boxes.Count(), PerBox * int(Points.size()));
        for (int Face = 0; Face < Boxes.Count(); ++Face) {
            const TSvkPoint Center = Points[Face / PerBox].Position, A = Boxes.Corner(Face, 0);
            ASSERT_EQ(Boxes.Colors()[Face],
                      View.Display.LegendData().GetValueColor(LinearField(Center).Y, 0));
            // The order of the corners decides where the normal points. Its product with the
            // vector from the centre to a corner is positive if the face looks outwards, and 0 for
            // a flat box that contains its centre, hence the comparison with >=.
            const TSvkPoint Front =
                TSvkPoint::CrossProd(Boxes.Corner(Face, 1) - A, Boxes.Corner(Face, 2) - A);
            ASSERT_GE(TSvkPoint::InProd(Front, A - Center), 0);
        }
    }
}

TEST(ResultGlyphs, TheGridReachesTheBordersOfTheSoilThatIsShown)
{
    TGlyphView View(skFooting);    // 48 m x 20 m
    constexpr double Border = -12; // of the sand, which all other soil lies on
    // 48 / 0.48 gives 100 steps and so 101 points in a full row. Both levels that are counted, -20
    // and -12, are multiples of the vertical step of 0.4.
    View.Display.ResultGridStep = {0.48, 0.4, 1};
    View.Show(ctUy, ptGridGradientBoxes);
    const auto CountAt = [&](double Level) {
        const std::vector<TGridPoint> Points = *FindGridPoints(View.Builder.Context());
        return std::ranges::count_if(
            Points, [&](const TGridPoint& Point) { return std::abs(Point.Position.Y - Level) < 1e-6; });
    };
    EXPECT_EQ(CountAt(-20), 101);
    for (const TSampleCluster Hidden : {scSand, scClayBelow}) {
        // Brings back the cluster that the previous pass has hidden, so that just one is missing
        // at a time. The soil on the other side of the border must then still fill the whole row.
        View.Visibility.Visibilities.SetRootState(true);
        View.Visibility.Visibilities.SetStates(
            TLeafRange::Of(TEntityKind::SoilElem, View.Model().Mesh.ElementsOfCluster(Hidden)), false);
        View.Rebuild();
        EXPECT_EQ(CountAt(Border), 101) << Hidden;
    }
}

TEST(ResultGlyphs, AGridWithoutUsableStepIsEmptyAndATooFineOneSaysSo)
{
    // A step of zero in Z does no harm in this 2D sample, but a zero beside a valid step in the
    // plane, or a negative one, gives an empty grid without a message. Tiny steps give the message
    // instead of arrows; with 1e-300 the number of points is beyond any integer type, so it cannot
    // be counted in one before the check.
    const struct
    {
        TSvkPoint Step;
        bool HasArrows, HasMessage;
    } Cases[] = {
        {{0, 0, 0}, true, false}, // the default
        {{1, 1, 0}, true, false},       {{1, 0, 1}, false, false},     {{-1, 1, 1}, false, false},
        {{1e-3, 1e-3, 1}, false, true}, {{1e-300, 1, 1}, false, true},
    };
    TGlyphView View(skSlope);
    for (const auto& [Step, HasArrows, HasMessage] : Cases) {
        SCOPED_TRACE(testing::Message() << Step.X << ' ' << Step.Y);
        View.Display.ResultGridStep = Step;
        View.Show(riTotalDisplacements, ptGridArrows);
        const auto& Sets = View.Records<TPlotRecArrows>(layerMain);
        // No record at all and a record without arrows both count as an empty grid.
        EXPECT_EQ(!Sets.empty() && Sets[0].Count() > 0, HasArrows);
        EXPECT_EQ(!View.Records<TPlotRecText>(layerTopMost).empty(), HasMessage);
    }
    View.Display.ResultGridStep = {};
    // Starting from a zero step, this writes the step in use into the display settings, here a
    // hundredth of the drawn width.
    StoreResultGridStep(View.Display, View.Model().Mesh);
    EXPECT_EQ(View.Display.ResultGridStep.Y, View.Drawn.Width / 100);
}

TEST(ResultGlyphs, EachVisibleNodeIsLabelledOnceWithItsValue)
{
    TGlyphView View(skSlope);
    View.Visibility.AutomaticStates.SetStateByClass(TEntityClass::NodeGroupEntity, true);
    const TNode Hidden = View.Model().FindSoilElementAt({5, -15, 0}).Node(0);
    View.Visibility.Visibilities.SetState(Hidden, false);
    View.Show(ctUx, ptNodeLabels);
    const TMesh& Mesh = View.Model().Mesh;
    std::vector<int> Expected, Labelled;
    for (int Node = 0; Node < Mesh.NodeCount(); ++Node)
        if (Mesh.IsSoilNode(Node) && Node != Hidden.Index())
            Expected.push_back(Node);
    const TPlotRecSymbolCollection& Nodes = View.Collection(symNode);
    for (const TSymbolLabel& Label : Nodes.Labels()) {
        // Label.Index refers to an instance of the collection, and the ID of an instance is the
        // node number, which is one more than the node index.
        const int Node = Labelled.emplace_back(Nodes.Instances()[Label.Index].ID - 1);
        // The values were filled in at the updated coordinates, so comparing at Coords() relies on
        // a sample where both are the same.
        ASSERT_EQ(Label.Script(), FormatSignificant(4, LinearField(Mesh.Coords()[Node]).X));
    }
    // Expected is in ascending order, so this also fails if a node is labelled twice or out of
    // order.
    EXPECT_EQ(Labelled, Expected);

    // With no node switched on, the plot labels points regardless of their visibility. The count
    // must exceed Expected because the node hidden above then has its label too.
    View.Visibility.Visibilities.SetStateByClass(TEntityClass::NodeGroupEntity, false);
    for (const auto& [PlotType, Symbol] :
         {std::pair{ptNodeLabels, symNode}, {ptStressPointLabels, symStressPoint}}) {
        View.Show(PlotType == ptNodeLabels ? ctUx : ctSigyyE, PlotType);
        EXPECT_GT(View.Collection(Symbol).Labels().size(), Expected.size()) << "no points are switched on";
    }
}

TEST(ResultGlyphs, StressPointsOfADryClusterGetNeitherColourNorLabel)
{
    TGlyphView View(skSlope);
    const int Dry = View.Model().FindSoilElementAt({5, -15, 0}).ClusterIndex();
    View.Project.DataModel().Clusters[Dry].IsDry = true;
    // Has to follow the change of IsDry, so that the results take it into account before the next
    // plot.
    View.Project.ResultData().ModelChanged();
    View.Visibility.AutomaticStates.SetStateByClass(TEntityClass::StressPointGroupEntity, true);
    const TColor Plain = ToTColor(View.Project.ColorManager().Color(clStressPoint3D));
    const TMesh& Mesh = View.Model().Mesh;
    const auto IsDry = [&](const TSymbolInstance& Point) {
        return Mesh.ClusterOf(Mesh.StressPoint(Point.ID - 1).ElementIndex()) == Dry;
    };

    View.Show(ctPActive, ptStressPointColoring);
    const auto Colored = View.Collection(symStressPoint).Instances();
    const auto WetCount = std::ssize(Colored) - std::ranges::count_if(Colored, IsDry);
    // Makes sure that the plot contains dry points; otherwise the checks would say nothing about
    // them.
    ASSERT_LT(WetCount, std::ssize(Colored));
    // Checks both directions: a dry point has the plain colour and a wet one must not have it.
    for (const TSymbolInstance& Point : Colored)
        ASSERT_EQ(Point.Color() == Plain, IsDry(Point));

    View.Show(ctPActive, ptStressPointLabels);
    // Colouring keeps the dry points as plain symbols, whereas labelling leaves them out.
    EXPECT_EQ(std::ssize(View.Collection(symStressPoint).Labels()), WetCount);
}

} // namespace
