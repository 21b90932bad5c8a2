#pragma once

#include <QString>

// The environment variable that makes OpenGL draw without the graphics card.
QString SoftwareDrawingVariable();
