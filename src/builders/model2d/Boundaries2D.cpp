/*
 * Draws the borders, water lines and boundary conditions that lie over the soil of a 2D model. The
 * drawing functions test their flags before they add lines to the plot data. Clusters and boundary
 * conditions are given as node numbers, which FindNode turns into indices of the mesh, while the
 * phreatic and frost lines are given as coordinates. ClusterBorderPieces cuts an outline into
 * pairs of indices without drawing, and DrawClusterBorder relies on its order of two entries per
 * piece.
 */
#include "builders/model2d/Boundaries2D.h"

#include "builders/model2d/Points2D.h"

namespace {

// One row ties a flag to a node list and a colour, so that DrawBoundaries2D can treat these
// boundaries in one loop.
struct TFlowBoundary
{
    TGeometryFlag Flag;
    std::vector<int> TBoundaryConditions::*Nodes;
    TColorIndex Color;
};
constexpr TFlowBoundary FlowBoundaries[] = {
    {gfClosedBoundary, &TBoundaryConditions::ClosedNodes, clBoundaryClosed},
    {gfSeepageBoundary, &TBoundaryConditions::SeepageNodes, clBoundarySeepage},
    {gfInfiltrationBoundary, &TBoundaryConditions::InfiltrationNodes, clBoundaryInfiltration},
    {gfFluxBoundary, &TBoundaryConditions::FluxNodes, clBoundaryFlux},
    {gfHeadBoundary, &TBoundaryConditions::HeadNodes, clBoundaryHead},
};

// An outline lists the nodes of one element side after another, so a corner occurs twice. Where two such
// pairs meet, the outline jumps to a hole or another part of the cluster.
bool IsJump(std::span<const int> Outline, std::size_t Index)
{
    // In 4 5 5 8 8 9, the step from the second 5 to the first 8 is a jump: the 5 equals the entry
    // before it and the 8 the one after it. The first two tests keep all four indices inside the
    // outline.
    return Index > 0 && Index + 2 < Outline.size() && Outline[Index] == Outline[Index - 1] &&
           Outline[Index + 1] == Outline[Index + 2];
}

void DrawClusterBorder(const TPlotContext& Context, const TCluster& Cluster, TPlotRecLayer Layer)
{
    const std::vector<int> Ends = ClusterBorderPieces(Context.DataModel, Cluster);
    const TColor Color = Context.Color(clClusterContour);
    const auto Coords = Context.Mesh.Coords(!Context.DisplayManager.IsDeformedMesh());
    for (std::size_t Index = 0; Index < Ends.size(); Index += 2) {
        // A piece from 5 to 9 and its twin from 9 to 5 both end up as 9 to 5.
        int From = Ends[Index], To = Ends[Index + 1];
        // Two neighbours walk their common border in opposite directions; their dashes must coincide.
        if (!Cluster.HasSoil && From < To)
            std::swap(From, To);
        Context.PlotData.AddLine(Coords[From], Coords[To], Layer,
                                 {.Color = Color,
                                  .Width = Cluster.HasSoil ? 2.0 : 0.0,
                                  .Pen = Cluster.HasSoil ? Qt::SolidLine : Qt::DashLine,
                                  .Item = T3DElemSide::ClusterBorderSide()});
    }
}

void DrawSegments(const TPlotContext& Context, std::span<const TSvkPoint> Ends, TColorIndex Color)
{
    // Each pair is a segment of its own: four points give pipes 0-1 and 2-3, but none from 1 to 2.
    // A last point without a partner is ignored.
    for (std::size_t Index = 0; Index + 1 < Ends.size(); Index += 2)
        Context.PlotData.AddPipe(Ends[Index], Ends[Index + 1], layerGeo,
                                 {.Color = Context.Color(Color), .Width = 2});
}

// Numbers holds the nodes of one element side after another; an incomplete last side is not drawn.
void DrawBoundary(const TPlotContext& Context, std::span<const int> Numbers, TColorIndex Color,
                  TPlotRecLayer Layer)
{
    const int SideNodes = Context.DataModel.GenInfo.NrSideNodes;
    // Without the test for a positive count, a count of zero would never shorten Numbers and the
    // loop would not end. With three nodes per side, seven numbers give two sides.
    for (; SideNodes > 0 && std::ssize(Numbers) >= SideNodes; Numbers = Numbers.subspan(SideNodes)) {
        TPoly Side;
        for (const int Number : Numbers.first(SideNodes))
            if (const int Node = Context.Mesh.FindNode(Number); Node >= 0)
                Side.Add(NodePosition2D(Context, Node));
        Context.PlotData.AddPolyPipes(Side, Layer, {.Color = Context.Color(Color), .Width = 3});
    }
}

} // namespace

