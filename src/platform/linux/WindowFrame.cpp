/*
 * Reports a window frame without any width, whatever the arguments.
 */
#include "platform/WindowFrame.h"

QMargins WindowFrame(bool, double)
{
    return {};
}
