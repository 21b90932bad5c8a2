/*
 * Draws structures as lines with their results on top, and places labels beside those results.
 * FindRange passes the range to the display manager itself, sets the automatic scale and notifies
 * listeners, then returns nothing to its caller. It also fills FExtremes, which DrawResults needs
 * later for the indicators. GetAnnotationOffset repeats the plot type choices of DrawResults, so a
 * change to how one type is drawn has to be made in both.
 */
#include "builders/structures/VisualizationStructures2D.h"

#include "builders/drawers/Overlays.h"
#include "builders/model2d/Structures2D.h"
#include "builders/stages/RoundOff.h"
#include "builders/structures/CapacityLines.h"
#include "builders/structures/StructureHits.h"
#include "builders/structures/StructureLines.h"
#include "builders/structures/StructurePoints.h"
#include "catalogue/PlotTypeFacts.h"
#include "visualization/annotations/PlotAnnotations.h"

// ---- Queries ----

bool TVisualizationStructures2D::IsStructureVisible(const TStructure& Structure) const
{
    return FStructures.Has(Structure.GlobalID) && TVisualizationBase::IsStructureVisible(Structure);
}

void TVisualizationStructures2D::ProcessHitData(THitData& HitData) const
{
    CompleteStructureHit({Context(), FStructures}, HitData);
}

double TVisualizationStructures2D::ValueAtHit(TContourType Quantity, const THitData& HitData) const
{
    return StructureValueAtHit(Context(), Quantity, HitData);
}

std::vector<double> TVisualizationStructures2D::CollectValues(const TPlotContext& Context) const
{
    return CollectStructureValues({Context, FStructures});
}

// ---- The scene ----

// Diagrams are drawn twice as large as in other views, so the range is handed over here.
std::optional<TDisplayedRange> TVisualizationStructures2D::FindRange(const TPlotContext& Context)
{
    FExtremes = FindStructureRange({Context, FStructures});
    // The rounding is derived from the range and stored in it, so this must come before the range
    // goes to the display manager.
    FExtremes.Range.RoundOff = RoundOffOf(Context, FExtremes.Range);
    TDisplayManager& Display = DisplayManager();
    Display.SetMinMaxValues(FExtremes.Range);
    // An empty range has no size to scale by, and a locked legend keeps its scale factor.
    // Otherwise half the size is passed: 50 for a range of size 100.
    if (!FExtremes.Range.IsEmpty() && !Display.LegendLocked())
        Display.ScaleFactors().SetAutoScaleFactor(Display.GetScaleGroup(), 0.5 * FExtremes.Range.Size());
    OnMinMaxCalculated.Notify();
    return std::nullopt;
}

void TVisualizationStructures2D::DoDrawPlot(const TPlotContext& Context)
{
    const TStructurePlot Plot(Context, FStructures);
    PlotOutputSettings().IsCrossSecDisplayed = true;
    AddPointCollections();

    DrawLineStructures(Plot);
    for (const TStructure& Structure : Plot.VisibleStructures())
        if (Structure.StructureType() == fsFixedAnchor)
            DrawFixedAnchor(Context, Structure);
    DrawResults(Plot);
    DrawFootForces(Plot);
    DrawCapacityLines(Plot);
    DrawViewLocalAxes(Plot);
    DrawViewNodes(Plot);
    DrawViewFixities(Plot);
    DrawPlotAnnotations(Context);
}

void TVisualizationStructures2D::DrawResults(const TStructurePlot& Plot) const
{
    const TPlotType PlotType = DisplayManager().PlotType();
    // Plastic points take precedence over the plot type, so no diagram or arrows are drawn with
    // them.
    if (DisplayManager().DisplayType().HasPlasticPoints())
        DrawViewPlasticPoints2D(Plot);
    else if (PlotType == ptNodeArrows)
        DrawLineArrows(Plot, clDirectionsWater);
    else if (IsDeformationPlot(PlotType))
        DrawLineDeformations(Plot);
    else if (Is(PlotType, TPlotTrait::IsDiagram))
        DrawLineDiagrams(Plot);
    if (Is(PlotType, TPlotTrait::MarksExtremes))
        DrawMinMaxIndicators(Plot, FExtremes);
}

std::optional<TSvkPoint> TVisualizationStructures2D::GetAnnotationOffset(const TPlotContext& Context,
                                                                         const TLabelAnnotation& Label,
                                                                         int Node) const
{
    const TStructure* Structure = Label.ContextType == ctStructuralElement
                                      ? Context.DataModel.Structures.Find(Label.ContextID)
                                      : nullptr;
    // Stays -1 both for a label that belongs to no structure and for a node that the structure
    // does not have; either way the label gets the default offset.
    const int Local = Structure ? Structure->LocalNodeIndex(Node) : -1;
    if (Local < 0)
        return TSvkPoint();
    if (!IsStructureVisible(*Structure)) // its result would seem to be that of another structure
        return Label.CaptionType == ctResultValue ? std::nullopt : std::optional(TSvkPoint());
    const TStructurePlot Plot(Context, FStructures);
    const TPlotType PlotType = DisplayManager().PlotType();
    // The distance from the node's place in the deformed mesh to where this plot draws it. If
    // these are 10 and 12 along an axis, Beside is 2, and a diagram offset of 3 puts the label at
    // 5. NodePosition takes the global node number, but the two offset functions take the local
    // index.
    const TSvkPoint Beside = Plot.NodePosition(*Structure, Node) - Context.Deformation.GetNodePosition(Node);
    if (PlotType == ptNodeArrows || IsDeformationPlot(PlotType))
        return Beside + Plot.VectorOffset(*Structure, Local);
    return Is(PlotType, TPlotTrait::IsDiagram) ? Beside + Plot.ValueOffset(*Structure, Local) : TSvkPoint();
}
