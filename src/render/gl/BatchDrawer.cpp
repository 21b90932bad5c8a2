#include "render/gl/BatchDrawer.h"

#include "core/tasks/Tasks.h"
#include "render/gl/BufferDrawer.h"
#include "render/gl/FixedFunctionDrawer.h"

#include <QOpenGLContext>

std::unique_ptr<TBatchDrawer> TBatchDrawer::Create(int HardwareLevel)
{
    QOpenGLContext& Context = *QOpenGLContext::currentContext();
    if (HardwareLevel >= 5)
        return std::make_unique<TBufferDrawer>(Context);
    const bool IsRecorded = HardwareLevel % 2 == 0;
    if (HardwareLevel >= 3)
        return std::make_unique<TArrayDrawer>(Context, IsRecorded);
    return std::make_unique<TImmediateDrawer>(Context, IsRecorded);
}

TBatchDrawer::TBatchDrawer(QOpenGLContext& Context) : GL(*Context.extraFunctions()) {}

void TBatchDrawer::SetState(const TBatchState& State)
{
    const auto Switch = [&](GLenum Capability, bool IsOn) {
        IsOn ? GL.glEnable(Capability) : GL.glDisable(Capability);
    };
    const bool IsFlat = !FFrame.Is3D;

    Switch(GL_BLEND, State.IsTransparent && !IsPicking());
    // The picture stays opaque where something transparent was drawn.
    GL.glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    Switch(GL_DEPTH_TEST, State.TestsDepth || IsFlat);
    GL.glDepthFunc(State.DrawsOverEqualDepth || IsFlat ? GL_LEQUAL : GL_LESS);
    // The nearest item is picked, also when it can be seen through.
    GL.glDepthMask(IsPicking() || (IsFlat ? !State.IsTransparent : State.WritesDepth));
    Switch(GL_CULL_FACE, !State.IsTwoSided);
    Switch(GL_POLYGON_OFFSET_FILL, !IsFlat && State.PolygonOffset != 0);
    GL.glPolygonOffset(float(State.PolygonOffset), float(State.PolygonOffset));
    GL.glLineWidth(std::max(1.0f, float(State.LineWidth * FFrame.PixelRatio)));
}

void TBatchDrawer::BindAtlas(const QImage& Atlas)
{
    if (FAtlasKey != Atlas.cacheKey()) {
        FAtlasKey = Atlas.cacheKey();
        FAtlas = std::make_unique<QOpenGLTexture>(Atlas, QOpenGLTexture::DontGenerateMipMaps);
        // Labels are drawn pixel by pixel.
        FAtlas->setMinMagFilters(QOpenGLTexture::Nearest, QOpenGLTexture::Nearest);
    }
    FAtlas->bind();
}

bool TBatchDrawer::IsLine(const TBatch& Batch) const
{
    return (Batch.Shape ? Batch.Shape(FFrame.Precision).Primitive : Batch.Primitive) == prLines;
}

std::array<float, 3> TBatchDrawer::ShapeScale(const TBatch& Batch) const
{
    const float Symbol = float(FFrame.SymbolDrawFactor);
    switch (Batch.ShapeUnit) {
    case suModel:
        return {1, 1, 1};
    case suSymbol:
        return {Symbol, Symbol, Symbol};
    case suSymbolAcross:
        return {Symbol, Symbol, 1};
    }
    return {};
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
        return 0xF0F0;
    case Qt::DotLine:
        return 0xCCCC;
    case Qt::DashDotLine:
        return 0xE4E4;
    case Qt::DashDotDotLine:
        return 0xEAEA;
    default:
        return 0xFFFF;
    }
}
