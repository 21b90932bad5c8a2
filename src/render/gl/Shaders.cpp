/*
 * Builds shader programs from shared sources, in which a define for each bit of Features switches
 * parts on. The vertex stage places the vertex and passes on colour, light or texel, and the
 * fragment stage turns them into a colour or an id. With LINE_QUADS a geometry stage sits between
 * them, and the vertex outputs are renamed with g_ so that it can pass them on under the v_ names.
 * Compiling and linking happen in CreateShaderProgram, which needs a current context.
 */
#include "render/gl/Shaders.h"

#include "platform/SvkException.h"

namespace {
// The light is directional, so everything is computed in the axes of the model.
constexpr char VertexSource[] = R"(
#ifdef LINE_QUADS
#define v_Color g_Color
#define v_LineStart g_LineStart
#endif

in vec3 a_Vector;
in vec3 a_Normal;
in vec4 a_Color;
in vec3 a_TexCoord; // of a shading: the coordinate, and the first and last texel of the triangle
uniform mat4 u_Matrix;
flat out vec4 v_Color;

#ifdef SHAPE
in vec3 a_Place;
in float a_Size;
in vec3 a_AxisX;
in vec3 a_AxisY;
in vec3 a_AxisZ;
uniform vec4 u_Scale; // a TShapeScale
#endif
#if defined SHAPE && defined ID
flat out int v_Instance;
#endif
#ifdef LIT
uniform vec3 u_Light;
FACET out float v_Light;
#endif
#ifdef ATLAS
out vec2 v_TexCoord;
#endif
#ifdef BANDS
centroid out float v_Texel; // never extrapolated beyond the triangle, also with multisampling
flat out ivec2 v_TexelRange;
#endif
#ifdef VIEW_2D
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
    float Width = clamp(u_Scale.y * a_Size, u_Scale.z, u_Scale.w);
    vec3 X = Width * a_AxisX, Y = Width * a_AxisY, Z = u_Scale.x * a_Size * a_AxisZ;
    Place = a_Place + mat3(X, Y, Z) * a_Vector;
    Normal = normalize(mat3(cross(Y, Z), cross(Z, X), cross(X, Y)) * a_Normal);
#ifdef ID
    v_Instance = gl_InstanceID;
#endif
#endif
    gl_Position = u_Matrix * vec4(Place, 1.0);
#ifdef VIEW_2D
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
#ifdef ATLAS
    v_TexCoord = a_TexCoord.xy;
#endif
#ifdef BANDS
    v_Texel = a_TexCoord.x;
    v_TexelRange = ivec2(a_TexCoord.yz);
#endif
#ifdef STIPPLE
    v_LineStart = (gl_Position.xy / gl_Position.w * 0.5 + 0.5) * u_Size;
#endif
}
)";

// Widens a line into a rectangle of u_LineWidth pixels. Normalized coordinates span 2 over the
// viewport, so a width of 4 at 800 pixels gives an offset of 0.005, which is 2 pixels to each
// side. Multiplying by End.w cancels the later perspective division. The 1e-30 keeps a line of no
// length from dividing by zero. Only the colour and the line start are passed on, so a feature
// whose fragment stage reads another vertex output does not link with this one.
constexpr char LineQuadSource[] = R"(
layout(lines) in;
layout(triangle_strip, max_vertices = 4) out;
uniform vec2 u_Size;
uniform float u_LineWidth;
flat in vec4 g_Color[];
flat out vec4 v_Color;
#ifdef STIPPLE
flat in vec2 g_LineStart[];
flat out vec2 v_LineStart;
#endif

void Emit(vec4 End, vec2 Offset)
{
    gl_Position = vec4(End.xy + Offset * End.w, End.zw);
    v_Color = g_Color[0];
#ifdef STIPPLE
    v_LineStart = g_LineStart[0];
#endif
    EmitVertex();
}

void main()
{
    vec4 A = gl_in[0].gl_Position, B = gl_in[1].gl_Position;
    vec2 Along = (B.xy * A.w - A.xy * B.w) * u_Size;
    vec2 Across = vec2(-Along.y, Along.x) * inversesqrt(max(dot(Along, Along), 1e-30)) * u_LineWidth / u_Size;
    Emit(A, Across);
    Emit(A, -Across);
    Emit(B, Across);
    Emit(B, -Across);
}
)";

