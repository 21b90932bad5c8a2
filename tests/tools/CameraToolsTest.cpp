/*
 * Sends made-up mouse, wheel and key events to the camera tools and checks the view, cursor,
 * drawing quality and selection that result. TCameraView opens a sample project at its last step,
 * draws it at 400 by 300 pixels and registers five tools in a list. A test picks a tool with Use,
 * passes events to the manipulator it returns, and reads the effect back from the plot world, the
 * renderer or Seen. Drags go press, move, release, and the checks between these steps depend on
 * that order.
 */
#include "tools/CameraTools.h"
#include "entities/selection/SelectionManager.h"

#include "documents/VisualizationDataModel.h"
#include "project/OutputProjectManager.h"
#include "support/OpenedSample.h"
#include "tools/ManipulatorList.h"
#include "tools/ManipulatorSettings.h"
#include "tools/ZoomTools.h"

#include <QScopedValueRollback>

namespace {

constexpr Qt::KeyboardModifiers Plain{}, Ctrl = Qt::ControlModifier, Shift = Qt::ShiftModifier;

struct TCameraView
{
    // Failure is thrown because the ASSERT macros of GoogleTest return from the function and so
    // cannot be used in a constructor.
    explicit TCameraView(TSampleKind Kind) : Project(SampleFile(Kind), catCalculationResults)
    {
        if (!Project.InitializeProject(TSampleModel(Kind).LastStep()))
            throw std::runtime_error(Project.Problems().toStdString());
        Document = TVisualizationDataModel::CreateEmpty(Project);
        Document->Initialize();
        World().SetDrawingSize(400, 300);
        Document->UpdateScene();
        Tools.Add<TManipulatorReset>(*Document);
        Tools.Add<TManipulatorRotate>(*Document);
        Tools.Add<TManipulatorPan>(*Document);
        // Captures this, so the view must stay at the address where it was built for as long as
        // its tools can finish.
        const auto UseDefault = [this](const std::any&) { Use(0); };
        Tools.Add<TManipulatorZoomWindow>(*Document).OnFinished = UseDefault;
        Tools.Add<TManipulatorZoomOut>(*Document).OnFinished = UseDefault;
    }
    TPlotWorld& World() const { return Document->PlotWorld(); }
    TManipulatorUserIO& Use(int Index)
    {
        Tools.SetActiveManipulator(&Tools.GetManipulator(Index));
        return Tools.ActiveManipulator();
    }
    // In pixels from the upper left corner.
    QPointF Seen(const TSvkPoint& Point) const
    {
        // Window Y counts upwards from the bottom edge, hence the flip: with a height of 300, Y =
        // 130 becomes 170 from the top. A point that cannot be projected throws through value().
        const TSvkPoint Window = World().ViewTransform().Project(Point).value();
        return {Window.X, World().DrawingHeight() - Window.Y};
    }
    TSvkPoint PointAt(const QPoint& Pixel) const
    {
        // Throws when nothing is drawn at the pixel, so a badly chosen pixel ends the test instead
        // of yielding a made-up point.
        return Document->Renderer().PlotRecsAt(Pixel.x(), Pixel.y()).at(0).WorldPoint.value();
    }

    // The order matters: the tools refer to the document and the document to the project, and
    // members are destroyed from last to first.
    TOutputProjectManager Project;
    std::unique_ptr<TVisualizationDataModel> Document;
    TManipulatorList Tools;
};

// Indices into Tools, so the order must match that of the Add calls in the constructor.
enum { Default, Rotate, Pan, ZoomWindow, ZoomOut };

} // namespace

