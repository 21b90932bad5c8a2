#pragma once

#include "render/Renderer.h"
#include "render/batches/LabelAtlas.h"
#include "render/gl/BatchDrawer.h"
#include "render/gl/OpenGLDisplayInfo.h"

#include <QOffscreenSurface>
#include <QOpenGLContext>
#include <QOpenGLFramebufferObject>

// Draws the scene of a view with OpenGL and reports what lies under the mouse.
//
// A window calls Render from its paint function, where its context is current and its framebuffer is bound:
//
//     void paintGL() override { FRenderer.Render(size() * devicePixelRatio(), devicePixelRatio()); }
//
// Mouse positions are in pixels of the device too. Picking and Picture may be called at any time; without
// a window the renderer works in a context of its own.
class TOpenGLRenderer : public TRenderer
{
public:
    explicit TOpenGLRenderer(TRenderedView View);
    ~TOpenGLRenderer() override;

    // Draws into the bound framebuffer and clears the Changed flags of the scene and the camera. While the
    // view IsMoving, it leaves out what takes long, as in a drag.
    void Render(const QSize& Size, double PixelRatio = 1, bool IsMoving = false);
    // Whether the camera has moved since, over a scene that takes long to draw.
    bool HasMovedOverLargeScene() const;
    // Call it right after Render, while the context is current.
    TOpenGLDisplayInfo DisplayInfo() const;

    struct TPictureOptions
    {
        const TPlotWorld* Camera = nullptr; // instead of the view's own
        int BackgroundColorIndex = clPrintBackground;
        double FontResolution = 96; // pixels per inch
        TRenderQuality Quality = rqBetter;
    };
    // The same scene as an image of any size, without a window. Throws EOpenGL where there is no OpenGL.
    QImage Picture(const QSize& Size, const TPictureOptions& Options);
    QImage Picture(const QSize& Size) { return Picture(Size, {}); }

    // What a pick sees: everything, or what lies below the annotations (layerTopMost).
    enum class TPickScope { All, Model };
    // The different items within Radius pixels, nearest first. The first call after the scene or the
    // camera changed draws the id buffer; later calls only read it.
    std::vector<TPickedPlotRec> PlotRecsAt(int X, int Y, int Radius = 0, TPickScope Scope = TPickScope::All);
    // The pixel of an area that shows an item of the model, nearest to the middle. None where it is empty.
    std::optional<QPoint> ItemNearMiddle(const QRect& Area);

    // Device pixels per logical pixel of the window. Render sets it.
    double PixelRatio() const { return FPixelRatio; }
    void SetPixelRatio(double Value) { FPixelRatio = Value; }

    // Frees what it holds on the GPU. The next frame or picture builds it again.
    void Release();

    // While disabled nothing is drawn or picked.
    void Enable() { FIsEnabled = true; }
    void Disable() { FIsEnabled = false; }

private:
    // Ids as they were drawn, row by row from the bottom.
    struct TIdBuffer
    {
        TViewTransform View;
        double SymbolDrawFactor = 0;
        std::vector<std::uint32_t> Ids;
    };

    // All GPU resources belong to one context. Switching to another one releases them.
    void UseContext(QOpenGLContext& Context);
    // For work outside a paint event: the context that is in use, or else one of our own. Null without
    // OpenGL.
    QOpenGLContext* AnyContext();
    void ReleaseGpuResources();
    // The buffers and display lists of all batches. The context must be current.
    void ClearGpuCaches();
    // Brings the batches up to date for one frame.
    TFrame PrepareFrame(const TPlotWorld& Camera, TRenderQuality Quality, double PixelRatio);

    // Draws into the bound framebuffer. Tile is the part of the view that it shows, counted from the lower
    // left. Returns false when something is missing, because the GPU ran out of memory.
    [[nodiscard]] bool DrawScene(const TFrame& Frame, const QRect& Tile, int BackgroundColorIndex,
                                 TPickScope Scope = TPickScope::All);
    // Throws EShader when the driver refuses a shader.
    [[nodiscard]] bool TryDrawScene(const TFrame& Frame, const QRect& Tile, int BackgroundColorIndex,
                                    TPickScope Scope);
    void DrawBackground(int Height, const QRect& Tile, TColor Color);
    void DrawLabels(std::span<const TLabel* const> Labels, const TFrame& Frame, const QRect& Tile);
    // Draws into FBuffer from here on. Returns false, and binds nothing, when the GPU cannot allocate it.
    bool BindBuffer(const QSize& Size, int Samples);
    // Null if nothing can be picked.
    const TIdBuffer* UpdateIdBuffer(TPickScope Scope);
    void DrawIds(const TFrame& Frame, TPickScope Scope);

    bool FIsEnabled = true;
    double FPixelRatio = 1; // of the window
    int FElapsed = 0;       // milliseconds of the last Render
    QOpenGLContext* FContext = nullptr;
    QObject FContextWatcher; // receives the context's aboutToBeDestroyed
    std::unique_ptr<QOpenGLContext> FOwnContext;
    std::unique_ptr<QOffscreenSurface> FSurface;
    std::unique_ptr<QOpenGLFramebufferObject> FBuffer;
    int FAskedSamples = 0; // for FBuffer; drivers round up to what they support
    // A window size and its samples for which the GPU lacked the memory. They are not tried in every frame.
    std::pair<QSize, int> FTooLarge;
    std::unique_ptr<TBatchDrawer> FDrawer;
    int FHardwareMode = 0;
    TLabelAtlas FAtlas;
    std::array<TIdBuffer, 2> FIdBuffers; // by TPickScope
};
