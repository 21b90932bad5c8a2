/*
 * Draws small scenes with the OpenGL renderer and checks the result by colour, by element picked
 * or by error raised. A test typically fills the view's data, fits the world to it, picks a
 * hardware mode and then draws or picks, so that modes can be compared on one scene. The label
 * tests skip drawing: they hand labels and a frame to the placing function and measure the corners
 * it passes back. The last tests deal with the stored settings and the limits of the graphics
 * support, which decide what mode and anti-aliasing a renderer gets.
 */
#include "render/Points.h"
#include "render/TestView.h"

#include "render/gl/OffscreenContext.h"
#include "render/gl/OpenGLErrors.h"
#include "render/gl/OpenGLSupport.h"

#include "core/program/Log.h"
#include "platform/SettingsStore.h"

#include <QCoreApplication>
#include <QElapsedTimer>
#include <QOpenGLBuffer>
#include <QOpenGLWindow>
#include <QScopeGuard>
#include <QScopedValueRollback>

#include <numbers>

namespace {
using TView3D = TTestView<TPlotWorldGimbleLockZTop>;
using TView2D = TTestView<TPlotWorld2D>;

// Gives the colour as an array, so that a failed comparison prints three numbers. Alpha is
// dropped. Y counts down from the top of the image, while the world's Y points up.
std::array<int, 3> PixelAt(const QImage& Image, int X, int Y)
{
    const QColor Color = Image.pixelColor(X, Y);
    return {Color.red(), Color.green(), Color.blue()};
}

// The same number goes into both element fields, so a test can recognise the face from a pick by
// ElemNo alone. Numbers start from 1, which leaves 0 free for "nothing picked".
T3DElemSide Face(int Number)
{
    return {.Side = esSoil_TSide_1, .Elem = Number, .ElemNo = Number};
}

// A unit cube around the origin; its faces are numbered -X, +X, -Y, +Y, -Z, +Z from 1.
void AddCube(TPlotData& Data, TColor Color)
{
    TPlotRecTris& Set = Data.AddPlotRecTris(layerMain, false, true);
    for (int Axis = 0; Axis < 3; ++Axis)
        for (int End = 0; End < 2; ++End) {
            // Places a point on the face by its two coordinates within it. The axes follow each
            // other cyclically: for Axis 1, U runs along Z and V along X.
            const auto At = [&](double U, double V) {
                double P[3];
                // End is 0 or 1, so the face lies at -0.5 or 0.5 on its axis.
                P[Axis] = End - 0.5;
                P[(Axis + 1) % 3] = U;
                P[(Axis + 2) % 3] = V;
                return TSvkPoint{P[0], P[1], P[2]};
            };
            // The corners run the same way round at both ends of an axis, so one face of each pair
            // turns its back outwards. The set must therefore be visible from both sides. For Axis
            // 1 and End 0 the number is 1 + 2 + 0 = 3, the -Y face.
            Set.AddQuad(At(-0.5, -0.5), At(0.5, -0.5), At(0.5, 0.5), At(-0.5, 0.5), Color,
                        Face(1 + 2 * Axis + End));
        }
}

// Draws in its paint event, as the windows of the program do.
class TTestWindow : public QOpenGLWindow
{
public:
    // Returns after the first paint, so that a caller can ask for the picture at once. If nothing
    // is painted within 30 seconds the picture stays null, and a comparison with a real one fails
    // instead of hanging the run.
    explicit TTestWindow(TOpenGLRenderer& Renderer) : FRenderer(Renderer)
    {
        setFormat(SvkSurfaceFormat());
        resize(200, 200);
        show();
        for (QElapsedTimer Timer = StartedTimer(); FPicture.isNull() && Timer.elapsed() < 30000;)
            QCoreApplication::processEvents(QEventLoop::AllEvents, 50);
    }
    void paintGL() override
    {
        // The renderer wants device pixels, whereas size() is in logical ones: at a ratio of 2,
        // the 200 x 200 window is drawn as 400 x 400.
        FRenderer.Render(size() * devicePixelRatio(), devicePixelRatio());
        // Has to follow Render, in the same paint event, because it reads back what was just
        // drawn.
        FPicture = grabFramebuffer();
    }
    // Images of different formats never compare as equal, so the format is made that of the
    // pictures it is compared with.
    QImage Picture() const { return FPicture.convertToFormat(QImage::Format_RGB32); }

private:
    // A QElapsedTimer does not run until it is started, and the loop in the constructor needs one
    // that is running from its declaration.
    static QElapsedTimer StartedTimer()
    {
        QElapsedTimer Timer;
        Timer.start();
        return Timer;
    }

    // Not owned: the renderer has to outlive the window.
    TOpenGLRenderer& FRenderer;
    QImage FPicture;
};
} // namespace

TEST(OpenGLRenderer, LightsFlatContoursFromTheirBack)
{
    TView2D View;
    TPlotRecTris& Set = View.Data.AddPlotRecTris(layerMain, false, true, true);
    // The normal points down the Z axis, away from the side on which the contour is looked at.
    Set.Normal = {0, 0, -1};
    Set.AddQuad({0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}, View.Rgb(100, 150, 200));
    View.Fit();
    for (int Level = 1; Level <= 6; ++Level) {
        View.Settings.SetHardwareMode(Level);
        // The light adds about 3 percent to each channel, 200 becoming 207 for example, and all
        // six levels must agree to the last digit.
        EXPECT_EQ(PixelAt(View.Draw(), 100, 100), (std::array{103, 155, 207})) << "level " << Level;
    }
}

