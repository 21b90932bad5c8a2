#pragma once

#include "render/Renderer.h"
#include "render/batches/LabelAtlas.h"
#include "render/gl/BatchDrawer.h"

#include <QOffscreenSurface>
#include <QOpenGLContext>
#include <QOpenGLFramebufferObject>

// Draws the scene of a view with OpenGL and tells what lies under the mouse.
//
// A window calls Render from its paint function, where its context is current and its framebuffer is bound:
//
//     void paintGL() override { FRenderer.Render(size() * devicePixelRatio(), devicePixelRatio()); }
//
// Mouse positions are in pixels of the device too. Picking and pictures may be asked for at any time; without
// a window the renderer works in a context of its own.
class TOpenGLRenderer : public TRenderer
{
public:
    explicit TOpenGLRenderer(TRenderedView View);
    ~TOpenGLRenderer() override;

    // Draws into the bound framebuffer and takes note that the scene and the camera are up to date.
    void Render(const QSize& Size, double PixelRatio = 1);

    struct TPictureOptions
    {
        const TPlotWorld* Camera = nullptr; // instead of the view's own
        int BackgroundColorIndex = clPrintBackground;
        double FontResolution = 96; // pixels per inch
        TRenderQuality Quality = rqBetter;
    };
    // The same scene as a picture of any size, without a window. Raises EOpenGL where there is no OpenGL.
    QImage Picture(const QSize& Size, const TPictureOptions& Options);
    QImage Picture(const QSize& Size) { return Picture(Size, {}); }

    // The different items within Radius pixels, nearest first. The first question after the scene or the
    // camera changed draws a picture of ids, later ones look it up.
    std::vector<TPickedPlotRec> PlotRecsAt(int X, int Y, int Radius = 0);
    // The point of the model under a pixel: on the nearest item that has one, else on the scene's hit plane.
    std::optional<TSvkPoint> ClientToWorld(int X, int Y);

    // While disabled nothing is drawn or picked.
    void Enable() { FIsEnabled = true; }
    void Disable() { FIsEnabled = false; }

private:
    // Ids as they were drawn, row by row from the bottom.
    struct TIdPicture
    {
        TViewTransform View;
        double SymbolDrawFactor = 0;
        std::vector<std::uint32_t> Ids;
    };

    // Everything on the card belongs to one context. Moves over to another one, which must be current or able
    // to be.
    void UseContext(QOpenGLContext& Context);
    // For work that no window asked for: the context that is in use, or else one of our own. Null without
    // OpenGL.
    QOpenGLContext* AnyContext();
    void ForgetCard();
    void PrepareDrawing();

    // Draws into the bound framebuffer. Tile is the part of the view that it shows, counted from the lower
    // left.
    void DrawScene(const TFrame& Frame, const QRect& Tile, int BackgroundColorIndex);
    void DrawBackground(int Height, const QRect& Tile, TColor Color);
    void DrawLabels(const TFrame& Frame, const QRect& Tile);
    // Draws into FBuffer from here on. False when the card has no room for one of this size: nothing changes.
    bool BindBuffer(const QSize& Size, int Samples);
    bool UpdateIdPicture();

    bool FIsEnabled = true;
    double FPixelRatio = 1; // of the window
    QOpenGLContext* FContext = nullptr;
    QObject FContextWatcher; // hears when the context ends
    std::unique_ptr<QOpenGLContext> FOwnContext;
    std::unique_ptr<QOffscreenSurface> FSurface;
    std::unique_ptr<QOpenGLFramebufferObject> FBuffer;
    int FAskedSamples = 0; // for FBuffer; cards round up to what they have
    std::unique_ptr<TBatchDrawer> FDrawer;
    int FHardwareMode = 0;
    TLabelAtlas FAtlas;
    TIdPicture FIdPicture;
};
