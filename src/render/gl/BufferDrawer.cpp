#include "render/gl/BufferDrawer.h"

#include "platform/SvkException.h"
#include "render/batches/SharedCorners.h"

#include <QOpenGLContext>

#include <cstddef>

namespace {
// One source for all programs; #defines switch on what a program needs. Light falls from one direction, so
// everything is computed in the axes of the model.
constexpr char VertexSource[] = R"(
in vec3 a_Vector;
in vec3 a_Normal;
in vec4 a_Color;
uniform mat4 u_Matrix;
flat out vec4 v_Color;

#ifdef SHAPE
in vec3 a_Place;
in float a_Size;
in vec3 a_AxisX;
in vec3 a_AxisY;
in vec3 a_AxisZ;
uniform vec3 u_Scale;
flat out int v_Instance;
#endif
#ifdef LIT
uniform vec3 u_Light;
FACET out float v_Light;
#endif
#ifdef PICTURE
out vec2 v_TexCoord;
#endif
#ifdef FLAT
uniform vec2 u_Depth; // of order 0, and per order
#endif
#ifdef STIPPLE
uniform vec2 u_Size;
flat out vec2 v_LineStart;
#endif

void main()
{
    vec3 Place = a_Vector;
    vec3 Normal = a_Normal;
#ifdef SHAPE
    vec3 Scale = u_Scale * a_Size;
    vec3 X = Scale.x * a_AxisX, Y = Scale.y * a_AxisY, Z = Scale.z * a_AxisZ;
    Place = a_Place + mat3(X, Y, Z) * a_Vector;
    Normal = normalize(mat3(cross(Y, Z), cross(Z, X), cross(X, Y)) * a_Normal);
    v_Instance = gl_InstanceID;
#endif
    gl_Position = u_Matrix * vec4(Place, 1.0);
#ifdef FLAT
#ifdef SHAPE
    float Order = a_Place.z;
#else
    float Order = a_Vector.z;
#endif
    gl_Position.z = (2.0 * (u_Depth.x + u_Depth.y * Order) - 1.0) * gl_Position.w;
#endif
    v_Color = a_Color;
#ifdef LIT
    v_Light = dot(Normal, u_Light);
#endif
#ifdef PICTURE
    v_TexCoord = a_Normal.xy;
#endif
#ifdef STIPPLE
    v_LineStart = (gl_Position.xy / gl_Position.w * 0.5 + 0.5) * u_Size;
#endif
}
)";

constexpr char FragmentSource[] = R"(
flat in vec4 v_Color;
out vec4 o_Color;

#ifdef SHAPE
flat in int v_Instance;
#endif
#ifdef ID
uniform int u_FirstId;
#endif
#ifdef LIT
uniform vec2 u_AmbientDiffuse;
FACET in float v_Light;
#endif
#ifdef PICTURE
uniform sampler2D u_Atlas;
in vec2 v_TexCoord;
#endif
#ifdef STIPPLE
uniform int u_Pattern;
uniform float u_PixelRatio;
flat in vec2 v_LineStart;
#endif

void main()
{
#ifdef STIPPLE
    vec2 Along = abs(gl_FragCoord.xy - v_LineStart) / u_PixelRatio;
    if ((u_Pattern >> (int(max(Along.x, Along.y)) & 15) & 1) == 0)
        discard;
#endif
    o_Color = v_Color;
#ifdef PICTURE
    vec4 Color = texture(u_Atlas, v_TexCoord);
    if (Color.a < 0.0625)
        discard;
#ifndef ID
    o_Color = Color;
#endif
#elif defined ID
#ifdef SHAPE
    int Id = u_FirstId + v_Instance;
#else
    int Id = u_FirstId + gl_PrimitiveID;
#endif
    o_Color = vec4(Id & 255, Id >> 8 & 255, Id >> 16 & 255, Id >> 24 & 255) / 255.0;
#elif defined LIT
    float Light = gl_FrontFacing ? v_Light : -v_Light;
    o_Color.rgb *= u_AmbientDiffuse.x + u_AmbientDiffuse.y * max(Light, 0.0);
#endif
}
)";

