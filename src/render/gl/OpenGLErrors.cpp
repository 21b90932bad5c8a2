#include "render/gl/OpenGLErrors.h"

#include "core/text/Translate.h"

#include <QOpenGLContext>
#include <QOpenGLFunctions>

#include <GL/glu.h>

namespace {
int OutOfMemoryCount = 0;
}

EGpuMemory::EGpuMemory()
    : EOpenGL(
          TranslateText(QStringLiteral("The graphics card does not have enough memory for this picture.")))
{
}

void ClearGLErrors()
{
    // A lost context returns errors forever.
    for (int Count = 0;
         Count < 10 && QOpenGLContext::currentContext()->functions()->glGetError() != GL_NO_ERROR;)
        ++Count;
}

bool CheckGLError(const char* Caller)
{
    const GLenum Error = QOpenGLContext::currentContext()->functions()->glGetError();
    if (Error == GL_NO_ERROR)
        return true;
    if (Error == GL_OUT_OF_MEMORY) {
        ClearGLErrors();
        return false;
    }
    const auto* Text = reinterpret_cast<const char*>(gluErrorString(Error));
    throw EOpenGL(QStringLiteral("GL error %1: %2; caller=%3")
                      .arg(Error)
                      .arg(QString::fromLatin1(Text ? Text : ""), QString::fromLatin1(Caller)));
}

void AddOutOfMemory()
{
    ++OutOfMemoryCount;
}

bool IsGpuOutOfMemory()
{
    return OutOfMemoryCount > 5;
}