TEST(OpenGLRenderer, RebuildsOnlyTheLayersThatChanged)
{
    struct TCountingRenderer : TOpenGLRenderer
    {
        using TOpenGLRenderer::TOpenGLRenderer;
        // The base class calls this when it needs the buffers of a layer anew, so counting the
        // calls counts the rebuilds.
        TPlotRecRendererList MakeRenderers(const TPlotLayer& Layer, bool Is3D) const override
        {
            // Layers are told apart by address. The comparison adds 1 for layerMain and 0 for
            // another layer, so the text in layerTopMost leaves the count alone.
            Builds += &Layer == &View().PlotData->Layer(layerMain);
            return TOpenGLRenderer::MakeRenderers(Layer, Is3D);
        }
        // Mutable because MakeRenderers is const.
        mutable int Builds = 0;
    };
    TTestView<TPlotWorld2D, TCountingRenderer> View;
    TPlotRecTris& Soil = View.Data.AddPlotRecTris(layerMain, false, true);
    // This half of the unit square lies to the lower right, where pixel (150, 150) is; (50, 50)
    // stays empty until the second triangle fills the upper left.
    Soil.AddTri({0, 0, 0}, {1, 0, 0}, {1, 1, 0}, 0);
    View.Fit();
    View.Draw();
    View.Data.AddText({0, 0, 0}, "note", layerTopMost, {.IsTransparent = true, .Alignment = Qt::AlignLeft});
    // Marks the scene as changed although the soil is the same. The renderer has to find out by
    // itself that layerMain needs no rebuild.
    View.Data.SetChanged(true);
    View.Draw();
    // Here layerMain is the layer to keep. Of the two records, the triangles and the text, one is
    // left, and the black pixel shows that it is the triangles.
    View.Renderer.Prepare({vcmAllChanged}, {layerMain});
    EXPECT_EQ(View.Data.RecordCount(), 1);
    EXPECT_EQ(PixelAt(View.Draw(), 150, 150)[0], 0);
    EXPECT_EQ(View.Renderer.Builds, 1);

    // The set grows without a call of SetChanged, so the renderer must notice the new triangle
    // from the set itself.
    Soil.AddTri({0, 0, 0}, {1, 1, 0}, {0, 1, 0}, 0);
    EXPECT_EQ(PixelAt(View.Draw(), 50, 50)[0], 0) << "a set that grew after it was drawn";
}

// Software rendering works in tiles of 64 pixels; a line on their border is as dark as any other.
TEST(OpenGLRenderer, KeepsAntiAliasedLinesOnTileBorders)
{
    TView2D View(240, aa4x);
    // With 200 units in a picture of 240 pixels, a margin of 20 remains on each side, so a world
    // coordinate is also a pixel position.
    View.World.SetBoundingBox({{20, 20, 0}, {220, 220, 0}}); // one unit per pixel
    for (int Level : {1, 4, 5})
        for (double Place = 63.1; Place < 65; Place += 0.2) {
            View.Settings.SetHardwareMode(Level);
            View.Data.Clear();
            TPlotRecLinePieces& Lines = View.Data.AddPlotRecLinePieces(layerMain);
            Lines.AddLine({Place, 100, 0}, {Place, 200, 0}, 0);
            Lines.AddLine({100, Place, 0}, {200, Place, 0}, 0);
            const QImage Image = View.Draw();
            int Vertical = 0, Horizontal = 0;
            // Anti-aliasing spreads a line over neighbouring pixels, but the darkness adds up to
            // that of one black pixel. A line that covers a quarter of one and three quarters of
            // the next gives about 64 + 191 = 255. Eight pixels are wide enough to catch the whole
            // line at each position.
            for (int Pixel = 60; Pixel < 68; ++Pixel) {
                Vertical += 255 - PixelAt(Image, Pixel, 90)[0];
                // Image rows count from the top, so world row 64 is found at 239 - 64 = 175.
                Horizontal += 255 - PixelAt(Image, 150, 239 - Pixel)[0];
            }
            EXPECT_NEAR(Vertical, 255, 10) << "level " << Level << " at " << Place;
            EXPECT_NEAR(Horizontal, 255, 10) << "level " << Level << " at " << Place;
        }
}

// A print at 600 dpi has lines wider than most drivers draw.
TEST(OpenGLRenderer, DrawsLinesWiderThanTheDriverDoes)
{
    TView2D View(1000);
    View.World.SetBoundingBox({{0, 0, 0}, {1000, 1000, 0}});
    View.Data.AddPlotRecLinePieces(layerMain).AddLine({500, 0, 0}, {500, 1000, 0}, 0);
    constexpr int Width = 600;
    // The resolution is 600 times 96 dpi, so a line of one pixel at 96 dpi becomes 600 pixels
    // wide.
    const QImage Image = View.Renderer.Picture({1000, 1000}, {.FontResolution = 96 * Width});
    int Black = 0;
    for (int X = 0; X < Image.width(); ++X)
        Black += PixelAt(Image, X, 500)[0] == 0;
    // Counts pure black only. A line cut off at a driver's limit would give fewer pixels, and so
    // would one with grey edges wider than the width allows.
    EXPECT_EQ(Black, Width);
}

// They need more digits than a float has.
TEST(OpenGLRenderer, DrawsMapCoordinatesWhereTheyAre)
{
    TView2D View;
    const TSvkPoint Min{150000, 450000, 0}, Max{151000, 451000, 0}, Corner{150003.3, 450007.7, 0};
    // Measured from the middle of the map, coordinates stay within 500, where a float still
    // resolves 0.00003. Near 450007.7 its step is 1/32.
    View.Data.SetOrigin(TSvkPoint::Average(Min, Max));
    View.Data.AddPlotRecTris(layerMain, false, true)
        .AddQuad(Min, {Corner.X, Min.Y, 0}, Corner, {Min.X, Corner.Y, 0}, 0);
    View.World.SetBoundingBox(TBox(Min, Max));
    const TSvkPoint Half{0.037, 0.037, 0};
    // The view is 0.074 wide, or 0.00037 a pixel in a picture of 200. A float step of 1/32 would
    // move the corner by some 84 pixels.
    View.World.SetViewPort2D(Corner - Half, Corner + Half);
    for (int Level = 1; Level <= 5; ++Level) {
        View.Settings.SetHardwareMode(Level);
        const QImage Image = View.Draw();
        // The corner falls in the middle of the picture with the quad to its lower left. Two
        // pixels off the middle are black inside and lighter to the right or above, which pins the
        // corner to within two pixels both ways.
        EXPECT_EQ(PixelAt(Image, 98, 102)[0], 0) << "level " << Level;
        EXPECT_GT(PixelAt(Image, 102, 102)[0], 0) << "level " << Level;
        EXPECT_GT(PixelAt(Image, 98, 98)[0], 0) << "level " << Level;
    }
}

