/*
 * Clicks on points of sample models whose place follows from a closed form, and checks what the
 * tools and TPickedPlace make of the click. TPlotView loads a sample, draws it in one of five ways
 * and computes for a material point P where it is now, where it is drawn and on which pixel. CutBy
 * and AnchorBy run a tool on that pixel and return what its callback received. The table Tools
 * reduces each tool to one reported point, compared with P or Now(P). The later tests take special
 * places: beside the model, at nodes, along element borders and at a wall.
 */
#include "tools/PickedPlace.h"
#include "curves/CurvesManager.h"

#include "core/text/MarkupText.h"
#include "documents/ModelView.h"
#include "tools/NodeStressPointSelector.h"
#include "tools/annotations/AnnotationTools.h"
#include "tools/cuts/CutTools.h"
#include "tools/hint/HitInformation.h"
#include "tools/measure/DistanceTool.h"

#include <QWidget>

#include <set>

// A click on a point of the material means that point, whatever tool takes it and wherever the plot draws it:
// its place in the loaded step, or in all steps for what sticks to it.

namespace {

// The value decides both how TPlotView sets up the display and which formula Drawn uses. A new
// value needs both, or the tests would click on the wrong pixel.
enum TDrawing { Undeformed, Exaggerated, TrueScale, Updated, Exploded };

// For Plots the name becomes part of a test name, so there it must be unique and hold only
// letters, digits or underscores. Cases made inside single tests may leave it empty.
struct TPlotCase
{
    const char* Name;
    TSampleKind Kind;
    TDrawing Drawing;
};

// The interface test takes the first two entries by index and relies on the wall of skFooting, so
// these two must stay in front.
constexpr TPlotCase Plots[] = {
    {"Undeformed2D", skFooting, Undeformed},
    {"Exaggerated2D", skFooting, Exaggerated},
    {"TrueScale2D", skFooting, TrueScale},
    {"Updated2D", skSoftGround, Updated},
    {"UndeformedZUp", skBlock, Undeformed},
    {"ExaggeratedZUp", skBlock, Exaggerated},
    {"TrueScaleZUp", skBlock, TrueScale},
    {"UpdatedZUp", skSoftGround3D, Updated},
    {"ExaggeratedUpdated2D", skSoftGround, Exaggerated},
    {"TrueScaleUpdated2D", skSoftGround, TrueScale},
    {"ExplodedZUp", skBlock, Exploded},
    {"UndeformedYUp", skWedges, Undeformed},
    {"ExaggeratedYUp", skWedges, Exaggerated},
    {"ExplodedYUp", skWedges, Exploded},
};

struct TPlotView : TView
{
    TPlotView(const TPlotCase& Case, int PixelRatio)
        : TView(Case.Kind), Drawing(Case.Drawing), Sample(Case.Kind)
    {
        // The drawing grows with the pixel ratio: 1000 by 750 pixels at ratio 1, 2000 by 1500 at
        // ratio 2. The picture stays the same and only its pixels get finer.
        Document.PlotWorld().SetDrawingSize(1000 * PixelRatio, 750 * PixelRatio);
        Document.Renderer().SetPixelRatio(PixelRatio);
        if (Drawing == Exploded)
            Display.ExplodeFactor = 1.3;
        // Exaggerated keeps the scaling that the view starts with; only TrueScale changes it. Both
        // then show the deformed mesh.
        if (Drawing == TrueScale)
            Display.ScaleFactors().SetScalingType(sgDeformation, stTrueScaling);
        if (Drawing == Exaggerated || Drawing == TrueScale)
            Show(ReportCatalogue()[riDeformedMesh], ptNone);
        else
            Show(ctUy);
    }

