/*
 * Checks the cameras of the 3D and flat views: where they stand, how they map points to pixels and
 * back, and how mouse, keys, wheel and saved files move them. Most tests start from a cube of edge
 * 100 in a window of 800 by 600, change the view and then project known points with a fresh
 * ViewTransform(), since a transform taken earlier keeps the old view. Window coordinates count y
 * upwards from the bottom, whereas zoom rectangles and PanPointTo() count from the top. Zoom
 * factors are relative to the view of the whole model, which is 1.
 */
#include "render/camera/PlotWorld.h"
#include "render/Points.h"

#include "core/text/Xml.h"

#include <gtest/gtest.h>

#include <numbers>

namespace {

// Grows an empty box by two points, so equal points give a box without size that still isn't
// empty.
TBox Box(const TSvkPoint& Min, const TSvkPoint& Max)
{
    TBox Result;
    Result.ExpandToContain(Min);
    Result.ExpandToContain(Max);
    return Result;
}

// The centre is (50, 50, 50) and the diagonal about 173.2, the numbers behind many of the expected
// values below.
template <typename TWorld> TWorld Cube(int Width = 800, int Height = 600)
{
    TWorld World;
    World.SetDrawingSize(Width, Height);
    World.SetBoundingBox(Box({0, 0, 0}, {100, 100, 100}));
    return World;
}

// Compares by distance, not by coordinate. An Error of 0 demands the very same point.
void ExpectNear(const TSvkPoint& Actual, const TSvkPoint& Expected, double Error = 1e-3)
{
    EXPECT_NEAR(TSvkPoint::Distance(Actual, Expected), 0, Error)
        << Actual.X << ' ' << Actual.Y << ' ' << Actual.Z;
}

// Takes degrees and returns the radians that the cameras work with.
double Degrees(double Angle)
{
    return Angle * Pi / 180;
}

TEST(PlotWorld, CameraStandsWhereTheAnglesSay)
{
    auto YUp = Cube<TPlotWorldGimbleLock>();
    auto ZUp = Cube<TPlotWorldGimbleLockZTop>();
    // Both cameras start from the same angles. The Z-up position follows from the Y-up one by
    // turning the offset from the centre: its y becomes z, and its z becomes -y.
    ExpectNear(YUp.CamPosition(), {368.079, 559.037, 674.265});
    ExpectNear(ZUp.CamPosition(), {368.079, -574.265, 559.037});

    const TSvkPoint Center{50, 50, 50};
    // The camera stands five diagonals of the cube from its centre, about 866.
    const double R = 5 * 100 * std::sqrt(3);
    struct TCase
    {
        double Angle1, Angle2;
        TSvkPoint YUp, ZUp;
    };
    const TCase Cases[] = {{0, 0, {0, 0, 1}, {0, -1, 0}},   {-90, 0, {1, 0, 0}, {1, 0, 0}},
                           {90, 0, {-1, 0, 0}, {-1, 0, 0}}, {180, 0, {0, 0, -1}, {0, 1, 0}},
                           {0, -90, {0, 1, 0}, {0, 0, 1}},  {0, 90, {0, -1, 0}, {0, 0, -1}}};
    for (const TCase& Case : Cases) {
        YUp.SetViewPoint(Degrees(Case.Angle1), Degrees(Case.Angle2));
        ZUp.SetViewPoint(Degrees(Case.Angle1), Degrees(Case.Angle2));
        ExpectNear(YUp.CamPosition(), Center + R * Case.YUp);
        ExpectNear(ZUp.CamPosition(), Center + R * Case.ZUp);
        for (const TPlotWorld* World : {(TPlotWorld*)&YUp, (TPlotWorld*)&ZUp}) {
            // SetViewPoint() counts its angles differently from the ones stored: Alpha_1 is the
            // first plus 90 degrees, Alpha_2 the second with its sign changed. So (0, -90) gives
            // an Alpha_2 of 90 degrees, with the camera right above.
            EXPECT_NEAR(World->Alpha_1() - Pi / 2, Degrees(Case.Angle1), 1e-12);
            EXPECT_NEAR(-World->Alpha_2(), Degrees(Case.Angle2), 1e-12);
        }
    }
    // The last case left the camera at the lower pole, so this turn covers the whole range and has
    // to stop at the upper one.
    YUp.Rotate(0, 1);
    EXPECT_DOUBLE_EQ(YUp.Alpha_2(), Pi / 2) << "never over the pole";
}

// The front face of the cube, seen from the front: up is up, right is right, and pixels lead back to points.
TEST(PlotWorld, ProjectsAndUnprojects)
{
    auto World = Cube<TPlotWorldGimbleLockZTop>();
    World.SetViewPoint(0, 0);
    const TViewTransform View = World.ViewTransform();
    const auto Center = View.Project({50, 50, 50});
    ASSERT_TRUE(Center);
    EXPECT_NEAR(Center->X, 400, 1e-9);
    EXPECT_NEAR(Center->Y, 300, 1e-9);
    EXPECT_GT(View.Project({100, 50, 50})->X, 400);
    EXPECT_GT(View.Project({50, 50, 100})->Y, 300);
    // The front face is at y = 0, and a smaller depth means nearer to the camera.
    EXPECT_LT(View.Project({50, 0, 50})->Z, View.Project({50, 100, 50})->Z);
    for (const TSvkPoint& Corner : {TSvkPoint{0, 0, 0}, TSvkPoint{100, 100, 100}, TSvkPoint{0, 100, 0}}) {
        const auto Window = View.Project(Corner);
        EXPECT_TRUE(Window->X > 0 && Window->X < 800 && Window->Y > 0 && Window->Y < 600);
        // Depths strictly between 0 and 1 mean that neither the front nor the back corners are cut
        // off by the clip planes.
        EXPECT_TRUE(Window->Z > 0 && Window->Z < 1);
        ExpectNear(*View.Unproject(*Window), Corner, 1e-8);
    }
    // The camera's own position has no place in the window, so callers must expect an empty result
    // from Project().
    EXPECT_FALSE(View.Project(World.CamPosition()));

    // The same with map coordinates.
    const TSvkPoint Far{5e6, 4e6, 0};
    World.SetBoundingBox(Box(Far, Far + TSvkPoint{100, 100, 100}));
    const TViewTransform FarView = World.ViewTransform();
    // The tolerance is wider than the 1e-8 above because doubles of this size leave fewer digits
    // for the fraction.
    ExpectNear(*FarView.Unproject(*FarView.Project(Far)), Far, 1e-5);
}

TEST(PlotWorld, KeepsItsLookAtPointUntilTheModelMoves)
{
    auto World = Cube<TPlotWorldGimbleLockZTop>();
    World.Pan(0.1, 0);
    const TSvkPoint Panned = World.LookAtPoint();
    World.SetBoundingBox(Box({0, 0, 0}, {110, 100, 100})); // deformed a little
    // A box that changes a little keeps the panned point exactly, so a user's view survives a new
    // calculation step. The next box lies beside the old one, and the view is centred on it anew.
    ExpectNear(World.LookAtPoint(), Panned, 0);
    World.SetBoundingBox(Box({100, 0, 0}, {200, 100, 100}));
    ExpectNear(World.LookAtPoint(), {150, 50, 50});

    TPlotWorldGimbleLock Empty;
    // An empty box is replaced by one that reaches to (100, 100, 100), so the camera has finite
    // numbers to work with before there is a model.
    Empty.SetBoundingBox({});
    EXPECT_TRUE(Empty.CamPosition().IsFinite());
    EXPECT_EQ(Empty.BoundingBox().Max, TSvkPoint(100, 100, 100));
    EXPECT_TRUE(Empty.ViewTransform().Project({0, 0, 0})) << "without a drawing area";
}

TEST(PlotWorld, PanMovesTheModelWithTheMouse)
{
    auto World3D = Cube<TPlotWorldGimbleLock>();
    auto World2D = Cube<TPlotWorld2D>();
    for (TPlotWorld* World : {(TPlotWorld*)&World3D, (TPlotWorld*)&World2D}) {
        World->Zoom(100); // the field of view depends a little on the distance to the model
        const TSvkPoint Point = *World->ViewTransform().Unproject({400, 300, 0.5});
        // Clears the flag so that the check below proves that Pan() itself sets it.
        World->SetChanged(false);
        World->Pan(0.25, 0.5); // to the right and down
        // A pan is given in fractions of the window: 0.25 of 800 moves the point from 400 to 600,
        // and 0.5 of 600 moves it down from 300 to 0.
        ExpectNear(*World->ViewTransform().Project(Point), {600, 0, 0.5}, 0.01);
        EXPECT_TRUE(World->Changed());

        // Corners in front and at the back go where they are wanted, however far the view is zoomed in.
        for (const TSvkPoint& Corner : {TSvkPoint{100, 100, 0}, TSvkPoint{0, 0, 100}}) {
            World->PanPointTo(Corner, 700, 50);
            const TSvkPoint Window = *World->ViewTransform().Project(Corner);
            // PanPointTo() counts 50 from the top, which is 600 - 50 = 550 in window coordinates.
            // The depth is left out, as a pan to a pixel doesn't fix it.
            ExpectNear({Window.X, Window.Y, 0}, {700, 550, 0}, 0.01);
        }
    }
}

// A pan is measured at window depth 0.5, so the clip planes set its speed.
TEST(PlotWorld, ClipPlanesLieOneDiagonalFromTheCenter)
{
    auto World = Cube<TPlotWorldGimbleLock>();
    const double Diagonal = World.BoundingBox().Diagonal();
    double Near = 0, Far = 0;
    World.GetClipPlanes(Near, Far);
    // With the camera five diagonals from the centre, the planes lie one diagonal before and one
    // behind it.
    EXPECT_NEAR(Near, 4 * Diagonal, 1e-9);
    EXPECT_NEAR(Far, 6 * Diagonal, 1e-9);

    // The camera looks along X away from the cube. The slightly larger box then makes the world
    // take in a new model extent while the model is still behind the camera.
    World.Set3DCamera({1000, 50, 50}, {2000, 50, 50}, {0, 0, 1}, 1);
    World.SetBoundingBox(Box({0, 0, 0}, {101, 100, 100}));
    for (int Quarter = 0; Quarter < 4; ++Quarter) {
        World.Rotate(0.5, 0);
        World.GetClipPlanes(Near, Far);
        EXPECT_GT(Far, Near) << "also with the model behind the camera";
    }
}

TEST(PlotWorld, ZoomsToARectangle)
{
    const QRectF Client(0, 0, 800, 600);
    auto World3D = Cube<TPlotWorldGimbleLock>();
    auto World2D = Cube<TPlotWorld2D>();
    for (TPlotWorld* World : {(TPlotWorld*)&World3D, (TPlotWorld*)&World2D}) {
        // This is the point under the centre of the rectangle: 450 from the bottom is 150 from the
        // top.
        const TSvkPoint Point = *World->ViewTransform().Unproject({500, 450, 0.5});
        // Negative sizes have to be normalized first: the rectangle spans 300 to 700 and 0 to 300.
        // That is half the window each way, hence factor 2.
        World->ApplyZoom(QRectF(700, 300, -400, -300), Client); // dragged from right to left
        EXPECT_NEAR(World->ZoomInfo().Factor, 2, 1e-12);
        // The centre of the rectangle, (500, 150) from the top, is now the centre of the view.
        ExpectNear(*World->ViewTransform().Project(Point), {400, 300, 0.5}, World == &World3D ? 0.5 : 1e-6);
        // Only 7 pixels wide, the rectangle is taken as a click although it is 300 high, and the
        // factor is divided by 0.7.
        World->ApplyZoom(QRectF(10, 10, 7, 300), Client);
        EXPECT_NEAR(World->ZoomInfo().Factor, 2 / 0.7, 1e-12) << "a click zooms in";
    }
    const double Factor = World3D.ZoomInfo().Factor;
    EXPECT_THROW(World3D.ApplyZoom(QRectF(0, 0, 80, 120), Client), EPlotWorld);
    // After the exception the view still has its former factor, so a caller can report the error
    // and carry on.
    EXPECT_EQ(World3D.ZoomInfo().Factor, Factor);
}

TEST(PlotWorld, StepsBackThroughItsZooms)
{
    auto World = Cube<TPlotWorldGimbleLock>();
    for (int Step = 0; Step < 3; ++Step) {
        World.BackupZoom(); // at 1, 2 and 4
        World.Zoom(2);
    }
    EXPECT_TRUE(World.IsZoomOutAvailable());
    World.Pan(0.1, 0.1);
    // The factor is 8 by now, and the last step saved was 4. The step was saved before the pan, so
    // the look-at point returns to the centre as well.
    EXPECT_TRUE(World.ZoomPrevious());
    EXPECT_EQ(World.ZoomInfo().Factor, 4);
    ExpectNear(World.LookAtPoint(), {50, 50, 50});
    ExpectNear(World.CamPosition(), {368.079, 559.037, 674.265});

    // This would give 0.4. The zoom is dropped rather than cut to 1, so the factor remains 4.
    World.Zoom(0.1); // less than the whole model: refused
    EXPECT_EQ(World.ZoomInfo().Factor, 4);
    World.ResetZoom();
    World.Zoom(4);
    World.BackupZoom();
    World.BackupZoom();
    World.SetViewPoint(0, 0);
    // Both backups were taken at the present factor of 4. ZoomPrevious() returns false, yet the
    // view is that of the start again, including the 36 degrees that SetViewPoint() had set to 0.
    EXPECT_FALSE(World.ZoomPrevious());
    EXPECT_EQ(World.ZoomInfo().Factor, 1);
    ExpectNear(World.LookAtPoint(), {50, 50, 50});
    EXPECT_NEAR(World.Alpha_2(), Degrees(36), 1e-12);
}

TEST(PlotWorld, KeysTurnPanAndZoom)
{
    auto World = Cube<TPlotWorldGimbleLock>();
    const double Azimuth = World.Alpha_1();
    EXPECT_TRUE(World.KeyDown(Qt::Key_Right, Qt::KeypadModifier));
    // An arrow key turns by 9 degrees and with Shift by a tenth of that, so right and then Shift
    // with left leaves 9 - 0.9 = 8.1. With Control the arrows move the look-at point instead.
    EXPECT_NEAR(World.Alpha_1(), Azimuth + Degrees(9), 1e-12);
    EXPECT_TRUE(World.KeyDown(Qt::Key_Left, Qt::ShiftModifier));
    EXPECT_NEAR(World.Alpha_1(), Azimuth + Degrees(8.1), 1e-12);
    const TSvkPoint LookAt = World.LookAtPoint();
    World.KeyDown(Qt::Key_Up, Qt::ControlModifier);
    EXPECT_NE(World.LookAtPoint(), LookAt);
    // The return value tells whether the key was used, so that the caller can pass on the others.
    EXPECT_FALSE(World.KeyDown(Qt::Key_Plus, Qt::NoModifier)) << "only the keypad zooms";
    EXPECT_FALSE(World.KeyDown(Qt::Key_A, Qt::NoModifier));

    // A factor outside the limits stays, but moves no further out.
    struct TCase
    {
        const char* Factor;
        int Key;
        double Expected;
    };
    for (const TCase& Case : {TCase{"18000", Qt::Key_Plus, 19000},
                              {"20000", Qt::Key_Plus, 20000},
                              {"1.05", Qt::Key_Minus, 1},
                              {"0.5", Qt::Key_Minus, 0.5}}) {
        // The factor is set through a file because Zoom() itself keeps to limits, while loading
        // accepts 20000 and 0.5. From 18000 a step stops at 19000; from 1.05 it stops at 1.
        World.LoadFromXML(TXmlNode::Parse(QByteArray("<View><PlotWorld><ZoomFactor>") + Case.Factor +
                                          "</ZoomFactor></PlotWorld></View>"));
        World.KeyDown(Case.Key, Qt::KeypadModifier);
        EXPECT_DOUBLE_EQ(World.ZoomInfo().Factor, Case.Expected);
    }
}

// Whatever the wheel and the system's settings say, away from the user zooms in and towards the user out.
TEST(PlotWorld, WheelZoomsTheRightWay)
{
    for (const int Lines : {-1, 0, 1, 3, 30, 100})
        for (const int Delta : {15, 120, 3600, 120000}) {
            auto World = Cube<TPlotWorld2D>();
            // A negative delta means away from the user here. The deltas range from an eighth of a
            // notch of 120 to a thousand notches, so neither a tiny nor a huge turn may lose its
            // direction or pass the limits.
            World.MouseWheel(-Delta, Lines);
            EXPECT_GT(World.ZoomInfo().Factor, 1) << Delta << ' ' << Lines;
            EXPECT_LE(World.ZoomInfo().Factor, 19000);
            // Turning back twice as far must undo the zoom nearly or wholly without falling below
            // 1.
            World.MouseWheel(2 * Delta, Lines);
            EXPECT_GE(World.ZoomInfo().Factor, 1);
            EXPECT_LT(World.ZoomInfo().Factor, 1.5);
        }
    auto World = Cube<TPlotWorld2D>();
    World.MouseWheel(-120);
    // One notch with the default number of lines divides the factor by 0.9, about 1.11.
    EXPECT_DOUBLE_EQ(World.ZoomInfo().Factor, 1 / 0.9);
}

TEST(PlotWorld, TakesTheCameraOfTheInputProgram)
{
    auto World = Cube<TPlotWorldGimbleLockZTop>();
    // The field of view at factor 1, against which the camera angles below are narrow or wide.
    const double Whole = World.FOV();
    const TSvkPoint LookAt{50, 50, 50}, Camera{300, 400, 500};
    World.Set3DCamera(Camera, LookAt, {0, 0, 1}, 0); // no field of view: ignored
    EXPECT_NEAR(World.CamPosition().X, 368.079, 1e-3);

    World.Set3DCamera(Camera, LookAt, {0, 0, 1}, 0.01);
    EXPECT_GT(World.ZoomInfo().Factor, 1);
    // For a narrow angle just the direction is compared, as the zoom factor takes part in framing
    // the view.
    ExpectNear((World.CamPosition() - LookAt).Normalized(), (Camera - LookAt).Normalized(), 1e-12);

    World.Set3DCamera(Camera, LookAt, {0, 0, 1}, 3 * Whole);
    // An angle wider than the whole view can't be expressed as a factor below 1. The factor stays
    // 1, and the camera keeps its given position and angle.
    EXPECT_EQ(World.ZoomInfo().Factor, 1);
    ExpectNear(World.CamPosition(), Camera, 1e-9);
    EXPECT_EQ(World.FOV(), 3 * Whole);
    // Print and export draw with a copy: it must frame the same.
    EXPECT_EQ(World.Clone()->ViewTransform(), World.ViewTransform());

    // From straight above the up vector tells how the view is turned.
    World.Set3DCamera({50, 50, 500}, LookAt, {1, 0, 0}, 0.5);
    // Looking straight down, the direction of view alone leaves the turn about it open, so the up
    // vector has to be kept.
    ExpectNear(World.VUV(), {1, 0, 0}, 1e-9);
}

TEST(PlotWorld, FlatViewShowsTheModelWithAMargin)
{
    TPlotWorld2D World;
    World.SetDrawingSize(500, 500);
    World.SetBoundingBox(Box({0, 0, 0}, {10, 5, 0}));
    const TRRect Rect = World.GetViewRect();
    // The larger extent, 10, gets a margin of 1 on both sides, which makes 12. The square window
    // shows 12 in height too, centred on 2.5: from -3.5 to 8.5. Top is the smaller y, although it
    // is drawn at the lower edge.
    EXPECT_DOUBLE_EQ(Rect.Left, -1);
    EXPECT_DOUBLE_EQ(Rect.Right, 11);
    EXPECT_DOUBLE_EQ(Rect.Top, -3.5);
    EXPECT_DOUBLE_EQ(Rect.Bottom, 8.5);
    ExpectNear(*World.ViewTransform().Project({11, 8.5, 0}), {500, 500, 0.5}, 1e-9);

    World.SetViewPort2D({3, 4, 0}, {3, 4, 0});
    // Two equal corners span no area, so the view is left as it was.
    EXPECT_EQ(World.ZoomInfo().Factor, 1);
    World.SetViewPort2D({2, 4, 0}, {5, 2, 0});
    // The rectangle is 3 wide and 2 high. Of 12 / 3 = 4 and 12 / 2 = 6 the smaller factor is
    // taken, so that all of it is visible.
    EXPECT_DOUBLE_EQ(World.ZoomInfo().Factor, 4);
    EXPECT_EQ(World.CenterView(), TSvkPoint(3.5, 3, 0));
    World.SetViewPort2D({2, 4, 0}, {5, 4, 0}); // a line: its width decides
    EXPECT_DOUBLE_EQ(World.ZoomInfo().Factor, 4);

    // The axes beside a wide and low model, in a picture of the same shape.
    World.ResetZoom();
    World.SetBoundingBox(Box({0, 0, 0}, {50, 10, 0}));
    World.SetMeshDiag(51);
    World.SetDrawingSize(1000, 200);
    // The model fills the shape of the picture, so the room below it has to come from the margin:
    // more than 6 percent of its width, here 3.
    EXPECT_LT(World.GetViewRect().Top, -0.06 * 50);

    // A model of a single point must not lead to a division by its size.
    World.SetBoundingBox(Box({7, 7, 0}, {7, 7, 0}));
    EXPECT_TRUE(World.ViewTransform().Project({7, 7, 0}));
}

QString Saved(const TPlotWorld& World)
{
    QString Text;
    QXmlStreamWriter Writer(&Text);
    Writer.writeStartElement("View");
    World.SaveToXML(Writer);
    Writer.writeEndElement();
    return Text;
}

// The text is wrapped in a root element so that it may hold any fragment. Parsing is lenient
// because some tests pass unclosed elements, and the message in Error isn't looked at.
void Load(TPlotWorld& World, const QString& Text)
{
    QString Error;
    World.LoadFromXML(TXmlNode::ParseLeniently("<Root>" + Text.toUtf8() + "</Root>", Error));
}

TEST(PlotWorld, AnotherSurfaceShowsAtLeastWhatWasSeenOfTheModel)
{
    // Top is the smaller number, so the outer rectangle needs the lower Top and the higher Bottom.
    // The slack absorbs rounding.
    const auto Contains = [](const TRRect& Outer, const TRRect& Inner) {
        const double Slack = 1e-5;
        return Outer.Left <= Inner.Left + Slack && Outer.Right >= Inner.Right - Slack &&
               Outer.Top <= Inner.Top + Slack && Outer.Bottom >= Inner.Bottom - Slack;
    };
    TPlotWorld2D Window;
    Window.SetBoundingBox(Box({0, 0, 0}, {100, 26, 0}));
    Window.SetMeshDiag(103);
    for (const QSize& Size : {QSize(400, 800), QSize(800, 400), QSize(900, 300)}) {
        Window.SetDrawingSize(Size.width(), Size.height());
        for (const double Zoom : {1.0, 2.0, 4.0, 30.0}) {
            Window.ResetZoom();
            Window.Zoom(Zoom);
            Window.Pan(0.1, 0.2);
            const TRRect Seen = Window.GetViewRect();
            for (const QSize& Other : {QSize(1800, 1250), QSize(1250, 1800), QSize(300, 300), Size}) {
                const auto Paper = Window.Clone();
                Paper->SetDrawingSize(Other.width(), Other.height());
                // Paper takes the view over as a copy, Stored by way of the saved text. Stored
                // gets its box and mesh diagonal first, as the view is loaded for that model, and
                // its drawing size last, like a window that opens after loading.
                TPlotWorld2D Stored;
                Stored.SetBoundingBox(Window.BoundingBox());
                Stored.SetMeshDiag(Window.MeshDiag());
                Load(Stored, Saved(Window));
                Stored.SetDrawingSize(Other.width(), Other.height());
                // A new drawing size must not alter what is saved, or a view would drift with each
                // save on another surface.
                EXPECT_EQ(Saved(Stored), Saved(Window));

                // Beside the model there is nothing to be seen.
                const TRRect OnModel{std::max(Seen.Left, -10.0), std::max(Seen.Top, -7.0),
                                     std::min(Seen.Right, 110.0), std::min(Seen.Bottom, 33.0)};
                for (const TPlotWorld* World :
                     std::initializer_list<const TPlotWorld*>{Paper.get(), &Stored}) {
                    const TRRect Shown = World->GetViewRect();
                    EXPECT_TRUE(Contains(Shown, OnModel)) << Zoom << ' ' << Other.width();
                    // On a surface of the same size the reverse must hold too, so both rectangles
                    // are equal up to the slack.
                    EXPECT_FALSE(Other == Size && !Contains(Seen, Shown)) << "the same surface, another view";
                }
            }
        }
    }

    // Zooming goes on from what is seen.
    Window.SetDrawingSize(1800, 600);
    const double Width = Window.GetViewRect().Right - Window.GetViewRect().Left;
    Window.Zoom(2);
    // The width is measured after the change of size, so the zoom has to start from the adapted
    // view and not from the one last set.
    EXPECT_NEAR(Window.GetViewRect().Right - Window.GetViewRect().Left, Width / 2, 1e-9);
}

TEST(PlotWorld, LightFollowsTheCamera)
{
    auto World = Cube<TPlotWorldGimbleLockZTop>();
    World.SetViewPoint(Degrees(30), Degrees(-20));
    const double D = World.BoundingBox().Diagonal();
    const TSvkPoint ToCamera = (World.CamPosition() - World.LookAtPoint()).Normalized();
    // The light stands 0.2 radians off the direction to the camera, so surfaces facing the viewer
    // are lit at a slight slant.
    EXPECT_NEAR(TSvkPoint::Angle(World.GetLightPosition(), ToCamera), 0.2, 1e-9);
    EXPECT_NEAR(World.GetLightPosition().GetLength(), D, 1e-9);
    // Dividing by the diagonal gives a unit vector, which makes the heights of the two directions
    // comparable.
    EXPECT_GT(World.GetLightPosition().Z / D, ToCamera.Z) << "from above";
    auto Flat = Cube<TPlotWorld2D>();
    Flat.SetChanged(false);
    EXPECT_GT(Flat.GetLightPosition().Z, 0);
    // Asking for the light is a mere query and must not mark the view as changed.
    EXPECT_FALSE(Flat.Changed());
}

TEST(PlotWorld, ComesBackFromItsFile)
{
    auto World3D = Cube<TPlotWorldGimbleLockZTop>();
    auto World2D = Cube<TPlotWorld2D>();
    // The copies are taken before the view changes. They share size and box with the originals, so
    // any difference in the camera has to come from the file.
    auto Fresh3D = World3D;
    auto Fresh2D = World2D;
    const std::pair<TPlotWorld*, TPlotWorld*> Pairs[] = {{&World3D, &Fresh3D}, {&World2D, &Fresh2D}};
    for (const auto& [World, Fresh] : Pairs) {
        World->Rotate(0.123, 0.0456);
        World->Zoom(3.21);
        World->Pan(0.1, 0.2);
        Load(*Fresh, Saved(*World));
        // The transforms are compared for equality, so the numbers must be written with enough
        // digits to read back the same.
        EXPECT_EQ(Fresh->ViewTransform(), World->ViewTransform());
    }
    EXPECT_TRUE(Saved(World2D).contains("<ScaleX>"));
}

TEST(PlotWorld, DamagedValuesLeaveTheCameraAlone)
{
    auto World = Cube<TPlotWorldGimbleLock>();
    const TViewTransform View = World.ViewTransform();
    // The texts cover missing, zero, non-numeric, overflowing and absurdly large values, an
    // unclosed element, and an angle outside PlotWorld. The world is not renewed in between, so
    // damage done by one text would show in the next checks too.
    for (const char* Text :
         {"<View/>", "<PlotWorld><ZoomFactor>0</ZoomFactor></PlotWorld>",
          "<PlotWorld><ZoomFactor>NaN</ZoomFactor><Alpha1>1e999</Alpha1><LookAtX>x</LookAtX></PlotWorld>",
          "<PlotWorld><LookAtY>inf</LookAtY>", "<PlotWorld><LookAtY>1e300</LookAtY></PlotWorld>",
          "<View><Alpha1>3</Alpha1></View>"}) {
        Load(World, QString::fromLatin1(Text));
        EXPECT_EQ(World.ViewTransform(), View) << Text;
    }
    // The coordinates are finite, but their squares overflow, so such a camera has to be refused
    // as a whole.
    World.Set3DCamera({1e300, 0, 0}, {0, 0, 0}, {0, 0, 1}, 1);
    EXPECT_EQ(World.ViewTransform(), View);
    // Letter case and depth don't matter; the first value wins; a negative factor counts as positive.
    Load(World, "<A><plotworld><B><zoomfactor>-2</zoomfactor></B><ZoomFactor>3</ZoomFactor></plotworld></A>");
    // The nested -2 comes first in the text, so it wins over the 3 and counts as 2.
    EXPECT_EQ(World.ZoomInfo().Factor, 2);
    // A readable angle beyond the pole is cut to the limit rather than ignored.
    Load(World, "<PlotWorld><Alpha2>9</Alpha2></PlotWorld>");
    EXPECT_DOUBLE_EQ(World.Alpha_2(), Pi / 2);
}

} // namespace