TEST(OpenGLRenderer, ShowsTheFrontOfAOneSidedTriangleOnly)
{
    TView3D View;
    // Without further flags the set is one-sided. Its front is the side from which the corners run
    // clockwise: seen from above these run counter-clockwise, so the triangle shows from below.
    View.Data.AddPlotRecTris(layerMain).AddTri({0, 0, 0}, {1, 0, 0}, {0, 1, 0}, View.Rgb(255, 0, 0));
    View.Fit();
    // Looks for a pixel with little green. The background has plenty, and since red itself is not
    // tested, the strength of the light does not matter.
    const auto IsSeen = [&] {
        const QImage Image = View.Draw();
        for (int Y = 0; Y < Image.height(); ++Y)
            for (int X = 0; X < Image.width(); ++X)
                if (Image.pixelColor(X, Y).green() < 50)
                    return true;
        return false;
    };
    View.World.SetViewPoint(0, Pi / 2); // from below
    EXPECT_TRUE(IsSeen());
    View.World.SetViewPoint(0, -Pi / 2);
    EXPECT_FALSE(IsSeen());
}

TEST(OpenGLRenderer, MixesTransparentFacesWithWhatIsBehind)
{
    TView2D View;
    View.Settings.SetDiffuseFactor(0); // ambient light only: colours as they are
    // The squares share one plane, so the order in which they are added decides which lies on top.
    const auto AddSquare = [&](TColor Color, bool Transparent) {
        View.Data.AddQuad({0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}, layerMain,
                          {.Color = Color, .IsTransparent = Transparent, .IsTwoSided = true});
    };
    AddSquare(View.Rgb(0, 0, 0), true); // added first, so it lies behind
    // Opaque, so it must hide the transparent black below it. If transparent faces were simply
    // drawn last, the black would be mixed in too and red would fall from 130 to about 85.
    AddSquare(View.Rgb(200, 100, 0), false);
    AddSquare(View.Rgb(0, 0, 255), true);
    View.Fit();
    // 89 / 255 of the upper colour.
    EXPECT_EQ(PixelAt(View.Draw(), 100, 100), (std::array{130, 65, 89}));
}

TEST(OpenGLRenderer, FacesIn2DHaveTheirColorsWhateverTheShading)
{
    for (const double Diffuse : {0.0, 0.2, 0.5, 1.0}) {
        TView2D View;
        View.Settings.SetDiffuseFactor(Diffuse);
        View.Data.AddQuad({0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}, layerMain,
                          {.Color = View.Rgb(200, 100, 0), .IsTwoSided = true});
        View.Fit();
        const auto [Red, Green, Blue] = PixelAt(View.Draw(), 100, 100);
        // Both tolerances are 4 percent of the colour, the most that shading may alter a face in
        // 2D.
        EXPECT_NEAR(Red, 200, 8) << Diffuse;
        EXPECT_NEAR(Green, 100, 4) << Diffuse;
    }
}

// A mesh on a white surface. In 3D, either may come first in the scene.
TEST(OpenGLRenderer, EdgesOfAFineMeshFadeUntilTheyAreSeenFromNear)
{
    // Mean darkness of the middle 80 x 80 pixels: 0 for white, 1 for black. The margins of the
    // picture stay out of it.
    const auto Darkness = [](auto& View) {
        const QImage Image = View.Draw();
        double Sum = 0;
        for (int Y = 60; Y < 140; ++Y)
            for (int X = 60; X < 140; ++X)
                Sum += 1 - qGray(Image.pixel(X, Y)) / 255.;
        return Sum / 80 / 80;
    };
    // Takes the view by value, but the temporary is built straight into the parameter, so nothing
    // is copied and each call has a scene of its own.
    const auto Check = [&](auto View) {
        constexpr int Cells = 100;
        const auto AddSurface = [&] {
            View.Data.AddPlotRecTris(layerMaterial, false, true)
                .AddQuad({0, 0, 0}, {Cells, 0, 0}, {Cells, Cells, 0}, {0, Cells, 0}, 0xFFFFFF);
        };
        // In 2D what is added later covers what came before, so the surface has to come first. In
        // 3D it comes after the lines, at the same height, and still must not hide them.
        if (!View.World.Is3D())
            AddSurface();
        TPlotRecLinePieces& Lines = View.Data.AddPlotRecLinePieces(layerMaterial);
        // One line more than there are cells in each direction, in pieces of one cell: 2 * 101 *
        // 100 = 20200 pieces, as the edges of a mesh would give.
        for (int Row = 0; Row <= Cells; ++Row)
            for (int Cell = 0; Cell < Cells; ++Cell) {
                const double At = Row, From = Cell;
                Lines.AddLine({From, At, 0}, {From + 1, At, 0}, 0);
                Lines.AddLine({At, From, 0}, {At, From + 1, 0}, 0);
            }
        Lines.FadeWhereDense();
        if (View.World.Is3D())
            AddSurface();
        View.Fit();
        View.World.TopView();
        View.Settings.SetDiffuseFactor(0);
        for (int Level = 1; Level <= 5; ++Level) {
            View.Settings.SetHardwareMode(Level);
            // A cell is two pixels wide at most. Lines in full black, one pixel wide, would cover
            // three quarters of that area, so a mean below 0.05 means that they have faded.
            EXPECT_LT(Darkness(View), 0.05) << "level " << Level;
        }
        View.World.Zoom(20);
        // From here on the mode is still 5, left by the loop.
        EXPECT_GT(Darkness(View), 0.02);
        const QImage Near = View.Draw();
        int Black = 0;
        // The average alone could come from many grey lines. A nearly black pixel in this row
        // proves that a crossing line has its full colour.
        for (int X = 60; X < 140; ++X)
            Black += qGray(Near.pixel(X, 103)) < 20;
        EXPECT_GT(Black, 0) << "in full from near";
    };
    {
        SCOPED_TRACE("3D");
        Check(TView3D());
    }
    SCOPED_TRACE("2D");
    Check(TView2D());
}

