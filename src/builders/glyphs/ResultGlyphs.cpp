/*
 * Draws the displayed quantity at the nodes, stress points or element centres of the soil, and
 * leaves grid plots to DrawGridGlyphs. DrawResultGlyphs chooses the way by plot type. Arrows are
 * gathered in parallel, each block filling a set of its own that is then appended to the scene's
 * set, while coloured points and labels are added to the scene one at a time. AddArrow decides for
 * both kinds of arrow plot which vectors are drawn and how they are scaled.
 */
#include "builders/glyphs/ResultGlyphs.h"

#include "builders/drawers/Points.h"
#include "builders/drawers/PrincipalDirections.h"
#include "builders/glyphs/GridGlyphs.h"
#include "builders/glyphs/ShownNodes.h"
#include "builders/stages/Blocks.h"
#include "results/ResultDigits.h"

#include <algorithm>

namespace {

constexpr double NodeSize = 1;

bool Is3D(const TPlotContext& Context)
{
    return Context.Mesh.ElementType().Is3D();
}

TResultEntity EntityOf(const TStressPoint& Point)
{
    return TResultEntity::SoilStressPoint(Point.ElementIndex(), Point.LocalIndex());
}

// Runs Fill(Arrows, First, End) over the items in parallel, into one set of the scene.
template <typename F> void DrawArrows(const TPlotContext& Context, TPlotRecLayer Layer, int Count, F Fill)
{
    TPlotRecArrows& Arrows = Context.PlotData.AddArrows(Layer);
    Arrows.IsThinnedOut = true;
    // Each block fills a set that starts empty with the scene's origin, so Fill needs no lock as
    // long as it adds to the set it is given and not to the scene.
    for (const TPlotRecArrows& Part : FillBlocks(Count, TPlotRecArrows(Context.PlotData.Origin()), Fill))
        Arrows.Append(Part);
}

void DrawArrowsAtNodes(const TPlotContext& Context, std::span<const TShownNode> Nodes)
{
    const TResultQuery Quantity = Context.DisplayedQuantity();
    const TColor Color = Context.Color(clDisplacementDirections);
    DrawArrows(Context, Is3D(Context) ? layerMain : layerGeo, int(Nodes.size()),
               [&](TPlotRecArrows& Arrows, int First, int End) {
                   // First and End bound a half-open range: a block from 100 to 200 takes the
                   // nodes 100 to 199 of the list. Local is not used here, and DrawNodeArrows
                   // depends on that.
                   for (const auto& [Node, Element, Local] : Nodes.subspan(First, End - First))
                       if (Context.PassesFilter(Context.Mesh.Node(Node)))
                           AddArrow(Context, Arrows, Context.Deformation.GetSoilNodePosition(Element, Node),
                                    Quantity.Vector(TResultEntity::Node(Node)), Color);
               });
}

// Only 2D plots also show them in clusters where the quantity does not apply.
void DrawStressPointArrows(const TPlotContext& Context)
{
    const TResultQuery Quantity = Context.DisplayedQuantity();
    const TColor Color = Context.Color(clDirectionsWater);
    // The blocks count elements and not stress points, so First and End below are element indices.
    DrawArrows(Context, layerGeo, Context.Mesh.ElementCount(),
               [&](TPlotRecArrows& Arrows, int First, int End) {
                   ForEachShownStressPoint(Context, First, End, [&](const TStressPoint& Point) {
                       if (Context.PassesFilter(Point) &&
                           !(Is3D(Context) && Context.IsElementSkipped(Point.ElementIndex())))
                           AddArrow(Context, Arrows, Context.Deformation.GetSoilStressPointPosition(Point),
                                    Quantity.Vector(EntityOf(Point)), Color);
                   });
               });
}

// By their colour or a label. Where the quantity does not apply, points are plain, and 3D plots of colours
// have none.
void DrawStressPointValues(const TPlotContext& Context)
{
    const bool IsColored = Context.DisplayManager.PlotType() == ptStressPointColoring;
    // A colour plot shows all points that pass the filter; a label plot is limited to points that
    // are visible themselves, unless all are labelled.
    const bool ShowsAll = IsColored || AreAllLabelled(Context, TEntityKind::StressPoint);
    const bool ShowsNumbers = IsColored && Context.Shows(gfStressPointNumbers);
    const TColor Plain = Context.Color(clStressPoint3D);
    // Fetched in one go for the whole mesh, hidden soil included, because the list is read by the
    // global index of a point.
    std::vector<double> Values(Context.Mesh.StressPointCount());
    Context.DisplayedQuantity().ElementValues(nspStressPoint, 0, Values);
    ForEachShownStressPoint(Context, [&](const TStressPoint& Point) {
        // A point of a skipped element is left out only when colouring in 3D. Otherwise it is
        // drawn in the plain colour and with an empty label, so that its entry in Values is never
        // shown as a result.
        const bool IsSkipped = Context.IsElementSkipped(Point.ElementIndex());
        if (!(ShowsAll || Context.IsVisible(Point)) || !Context.PassesFilter(Point) ||
            (IsColored && IsSkipped && Is3D(Context)))
            return;
        const double Value = Values[Point.Index()];
        Context.PlotData.AddStressPoint(
            Context.Deformation.GetSoilStressPointPosition(Point), Point.Number(), StressPointSize,
            IsColored && !IsSkipped ? Context.Legend.GetValueColor(Value, Plain) : Plain, ShowsNumbers,
            IsColored || IsSkipped ? TLabelValue() : LabelOf(Context, Value));
    });
}

void DrawNodeLabels(const TPlotContext& Context)
{
    const bool ShowsAll = AreAllLabelled(Context, TEntityKind::Node);
    const TSmoothedField& Field = Context.Values.NodeField();
    const TColor Color = Context.Color(clNodes);
    // The value is read by element and local node, while visibility, filter and number go by the
    // node of the mesh.
    for (const auto& [Node, Element, Local] : ShownSoilNodes(Context)) {
        const TNode Shown = Context.Mesh.Node(Node);
        if (!(ShowsAll || Context.IsVisible(Shown)) || !Context.PassesFilter(Shown))
            continue;
        // Node indices start at 0 and the numbers shown at 1, so index 0 is drawn as node 1.
        Context.PlotData.AddNode(
            Context.Deformation.GetSoilNodePosition(Element, Node), Node + 1, NodeSize, Color, false,
            TSvkPoint::UnitY(),
            Context.IsElementSkipped(Element) ? TLabelValue() : LabelOf(Context, Field.At(Element, Local)));
    }
}

} // namespace

