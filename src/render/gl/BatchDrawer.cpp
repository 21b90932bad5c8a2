/*
 * Chooses the drawer for a hardware level and does the work the drawers share: blending, depth,
 * culling, line width, the atlas texture and colours per corner. BeginFrame keeps a copy of the
 * frame, and the later calls read picking, precision and pixel ratio from it, so it has to come
 * before any drawing. The two functions at the end turn a pen style into a bit pattern and a row
 * of texels into a bound texture.
 */
#include "render/gl/BatchDrawer.h"

#include "core/tasks/Tasks.h"
#include "render/gl/BufferDrawer.h"
#include "render/gl/FixedFunctionDrawer.h"
#include "render/gl/OffscreenContext.h"

#include <QOpenGLContext>

std::unique_ptr<TBatchDrawer> TBatchDrawer::Create(int HardwareLevel)
{
    QOpenGLContext& Context = *QOpenGLContext::currentContext();
    if (HardwareLevel >= 5)
        return std::make_unique<TBufferDrawer>(Context);
    const bool UsesLists = HardwareLevel % 2 == 0;
    if (HardwareLevel >= 3)
        return std::make_unique<TArrayDrawer>(Context, UsesLists);
    return std::make_unique<TImmediateDrawer>(Context, UsesLists);
}

TBatchDrawer::TBatchDrawer(QOpenGLContext& Context)
    : GL(*Context.extraFunctions()), FIsSoftware(IsDrawnBySoftware())
{
}

void TBatchDrawer::BeginFrame(const TFrame& Frame)
{
    FFrame = Frame;
    GLint Samples = 0;
    GL.glGetIntegerv(GL_SAMPLES, &Samples);
    // GL_SAMPLES describes the framebuffer bound at this moment, so the target must be bound
    // before BeginFrame.
    FLosesLines = FIsSoftware && Samples > 1;
}

float TBatchDrawer::LineWidthInPixels(const TBatchState& State) const
{
    // A width of 1.5 at a pixel ratio of 2 gives 3 pixels; 0.25 gives 0.5, which is raised to 1.
    // OpenGL rejects widths of 0 or less.
    return std::max(1.0f, float(State.LineWidth * FFrame.PixelRatio));
}

void TBatchDrawer::SetState(const TBatchState& State, double Opacity)
{
    const bool Is2D = !FFrame.Is3D;

    const bool IsFading = Opacity < 1;
    // Blending would mix two ids into a third, so it stays off when picking.
    SetEnabled(GL_BLEND, (State.IsTransparent || IsFading) && !IsPicking());
    // The framebuffer stays opaque where something transparent was drawn.
    if (IsFading) {
        // The constant replaces the alpha of the fragments for RGB: at an opacity of 0.25 a pixel
        // becomes a quarter new colour and three quarters old.
        GL.glBlendColor(0, 0, 0, float(Opacity));
        GL.glBlendFuncSeparate(GL_CONSTANT_ALPHA, GL_ONE_MINUS_CONSTANT_ALPHA, GL_ONE,
                               GL_ONE_MINUS_SRC_ALPHA);
    } else
        GL.glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    SetEnabled(GL_DEPTH_TEST, State.TestsDepth || Is2D);
    // In 2D an item at the same depth as an earlier one is drawn over it.
    GL.glDepthFunc(State.DrawsOverEqualDepth || Is2D ? GL_LEQUAL : GL_LESS);
    // The nearest item is picked, also when it is transparent.
    GL.glDepthMask(IsPicking() || (Is2D ? !State.IsTransparent : State.WritesDepth));
    SetEnabled(GL_CULL_FACE, !State.IsTwoSided);
    SetEnabled(GL_POLYGON_OFFSET_FILL, !Is2D && State.PolygonOffset != 0);
    GL.glPolygonOffset(float(State.PolygonOffset), float(State.PolygonOffset));
    GL.glLineWidth(LineWidthInPixels(State));
}

void TBatchDrawer::BindAtlas(const QImage& Atlas)
{
    // The cache key changes when the image does, so a changed atlas is uploaded again and an
    // unchanged one is only bound.
    if (FAtlasKey != Atlas.cacheKey()) {
        FAtlasKey = Atlas.cacheKey();
        FAtlas = std::make_unique<QOpenGLTexture>(Atlas, QOpenGLTexture::DontGenerateMipMaps);
        // Texels map to pixels one to one.
        FAtlas->setMinMagFilters(QOpenGLTexture::Nearest, QOpenGLTexture::Nearest);
    }
    FAtlas->bind();
}

bool TBatchDrawer::IsLine(const TBatch& Batch) const
{
    return (Batch.Shape ? Batch.Shape(FFrame.Precision).Primitive : Batch.Primitive) == prLines;
}

std::vector<std::uint32_t> TBatchDrawer::CornerColors(const TBatch& Batch) const
{
    const int Corners = CornersOf(Batch.Primitive);
    std::vector<std::uint32_t> Result(Batch.ItemCount() * Corners);
    ParallelFor(
        std::int64_t(Batch.ItemCount()),
        [&](std::int64_t First, std::int64_t End) {
            for (std::int64_t Item = First; Item < End; ++Item)
                std::fill_n(&Result[Item * Corners], Corners, ColorOrId(Batch, Item));
        },
        100000);
    return Result;
}

std::uint16_t StipplePattern(Qt::PenStyle Style)
{
    switch (Style) {
    case Qt::NoPen:
        return 0;
    case Qt::DashLine:
        // OpenGL reads a stipple pattern from its lowest bit: this one is four pixels off, then
        // four on.
        return 0xF0F0;
    case Qt::DotLine:
        return 0xCCCC;
    case Qt::DashDotLine:
        return 0xE4E4;
    case Qt::DashDotDotLine:
        return 0xEAEA;
    default:
        // Both drawers compare with this value to leave stippling off for solid lines.
        return 0xFFFF;
    }
}

std::unique_ptr<QOpenGLTexture> BindLookupTexture(std::span<const std::uint32_t> Texels)
{
    // The caller must hold the result until its draw call is done, since the destructor deletes
    // the texture.
    auto Texture = std::make_unique<QOpenGLTexture>(QOpenGLTexture::Target1D);
    Texture->setFormat(QOpenGLTexture::RGBA8_UNorm);
    Texture->setSize(int(Texels.size()));
    Texture->allocateStorage(QOpenGLTexture::RGBA, QOpenGLTexture::UInt8);
    Texture->setData(QOpenGLTexture::RGBA, QOpenGLTexture::UInt8, Texels.data());
    Texture->setMinMagFilters(QOpenGLTexture::Nearest, QOpenGLTexture::Nearest);
    Texture->setWrapMode(QOpenGLTexture::ClampToEdge);
    Texture->bind();
    return Texture;
}
