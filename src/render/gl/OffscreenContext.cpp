/*
 * Provides OpenGL contexts that work without a window, and the means to make one current for a
 * limited time. A TCurrentContext switches in its constructor and switches back in its destructor,
 * so nested scopes must end in reverse order. Offscreen contexts share objects with Qt's global
 * share context, which CheckWindowContexts() also probes.
 */
#include "render/gl/OffscreenContext.h"

#include "render/gl/OpenGLErrors.h"

#include <QOpenGLFunctions>

QSurfaceFormat SvkSurfaceFormat()
{
    QSurfaceFormat Format;
    Format.setRenderableType(QSurfaceFormat::OpenGL);
    // 2.1 is the last version without profiles: drivers return their newest compatibility context.
    Format.setVersion(2, 1);
    Format.setDepthBufferSize(24);
    return Format;
}

std::unique_ptr<QOffscreenSurface> MakeOffscreenSurface(const QSurfaceFormat& Format)
{
    auto Surface = std::make_unique<QOffscreenSurface>();
    Surface->setFormat(Format);
    Surface->create();
    return Surface;
}

std::unique_ptr<QOpenGLContext> MakeOffscreenContext()
{
    auto Context = std::make_unique<QOpenGLContext>();
    Context->setFormat(SvkSurfaceFormat());
    // Sharing is settled in create(), so this must be set before it.
    Context->setShareContext(QOpenGLContext::globalShareContext());
    if (!Context->create())
        return nullptr;
    return Context;
}

void CheckWindowContexts(std::unique_ptr<QOffscreenSurface>& Surface)
{
    QOpenGLContext* Shared = QOpenGLContext::globalShareContext();
    if (!Shared)
        return;
    if (!Surface)
        Surface = MakeOffscreenSurface(Shared->format());
    if (!TCurrentContext(*Shared, *Surface).IsCurrent())
        throw ELostContext();
}

bool IsDrawnBySoftware()
{
    const GLubyte* Renderer = QOpenGLContext::currentContext()->functions()->glGetString(GL_RENDERER);
    return QByteArray(reinterpret_cast<const char*>(Renderer)).toLower().contains("llvmpipe");
}

TCurrentContext::TCurrentContext(QOpenGLContext& Context, QSurface& Surface) : FContext(&Context)
{
    FPrevious = QOpenGLContext::currentContext();
    // FIsSwitched stays false, so the destructor leaves the context alone, and IsCurrent() stays
    // true.
    if (FPrevious == &Context)
        return;
    FPreviousSurface = FPrevious ? FPrevious->surface() : nullptr;
    FIsSwitched = true;
    FIsCurrent = Context.makeCurrent(&Surface);
}

TCurrentContext::~TCurrentContext()
{
    if (!FIsSwitched)
        return;
    // A QPointer turns null when its context is destroyed meanwhile. Then, or if nothing was
    // current before, our context is merely released.
    if (FPrevious && FPreviousSurface)
        FPrevious->makeCurrent(FPreviousSurface);
    else if (FContext)
        FContext->doneCurrent();
}