TEST(CameraTools, DragPansOrRotatesAsToolButtonKeysAndSettingsSay)
{
    // Ctrl swaps panning and rotating, and adding Shift brings back panning. InvertMiddle also
    // swaps the action of the middle button, but Ctrl does not undo it: with PanDefault set, the
    // inverted middle button rotates with and without Ctrl.
    const struct
    {
        int Tool;
        bool PanDefault, InvertMiddle;
        TManMouseButton Button;
        Qt::KeyboardModifiers Keys;
        bool Rotates;
    } Cases[] = {{Default, true, false, mmbLeft, Plain, false},
                 {Default, true, false, mmbLeft, Ctrl, true},
                 {Default, true, false, mmbLeft, Ctrl | Shift, false},
                 {Default, true, false, mmbMiddle, Plain, false},
                 {Default, true, false, mmbMiddle, Ctrl, true},
                 {Default, true, true, mmbMiddle, Plain, true},
                 {Default, true, true, mmbMiddle, Ctrl, true},
                 {Default, false, false, mmbLeft, Plain, true},
                 {Default, false, true, mmbMiddle, Ctrl, false},
                 {Rotate, true, false, mmbLeft, Plain, true},
                 {Rotate, true, false, mmbLeft, Ctrl, false},
                 {Pan, false, false, mmbLeft, Plain, false},
                 {Pan, false, true, mmbMiddle, Plain, true}};
    // The settings outlive this test, so they are put back on every way out, also after an
    // exception.
    const QScopedValueRollback<TManipulatorSettings> Restore(ManipulatorSettings());
    for (const TSampleKind Kind : {skBlock, skFooting}) {
        TCameraView View(Kind);
        for (const auto& Case : Cases) {
            SCOPED_TRACE(&Case - Cases);
            ManipulatorSettings().PanDefault = Case.PanDefault;
            ManipulatorSettings().MiddleMouseInvertMan = Case.InvertMiddle;
            // The footing is a flat model, where a drag pans even if the case asks for rotation.
            const bool Rotates = Case.Rotates && Kind == skBlock;
            // Undoes the pan of the previous case, so the box centre starts at x = 200 again. The
            // angle is not assumed to be reset, which is why it is compared with its value before
            // the drag.
            View.World().ResetZoom();
            const double Angle = View.World().Alpha_1();
            TManipulatorUserIO& Tool = View.Use(Case.Tool);
            Tool.MouseDown(Case.Button, {{100, 100}, Case.Keys});
            Tool.MouseMove({{140, 100}, Case.Keys});
            EXPECT_EQ(Tool.Cursor(), Rotates ? "tool-rotate" : "tool-pan");
            EXPECT_EQ(View.Document->Renderer().Quality(), rqLower);
            Tool.MouseUp({{140, 100}});
            // The drag covers 40 of 400 pixels, a tenth of the width, and a full width stands for
            // half a turn: 0.1 * pi. When panning, the centre moves along with the mouse from 200
            // to 240.
            EXPECT_NEAR(View.World().Alpha_1() - Angle, Rotates ? 0.1 * M_PI : 0, 1e-12);
            EXPECT_NEAR(View.Seen(View.World().BoundingBox().CenterPoint()).x(), Rotates ? 200 : 240, 2);
            EXPECT_EQ(Tool.Cursor(), "");
            EXPECT_EQ(View.Document->Renderer().Quality(), rqNormal);
        }
    }
}

TEST(CameraTools, ArrowKeysPanByDefaultAndRotateWithCtrl)
{
    TCameraView View(skBlock);
    const double Angle = View.World().Alpha_1();
    EXPECT_TRUE(View.Use(Default).KeyDown(Qt::Key_Right, Plain));
    EXPECT_EQ(View.World().Alpha_1(), Angle);
    View.Use(Default).KeyDown(Qt::Key_Right, Ctrl);
    EXPECT_GT(View.World().Alpha_1(), Angle);
    // A key the tool has no use for is reported as not handled.
    EXPECT_FALSE(View.Use(Default).KeyDown(Qt::Key_A, Plain));
}

TEST(CameraTools, WheelKeepsThePointUnderTheMouse)
{
    TCameraView Flat(skFooting);
    TBox Box;
    Box.ExpandToContain({0, 0, 0});
    Box.ExpandToContain({10, 5, 0});
    Flat.World().SetBoundingBox(Box);
    Flat.World().ResetZoom();
    Flat.World().SetDrawingSize(120, 120);
    // The mouse is 30 pixels left of and 30 above the middle of the 120 pixel drawing. Zooming in
    // around it shifts the view centre equally far both ways, from (5, 2.5) to (4.7, 2.8).
    Flat.Use(Default).MouseWheel(-120, {{30, 30}});
    const TSvkPoint Center = dynamic_cast<TPlotWorld2D&>(Flat.World()).CenterView();
    EXPECT_NEAR(Center.X, 4.7, 1e-12);
    EXPECT_NEAR(Center.Y, 2.8, 1e-12);

    TCameraView Solid(skBlock);
    // Taken before zooming, as the world point found here is what must stay under the mouse.
    const TSvkPoint Point = Solid.PointAt({230, 170});
    for (int Notch = 0; Notch < 40; ++Notch)
        Solid.Use(Default).MouseWheel(-120, {{230, 170}});
    // Forty notches must multiply to over 50, so a notch enlarges by more than 10 percent on
    // average. Any drift per notch would be enlarged as well and exceed the 2 pixels below.
    EXPECT_GT(Solid.World().ZoomInfo().Factor, 50);
    EXPECT_LT((Solid.Seen(Point) - QPointF(230, 170)).manhattanLength(), 2);
}

