/*
 * Holds the scene, camera, output and settings that a renderer needs and lends them out through
 * View. A renderer gets pointers into the test object and must not outlive it.
 */
#pragma once

#include "render/RenderSettings.h"
#include "render/Renderer.h"
#include "tests/exporters/ExportFolder.h"

// An empty scene whose symbol draw factor is 1, and a folder for its exports.
struct TTestScene : TExportFolder
{
    // Red is the lowest byte and blue the highest.
    static constexpr TColor Red = 0x0000FF, Green = 0x00FF00, Blue = 0xFF0000;

    TTestScene()
    {
        TBox Box;
        Box.Min = {0, 0, 0};
        Box.Max = {4, 4, 2};
        Camera->SetBoundingBox(Box);
        Camera->SetMeshDiag(100);
        Settings.SetSymbolSize(0.01);
    }
    TRenderedView View()
    {
        // The print background is white and any other colour index gives black.
        return {&Scene, Camera.get(), &Output, &Settings,
                [](int Index) { return Index == clPrintBackground ? 0xFFFFFF : 0; }};
    }
    template <typename TExporter> std::string Export()
    {
        TExporter(View(), Path("scene.out")).Render();
        return Text("scene.out");
    }

    TPlotData Scene;
    std::unique_ptr<TPlotWorld> Camera = std::make_unique<TPlotWorldGimbleLock>();
    TPlotOutputSettings Output;
    TOpenGLRenderSettings Settings;
};

inline int CountOf(const std::string& Part, const std::string& Text)
{
    return int(QByteArray::fromStdString(Text).count(Part.c_str()));
}
