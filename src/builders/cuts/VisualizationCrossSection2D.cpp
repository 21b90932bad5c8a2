/*
 * Draws a cut line over its 2D model. DoDrawPlot sets the pick plane and adds the point
 * collections, then draws borders and structures, and after them the line with its glyphs, letters
 * and annotations. The contour and selected structures are left to the shared 2D drawing
 * functions.
 */
#include "builders/cuts/CutGlyphs.h"
#include "builders/cuts/VisualizationCrossSection.h"
#include "builders/drawers/Overlays.h"
#include "builders/model2d/Annotations2D.h"
#include "builders/model2d/Boundaries2D.h"
#include "builders/model2d/Structures2D.h"
#include "project/OutputProjectManager.h"

void TVisualizationCrossSection2D::DoDrawPlot(const TPlotContext& Context)
{
    // The 2D model lies at Z = 0, so picks have to be looked for in that plane.
    Context.PlotData.HitPlane.SetZPlane(0);
    Context.PlotData.AddStressPointCollection(layerAboveStructures);
    Context.PlotData.AddNodeCollection(layerAboveStructures, true);

    DrawClusterBorders2D(Context, layerMain);
    DrawStructures2D(Context);
    DrawLine(Context);
    DrawCutGlyphs(Context, FShownCut);
    DrawCutElementPoints(Context, FShownCut, layerAboveStructures);
    DrawLetters(Context);
    DrawAnnotations2D(Context, ProjectManager().PhaseList(),
                      [](const TLabelAnnotation&, int) { return TSvkPoint(); });
}

void TVisualizationCrossSection2D::DrawModelContour(const TPlotContext& Context)
{
    DrawModelContour2D(Context);
}

void TVisualizationCrossSection2D::DrawSelectedStructure(const TPlotContext& Context,
                                                         const TStructure& Structure, TPlotRecLayer Layer,
                                                         TColor Color)
{
    DrawSelectedStructure2D(Context, Structure, Layer, Color);
}
