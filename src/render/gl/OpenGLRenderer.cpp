/*
 * Draws a view into the caller's framebuffer, into an image, or into a buffer of ids for picking.
 * All three ways call PrepareFrame() to bring the batches up to date, then DrawScene(), which
 * clears, draws the batches in their order and the labels last. They share one context, one drawer
 * and the caches in the batches, which are released before another context is adopted. Lack of
 * memory comes back from DrawScene() as false, so that callers can try again with less before they
 * give up.
 */
#include "render/gl/OpenGLRenderer.h"

#include "core/program/ScopedTimer.h"
#include "core/text/Translate.h"
#include "render/gl/OffscreenContext.h"
#include "render/gl/OpenGLErrors.h"
#include "render/gl/OpenGLSupport.h"
#include "render/gl/Shaders.h"

#include <QElapsedTimer>
#include <QScopeGuard>

#include <algorithm>

namespace {
// Restores the caller's framebuffer and viewport: picking happens between the paint events of a window.
class TFramebufferKeeper
{
public:
    // The same context must be current here and in the destructor, because both ask for the
    // current one.
    TFramebufferKeeper()
    {
        Functions().glGetIntegerv(GL_FRAMEBUFFER_BINDING, &FBound);
        Functions().glGetIntegerv(GL_VIEWPORT, FViewport);
    }
    ~TFramebufferKeeper()
    {
        Functions().glBindFramebuffer(GL_FRAMEBUFFER, GLuint(FBound));
        Functions().glViewport(FViewport[0], FViewport[1], FViewport[2], FViewport[3]);
    }
    TFramebufferKeeper(const TFramebufferKeeper&) = delete;
    TFramebufferKeeper& operator=(const TFramebufferKeeper&) = delete;

    GLuint Bound() const { return GLuint(FBound); }

private:
    static QOpenGLFunctions& Functions() { return *QOpenGLContext::currentContext()->functions(); }

    GLint FBound = 0;
    GLint FViewport[4] = {};
};

// Returns false, and binds nothing, when the GPU cannot allocate the framebuffer. Qt calls one valid that
// lacks only the depth buffer, but there what lies behind would cover what is in front.
bool BindComplete(QOpenGLFramebufferObject& Buffer)
{
    return Buffer.attachment() != QOpenGLFramebufferObject::NoAttachment && Buffer.bind();
}

[[noreturn]] void ThrowOutOfMemory()
{
    // Counted before the throw, so that UpdateIdBuffer() can stop trying once this has happened
    // often.
    AddOutOfMemory();
    throw EGpuMemory();
}

// Shows the progress of one piece of work and hides it afterwards, also after an exception.
class TProgressDisplay
{
public:
    // Funcs may be null; then nothing is shown.
    TProgressDisplay(TProgressFuncs* Funcs, int Max, const QString& Text) : FFuncs(Funcs)
    {
        if (FFuncs)
            FFuncs->StartProgress(Max, Text);
    }
    ~TProgressDisplay()
    {
        if (FFuncs)
            FFuncs->EndProgress();
    }
    TProgressDisplay(const TProgressDisplay&) = delete;
    TProgressDisplay& operator=(const TProgressDisplay&) = delete;

    void Step(int Progress, const QString& Text)
    {
        if (!FFuncs)
            return;
        FFuncs->SetDescription(Text);
        FFuncs->UpdateProgress(Progress);
    }

private:
    TProgressFuncs* FFuncs;
};

// The view as it is seen through one tile of it.
TViewTransform CropView(const TViewTransform& View, const QRect& Tile)
{
    // Stretches the clip space of the view until the tile fills it from -1 to 1. Example: a view
    // 400 wide and a tile at x = 300, 100 wide, give scale 4 and offset 4 - 1 - 6 = -3. The left
    // edge of the tile, at 0.5 in the view, lands on 4 * 0.5 - 3 = -1, and the right edge on 4 - 3
    // = 1. Tile.y() counts from the bottom, as OpenGL does.
    const double ScaleX = double(View.Width) / Tile.width();
    const double ScaleY = double(View.Height) / Tile.height();
    TMatrix4 Crop = TMatrix4::Identity();
    Crop.At(0, 0) = ScaleX;
    Crop.At(1, 1) = ScaleY;
    Crop.At(0, 3) = ScaleX - 1 - 2.0 * Tile.x() / Tile.width();
    Crop.At(1, 3) = ScaleY - 1 - 2.0 * Tile.y() / Tile.height();
    return {View.ModelView, Crop * View.Projection, Tile.width(), Tile.height()};
}

// The colour at the lower edge of a view whose upper edge has this one.
TColor LighterColor(TColor Color)
{
    // Halves the distance of each channel to 255: 100 becomes 255 - 155 / 2 = 178, and 255 stays.
    TColor Result = 0;
    for (int Shift = 0; Shift <= 16; Shift += 8)
        Result |= (255 - (255 - (Color >> Shift & 255)) / 2) << Shift;
    return Result;
}
} // namespace

