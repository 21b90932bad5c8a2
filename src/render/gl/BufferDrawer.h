#pragma once

#include "render/gl/BatchDrawer.h"
#include "render/gl/Shaders.h"

#include <QOpenGLBuffer>
#include <QOpenGLVertexArrayObject>

#include <map>

// Levels 5 and 6: geometry stays in buffer objects on the GPU; a frame costs a few calls per batch.
class TBufferDrawer : public TBatchDrawer
{
public:
    explicit TBufferDrawer(QOpenGLContext& Context);

    void BeginFrame(const TFrame& Frame) override;
    void Draw(TBatch& Batch) override;
    void DrawLabels(const TBatchState& State, std::span<const float> Vectors,
                    std::span<const float> TexCoords, std::span<const std::uint32_t> Ids,
                    const QImage& Atlas) override;
    void EndFrame() override;

private:
    struct TBuffers : TGpuCache
    {
        QOpenGLBuffer Vectors, Normals, Colors, TexCoords, Axes, Indices{QOpenGLBuffer::IndexBuffer};
        std::uint32_t BandRevision = 0;
        // With shared corners: the vertex that has the colour and normal of each triangle, and the value of
        // each vertex of a shading.
        TRawVector<std::uint32_t> FirstCorners;
        TRawVector<double> Values;
        std::size_t CornerCount = 0;
        bool HasSharedCorners() const { return !FirstCorners.empty(); }
    };
    struct TShapeBuffers
    {
        QOpenGLBuffer Vectors, Normals, Indices{QOpenGLBuffer::IndexBuffer};
    };

    QOpenGLShaderProgram& BindProgram(int Features);
    template <typename T> void Fill(QOpenGLBuffer& Buffer, std::span<const T> Values);
    // Reads the attribute from the buffer that is bound.
    void SetArray(TShaderAttribute Attribute, int Components, GLenum Type, int Stride, std::size_t Offset = 0,
                  int Divisor = 0);
    void FillPlain(const TBatch& Batch, TBuffers& Buffers);
    void FillColors(const TBatch& Batch, TBuffers& Buffers);
    // Returns the bound lookup texture.
    std::unique_ptr<QOpenGLTexture> BindBands(const TPlotRecContourTris& Shading, TBuffers& Buffers);
    void DrawPlain(const TBatch& Batch, TBuffers& Buffers);
    void DrawShapes(const TBatch& Batch, TBuffers& Buffers);

    using TProvokingVertex = void(QOPENGLF_APIENTRYP)(GLenum);
    TProvokingVertex FProvokingVertex;
    float FMaxLineWidth; // of the driver, in pixels
    std::map<int, std::unique_ptr<QOpenGLShaderProgram>> FPrograms;
    std::map<const TUnitShape*, TShapeBuffers> FShapes;
    QOpenGLVertexArrayObject FArrays;
};
