/*
 * Builds the scene of the structures that a cross section meets. BuildPieces fills the piece list
 * of the cross section, which drawing, values and hits then read, so Initialize or FindRange has
 * to run before them. ShownPieces pairs each piece with its structure by reference, so its result
 * must not outlive a new cut. Values are queried at the cut points; places are derived from the
 * displayed vectors, before and after displacement. A deformation plot draws displaced pieces,
 * other plots except connectivity draw diagrams in the plane of the cut.
 */
#include "builders/structures/VisualizationCSStructures.h"

#include "builders/cuts/CutStructures.h"
#include "builders/drawers/Overlays.h"
#include "builders/structures/CutSegments.h"
#include "builders/structures/StructureHits.h"
#include "entities/selection/PickedItems.h"

#include <map>

namespace {

// Where a positive value is drawn, before it is turned into the cut. The third axis of a line in the cut may
// point straight out of it.
TSvkPoint DiagramAxis(const TStructure& Structure, const TDisplayManager& Display, const TSvkPoint& CutNormal)
{
    constexpr double Straight = 1 - 1e-9;
    const TStructureCoordSystem& Axes = Structure.LocalCoords;
    // For unit vectors, this holds when the axis is within about 0.003 degrees of the cut normal.
    // Such an axis has practically no direction within the cut, so the second axis takes over.
    const bool IsOut = std::abs(TSvkPoint::InProd(Axes.Axis3, CutNormal)) > Straight;
    const TSvkPoint& Axis = IsOut ? Axes.Axis2 : Axes.Axis3;
    // Stresses on an interface are drawn to the opposite side: an axis (0, 0, 1) becomes (0, 0,
    // -1).
    return Structure.StructureType() == fsInterface && ShowsStress(Display) ? -Axis : Axis;
}

} // namespace

// ---- The cut ----

void TVisualizationCSStructures::BuildPieces()
{
    FCrossSectionData.BuildStructureList(DataModel().Structures, [this](const TStructure& Structure) {
        return IsStructureVisible(Structure);
    });
}

void TVisualizationCSStructures::Initialize()
{
    // The cut is renewed first, so that the base class meets the new pieces.
    BuildPieces();
    TVisualizationBase::Initialize();
}

bool TVisualizationCSStructures::IsStructureVisible(const TStructure& Structure) const
{
    // Membership of the view comes on top of the usual visibility, so a structure outside the view
    // is never visible here. BuildPieces and ShownPieces both rely on this.
    return FStructures.Has(Structure.GlobalID) && TVisualizationBase::IsStructureVisible(Structure);
}

std::vector<TVisualizationCSStructures::TPiece> TVisualizationCSStructures::ShownPieces() const
{
    std::vector<TPiece> Pieces;
    // Pieces hold the id of their structure. One that the model lacks, or that was hidden after
    // the cut, is passed over.
    for (const TCrossSectionStructure& Piece : FCrossSectionData.CSStructureList())
        if (const TStructure* Structure = DataModel().Structures.Find(Piece.Structure);
            Structure && IsStructureVisible(*Structure))
            Pieces.push_back({*Structure, Piece});
    return Pieces;
}

TVisualizationCSStructures::TPiecePositions
TVisualizationCSStructures::Displacements(const TPlotContext& Context,
                                          const TCrossSectionStructure& Piece) const
{
    const TDisplayManager& Display = Context.DisplayManager;
    const bool IsShown = Display.PlotType() == ptDeformation && Display.IsDisplacement();
    const TCutQuery Quantity = Query(Context, Display.Quantity());
    TPiecePositions Vectors;
    for (const TCSStructurePoint& Point : Piece.Points) {
        const TSvkPoint Vector = IsShown ? Quantity.Vector(Point) : TSvkPoint();
        // Each point adds exactly one vector, so that indices agree with those of the piece. A
        // vector that is not finite becomes zero, which leaves the point in place instead of
        // spoiling the whole line.
        Vectors.Add(Vector.IsFinite() ? Vector : TSvkPoint());
    }
    return Vectors;
}

TVisualizationCSStructures::TPiecePositions
TVisualizationCSStructures::Positions(const TPlotContext& Context, const TCrossSectionStructure& Piece) const
{
    // The list first holds the vectors and is then overwritten with places, point by point. Each
    // vector is read before its place replaces it.
    TPiecePositions At = Displacements(Context, Piece);
    for (int Point = 0; Point < At.Count(); ++Point)
        At[Point] = Context.Deformation.BeforeShownDisplacement(Piece.GetPoint(Point).Coord, At[Point]);
    return At;
}

TVisualizationCSStructures::TPiecePositions
TVisualizationCSStructures::DisplacedPositions(const TPlotContext& Context,
                                               const TCrossSectionStructure& Piece) const
{
    // The vectors are needed separately, since Positions returns only the places from which they
    // start.
    const TPiecePositions Vectors = Displacements(Context, Piece);
    TPiecePositions At = Positions(Context, Piece);
    for (int Point = 0; Point < At.Count(); ++Point)
        At[Point] += Context.DisplayManager.ScaleVector(Vectors[Point]);
    return At;
}

