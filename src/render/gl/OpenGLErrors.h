#pragma once

#include "platform/SvkException.h"

class EOpenGL : public ESvkException
{
    using ESvkException::ESvkException;
};

// Raises what OpenGL has to complain about since the last call; Caller says where. The first four times in
// the life of the program that the card is out of memory are forgiven: a view that needs too much for a
// moment goes on drawing.
void CheckGLError(const char* Caller);
void ClearGLErrors();
// True after the card has been out of memory too often: better not to ask it for another buffer.
bool IsCardExhausted();
