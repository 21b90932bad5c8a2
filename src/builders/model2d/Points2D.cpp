/*
 * Marks single points of a 2D model: soil nodes, input nodes, fixities, arrows at structure nodes,
 * and stress points. Flags, plot type and visibility are tested before the lists or the mesh are
 * walked, so marks that are switched off cost little. Soil nodes and ordinary stress points are
 * left out where the plot type draws its own. The arrows at structures and their range both take
 * their nodes from NodesOfVisibleStructures, so the range covers the nodes that have arrows.
 */
#include "builders/model2d/Points2D.h"

#include "builders/drawers/Points.h"
#include "builders/drawers/Structures.h"
#include "builders/glyphs/ResultGlyphs.h"
#include "builders/glyphs/ShownNodes.h"
#include "core/text/Translate.h"

#include <algorithm>

namespace {

constexpr double MarkSize = 1.2; // of input nodes and fixities

void DrawInterfacePlasticPoints(const TPlotContext& Context)
{
    for (const TStructure& Interface : Context.DataModel.Structures.Items(fsInterface))
        DrawInterfacePlasticPoints2D(
            Context, Interface,
            StructurePositions(Context, Interface, Context.DisplayManager.IsConnectivityPlot()));
}

// Those that have arrows, each once.
std::vector<int> NodesOfVisibleStructures(const TPlotContext& Context)
{
    std::vector<int> Nodes;
    for (const TStructureType Type : {fsPlate2D, fsGeoGrid2D, fsEmbeddedPileRow})
        for (const TStructure& Structure : Context.VisibleStructures(Type))
            if (Structure.Enabled)
                Nodes.insert(Nodes.end(), Structure.Nodes.begin(),
                             Structure.Nodes.begin() + Structure.NodeCount);
    // std::unique removes equal neighbours only, so the nodes must be sorted first: plates with
    // nodes 3 5 and 5 8 give 3 5 5 8, and then 3 5 8.
    std::ranges::sort(Nodes);
    Nodes.erase(std::unique(Nodes.begin(), Nodes.end()), Nodes.end());
    return Nodes;
}

} // namespace

// Node is an index from 0, while the number handed to the plot counts from 1: index 41 goes in as
// 42. The visibility of the single node is tested here, so callers may pass any node of the mesh.
void DrawNodeSymbol(const TPlotContext& Context, int Node, const TSvkPoint& Position, const TSvkPoint& Normal)
{
    if (Context.IsVisible(Context.Mesh.Node(Node)))
        Context.PlotData.AddNode(Position, Node + 1, 1, Context.Color(clNodes), Context.Shows(gfNodeNumbers),
                                 Normal);
}

void DrawSoilNodes2D(const TPlotContext& Context)
{
    if (DrawsOwnNodes(Context.DisplayManager.PlotType()) || !IsAnyVisible(Context, TEntityKind::Node))
        return;
    // ShownSoilNodes lists a node once however many elements share it, so no symbol is drawn on
    // top of its double.
    for (const TShownNode& Shown : ShownSoilNodes(Context))
        DrawNodeSymbol(Context, Shown.Node, NodePosition2D(Context, Shown.Node), TSvkPoint::UnitZ());
}

void DrawInputNodes(const TPlotContext& Context)
{
    if (!Context.Shows(gfInputNodes))
        return;
    const std::vector<int>& Numbers = Context.DataModel.InputNodes;
    const bool ShowsNumbers = Context.Shows(gfInputNodeNumbers);
    constexpr TSvkPoint Normal = TSvkPoint::UnitZ();
    // Entry counts the skipped numbers too, so a label keeps its place in the list. If the third
    // input node has number 57, its text before translation is "2 (Node 57)".
    for (int Entry = 0; Entry < std::ssize(Numbers); ++Entry) {
        const int Number = Numbers[Entry], Node = Context.Mesh.FindNode(Number);
        if (Node < 0)
            continue;
        TPlotRecSymbol& Symbol =
            Context.PlotData.AddSymbol(NodePosition2D(Context, Node), symNode, layerAboveStructures,
                                       {.Color = Context.Color(clInputNodes),
                                        .Size = MarkSize,
                                        .HasText = ShowsNumbers,
                                        .Normal = &Normal,
                                        .Item = T3DElemSide::Node(Number)});
        if (ShowsNumbers)
            Symbol.Script = QStringLiteral("%1 (%2)").arg(Entry).arg(TranslateFormat("Node %d", Number));
    }
}