TCrossSectionStructure TVisualizationCSStructures::InPosition(const TPlotContext& Context,
                                                              TCrossSectionStructure Piece) const
{
    const TPiecePositions At = Positions(Context, Piece);
    // Works on its own copy of the piece. Moving the points of the shared list would shift the cut
    // itself, and with it all later drawing and queries.
    for (int Point = 0; Point < At.Count(); ++Point)
        Piece.Points[Point].Coord = At[Point];
    return Piece;
}

// ---- Values ----

TCutQuery TVisualizationCSStructures::Query(const TPlotContext& Context, TContourType Quantity) const
{
    return FCrossSectionData.Query(Context.ResultData, Quantity, Context.DisplayManager.QueryOptions());
}

std::vector<double> TVisualizationCSStructures::ValuesOf(const TPlotContext& Context,
                                                         TContourType Quantity) const
{
    const TCutQuery Values = Query(Context, Quantity);
    std::vector<double> Finite;
    for (const TPiece& Piece : ShownPieces())
        for (const TCSStructurePoint& Point : Piece.Cut.Points)
            if (const double Value = Values.Value(Point); std::isfinite(Value))
                Finite.push_back(Value);
    return Finite;
}

std::vector<double> TVisualizationCSStructures::CollectValues(const TPlotContext& Context) const
{
    return ValuesOf(Context, Context.DisplayManager.Quantity());
}

std::optional<TDisplayedRange> TVisualizationCSStructures::FindRange(const TPlotContext& Context)
{
    // Cutting again before the values are read makes the range cover what is visible now.
    BuildPieces();
    TDisplayedRange Range;
    const auto Add = [&](TContourType Quantity) {
        // A cut point need not be a node, so no node or structure number goes with the value.
        for (const double Value : ValuesOf(Context, Quantity))
            Widen(Range, Value, -1, -1);
    };
    // In an envelope plot both limits widen one range: minima from -20 to 5 and maxima from 3 to
    // 35 give -20 to 35.
    if (IsEnvelopePlot(Context.DisplayManager.PlotType()))
        std::ranges::for_each(EnvelopeQuantities(Context), Add);
    else
        Add(Context.DisplayManager.Quantity());
    // The range is handed on through FScale, not through the return value, which stays empty. The
    // lambda offers the range over all enabled structure nodes without computing it beforehand.
    FScale.SetRange(Context, DisplayManager(), Range, [&] {
        return Context.Values.Range({TValueSource::EnabledStructureNodes, Context.DisplayManager.Quantity()});
    });
    OnMinMaxCalculated.Notify();
    return std::nullopt;
}

void TVisualizationCSStructures::ProcessHitData(THitData& Hit) const
{
    if (!Hit.Structure)
        return;
    const TPlotContext Context = this->Context();
    TNearestPlace Nearest;
    TSvkPoint Along;
    // The first point is tried alone, which covers a piece of a single point; then each stretch
    // between neighbours. If anything comes closer than before, the direction is taken from this
    // piece, from its first to its last point. At must not be empty.
    const auto Try = [&](const TCrossSectionStructure& Piece, const TPiecePositions& At) {
        const double Before = Nearest.Distance;
        Nearest.Try(Hit.Location, At[0], Piece.GetPoint(0).Local);
        for (int End = 1; End < At.Count(); ++End)
            Nearest.Try(Hit.Location, At[End - 1], Piece.GetPoint(End - 1).Local, At[End],
                        Piece.GetPoint(End).Local);
        if (Nearest.Distance < Before)
            Along = At[At.Count() - 1] - At[0];
    };
    for (const TCrossSectionStructure& Piece : FCrossSectionData.CSStructureList()) {
        if (Piece.Structure != Hit.Structure->GlobalID)
            continue;
        // A deformation plot is searched in both positions. If the hit lies 0.3 from the original
        // line and 0.1 from the displaced one, the local coordinates and the direction come from
        // the displaced one.
        Try(Piece, Positions(Context, Piece));
        if (Context.DisplayManager.PlotType() == ptDeformation)
            Try(Piece, DisplacedPositions(Context, Piece));
    }
    Hit.Local = Nearest.Local;
    const TSvkPoint CutNormal = FCrossSectionData.Normal();
    Hit.Normal =
        NormalInCut(DiagramAxis(*Hit.Structure, Context.DisplayManager, CutNormal), CutNormal, Along);
}

double TVisualizationCSStructures::ValueAtHit(TContourType Quantity, const THitData& Hit) const
{
    return StructureValueAtHit(Context(), Quantity, Hit);
}

// ---- The scene ----