std::vector<int> ClusterBorderPieces(const TDataModel& Model, const TCluster& Cluster)
{
    const std::vector<int>& Outline = Cluster.Connectivity;
    // With two nodes per side, ordinary sides would look like jumps: 1 2, 2 3 and 3 4 are listed
    // as 1 2 2 3 3 4, where the side from 2 to 3 stands between two equal pairs.
    const bool CanJump = Model.GenInfo.NrSideNodes != 2;
    std::vector<int> Result;
    for (std::size_t Index = 0; Index + 1 < Outline.size(); ++Index) {
        const int From = Model.Mesh.FindNode(Outline[Index]), To = Model.Mesh.FindNode(Outline[Index + 1]);
        // From equals To at each repeated corner, which would give a piece without length.
        if (From >= 0 && To >= 0 && From != To && !(CanJump && IsJump(Outline, Index)))
            Result.insert(Result.end(), {From, To});
    }
    return Result;
}

void DrawClusterBorders2D(const TPlotContext& Context, TPlotRecLayer Layer)
{
    if (!Context.Shows(gfClusterContours))
        return;
    // Clusters with soil come second, so that on a common border the solid line is added after the
    // dashes.
    for (const bool HasSoil : {false, true})
        for (const TCluster& Cluster : Context.DataModel.Clusters)
            if (Cluster.HasSoil == HasSoil)
                DrawClusterBorder(Context, Cluster, Layer);
}

void DrawPhreaticAndFrostLines(const TPlotContext& Context)
{
    if (Context.Shows(gfPhreaticSurface))
        DrawSegments(Context, Context.DataModel.PhreaticLine, clPhreaticLevelContour);
    if (Context.Shows(gfFrostLine))
        DrawSegments(Context, Context.DataModel.FrostLine, clFrostLine);
}

void DrawBoundaries2D(const TPlotContext& Context)
{
    const TBoundaryConditions& Conditions = Context.DataModel.BoundaryConditions;
    // Either flag is enough here, and the layer differs too, which is why this boundary is not a
    // row of FlowBoundaries.
    if (Context.Shows(gfFixities) || Context.Shows(gfViscousBoundary))
        DrawBoundary(Context, Conditions.ViscousNodes, clViscousBoundary, layerMain);
    for (const TFlowBoundary& Boundary : FlowBoundaries)
        if (Context.Shows(Boundary.Flag))
            DrawBoundary(Context, Conditions.*Boundary.Nodes, Boundary.Color, layerGeo);
}

void DrawModelContour2D(const TPlotContext& Context)
{
    // An extent of zero along X or Y leaves no rectangle to draw.
    const TSvkPoint Min = Context.Mesh.Bounds().Min, Max = Context.Mesh.Bounds().Max;
    if (Context.Shows(vfModelContour) && Min.X < Max.X && Min.Y < Max.Y)
        Context.PlotData.AddPolyLine(
            {Min, {Min.X, Max.Y, Min.Z}, {Max.X, Max.Y, Min.Z}, {Max.X, Min.Y, Min.Z}}, layerGeo,
            {.Color = Context.Color(clContourAxis), .Pen = Qt::DotLine});
}
