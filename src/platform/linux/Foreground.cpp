#include "platform/Foreground.h"

void BringToForeground(quintptr)
{
    // The window manager decides.
}