    // Where a point of the material is in the loaded step, by the closed form.
    TSvkPoint Now(const TSvkPoint& P) const
    {
        const TClosedForm Exact(Sample, Project->Step());
        // P is given in the undeformed state throughout. Only in a phase with an updated mesh do
        // the coordinates of the step move along with the material.
        return Exact.Phase().IsUpdatedMesh ? P + Exact.SumDisplacement(P) : P;
    }
    // Where the plot draws it.
    TSvkPoint Drawn(const TSvkPoint& P) const
    {
        const TClosedForm Exact(Sample, Project->Step());
        const TSvkPoint Displacement = Exact.TotalDisplacement(P);
        const TDataModel& Model = Project->DataModel();
        switch (Drawing) {
        case Undeformed:
            return P;
        case Exaggerated:
        case TrueScale:
            // Now(P) of an updated mesh already contains the displacement, so it is taken off
            // before the scaled one is added, or it would count twice. With P at 10, both
            // displacements 0.1 and a fivefold scale: 10.1 - 0.1 + 0.5 = 10.5. Without an updated
            // mesh it is simply 10 + 0.5.
            return Now(P) - (Exact.Phase().IsUpdatedMesh ? Displacement : TSvkPoint()) +
                   Display.ScaleDeformation(Displacement);
        case Updated:
            return Now(P);
        case Exploded:
            // A cluster moves as a whole, away from the centre of the mesh, by the part of the
            // factor above 1. With 1.3, a cluster whose centre lies 10 to the right shifts by 3,
            // and so does each point in it. P must lie in a soil element.
            return P +
                   (Display.ExplodeFactor - 1) * (Model.ClusterOf(Model.FindSoilElementAt(P)).CenterPoint -
                                                  Model.Mesh.Bounds().CenterPoint());
        }
        return {};
    }
    // The result holds for the current camera and step only, so callers ask again after either may
    // have changed.
    QPoint PixelOf(const TSvkPoint& P) const { return Document.Renderer().WorldToClient(Drawn(P)).value(); }
    // Whether nothing lies before it.
    bool IsSeen(const TSvkPoint& P) const
    {
        // The first item must be soil and also lie where P is drawn. A point on the far side fails
        // the second condition, because the item in front of it has a world point elsewhere.
        const QPoint Pixel = PixelOf(P);
        const auto Items = Document.Renderer().PlotRecsAt(Pixel.x(), Pixel.y());
        return !Items.empty() && Items[0].ElemSide.IsSoilSide() && Items[0].WorldPoint &&
               TSvkPoint::Distance(*Items[0].WorldPoint, Drawn(P)) < Tolerance();
    }
    // A pixel or two, in the model.
    double Tolerance() const { return Sample.Is3D() ? 0.2 : 0.15; }

