#include "platform/WindowFrame.h"

#include <windows.h>

QMargins WindowFrame(quintptr Window)
{
    const auto Handle = reinterpret_cast<HWND>(Window);
    RECT Frame = {};
    AdjustWindowRectExForDpi(&Frame, DWORD(GetWindowLongW(Handle, GWL_STYLE)), FALSE,
                             DWORD(GetWindowLongW(Handle, GWL_EXSTYLE)), GetDpiForWindow(Handle));
    return {int(-Frame.left), int(-Frame.top), int(Frame.right), int(Frame.bottom)};
}
