#include "platform/Clipboard.h"

#include <QScopeGuard>

#include <windows.h>

std::optional<THeldClipboard> WaitForClipboard()
{
    constexpr int Attempts = 10, Pause = 80; // milliseconds
    // Without a window, it would also open while another program without one has it open.
    const HWND Window =
        CreateWindowW(L"STATIC", nullptr, 0, 0, 0, 0, 0, HWND_MESSAGE, nullptr, nullptr, nullptr);
    const auto Destroy = qScopeGuard([&] { DestroyWindow(Window); });
    for (int Attempt = 1; !OpenClipboard(Window); ++Attempt) {
        if (Attempt == Attempts)
            return THeldClipboard{qt_error_string(int(GetLastError())), quintptr(GetClipboardOwner())};
        Sleep(Pause);
    }
    CloseClipboard();
    return {};
}
