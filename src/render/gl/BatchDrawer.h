#pragma once

#include "render/batches/Batch.h"
#include "render/batches/Frame.h"

#include <QImage>
#include <QOpenGLExtraFunctions>
#include <QOpenGLTexture>

#include <array>
#include <memory>

// One way to the graphics card. There are six levels, and all give the same picture:
//     1  every corner sent by itself, for whatever calls itself OpenGL
//     2  the same, recorded once and replayed
//     3  arrays sent with every picture
//     4  the same, recorded once and replayed
//     5  arrays kept on the card and drawn with shaders; 6 is the same
// A drawer belongs to one context, which is current in every call and when the drawer ends.
class TBatchDrawer
{
public:
    static std::unique_ptr<TBatchDrawer> Create(int HardwareLevel);
    virtual ~TBatchDrawer() = default;

    virtual void BeginFrame(const TFrame& Frame) = 0;
    // What is drawn from here on is seen like this.
    void SetView(const TViewTransform& View) { FFrame.View = View; }
    // Fills and uses what the batch keeps on the card.
    virtual void Draw(TBatch& Batch) = 0;
    // Triangles cut from a picture, in window coordinates: x, y, z per corner, and the corner's place in the
    // picture from 0 to 1. The picture's format is RGBA8888. For picking, Ids has one per corner: its highest
    // byte is 255, and it replaces every colour that is not transparent.
    virtual void DrawPictures(const TBatchState& State, std::span<const float> Vectors,
                              std::span<const float> TexCoords, std::span<const std::uint32_t> Ids,
                              const QImage& Atlas) = 0;
    virtual void EndFrame() = 0;

protected:
    explicit TBatchDrawer(QOpenGLContext& Context);

    // Blending, depth, culling and line width, which work alike at every level.
    void SetState(const TBatchState& State);
    void BindAtlas(const QImage& Atlas);
    bool IsPicking() const { return FFrame.Quality == rqPicking; }
    bool IsLine(const TBatch& Batch) const;
    bool IsLit(const TBatch& Batch) const { return Batch.State.IsLit && !IsLine(Batch) && !IsPicking(); }
    // Four bytes of colour: of the item, or its id when picking.
    std::uint32_t ColorOrId(const TBatch& Batch, std::size_t Item) const
    {
        return IsPicking() ? Batch.FirstId + std::uint32_t(Item) : Batch.ItemColor(Item);
    }
    // The same for all corners of plain geometry.
    std::vector<std::uint32_t> CornerColors(const TBatch& Batch) const;
    // What the unit axes of the batch's shape are multiplied by.
    std::array<float, 3> ShapeScale(const TBatch& Batch) const;

    QOpenGLExtraFunctions& GL;
    TFrame FFrame;

private:
    std::unique_ptr<QOpenGLTexture> FAtlas;
    qint64 FAtlasKey = 0; // of the image it was made from
};

// The card's name for it.
constexpr GLenum DrawMode(TPrimitive Primitive)
{
    return Primitive == prTriangles ? GL_TRIANGLES : GL_LINES;
}
// The 16-bit pattern of a pen, a bit per pixel.
std::uint16_t StipplePattern(Qt::PenStyle Style);