TOpenGLRenderer::TOpenGLRenderer(TRenderedView View) : TRenderer(std::move(View)) {}

TOpenGLRenderer::~TOpenGLRenderer()
{
    ReleaseGpuResources();
}

// ---- Context ----

void TOpenGLRenderer::UseContext(QOpenGLContext& Context)
{
    // Render() comes here for every frame; the same context keeps its caches.
    if (FContext == &Context)
        return;
    // Must come before FContext changes, because the old objects are deleted through the old
    // context.
    ReleaseGpuResources();
    FContext = &Context;
    FSurface = MakeOffscreenSurface(Context.format());
    // Qt sends this signal while the context can still be made current, which is the last chance
    // to delete its objects.
    QObject::connect(&Context, &QOpenGLContext::aboutToBeDestroyed, &FContextWatcher,
                     [this] { ReleaseGpuResources(); });
}

QOpenGLContext* TOpenGLRenderer::AnyContext()
{
    // A context that is already in use, such as that of a window, is preferred, because its caches
    // can be used again. Our own is made only when there is none, and is null if that fails.
    if (FContext)
        return FContext;
    if (!FOwnContext)
        FOwnContext = MakeOffscreenContext();
    if (FOwnContext)
        UseContext(*FOwnContext);
    return FOwnContext.get();
}

void TOpenGLRenderer::ReleaseGpuResources()
{
    if (!FContext)
        return;
    // OpenGL objects can be deleted only while their context, or one that shares them, is current.
    const TCurrentContext Current(*FContext, *FSurface);
    ClearGpuCaches();
    FBuffer.reset();
    FIdBuffers = {};
    // Otherwise the end of a context given up earlier would release the resources of its
    // successor.
    QObject::disconnect(FContext, nullptr, &FContextWatcher, nullptr);
    FContext = nullptr;
}

void TOpenGLRenderer::Release()
{
    ReleaseGpuResources();
    // Only now, since the release above may need this context.
    FOwnContext.reset();
}

void TOpenGLRenderer::ClearGpuCaches()
{
    // The context must be current. The batches themselves stay and can fill their caches again;
    // the missing drawer makes TryDrawScene() create a new one.
    for (const TPlacedBatch& Placed : PlacedBatches())
        Placed.Batch().GpuCache.reset();
    FDrawer.reset();
}

TFrame TOpenGLRenderer::PrepareFrame(const TPlotWorld& Camera, TRenderQuality Quality, double PixelRatio)
{
    const TFrame Frame = MakeFrame(Camera, Quality, PixelRatio);
    // Stored first, because both calls must run: with || a camera that has moved would skip this
    // one. Either change makes the ids read earlier invalid.
    const bool HasOtherItems = UpdateBatches();
    if (FollowCamera(Frame) || HasOtherItems)
        FIdBuffers = {};
    return Frame;
}

bool TOpenGLRenderer::BindBuffer(const QSize& Size, int Samples)
{
    // Compares the samples asked for, not those of the buffer: the driver may grant another
    // number, and the buffer would then be made anew for each frame.
    if (!FBuffer || !FBuffer->isValid() || FBuffer->size() != Size || FAskedSamples != Samples) {
        FBuffer.reset();
        // Ends with this block, before the new buffer is bound below, so that it does not undo
        // that binding.
        const TFramebufferKeeper Keeper;
        QOpenGLFramebufferObjectFormat Format;
        Format.setAttachment(QOpenGLFramebufferObject::CombinedDepthStencil);
        Format.setInternalTextureFormat(GL_RGBA8);
        Format.setSamples(Samples);
        FBuffer = std::make_unique<QOpenGLFramebufferObject>(Size, Format);
        FAskedSamples = Samples;
    }
    return BindComplete(*FBuffer);
}

