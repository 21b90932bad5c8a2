/*
 * Draws batches with shaders from vertex buffers that are filled on first use and then kept in the
 * batch's cache. Draw sets the state and uniforms, and then hands over to DrawShapes for instanced
 * unit shapes or to DrawPlain for batches with corners of their own. Flat triangles share corners
 * through an index buffer, with the colour and band range of a triangle stored at a single vertex;
 * this works only under the first-vertex convention that BeginFrame sets and EndFrame takes back.
 * Programs and shape meshes are kept by the drawer itself and serve all its batches.
 */
#include "render/gl/BufferDrawer.h"

#include "core/tasks/Tasks.h"
#include "render/batches/SharedCorners.h"
#include "render/gl/OpenGLErrors.h"

#include <QOpenGLContext>

#include <cmath>
#include <cstddef>

namespace {
constexpr GLenum FirstVertexConvention = 0x8E4D, LastVertexConvention = 0x8E4E;

QMatrix4x4 ToQt(const TMatrix4& Matrix)
{
    // QMatrix4x4 reads its array row by row, while the data here runs column by column as OpenGL
    // wants it.
    return QMatrix4x4(Matrix.ToFloat().data()).transposed();
}

// What a vertex of a shading gives the shader. The range counts only at the provoking vertex of a triangle.
struct TBandVertex
{
    float Coordinate, FirstTexel, LastTexel;
};

TRawVector<TBandVertex> BandVertices(const TPlotRecContourTris& Shading, std::span<const double> Values,
                                     std::span<const std::uint32_t> FirstCorners)
{
    constexpr int Grain = 20000;
    const TContourBands Bands = Shading.Bands();
    TRawVector<TBandVertex> Result(Values.size());
    // This pass has to come first, because it also sets the ranges of all vertices to 0, and the
    // second pass then fills in those of the first corners.
    ParallelFor(
        std::ssize(Values),
        [&](std::int64_t First, std::int64_t End) {
            for (std::int64_t Index = First; Index < End; ++Index)
                Result[Index] = {Bands.ShaderCoordinate(Values[Index]), 0, 0};
        },
        Grain);
    ParallelFor(
        std::ssize(FirstCorners),
        [&](std::int64_t First, std::int64_t End) {
            for (std::int64_t Index = First; Index < End; ++Index) {
                // The range depends on all three corner values of the triangle, yet it is stored
                // at one vertex only.
                const auto Range = Bands.RangeOf(Shading.CornerValues(Index));
                Result[FirstCorners[Index]].FirstTexel = float(Range.First);
                Result[FirstCorners[Index]].LastTexel = float(Range.Last);
            }
        },
        Grain);
    return Result;
}
} // namespace

TBufferDrawer::TBufferDrawer(QOpenGLContext& Context)
    : TBatchDrawer(Context),
      FProvokingVertex(reinterpret_cast<TProvokingVertex>(Context.getProcAddress("glProvokingVertex")))
{
    FArrays.create();
    // The maximum stays 1 if the driver leaves the query unanswered; wider lines are then drawn as
    // quads.
    float Range[2] = {1, 1};
    GL.glGetFloatv(GL_ALIASED_LINE_WIDTH_RANGE, Range);
    FMaxLineWidth = Range[1];
}

QOpenGLShaderProgram& TBufferDrawer::BindProgram(int Features)
{
    // A new combination of feature bits gets an empty entry here and is compiled once. If
    // compiling throws, the entry stays empty and the next call tries again.
    auto& Program = FPrograms[Features];
    if (!Program)
        Program = CreateShaderProgram(Features);
    Program->bind();
    return *Program;
}

void TBufferDrawer::BeginFrame(const TFrame& Frame)
{
    TBatchDrawer::BeginFrame(Frame);
    // The vertex array object holds the attribute settings that SetArray makes, so it must be
    // bound before the first of them.
    FArrays.bind();
    // Dashes are counted from the start of a line.
    FProvokingVertex(FirstVertexConvention);
}

void TBufferDrawer::EndFrame()
{
    // These settings belong to the vertex array object, so they are reset before it is released.
    for (int Attribute = 0; Attribute < ShaderAttributeCount; ++Attribute) {
        GL.glDisableVertexAttribArray(Attribute);
        GL.glVertexAttribDivisor(Attribute, 0);
    }
    GL.glBindBuffer(GL_ARRAY_BUFFER, 0);
    GL.glUseProgram(0);
    FArrays.release();
    // The last vertex is OpenGL's default, which other code in this context may count on.
    FProvokingVertex(LastVertexConvention);
}

