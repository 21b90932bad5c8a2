#pragma once

#include "render/gl/BatchDrawer.h"

#include <QOpenGLBuffer>
#include <QOpenGLShaderProgram>
#include <QOpenGLVertexArrayObject>

#include <map>

// Levels 5 and 6: what is drawn lies in buffers on the card; a picture costs a few calls per batch.
class TBufferDrawer : public TBatchDrawer
{
public:
    explicit TBufferDrawer(QOpenGLContext& Context);

    void BeginFrame(const TFrame& Frame) override;
    void Draw(TBatch& Batch) override;
    void DrawPictures(const TBatchState& State, std::span<const float> Vectors,
                      std::span<const float> TexCoords, std::span<const std::uint32_t> Ids,
                      const QImage& Atlas) override;
    void EndFrame() override;

private:
    enum TAttribute {
        atVector,
        atNormal,
        atColor,
        atPlace,
        atSize,
        atAxisX,
        atAxisY,
        atAxisZ,
        AttributeCount
    };
    enum TProgramPart {
        ppShape = 1,
        ppLit = 2,
        ppId = 4,
        ppPicture = 8,
        ppFlat = 16,
        ppStipple = 32,
        ppFaceted = 64
    };

    struct TBuffers : TKeptOnCard
    {
        QOpenGLBuffer Vectors, Normals, Colors, Axes, Indices{QOpenGLBuffer::IndexBuffer};
        std::uint32_t ColorRevision = 0;
        // With shared corners, the one that has the colour and normal of each triangle.
        std::vector<std::uint32_t> FirstCorners;
        std::size_t CornerCount = 0;
        bool HasSharedCorners() const { return !FirstCorners.empty(); }
    };
    struct TShapeBuffers
    {
        QOpenGLBuffer Vectors, Normals, Indices{QOpenGLBuffer::IndexBuffer};
    };

    QOpenGLShaderProgram& Program(int Parts);
    template <typename T> void Fill(QOpenGLBuffer& Buffer, std::span<const T> Values);
    // Reads the attribute from the buffer that is bound.
    void SetArray(TAttribute Attribute, int Components, GLenum Type, int Stride, std::size_t Offset = 0,
                  int Divisor = 0);
    void FillPlain(const TBatch& Batch, TBuffers& Buffers);
    void FillColors(const TBatch& Batch, TBuffers& Buffers);
    void DrawPlain(const TBatch& Batch, TBuffers& Buffers);
    void DrawShapes(const TBatch& Batch, TBuffers& Buffers);

    using TProvokingVertex = void(QOPENGLF_APIENTRYP)(GLenum);
    TProvokingVertex FProvokingVertex;
    std::map<int, std::unique_ptr<QOpenGLShaderProgram>> FPrograms;
    std::map<const TUnitShape*, TShapeBuffers> FShapes;
    QOpenGLVertexArrayObject FArrays;
};