    const TDrawing Drawing;
    // Gives the dimensions, axes and closed form of the same kind of model that TView loads, so
    // computed and drawn places belong together.
    const TSampleModel Sample;
    // The cross-section tools take a widget besides the document. A QWidget can only be made while
    // a QApplication exists.
    QWidget Owner;
};

void Click(TManipulatorUserIO& Tool, const QPoint& Pixel)
{
    // Press and release come at the same pixel, so the click is not a drag.
    Tool.MouseDown(mmbLeft, {Pixel});
    Tool.MouseUp({Pixel});
}

// What the tool makes of the point, given the other corner of the plot as its second one.
template <typename TTool> TCrossSectionPoints CutBy(TPlotView& View, const TSvkPoint& P)
{
    TTool Tool(View.Document, View.Owner);
    // Filled by the callback when the tool finishes. If it never does, value() at the end throws
    // and the test fails there, not on a made-up cut.
    std::optional<TCrossSectionPoints> Cut;
    Tool.OnFinished = [&](const std::any& Data) { Cut = std::any_cast<TCrossSectionPoints>(Data); };
    Tool.Activate();
    const QPoint Pixel = View.PixelOf(P); // the tool may have turned the camera
    // A polyline tool gets two corners, the second 50 pixels to the right and below, so that the
    // line has a length.
    if constexpr (std::derived_from<TTool, TManipulatorPolyLine>) {
        Click(Tool, Pixel);
        Click(Tool, Pixel + QPoint(50, 50));
    } else {
        // The other tools differ in how many points they want. Double clicks go on the same pixel
        // until the cut arrives, three at most.
        for (int Click = 0; Click < 3 && !Cut; ++Click)
            Tool.MouseDoubleClick(mmbLeft, {Pixel});
    }
    Tool.DeActivate();
    return Cut.value();
}

TSvkPoint CoordOf(const TPlotView& View, const TAnnotationPoint& Anchor)
{
    const TMesh& Mesh = View.Project->DataModel().Mesh;
    // An anchor tied to a node has an index of 0 or more and gets the node's mesh coordinates.
    // Otherwise it must be a static point, or std::get throws.
    const int Node = AnchorNodeIndex(Anchor, Mesh);
    return Node >= 0 ? Mesh.Coords()[Node] : std::get<TStaticAnnotationPoint>(Anchor).Coord;
}

template <typename TTool> TAnnotationPoint AnchorBy(TPlotView& View, const TSvkPoint& P)
{
    TTool Tool(View.Document);
    // Accepts the new annotation at once, so that the tool goes on without anyone to answer.
    Tool.OnEditAnnotation = [](TPlotAnnotation&, bool) { return TAnnotationEdit::Ok; };
    TPlotAnnotation* Added = nullptr;
    // Only the address is kept, and it is read after DeActivate, so the annotation must still
    // exist then. The anchor itself is returned as a copy.
    Tool.OnUpdatePlotAnnotation = [&](TPlotAnnotation& Annotation) { Added = &Annotation; };
    Tool.Activate();
    const QPoint Pixel = View.PixelOf(P);
    if constexpr (std::derived_from<TTool, TManipulatorPolyLine>) {
        Click(Tool, Pixel);
        Click(Tool, Pixel + QPoint(50, 50));
    } else {
        Tool.MouseDoubleClick(mmbLeft, {Pixel});
    }
    Tool.DeActivate();
    // For lines and measurements the first click is the start point. Whatever is not a line must
    // be a label, or the cast to a reference throws.
    if (const auto* Line = dynamic_cast<TLineAnnotation*>(Added))
        return Line->StartPoint;
    return dynamic_cast<TLabelAnnotation&>(*Added).Position;
}

// The coordinates in a text, in the order of the axes.
TSvkPoint PointIn(const QStringList& Numbers)
{
    // A missing entry reads as an empty string and becomes 0, so the two numbers "25.3" and "-2.2"
    // of a 2D plot give (25.3, -2.2, 0).
    return {Numbers.value(0).toDouble(), Numbers.value(1).toDouble(), Numbers.value(2).toDouble()};
}

struct TToolCase
{
    const char* Name;
    // Whether the tool is tried on 2D plots, 3D plots or both.
    bool In2D, In3D;
    // The place that the tool reports for a click on the drawn point. What it does not report is P's.
    TSvkPoint (*Report)(TPlotView& View, const TSvkPoint& P);
    // If set, the report must equal P itself, whatever the step; otherwise it must equal Now(P).
    bool SticksToMaterial = false;
};

// The lambdas capture nothing, since they are stored as plain function pointers. To cover another
// tool, add a row that turns its result into one point.
const TToolCase Tools[] = {
    {"2D cut", true, false,
     [](TPlotView& View, const TSvkPoint& P) { return CutBy<TManipulator2DCS>(View, P).P1; }},
    {"horizontal cut", false, true,
     [](TPlotView& View, const TSvkPoint& P) {
         // A horizontal cut only knows its height, which is Z or Y depending on the model. The
         // other two coordinates come from Now(P), so the distance measured later is the error in
         // height alone.
         const TSvkPoint Height = CutBy<TManipulatorHorizontalCS>(View, P).P1, Now = View.Now(P);
         return View.Sample.IsZUp() ? TSvkPoint{Now.X, Now.Y, Height.Z} : TSvkPoint{Now.X, Height.Y, Now.Z};
     }},
    {"free cut", false, true,
     [](TPlotView& View, const TSvkPoint& P) { return CutBy<TManipulatorFreeCS>(View, P).P3; }},
    {"line cut", false, true,
     [](TPlotView& View, const TSvkPoint& P) { return CutBy<TManipulatorTwoPointLineCS>(View, P).P1; }},
    {"label", true, false,
     [](TPlotView& View, const TSvkPoint& P) {
         return CoordOf(View, AnchorBy<TManipulatorAddLabelAnnotation>(View, P));
     },
     true},
    {"line", true, false,
     [](TPlotView& View, const TSvkPoint& P) {
         return CoordOf(View, AnchorBy<TManipulatorAddLineAnnotation>(View, P));
     },
     true},
    {"measurement", true, false,
     [](TPlotView& View, const TSvkPoint& P) {
         return CoordOf(View, AnchorBy<TManipulatorAddMeasurementAnnotation>(View, P));
     },
     true},
    {"curve points", true, true,
     [](TPlotView& View, const TSvkPoint& P) {
         TSvkPoint Reported;
         // The handler writes to a local variable by reference, so it must not be called after
         // this row has returned.
         const TEventLink Link = View.Project->CurvesManager().OnSelectPoint.AddHandler(
             [&](const TSvkPoint& Point) { Reported = Point; });
         TManipulatorNodeStressPointSelector(View.Document).MouseDoubleClick(mmbLeft, {View.PixelOf(P)});
         return Reported;
     }},
    {"hint box", true, true,
     [](TPlotView& View, const TSvkPoint& P) {
         const THitInformation Hint =
             DescribeHit(View.Document, TPickedPlace::At(View.Document, View.PixelOf(P)).Hit(View.Document));
         QStringList Numbers;
         for (const QString& Line : Hint.Page->ToString(MarkupToPlainText).split('\n'))
             if (const QStringList Cells = Line.trimmed().split('\t'); Cells[0].size() == 1)
                 Numbers += Cells.value(1);
         return PointIn(Numbers);
     }},
};

class Places : public testing::TestWithParam<std::tuple<TPlotCase, int>>
{
};

} // namespace

