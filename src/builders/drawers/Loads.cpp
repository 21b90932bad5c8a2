/*
 * Turns the loads of a model into arrows and, for loads with several nodes, into an outline that
 * joins the free ends of those arrows. Each public function chooses a structure type, its static
 * and dynamic quantities, a scale and a colour, and one drawer object then serves the visible
 * loads of that kind. For each load the node positions come first, then each node's arrow is drawn
 * and its free end collected for the outline. Water loads go through a loop of their own, which
 * cuts the outline off where the pressure changes sign.
 */
#include "builders/drawers/Loads.h"

#include "builders/drawers/Structures.h"
#include "builders/glyphs/Spacing.h"

namespace {

// Dynamic is ctNone for a kind without a dynamic part; the drawer then uses the static result
// alone.
struct TLoadKind
{
    TStructureType Type;
    TContourType Static, Dynamic;
    TScaleGroup ScaleGroup;
    TColorIndex Color;
};

constexpr double MinSpacing = 0.01; // as a fraction of the mesh diagonal

// One sees through several rows of arrows on an area, but a small area needs more than one.
double SpacingOnAreas(const TPlotContext& Context, TStructureType Type)
{
    TBox Loaded;
    for (const TStructure& Load : Context.DataModel.Structures.Items(Type))
        for (const int Node : std::span(Load.Nodes).first(Load.NodeCount))
            Loaded.ExpandToContain(Context.Mesh.Coords()[Node]);
    // A quarter of the loaded box's share of the mesh diagonal, within limits: loads across 6 % of
    // the model give 0.25 * 0.06 = 0.015, and from 10 % upwards the result stays at 0.025.
    return std::clamp(0.25 * Loaded.Diagonal() / Context.MeshDiagonal(), MinSpacing, 0.025);
}

// Draws the arrows of one kind of load, and the outlines that join their free ends.
class TLoadDrawer
{
public:
    // FSpacing reads FHasArea while it is initialised, so FHasArea must stay declared before it.
    TLoadDrawer(const TPlotContext& Context, const TLoadKind& Kind)
        : FContext(Context), FColor(Context.Color(Kind.Color)),
          FScale(Context.DisplayManager.ScaleFactors().GetScaleFactor(Kind.ScaleGroup) * 0.05 *
                 Context.MeshDiagonal()),
          FPointsAway(Kind.Type == fsPrediscDispl),
          // Storage units, because dynamic loads have no unit to convert by.
          FStatic(Context.ResultData, Kind.Static, {.IsSmoothed = false, .InStorageUnits = true}),
          FHasArea(TStructureTypeSet{fsDistLoad, fsWDistLoad}.Has(Kind.Type)),
          FSpacing(Context.MeshDiagonal(), FHasArea ? SpacingOnAreas(Context, Kind.Type) : MinSpacing)
    {
        if (Kind.Dynamic != ctNone)
            FDynamic.emplace(Context.ResultData, Kind.Dynamic,
                             TQueryOptions{.IsSmoothed = false, .InStorageUnits = true});
    }

    // Fading waits for the end of the drawer's life, when the set holds the outlines of all its
    // loads.
    ~TLoadDrawer()
    {
        if (FOutlines && FHasArea)
            FOutlines->FadeWhereDense();
    }
    TLoadDrawer(const TLoadDrawer&) = delete;
    TLoadDrawer& operator=(const TLoadDrawer&) = delete;

    TStructurePositions Positions(const TStructure& Load) const
    {
        return StructurePositions(FContext, Load, FContext.DisplayManager.IsConnectivityPlot());
    }

    // Returns the end that is not at the node. A NaN or infinite load has no arrow.
    TSvkPoint DrawArrow(const TStructure& Load, int Local, const TSvkPoint& Position)
    {
        const TResultEntity Node = TResultEntity::StructureNode(Load.GlobalID, Local);
        // Both parts are added before scaling, so one arrow shows the total: -3 static and 1
        // dynamic give -2 times FScale.
        const TSvkPoint Arrow =
            FScale * (FStatic.Vector(Node) + (FDynamic ? FDynamic->Vector(Node) : TSvkPoint()));
        if (!Arrow.IsFinite() || Arrow == TSvkPoint())
            return Position;
        // A load's arrow ends at the node, which leaves its tail free; a prescribed displacement
        // starts there, which leaves its head free.
        const TSvkPoint Tail = FPointsAway ? Position : Position - Arrow;
        // Created on demand, so a kind without a drawable value adds no empty set to the scene.
        if (!FArrows)
            FArrows = &FContext.PlotData.AddArrows(layerMain);
        // A point load has no outline that would show it.
        if (Load.NodeCount == 1 || FSpacing.Takes(Position))
            FArrows->Add(Tail, Tail + Arrow, FColor);
        // Returned even if the spacing left the arrow out, so the outline still follows the value
        // at this node.
        return FPointsAway ? Position + Arrow : Tail;
    }