TEST(OpenGLRenderer, PicksWhatIsSeenNowAtEveryLevel)
{
    for (int Level = 1; Level <= 6; ++Level) {
        SCOPED_TRACE(Level);
        TView3D View;
        AddCube(View.Data, View.Rgb(200, 200, 200));
        View.Fit();
        View.Settings.SetHardwareMode(Level);
        // Gives 0 when nothing is met, which is no face number. Nothing is drawn before a pick, so
        // the renderer has to see for itself that the view has turned.
        const auto Pick = [&] {
            const auto Picked = View.Renderer.PlotRecsAt(100, 100);
            return Picked.empty() ? 0 : Picked.front().ElemSide.ElemNo;
        };
        // The mouse stays where it is; the view turns under it.
        View.World.SetViewPoint(0, 0);
        // By the numbering of AddCube, 3 is the -Y face (1 + 2 + 0), 2 the +X face (1 + 0 + 1) and
        // 6 the +Z face (1 + 4 + 1).
        EXPECT_EQ(Pick(), 3);
        View.World.SetViewPoint(-Pi / 2, 0);
        EXPECT_EQ(Pick(), 2);
        View.World.TopView();
        EXPECT_EQ(Pick(), 6);
        const auto Point = View.Renderer.PlotRecsAt(100, 100).at(0).WorldPoint;
        ASSERT_TRUE(Point);
        // The height must lie on the face itself: 1e-9 is finer than the step of a float near 0.5,
        // about 6e-8. X depends on which pixel was asked for and gets a wider margin.
        EXPECT_NEAR(Point->Z, 0.5, 1e-9);
        EXPECT_NEAR(Point->X, 0, 0.02);

        // Empties the scene. The ids drawn for the last pick must not answer for faces that are
        // gone.
        View.Renderer.Prepare({vcmAllChanged});
        EXPECT_EQ(Pick(), 0);
    }
}

// A wrong order of drawing must not decide which face of a see-through block is meant.
TEST(OpenGLRenderer, PicksTheNearestOfTransparentFaces)
{
    for (int Level : {1, 4, 5}) {
        TView3D View;
        View.Settings.SetHardwareMode(Level);
        TPlotRecTris& Set = View.Data.AddPlotRecTris(layerMain, true, true);
        // The upper square is added first and the lower one after it, so going by the last one
        // drawn would give face 1. From above the nearest is at Z = 1, which is face 1 + 1 = 2.
        for (int Z : {1, 0})
            Set.AddQuad({0, 0, double(Z)}, {1, 0, double(Z)}, {1, 1, double(Z)}, {0, 1, double(Z)}, 0,
                        Face(1 + Z));
        View.Fit();
        View.World.TopView();
        EXPECT_EQ(View.Renderer.PlotRecsAt(90, 100).front().ElemSide.ElemNo, 2) << "level " << Level;
    }
}

TEST(OpenGLRenderer, DrawsIdsOnceWhileTheMouseMarksWhatItMeets)
{
    TView3D View;
    AddCube(View.Data, 0);
    View.Fit();
    int Drawn = 0;
    // The ids are counted by the exact text of a progress report, so a change of that wording has
    // to be made here too.
    TProgressFuncs Funcs(
        [&](int, const QString& Text) { Drawn += Text == QStringLiteral("Preparing selection [2/2]..."); },
        {}, {}, std::chrono::milliseconds(-1));
    View.Renderer.SetProgressFuncs(&Funcs);
    View.Data.SetChanged(true); // no window has shown the scene yet
    // Four positions of the mouse, each with a pick, fresh marks and a drawing. The marks go into
    // layerInteraction and must not make the ids out of date.
    for (int X = 90; X < 110; X += 5) {
        ASSERT_FALSE(View.Renderer.PlotRecsAt(X, 100).empty());
        View.Renderer.Prepare({vcmInteractionChanged});
        View.Data.AddSelectedTriangle({0, 0, 0}, {1, 0, 0}, {0, 1, 0}, false, true, layerInteraction, 0);
        View.Data.AddSelectedPipe({0, 0, 0}, {1, 0, 0}, 2.5, layerInteraction, 0);
        View.Draw();
    }
    EXPECT_EQ(Drawn, 1);
    // A real change of the scene, by contrast, must reach the ids. The triangle lies at Z = 1,
    // above the top of the cube at 0.5, and covers the centre, so from above it is met first.
    View.Data.AddTriangle({-1, -1, 1}, {1, -1, 1}, {0, 1, 1}, layerGeo,
                          {.IsTwoSided = true, .Item = Face(8)});
    View.World.TopView();
    EXPECT_EQ(View.Renderer.PlotRecsAt(100, 100).front().ElemSide.ElemNo, 8);
}

// A progress bar paints its window at once, with the view in it.
TEST(OpenGLRenderer, PicksWhileItsProgressPaintsTheView)
{
    TView3D View;
    AddCube(View.Data, 0);
    View.Fit();
    const auto Window = MakeOffscreenContext();
    const auto Surface = MakeOffscreenSurface(Window->format());
    // Starts as true, so the test also fails if the progress is never reported.
    bool IsInTheMiddle = true;
    const auto Paint = [&](int) {
        // Taken before the other context is made current. It must be null: the renderer has to let
        // go of its own context before it reports, since the callback may draw with this same
        // renderer, as the next lines do.
        IsInTheMiddle = QOpenGLContext::currentContext();
        Window->makeCurrent(Surface.get());
        View.Renderer.Render({200, 200});
    };
    TProgressFuncs Funcs({}, Paint, {}, std::chrono::milliseconds(-1));
    View.Renderer.SetProgressFuncs(&Funcs);
    EXPECT_FALSE(View.Renderer.PlotRecsAt(100, 100).empty());
    EXPECT_FALSE(IsInTheMiddle);
    // Paint leaves this context current on Surface, which is destroyed before Window. Letting go
    // here keeps the context from holding a surface that no longer exists.
    Window->doneCurrent();
}

TEST(OpenGLRenderer, ReturnsNeighboursNearestFirst)
{
    TView2D View;
    View.Data.AddNodeCollection(layerMain);
    // Nodes 7, 8 and 9 stand 0.05 apart. The line makes the scene 2 units wide, so in 200 pixels
    // neighbours are 5 pixels apart at most, within the radius of 8 used below.
    for (int Node = 0; Node < 3; ++Node)
        View.Data.AddNode({Node * 0.05, 0, 0}, 7 + Node, 1, 0, false, {0, 0, 1});
    View.Data.AddLine({-1, -1, 0}, {1, 1, 0}, layerMain, {.Width = 1}); // no item of the model
    View.Fit();
    const auto Pixel = View.Renderer.WorldToClient({0.05, 0, 0});
    const auto Picked = View.Renderer.PlotRecsAt(Pixel->x(), Pixel->y(), 8);
    // The line passes through node 7 yet is not counted, because it belongs to no item. The size
    // is asserted since the elements are read next.
    ASSERT_EQ(Picked.size(), 3);
    EXPECT_EQ(Picked[0].ElemSide, T3DElemSide::Node(8));
    EXPECT_EQ(Picked[0].ShortDescription, QStringLiteral("Node 8"));
    // The point is that of the node, not that of the pixel, which could not be exact to 1e-6.
    EXPECT_NEAR(Picked[0].WorldPoint->X, 0.05, 1e-6);
    EXPECT_GT(Picked[1].Distance, 0);
}

