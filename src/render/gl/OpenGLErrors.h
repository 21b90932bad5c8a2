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

// The driver has lost the contexts of this program, for example with a remote desktop session. New ones can't
// replace them, because Qt keeps its own.
class ELostContext : public EOpenGL
{
public:
    ELostContext();
};

// Asks for errors since the last call; Caller names the place. Returns false when the GPU ran out of memory:
// less may still fit. Throws when nothing was drawn: the framebuffer is incomplete, or the context is lost.
// Drivers report other errors for pictures that are right, so these only go to the log.
[[nodiscard]] bool CheckGLError(const char* Caller);
void ClearGLErrors();

// Notes that a frame could not be drawn at all for want of memory.
void AddOutOfMemory();
// True after that has happened repeatedly: optional buffers should not be allocated.
bool IsGpuOutOfMemory();
