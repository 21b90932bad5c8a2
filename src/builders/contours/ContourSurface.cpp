/*
 * Turns the triangles of a surface into a shading or into contour lines. Both entry points work on
 * blocks of items in parallel, and each block gets its triangles through ForEachFace, which first
 * cuts faces of principal directions where the angle jumps. A shading normally takes the triangles
 * with their values; for a logarithmic legend they are cut into coloured bands instead. Lines are
 * collected per block and merged afterwards, together with the pieces for the scan line.
 */
#include "builders/contours/ContourSurface.h"

#include "builders/contours/ContourTriangle.h"
#include "builders/drawers/ScanLines.h"
#include "builders/stages/Blocks.h"
#include "core/math/AxisAngle.h"

namespace {

bool HasValues(const TContourFace& Face)
{
    return std::ranges::all_of(Face.Corners,
                               [](const TDataPoint& Corner) { return std::isfinite(Corner.Value); });
}

// The part of a face on one side of a value, with its values moved by Shift.
void AddPart(const TContourFace& Face, double Level, bool IsAbove, double Shift,
             const TContourSurface::TAdd& Add)
{
    // Walks round the triangle and keeps the corners on this side, plus a point on each edge that
    // crosses Level. A corner exactly at Level goes to both parts, and the strict tests then add
    // no second point for it. Up to four points result, drawn as a fan from the first.
    std::vector<TDataPoint> Outline;
    for (int Corner = 0; Corner < 3; ++Corner) {
        const TDataPoint &A = Face.Corners[Corner], &B = Face.Corners[(Corner + 1) % 3];
        if (A.Value == Level || (A.Value > Level) == IsAbove)
            Outline.push_back({A.Position, A.Value + Shift});
        if ((A.Value < Level && B.Value > Level) || (A.Value > Level && B.Value < Level))
            Outline.push_back({PointAtValue(A, B, Level), Level + Shift});
    }
    for (std::size_t Index = 2; Index < Outline.size(); ++Index)
        Add({{Outline[0], Outline[Index - 1], Outline[Index]}, Face.Color, Face.Item});
}

std::pair<double, double> RangeOf(const TContourFace& Face)
{
    return std::minmax({Face.Corners[0].Value, Face.Corners[1].Value, Face.Corners[2].Value});
}

// Directions jump from 90 to -90 degrees. A face that lies across the jump is cut there: its values would
// else run through all others. At a corner without stress, as on the ground, the face keeps the direction of
// its other corners.
void AddDirectionFace(TContourFace Face, const TContourSurface::TAdd& Add)
{
    // Angles of an axis cannot be averaged as plain numbers: 80 and -80 are 20 degrees apart, and
    // their mean is 90, not 0.
    TMeanAxisAngle Mean;
    for (const TDataPoint& Corner : Face.Corners)
        Mean.Add(1, Corner.Value);
    for (TDataPoint& Corner : Face.Corners)
        if (std::isnan(Corner.Value))
            Corner.Value = Mean.Mean();
    if (!HasValues(Face))
        return Add(Face);
    for (TDataPoint& Corner : Face.Corners)
        Corner.Value = AxisAngle(Corner.Value);
    if (const auto [Min, Max] = RangeOf(Face); Max - Min <= 90)
        return Add(Face);
    // The first corner is the reference: 80, 85 and -85 become 80, 85 and 95, so the values run
    // straight across the jump. The others end up within 90 degrees of a reference that is itself
    // from -90 to 90, so at most one end is passed and one cut is enough.
    for (TDataPoint& Corner : Face.Corners)
        Corner.Value = NearestAxisAngle(Corner.Value, Face.Corners[0].Value);
    const auto [Min, Max] = RangeOf(Face);
    if (Max <= 90 && Min >= -90)
        return Add(Face);
    const double Jump = Max > 90 ? 90 : -90;
    // With 80, 85 and 95, the lower part keeps its values up to 90, and the upper part moves by
    // -180, to -90 up to -85. Past -90 it is the lower part that moves, by 180.
    AddPart(Face, Jump, false, Jump < 0 ? 180 : 0, Add);
    AddPart(Face, Jump, true, Jump > 0 ? -180 : 0, Add);
}

void ForEachFace(const TPlotContext& Context, const TContourSurface& Surface, int First, int End,
                 const TContourSurface::TAdd& Add)
{
    if (IsPrincipalDirectionContourType(Context.DisplayManager.Quantity()))
        Surface.Triangles(First, End, [&](const TContourFace& Face) { AddDirectionFace(Face, Add); });
    else
        Surface.Triangles(First, End, Add);
}

void DrawCutBands(const TPlotContext& Context, const TContourSurface& Surface, const TPlotRecTris& Look)
{
    TPlotRecTris& Bands =
        Context.PlotData.AddPlotRecTris(layerSurface, Look.IsTransparent, Look.IsTwoSided, Look.OneNormal);
    Bands.Normal = Look.Normal;
    Bands.UsePolygonOffset = Look.UsePolygonOffset;
    Bands.PolygonOffsetValue = Look.PolygonOffsetValue;
    Bands.Detail = Look.Detail;
    // Each block needs its own generator, because that holds the corners of the current triangle.
    // With Part as its set, it adds nothing to PlotData, which the blocks share.
    FillSet(Bands, Surface.Count, [&](TPlotRecTris& Part, int First, int End) {
        TContourTriangle Contour(Context.DisplayManager, Context.ColorManager);
        Contour.PlotRecTris = &Part;
        ForEachFace(Context, Surface, First, End, [&](const TContourFace& Face) {
            const auto& [A, B, C] = Contour.DataPoint = Face.Corners;
            if (HasValues(Face))
                Contour.GenerateContourFaces(Face.Item, Context.PlotData, Face.Color);
            else
                Part.AddTri(A.Position, B.Position, C.Position, Face.Color, Face.Item);
        });
    });
}

// A contour line kept for the scan line: its ends, the normal of its triangle and the index of the
// legend interval whose lower bound it follows.
struct TLinePiece
{
    TSvkPoint A, B, Normal;
    int Iso;
};

struct TLinesPart
{
    TPlotRecLinePieces Lines;
    std::vector<TLinePiece> Pieces{}; // for the scan line, which is not thread-safe
};

} // namespace