constexpr GLenum FirstVertexConvention = 0x8E4D, LastVertexConvention = 0x8E4E;

constexpr const char* PartNames[] = {"SHAPE", "LIT", "ID", "PICTURE", "FLAT", "STIPPLE"};
constexpr const char* AttributeNames[] = {"a_Vector", "a_Normal", "a_Color", "a_Place",
                                          "a_Size",   "a_AxisX",  "a_AxisY", "a_AxisZ"};

QMatrix4x4 ToQt(const TMatrix4& Matrix)
{
    return QMatrix4x4(Matrix.ToFloat().data()).transposed();
}

class EShader : public ESvkException
{
    using ESvkException::ESvkException;
};
} // namespace

TBufferDrawer::TBufferDrawer(QOpenGLContext& Context)
    : TBatchDrawer(Context),
      FProvokingVertex(reinterpret_cast<TProvokingVertex>(Context.getProcAddress("glProvokingVertex")))
{
    FArrays.create();
}

QOpenGLShaderProgram& TBufferDrawer::Program(int Parts)
{
    auto& Program = FPrograms[Parts];
    if (Program)
        return *Program;
    QByteArray Head = "#version 150\n";
    // With shared corners only the first one has the normal of the triangle.
    Head += Parts & ppFaceted ? "#define FACET flat\n" : "#define FACET\n";
    for (int Part = 0; Part < int(std::size(PartNames)); ++Part)
        if (Parts & 1 << Part)
            Head += QByteArray("#define ") + PartNames[Part] + "\n";
    auto Result = std::make_unique<QOpenGLShaderProgram>();
    for (int Attribute = 0; Attribute < AttributeCount; ++Attribute)
        Result->bindAttributeLocation(AttributeNames[Attribute], Attribute);
    if (!Result->addShaderFromSourceCode(QOpenGLShader::Vertex, Head + VertexSource) ||
        !Result->addShaderFromSourceCode(QOpenGLShader::Fragment, Head + FragmentSource) || !Result->link())
        throw EShader(Result->log());
    Program = std::move(Result);
    return *Program;
}

void TBufferDrawer::BeginFrame(const TFrame& Frame)
{
    FFrame = Frame;
    FArrays.bind();
    // Dashes are counted from the start of a line.
    FProvokingVertex(FirstVertexConvention);
}

void TBufferDrawer::EndFrame()
{
    for (int Attribute = 0; Attribute < AttributeCount; ++Attribute) {
        GL.glDisableVertexAttribArray(Attribute);
        GL.glVertexAttribDivisor(Attribute, 0);
    }
    GL.glBindBuffer(GL_ARRAY_BUFFER, 0);
    GL.glUseProgram(0);
    FArrays.release();
    FProvokingVertex(LastVertexConvention);
}

template <typename T> void TBufferDrawer::Fill(QOpenGLBuffer& Buffer, std::span<const T> Values)
{
    Buffer.create();
    Buffer.bind();
    // Not through allocate(), which counts in int.
    const GLenum Target =
        Buffer.type() == QOpenGLBuffer::IndexBuffer ? GL_ELEMENT_ARRAY_BUFFER : GL_ARRAY_BUFFER;
    GL.glBufferData(Target, qopengl_GLsizeiptr(Values.size_bytes()), Values.data(), GL_STATIC_DRAW);
}

void TBufferDrawer::SetArray(TAttribute Attribute, int Components, GLenum Type, int Stride,
                             std::size_t Offset, int Divisor)
{
    GL.glEnableVertexAttribArray(Attribute);
    GL.glVertexAttribPointer(Attribute, Components, Type, Type == GL_UNSIGNED_BYTE, Stride,
                             reinterpret_cast<const void*>(Offset));
    GL.glVertexAttribDivisor(Attribute, Divisor);
}

