/*
 * Draws the soil that a cut passes through, from the pieces, points, triangles and edges of
 * Cut.Soil(). A plane gets a contour surface or faces in material colours, and edges; a line gets
 * pipes and a diagram of the values. Each piece names its element, which decides whether it is
 * shown, what colour it has and which item it stands for. Values and coordinates share the
 * numbering of the cut's points.
 */
#include "builders/cuts/CutSoil.h"

#include "builders/drawers/Distributions.h"
#include "builders/model3d/SoilFaceDrawer.h"
#include "builders/stages/Blocks.h"
#include "entities/selection/PickedItems.h"

namespace {

constexpr int MaxTrianglesPerPiece = 10;
constexpr double BorderWidth = 2;
constexpr double LinePieceWidth = 2;

// Stands for the whole element, whichever of its triangles or pipes is drawn, so the parts of a
// piece share one item.
T3DElemSide ItemOf(const TPlotContext& Context, const TCutPiece& Piece)
{
    return CreateDummySoilSide(Context.DataModel, Context.Mesh.Element(Piece.Element),
                               Context.Mesh.ElementType().Is3D() ? esSoil_Tr_Front : esSoil_Triangle_2D);
}

std::span<const std::array<int, 3>> TrianglesOf(const TSoilCut& Soil, const TCutPiece& Piece)
{
    return std::span(Soil.Triangles).subspan(Piece.FirstTriangle, Piece.TriangleCount);
}

// The center of a polygon may lie beyond the range, which has the values that tables list. It would be a hole
// in the shading.
double WithinRange(const TPlotContext& Context, double Value)
{
    // A value that is not finite passes unchanged, so NaN keeps its meaning of no value. Unlike
    // std::clamp, the nested min and max are also defined for an empty range, where MinValue
    // exceeds MaxValue.
    const TDisplayedRange& Range = Context.DisplayManager.DisplayedRange();
    return std::isfinite(Value) ? std::min(std::max(Value, Range.MinValue), Range.MaxValue) : Value;
}

} // namespace

// ---- A plane ----

TContourSurface CutContourSurface(const TPlotContext& Context, const TShownCut& Cut)
{
    // A plot of the mesh quality leaves out the elements that are good enough.
    const double Cutoff =
        Context.DisplayManager.PlotType() == ptFilterShading ? Context.Legend.IsoValue() : INFINITY;
    // The surface is returned with this callback inside it, so the callback refers to data of
    // Context and Cut, which must outlive it, and copies the local Cutoff.
    const auto Triangles = [&Context, &Soil = Cut.Soil(), &Values = Cut.Values(Context),
                            Cutoff](int First, int End, const TContourSurface::TAdd& Add) {
        for (const TCutPiece& Piece : std::span(Soil.Pieces).subspan(First, End - First)) {
            // The value at the first point decides for the whole piece. With an iso value of 0.4,
            // a piece that starts with 0.7 is left out and one with 0.3 stays. Against INFINITY
            // the test never holds, and NaN does not meet it either.
            if (!Context.IsElementShown(Piece.Element) || Values[Piece.FirstPoint] > Cutoff)
                continue;
            // A skipped element still adds its triangles, but with NaN at the corners, so the
            // surface has a face there without a value.
            const bool IsSkipped = Context.IsElementSkipped(Piece.Element);
            TContourFace Face{{}, Context.MaterialColor(Piece.Element), ItemOf(Context, Piece)};
            for (const std::array<int, 3>& Points : TrianglesOf(Soil, Piece)) {
                std::ranges::transform(Points, Face.Corners.begin(), [&](int Point) {
                    return TDataPoint{Soil.Coords[Point],
                                      IsSkipped ? NAN : WithinRange(Context, Values[Point])};
                });
                Add(Face);
            }
        }
    };
    return {Cut.Soil().Count(), Triangles, MaxTrianglesPerPiece};
}

void DrawCutFaces(const TPlotContext& Context, const TShownCut& Cut, bool IsTransparent)
{
    const TSoilCut& Soil = Cut.Soil();
    TPlotRecTris& Faces = Context.PlotData.AddPlotRecTris(layerSurface, IsTransparent, true, true);
    // The cut is flat, so one normal serves the whole set.
    Faces.Normal = Cut.Frame().Normal;
    PutBehindStructures(Faces);
    FillSet(Faces, Soil.Count(), [&](TPlotRecTris& Part, int First, int End) {
        for (const TCutPiece& Piece : std::span(Soil.Pieces).subspan(First, End - First)) {
            if (!Context.IsElementShown(Piece.Element))
                continue;
            const T3DElemSide Item = ItemOf(Context, Piece);
            for (const auto& [A, B, C] : TrianglesOf(Soil, Piece))
                Part.AddTri(Soil.Coords[A], Soil.Coords[B], Soil.Coords[C],
                            Context.MaterialColor(Piece.Element), Item);
        }
    });
}