void TVisualizationCSStructures::DoDrawPlot(const TPlotContext& Context)
{
    if (Context.Shows(gfMaterials))
        DrawPieces(Context);
    // One kind of result at most: displaced pieces or diagrams, and neither in a connectivity
    // plot.
    if (Context.DisplayManager.PlotType() == ptDeformation)
        DrawDeformations(Context);
    else if (!Context.DisplayManager.IsConnectivityPlot())
        DrawDiagrams(Context);
    DrawClusterBorders3D(Context);
    DrawFrames(Context);
    if (Context.Shows(gfStructureAxes))
        DrawStructureAxes(Context);
}

void TVisualizationCSStructures::DrawPieces(const TPlotContext& Context) const
{
    const TSvkPoint Normal = FCrossSectionData.Normal();
    // Visibility needs no test here, because BuildPieces admitted only visible structures.
    for (const TCrossSectionStructure& Piece : FCrossSectionData.CSStructureList())
        DrawCutStructure(Context, InPosition(Context, Piece), Normal);
}

void TVisualizationCSStructures::DrawDeformations(const TPlotContext& Context) const
{
    // Declared outside the loop, so that the arrows of all pieces share one spacing.
    TSpacing Spacing(Context.MeshDiagonal());
    for (const auto& [Structure, Piece] : ShownPieces()) {
        const TPiecePositions Displaced = DisplacedPositions(Context, Piece);
        DrawPipes(Context, Displaced, GetStructurePaleColor(Context, Structure), StructurePipeWidth,
                  Structure);
        DrawDisplacementArrows(Context, Positions(Context, Piece), Displaced, clDeformationsDirections,
                               Spacing);
    }
}

void TVisualizationCSStructures::DrawDiagrams(const TPlotContext& Context) const
{
    const std::optional<TCutFrame> Frame = FCrossSectionData.Frame();
    // Diagrams lie in the plane of the cut, so without a frame there is nothing to draw them in.
    if (!Frame)
        return;
    const TDisplayManager& Display = Context.DisplayManager;
    const std::array<TContourType, 2> Envelope = EnvelopeQuantities(Context);
    const TCutQuery Value = Query(Context, Display.Quantity());
    const TCutQuery Min = Query(Context, Envelope[0]), Max = Query(Context, Envelope[1]);

    std::vector<TDistributionSegment> Segments;
    for (const TPiece& Piece : ShownPieces()) {
        const TStructure& Structure = Piece.Structure;
        // A piece of three points gives two segments, a single point none. Both ends carry the
        // value and the two limits, as the plot type is only considered when they are drawn.
        for (int End = 1; End < Piece.Cut.NrPoints(); ++End) {
            const TCSStructurePoint &A = Piece.Cut.GetPoint(End - 1), &B = Piece.Cut.GetPoint(End);
            const TSvkPoint Normal =
                NormalInCut(DiagramAxis(Structure, Display, Frame->Normal), Frame->Normal, B.Coord - A.Coord);
            const auto EndAt = [&](const TCSStructurePoint& Point) {
                return TDiagramEnd{
                    {Point.Coord, Normal, Value.Value(Point)}, Min.Value(Point), Max.Value(Point)};
            };
            Segments.push_back({&Structure, {EndAt(A), EndAt(B)}});
        }
    }
    // This changes the normals across the whole list, so every segment must be present before the
    // first is drawn.
    SmoothSegmentNormals(Segments, Frame->Tolerance);

    TDistributionDrawer Drawer(Context);
    for (const TDistributionSegment& Segment : Segments)
        DrawDiagramSegment(Drawer, Display.PlotType(), Segment.Ends[0], Segment.Ends[1]);
}

// Once per small group, amid its cut points.
void TVisualizationCSStructures::DrawStructureAxes(const TPlotContext& Context) const
{
    struct TGroup
    {
        const TStructure* First;
        TSvkPoint Sum{};
        int Count = 0;
    };
    std::map<int, TGroup> Groups;
    for (const auto& [Structure, Piece] : ShownPieces()) {
        // The first piece of a group decides whose axes are shown; later pieces only add their
        // points.
        TGroup& Group = Groups.try_emplace(Structure.SmallGroup, TGroup{&Structure}).first->second;
        for (const TCSStructurePoint& Point : Piece.Points)
            Group.Sum += Point.Coord;
        Group.Count += Piece.NrPoints();
    }
    // Points are averaged as they occur, including those shared by pieces: 0, 2 and 2, 4 give 8 /
    // 4 = 2.
    for (const TGroup& Group : Groups | std::views::values)
        DrawLocalAxes(Context, 1.0 / Group.Count * Group.Sum, Group.First->LocalCoords);
}

void TVisualizationCSStructures::DrawSelectedStructure(const TPlotContext& Context,
                                                       const TStructure& Structure, TPlotRecLayer Layer,
                                                       TColor Color)
{
    // The search does not stop at the first match, since a structure may have several pieces. They
    // are moved as in DrawPieces, so that the selection covers what is drawn.
    for (const TCrossSectionStructure& Piece : FCrossSectionData.CSStructureList())
        if (Piece.Structure == Structure.GlobalID)
            DrawSelectedCutStructure(Context, InPosition(Context, Piece), FCrossSectionData.Normal(), Layer,
                                     Color);
}