void TBufferDrawer::Draw(TBatch& Batch)
{
    if (Batch.ItemCount() == 0)
        return;
    SetState(Batch.State);
    const std::uint16_t Pattern = IsPicking() ? 0xFFFF : StipplePattern(Batch.State.LineStyle);
    const bool IsStippled = IsLine(Batch) && Pattern != 0xFFFF;
    const bool IsLit = this->IsLit(Batch);

    if (!Batch.Kept)
        Batch.Kept = std::make_unique<TBuffers>();
    auto& Buffers = static_cast<TBuffers&>(*Batch.Kept);
    if (!Batch.Shape && !Buffers.Vectors.isCreated())
        FillPlain(Batch, Buffers);

    QOpenGLShaderProgram& Program =
        this->Program((Batch.Shape ? ppShape : 0) | (IsLit ? ppLit : 0) | (IsPicking() ? ppId : 0) |
                      (FFrame.Is3D ? 0 : ppFlat) | (IsStippled ? ppStipple : 0) |
                      (IsLit && Buffers.HasSharedCorners() ? ppFaceted : 0));
    Program.bind();
    Program.setUniformValue("u_Matrix",
                            ToQt(FFrame.View.Projection * FFrame.View.ModelViewFrom(Batch.Origin)));
    if (Batch.Shape) {
        const auto Scale = ShapeScale(Batch);
        Program.setUniformValue("u_Scale", Scale[0], Scale[1], Scale[2]);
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
    if (IsStippled) {
        Program.setUniformValue("u_Pattern", GLint(Pattern));
        Program.setUniformValue("u_PixelRatio", float(FFrame.PixelRatio));
        Program.setUniformValue("u_Size", float(FFrame.View.Width), float(FFrame.View.Height));
    }

    if (Batch.Shape)
        DrawShapes(Batch, Buffers);
    else
        DrawPlain(Batch, Buffers);
}

void TBufferDrawer::FillPlain(const TBatch& Batch, TBuffers& Buffers)
{
    const bool HasNormals = Batch.HasNormalPerCorner();
    if (Batch.Primitive == prTriangles && HasFlatTriangles(Batch)) {
        TSharedCorners Shared = ShareCorners(Batch);
        Fill(Buffers.Vectors, std::span<const float>(Shared.Vectors));
        if (HasNormals)
            Fill(Buffers.Normals, std::span<const float>(Shared.Normals));
        Fill(Buffers.Indices, std::span<const std::uint32_t>(Shared.Indices));
        Buffers.CornerCount = Shared.Vectors.size() / 3;
        Buffers.FirstCorners = Shared.FirstCorners();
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
    std::vector<std::uint32_t> Colors(Buffers.CornerCount);
    for (std::size_t Triangle = 0; Triangle < Buffers.FirstCorners.size(); ++Triangle)
        Colors[Buffers.FirstCorners[Triangle]] = Batch.ItemColor(Triangle);
    Fill(Buffers.Colors, std::span<const std::uint32_t>(Colors));
}

void TBufferDrawer::DrawPlain(const TBatch& Batch, TBuffers& Buffers)
{
    Buffers.Vectors.bind();
    SetArray(atVector, 3, GL_FLOAT, 0);
    if (Buffers.Normals.isCreated()) {
        Buffers.Normals.bind();
        SetArray(atNormal, 3, GL_FLOAT, 0);
    } else {
        GL.glDisableVertexAttribArray(atNormal);
        if (Batch.Normals.size() == 3)
            GL.glVertexAttrib3fv(atNormal, Batch.Normals.data());
    }

    if (Batch.Colors.size() > 1 && !IsPicking()) {
        const std::uint32_t Revision = Batch.ColorRevision ? *Batch.ColorRevision : 0;
        if (!Buffers.Colors.isCreated() || Buffers.ColorRevision != Revision)
            FillColors(Batch, Buffers);
        Buffers.ColorRevision = Revision;
        Buffers.Colors.bind();
        SetArray(atColor, 4, GL_UNSIGNED_BYTE, 0);
    } else {
        const std::uint32_t Color = Batch.ItemColor(0);
        GL.glDisableVertexAttribArray(atColor);
        GL.glVertexAttrib4f(atColor, (Color & 255) / 255.0f, (Color >> 8 & 255) / 255.0f,
                            (Color >> 16 & 255) / 255.0f, (Color >> 24) / 255.0f);
    }
    const GLenum Primitive = DrawMode(Batch.Primitive);
    if (Buffers.HasSharedCorners()) {
        Buffers.Indices.bind();
        GL.glDrawElements(Primitive, GLsizei(3 * Buffers.FirstCorners.size()), GL_UNSIGNED_INT, nullptr);
    } else
        GL.glDrawArrays(Primitive, 0, GLsizei(Batch.Vectors.size() / 3));
}

void TBufferDrawer::DrawShapes(const TBatch& Batch, TBuffers& Buffers)
{
    const TUnitShape& Shape = Batch.Shape(FFrame.Precision);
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

    if (!Buffers.Vectors.isCreated())
        Fill(Buffers.Vectors, Batch.Instances);
    Buffers.Vectors.bind();
    constexpr int Stride = sizeof(TSymbolInstance);
    SetArray(atPlace, 3, GL_FLOAT, Stride, offsetof(TSymbolInstance, X), 1);
    SetArray(atColor, 4, GL_UNSIGNED_BYTE, Stride, offsetof(TSymbolInstance, RGBA), 1);
    SetArray(atSize, 1, GL_FLOAT, Stride, offsetof(TSymbolInstance, RelativeSize), 1);

    constexpr TAttribute AxisAttributes[] = {atAxisX, atAxisY, atAxisZ};
    if (!Batch.Axes.empty()) {
        if (!Buffers.Axes.isCreated())
            Fill(Buffers.Axes, Batch.Axes);
        Buffers.Axes.bind();
        for (int Axis = 0; Axis < 3; ++Axis)
            SetArray(AxisAttributes[Axis], 3, GL_FLOAT, sizeof(TShapeAxes), Axis * 3 * sizeof(float), 1);
    } else
        for (int Axis = 0; Axis < 3; ++Axis) {
            GL.glDisableVertexAttribArray(AxisAttributes[Axis]);
            GL.glVertexAttrib3f(AxisAttributes[Axis], Axis == 0, Axis == 1, Axis == 2);
        }

    ShapeBuffers.Indices.bind();
    GL.glDrawElementsInstanced(DrawMode(Shape.Primitive), GLsizei(Shape.Indices.size()), GL_UNSIGNED_INT,
                               nullptr, GLsizei(Batch.Instances.size()));
    for (TAttribute Attribute : {atColor, atPlace, atSize, atAxisX, atAxisY, atAxisZ}) {
        GL.glDisableVertexAttribArray(Attribute);
        GL.glVertexAttribDivisor(Attribute, 0);
    }
}

void TBufferDrawer::DrawPictures(const TBatchState& State, std::span<const float> Vectors,
                                 std::span<const float> TexCoords, std::span<const std::uint32_t> Ids,
                                 const QImage& Atlas)
{
    SetState(State);
    BindAtlas(Atlas);
    QOpenGLShaderProgram& Program = this->Program(ppPicture | (IsPicking() ? ppId : 0));
    Program.bind();
    Program.setUniformValue("u_Matrix",
                            ToQt(TMatrix4::Ortho(0, FFrame.View.Width, 0, FFrame.View.Height, 0, -1)));
    TBuffers Buffers;
    Fill(Buffers.Normals, TexCoords);
    SetArray(atNormal, 2, GL_FLOAT, 0);
    Fill(Buffers.Vectors, Vectors);
    SetArray(atVector, 3, GL_FLOAT, 0);
    if (IsPicking()) {
        Fill(Buffers.Colors, Ids);
        SetArray(atColor, 4, GL_UNSIGNED_BYTE, 0);
    } else
        GL.glDisableVertexAttribArray(atColor);
    GL.glDrawArrays(GL_TRIANGLES, 0, GLsizei(Vectors.size() / 3));
}
