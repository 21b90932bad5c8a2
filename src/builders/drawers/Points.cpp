/*
 * Draws nodes and stress points, the latter as symbols of their plastic state where the plot asks
 * for it. For a node, its visibility is tested first, then its drawn position goes to a common
 * helper. The stress point drawer looks up a point's state in a query it keeps for its whole life,
 * turns it into a symbol or into nothing, and adds that to the scene. Single points pass through
 * these steps one at a time, while the plastic points of the soil are first collected in blocks
 * and then drawn together.
 */
#include "builders/drawers/Points.h"

#include "builders/drawers/Structures.h"
#include "builders/drawers/WorkplaneFilter.h"
#include "builders/stages/Blocks.h"

namespace {

void DrawNode(const TPlotContext& Context, int Node, const TSvkPoint& Position, const TSvkPoint& Normal)
{
    // Nodes are indexed from 0 but numbered from 1, so index 0 is shown as 1.
    Context.PlotData.AddNode(Position, Node + 1, 1, Context.Color(clNodes), Context.Shows(gfNodeNumbers),
                             Normal);
}

// By state, from 1. Inaccurate points have the state plus 10, and look the same.
constexpr std::pair<TSymbol, TColorIndex> PlasticSymbols[] = {{symPlasticPointRect, clMohrCoulomb},
                                                              {symPlasticPointRect, clTensionCutOff},
                                                              {symCap, clCap},
                                                              {symCapHardening, clCapHardening},
                                                              {symHardening, clHardening}};

} // namespace

void DrawStructureNodes(const TPlotContext& Context)
{
    // Saves the walk through all structures when not a single node is visible.
    if (Context.VisibilityManager.Leaves(TEntityKind::Node).TrueCount(stVisibility) == 0)
        return;
    // Structures of a type that is not listed get no nodes here, loads among them.
    for (const TStructureType Type : {fsBeam, fsHeatpipe, fsEmbeddedPile, fsVolumePile, fsNodeToNodeAnchor,
                                      fsAnchorGroutBody, fsPointSupport, fsPlate, fsFloor, fsGeoGrid, fsWall,
                                      fsInterface, fsPlate2D, fsGeoGrid2D, fsEmbeddedPileRow, fsSurfaceDrain})
        for (const TStructure& Structure : Context.VisibleStructures(Type)) {
            // Positions belong to the structure, so a node that two structures share is drawn once
            // for each, where that structure has it.
            const TStructurePositions At =
                StructurePositions(Context, Structure, HasConnectivityOffset(Structure));
            for (int Local = 0; Local < Structure.NodeCount; ++Local)
                if (Context.IsVisible(Context.Mesh.Node(Structure.Nodes[Local])))
                    DrawNode(Context, Structure.Nodes[Local], At[Local], Structure.LocalCoords.Axis3);
        }
}

void DrawSoilNode(const TPlotContext& Context, int Node, int Element, const TSvkPoint& Normal)
{
    if (Context.IsVisible(Context.Mesh.Node(Node)))
        DrawNode(Context, Node,
                 Context.Deformation.GetSoilNodePosition(Element, Node,
                                                         Context.DisplayManager.IsConnectivityPlot()),
                 Normal);
}

// ---- Stress points ----

// The plot of all states has a vector, and a flag for each state. The others show the history of one state.
TStressPointDrawer::TStressPointDrawer(const TPlotContext& Context, TColor Color, TPlotRecLayer Layer)
    : FContext(Context), FColor(Color), FLayer(Layer),
      FShowsPlasticPoints(Context.DisplayManager.DisplayType().HasPlasticPoints()),
      FState(Context.ResultData,
             Context.DisplayManager.DisplayType().HasVector ? ctPlasticPointTypeText
                                                            : Context.DisplayManager.Quantity(),
             {.IsSmoothed = false})
{
}

// Returns -1 for a point that is not to be drawn, which DrawState and the collecting loop both
// understand.
int TStressPointDrawer::ShownState(const TResultEntity& StressPoint) const
{
    const double Value = FState.Value(StressPoint);
    // Comparisons with NaN are false, so the negated test sends a point without a usable value
    // away as well. The limits also keep the value within the range of the casts below.
    if (!(Value >= 0 && Value < 128))
        return -1;
    const int State = int(Value);
    // With a flag for each state, 0 can be switched on like the others. In the history of one
    // state, 0 means that the point was never in it, and it is left out.
    const bool IsShown = FContext.DisplayManager.DisplayType().HasVector
                             ? FContext.Shows(PlasticPointGeometryFlag(std::uint8_t(State)))
                             : State != 0;
    return IsShown ? State : -1;
}

