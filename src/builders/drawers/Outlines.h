#pragma once

#include "model/elements/ShapeData.h"
#include "render/scene/PlotSets.h"

#include <QSet>

// Whether Middle lies half way between the ends of an edge, as far as any screen can show.
inline bool IsStraight(const TSvkPoint& Start, const TSvkPoint& Middle, const TSvkPoint& End)
{
    constexpr double Tolerance = 1e-5;
    return (Middle - TSvkPoint::Average(Start, End)).GetSquaredLength() <=
           Tolerance * Tolerance * (End - Start).GetSquaredLength();
}

// Adds the edges of a surface to a set of lines. Lines cost a software renderer more than faces do, so an
// edge that two faces share is added once, and a straight one in one piece.
class TOutlineDrawer
{
public:
    explicit TOutlineDrawer(TPlotRecLinePieces& Lines) : FLines(Lines) {}

    void Reserve(int Edges)
    {
        FLines.Reserve(Edges);
        FDrawn.reserve(Edges);
    }
    void DrawEdge(const TSvkPoint& Start, const TSvkPoint& End, TColor Color,
                  std::optional<double> EdgeLength = {});
    // The closed outline of a face of a 3D model. At: its positions, by local index.
    void DrawOutline(const TShapeData& Shape, std::span<const TSvkPoint> At, TColor Color);

private:
    TPlotRecLinePieces& FLines;
    QSet<std::uint64_t> FDrawn; // hashes of both ends and the colour
};
