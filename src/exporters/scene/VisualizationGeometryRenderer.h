#pragma once

#include "exporters/scene/SceneExporter.h"
#include "exporters/scene/VisualizationGeometry.h"

// Flattens a scene into triangles, lines and pipes, in memory.
class TVisualizationGeometryRenderer : public TSceneExporter
{
public:
    explicit TVisualizationGeometryRenderer(const TRenderedView& View) : TSceneExporter(View) {}

    bool SkipLines = true;                        // pipes are always kept
    TVisualizationGeometry VisualizationGeometry; // of the last Render

    void Render() override;

private:
    void DrawLine(const TPlotRecLine& Line) override;
    void DrawPipe(const TPlotRecPipe& Pipe) override;
    void DrawArea(const TPlotRecTriangle& Triangle) override;
    void DrawTris(const TPlotRecTris& Tris) override;
    void DrawLinePieces(const TPlotRecLinePieces& Pieces) override;
};