// The stipple takes the larger of the x and y distances and repeats after 16 logical pixels: 40
// device pixels at ratio 2 are 20, which selects bit 4. For bands, floor sends -0.5 to the texel
// below u_ZeroEdge, where a plain int would give u_ZeroEdge itself. An id is split with its lowest
// byte in red: 70000 becomes 112, 17, 1, 0. Alpha is part of it, so blending would corrupt ids.
// With ATLAS and ID together the vertex colour goes out unchanged and has to carry the id.
constexpr char FragmentSource[] = R"(
flat in vec4 v_Color;
out vec4 o_Color;

#if defined SHAPE && defined ID
flat in int v_Instance;
#endif
#ifdef ID
uniform int u_FirstId;
#endif
#ifdef LIT
uniform vec2 u_AmbientDiffuse;
FACET in float v_Light;
#endif
#ifdef ATLAS
uniform sampler2D u_Atlas;
in vec2 v_TexCoord;
#endif
#ifdef BANDS
uniform sampler1D u_Bands;
uniform int u_ZeroEdge;
centroid in float v_Texel;
flat in ivec2 v_TexelRange;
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
#ifdef BANDS
    // Alpha tells a band (1) from the outside (1/2) and from a clear texel (0).
    int Texel = clamp(u_ZeroEdge + int(floor(v_Texel)), v_TexelRange.x, v_TexelRange.y);
    vec4 Band = texelFetch(u_Bands, Texel, 0);
    if (Band.a < 0.25)
        discard;
    if (Band.a > 0.75)
        o_Color.rgb = Band.rgb;
#endif
#ifdef ATLAS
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

// In the order of the bits of TShaderFeature, and of TShaderAttribute.
constexpr const char* FeatureNames[] = {"SHAPE",   "LIT",     "ID",    "ATLAS",     "VIEW_2D",
                                        "STIPPLE", "FACETED", "BANDS", "LINE_QUADS"};
// The index of a name becomes its attribute location, so a swapped pair would feed each input with
// the other's data.
constexpr const char* AttributeNames[ShaderAttributeCount] = {
    "a_Vector", "a_Normal", "a_Color", "a_Place", "a_Size", "a_AxisX", "a_AxisY", "a_AxisZ", "a_TexCoord"};
} // namespace

std::unique_ptr<QOpenGLShaderProgram> CreateShaderProgram(int Features)
{
    QByteArray Head = "#version 150\n";
    // FACET needs a definition in both cases, since it stands before the declarations of v_Light.
    // With flat, a triangle takes the light of a single vertex instead of blending three.
    Head += Features & sfFaceted ? "#define FACET flat\n" : "#define FACET\n";
    // The shift binds before the mask: Features of 5 has bits 0 and 2 and defines SHAPE and ID.
    for (int Bit = 0; Bit < int(std::size(FeatureNames)); ++Bit)
        if (Features & 1 << Bit)
            Head += QByteArray("#define ") + FeatureNames[Bit] + "\n";
    auto Program = std::make_unique<QOpenGLShaderProgram>();
    // Locations take effect only at the next link, so they are set before it. Names that a variant
    // does not use do no harm, and the same vertex setup fits all variants.
    for (int Attribute = 0; Attribute < ShaderAttributeCount; ++Attribute)
        Program->bindAttributeLocation(AttributeNames[Attribute], Attribute);
    const auto Add = [&](QOpenGLShader::ShaderType Type, const char* Source) {
        if (!Program->addShaderFromSourceCode(Type, Head + Source))
            throw EShader(Program->log());
    };
    Add(QOpenGLShader::Vertex, VertexSource);
    // Not optional with this feature: the vertex stage then writes g_Color, and without this stage
    // nothing would supply v_Color.
    if (Features & sfLineQuads)
        Add(QOpenGLShader::Geometry, LineQuadSource);
    Add(QOpenGLShader::Fragment, FragmentSource);
    // Mismatches between the stages show up only here, after each has compiled by itself.
    if (!Program->link())
        throw EShader(Program->log());
    return Program;
}
