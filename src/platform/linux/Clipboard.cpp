/*
 * Returns an empty result at once, without waiting for the clipboard.
 */
#include "platform/Clipboard.h"

std::optional<THeldClipboard> WaitForClipboard()
{
    return {};
}