void AddArrow(const TPlotContext& Context, TPlotRecArrows& Arrows, const TSvkPoint& Position,
              const TSvkPoint& Vector, TColor Color)
{
    // Tested before scaling, since the limit is a share of the unscaled displayed maximum. Scaling
    // first would make the choice of arrows depend on the scale factor.
    if (!IsWorthDrawing(Context, Vector))
        return;
    const TSvkPoint Start = Context.Deformation.BeforeShownDisplacement(Position, Vector);
    Arrows.Add(Start, Start + Context.DisplayManager.ScaleVector(Vector), Color);
}

TLabelValue LabelOf(const TPlotContext& Context, double Value)
{
    // The number of digits follows from the quantity and from the value itself, so two labels in
    // one plot may differ in it.
    return {Value, DigitsOf(Context.DataModel, Context.DisplayManager.Quantity(), Value)};
}

void DrawResultGlyphs(const TPlotContext& Context)
{
    switch (Context.DisplayManager.PlotType()) {
    case ptNodeArrows:
        return DrawArrowsAtNodes(Context, ShownSoilNodes(Context));
    case ptStressPointArrows:
        return DrawStressPointArrows(Context);
    case ptPrincipalDirections:
    case ptPrincipalDirectionsNoColour:
        return TPrincipalDirectionDrawer(Context).DrawAtAllStressPoints();
    case ptCenterPrincipalDirections:
    case ptCenterPrincipalDirectionsNoColour:
        return TPrincipalDirectionDrawer(Context).DrawAtAllCenters();
    case ptStressPointColoring:
    case ptStressPointLabels:
        return DrawStressPointValues(Context);
    case ptNodeLabels:
        return DrawNodeLabels(Context);
    // Also reached by types that are not on the grid; DrawGridGlyphs returns at once for those.
    default:
        return DrawGridGlyphs(Context);
    }
}

void DrawNodeArrows(const TPlotContext& Context, std::span<const int> Nodes)
{
    std::vector<TShownNode> WithoutElement(Nodes.size());
    // The -1 stands for no element and no local node. DrawArrowsAtNodes asks for the value by node
    // alone, but it does pass the element on to GetSoilNodePosition, so that path has to keep
    // accepting -1.
    std::ranges::transform(Nodes, WithoutElement.begin(), [](int Node) { return TShownNode{Node, -1, -1}; });
    DrawArrowsAtNodes(Context, WithoutElement);
}
