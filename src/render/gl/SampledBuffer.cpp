/*
 * Resolves a multisampled framebuffer into a plain one, either by a blit or, under software
 * rendering, by a shader that averages the samples. The constructor makes that choice: it swaps
 * the colour attachment for a multisample texture that the shader can read. CopyTo recognizes the
 * choice by whether FSamples was created. Both need the context of the buffer to be current.
 */
#include "render/gl/SampledBuffer.h"

#include "render/gl/OffscreenContext.h"

#include <QOpenGLExtraFunctions>

namespace {

constexpr char AveragingVertexSource[] = R"(#version 150
in vec2 a_Place;
void main()
{
    gl_Position = vec4(a_Place, 0.0, 1.0);
}
)";
// Pixel centres lie at halves, so (12.5, 7.5) truncates to texel (12, 7). This works only if
// source and target share their origin and scale.
constexpr char AveragingFragmentSource[] = R"(#version 150
uniform sampler2DMS u_Samples;
uniform int u_Count;
out vec4 Color;
void main()
{
    vec4 Sum = vec4(0.0);
    for (int Sample = 0; Sample < u_Count; ++Sample)
        Sum += texelFetch(u_Samples, ivec2(gl_FragCoord.xy), Sample);
    Color = Sum / float(u_Count);
}
)";

} // namespace

TSampledBuffer::TSampledBuffer(const QSize& Size, const QOpenGLFramebufferObjectFormat& Format)
    : QOpenGLFramebufferObject(Size, Format)
{
    if (!isValid() || format().samples() == 0 || !IsDrawnBySoftware())
        return;
    // Compiled before the attachment is touched, so that a refused shader leaves the buffer intact
    // for the blit.
    if (!FMean.addShaderFromSourceCode(QOpenGLShader::Vertex, AveragingVertexSource) ||
        !FMean.addShaderFromSourceCode(QOpenGLShader::Fragment, AveragingFragmentSource) || !FMean.link())
        return;
    FSamples.setFormat(QOpenGLTexture::RGBA8_UNorm);
    FSamples.setSize(width(), height());
    // The count must equal that of the other attachments, or the framebuffer is incomplete.
    FSamples.setSamples(format().samples());
    FSamples.create();
    FSamples.bind(); // Mesa knows its kind from then on
    FSamples.allocateStorage();
    FSamples.release();
    bind();
    QOpenGLFunctions& GL = *QOpenGLContext::currentContext()->functions();
    // The name has to be read before the texture takes its place at the attachment point.
    GLint Replaced = 0; // Qt deletes it in the end, so it only gives back its memory
    GL.glGetFramebufferAttachmentParameteriv(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0,
                                             GL_FRAMEBUFFER_ATTACHMENT_OBJECT_NAME, &Replaced);
    GL.glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D_MULTISAMPLE,
                              FSamples.textureId(), 0);
    GL.glBindRenderbuffer(GL_RENDERBUFFER, GLuint(Replaced));
    GL.glRenderbufferStorage(GL_RENDERBUFFER, GL_RGBA8, 1, 1);
    GL.glBindRenderbuffer(GL_RENDERBUFFER, 0);
}

void TSampledBuffer::CopyTo(GLuint Framebuffer)
{
    QOpenGLExtraFunctions& GL = *QOpenGLContext::currentContext()->extraFunctions();
    if (!FSamples.isCreated()) {
        GL.glBindFramebuffer(GL_READ_FRAMEBUFFER, handle());
        GL.glBindFramebuffer(GL_DRAW_FRAMEBUFFER, Framebuffer);
        GL.glBlitFramebuffer(0, 0, width(), height(), 0, 0, width(), height(), GL_COLOR_BUFFER_BIT,
                             GL_NEAREST);
        return;
    }
    // Viewport, blending and depth test apply as the caller left them.
    GL.glBindFramebuffer(GL_FRAMEBUFFER, Framebuffer);
    FMean.bind();
    FMean.setUniformValue("u_Samples", 0);
    FMean.setUniformValue("u_Count", format().samples());
    FSamples.bind(0);
    // The long side from (3, -1) to (-1, 3) passes through (1, 1), so the triangle just covers the
    // square from -1 to 1. The array is in client memory, so no GL_ARRAY_BUFFER may be bound here.
    constexpr float Corners[] = {-1, -1, 3, -1, -1, 3}; // of a triangle around the whole picture
    const int Place = FMean.attributeLocation("a_Place");
    FMean.enableAttributeArray(Place);
    FMean.setAttributeArray(Place, Corners, 2);
    GL.glDrawArrays(GL_TRIANGLES, 0, 3);
    FMean.disableAttributeArray(Place);
    FSamples.release(0);
    FMean.release();
}