TEST(OpenGLRenderer, ShowsEveryLabelThatFitsAScreen)
{
    // Sized in advance, so that the pointers collected in All stay valid.
    std::vector<TLabel> Labels(300);
    std::vector<const TLabel*> All;
    for (TLabel& Label : Labels) {
        // Each text is different, from 1000 to 1299, so no two labels can share an image in the
        // atlas.
        Label.Text = QString::number(1000 + All.size());
        All.push_back(&Label);
    }
    TLabel Giant;
    Giant.Text = QStringLiteral("1");
    // At 20 times the pixel ratio this label is too large to be placed. It must be left out
    // without taking the others with it.
    Giant.Font.Size = 300;
    All.push_back(&Giant);
    TFrame Frame;
    Frame.PixelRatio = 20;
    TLabelAtlas Atlas;
    std::size_t Corners = 0;
    // The labels may arrive in several portions, so the corners are added up. A corner has three
    // coordinates.
    PlaceLabels(All, Frame, Atlas,
                [&](const TPlacedLabels& Placed) { Corners += Placed.Vectors.size() / 3; });
    // Six corners a label, for two triangles; the giant adds none.
    EXPECT_EQ(Corners, 6 * Labels.size());

    // Quantities are written with sub- and superscripts.
    TLabel Plain, Markup;
    // Here the underscore turns the x into a subscript and takes no room. With a backslash before
    // it, it is written as a character, which makes the text wider.
    Plain.Text = QStringLiteral("u_x");
    Markup.Text = QStringLiteral("u\\_x");
    EXPECT_LT(Atlas.Find(Plain, 1)[0].width(), Atlas.Find(Markup, 1)[0].width());
}

TEST(OpenGLRenderer, ALabelAtTheEdgeIsShownWhole)
{
    TFrame Frame; // the anchors lie in the corners of a picture of 200 x 100 pixels
    Frame.View.Width = 200;
    Frame.View.Height = 100;
    std::vector<TLabel> Labels(4);
    std::vector<const TLabel*> All;
    for (TLabel& Label : Labels) {
        Label.Text = QStringLiteral("12.5 mm");
        // The count so far picks the corner: its lowest bit chooses left or right, the next one
        // bottom or top. An anchor at 0.99 lies at pixel 199 of 200, so the text fits only if it
        // is moved inwards.
        Label.Position = {All.size() % 2 ? 0.99 : -0.99, All.size() / 2 ? 0.99 : -0.99, 0};
        All.push_back(&Label);
    }
    TLabelAtlas Atlas;
    std::size_t Corners = 0;
    PlaceLabels(All, Frame, Atlas, [&](const TPlacedLabels& Placed) {
        for (std::size_t Index = 0; Index < Placed.Vectors.size(); Index += 3, ++Corners) {
            EXPECT_TRUE(Placed.Vectors[Index] >= 0 && Placed.Vectors[Index] <= 200);
            EXPECT_TRUE(Placed.Vectors[Index + 1] >= 0 && Placed.Vectors[Index + 1] <= 100);
        }
    });
    // Without this count, a label that was dropped would pass the checks on its corners.
    EXPECT_EQ(Corners, 6 * Labels.size());
}

TEST(OpenGLRenderer, NamesThatWouldCoverEachOtherShareALabel)
{
    // Both sides of a wall, one of them also as a node of the wall.
    std::vector<TLabel> Names(3);
    std::vector<const TLabel*> All;
    for (TLabel& Name : Names) {
        Name.IsName = true;
        Name.Text = All.size() == 1 ? "Node 8" : "Node 7";
        // Half the picture's width times 0.01 is the distance between the names: 5 pixels at a
        // width of 1000, where they overlap, and 50 at 10000, where there is room for both.
        Name.Position.X = All.size() == 1 ? 0.01 : 0;
        All.push_back(&Name);
    }
    TLabelAtlas Atlas;
    // Gives the width of each label placed. Six corners of three values make 18 a label, and the
    // first two corners lie at its left and right end.
    const auto Widths = [&](int PictureWidth) {
        TFrame Frame;
        Frame.View = {TMatrix4::Identity(), TMatrix4::Identity(), PictureWidth, 100};
        std::vector<int> Found;
        PlaceLabels(All, Frame, Atlas, [&](const TPlacedLabels& Placed) {
            for (std::size_t First = 0; First < Placed.Vectors.size(); First += 18) // two triangles
                Found.push_back(int(Placed.Vectors[First + 3] - Placed.Vectors[First]));
        });
        return Found;
    };
    TLabel Both;
    Both.Text = "Node 7, Node 8";
    // Three names make one label with two parts, because a text that occurs twice is written once.
    EXPECT_EQ(Widths(1000), std::vector{Atlas.Find(Both, 1)[0].width()});
    EXPECT_EQ(Widths(10000),
              (std::vector{Atlas.Find(Names[0], 1)[0].width(), Atlas.Find(Names[1], 1)[0].width()}))
        << "seen closer";

    // Growing the vector may move its elements, so the pointers in All are worthless afterwards
    // and are collected again below.
    for (int Index = 0; Index < 3; ++Index)
        Names.push_back(Names[0]);
    All.clear();
    for (TLabel& Name : Names) {
        Name.Text = QString::number(All.size());
        All.push_back(&Name);
    }
    // Of six different names the first four are written out, and dots stand for the rest.
    Both.Text = "0, 1, 2, 3, ...";
    EXPECT_EQ(Widths(1000), std::vector{Atlas.Find(Both, 1)[0].width()});
}

