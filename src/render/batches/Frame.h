#pragma once

#include "render/RenderSettings.h"
#include "render/camera/ViewTransform.h"

#include <cmath>

// What everything in one picture has in common.
struct TFrame
{
    TViewTransform View;
    TRenderQuality Quality = rqNormal;
    bool Is3D = true;            // flat views draw in the order of the records instead of by depth
    double Zoom = 1;             // 1 shows the whole model
    double SymbolDrawFactor = 1; // length in the model of a symbol of size 1
    int Precision = 8;           // sides of round shapes
    TSvkPoint Light;             // direction towards the light
    double Ambient = 1;          // light from everywhere
    double Diffuse = 0;          // light that falls on a face
    double PixelRatio = 1;       // device pixels per pixel of a screen at 100 %

    // How large the picture is, compared with a window that fills a usual screen.
    double ScreenFactor() const { return std::hypot(View.Width, View.Height) / 1810; }
};
