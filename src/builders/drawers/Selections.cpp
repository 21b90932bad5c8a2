/*
 * Draws the marks of selected and highlighted nodes, stress points and structures. Callers compose
 * a label, a letter for the selection's own points or a word and number for curve points, and
 * ApplyLabelFlag removes it from the added symbol if labels are off. SelectedNodes merely lists
 * nodes, for DrawSelectedNode to draw one by one, whereas DrawSelectedStressPoints collects and
 * draws in one go.
 */
#include "builders/drawers/Selections.h"

#include "builders/drawers/Points.h"
#include "builders/drawers/Structures.h"
#include "core/text/Translate.h"
#include "entities/selection/SelectionManager.h"

namespace {

// Empty unless they are being selected.
std::vector<TNodeStressPoint> CurvePoints(const TSelectionManager& Selection)
{
    // The list may be null. Callers get a copy and can loop over it without testing for that.
    const TNodeStressPointList* List = Selection.NodeStressPointList();
    if (!List || !Selection.SelectsCurvePoints())
        return {};
    return {List->begin(), List->end()};
}

// Changes the symbol after it has been added, so it must be given the reference that the Add
// function returned.
void ApplyLabelFlag(const TPlotContext& Context, TPlotRecSymbol& Symbol)
{
    // Without a script it would show its number.
    if (!Context.Shows(gfSelectionLabels) || Symbol.Script.isEmpty()) {
        Symbol.Script.clear();
        Symbol.Text = false;
    }
}

void DrawSelectedStressPoint(const TPlotContext& Context, const TSvkPoint& Position, int Number,
                             const QString& Label, TPlotRecLayer Layer, TColor Color)
{
    ApplyLabelFlag(Context, Context.PlotData.AddSelectedStressPoint(Position, Number, StressPointSize, Label,
                                                                    Layer, Color));
}

} // namespace

std::vector<TSelectedNode> SelectedNodes(const TPlotContext& Context)
{
    const TSelectionManager& Selection = Context.SelectionManager;
    std::vector<TSelectedNode> Nodes;
    if (!Selection.SelectsPoints())
        return Nodes;
    // Letters follow the order of the selection: A, B, C. Curve points get their node number
    // instead and use up no letter.
    char16_t Letter = 'A';
    for (const TNode& Node : Selection.Nodes())
        Nodes.push_back({Node.Index(), QChar(Letter++)});
    for (const TNodeStressPoint& Point : CurvePoints(Selection))
        if (const TNode Node = Point.Node()) // volume piles exist only in some steps
            Nodes.push_back({Node.Index(), TranslateText("Node") + ' ' + QString::number(Node.Number())});
    return Nodes;
}

// Node.Node is an index, and index plus one is passed on as the number. In a connectivity plot the
// position also depends on Element.
void DrawSelectedNode(const TPlotContext& Context, const TSelectedNode& Node, TPlotRecLayer Layer,
                      TColor Color, int Element, const TSvkPoint* Normal)
{
    const TSvkPoint Position = Context.Deformation.GetSoilNodePosition(
        Element, Node.Node, Context.DisplayManager.IsConnectivityPlot());
    ApplyLabelFlag(Context, Context.PlotData.AddSelectedNode(Position, Node.Node + 1, 1, Node.Label, Layer,
                                                             Color, Normal));
}

void DrawSelectedStressPoints(const TPlotContext& Context)
{
    const TSelectionManager& Selection = Context.SelectionManager;
    if (!Selection.SelectsPoints())
        return;
    const TColor Color = Context.Color(clSelectedObjects);
    const auto DrawInSoil = [&](const TStressPoint& Point, const QString& Label) {
        DrawSelectedStressPoint(Context, Context.Deformation.GetSoilStressPointPosition(Point),
                                Point.Number(), Label, layerSelection, Color);
    };

    // The offset does not depend on how many nodes are selected, so a stress point keeps its
    // letter when nodes are added. With a maximum of 10, say, the first would be K.
    char16_t Letter = 'A' + TSelectionManager::MaxPreCalcPoints; // after those of the nodes
    for (const TStressPoint& Point : Selection.StressPoints())
        DrawInSoil(Point, QChar(Letter++));
    for (const TNodeStressPoint& Point : CurvePoints(Selection)) {
        const QString Label = TranslateText("Stress point") + ' ' + QString::number(Point.ID());
        // Soil is tried first, then a structure; a point that has neither at present is left out.
        if (Point.StressPoint())
            DrawInSoil(Point.StressPoint(), Label);
        else if (const TStructureStressPoint& Own = Point.StructureStressPoint())
            DrawSelectedStressPoint(Context, Own.Coord(true), Own.GlobalID(), Label, layerSelection, Color);
    }
}

// Item.Elem holds the number of a node or stress point here, depending on Side. Other sides draw
// nothing, nor does a number that is not found. The empty label makes ApplyLabelFlag switch the
// text off, so the mark appears without a number.
void DrawHighlightedPoint(const TPlotContext& Context, const T3DElemSide& Item)
{
    const TColor Color = Context.Color(clHighLight);
    if (Item.Side == esNode) {
        if (const int Node = Context.Mesh.FindNode(Item.Elem); Node >= 0)
            DrawSelectedNode(Context, {Node, {}}, layerInteraction, Color);
    } else if (Item.Side == esStressPoint) {
        if (const TStressPoint Point = Context.DataModel.GetStressPoint(Item.Elem))
            DrawSelectedStressPoint(Context, Context.Deformation.GetSoilStressPointPosition(Point), Item.Elem,
                                    {}, layerInteraction, Color);
    }
}

// Draws each face as one triangle through the first three nodes it lists. These are local node
// numbers, which index the positions in At.
void DrawSelectedAreaStructure(const TPlotContext& Context, const TStructure& Structure, TPlotRecLayer Layer,
                               TColor Color)
{
    const TStructurePositions At = StructurePositions(Context, Structure, HasConnectivityOffset(Structure));
    for (const TFaceNodes& Face : Structure.ShapeData()->Faces)
        Context.PlotData.AddSelectedTriangle(At[Face[0]], At[Face[1]], At[Face[2]], false, true, Layer,
                                             Color);
}

// Joins consecutive positions, so five nodes give four pipes and fewer than two give none. This
// needs the positions in their order along the line.
void DrawSelectedLineStructure(const TPlotContext& Context, const TStructure& Structure, TPlotRecLayer Layer,
                               TColor Color)
{
    const TStructurePositions At = StructurePositions(Context, Structure, HasConnectivityOffset(Structure));
    for (int Local = 1; Local < At.Count(); ++Local)
        Context.PlotData.AddSelectedPipe(At[Local - 1], At[Local], StructurePipeWidth, Layer, Color);
}