TEST(OpenGLRenderer, ShowsALongLabelFromItsFirstLetterToItsLast)
{
    TLabel Short, Long;
    Short.Text = QStringLiteral("wide ");
    // 500 characters at a printer's ratio are too wide for one image, so the atlas has to cut the
    // label into parts.
    Long.Text = Short.Text.repeated(100);
    TFrame Frame;
    Frame.View = {TMatrix4::Identity(), TMatrix4::Identity(), 100, 100};
    Frame.PixelRatio = 6; // of a printer
    TLabelAtlas Atlas;
    std::vector<std::pair<float, float>> Parts;
    const TLabel* const All[] = {&Long};
    PlaceLabels(All, Frame, Atlas, [&](const TPlacedLabels& Placed) {
        for (std::size_t First = 0; First < Placed.Vectors.size(); First += 18) // two triangles
            Parts.emplace_back(Placed.Vectors[First], Placed.Vectors[First + 3]);
    });
    // Makes sure that the label was cut at all, and that there is a first and a last part to read.
    ASSERT_GT(Parts.size(), 1u);
    for (std::size_t Part = 1; Part < Parts.size(); ++Part)
        EXPECT_EQ(Parts[Part].first, Parts[Part - 1].second);
    const double Width = Parts.back().second - Parts.front().first;
    // Ten repeats still fit one image, so their width can be read from a single part. Ten times
    // that is the width expected for a hundred, within 5 percent.
    Short.Text = Short.Text.repeated(10);
    EXPECT_NEAR(Width, 10 * Atlas.Find(Short, 6)[0].width(), 0.05 * Width);
}

TEST(OpenGLRenderer, DrawsAWindowAndAnotherOneAfterIt)
{
    TView3D View;
    AddCube(View.Data, View.Rgb(180, 140, 60));
    View.Data.AddNodeCollection(layerMain);
    View.Data.AddNode({0.5, -0.5, 0.5}, 1, 1, View.Rgb(255, 0, 0), true, {0, 0, 1});
    View.Fit();
    for (const auto& [Level, AAMode] : {std::pair(5, aaNone), {5, aa4x}, {4, aa4x}, {2, aaNone}}) {
        SCOPED_TRACE(Level);
        View.Settings.SetHardwareMode(Level);
        View.Settings.SetAAMode(AAMode);
        View.Renderer.Render({}); // no context, no size: nothing
        // The background and the quality are those of a window, so the two pictures can be
        // compared pixel by pixel.
        const QImage Expected = View.Renderer.Picture(
            {200, 200}, {.BackgroundColorIndex = clPlotBackground, .Quality = rqNormal});
        // The second window has a context of its own.
        for (int Window = 0; Window < 2; ++Window) {
            // Destroyed at the end of each round along with its context. What the renderer put on
            // the GPU for the first window is of no use to the second and must be made again.
            const TTestWindow Shown(View.Renderer);
            EXPECT_TRUE(Shown.Picture() == Expected);
            EXPECT_FALSE(View.Renderer.PlotRecsAt(100, 100).empty());
        }
    }
}

TEST(OpenGLRenderer, JoinsTheTilesOfALargePicture)
{
    TView3D View(100);
    AddCube(View.Data, View.Rgb(180, 140, 60));
    View.Fit();
    const QImage Large = View.Renderer.Picture({5000, 4200});
    const QImage Small = View.Renderer.Picture({500, 420});
    int Different = 0; // where an edge passes through the pixel
    // Compares 42 rows of 50 points. Pixel (X, Y) of the small picture covers ten by ten pixels of
    // the large one, and 10 * X + 5 is about the middle of them. A tile in the wrong place would
    // shift far more than ten points.
    for (int Y = 5; Y < 420; Y += 10)
        for (int X = 5; X < 500; X += 10)
            Different += PixelAt(Large, 10 * X + 5, 10 * Y + 5) != PixelAt(Small, X, Y);
    EXPECT_LT(Different, 10);
}

TEST(OpenGLRenderer, ShowsNoSceneWithPartsMissingForWantOfMemory)
{
    TView3D View(200, aa4x);
    AddCube(View.Data, View.Rgb(180, 140, 60));
    View.Fit();
    int Failures = 0; // the number of frames in which the GPU runs out of memory
    // The renderer asks for its background colour while its context is current, which makes this a
    // place to cause trouble in the middle of a frame.
    const auto Colors = [&](int Index) {
        if (Failures > 0 && (Index == clPrintBackground || Index == clPlotBackground)) {
            --Failures;
            const qopengl_GLsizeiptr TooMuch = std::numeric_limits<qopengl_GLsizeiptr>::max();
            QOpenGLFunctions& GL = *QOpenGLContext::currentContext()->functions();
            QOpenGLBuffer Buffer;
            Buffer.create();
            Buffer.bind();
            // No GPU can provide this much, so the call leaves an out-of-memory error for the
            // renderer to find.
            GL.glBufferData(GL_ARRAY_BUFFER, TooMuch, nullptr, GL_STATIC_DRAW);
            Buffer.release();
        }
        return View.ColorOf(Index);
    };
    TOpenGLRenderer Renderer({&View.Data, &View.World, &View.Output, &View.Settings, Colors});
    const QImage Whole = Renderer.Picture({200, 200});
    View.Settings.SetAAMode(aaNone);
    const QImage Jagged = Renderer.Picture({200, 200});
    View.Settings.SetAAMode(aa4x);
    for (int Level : {2, 5}) {
        View.Settings.SetHardwareMode(Level);
        // The first attempt fails and the second, without anti-aliasing, succeeds. With two
        // failures the second attempt is lost as well, and the renderer must throw rather than
        // return an incomplete picture.
        Failures = 1;
        EXPECT_TRUE(Renderer.Picture({200, 200}) == Jagged) << "anti-aliasing takes the most memory";
        Failures = 2;
        EXPECT_THROW(Renderer.Picture({200, 200}), EOpenGL);
        // Both failures are used up by now. A frame that ran out of memory must not leave
        // anti-aliasing off for the following ones.
        EXPECT_TRUE(Renderer.Picture({200, 200}) == Whole);
    }
    Failures = 1;
    // In a window, too, the frame must be drawn again without anti-aliasing. The window itself is
    // gone after this statement; its picture is a copy.
    const QImage Shown = TTestWindow(Renderer).Picture();
    View.Settings.SetAAMode(aaNone);
    EXPECT_TRUE(Shown == Renderer.Picture({200, 200},
                                          {.BackgroundColorIndex = clPlotBackground, .Quality = rqNormal}));
}

