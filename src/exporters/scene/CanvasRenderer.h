#pragma once

#include "exporters/scene/SceneFileExporter.h"

// Writes the triangle sets and line-piece sets of a scene as an HTML page that draws them on a 2D canvas. A
// quick look at flat geometry: X and Y times 100 are the pixels, without camera or depth. The page
// therefore shows only X from 0 to 8 and Y from 0 to 6, with Y downwards.
class TCanvasRenderer : public TSceneFileExporter
{
public:
    using TSceneFileExporter::TSceneFileExporter;

private:
    void WriteHeader() override;
    void WriteFooter() override;
    void DrawTris(const TPlotRecTris& Tris) override;
    void DrawLinePieces(const TPlotRecLinePieces& Pieces) override;
    void WritePath(std::initializer_list<TSvkPoint> Points);
};
