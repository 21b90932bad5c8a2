#pragma once

#include "render/RenderSettings.h"
#include "render/camera/ViewTransform.h"

// The camera, light and sizes that apply to everything in one frame.
struct TFrame
{
    TViewTransform View;
    TRenderQuality Quality = rqNormal;
    bool Is3D = true;            // 2D views draw in the order of the records instead of by depth
    bool IsZUp = false;          // the vertical axis of the model is Z instead of Y
    bool HasLegend = true;       // contour lines have letters
    double Zoom = 1;             // 1 shows the whole model
    double SymbolDrawFactor = 1; // length in the model of a symbol of size 1
    double FontSize = 3;         // greatest height in the model of a number on a face
    int Precision = 8;           // sides of round shapes
    TSvkPoint Light;             // direction towards the light
    double Ambient = 1;          // intensity of the ambient light
    double Diffuse = 0;          // and of the directional light
    double PixelRatio = 1;       // device pixels per pixel of a screen at 100 %
    double UnitsPerPixel = 1;    // 2D views: length in the model of a device pixel
    double PixelsPerUnit = 1;    // on a screen at 100 %, in the middle of the model
    double ScreenFactor = 1;     // size of the image, relative to a window that fills a usual screen
    double DrawingScale = 1; // 2D views: size of the unzoomed model in the image, relative to such a window

    TSvkPoint Up() const { return IsZUp ? TSvkPoint::UnitZ() : TSvkPoint::UnitY(); }
};