// Uploads the values and leaves the buffer bound, which a SetArray directly after it relies on. A
// buffer that exists already is kept and gets new contents, as when BindBands fills it again. A
// failed check before or after the upload throws EGpuMemory, so that no draw call follows.
template <typename T> void TBufferDrawer::Fill(QOpenGLBuffer& Buffer, std::span<const T> Values)
{
    const auto CheckMemory = [] {
        if (!CheckGLError("DoRender"))
            throw EGpuMemory();
    };
    CheckMemory(); // drivers keep only the first error
    Buffer.create();
    Buffer.bind();
    // Not allocate(), whose size is an int.
    const GLenum Target =
        Buffer.type() == QOpenGLBuffer::IndexBuffer ? GL_ELEMENT_ARRAY_BUFFER : GL_ARRAY_BUFFER;
    GL.glBufferData(Target, qopengl_GLsizeiptr(Values.size_bytes()), Values.data(), GL_STATIC_DRAW);
    CheckMemory(); // drivers may crash when they draw from a buffer without memory
}

void TBufferDrawer::SetArray(TShaderAttribute Attribute, int Components, GLenum Type, int Stride,
                             std::size_t Offset, int Divisor)
{
    GL.glEnableVertexAttribArray(Attribute);
    // Bytes are normalized and floats are not: a colour byte of 255 reaches the shader as 1.
    GL.glVertexAttribPointer(Attribute, Components, Type, Type == GL_UNSIGNED_BYTE, Stride,
                             reinterpret_cast<const void*>(Offset));
    // A divisor of 0 moves on with each vertex, 1 with each instance.
    GL.glVertexAttribDivisor(Attribute, Divisor);
}

void TBufferDrawer::Draw(TBatch& Batch)
{
    const double Opacity = Batch.OpacityIn(FFrame);
    // An empty or fully faded batch costs no upload. DrawPlain also needs this test, as it may ask
    // for the colour of item 0.
    if (Batch.ItemCount() == 0 || Opacity == 0)
        return;
    SetState(Batch.State, Opacity);
    // Drivers round the width of a line, and then limit it.
    const float LineWidth =
        LosesLines() ? LineWidthInPixels(Batch.State) : std::round(LineWidthInPixels(Batch.State));
    // With a driver limit of 10 pixels, a width of 10.4 rounds to 10 and stays a line, while 12
    // becomes quads. Where lines get lost, quads are used at any width, also for picking.
    const bool HasLineQuads = IsLine(Batch) && (LosesLines() || (LineWidth > FMaxLineWidth && !IsPicking()));
    if (HasLineQuads) {
        // SetState has set both for the batch, but they act on triangles only. The quads that
        // stand for lines must escape them as real lines would.
        GL.glDisable(GL_CULL_FACE);
        GL.glDisable(GL_POLYGON_OFFSET_FILL);
    }
    // A solid pattern lets a dashed line be picked in its gaps too.
    const std::uint16_t Pattern = IsPicking() ? 0xFFFF : StipplePattern(Batch.State.LineStyle);
    const bool IsStippled = IsLine(Batch) && Pattern != 0xFFFF;
    const bool IsLit = this->IsLit(Batch);

    // The cast below holds only if the cache was made by this class, so a batch must not move to
    // another kind of drawer with its cache.
    if (!Batch.GpuCache)
        Batch.GpuCache = std::make_unique<TBuffers>();
    auto& Buffers = static_cast<TBuffers&>(*Batch.GpuCache);
    // This must precede BindProgram: whether the corners are shared, which selects sfFaceted, is
    // known only once the batch has been filled.
    if (!Batch.Shape && !Buffers.Vectors.isCreated())
        FillPlain(Batch, Buffers);

    QOpenGLShaderProgram& Program = BindProgram(
        (Batch.Shape ? sfShape : 0) | (IsLit ? sfLit : 0) | (IsPicking() ? sfId : 0) |
        (FFrame.Is3D ? 0 : sf2D) | (IsStippled ? sfStipple : 0) | (HasBands(Batch) ? sfBands : 0) |
        (IsLit && Buffers.HasSharedCorners() ? sfFaceted : 0) | (HasLineQuads ? sfLineQuads : 0));
    // The matrices are multiplied before ToQt rounds them to floats, so large translations that
    // cancel do so in full precision.
    Program.setUniformValue("u_Matrix",
                            ToQt(FFrame.View.Projection * FFrame.View.ModelViewFrom(Batch.Origin)));
    if (Batch.Shape) {
        const auto Scale = TShapeScale::Of(Batch.ShapeUnit, FFrame);
        Program.setUniformValue("u_Scale", Scale.Along, Scale.Across, Scale.MinWidth, Scale.MaxWidth);
    }
    if (IsLit) {
        Program.setUniformValue("u_Light", float(FFrame.Light.X), float(FFrame.Light.Y),
                                float(FFrame.Light.Z));
        Program.setUniformValue("u_AmbientDiffuse", float(FFrame.Ambient), float(FFrame.Diffuse));
    }
    if (IsPicking())
        Program.setUniformValue("u_FirstId", GLint(Batch.FirstId));
    if (!FFrame.Is3D)
        Program.setUniformValue("u_Depth", float(Batch.Depth), float(Batch.DepthPerOrder));
    if (HasBands(Batch))
        Program.setUniformValue("u_ZeroEdge", GLint(Batch.Shading->Bands().ZeroEdge()));
    if (IsStippled) {
        Program.setUniformValue("u_Pattern", GLint(Pattern));
        Program.setUniformValue("u_PixelRatio", float(FFrame.PixelRatio));
    }
    if (HasLineQuads)
        Program.setUniformValue("u_LineWidth", LineWidth);
    if (IsStippled || HasLineQuads)
        Program.setUniformValue("u_Size", float(FFrame.View.Width), float(FFrame.View.Height));

    if (Batch.Shape)
        DrawShapes(Batch, Buffers);
    else
        DrawPlain(Batch, Buffers);
}

