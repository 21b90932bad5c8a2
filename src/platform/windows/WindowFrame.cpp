/*
 * Calculates how far a window's frame reaches beyond its content at a given scale.
 */
#include "platform/WindowFrame.h"

#include <windows.h>

QMargins WindowFrame(bool IsToolWindow, double Scale)
{
    RECT Frame = {};
    AdjustWindowRectExForDpi(&Frame, WS_CAPTION | WS_THICKFRAME, FALSE, IsToolWindow ? WS_EX_TOOLWINDOW : 0,
                             UINT(USER_DEFAULT_SCREEN_DPI * Scale));
    // The frame grows outwards from an empty rectangle, so left and top are negative.
    return {int(-Frame.left), int(-Frame.top), int(Frame.right), int(Frame.bottom)};
}
