/*
 * Puts symbols for the results and mesh points of a shown cut into the scene. DrawCutGlyphs
 * chooses at most one drawer from the plot type; that drawer takes places and results from Cut and
 * adds to Context.PlotData. DrawCutElementPoints works apart from that choice and marks the nodes
 * and stress points of the cut elements, except where the plot type already draws them. On a line,
 * the sets of arrows and crosses go above the structures and ignore depth, so that the pipe cannot
 * hide them.
 */
#include "builders/cuts/CutGlyphs.h"

#include "builders/drawers/Points.h"
#include "builders/glyphs/ResultGlyphs.h"
#include "builders/glyphs/ShownNodes.h"
#include "builders/stages/Blocks.h"

namespace {

// A line is drawn as a pipe, which would cover what lies along it.
TPlotRecLayer LayerOfGlyphs(const TShownCut& Cut, TPlotRecLayer OnPlane)
{
    return Cut.Frame().IsLine() ? layerAboveStructures : OnPlane;
}

void DrawPointArrows(const TPlotContext& Context, const TShownCut& Cut)
{
    // Vectors is indexed by cut point in the same way as Coords, so At.Point finds both the place
    // and its arrow.
    const std::vector<TSvkPoint> Vectors =
        Cut.Query(Context, Context.DisplayManager.Quantity()).Vectors(Cut.Soil());
    TPlotRecArrows& Arrows = Context.PlotData.AddArrows(LayerOfGlyphs(Cut, layerMain));
    Arrows.IsThinnedOut = true;
    Arrows.IsDepthSensitive = !Cut.Frame().IsLine();
    const TColor Color = Context.Color(clDisplacementDirections);
    for (const TCutPoint& At : Cut.DistinctPoints(Context))
        AddArrow(Context, Arrows, Cut.Soil().Coords[At.Point], Vectors[At.Point], Color);
}

void DrawStressPointArrows(const TPlotContext& Context, const TShownCut& Cut)
{
    const TResultQuery Quantity = Context.DisplayedQuantity();
    TPlotRecArrows& Arrows = Context.PlotData.AddArrows(LayerOfGlyphs(Cut, layerGeo));
    Arrows.IsThinnedOut = true;
    Arrows.IsDepthSensitive = !Cut.Frame().IsLine();
    const TColor Color = Context.Color(clDirectionsWater);
    Cut.ForEachValue(Context, [&](const TShownValue& At) {
        // MeshPoint counts from 1 but the mesh from 0. The result is addressed by element and by
        // the point's number within that element, so the global number is converted first.
        const int Local = Context.Mesh.StressPoint(At.MeshPoint - 1).LocalIndex();
        AddArrow(Context, Arrows, At.Position,
                 Quantity.Vector(TResultEntity::SoilStressPoint(At.Element, Local)), Color);
    });
}

void DrawCrosses(const TPlotContext& Context, const TShownCut& Cut)
{
    const std::span<const TCutCross> Crosses = Cut.Crosses(Context);
    const TPrincipalDirectionDrawer Drawer(Context);
    TPlotRecLinePieces& Arms = Context.PlotData.AddPlotRecLinePieces(LayerOfGlyphs(Cut, layerGeo));
    Arms.IsDepthSensitive = !Cut.Frame().IsLine();
    // The callback handles the crosses from First up to but not including End. It must add to the
    // Lines it is given, not to Arms.
    FillSet(Arms, int(Crosses.size()), [&](TPlotRecLinePieces& Lines, int First, int End) {
        for (const TCutCross& Cross : Crosses.subspan(First, End - First))
            Drawer.DrawAxes(Cross.Position, Cross.Axes, Lines);
    });
}

void DrawLabels(const TPlotContext& Context, const TShownCut& Cut, TEntityKind Kind)
{
    const bool ShowsAll = AreAllLabelled(Context, Kind);
    const TLeafStates& States = Context.VisibilityManager.Leaves(Kind);
    const TSvkPoint Normal = Cut.Frame().Up;
    // Elements that meet at a node can each offer it. The first offer draws the label, with the
    // value it carries, and later ones are dropped.
    std::vector<bool> IsDrawn(States.Count());
    Cut.ForEachValue(Context, [&](const TShownValue& At) {
        const int Index = At.MeshPoint - 1;
        if (!(ShowsAll || States.Get(Index, stVisibility)) || IsDrawn[Index])
            return;
        IsDrawn[Index] = true;
        const TLabelValue Label = LabelOf(Context, At.Value);
        if (Kind == TEntityKind::Node)
            Context.PlotData.AddNode(At.Position, At.MeshPoint, 1, Context.Color(clNodes), false, Normal,
                                     Label);
        else
            Context.PlotData.AddStressPoint(At.Position, At.MeshPoint, StressPointSize,
                                            Context.Color(clStressPoint3D), false, Label);
    });
}

} // namespace

void DrawCutGlyphs(const TPlotContext& Context, const TShownCut& Cut)
{
    const TPlotType PlotType = Context.DisplayManager.PlotType();
    if (PlotType == ptNodeArrows)
        DrawPointArrows(Context, Cut);
    else if (PlotType == ptStressPointArrows)
        DrawStressPointArrows(Context, Cut);
    else if (ShowsPrincipalDirections(PlotType))
        DrawCrosses(Context, Cut);
    else if (PlotType == ptNodeLabels)
        DrawLabels(Context, Cut, TEntityKind::Node);
    else if (PlotType == ptStressPointLabels)
        DrawLabels(Context, Cut, TEntityKind::StressPoint);
}

void DrawCutElementPoints(const TPlotContext& Context, const TShownCut& Cut, TPlotRecLayer PlasticLayer)
{
    const TDisplayManager& Display = Context.DisplayManager;
    // Where the plot type draws its own nodes, drawing them here as well would put two symbols in
    // one place.
    const bool ShowsNodes = !DrawsOwnNodes(Display.PlotType()) && IsAnyVisible(Context, TEntityKind::Node);
    // Plastic points need the stress points whatever the plot type is, even when none has been
    // made visible.
    const bool ShowsStressPoints =
        Display.DisplayType().HasPlasticPoints() ||
        (!DrawsOwnStressPoints(Display.PlotType()) && IsAnyVisible(Context, TEntityKind::StressPoint));
    if (!ShowsNodes && !ShowsStressPoints)
        return;

    const TStressPointDrawer Drawer(Context, Context.Color(clStressPoint3D), PlasticLayer);
    const TSvkPoint Normal = Context.Mesh.ElementType().Is3D() ? Cut.Frame().Up : TSvkPoint::UnitZ();
    // Neighbouring elements share nodes, so a node is marked once drawn and counts as part of the
    // first cut element that has it. Stress points are reached through their own element and need
    // no such record.
    std::vector<bool> IsDrawn(Context.Mesh.NodeCount());
    for (const int Index : Cut.Elements(Context)) {
        for (const int Node : Context.Mesh.ElementNodes(Index))
            if (ShowsNodes && !IsDrawn[Node]) {
                IsDrawn[Node] = true;
                DrawSoilNode(Context, Node, Index, Normal);
            }
        const TSoilElem Element = Context.Mesh.Element(Index);
        for (int Local = 0; ShowsStressPoints && Local < Element.NrStressPoints(); ++Local)
            Drawer.DrawStressPoint(Element.StressPoint(Local));
    }
}
