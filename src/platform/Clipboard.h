#pragma once

#include <QString>

#include <optional>

// Another program has the clipboard open, which keeps others from copying.
struct THeldClipboard
{
    QString Reason; // as the system says it
    quintptr Owner; // the window that has copied last; 0 if there is none
};
// Tries ten times within a second.
std::optional<THeldClipboard> WaitForClipboard();
