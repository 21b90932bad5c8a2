/*
 * Sorts the errors of OpenGL by what the caller can do about them: a false result for lack of
 * memory, an exception for a lost context or an incomplete framebuffer, a log line for the rest.
 * ClearGLErrors() before drawing keeps older errors out of the next CheckGLError(). A separate
 * counter remembers frames that failed for want of memory.
 */
#include "render/gl/OpenGLErrors.h"

#include "core/program/Log.h"
#include "core/text/Translate.h"

#include <QOpenGLContext>
#include <QOpenGLFunctions>
#include <QSet>

#include <GL/glu.h>

namespace {
int OutOfMemoryCount = 0;
}

EGpuMemory::EGpuMemory()
    : EOpenGL(
          TranslateText(QStringLiteral("The graphics card does not have enough memory for this picture.")))
{
}

ELostContext::ELostContext()
    : EOpenGL(TranslateText(
          QStringLiteral("The graphics card is not responding. Please start the program again.")))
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
    QOpenGLFunctions& GL = *QOpenGLContext::currentContext()->functions();
    bool HasMemory = true;
    for (int Count = 0; Count < 10; ++Count) {
        const GLenum Error = GL.glGetError();
        if (Error == GL_NO_ERROR)
            return HasMemory;
        if (Error == GL_CONTEXT_LOST)
            throw ELostContext();
        if (Error == GL_OUT_OF_MEMORY) {
            // Goes on reading, since a graver error may be waiting behind this one.
            HasMemory = false;
            continue;
        }
        const auto* Name = reinterpret_cast<const char*>(gluErrorString(Error));
        const QString Text = QStringLiteral("GL error %1: %2; caller=%3")
                                 .arg(Error)
                                 .arg(QString::fromLatin1(Name ? Name : ""), QString::fromLatin1(Caller));
        if (Error == GL_INVALID_FRAMEBUFFER_OPERATION)
            throw EOpenGL(Text);
        // The text includes the caller, so the same error from another place is logged once more.
        static QSet<QString> Logged; // it may come in every frame
        if (!Logged.contains(Text)) {
            Logged.insert(Text);
            LogDebugMessage(Text);
        }
    }
    // Errors without end come from a lost context, or only from a driver with a quirk, which still answers.
    GLint Size = 0;
    // Size keeps its 0 when the driver no longer answers.
    GL.glGetIntegerv(GL_MAX_TEXTURE_SIZE, &Size);
    if (Size == 0)
        throw ELostContext();
    return HasMemory;
}

void AddOutOfMemory()
{
    ++OutOfMemoryCount;
}

bool IsGpuOutOfMemory()
{
    // The count never goes down, so from the sixth failure on this stays true until the program
    // ends.
    return OutOfMemoryCount > 5;
}