// ---- Drawing ----

void TOpenGLRenderer::Render(const QSize& Size, double PixelRatio, bool IsMoving)
{
    QOpenGLContext* Context = QOpenGLContext::currentContext();
    if (!FIsEnabled || !Context || Size.isEmpty())
        return;
    const TScopedTimer Timer("FRenderer.Render");
    QElapsedTimer Clock;
    Clock.start();
    UseContext(*Context);
    TPlotWorld& World = *View().PlotWorld;
    World.SetDrawingSize(Size.width(), Size.height());
    FPixelRatio = PixelRatio;
    const TFrame Frame = PrepareFrame(World, IsMoving ? rqLower : Quality(), PixelRatio);
    const QRect Whole(QPoint(), Size);
    const int BackgroundColorIndex = View().PlotOutputSettings->BackgroundColorIndex;

    // Anti-aliasing waits until the view has come to rest.
    const int Asked = SampleCount(View().RenderSettings->AAMode());
    // A size and sample count that failed before is not tried again. If 3840 x 2160 with 8 samples
    // did not fit, later frames of that size go straight to 0 samples, until the size or the mode
    // changes.
    const int Samples = Frame.Quality == rqLower || FTooLarge == std::pair(Size, Asked) ? 0 : Asked;
    // Notes the caller's framebuffer before BindBuffer() replaces it; it is the target of the copy
    // below.
    const TFramebufferKeeper Window;
    if (Samples > 0 && BindBuffer(Size, Samples) && DrawScene(Frame, Whole, BackgroundColorIndex)) {
        QOpenGLExtraFunctions& GL = *Context->extraFunctions();
        // The copy resolves the samples to one colour per pixel. Source and target must have the
        // same size for that.
        GL.glBindFramebuffer(GL_READ_FRAMEBUFFER, FBuffer->handle());
        GL.glBindFramebuffer(GL_DRAW_FRAMEBUFFER, Window.Bound());
        GL.glBlitFramebuffer(0, 0, Size.width(), Size.height(), 0, 0, Size.width(), Size.height(),
                             GL_COLOR_BUFFER_BIT, GL_NEAREST);
    } else {
        if (Samples > 0) {
            FBuffer.reset(); // the scene needs its memory
            FTooLarge = {Size, Samples};
        }
        // Draws straight into the caller's framebuffer. DrawScene() clears first, so nothing
        // remains of a failed attempt.
        Context->functions()->glBindFramebuffer(GL_FRAMEBUFFER, Window.Bound());
        if (!DrawScene(Frame, Whole, BackgroundColorIndex))
            ThrowOutOfMemory();
    }
    FElapsed = int(Clock.elapsed());
    // Reached only after a complete frame: an exception leaves the flags set.
    View().PlotData->SetChanged(false);
    World.SetChanged(false);
    // Frames of lower quality leave the zoom flag for the next one that is at least normal.
    if (Frame.Quality >= rqNormal)
        World.SetZoomChanged(false);
}

bool TOpenGLRenderer::HasMovedOverLargeScene() const
{
    constexpr std::size_t LargeScene = 100'000; // triangles, lines, symbols and arrows
    const TPlotData& Scene = *View().PlotData;
    // True only when nothing but the world has changed; changed data gives false however large the
    // scene is.
    if (!View().PlotWorld->Changed() || Scene.Changed())
        return false;
    std::size_t Count = 0;
    for (int Layer = 0; Layer < PlotRecLayerCount; ++Layer)
        Count += Scene.Layer(TPlotRecLayer(Layer)).Revision().SetItems;
    return Count > LargeScene;
}

