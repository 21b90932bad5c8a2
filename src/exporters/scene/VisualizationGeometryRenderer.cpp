/*
 * Copies the surfaces, lines and pipes of a scene into the lists of VisualizationGeometry. Render
 * empties these first, so repeated calls do not add up. Sets are split into single items, each
 * with its own colour. SkipLines is read while drawing, so it must be set before Render.
 */
#include "exporters/scene/VisualizationGeometryRenderer.h"

void TVisualizationGeometryRenderer::Render()
{
    VisualizationGeometry.Clear();
    DrawPlotRecs();
}

void TVisualizationGeometryRenderer::DrawLine(const TPlotRecLine& Line)
{
    if (!SkipLines)
        VisualizationGeometry.VGLineList.push_back({Line.StartPoint, Line.EndPoint, Line.Color});
}

void TVisualizationGeometryRenderer::DrawPipe(const TPlotRecPipe& Pipe)
{
    VisualizationGeometry.VGPipeList.push_back(
        {{Pipe.StartPoint, Pipe.EndPoint, Pipe.Color}, RadiusOf(Pipe)});
}

// Also receives the faces of text records, which the base class passes on by default.
void TVisualizationGeometryRenderer::DrawArea(const TPlotRecTriangle& Triangle)
{
    VisualizationGeometry.VGTriangleList.push_back(
        {Triangle.P1, Triangle.P2, Triangle.P3, Triangle.Color, Triangle.IsTransparent});
}

void TVisualizationGeometryRenderer::DrawTris(const TPlotRecTris& Tris)
{
    // Transparency belongs to the whole set, so each triangle gets the same flag.
    for (int Index = 0; Index < Tris.Count(); ++Index)
        VisualizationGeometry.VGTriangleList.push_back({Tris.Corner(Index, 0), Tris.Corner(Index, 1),
                                                        Tris.Corner(Index, 2), Tris.Colors()[Index],
                                                        Tris.IsTransparent});
}

void TVisualizationGeometryRenderer::DrawLinePieces(const TPlotRecLinePieces& Pieces)
{
    if (SkipLines)
        return;
    for (int Index = 0; Index < Pieces.Count(); ++Index)
        VisualizationGeometry.VGLineList.push_back(
            {Pieces.EndPoint(Index, 0), Pieces.EndPoint(Index, 1), Pieces.Colors()[Index]});
}