void TBufferDrawer::FillPlain(const TBatch& Batch, TBuffers& Buffers)
{
    const bool HasNormals = Batch.HasNormalPerCorner();
    // Triangles that are flat go into fewer vertices plus an index buffer; everything else is
    // stored corner by corner as it is.
    if (Batch.Primitive == prTriangles && HasFlatTriangles(Batch)) {
        TSharedCorners Shared = ShareCorners(Batch);
        Fill(Buffers.Vectors, std::span<const float>(Shared.Vectors));
        if (HasNormals)
            Fill(Buffers.Normals, std::span<const float>(Shared.Normals));
        Fill(Buffers.Indices, std::span<const std::uint32_t>(Shared.Indices));
        // Three floats make a vertex. FillColors needs this count, because the shared vertices no
        // longer follow from the number of triangles.
        Buffers.CornerCount = Shared.Vectors.size() / 3;
        // Once this is not empty, HasSharedCorners is true, and with it the indexed path in
        // DrawPlain.
        Buffers.FirstCorners = Shared.FirstCorners();
        // The values stay in main memory, because BindBands needs them again when the bands
        // change.
        Buffers.Values = std::move(Shared.Values);
        return;
    }
    Fill(Buffers.Vectors, Batch.Vectors);
    if (HasNormals)
        Fill(Buffers.Normals, Batch.Normals);
}

void TBufferDrawer::FillColors(const TBatch& Batch, TBuffers& Buffers)
{
    if (!Buffers.HasSharedCorners()) {
        Fill(Buffers.Colors, std::span<const std::uint32_t>(CornerColors(Batch)));
        return;
    }
    // Vertices that are nobody's first corner keep 0, which is never seen under flat colouring.
    // For example, four vertices with the first corners 0 and 3 get the colours A, 0, 0, B.
    std::vector<std::uint32_t> Colors(Buffers.CornerCount);
    for (std::size_t Triangle = 0; Triangle < Buffers.FirstCorners.size(); ++Triangle)
        Colors[Buffers.FirstCorners[Triangle]] = Batch.ItemColor(Triangle);
    Fill(Buffers.Colors, std::span<const std::uint32_t>(Colors));
}

