#include "platform/Foreground.h"

#include <windows.h>

// Windows may refuse to activate a window for a program that the user has not just used. It is then at least
// seen: topmost windows lie above all others, and this one stays there when it is no longer topmost.
void BringToForeground(quintptr Window)
{
    const HWND Handle = reinterpret_cast<HWND>(Window); // NOLINT(performance-no-int-to-ptr)
    ShowWindowAsync(Handle, IsIconic(Handle) ? SW_RESTORE : SW_SHOW);
    SetForegroundWindow(Handle);
    for (const HWND Place : {HWND_TOPMOST, HWND_NOTOPMOST})
        SetWindowPos(Handle, Place, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_ASYNCWINDOWPOS);
}
