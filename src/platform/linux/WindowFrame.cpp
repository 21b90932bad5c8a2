#include "platform/WindowFrame.h"

QMargins WindowFrame(quintptr)
{
    return {};
}