void DrawFixities2D(const TPlotContext& Context)
{
    if (!Context.Shows(gfFixities))
        return;
    const TNodeFixities& Fixities = Context.DataModel.Fixities;
    const TColor Color = Context.Color(clFixations);
    // A node may be in more than one list: if it is fixed along X and Y, it gets both symbols at
    // the same position. The first entry spells out std::pair so that the type of the others is
    // known.
    for (const auto& [Numbers, Symbol] :
         {std::pair{&Fixities.X, symXFixation}, {&Fixities.Y, symYFixation}, {&Fixities.Rotation, symRoxFix}})
        for (const int Number : *Numbers)
            if (const int Node = Context.Mesh.FindNode(Number); Node >= 0)
                Context.PlotData.AddSymbol(NodePosition2D(Context, Node), Symbol, layerAboveStructures,
                                           {.Color = Color, .Size = MarkSize});
}

void DrawStructureNodeArrows2D(const TPlotContext& Context)
{
    if (Context.DisplayManager.PlotType() == ptNodeArrows)
        DrawNodeArrows(Context, NodesOfVisibleStructures(Context));
}

// Unlike DrawStructureNodeArrows2D, this does not test the plot type; that is up to the caller.
// Without visible, enabled structures the range stays as it was constructed.
TDisplayedRange RangeOfStructureNodeArrows2D(const TPlotContext& Context)
{
    const TResultQuery Quantity = Context.DisplayedQuantity();
    TDisplayedRange Range;
    for (const int Node : NodesOfVisibleStructures(Context))
        Widen(Range, Quantity.Value(TResultEntity::Node(Node)), Node + 1, -1);
    return Range;
}

void DrawInterfacePlasticPoints2D(const TPlotContext& Context, const TStructure& Interface,
                                  std::span<const TSvkPoint> At)
{
    if (!Interface.Enabled)
        return;
    const TStressPointDrawer Drawer(Context, Context.Color(clMohrCoulomb), layerAboveStructures);
    // Local counts stress points and positions alike, so At needs a position for each step of the
    // loop. The smaller count keeps it within both: five nodes and three stress points give three
    // marks.
    for (int Local = 0; Local < std::min<int>(Interface.NodeCount, Interface.NrStressPoints()); ++Local)
        Drawer.DrawPlasticPoint(
            TStructureStressPoint(Context.Mesh, Context.DataModel.Structures, Interface, Local), At[Local]);
}

void DrawStressPoints2D(const TPlotContext& Context)
{
    const TDisplayManager& Display = Context.DisplayManager;
    const TStressPointDrawer Drawer(Context, Context.Color(clStressPoint3D), layerAboveStructures);
    // A plot of plastic points never goes on to the ordinary stress points, even if it finds no
    // plastic ones. Interfaces are added only for calculation results and for the preview of
    // intermediate ones.
    if (Display.DisplayType().HasPlasticPoints()) {
        Drawer.DrawSoilPlasticPoints();
        if (Display.CallType() == catCalculationResults ||
            Display.CallType() == catPreviewIntermediateResults)
            DrawInterfacePlasticPoints(Context);
    } else if (!DrawsOwnStressPoints(Display.PlotType()) && IsAnyVisible(Context, TEntityKind::StressPoint)) {
        ForEachShownStressPoint(Context, [&](const TStressPoint& Point) { Drawer.DrawStressPoint(Point); });
    }
}
