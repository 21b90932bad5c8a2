#pragma once

#include "render/batches/Batch.h"

#include <QImage>
#include <QOpenGLExtraFunctions>
#include <QOpenGLTexture>

#include <memory>

// An OpenGL backend. There are six hardware levels, and all give the same image, except that only the last
// two draw lines wider than the driver does:
//     1  immediate mode
//     2  the same, compiled into display lists
//     3  client-side vertex arrays
//     4  the same, compiled into display lists
//     5  buffer objects and shaders; 6 is the same
// A drawer belongs to one context, which must be current in every call and in the destructor.
class TBatchDrawer
{
public:
    static std::unique_ptr<TBatchDrawer> Create(int HardwareLevel);
    virtual ~TBatchDrawer() = default;

    virtual void BeginFrame(const TFrame& Frame);
    // Sets the camera for what is drawn from here on.
    void SetView(const TViewTransform& View) { FFrame.View = View; }
    // Fills the batch's GPU cache on first use.
    virtual void Draw(TBatch& Batch) = 0;
    // Draws triangles textured from an RGBA8888 atlas: x, y, z per corner in window coordinates, and texture
    // coordinates from 0 to 1. For picking, Ids has one per corner: its highest byte is 255, and it replaces
    // every texel that is not transparent.
    virtual void DrawLabels(const TBatchState& State, std::span<const float> Vectors,
                            std::span<const float> TexCoords, std::span<const std::uint32_t> Ids,
                            const QImage& Atlas) = 0;
    virtual void EndFrame() = 0;

protected:
    explicit TBatchDrawer(QOpenGLContext& Context);

    // Blending, depth, culling and line width, which work alike at every level.
    void SetState(const TBatchState& State, double Opacity = 1);
    void SetEnabled(GLenum Capability, bool IsOn)
    {
        IsOn ? GL.glEnable(Capability) : GL.glDisable(Capability);
    }
    float LineWidthInPixels(const TBatchState& State) const;
    void BindAtlas(const QImage& Atlas);
    bool IsPicking() const { return FFrame.Quality == rqPicking; }
    bool IsLine(const TBatch& Batch) const;
    bool IsLit(const TBatch& Batch) const { return Batch.State.IsLit && !IsLine(Batch) && !IsPicking(); }
    bool HasBands(const TBatch& Batch) const { return Batch.Shading && !IsPicking(); }
    // With multisampling, Mesa's software rasterizer drops the part of a line that overhangs the border
    // between two of its 64-pixel tiles. Triangles are not affected.
    bool LosesLines() const { return FLosesLines; }
    // The RGBA colour of the item, or its id when picking.
    std::uint32_t ColorOrId(const TBatch& Batch, std::size_t Item) const
    {
        return IsPicking() ? Batch.FirstId + std::uint32_t(Item) : Batch.ItemColor(Item);
    }
    // The same for all corners of a batch without a shape.
    std::vector<std::uint32_t> CornerColors(const TBatch& Batch) const;

    QOpenGLExtraFunctions& GL;
    TFrame FFrame;

private:
    std::unique_ptr<QOpenGLTexture> FAtlas;
    qint64 FAtlasKey = 0; // cache key of the image it was built from
    bool FIsSoftware;
    bool FLosesLines = false;
};

constexpr GLenum DrawMode(TPrimitive Primitive)
{
    return Primitive == prTriangles ? GL_TRIANGLES : GL_LINES;
}
// The 16-bit pattern of a pen, a bit per pixel.
std::uint16_t StipplePattern(Qt::PenStyle Style);
// Uploads RGBA texels as a 1D texture with the nearest filter, and binds it.
std::unique_ptr<QOpenGLTexture> BindLookupTexture(std::span<const std::uint32_t> Texels);