TEST_P(Places, EveryToolTakesTheMaterialPointThatWasClicked)
{
    const auto& [Case, PixelRatio] = GetParam();
    TPlotView View(Case, PixelRatio);
    const bool Is3D = View.Sample.Is3D();
    // Across, height, breadth: on the ground and on the four sides.
    const std::vector<TSvkPoint> Candidates =
        Is3D ? std::vector<TSvkPoint>{{25.3, 0, 11.1},  {21.7, -2.9, 0}, {23.1, -9.7, 0},  {21.7, -2.9, 24},
                                      {23.1, -9.7, 24}, {0, -6.3, 12.9}, {48, -10.1, 11.3}}
             : std::vector<TSvkPoint>{{25.3, -2.2, 0}, {22.1, -6.7, 0}, {14.3, -3.1, 0}};
    int Seen = 0;
    double Largest = 0;
    for (const TSvkPoint& Candidate : Candidates) {
        // Candidates are in the sample's own order of axes; Global turns them into model axes, so
        // one list serves models with Z up and with Y up.
        const TSvkPoint P = View.Sample.Global(Candidate);
        if (!View.IsSeen(P))
            continue;
        ++Seen;
        Largest = std::max(Largest, TSvkPoint::Distance(View.Drawn(P), P));
        for (const TToolCase& Tool : Tools) {
            if (!(Is3D ? Tool.In3D : Tool.In2D))
                continue;
            // The rows share one View, so what a tool leaves in it is still there for the next row
            // and the next point.
            const TSvkPoint Reported = Tool.Report(View, P);
            const TSvkPoint Meant = Tool.SticksToMaterial ? P : View.Now(P);
            EXPECT_LT(TSvkPoint::Distance(Reported, Meant), View.Tolerance())
                << Tool.Name << " at " << P.X << ", " << P.Y << ", " << P.Z << ": " << Reported.X << ", "
                << Reported.Y << ", " << Reported.Z;
        }
    }
    // Hidden candidates are skipped above. Without this lower bound a view that shows none of them
    // would pass untested.
    EXPECT_GE(Seen, 2);
    // A tool that wrongly returned the drawn point is off by the shift between drawing and
    // material. That shift must exceed 0.3 in 2D or 0.4 in 3D somewhere, so the mistake cannot
    // hide within the tolerance. Undeformed has no shift, and at true scale it may be too small.
    if (Case.Drawing != Undeformed && Case.Drawing != TrueScale) {
        EXPECT_GT(Largest, 2 * View.Tolerance()) << "the drawn point would do as well";
    }
}