QImage TOpenGLRenderer::Picture(const QSize& Size, const TPictureOptions& Options)
{
    if (Size.isEmpty())
        return {};
    QOpenGLContext* Context = AnyContext();
    if (!Context)
        throw EOpenGL(
            TranslateText(QStringLiteral("Pictures need OpenGL, which this computer does not offer.")));
    const TCurrentContext Current(*Context, *FSurface);
    if (!Current.IsCurrent())
        throw ELostContext();
    // Declared after Current, so it restores the framebuffer while the context is still current.
    const TFramebufferKeeper Keeper;
    const auto Camera = (Options.Camera ? Options.Camera : View().PlotWorld)->Clone();
    Camera->SetDrawingSize(Size.width(), Size.height());
    const TFrame Frame = PrepareFrame(*Camera, Options.Quality, Options.FontResolution / 96);

    GLint MaxSize = 0;
    Context->functions()->glGetIntegerv(GL_MAX_RENDERBUFFER_SIZE, &MaxSize);
    // Also the edge of a tile: a picture 5000 wide is drawn in columns of 2048, 2048 and 904
    // pixels.
    MaxSize = std::clamp(MaxSize, 1024, 2048); // multisampling takes 32 bytes per pixel
    QImage Result(Size, QImage::Format_RGB32);
    if (Result.isNull())
        return {};
    const auto DrawTile = [&](const QRect& Tile, int Samples) {
        // If either step fails, the null image tells the loop below to try without samples.
        const bool IsDrawn =
            BindBuffer(Tile.size(), Samples) && DrawScene(Frame, Tile, Options.BackgroundColorIndex);
        return IsDrawn ? FBuffer->toImage() : QImage();
    };
    for (int Bottom = 0; Bottom < Size.height(); Bottom += MaxSize)
        for (int Left = 0; Left < Size.width(); Left += MaxSize) {
            const QRect Tile(Left, Bottom, std::min(MaxSize, Size.width() - Left),
                             std::min(MaxSize, Size.height() - Bottom));
            QImage Part = DrawTile(Tile, SampleCount(View().RenderSettings->AAMode()));
            if (Part.isNull())
                Part = DrawTile(Tile, 0); // better jagged lines than no picture
            if (Part.isNull())
                ThrowOutOfMemory();
            // Blending leaves an alpha below 1, which must not make the image transparent.
            Part.reinterpretAsFormat(QImage::Format_RGB32);
            // Tiles count from the bottom, image rows from the top. With a height of 3000, the
            // tile at Bottom 0 is 2048 high and starts at row 952; the next, 952 high, starts at
            // row 0.
            const int Top = Size.height() - Bottom - Tile.height();
            for (int Row = 0; Row < Part.height(); ++Row)
                std::copy_n(reinterpret_cast<const QRgb*>(Part.constScanLine(Row)), Part.width(),
                            reinterpret_cast<QRgb*>(Result.scanLine(Top + Row)) + Left);
        }
    return Result;
}

bool TOpenGLRenderer::DrawScene(const TFrame& Frame, const QRect& Tile, int BackgroundColorIndex,
                                TPickScope Scope)
{
    try {
        return TryDrawScene(Frame, Tile, BackgroundColorIndex, Scope);
    } catch (const EShader& Error) {
        // The failed attempt has cleared the caches and the drawer, so the second one picks its
        // hardware mode afresh. An exception from that one goes to the caller.
        OpenGLSupportInstance().ShaderRefused(Error.Message());
    }
    return TryDrawScene(Frame, Tile, BackgroundColorIndex, Scope); // without shaders
}