void TStressPointDrawer::DrawState(int State, int Number, const TSvkPoint& Position) const
{
    // Plots without plastic points also pass 0 here, to get the plain symbol.
    if (State == 0) {
        FContext.PlotData.AddStressPoint(Position, Number, StressPointSize, FColor,
                                         FContext.Shows(gfStressPointNumbers));
        return;
    }
    // State 13 gives 13 - 10 - 1 = 2, the same entry as state 3. The -1 of a point that isn't
    // shown gives -2, and state 6 gives 5; both are outside the table, so nothing is drawn.
    const int Index = (State > 10 ? State - 10 : State) - 1;
    if (!IsValidIndex(Index, int(std::size(PlasticSymbols))))
        return;
    const auto [Symbol, Color] = PlasticSymbols[Index];
    FContext.PlotData.AddPlasticPoint(Position, Symbol, Number, 1, FContext.Color(Color), FLayer);
}

void TStressPointDrawer::DrawStressPoint(const TStressPoint& StressPoint) const
{
    // In a plot of plastic points the state decides whether the point appears; its own visibility
    // is asked for only in the other plots.
    if (FShowsPlasticPoints)
        DrawPlasticPoint(StressPoint, FContext.Deformation.GetSoilStressPointPosition(StressPoint));
    else if (FContext.IsVisible(StressPoint))
        DrawState(0, StressPoint.Number(), FContext.Deformation.GetSoilStressPointPosition(StressPoint));
}

void TStressPointDrawer::DrawStressPoint(const TStructureStressPoint& StressPoint) const
{
    const TSvkPoint Position = StressPoint.Coord(true);
    if (FShowsPlasticPoints)
        DrawPlasticPoint(StressPoint, Position);
    else if (FContext.IsVisible(StressPoint))
        DrawState(0, StressPoint.GlobalID(), Position);
}

void TStressPointDrawer::DrawPlasticPoint(const TStressPoint& StressPoint, const TSvkPoint& Position) const
{
    // The result is looked up by element and local index, while the label shows the point's number
    // in the mesh.
    DrawState(
        ShownState(TResultEntity::SoilStressPoint(StressPoint.ElementIndex(), StressPoint.LocalIndex())),
        StressPoint.Number(), Position);
}

void TStressPointDrawer::DrawPlasticPoint(const TStructureStressPoint& StressPoint,
                                          const TSvkPoint& Position) const
{
    DrawState(ShownState(TResultEntity::StructureStressPoint(StressPoint.Structure().GlobalID,
                                                             StressPoint.LocalIndex())),
              StressPoint.GlobalID(), Position);
}

void TStressPointDrawer::DrawSoilPlasticPoints() const
{
    struct TPoint
    {
        int State, Number;
        TSvkPoint Position;
    };
    const TWorkplaneFilter Plane(FContext);
    // Writes only to the vector it is given and otherwise just reads, so the blocks don't depend
    // on each other.
    const auto Collect = [&](std::vector<TPoint>& Points, int First, int End) {
        for (int Index = First; Index < End; ++Index) {
            const TStressPoint Point = FContext.Mesh.StressPoint(Index);
            // Tested before the state, so that points of hidden elements or off the plane cost no
            // lookup of a result.
            if (!FContext.IsElementShown(Point.ElementIndex()) || !Plane.HasStressPoint(Point))
                continue;
            const int State =
                ShownState(TResultEntity::SoilStressPoint(Point.ElementIndex(), Point.LocalIndex()));
            // State 0 is kept as well, since it may be switched on and is then drawn as a plain
            // stress point.
            if (State >= 0)
                Points.push_back(
                    {State, Point.Number(), FContext.Deformation.GetSoilStressPointPosition(Point)});
        }
    };
    // Drawing is left to this loop because it adds to the plot data that all blocks would share.
    for (const auto& Points : FillBlocks(FContext.Mesh.StressPointCount(), std::vector<TPoint>(), Collect))
        for (const TPoint& Point : Points)
            DrawState(Point.State, Point.Number, Point.Position);
}