// 14 plots at two pixel ratios make 28 tests, with names such as Undeformed2DAt100 and
// Undeformed2DAt200.
INSTANTIATE_TEST_SUITE_P(, Places, testing::Combine(testing::ValuesIn(Plots), testing::Values(1, 2)),
                         [](const auto& Info) {
                             return std::string(std::get<0>(Info.param).Name) + "At" +
                                    std::to_string(100 * std::get<1>(Info.param));
                         });

TEST(VerticalCut, RunsThroughTheMaterialClickedOnThePlan)
{
    for (const TPlotCase& Case : {TPlotCase{"Z", skBlock, Exaggerated}, {"Y", skWedges, Exaggerated}}) {
        TPlotView View(Case, 1);
        const TSvkPoint P = View.Sample.Global({25.3, 0, 11.1});
        const TSvkPoint Start = CutBy<TManipulatorVerticalCS>(View, P).P1;
        // Only the position across and the breadth are compared. A vertical cut runs through all
        // heights, so a click on the plan says nothing about the height of its start.
        EXPECT_NEAR(Start.X, P.X, 0.2);
        EXPECT_NEAR(View.Sample.Local(Start).Z, 11.1, 0.2);
    }
}

// The user may go on to another step between two clicks.
TEST(PickedPlace, StayMaterialForAMeasurementAndCoordinatesForACutInAnotherStep)
{
    TPlotView View({"", skSoftGround, Updated}, 1);
    const TSvkPoint From{25.3, -2.2, 0}, To{14.3, -3.1, 0};
    // The scene is rebuilt after the step is set, so that PixelOf and the next click meet the new
    // picture. ASSERT_EQ leaves only this lambda, and needs it to return nothing.
    const auto Go = [&](const TStep& Step) {
        ASSERT_EQ(View.Project->SetStep(Step.Step), ceNone);
        View.Document.ReInitialize();
        View.Document.UpdateScene();
    };
    // Clicks the first corner in the last step and the second in the first step, with the tool
    // active all the while. Returns where the first corner was when it was clicked.
    const auto Draw = [&](TManipulatorPolyLine& Tool) {
        Go(View.Project->ExistingSteps().back());
        const TSvkPoint Clicked = View.Now(From);
        Tool.Activate();
        Click(Tool, View.PixelOf(From));
        Go(View.Project->ExistingSteps().front());
        // The material must have moved by more than 0.3 between the steps, or a place in one step
        // could pass for a place in the other.
        EXPECT_GT(TSvkPoint::Distance(Clicked, View.Now(From)), 2 * View.Tolerance());
        Click(Tool, View.PixelOf(To));
        Tool.DeActivate();
        return Clicked;
    };

    TManipulatorAddMeasurementAnnotation Measure(View.Document);
    Measure.OnUpdatePlotAnnotation = [&](TPlotAnnotation& Added) {
        const auto& Line = dynamic_cast<TMeasurementAnnotation&>(Added);
        EXPECT_LT(TSvkPoint::Distance(CoordOf(View, Line.StartPoint), From), View.Tolerance());
        EXPECT_LT(TSvkPoint::Distance(CoordOf(View, Line.EndPoint), To), View.Tolerance());
    };
    Draw(Measure);
    // The checks in the callback run only when it is called; the count shows that the two clicks
    // made exactly one measurement.
    EXPECT_EQ(View.Document.LocalPlotAnnotations().Count(), 1);

    TManipulator2DCS Cut(View.Document, View.Owner);
    TCrossSectionPoints Points;
    Cut.OnFinished = [&](const std::any& Data) { Points = std::any_cast<TCrossSectionPoints>(Data); };
    const TSvkPoint Clicked = Draw(Cut);
    EXPECT_LT(TSvkPoint::Distance(Points.P1, Clicked), View.Tolerance()) << "the line was drawn from there";
    // The view is still in the first step, where the second corner was clicked, so Now(To) is the
    // right place. The first corner keeps its coordinates from the last step.
    EXPECT_LT(TSvkPoint::Distance(Points.P2, View.Now(To)), View.Tolerance());
}