std::unique_ptr<QOpenGLTexture> TBufferDrawer::BindBands(const TPlotRecContourTris& Shading,
                                                         TBuffers& Buffers)
{
    Q_ASSERT(Buffers.HasSharedCorners()); // the triangles of a shading are flat
    // New bands change only these coordinates. The revision tells when to fill them again, while
    // vectors and indices stay on the GPU.
    if (!Buffers.TexCoords.isCreated() || Buffers.BandRevision != Shading.BandRevision()) {
        Fill(Buffers.TexCoords,
             std::span<const TBandVertex>(BandVertices(Shading, Buffers.Values, Buffers.FirstCorners)));
        Buffers.BandRevision = Shading.BandRevision();
    }
    Buffers.TexCoords.bind();
    // The three floats are the members of TBandVertex: coordinate, first texel and last texel.
    SetArray(atTexCoord, 3, GL_FLOAT, 0);
    return BindLookupTexture(Shading.Bands().Texels());
}

void TBufferDrawer::DrawPlain(const TBatch& Batch, TBuffers& Buffers)
{
    // Held in a variable until the end of the method; a dropped result would delete the texture
    // before the draw call.
    const auto LookupTexture = HasBands(Batch) ? BindBands(*Batch.Shading, Buffers) : nullptr;
    Buffers.Vectors.bind();
    SetArray(atVector, 3, GL_FLOAT, 0);
    if (Buffers.Normals.isCreated()) {
        Buffers.Normals.bind();
        SetArray(atNormal, 3, GL_FLOAT, 0);
    } else {
        // With the array off, the shader reads the constant value of the attribute, which is the
        // one normal that the whole batch shares.
        GL.glDisableVertexAttribArray(atNormal);
        if (Batch.Normals.size() == 3)
            GL.glVertexAttrib3fv(atNormal, Batch.Normals.data());
    }

    if (Batch.Colors.size() > 1 && !IsPicking()) {
        // Colours are uploaded only when an image needs them. Picking gets its ids from u_FirstId
        // instead.
        if (!Buffers.Colors.isCreated())
            FillColors(Batch, Buffers);
        Buffers.Colors.bind();
        SetArray(atColor, 4, GL_UNSIGNED_BYTE, 0);
    } else {
        const std::uint32_t Color = Batch.ItemColor(0);
        GL.glDisableVertexAttribArray(atColor);
        // Red is the lowest byte and alpha the highest: 0xFF0000FF gives 1, 0, 0, 1, an opaque
        // red.
        GL.glVertexAttrib4f(atColor, (Color & 255) / 255.0f, (Color >> 8 & 255) / 255.0f,
                            (Color >> 16 & 255) / 255.0f, (Color >> 24) / 255.0f);
    }
    const GLenum Primitive = DrawMode(Batch.Primitive);
    if (Buffers.HasSharedCorners()) {
        Buffers.Indices.bind();
        // The null pointer is an offset of 0 into the bound index buffer, not an address.
        GL.glDrawElements(Primitive, GLsizei(3 * Buffers.FirstCorners.size()), GL_UNSIGNED_INT, nullptr);
    } else
        GL.glDrawArrays(Primitive, 0, GLsizei(Batch.Vectors.size() / 3));
    // BindBands may have switched this array on. Left on, it would feed the next batch from a
    // buffer that belongs to this one.
    GL.glDisableVertexAttribArray(atTexCoord);
}

