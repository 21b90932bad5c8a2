/*
 * Projects the four pixel corners of a rectangle into the world and draws them as four overlay
 * lines and two transparent triangles. If one corner has no world point, nothing is added to the
 * scene.
 */
#include "tools/OverlayRectangle.h"

#include "documents/VisualizationData.h"
#include "tools/ToolOverlay.h"

void DrawOverlayRectangle(TVisualizationData& Document, const QRectF& Rect, TColor Color)
{
    std::vector<TSvkPoint> Corners;
    for (const QPointF& Corner : {Rect.topLeft(), Rect.topRight(), Rect.bottomRight(), Rect.bottomLeft()}) {
        const auto Point = Document.Renderer().ClientToWorldNoHit(int(Corner.x()), int(Corner.y()));
        if (!Point)
            return;
        Corners.push_back(*Point);
    }
    TPlotData& Scene = Document.PlotData();
    for (int Index = 0; Index < 4; ++Index)
        MakeOverlay(Scene.AddLine(Corners[Index], Corners[(Index + 1) % 4], layerInteraction,
                                  {.Color = Color, .Width = 1}));
    // Corner 0 is shared: the halves are 0-1-2 and 0-2-3, split along one diagonal. AddTriangle
    // can return null, hence the test.
    for (const int Index : {1, 2}) {
        if (auto* Half = Scene.AddTriangle(
                Corners[0], Corners[Index], Corners[Index + 1], layerInteraction,
                {.Color = Color, .IsTransparent = /*Transparent*/ true, .IsTwoSided = /*TwoSided*/ true}))
            MakeOverlay(*Half);
    }
}
