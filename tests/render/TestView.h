/*
 * Gives a render test a scene that is ready to draw. The renderer works on the data, world, output
 * and settings that stand beside it in the same object. A test fills the data, calls Fit, then
 * draws to an image; Fit reads the bounding box when it is called, so it comes after the last
 * change of the data.
 */
#pragma once

#include "render/gl/OpenGLRenderer.h"

// A scene with its camera and renderer, as a view has them.
template <typename TWorld, typename TViewRenderer = TOpenGLRenderer> struct TTestView
{
    TPlotData Data;
    TWorld World;
    TPlotOutputSettings Output;
    TOpenGLRenderSettings Settings;
    // Has to stay below the members whose addresses it takes; members are destroyed in reverse
    // order, so it also goes before them.
    TViewRenderer Renderer{{&Data, &World, &Output, &Settings, ColorOf}};

    explicit TTestView(int Size = 200, TAAModes AAMode = aaNone)
    {
        World.SetDrawingSize(Size, Size);
        Settings.SetSymbolSize(0.01);
        Settings.SetDiffuseFactor(0.2);
        Settings.SetAAMode(AAMode);
        Settings.SetHardwareMode(5);
    }

    static TColor ColorOf(int Index)
    {
        switch (Index) {
        case clPlotBackground:
            return 0xD0D0D0;
        case clPrintBackground:
            return 0xFFFFFF;
        case clHintBoxBg:
            return Rgb(255, 250, 205);
        case clAxes1:
            return Rgb(255, 0, 0);
        case clAxes2:
        case clScanline:
            return Rgb(0, 128, 0);
        case clAxes3:
            return Rgb(0, 0, 255);
        default:
            return 0;
        }
    }
    // Red is the lowest byte: Rgb(255, 250, 205) gives 0xCDFAFF. A part above 255 would spill into
    // the next one.
    static constexpr TColor Rgb(int Red, int Green, int Blue) { return Red | Green << 8 | Blue << 16; }

    // Shows the whole scene.
    void Fit()
    {
        World.SetBoundingBox(Data.BoundingBox());
        World.SetMeshDiag(World.BoundingBox().Diagonal());
    }
    QImage Draw(TRenderQuality Quality = rqNormal)
    {
        return Renderer.Picture({World.DrawingWidth(), World.DrawingHeight()}, {.Quality = Quality});
    }
};
