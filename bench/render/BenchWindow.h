#pragma once

#include "platform/Heap.h"
#include "render/gl/OffscreenContext.h"
#include "render/gl/OpenGLRenderer.h"

#include <QGuiApplication>

// The main function of benchmarks knows nothing of Qt.
inline void EnsureApplication()
{
    static int Count = 1;
    static char Name[] = "bench-render";
    static char* Arguments[] = {Name, nullptr};
    [[maybe_unused]] static const bool HasHeap = (ReserveHeap(), true); // as in the program
    static QGuiApplication Application(Count, Arguments);
}

// Draws frames as the paint event of a window does, and waits until they are finished.
class TBenchWindow
{
public:
    void Draw(TOpenGLRenderer& Renderer)
    {
        FFramebuffer.bind();
        Renderer.Render(FFramebuffer.size());
        FContext->functions()->glFinish();
    }

private:
    std::unique_ptr<QOpenGLContext> FContext = MakeOffscreenContext();
    std::unique_ptr<QOffscreenSurface> FSurface = MakeOffscreenSurface(FContext->format());
    TCurrentContext FCurrent{*FContext, *FSurface};
    QOpenGLFramebufferObject FFramebuffer{1200, 900, QOpenGLFramebufferObject::CombinedDepthStencil};
};