    void DrawOutline(const TPoly& Ends, bool IsClosed)
    {
        if (Ends.Count() < 2)
            return;
        if (!FOutlines)
            FOutlines = &FContext.PlotData.AddPlotRecLinePieces(layerMain);
        // A closed outline starts at 0, where the predecessor wraps round: with 4 ends, (0 + 3) %
        // 4 joins end 3 to end 0.
        for (int Index = IsClosed ? 0 : 1; Index < Ends.Count(); ++Index)
            FOutlines->AddLine(Ends[(Index + Ends.Count() - 1) % Ends.Count()], Ends[Index], FColor);
    }

private:
    const TPlotContext& FContext;
    const TColor FColor;
    const double FScale;
    const bool FPointsAway;
    const TResultQuery FStatic;
    std::optional<TResultQuery> FDynamic;
    const bool FHasArea;
    TSpacing FSpacing;
    TPlotRecArrows* FArrows = nullptr;
    TPlotRecLinePieces* FOutlines = nullptr;
};

void DrawLoadsOfKind(const TPlotContext& Context, const TLoadKind& Kind, bool HasClosedOutline)
{
    TLoadDrawer Drawer(Context, Kind);
    for (const TStructure& Load : Context.VisibleStructures(Kind.Type)) {
        const TStructurePositions At = Drawer.Positions(Load);
        TPoly Ends;
        for (int Local = 0; Local < Load.NodeCount; ++Local)
            Ends.Add(Drawer.DrawArrow(Load, Local, At[Local]));
        // One node with an arrow is enough to make the two differ, and the outline then returns to
        // the load at the nodes without one.
        if (!std::ranges::equal(Ends, At)) // else the step doesn't apply it
            Drawer.DrawOutline(Ends, HasClosedOutline);
    }
}

} // namespace

void DrawPointLoads(const TPlotContext& Context)
{
    DrawLoadsOfKind(Context, {fsPointLoad, ctPointLoad, ctPointLoadDynamic, sgLoadPoint, clPointLoad}, false);
}

void DrawLineLoads(const TPlotContext& Context)
{
    DrawLoadsOfKind(Context, {fsLineLoad, ctLineLoad, ctLineLoadDynamic, sgLoadLine, clLineLoad}, false);
}

void DrawDistributedLoads(const TPlotContext& Context)
{
    DrawLoadsOfKind(Context, {fsDistLoad, ctAreaLoad, ctAreaLoadDynamic, sgLoadArea, clAreaLoad}, true);
}

void DrawPrescribedDisplacements(const TPlotContext& Context)
{
    DrawLoadsOfKind(Context,
                    {fsPrediscDispl, ctPrescribedDisplacement, ctPrescribedDisplacementDynamic, sgPrescDispl,
                     clPrescribedDisplacements},
                    true);
}

void DrawWaterLoads(const TPlotContext& Context)
{
    TLoadDrawer Drawer(Context, {fsWDistLoad, ctWaterLoad, ctNone, sgWaterLoad, clWaterLoad});
    for (const TStructure& Load : Context.VisibleStructures(fsWDistLoad)) {
        // Pressure is negative; above the water level the value is positive.
        TShortList<double, TStructure::MaxNodes> Pressure;
        for (int Local = 0; Local < Load.NodeCount; ++Local)
            Pressure.Add(Context.DataModel.Structures.WaterPressure(Load, Local));
        if (std::ranges::none_of(Pressure, [](double Value) { return Value < 0; }))
            continue;

        const TStructurePositions At = Drawer.Positions(Load);
        TPoly Ends;
        // Relies on the local nodes running round the load, so that Next is a neighbour and the
        // ends come out in outline order.
        for (int Local = 0; Local < Load.NodeCount; ++Local) {
            const int Next = (Local + 1) % Load.NodeCount;
            const double Here = Pressure[Local], There = Pressure[Next];
            // Includes zero, while the test below is strict: a node exactly at the water level
            // adds one point, not two.
            if (Here <= 0)
                Ends.Add(Drawer.DrawArrow(Load, Local, At[Local]));
            // The pressure is taken as linear between the nodes: -30 here and 10 there give -30 /
            // (-30 - 10) = 0.75, so the outline meets the load three quarters of the way to the
            // next node.
            if ((Here < 0 && There > 0) || (Here > 0 && There < 0))
                Ends.Add(At[Local] + Here / (Here - There) * (At[Next] - At[Local]));
        }
        if (Ends.Count() > 2)
            Drawer.DrawOutline(Ends, true);
    }
}
