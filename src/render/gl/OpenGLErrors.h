#pragma once

#include "platform/SvkException.h"

class EOpenGL : public ESvkException
{
    using ESvkException::ESvkException;
};

// Throws the pending OpenGL error, if any; Caller names the place. The first four out-of-memory errors of a
// session are ignored, so that a view that briefly needs too much goes on drawing.
void CheckGLError(const char* Caller);
void ClearGLErrors();
// True after repeated out-of-memory errors: optional buffers should not be allocated.
bool IsGpuOutOfMemory();