void TBufferDrawer::DrawShapes(const TBatch& Batch, TBuffers& Buffers)
{
    const TUnitShape& Shape = Batch.Shape(FFrame.Precision);
    // Meshes are known by their address and uploaded once, so a shape must keep its address and
    // its contents for as long as this drawer lives.
    auto [Found, IsNew] = FShapes.try_emplace(&Shape);
    TShapeBuffers& ShapeBuffers = Found->second;
    if (IsNew) {
        Fill(ShapeBuffers.Vectors, std::span<const float>(Shape.Vectors));
        if (!Shape.Normals.empty())
            Fill(ShapeBuffers.Normals, std::span<const float>(Shape.Normals));
        Fill(ShapeBuffers.Indices, std::span<const std::uint32_t>(Shape.Indices));
    }
    ShapeBuffers.Vectors.bind();
    SetArray(atVector, 3, GL_FLOAT, 0);
    if (ShapeBuffers.Normals.isCreated()) {
        ShapeBuffers.Normals.bind();
        SetArray(atNormal, 3, GL_FLOAT, 0);
    } else
        GL.glDisableVertexAttribArray(atNormal);

    // For a batch with a shape, this buffer holds the instance records instead of corners.
    if (!Buffers.Vectors.isCreated())
        Fill(Buffers.Vectors, Batch.Instances);
    Buffers.Vectors.bind();
    constexpr int Stride = sizeof(TSymbolInstance);
    // Place, colour and size lie interleaved in one record, so they share the stride and differ in
    // their offset. The divisor of 1 makes all corners of a shape read the same record.
    SetArray(atPlace, 3, GL_FLOAT, Stride, offsetof(TSymbolInstance, X), 1);
    SetArray(atColor, 4, GL_UNSIGNED_BYTE, Stride, offsetof(TSymbolInstance, RGBA), 1);
    if (Batch.ShapeUnit == suOneSymbol)
        GL.glVertexAttrib1f(atSize, 1);
    else
        SetArray(atSize, 1, GL_FLOAT, Stride, offsetof(TSymbolInstance, RelativeSize), 1);

    constexpr TShaderAttribute AxisAttributes[] = {atAxisX, atAxisY, atAxisZ};
    if (!Batch.Axes.empty()) {
        if (!Buffers.Axes.isCreated())
            Fill(Buffers.Axes, Batch.Axes);
        Buffers.Axes.bind();
        // Each axis is three floats, so the second starts at byte 12 and the third at byte 24.
        for (int Axis = 0; Axis < 3; ++Axis)
            SetArray(AxisAttributes[Axis], 3, GL_FLOAT, sizeof(TShapeAxes), Axis * 3 * sizeof(float), 1);
    } else
        for (int Axis = 0; Axis < 3; ++Axis) {
            GL.glDisableVertexAttribArray(AxisAttributes[Axis]);
            // Without axes of its own, the shape keeps the coordinate axes: the comparisons give
            // 1, 0, 0, then 0, 1, 0, then 0, 0, 1.
            GL.glVertexAttrib3f(AxisAttributes[Axis], Axis == 0, Axis == 1, Axis == 2);
        }

    ShapeBuffers.Indices.bind();
    GL.glDrawElementsInstanced(DrawMode(Shape.Primitive), GLsizei(Shape.Indices.size()), GL_UNSIGNED_INT,
                               nullptr, GLsizei(Batch.Instances.size()));
    // DrawPlain does not touch the place, size and axis arrays, so they must be off before the
    // next batch.
    for (TShaderAttribute Attribute : {atColor, atPlace, atSize, atAxisX, atAxisY, atAxisZ}) {
        GL.glDisableVertexAttribArray(Attribute);
        GL.glVertexAttribDivisor(Attribute, 0);
    }
}

void TBufferDrawer::DrawLabels(const TBatchState& State, std::span<const float> Vectors,
                               std::span<const float> TexCoords, std::span<const std::uint32_t> Ids,
                               const QImage& Atlas)
{
    SetState(State);
    BindAtlas(Atlas);
    QOpenGLShaderProgram& Program = BindProgram(sfAtlas | (IsPicking() ? sfId : 0));
    // With near 0 and far -1, an orthographic matrix turns z into 2 z - 1, so a z from 0 to 1 is
    // itself the window depth.
    Program.setUniformValue("u_Matrix",
                            ToQt(TMatrix4::Ortho(0, FFrame.View.Width, 0, FFrame.View.Height, 0, -1)));
    // Labels are not cached: these buffers are filled at each call and freed on return.
    TBuffers Buffers;
    GL.glDisableVertexAttribArray(atNormal);
    // SetArray reads the buffer bound last, so each Fill must stay directly before its SetArray.
    Fill(Buffers.TexCoords, TexCoords);
    SetArray(atTexCoord, 2, GL_FLOAT, 0);
    Fill(Buffers.Vectors, Vectors);
    SetArray(atVector, 3, GL_FLOAT, 0);
    if (IsPicking()) {
        Fill(Buffers.Colors, Ids);
        SetArray(atColor, 4, GL_UNSIGNED_BYTE, 0);
    } else
        GL.glDisableVertexAttribArray(atColor);
    GL.glDrawArrays(GL_TRIANGLES, 0, GLsizei(Vectors.size() / 3));
}