TEST(PickedPlace, BesideTheModelAreOnTheDrawingPlaneOrTheGround)
{
    for (const TPlotCase& Case : {TPlotCase{"2D", skFooting, Exaggerated}, {"Z", skBlock, Exaggerated}}) {
        TPlotView View(Case, 1);
        // Halfway across and 5 pixels above the lower edge of a drawing 750 pixels high, where no
        // part of the model is drawn.
        const TPickedPlace Place = TPickedPlace::At(View.Document, {500, 745});
        EXPECT_FALSE(Place.Item || Place.Material);
        EXPECT_EQ(Place.Hit(View.Document).ComponentType, esNone);
        ASSERT_TRUE(Place.Drawn);
        // With no material under the pixel there is no deformation to undo, so both places are the
        // same.
        EXPECT_EQ(Place.Undeformed, Place.Drawn);
        EXPECT_NEAR(Place.Drawn->Z, 0, 1e-9);
        EXPECT_LE(
            (*View.Document.Renderer().WorldToClient(*Place.Drawn) - QPoint(500, 745)).manhattanLength(), 1);
    }
}

TEST(PickedPlace, OnTheGroundAreNotInsideIt)
{
    TPlotView View({"", skBlock, Undeformed}, 1);
    const TMesh& Mesh = View.Project->DataModel().Mesh;
    int Found = 0;
    for (int Element = 0; Element < Mesh.ElementCount(); ++Element)
        for (const int A : Mesh.ElementNodes(Element).first(4))
            for (const int B : Mesh.ElementNodes(Element).first(4)) {
                const TSvkPoint From = Mesh.Coords()[A], To = Mesh.Coords()[B];
                // Lies on the edge between two nodes but away from its middle: between 0 and 10 it
                // is at 3.7.
                const TSvkPoint P = 0.63 * From + 0.37 * To; // along the borders of the elements
                // A >= B drops equal nodes and the second order of each pair. IsSeen comes last,
                // so the renderer is asked only about edges on the ground of active elements.
                if (A >= B || From.Z != 0 || To.Z != 0 || !Mesh.IsActive(Element) || !View.IsSeen(P))
                    continue;
                const TPickedPlace Place = TPickedPlace::At(View.Document, View.PixelOf(P));
                if (!Place.Material || !Place.Material->ElemSide.IsSoilSide() || Place.Drawn->Z < -1e-3)
                    continue; // the next pixel may show the side of the model
                ++Found;
                EXPECT_NEAR(Place.Undeformed->Z, 0, 1e-3) << P.X << ", " << P.Y;
            }
    // Counts an edge once for each element that has it. The bound keeps the test from passing with
    // hardly any edge checked.
    EXPECT_GT(Found, 50);
}