bool TOpenGLRenderer::TryDrawScene(const TFrame& Frame, const QRect& Tile, int BackgroundColorIndex,
                                   TPickScope Scope)
{
    // A buffer that could not be filled must not stay: its records would be missing from all later frames.
    bool IsComplete = false;
    // Declared before the guard End below and so run after it: EndFrame() still needs the drawer
    // that this one deletes.
    const auto ClearCaches = qScopeGuard([&] {
        if (!IsComplete)
            ClearGpuCaches();
    });
    const int HardwareMode =
        OpenGLSupportInstance().NearestHardwareMode(View().RenderSettings->HardwareMode());
    // Caches belong to the mode that filled them, display lists or buffers, so they go together
    // with the drawer.
    if (!FDrawer || FHardwareMode != HardwareMode) {
        ClearGpuCaches();
        FDrawer = TBatchDrawer::Create(HardwareMode);
        FHardwareMode = HardwareMode;
    }

    QOpenGLFunctions& GL = *FContext->functions();
    // Errors left by other code in this context would otherwise be blamed on this frame.
    ClearGLErrors();
    GL.glViewport(0, 0, Tile.width(), Tile.height());
    // Dithering could change colours slightly, and in the picking pass the colours are ids.
    GL.glDisable(GL_DITHER);
    // glClear() leaves the depth buffer as it is while depth writing is off.
    GL.glDepthMask(GL_TRUE);
    GL.glClearDepthf(1);
    GL.glClearColor(0, 0, 0, 0);
    GL.glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    // A picking frame keeps the zeros from glClear(), which the readers take as "no item".
    if (Frame.Quality != rqPicking)
        DrawBackground(Frame.View.Height, Tile, View().Colors(BackgroundColorIndex));

    FDrawer->BeginFrame(Frame);
    // Restore the default state, also after an exception: windows paint on top, and the next frame expects
    // it.
    const auto End = qScopeGuard([&] {
        FDrawer->EndFrame();
        for (GLenum Capability : {GL_BLEND, GL_DEPTH_TEST, GL_CULL_FACE, GL_POLYGON_OFFSET_FILL})
            GL.glDisable(Capability);
        GL.glDepthMask(GL_TRUE);
        GL.glLineWidth(1);
    });
    const TViewTransform View = CropView(Frame.View, Tile);
    try {
        for (const TPlacedBatch& Placed : PlacedBatches()) {
            TBatch& Batch = Placed.Batch();
            // In the Model scope, the topmost layer must not hide the items behind it.
            if (!Batch.Passes.Has(Frame.Quality) ||
                (Scope == TPickScope::Model && Placed.Layer == layerTopMost))
                continue;
            // A batch with its own view is cropped too, or it would appear whole in each tile of a
            // picture.
            FDrawer->SetView(Batch.OwnView ? CropView(*Batch.OwnView, Tile) : View);
            FDrawer->Draw(Batch);
        }
        FDrawer->SetView(View);
        DrawLabels(Scope == TPickScope::Model ? ModelLabels() : Labels(), Frame, Tile);
    } catch (const EGpuMemory&) {
        return false;
    }
    // A false result leaves IsComplete false as well, so the guard drops caches that may be only
    // partly filled.
    return IsComplete = CheckGLError("DoRender");
}

// Clears band by band: that needs neither shaders nor the fixed-function pipeline, and is exact.
void TOpenGLRenderer::DrawBackground(int Height, const QRect& Tile, TColor Color)
{
    QOpenGLFunctions& GL = *FContext->functions();
    const TColor Lower = LighterColor(Color);
    const auto ColorOfRow = [&](int Row) {
        // Measured in the whole view, so that the gradient runs on across tiles. Row 0 is the
        // lowest and gets nearly the Lower colour. In a view 4 high, with channels 100 above and
        // 178 below, it has share 0.125 and gets 168, while row 3 gets 110.
        const double Share = (Tile.y() + Row + 0.5) / Height;
        TColor Result = 0;
        for (int Shift = 0; Shift <= 16; Shift += 8)
            Result |= int(std::lround(Share * (Color >> Shift & 255) + (1 - Share) * (Lower >> Shift & 255)))
                      << Shift;
        return Result;
    };
    GL.glEnable(GL_SCISSOR_TEST);
    for (int First = 0, Row = 1; Row <= Tile.height(); ++Row) {
        const TColor Band = ColorOfRow(First);
        // Rows of equal colour are cleared together. The last row always passes, so the final band
        // is drawn too.
        if (Row < Tile.height() && ColorOfRow(Row) == Band)
            continue;
        GL.glScissor(0, First, Tile.width(), Row - First);
        GL.glClearColor((Band & 255) / 255.0f, (Band >> 8 & 255) / 255.0f, (Band >> 16 & 255) / 255.0f, 1);
        GL.glClear(GL_COLOR_BUFFER_BIT);
        First = Row;
    }
    GL.glDisable(GL_SCISSOR_TEST);
}