TEST(OpenGLRenderer, ShowsTheLabelOfASelectedPointInFrontOfWhatHidesThePoint)
{
    for (int Level = 1; Level <= 5; ++Level) {
        TView3D View;
        View.Settings.SetHardwareMode(Level);
        AddCube(View.Data, 0);
        View.Fit();
        // The point lies in the middle of the cube, so the faces hide it from all directions.
        View.Data.AddSelectedNode({0, 0, 0}, 1, 1, "Node 1", layerSelection, 0);
        const QImage Picture = View.Draw();
        int BoxSize = 0;
        for (int Y = 0; Y < Picture.height(); ++Y)
            for (int X = 0; X < Picture.width(); ++X)
                BoxSize += Picture.pixel(X, Y) == qRgb(255, 250, 205);
        EXPECT_GT(BoxSize, 200) << "level " << Level;
    }
}

TEST(OpenGLRenderer, SurvivesNaNAndInfinity)
{
    const double Nothing = std::numeric_limits<double>::quiet_NaN(),
                 Infinite = std::numeric_limits<double>::infinity();
    for (int Level = 1; Level <= 5; ++Level) {
        TView3D View;
        View.Settings.SetHardwareMode(Level);
        EXPECT_FALSE(View.Draw().isNull()); // an empty scene
        // A picture without width is null, not an error.
        EXPECT_TRUE(View.Renderer.Picture({0, 10}).isNull());
        AddCube(View.Data, 0);
        TPlotRecTris& Set = View.Data.AddPlotRecTris(layerMain);
        Set.AddTri({Nothing, 0, 0}, {1, 0, 0}, {0, 1, 0}, 0);
        Set.AddTri({Infinite, 0, 0}, {1, -Infinite, 0}, {0, 1, 0}, 0);
        // A set without triangles, to go with the texts without letters and the lines without an
        // end.
        View.Data.AddPlotRecTris(layerMain);
        View.Data.AddLine({0, 0, Infinite}, {0, 0, 0}, layerMain, {.Width = 1, .Pen = Qt::DashLine});
        View.Data.AddText({0, 0, 0}, QString(), layerMain,
                          {.IsTransparent = true, .Alignment = Qt::AlignLeft});
        View.Data.Add3DModelAxes();
        // The bounds must come from the finite points. A NaN or an infinity in them would leave no
        // usable view, and the cube could not be picked below.
        View.Fit();
        EXPECT_FALSE(View.Draw().isNull());
        EXPECT_FALSE(View.Renderer.PlotRecsAt(100, 100, 3).empty());
        // Outside the picture there is nothing to pick.
        EXPECT_TRUE(View.Renderer.PlotRecsAt(-1, 100).empty());
        View.Renderer.SetQuality(rqLower);
        // At the lower quality picking is off, so even the cube met just before is not found.
        EXPECT_TRUE(View.Renderer.PlotRecsAt(100, 100).empty());
    }
}

TEST(OpenGLRenderer, DrawsTheNeighboursOfANaNTriangle)
{
    TView2D View;
    const TSvkPoint Nowhere{std::numeric_limits<double>::quiet_NaN(), 0, 0};
    View.Data.AddTriangle({0, 0, 0}, {1, 0, 0}, Nowhere, layerMain, {.IsTwoSided = true, .Item = Face(1)});
    View.Data.AddQuad({0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}, layerMain,
                      {.IsTwoSided = true, .Item = Face(2)});
    View.Fit();
    // The bad triangle comes first and may cost no more than itself: the quad added after it still
    // has to be filled.
    EXPECT_EQ(PixelAt(View.Draw(), 90, 100), (std::array{0, 0, 0}));
}

// Drivers have their quirks, and the picture is right all the same.
TEST(OpenGLRenderer, KeepsAPictureInWhichTheDriverFindsAnError)
{
    TView3D View;
    AddCube(View.Data, View.Rgb(180, 140, 60));
    View.Fit();
    bool Fails = false;
    const auto Colors = [&](int Index) {
        if (Fails && Index == clPrintBackground)
            QOpenGLContext::currentContext()->functions()->glEnable(0xFFFF);
        return View.ColorOf(Index);
    };
    QLoggingCategory::setFilterRules("sorvik.diagnostics.debug=true");
    // The sink and the filter rules are global, so they are reset however the test ends.
    const auto Restore = qScopeGuard([] {
        LogSettings().Sink = nullptr;
        QLoggingCategory::setFilterRules({});
    });
    QStringList Logged;
    LogSettings().Sink = [&](TLogLevel, const QString& Text) {
        Logged << Text;
        return true;
    };
    for (int Level : {2, 5}) {
        View.Settings.SetHardwareMode(Level);
        TOpenGLRenderer Renderer({&View.Data, &View.World, &View.Output, &View.Settings, Colors});
        Fails = false;
        const QImage Expected = Renderer.Picture({200, 200});
        Fails = true;
        // Without this the second picture would reuse what is on the GPU, and the error would not
        // meet the filling of the buffers.
        Renderer.Release(); // its buffers are filled again
        EXPECT_TRUE(Renderer.Picture({200, 200}) == Expected) << "level " << Level;
        EXPECT_TRUE(Renderer.Picture({200, 200}) == Expected) << "level " << Level;
    }
    // Four pictures meet the error, two at each level, but it is logged once, even though each
    // level has a renderer of its own.
    EXPECT_EQ(Logged, QStringList("GL error 1280: invalid enumerant; caller=DoRender"));
}

TEST(OpenGLRenderer, ReportsAnIncompleteFramebuffer)
{
    const auto Context = MakeOffscreenContext();
    const auto Surface = MakeOffscreenSurface(Context->format());
    const TCurrentContext Current(*Context, *Surface);
    QOpenGLFunctions& GL = *Context->functions();
    GLuint Empty = 0;
    GL.glGenFramebuffers(1, &Empty);
    GL.glBindFramebuffer(GL_FRAMEBUFFER, Empty);
    // The framebuffer has nothing attached, so clearing it records an error. Here the check must
    // throw, since nothing can be drawn into such a target.
    GL.glClear(GL_COLOR_BUFFER_BIT);
    EXPECT_THROW(std::ignore = CheckGLError("DoRender"), EOpenGL);
    GL.glDeleteFramebuffers(1, &Empty);
}