void DrawCutEdges(const TPlotContext& Context, const TShownCut& Cut)
{
    const TSoilCut& Soil = Cut.Soil();
    // Width and fading apply to a whole set. Thin edges therefore have their own, which can fade
    // where they are dense while the borders keep their strength.
    TPlotRecLinePieces& Edges = Context.PlotData.AddPlotRecLinePieces(layerSurface);
    TPlotRecLinePieces& Borders = Context.PlotData.AddPlotRecLinePieces(layerSurface);
    Borders.LineWidth = BorderWidth;
    const TColor EdgeColor = Context.Color(clCrossSectionElementLines),
                 BorderColor = Context.Color(clClusterContour), RimColor = Context.Color(clCrossSection);
    const bool ShowsEdges = Context.Shows(gfCSElementContours),
               ShowsBorders = Context.Shows(gfClusterContours),
               ShowsRim = Context.Shows(gfCrossSectionContour);
    const auto IsShown = [&](int Piece) {
        // A negative index means that there is no piece on that side of the edge.
        return Piece >= 0 && Context.IsElementShown(Soil.Pieces[Piece].Element);
    };
    for (const TCutEdge& Edge : Soil.Edges) {
        // With both sides shown the edge lies inside the visible soil; with one it is on the rim,
        // also where the neighbour is merely hidden.
        const int ShownSides = IsShown(Edge.Piece) + IsShown(Edge.OtherPiece);
        if (ShownSides == 0)
            continue;
        const TSvkPoint &Start = Soil.Coords[Edge.Points.front()], &End = Soil.Coords[Edge.Points.back()];
        // The rim closes the outlines of the clusters along it.
        const bool IsRim = ShownSides == 1;
        // An edge gives at most one line, and the order of the tests sets which. A rim edge takes
        // the rim colour if that flag is on, else the border colour if borders are on, else it is
        // drawn as a plain edge if those are on.
        if (IsRim && ShowsRim)
            Borders.AddLine(Start, End, RimColor);
        else if (ShowsBorders && (IsRim || Edge.Kind == TCutEdgeKind::ClusterBorder))
            Borders.AddLine(Start, End, BorderColor);
        else if (ShowsEdges)
            Edges.AddLine(Start, End, EdgeColor);
    }
    Edges.FadeWhereDense();
}

// ---- A line ----

void DrawCutLinePieces(const TPlotContext& Context, const TShownCut& Cut)
{
    const TSoilCut& Soil = Cut.Soil();
    // The pipe runs straight from the first to the last point of the piece; points between them
    // are not used.
    for (const TCutPiece& Piece : Soil.Pieces)
        if (Context.IsElementShown(Piece.Element))
            Context.PlotData.AddPipe(Soil.Coords[Piece.FirstPoint],
                                     Soil.Coords[Piece.FirstPoint + Piece.PointCount - 1], layerStructures,
                                     {.Color = Context.Shows(gfMaterials)
                                                   ? Context.MaterialColor(Piece.Element)
                                                   : Context.Color(clCrossSection),
                                      .Width = LinePieceWidth,
                                      .Item = ItemOf(Context, Piece)});
}

void DrawCutDistribution(const TPlotContext& Context, const TShownCut& Cut)
{
    const TSoilCut& Soil = Cut.Soil();
    const std::vector<double>& Values = Cut.Values(Context);
    const auto EndAt = [&, Normal = Cut.Frame().Normal](int Point) {
        return TDistributionEnd{Soil.Coords[Point], Normal, Values[Point]};
    };
    TDistributionDrawer Drawer(Context);
    for (const TCutPiece& Piece : Soil.Pieces) {
        if (!HasValues(Context, Piece.Element))
            continue;
        // Starts at the second point, as each step joins a point to the one before it. A piece
        // with points 6, 7 and 8 gives 6-7 and 7-8. No step joins two pieces, so the diagram can
        // jump between elements.
        for (int Point = Piece.FirstPoint + 1; Point < Piece.FirstPoint + Piece.PointCount; ++Point)
            if (Context.DisplayManager.PlotType() == ptDistributionOpen)
                Drawer.DrawDistributionOutline(EndAt(Point - 1), EndAt(Point));
            else
                Drawer.DrawDistributionFilled(EndAt(Point - 1), EndAt(Point), ItemOf(Context, Piece));
    }
}
