#pragma once

#include "exporters/scene/SceneFileExporter.h"

// Writes the single lines and the pipes of a scene as a XAML canvas, seen along the Z axis.
class TSilverlightRenderer : public TSceneFileExporter
{
public:
    using TSceneFileExporter::TSceneFileExporter;

private:
    void WriteHeader() override;
    void WriteFooter() override;
    void DrawLine(const TPlotRecLine& Line) override { WriteSpan(Line); }
    void DrawPipe(const TPlotRecPipe& Pipe) override { WriteSpan(Pipe); }
    void WriteSpan(const TPlotRecSpan& Span);
};