TEST(ZoomWindow, CentresWhatItEnclosesAndZoomOutReturns)
{
    TCameraView View(skBlock);
    // Repaints before counting, so a rubber band that is added anew without clearing the old one
    // would show up as 12 records instead of 6.
    const auto BandRecords = [&] {
        View.Document->UpdateScene();
        return View.Document->PlotData().Layer(layerInteraction).RecordCount();
    };
    const TSvkPoint Point = View.PointAt({230, 170});
    auto& Tool = dynamic_cast<TManipulatorZoomWindow&>(View.Use(ZoomWindow));
    Tool.MouseDown(mmbLeft, {{222, 164}});
    // The rectangle grows to the 4:3 shape of the drawing, led by the larger extent: 100 by 10
    // becomes 100 by 75, while 10 by 30 to the upper left becomes 40 by 30 and still ends at the
    // start point.
    EXPECT_EQ(Tool.GetZoomRect({322, 174}), QRectF(222, 164, 100, 75));
    EXPECT_EQ(Tool.GetZoomRect({212, 134}), QRectF(182, 134, 40, 30));
    Tool.MouseMove({{238, 170}});
    EXPECT_EQ(BandRecords(), 6);
    EXPECT_EQ(BandRecords(), 6) << "painted twice";
    Tool.MouseUp({{238, 170}});
    EXPECT_EQ(BandRecords(), 0);
    // The drag of 16 by 6 pixels becomes 16 by 12, so the factor is 400 / 16 = 25 and the middle
    // is (230, 170), the pixel of Point.
    EXPECT_NEAR(View.World().ZoomInfo().Factor, 25, 1e-9);
    EXPECT_LT((View.Seen(Point) - QPointF(200, 150)).manhattanLength(), 1);
    EXPECT_TRUE(View.Tools.GetManipulator(Default).IsActive());

    // Zooming out finishes as soon as it is activated. Its OnFinished selects the default tool
    // before Use returns, so Use hands back that one.
    EXPECT_EQ(&View.Use(ZoomOut), &View.Tools.GetManipulator(Default));
    EXPECT_EQ(View.World().ZoomInfo().Factor, 1);

    // An empty drawing has no width-to-height ratio to fit the rectangle to; releasing the mouse
    // must still not throw.
    View.World().SetDrawingSize(0, 0);
    View.Use(ZoomWindow).MouseDown(mmbLeft, {{0, 0}});
    EXPECT_NO_THROW(Tool.MouseUp({{50, 20}}));
}

TEST(MouseTools, DoubleClickSelectsAStructureOrOneElementOfIt)
{
    TCameraView View(skTunnel);
    const TSelectionManager& Selection = View.Project.SelectionManager();
    std::optional<QPoint> OnStructure;
    // Scans row by row for the first pixel showing a structure, so the test does not rely on where
    // the sample is drawn. Pixel 805 is (5, 2).
    for (int Pixel = 0; Pixel < 400 * 300 && !OnStructure; ++Pixel) {
        const auto Items = View.Document->Renderer().PlotRecsAt(Pixel % 400, Pixel / 400, 1);
        if (!Items.empty() && Items[0].ElemSide.IsStructure())
            OnStructure = QPoint(Pixel % 400, Pixel / 400);
    }
    TManipulatorUserIO& Tool = View.Use(Default);
    Tool.MouseDoubleClick(mmbMiddle, {OnStructure.value()});
    EXPECT_EQ(Selection.ElementCount(), 0);
    Tool.MouseDoubleClick(mmbLeft, {*OnStructure});
    const int Whole = Selection.ElementCount();
    EXPECT_GT(Whole, 1);
    // With Ctrl the click toggles just the element under the mouse, so one drops out of the
    // selected structure.
    Tool.MouseDoubleClick(mmbLeft, {*OnStructure, Ctrl});
    EXPECT_EQ(Selection.ElementCount(), Whole - 1);
    Tool.MouseDoubleClick(mmbLeft, {{398, 1}});
    EXPECT_EQ(Selection.ElementCount(), 0);
}

TEST(ManipulatorList, NotifiesOfChangesOnlyAndEndsADrag)
{
    TCameraView View(skFooting);
    int Changes = 0;
    const TEventLink Link = View.Tools.AddNotifyChangeHandler([&] { ++Changes; });
    // Starts a drag that is never released; switching tools further down has to end it and restore
    // the normal quality. The default tool is already active, so choosing it again counts as no
    // change.
    View.Use(Default).MouseDown(mmbLeft, {});
    View.Tools.EnableManipulatorbyType<TManipulatorZoomOut>(true);
    EXPECT_EQ(Changes, 0);
    View.Tools.ActivateManipulatorType<TManipulatorPanRotate>();
    EXPECT_EQ(Changes, 2);
    EXPECT_TRUE(View.Tools.GetManipulator(Pan).IsActive());
    EXPECT_EQ(View.Document->Renderer().Quality(), rqNormal);
    // Without a tool the list supplies a stand-by object, so callers can send it events without
    // testing for null.
    View.Tools.SetActiveManipulator(nullptr);
    EXPECT_NE(dynamic_cast<TManipulatorNull*>(&View.Tools.ActiveManipulator()), nullptr);
    View.Tools.ActiveManipulator().MouseWheel(120, {});
}