TEST(PickedPlace, AnnotationsHideNoNode)
{
    TPlotView View({"", skFooting, Exaggerated}, 1);
    View.Document.VisibilityManager().Visibilities.SetStateByClass(TEntityClass::NodeGroupEntity, true);
    const TNode Node = View.Project->DataModel().FindSoilElementAt({14.3, -3.1, 0}).Node(0);
    auto Label = std::make_unique<TLabelAnnotation>();
    Label->Caption = "A label over its node";
    Label->Position = TNodeAnnotationPoint{Node.Number()};
    View.Document.LocalPlotAnnotations().Add(std::move(Label));
    // Node visibility and the label were changed after the first drawing, so the scene must be
    // rebuilt before the pixel is examined.
    View.Document.Visualization().Invalidate();
    View.Document.UpdateScene();
    const QPoint Pixel = View.PixelOf(Node.Coord());
    // First makes sure that the annotation really is the front item at the node. Otherwise finding
    // the node below would prove nothing.
    EXPECT_EQ(View.Document.Renderer().PlotRecsAt(Pixel.x(), Pixel.y()).at(0).ElemSide.Side,
              T3DElemSide::GenericLink);
    EXPECT_EQ(TPickedPlace::At(View.Document, Pixel).NodeNumber(), Node.Number());
}

TEST(PickedPlace, AnInterfaceMeansTheSoilOnItsOwnSideOfTheWall)
{
    for (const TPlotCase& Case : {Plots[0], Plots[1]}) {
        TPlotView View(Case, 1);
        // Where the wall stands in skFooting. The sweep below runs from 12 pixels left of it to 12
        // pixels right, at a height of -9.
        constexpr double WallX = 28;
        const QPoint Wall = View.PixelOf({WallX, -9, 0});
        std::array<int, 2> Found{};
        for (int Distance = -12; Distance <= 12; ++Distance) {
            const TPickedPlace Place = TPickedPlace::At(View.Document, Wall + QPoint(Distance, 0));
            if (!Place.Undeformed || !Place.Material || Place.Material->ElemSide.Side != esInterface)
                continue;
            // The wall's own pixel counts as left, so there X must not exceed 28.
            const bool IsRight = Distance > 0;
            ++Found[IsRight];
            EXPECT_EQ(Place.Undeformed->X > WallX, IsRight) << Case.Name << ' ' << Distance;
            EXPECT_NEAR(Place.Undeformed->X, WallX, 0.05) << Case.Name << ' ' << Distance;
        }
        // Index 0 counts the left side and 1 the right. Both must have met the interface, or only
        // one side was tested.
        EXPECT_GT(std::min(Found[0], Found[1]), 0) << Case.Name;
    }
}

TEST(PickedPlace, ALabelAtANodeHasTheElementOfTheHintBox)
{
    TPlotView View({"", skFooting, Undeformed}, 1);
    View.Document.VisibilityManager().Visibilities.SetStateByClass(TEntityClass::NodeGroupEntity, true);
    View.Document.Visualization().Invalidate();
    View.Document.UpdateScene();
    const TNode Node = View.Project->DataModel().FindSoilElementAt({14.3, -3.1, 0}).Node(0);
    TManipulatorAddLabelAnnotation Tool(View.Document);
    Tool.OnEditAnnotation = [](TPlotAnnotation&, bool) { return TAnnotationEdit::Ok; };
    std::set<int> Elements;
    // Four pixels around the node, close enough to hit it still but lying in different elements.
    for (const QPoint& Beside : {QPoint(2, 1), QPoint(-2, 1), QPoint(-1, -2), QPoint(1, -2)}) {
        const QPoint Pixel = View.PixelOf(Node.Coord()) + Beside;
        const THitData Hint = TPickedPlace::At(View.Document, Pixel).Hit(View.Document);
        ASSERT_EQ(Hint.Node, Node);
        // Set anew for each pixel, since it refers to the Hint of this pass, which is gone in the
        // next.
        Tool.OnUpdatePlotAnnotation = [&](TPlotAnnotation& Added) {
            EXPECT_EQ(dynamic_cast<TLabelAnnotation&>(Added).ContextID, Hint.SoilElem.Number());
        };
        Tool.MouseDoubleClick(mmbLeft, {Pixel});
        Elements.insert(Hint.SoilElem.Number());
    }
    // If all four pixels gave the same element, a tool that took any fixed element of the node
    // could pass.
    EXPECT_GT(Elements.size(), 1u) << "the first element would do as well";
}
