/*
 * Drives the measuring tools of a plot window by mouse and keyboard and compares what they show
 * with a closed-form solution of the same sample. A test shows a sample, chooses a tool, and
 * hovers, clicks or drags at pixels that PositionOf derives from model coordinates. Numbers come
 * back as text from the info tree of a window, or as records and chart points where the tool
 * draws. Since a pixel does not hit a coordinate exactly, several tests read the shown position
 * first and evaluate the exact solution there.
 */
#include "StructureFixture.h"
#include "core/text/MarkupText.h"
#include "project/OpenCuts.h"
#include "samples/ClosedForm.h"
#include "support/KernelAtWork.h"
#include "tools/hint/HintBox.h"
#include "tools/measure/Scanline.h"
#include "widgets/chart/SorvikChart.h"
#include "widgets/tree/InfoTree.h"
#include "widgets/tree/TreeDataForm.h"

// The hint box, the distance tool, the scan line and the interactive ruler.

using testing::HasSubstr;
using testing::Not;

namespace {

// Flattens the info tree into lines with tab-separated cells, with the markup turned into plain
// text. The window must contain a TInfoTree, as the pointer is not checked; a tree without a root
// gives an empty text.
QString TextOf(const QWidget& Window)
{
    const TRootTreeNodeInfo* Root = Window.findChild<TInfoTree*>()->Root();
    return Root ? Root->ToString(MarkupToPlainText) : QString();
}

// The number in a column of the first row with that caption; NaN without such a row.
double ValueIn(const QWidget& Window, const QString& Caption, int Column = 1)
{
    // The caption goes through the same conversion as the tree, so a caption with markup still
    // matches. Of a cell, the part before the first blank counts: "1.5*10^-3 m" becomes "1.5E-3"
    // and then 0.0015. A cell that is missing or holds no number gives 0, not NaN.
    for (const QString& Line : TextOf(Window).split('\n'))
        if (const QStringList Cells = Line.trimmed().split('\t'); Cells[0] == MarkupToPlainText(Caption))
            return Cells.value(Column).section(' ', 0, 0).replace("*10^", "E").toDouble();
    // NaN fails a comparison with any tolerance, so a row that is absent cannot pass as a value.
    return NAN;
}

class MeasureTools : public TStructureFixture
{
protected:
    // Looked up anew at each call and not checked, so ShowHintBox has to come first.
    TFormHintBox& Box() const { return *View().findChild<TFormHintBox*>(); }
    TSorvikChart& Chart() const { return *Box().findChild<TSorvikChart*>(); }
    std::string Hint() const { return TextOf(Box()).toStdString(); }
    // The box would lie over the plot of a small screen.
    void ShowHintBox() const
    {
        Choose(mnuHintBox);
        Box().move(Form.geometry().bottomRight());
        Settle();
    }
    // On a busy machine the window may still be settling when the box has opened.
    bool HoverUntilHint(const TSvkPoint& Point) const
    {
        // The hover is repeated inside the condition, because one that comes too early gives no
        // hint and nothing else would ask again. The result is false when the waiting time runs
        // out.
        return QTest::qWaitFor([&] {
            Hover(PositionOf(Point));
            return !Hint().empty();
        });
    }
    bool IsDefaultToolActive() const
    {
        // Compares addresses: the first manipulator in the list is the default tool. The tests use
        // this to see that a tool has ended by itself.
        return &View().Tools().List().ActiveManipulator() == &View().Tools().List().GetManipulator(0);
    }
    TNode NodeNear(const TSvkPoint& Point) const
    {
        // Kept in a local, so that the iterator found and begin() belong to the same range and
        // their difference is the index of the node.
        const auto Coords = Model().Mesh.Coords();
        const auto Nearest = std::ranges::min_element(
            Coords, {}, [&](const TSvkPoint& Coord) { return TSvkPoint::Distance(Coord, Point); });
        return Model().Mesh.Node(int(Nearest - Coords.begin()));
    }
};

// Runs with a 2D and a 3D sample, as the Z row may appear in the latter only.
TEST_F(MeasureTools, TheHintBoxShowsTheSoilUnderTheMouseWithoutLoading)
{
    for (const TSampleKind Kind : {skFooting, skBlock}) {
        ShowUndeformed(Kind);
        const TSampleModel Sample(Kind);
        const TClosedForm Exact(Sample, Sample.LastStep());
        ShowHintBox();
        // The height without the chart, for comparison once the chart appears and after it has
        // gone.
        const int Height = Box().height();
        int Loads = 0;
        // Added after the box has opened, so the count covers hovering and reading alone.
        const TEventLink Loading = View().ProjectManager().OnPrepareLoading.AddHandler([&] { ++Loads; });

        ASSERT_TRUE(HoverUntilHint(Sample.Global({21.3, -13.1, 0})));
        ASSERT_THAT(Hint(), HasSubstr("Soil element number"));
        // The position that the box reports. The exact values below are taken here and not at the
        // point asked for, which the mouse meets only to within a pixel.
        const TSvkPoint At{ValueIn(Box(), "X"), ValueIn(Box(), "Y"), Sample.Is3D() ? ValueIn(Box(), "Z") : 0};
        EXPECT_EQ(std::isnan(ValueIn(Box(), "Z")), !Sample.Is3D());
        EXPECT_LT(TSvkPoint::Distance(At, Sample.Global({21.3, -13.1, 0})), 0.5);
        EXPECT_NEAR(ValueIn(Box(), CaptionOf(ctUy)), Exact.TotalDisplacement(At).Y, 1e-4);
        ASSERT_TRUE(Chart().isVisible());
        EXPECT_EQ(Box().height(), Height + Chart().height());
        // The first series starts at the smallest effective principal stress. Away from a stress
        // point the agreement is looser, hence 3 percent.
        const double Sigma1 = Chart().Chart().Series.at(0).Points.at(0).x();
        const auto [Smallest, Middle, Largest] = Exact.EffectiveStress(At).DeterminePrincipalStresses();
        EXPECT_NEAR(Sigma1, Smallest, 0.03 * std::abs(Smallest));
        const auto& Line = Chart().Chart().Series.at(1).Points;
        constexpr double SafetyFactor = 1.35; // of the last phase, which reduces the strength by it
        EXPECT_NEAR(Line.front().y(), Sample.SoilAt(-13).Cohesion / SafetyFactor, 1e-6);
        // The slope of the strength line, with its front taken to lie at x = 0. If the back is at
        // x = -100 and 40 higher than the front, this gives -40 / -100 = 0.4.
        EXPECT_NEAR((Line.front().y() - Line.back().y()) / Line.back().x(),
                    Sample.SoilAt(-13).Friction() / SafetyFactor, 1e-6);
        EXPECT_EQ(Loads, 0);

        // Near the corner of the plot there is no model under the mouse, so text and chart both
        // have to go.
        Hover({3, 3});
        EXPECT_EQ(Hint(), "");
        EXPECT_EQ(Box().height(), Height);
    }
}

// Takes the box through its states: it follows the step, a double click freezes it, and a second
// double click releases it.
TEST_F(MeasureTools, TheHintBoxFollowsTheStepUnlessFrozen)
{
    ShowUndeformed(skFooting);
    // Shows the node numbers; the box then describes the node under the mouse.
    Press(Qt::Key_N, Qt::ControlModifier);
    ShowHintBox();
    const TSampleModel Sample(skFooting);
    const TNode Node = NodeNear({20, -4, 0});
    const TSvkPoint At = Node.Coord();
    const int Number = Node.Number();
    // The exact settlement of the node for any step, so that each state of the box has its own
    // expected value.
    const auto Settlement = [&](int Step) { return TClosedForm(Sample, Step).TotalDisplacement(At).Y; };
    ASSERT_TRUE(HoverUntilHint(At));
    EXPECT_EQ(ValueIn(Box(), "Node number"), Number);
    EXPECT_NEAR(ValueIn(Box(), CaptionOf(ctUy)), Settlement(Sample.LastStep()), 1e-5);
    EXPECT_THAT(Hint(), testing::AllOf(HasSubstr("Displacements"), Not(HasSubstr("u_z"))));
    EXPECT_FALSE(Chart().isVisible());

    const int Earlier = Sample.Phases[1].LastStep;
    // The two steps must differ by more than the tolerance of 1e-5 below, or a box that ignored
    // the change of step would pass.
    ASSERT_GT(std::abs(Settlement(Earlier) - Settlement(Sample.LastStep())), 1e-4);
    // The mouse does not move after this, so the new value has to come from the change of step.
    View().ProjectManager().SetStep(Earlier);
    Settle();
    EXPECT_NEAR(ValueIn(Box(), CaptionOf(ctUy)), Settlement(Earlier), 1e-5);

    // Frozen, also after the box was closed, which ends the tool.
    DoubleClick(PositionOf(At));
    const std::string Frozen = Hint();
    Box().close();
    EXPECT_TRUE(IsDefaultToolActive());
    ShowHintBox();
    Hover({3, 3});
    EXPECT_EQ(Hint(), Frozen);

    // The window names the step of frozen values. Released, it shows the present ones at once.
    const QString Step = View().ProjectManager().GetPhaseStepDescription();
    // Step was read before this change and still names the step of the frozen values.
    View().ProjectManager().SetStep(Sample.LastStep());
    Settle();
    EXPECT_EQ(Hint(), Frozen);
    EXPECT_EQ(Box().windowTitle(), "Footing - Hint box - " + Step);
    DoubleClick(PositionOf(At));
    EXPECT_EQ(Box().windowTitle(), "Hint box");
    EXPECT_NEAR(ValueIn(Box(), CaptionOf(ctUy)), Settlement(Sample.LastStep()), 1e-5);
    // An empty hint shows that the box follows the mouse again.
    Hover({5, 5});
    EXPECT_EQ(Hint(), "");
}

TEST_F(MeasureTools, TheHintBoxFollowsTheCameraUnderAMouseAtRest)
{
    ShowUndeformed(skFooting);
    // A window of 8 by 8 around the point, close enough for the later reset to move the model
    // clearly under the mouse.
    View().Document().PlotWorld().SetViewPort2D({8, -16, 0}, {16, -8, 0});
    Settle();
    ShowHintBox();
    // The pixel is kept because the same point lies elsewhere after the camera has changed.
    const QPoint Mouse = PositionOf({12.3, -12.1, 0});
    ASSERT_TRUE(HoverUntilHint({12.3, -12.1, 0}));
    EXPECT_NEAR(ValueIn(Box(), "X"), 12.3, 0.1);
    Choose(mnuResetView);
    // No hover follows the reset. While the row is missing the comparison with NaN is false, so
    // the wait goes on until a new position appears.
    ASSERT_TRUE(QTest::qWaitFor([&] { return std::abs(ValueIn(Box(), "X") - 12.3) > 1; }));
    // Converted back with the new camera, the shown position must land on the pixel where the
    // mouse was left.
    EXPECT_NEAR(PositionOf({ValueIn(Box(), "X"), ValueIn(Box(), "Y"), 0}).x(), Mouse.x(), 2);
}

// Beside variants of the project, and after a new calculation.
TEST_F(MeasureTools, ValuesThatStayNameTheirProjectAndAreCalledOutdated)
{
    ShowUndeformed(skFooting);
    TOutputProjectManager& Project = View().ProjectManager();
    const int Measured = 4;
    ASSERT_EQ(Project.SetPhase(Measured), ceNone);
    Settle();
    Choose(mnuDistanceMeasurement);
    Click(PositionOf(NodeNear({20, -4, 0}).Coord()));
    Click(PositionOf(NodeNear({8, -16, 0}).Coord()));
    ShowHintBox();
    // Freezes the box, so that both windows hold values of the measured phase.
    DoubleClick(PositionOf({21, -13, 0}));
    const auto* Distance = View().findChild<TTreeDataForm*>();
    ASSERT_TRUE(Distance);
    // Looks up the phase description at each call and leaves open what a title adds after it.
    const auto ExpectTitlesOf = [&](const QString& Name) {
        const QString Step = Project.PhaseList().GetPhase(Measured)->Description();
        EXPECT_THAT(
            Distance->windowTitle().toStdString(),
            testing::StartsWith((Name + " - Distance measurements information, " + Step).toStdString()));
        EXPECT_THAT(Box().windowTitle().toStdString(),
                    testing::StartsWith((Name + " - Hint box - " + Step).toStdString()));
    };
    ExpectTitlesOf("Footing");

    // Going to another phase must leave both titles with the phase that was measured.
    ASSERT_EQ(Project.SetPhase(Measured - 1), ceNone);
    ExpectTitlesOf("Footing");
    // Calculates the measured phase again, which makes the values in both windows out of date. The
    // titles follow some time after the window has come to the front, hence the wait.
    TKernelAtWork(Project.HomeProjectFileName(), Measured).Calculate();
    ComeToFront();
    ASSERT_TRUE(QTest::qWaitFor([&] { return Box().windowTitle().contains("outdated"); }));
    ExpectTitlesOf("Footing (outdated)");
}

TEST_F(MeasureTools, TheHintBoxShowsAStressPointInDisplayUnits)
{
    ShowUndeformed(skFooting);
    Press(Qt::Key_I, Qt::ControlModifier);
    // Changes the data directly, so DisplayUnitsChanged has to follow to inform the views.
    View().ProjectManager().DataModel().GenInfo.PresentationUnits.SetProjectUnit(unLength, "cm");
    View().ProjectManager().DisplayUnitsChanged();
    const TSampleModel Sample(skFooting);
    const TSoilElem Element = Model().FindSoilElementAt({9, -15, 0});
    const TStressPoint Point = Element.StressPoint(0);
    // A square of 8 by 8 around the stress point, large enough on the screen for the hover to hit
    // this one and not a neighbour.
    View().Document().PlotWorld().SetViewPort2D(Point.Coord() - TSvkPoint{4, 4, 0},
                                                Point.Coord() + TSvkPoint{4, 4, 0});
    ShowHintBox();
    Hover(PositionOf(Point.Coord()));

    // The exact solution is in the units of the model, so each expected stress is multiplied by
    // this before the comparison.
    const double Factor = Model().GenInfo.GetConversionFactor(utStress);
    const auto [Smallest, Middle, Largest] =
        TClosedForm(Sample, Sample.LastStep()).EffectiveStress(Point.Coord()).DeterminePrincipalStresses();
    EXPECT_EQ(ValueIn(Box(), "Stress point number"), Point.Number());
    EXPECT_EQ(ValueIn(Box(), "Soil element number"), Element.Number());
    // Metres to centimetres: X = 9 has to read 900, give or take 0.6.
    EXPECT_NEAR(ValueIn(Box(), "X"), 100 * Point.Coord().X, 0.6);
    EXPECT_NEAR(ValueIn(Box(), CaptionOf(ctSigmaEffective3)) / (Largest * Factor), 1, 1e-3);
    EXPECT_NEAR(ValueIn(Box(), "c") / (Sample.SoilAt(-15).Cohesion * Factor), 1, 1e-3);
    // The point of the chart is a number and not printed text, so the tolerance can be tighter
    // than that of the rows.
    EXPECT_NEAR(Chart().Chart().Series.at(0).Points.at(0).x() / (Smallest * Factor), 1, 1e-5);
}

TEST_F(MeasureTools, TwoClickedNodesGiveTheirDistanceBeforeAndAfter)
{
    ShowUndeformed(skFooting);
    const TSampleModel Sample(skFooting);
    const TClosedForm Exact(Sample, Sample.LastStep());
    const TSvkPoint A = NodeNear({20, -4, 0}).Coord(), B = NodeNear({8, -16, 0}).Coord();
    Choose(mnuDistanceMeasurement);
    Click(PositionOf(A));
    // A click that hits no node must neither end the tool nor count as the second point.
    Click({3, 3}); // on nothing
    // Changed between the two clicks: the line that follows the mouse has to take the new colour
    // with the next hover.
    View().Document().ProjectManager().ColorManager().SetColor(clDistanceMeasurement, {1, 2, 3});
    Hover(PositionOf(B));
    Settle();
    const auto& Lines = View().Document().PlotData().Layer(layerInteraction).Records<TPlotRecPipe>();
    ASSERT_EQ(Lines.size(), 1u);
    EXPECT_EQ(ToQColor(Lines.front().Color), QColor(1, 2, 3));
    Click(PositionOf(B));

    const auto* Window = View().findChild<TTreeDataForm*>();
    ASSERT_TRUE(Window);
    // The first column holds the distance before deformation, the second that between the
    // displaced nodes.
    EXPECT_NEAR(ValueIn(*Window, "Distance"), TSvkPoint::Distance(A, B), 6e-4);
    EXPECT_NEAR(ValueIn(*Window, "Distance", 2),
                TSvkPoint::Distance(A + Exact.TotalDisplacement(A), B + Exact.TotalDisplacement(B)), 6e-4);
    EXPECT_TRUE(IsDefaultToolActive());
}

TEST_F(MeasureTools, TheScanLineLabelsTheContourLinesThatItCrosses)
{
    ShowUndeformed(skFooting);
    const TManipulatorBase& Tool = *View().Tools().List().Find<TManipulatorScanline>();
    // The tool is off until the plot has contour lines to cross.
    EXPECT_FALSE(Tool.Enabled());
    Send("SWITCHPLOTTYPE ptContourLines");
    Choose(mnuScanLine);
    // Drawn from right to left on purpose; the record has to hold the left end first.
    Drag(PositionOf({30, -1, 0}), PositionOf({10, -19, 0}));
    EXPECT_TRUE(IsDefaultToolActive());

    const TPlotRecScanline& Line =
        View().Document().PlotData().Layer(layerScanLine).Records<TPlotRecScanline>().at(0);
    EXPECT_LT(TSvkPoint::Distance(Line.Ends()[0].Position, {10, -19, 0}), 0.5)
        << "the left point comes first";
    EXPECT_GT(Line.Crossings().size(), 3u);
    // The line rises 18 over a width of 20, a slope of 0.9. A crossing at X = 20 must therefore
    // lie near Y = -19 + 9 = -10.
    for (const TScanPoint& Crossing : Line.Crossings())
        EXPECT_NEAR(Crossing.Position.Y, -19 + 0.9 * (Crossing.Position.X - 10), 0.5);

    // Chosen again and not used: the change to a plot without contour lines has to end the tool.
    Choose(mnuScanLine);
    Send("SWITCHPLOTTYPE ptShadings");
    EXPECT_TRUE(IsDefaultToolActive());
}

TEST_F(MeasureTools, RulerAndHintBoxReadTheDiagramOfADrawnCut)
{
    ShowUndeformed(skFooting);
    const TSampleModel Sample(skFooting);
    Choose(mnuCrossSection);
    Drag(PositionOf({2, -14, 0}), PositionOf({46, -14, 0}), Qt::ShiftModifier);
    const TOpenCut Cut = View().ProjectManager().OpenCuts().Cuts().at(0);
    // Y comes from the cut that was made and not from the drag, whose ends are rounded to pixels.
    const TSvkPoint At{19, Cut.Points.P1.Y, 0};
    const double Settlement = TClosedForm(Sample, Sample.LastStep()).TotalDisplacement(At).Y;

    ShowHintBox();
    Hover(PositionOf(At));
    EXPECT_NEAR(ValueIn(Box(), CaptionOf(ctUy)) / Settlement, 1, 0.02);

    // Starts the ruler at the same point, where it has to find the value that the hint box gave.
    View().findChild<QAction*>("tool-ruler")->trigger();
    Hover(PositionOf(At));
    Settle();
    const TPlotLayer& Overlay = View().Document().PlotData().Layer(layerInteraction);
    EXPECT_GE(Overlay.Records<TPlotRecPipe>().size(), 5u);
    const TPlotRecText& Label = Overlay.Records<TPlotRecText>().at(2);
    EXPECT_NEAR(Label.Position.X, At.X, 0.2);
    // The diagram is drawn to a scale, so the height of the label above the cut is compared with
    // the scaled settlement. The quotient also checks the side on which it is drawn.
    EXPECT_NEAR((Label.Position.Y - At.Y) / Display().ScaleValue(Settlement), 1, 0.02);
    EXPECT_THAT(Label.Text.toStdString(), testing::EndsWith(" m"));
    Hover({3, 3});
    Settle();
    // Leaving the cut must clear the whole overlay, lines and texts.
    EXPECT_EQ(Overlay.RecordCount(), 0);
}

TEST_F(MeasureTools, TheHintBoxShowsTheForceOfAStructure)
{
    ShowUndeformed(skFooting);
    const TSampleModel Sample(skFooting);
    const TStructure& Wall = Near(fsPlate2D, {Sample.WallX(-6), -6, 0});
    DoubleClick(On(Wall));
    Send("SWITCHRESULTTYPE " + IdentifierOf(ct2DM));
    ShowHintBox();
    Hover(On(Wall));
    EXPECT_EQ(ValueIn(Box(), "Structure number"), Wall.ID);
    // The moment changes along the wall, so the exact one is taken at the position that the box
    // shows.
    const TSvkPoint At{ValueIn(Box(), "X"), ValueIn(Box(), "Y"), 0};
    EXPECT_NEAR(ValueIn(Box(), CaptionOf(ct2DM)) / TClosedForm(Sample, Sample.LastStep()).WallForces(At).M, 1,
                0.02);
    EXPECT_FALSE(Chart().isVisible());
}

} // namespace