TEST(OpenGLRenderer, TellsALostContextFromADriverThatAlwaysReportsAnError)
{
    struct TAccess : QOpenGLFunctions
    {
        // Reaches the protected member by way of a derived class, which may name it. The pointer
        // to member then works on the functions of the context as well.
        static auto Driver() { return &TAccess::d_ptr; }
    };
    const auto Context = MakeOffscreenContext();
    const auto Surface = MakeOffscreenSurface(Context->format());
    const TCurrentContext Current(*Context, *Surface);
    auto& Driver = (Context->functions()->*TAccess::Driver())->f;
    // An error that never goes away: the check must not read on until there is none, but stop and
    // report that it found one.
    Driver.GetError = [] { return GLenum(GL_INVALID_OPERATION); };
    EXPECT_TRUE(CheckGLError("DoRender"));
    // Now a query leaves its result untouched, which a working driver would not do. Together with
    // the endless error this must count as a lost context.
    Driver.GetIntegerv = [](GLenum, GLint*) {};
    EXPECT_THROW(std::ignore = CheckGLError("DoRender"), ELostContext);
}

TEST(OpenGLRenderSettings, ComeBackAsTheyWereStoredUnlessTheyAreDamaged)
{
    const QString Group = QStringLiteral("\\Software\\Sorvik\\Output\\ViewSettings\\");
    // Values left by an earlier run would hide the defaults tested next.
    TSettingsStore::User().DeleteGroup(Group);
    TOpenGLRenderSettings Settings;
    EXPECT_EQ(Settings.SymbolSize(), 0.01);
    EXPECT_EQ(Settings.HardwareMode(), 5);
    Settings.SetSymbolSize(0.02);
    Settings.SetDiffuseFactor(0.7);
    // A NaN must be refused and leave 0.7 in place, as the stored value shows below.
    Settings.SetDiffuseFactor(std::numeric_limits<double>::quiet_NaN());
    Settings.SetAAMode(aa2x);
    Settings.SetHardwareMode(2);
    Settings.WriteToRegistry();
    const TOpenGLRenderSettings Stored;
    EXPECT_EQ(Stored.SymbolSize(), 0.02);
    EXPECT_EQ(Stored.DiffuseFactor(), 0.7);
    EXPECT_EQ(Stored.AAMode(), aa2x);
    EXPECT_EQ(Stored.HardwareMode(), 2);

    // A change at a poor screen leaves the choice for better ones alone.
    Settings.SetAAMode(aa4x);
    Settings.SetHardwareMode(5);
    Settings.WriteToRegistry();
    {
        // Acts as a screen with no support at all until the end of the block, when the real one
        // returns.
        const QScopedValueRollback Poor(OpenGLSupportInstance(), TOpenGLSupport());
        TOpenGLRenderSettings Limited;
        EXPECT_EQ(Limited.AAMode(), aaNone);
        EXPECT_EQ(Limited.HardwareMode(), 3);
        Limited.SetSymbolSize(0.03);
        // The mode 3 and the missing anti-aliasing are forced by the screen, not chosen. Saving
        // the new symbol size must not write them over the stored 5 and aa4x.
        Limited.WriteToRegistry();
    }
    EXPECT_EQ(TOpenGLRenderSettings().SymbolSize(), 0.03);
    EXPECT_EQ(TOpenGLRenderSettings().AAMode(), aa4x);
    EXPECT_EQ(TOpenGLRenderSettings().HardwareMode(), 5);

    TSettingsStore::User().WriteInteger(Group, QStringLiteral("HardwareMode"), 77);
    TSettingsStore::User().WriteInteger(Group, QStringLiteral("AAMode"), -1);
    TSettingsStore::User().WriteString(Group, QStringLiteral("SymbolSize"), QStringLiteral("nan"));
    const TOpenGLRenderSettings Damaged;
    // A number out of range goes to the nearest end, 77 to 6 and -1 to aaNone, while a size that
    // is not a number falls back to the default.
    EXPECT_EQ(Damaged.HardwareMode(), 6);
    EXPECT_EQ(Damaged.AAMode(), aaNone);
    EXPECT_EQ(Damaged.SymbolSize(), 0.01);

    // Nothing may become invisible, or cover all else.
    for (const auto& [Size, Symbol, Font] : {std::tuple{0.0, 0.002, 1.0}, {100.0, 0.04, 30.0}}) {
        TSettingsStore::User().WriteFloat(Group, QStringLiteral("SymbolSize"), Size);
        TSettingsStore::User().WriteFloat(Group, QStringLiteral("FontSize"), Size);
        EXPECT_EQ(TOpenGLRenderSettings().SymbolSize(), Symbol);
        EXPECT_EQ(TOpenGLRenderSettings().FontSize(), Font);
    }
    TSettingsStore::User().DeleteGroup(Group);
}

TEST(OpenGLSupport, OffersNoMoreThanTheGpuSupports)
{
    TOpenGLSupport Old;
    Old.SupportShading = true;
    Old.MaxElements = 65535;
    Old.SupportedAA = {aaNone, aa2x, aa4x};
    // Without vertex buffers, 5 and higher fall to 3 rather than to 4, although 4 itself can be
    // asked for. Below the range the answer is 1.
    for (const auto& [Asked, Given] : {std::pair{-3, 1}, {1, 1}, {4, 4}, {5, 3}, {6, 3}, {99, 3}})
        EXPECT_EQ(Old.NearestHardwareMode(Asked), Given) << Asked;
    // An unsupported mode gives way to a supported one that asks for no more: aa8q to aa4x, the
    // best there is, and aa2q to aa2x.
    EXPECT_EQ(Old.NearestAAMode(aa8q), aa4x);
    EXPECT_EQ(Old.NearestAAMode(aa2q), aa2x);

    const QStringList Report = Old.GetOpenGlSupportList().split(QStringLiteral("\r\n"));
    // The report is read by position, so a line added to it shifts the ones checked here.
    ASSERT_EQ(Report.size(), 12);
    EXPECT_EQ(Report[2], QStringLiteral("MaxElements  65535"));
    EXPECT_EQ(Report[11], QStringLiteral("AAModes   Off 2x 4x"));

    TOpenGLSupport New = Old;
    // Vertex buffers are the one thing that kept the old card from the highest mode.
    New.SupportVBO = true;
    EXPECT_EQ(New.NearestHardwareMode(6), 6);
}