void TOpenGLRenderer::DrawLabels(std::span<const TLabel* const> Labels, const TFrame& Frame,
                                 const QRect& Tile)
{
    TBatchState State{
        .IsTransparent = true, .DrawsOverEqualDepth = true, .IsTwoSided = true, .PolygonOffset = 0};
    // Labels that test depth come first, so that those without the test end up on top of them.
    for (bool TestsDepth : {true, false}) {
        std::vector<const TLabel*> Drawn;
        std::ranges::copy_if(Labels, std::back_inserter(Drawn), [&](const TLabel* Label) {
            return Label->TestsDepth == TestsDepth && Label->Passes.Has(Frame.Quality);
        });
        State.TestsDepth = TestsDepth;
        PlaceLabels(Drawn, Frame, FAtlas, [&](TPlacedLabels& Placed) {
            // Three floats per corner. Positions count from the origin of the whole view: x = 2100
            // becomes 52 in a tile that starts at 2048.
            for (std::size_t Index = 0; Index < Placed.Vectors.size(); Index += 3) {
                Placed.Vectors[Index] -= float(Tile.x());
                Placed.Vectors[Index + 1] -= float(Tile.y());
            }
            FDrawer->DrawLabels(State, Placed.Vectors, Placed.TexCoords, Placed.Ids, FAtlas.Image());
        });
    }
}

// ---- Picking ----

const TOpenGLRenderer::TIdBuffer* TOpenGLRenderer::UpdateIdBuffer(TPickScope Scope)
{
    const TPlotWorld& World = *View().PlotWorld;
    if (!FIsEnabled || Quality() == rqLower || IsGpuOutOfMemory() || World.DrawingWidth() <= 0 ||
        World.DrawingHeight() <= 0)
        return nullptr;
    // Looks for a buffer that fits the present view, after drawing it if asked. The context is
    // current only inside this lambda, so the progress display can paint between the two calls.
    const auto Ids = [&](bool DrawsThem) -> const TIdBuffer* {
        QOpenGLContext* Context = AnyContext();
        if (!Context)
            return nullptr;
        const TCurrentContext Current(*Context, *FSurface);
        if (!Current.IsCurrent())
            return nullptr;
        const TFrame Frame = PrepareFrame(World, rqPicking, FPixelRatio);
        // Scope is captured by reference, so the change also holds for the second call, and both
        // scopes share one buffer.
        if (!HasPickableTopMost())
            Scope = TPickScope::All; // both see the same
        if (DrawsThem)
            DrawIds(Frame, Scope);
        const TIdBuffer& Buffer = FIdBuffers[int(Scope)];
        // Also catches a failed DrawIds(), which leaves the slot empty or with the ids of an
        // earlier view.
        return !Buffer.Ids.empty() && Buffer.View == Frame.View &&
                       Buffer.SymbolDrawFactor == Frame.SymbolDrawFactor
                   ? &Buffer
                   : nullptr;
    };
    // A progress bar paints its window at once, and this view with it. So it is shown only while no context
    // of ours is current.
    TProgressDisplay Progress(ProgressFuncs(), 2,
                              TranslateText(QStringLiteral("Preparing selection [1/2]...")));
    if (const TIdBuffer* Known = Ids(false))
        return Known;
    Progress.Step(1, TranslateText(QStringLiteral("Preparing selection [2/2]...")));
    // Prepares the frame once more, because painting the progress may have drawn this view in
    // between.
    return Ids(true);
}

void TOpenGLRenderer::DrawIds(const TFrame& Frame, TPickScope Scope)
{
    const int Width = Frame.View.Width, Height = Frame.View.Height;
    const TFramebufferKeeper Keeper;
    // Without multisampling: a mean of two ids at an edge would be the id of something else.
    QOpenGLFramebufferObject Buffer(Width, Height, QOpenGLFramebufferObject::CombinedDepthStencil,
                                    GL_TEXTURE_2D, GL_RGBA8);
    if (!BindComplete(Buffer) || !DrawScene(Frame, QRect(0, 0, Width, Height), 0, Scope)) {
        AddOutOfMemory();
        return;
    }
    // One id per pixel, in the four bytes of its RGBA colour. The lowest row of the view comes
    // first, so readers use Height - 1 - Row.
    std::vector<std::uint32_t> Ids(std::size_t(Width) * Height);
    FContext->functions()->glPixelStorei(GL_PACK_ALIGNMENT, 4);
    FContext->functions()->glReadPixels(0, 0, Width, Height, GL_RGBA, GL_UNSIGNED_BYTE, Ids.data());
    if (CheckGLError("DoRender"))
        FIdBuffers[int(Scope)] = {Frame.View, Frame.SymbolDrawFactor, std::move(Ids)};
}

