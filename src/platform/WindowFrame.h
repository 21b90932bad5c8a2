#pragma once

#include <QMargins>

// What the system puts around the inside of a window, in pixels of a screen with this scale. Only Windows
// tells it, with the invisible borders that Qt leaves out.
QMargins WindowFrame(bool IsToolWindow, double Scale);
