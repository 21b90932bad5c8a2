#pragma once

#include <QOffscreenSurface>
#include <QOpenGLContext>
#include <QPointer>

#include <memory>

// The format that every OpenGL window and context of the program asks for: the compatibility profile, so that
// all hardware levels work in one context. Anti-aliasing happens in the renderer's own buffers.
QSurfaceFormat SvkSurfaceFormat();

// A surface without a window, on which a context can be current.
std::unique_ptr<QOffscreenSurface> MakeOffscreenSurface(const QSurfaceFormat& Format);

// A context without a window. It shares its objects with the contexts of the program's windows. Null when
// this machine has no OpenGL (a terminal without a display, a broken driver).
std::unique_ptr<QOpenGLContext> MakeOffscreenContext();

// Throws ELostContext if the contexts of the program's windows can't be used any more. Qt then leaves the
// windows empty and says nothing. The first call makes the surface, for all later ones: in a remote desktop
// session, old windows may go on where the driver refuses new ones.
void CheckWindowContexts(std::unique_ptr<QOffscreenSurface>& Surface);

// Whether Mesa's software rasterizer draws in the current context.
bool IsDrawnBySoftware();

// Makes a context current for as long as it lives, then whichever was current before. Does nothing when the
// context is current already: a window that is being painted keeps its surface.
class TCurrentContext
{
public:
    TCurrentContext(QOpenGLContext& Context, QSurface& Surface);
    ~TCurrentContext();
    TCurrentContext(const TCurrentContext&) = delete;
    TCurrentContext& operator=(const TCurrentContext&) = delete;

    bool IsCurrent() const { return FIsCurrent; }

private:
    QPointer<QOpenGLContext> FContext;
    QPointer<QOpenGLContext> FPrevious;
    QSurface* FPreviousSurface = nullptr;
    bool FIsCurrent = true;
    bool FIsSwitched = false;
};
