#pragma once

#include "platform/SvkException.h"

class EOpenGL : public ESvkException
{
    using ESvkException::ESvkException;
};

// The GPU has no memory for what is to be drawn.
class EGpuMemory : public EOpenGL
{
public:
    EGpuMemory();
};

// Throws the pending OpenGL error, if any; Caller names the place. Returns false when the GPU ran out of
// memory: less may still fit.
[[nodiscard]] bool CheckGLError(const char* Caller);
void ClearGLErrors();

// Notes that a frame could not be drawn at all for want of memory.
void AddOutOfMemory();
// True after that has happened repeatedly: optional buffers should not be allocated.
bool IsGpuOutOfMemory();
