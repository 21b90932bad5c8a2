#include "builders/contours/ContourSurface.h"

#include "builders/contours/ContourTriangle.h"
#include "builders/drawers/ScanLines.h"
#include "builders/stages/Blocks.h"

namespace {

bool HasValues(const TContourFace& Face)
{
    return std::ranges::all_of(Face.Corners,
                               [](const TDataPoint& Corner) { return std::isfinite(Corner.Value); });
}

void DrawCutBands(const TPlotContext& Context, const TContourSurface& Surface, const TPlotRecTris& Look)
{
    TPlotRecTris& Bands =
        Context.PlotData.AddPlotRecTris(layerSurface, Look.IsTransparent, Look.IsTwoSided, Look.OneNormal);
    Bands.Normal = Look.Normal;
    Bands.UsePolygonOffset = Look.UsePolygonOffset;
    Bands.PolygonOffsetValue = Look.PolygonOffsetValue;
    Bands.Detail = Look.Detail;
    FillSet(Bands, Surface.Count, [&](TPlotRecTris& Part, int First, int End) {
        TContourTriangle Contour(Context.DisplayManager, Context.ColorManager);
        Contour.PlotRecTris = &Part;
        Surface.Triangles(First, End, [&](const TContourFace& Face) {
            const auto& [A, B, C] = Contour.DataPoint = Face.Corners;
            if (HasValues(Face))
                Contour.GenerateContourFaces(Face.Item, Context.PlotData, Face.Color);
            else
                Part.AddTri(A.Position, B.Position, C.Position, Face.Color, Face.Item);
        });
    });
}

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
        Part.Reserve((End - First) * Surface.TrianglesPerItem);
        Surface.Triangles(First, End, [&](const TContourFace& Face) {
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
        if (ScanLine && ScanLine->ScanLineType != sltOFF)
            Contour.OnCheckScanLine = [&](const TSvkPoint& A, const TSvkPoint& B, const TSvkPoint& Normal,
                                          int Iso) {
                Part.Pieces.push_back({A, B, Normal, Iso});
            };
        Surface.Triangles(First, End, [&](const TContourFace& Face) {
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
    for (const TLinesPart& Part : FillBlocks(Surface.Count, TLinesPart{Lines}, Fill)) {
        Lines.Append(Part.Lines);
        for (const TLinePiece& Piece : Part.Pieces)
            CheckScanLineCrossing(*ScanLine, Context.Legend, Piece.A, Piece.B, Piece.Normal, Piece.Iso);
    }
}