std::vector<TPickedPlotRec> TOpenGLRenderer::PlotRecsAt(int X, int Y, int Radius, TPickScope Scope)
{
    const int Width = View().PlotWorld->DrawingWidth(), Height = View().PlotWorld->DrawingHeight();
    const TIdBuffer* Buffer = QRect(0, 0, Width, Height).contains(X, Y) ? UpdateIdBuffer(Scope) : nullptr;
    if (!Buffer)
        return {};
    // The order of the members matters: the comparison goes by distance first, then by id.
    struct TSeen
    {
        int Distance;
        std::uint32_t Id;
        auto operator<=>(const TSeen&) const = default;
    };
    std::vector<TSeen> Seen;
    // Searches a square cut off at the edges of the view. Distances add rows and columns: a pixel
    // 2 to the right and 1 up counts as 3.
    for (int Row = std::max(Y - Radius, 0); Row <= std::min(Y + Radius, Height - 1); ++Row)
        for (int Column = std::max(X - Radius, 0); Column <= std::min(X + Radius, Width - 1); ++Column)
            if (const std::uint32_t Id = Buffer->Ids[std::size_t(Height - 1 - Row) * Width + Column])
                Seen.push_back({std::abs(Column - X) + std::abs(Row - Y), Id});
    std::ranges::sort(Seen);

    const auto Ray = PickRay(X, Y);
    std::vector<std::uint32_t> Known;
    std::vector<TPickedPlotRec> Result;
    for (const TSeen& Item : Seen) {
        // The list is sorted, so the first appearance of an id is its nearest pixel, and later
        // ones are skipped. Without a ray the result stays empty.
        if (!Ray || std::ranges::find(Known, Item.Id) != Known.end())
            continue;
        Known.push_back(Item.Id);
        auto Picked = FindById(Item.Id, *Ray);
        // A record that is drawn as several shapes has several ids.
        const auto IsSame = [&](const TPickedPlotRec& Other) {
            return Other.ElemSide == Picked->ElemSide && Other.ShortDescription == Picked->ShortDescription &&
                   Other.WorldPoint == Picked->WorldPoint && Other.PipeEnds == Picked->PipeEnds;
        };
        // Tests Picked first, because IsSame reads it and FindById() may find nothing.
        if (Picked && std::ranges::none_of(Result, IsSame)) {
            Picked->Distance = Item.Distance;
            Result.push_back(std::move(*Picked));
        }
    }
    return Result;
}

std::optional<QPoint> TOpenGLRenderer::ItemNearMiddle(const QRect& Area)
{
    const int Width = View().PlotWorld->DrawingWidth(), Height = View().PlotWorld->DrawingHeight();
    const TIdBuffer* Buffer = UpdateIdBuffer(TPickScope::Model);
    if (!Buffer)
        return {};
    std::optional<QPoint> Nearest;
    const auto DistanceOf = [&](const QPoint& Pixel) { return (Pixel - Area.center()).manhattanLength(); };
    // Only the part of Area inside the view is searched, though distances go from the middle of
    // the whole Area. Without overlap the loops don't run and the result is empty.
    const QRect Seen = Area & QRect(0, 0, Width, Height);
    // Only a smaller distance replaces the pixel found, so among equals the highest row wins, then
    // the leftmost column.
    for (int Row = Seen.top(); Row <= Seen.bottom(); ++Row)
        for (int Column = Seen.left(); Column <= Seen.right(); ++Column)
            if (const QPoint Pixel(Column, Row); (!Nearest || DistanceOf(Pixel) < DistanceOf(*Nearest)) &&
                                                 Buffer->Ids[std::size_t(Height - 1 - Row) * Width + Column])
                Nearest = Pixel;
    return Nearest;
}