void DrawShading(const TPlotContext& Context, const TContourSurface& Surface, TPlotRecContourTris& Shading)
{
    if (Context.Legend.Logarithmic()) {
        DrawCutBands(Context, Surface, Shading);
        return;
    }
    FillSet(Shading, Surface.Count, [&](TPlotRecContourTris& Part, int First, int End) {
        // For 100 items of 12 triangles this reserves 1200. It is no limit: a direction face cut
        // at the jump can give three triangles instead of one.
        Part.Reserve((End - First) * Surface.TrianglesPerItem);
        ForEachFace(Context, Surface, First, End, [&](const TContourFace& Face) {
            const auto& [A, B, C] = Face.Corners;
            Part.AddTri(A.Position, B.Position, C.Position, {A.Value, B.Value, C.Value}, Face.Color,
                        Face.Item);
        });
    });
}

void DrawContourLines(const TPlotContext& Context, const TContourSurface& Surface, TContourLineKind Kind,
                      TPlotRecScanline* ScanLine)
{
    TPlotRecLinePieces& Lines = Context.PlotData.AddPlotRecLinePieces(layerMain);
    const auto Fill = [&](TLinesPart& Part, int First, int End) {
        TContourTriangle Contour(Context.DisplayManager, Context.ColorManager);
        Contour.PlotRecLinePieces = &Part.Lines;
        if (ScanLine)
            Contour.OnCheckScanLine = [&](const TSvkPoint& A, const TSvkPoint& B, const TSvkPoint& Normal,
                                          int Iso) {
                Part.Pieces.push_back({A, B, Normal, Iso});
            };
        ForEachFace(Context, Surface, First, End, [&](const TContourFace& Face) {
            if (!HasValues(Face))
                return;
            Contour.DataPoint = Face.Corners;
            if (Kind == TContourLineKind::Plain)
                Contour.GenerateContourLines(Face.Item, Context.PlotData);
            else if (Kind == TContourLineKind::Colored)
                Contour.GenerateColorContourLines(Face.Item, Context.PlotData);
            else
                Contour.GenerateIsoLine(Face.Item, Context.PlotData);
        });
    };
    // Pieces are recorded only if there is a scan line, so the inner loop never dereferences a
    // null ScanLine. The iso value kind records none, as GenerateIsoLine does not report its line.
    for (const TLinesPart& Part : FillBlocks(Surface.Count, TLinesPart{Lines}, Fill)) {
        Lines.Append(Part.Lines);
        for (const TLinePiece& Piece : Part.Pieces)
            CheckScanLineCrossing(*ScanLine, Context.Legend, Piece.A, Piece.B, Piece.Normal, Piece.Iso);
    }
}
