#pragma once

#include <QOpenGLFramebufferObject>
#include <QOpenGLShaderProgram>
#include <QOpenGLTexture>

// A framebuffer with several samples per pixel.
class TSampledBuffer : public QOpenGLFramebufferObject
{
public:
    TSampledBuffer(const QSize& Size, const QOpenGLFramebufferObjectFormat& Format);

    // Draws the mean of each pixel's samples into another framebuffer of that size.
    void CopyTo(GLuint Framebuffer);

private:
    // Only for Mesa's software rasterizer. It compiles its own program for this anew in every context, which
    // takes longer than drawing most models; what it compiles of ours it keeps on the disk, on Linux.
    QOpenGLTexture FSamples{QOpenGLTexture::Target2DMultisample};
    QOpenGLShaderProgram FMean;
};
