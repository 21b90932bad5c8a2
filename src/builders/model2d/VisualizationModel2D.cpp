/*
 * Builds the model view of a 2D project by choosing the values for the legend and passing the
 * context on to the drawers. FindRange picks the source of the range, DrawSurface stacks the soil
 * faces, lines and labels, and DoDrawPlot draws everything else. FindRange and DoDrawPlot may also
 * change settings of the display manager, and the code after such a change relies on it. Within a
 * layer the order of the calls decides what covers what.
 */
#include "builders/model2d/VisualizationModel2D.h"

#include "builders/drawers/Overlays.h"
#include "builders/drawers/Points.h"
#include "builders/drawers/ScanLines.h"
#include "builders/glyphs/ResultGlyphs.h"
#include "builders/glyphs/ResultGrid.h"
#include "builders/model2d/Annotations2D.h"
#include "builders/model2d/Boundaries2D.h"
#include "builders/model2d/Loads2D.h"
#include "builders/model2d/Points2D.h"
#include "builders/model2d/Soil2D.h"
#include "builders/model2d/Structures2D.h"
#include "project/OutputProjectManager.h"
#include "visualization/settings/DisplayManagerModel.h"

std::optional<TDisplayedRange> TVisualizationModel2D::FindRange(const TPlotContext& Context)
{
    TDisplayManager& Display = DisplayManager();
    // The plot type is changed before the tests below read it, so mesh quality takes its range
    // from the element values.
    if (IsMeshQualityContourType(Display.Quantity()))
        Display.SetPlotType(ptSoilFill);
    // The cast of a pointer gives null if the display manager is of another type. These plots get
    // no range at all, which differs from a range without valid values.
    if (dynamic_cast<const TDisplayManagerForces*>(&Display) || Display.IsPlasticPointsPlot())
        return std::nullopt;

    const TDisplayedValues& Values = Context.Values;
    // The first matching test decides, so the special plot types have to come before the general
    // case of values at the element nodes.
    if (Display.PlotType() == ptSoilFill)
        return Values.Range({TValueSource::Elements});
    if (Display.Is3AxesPrincipalDirections())
        return Values.Range({TValueSource::PrincipalValues});
    if (ShowsStressPointValues(Display.PlotType()))
        return Values.Range({TValueSource::StressPoints});
    // A deformed mesh is rated by ctUtot, whichever quantity is set. Soil and structures are
    // merged, because the largest value may occur in either.
    if (Display.IsDeformedMesh())
        return Merged(Values.Range({TValueSource::ElementNodes, ctUtot}),
                      Values.Range({TValueSource::EnabledStructureNodes, ctUtot}));
    const TDisplayedRange OfSoil = Values.Range({TValueSource::ElementNodes});
    // Arrows at structure nodes may stand outside the shown soil, and the range of the soil alone
    // would miss their values.
    return Display.PlotType() == ptNodeArrows ? Merged(OfSoil, RangeOfStructureNodeArrows2D(Context))
                                              : OfSoil;
}

// Later records lie on top.
void TVisualizationModel2D::DrawSurface(const TPlotContext& Context)
{
    DrawSoilFill2D(Context);
    // Every detail needs a shading record of its own, because DrawShading2D sets the detail on the
    // whole record.
    if (ShowsShading2D(Context))
        for (const TSurfaceDetail Detail : SoilDetails2D(Context))
            DrawShading2D(Context, AddShading(true, true), Detail);
    DrawMeshLines2D(Context);
    DrawMaterialLabels2D(Context);
}

bool TVisualizationModel2D::SurfaceFollowsLegend() const
{
    // A ptSoilFill plot stores the legend colours in its triangles, so the surface is out of date
    // once the legend changes.
    return TVisualizationBase::SurfaceFollowsLegend() || DisplayManager().PlotType() == ptSoilFill;
}

void TVisualizationModel2D::DoDrawPlot(const TPlotContext& Context)
{
    TDisplayManager& Display = DisplayManager();
    PlotOutputSettings().IsCrossSecDisplayed = true;
    StoreResultGridStep(Display, Context.Mesh);
    // This has to come before DrawContourLines2D, which fills the scan line. Only sltOFF is
    // replaced, so another choice of the user stays, and the new setting remains after drawing.
    if (IsContourLinePlot2D(Display.PlotType()) && NeedsScanLine(Context) && Display.ScanLineType == sltOFF)
        Display.ScanLineType = sltMinMax;
    // The drawers of nodes and stress points need these collections in the scene, so they are
    // added before any of them runs.
    AddPointCollections();

    DrawContourLines2D(Context);
    DrawMeshQualityCircle(Context);
    DrawClusterBorders(Context, layerGeo);
    DrawPhreaticAndFrostLines(Context);
    DrawLoads(Context);
    DrawBoundaries2D(Context);
    DrawStructures2D(Context);
    DrawResultGlyphs(Context);
    DrawStructureNodeArrows2D(Context);
    DrawSoilNodes2D(Context);
    DrawInputNodes(Context);
    DrawFixities2D(Context);
    DrawStructureNodes(Context);
    DrawStressPoints2D(Context);
    DrawPlotAnnotations(Context);
}

void TVisualizationModel2D::DrawCrossSections(const TPlotContext& Context)
{
    DrawOpenCuts(Context);
}

void TVisualizationModel2D::DrawSelectedStructure(const TPlotContext& Context, const TStructure& Structure,
                                                  TPlotRecLayer Layer, TColor Color)
{
    DrawSelectedStructure2D(Context, Structure, Layer, Color);
}

void TVisualizationModel2D::DrawSelectedSoilElement(const TPlotContext& Context, const TSoilElem& Element,
                                                    TPlotRecLayer Layer, TColor Color)
{
    DrawSelectedSoilElement2D(Context, Element.Index(), Layer, Color);
}

void TVisualizationModel2D::AddPointCollections()
{
    // Both collections share a layer. The nodes are added second and so lie over the stress
    // points.
    PlotData().AddStressPointCollection(layerAboveStructures);
    PlotData().AddNodeCollection(layerAboveStructures, true);
}

void TVisualizationModel2D::DrawClusterBorders(const TPlotContext& Context, TPlotRecLayer Layer)
{
    DrawClusterBorders2D(Context, Layer);
}

void TVisualizationModel2D::DrawLoads(const TPlotContext& Context)
{
    DrawLoads2D(Context);
}

void TVisualizationModel2D::DrawModelContour(const TPlotContext& Context)
{
    DrawModelContour2D(Context);
}

void TVisualizationModel2D::DrawPlotAnnotations(const TPlotContext& Context) const
{
    // The offset comes from a virtual method, so a derived view can move the labels without
    // replacing this one.
    DrawAnnotations2D(Context, ProjectManager().PhaseList(), [&](const TLabelAnnotation& Label, int Node) {
        return GetAnnotationOffset(Context, Label, Node);
    });
}
