/*
 * Finds the place on a cut nearest to a picked point, with the element there and the local
 * position in it. FindCutPosition projects the point onto each candidate piece, by OnLinePiece or
 * triangle by triangle with OnTriangle, and keeps the closest result. Without a given element,
 * that result must also pass a test of how far the point lies beside the cut.
 */
#include "builders/cuts/CutPosition.h"

#include <algorithm>

namespace {

TCutPosition OnLinePiece(const TSoilCut& Cut, const TCutPiece& Piece, const TSvkPoint& Point)
{
    const int First = Piece.FirstPoint, Last = First + Piece.PointCount - 1;
    const TSvkPoint Span = Cut.Coords[Last] - Cut.Coords[First];
    // The share of the way from First to Last, held to the piece. With ends at 0 and 4, a point at
    // 5 gives 20 / 16 = 1.25, which becomes 1.
    const double Share =
        std::clamp(TSvkPoint::InProd(Point - Cut.Coords[First], Span) / Span.GetSquaredLength(), 0.0, 1.0);
    return {Piece.Element, Cut.Coords[First] + Share * Span,
            (1 - Share) * Cut.Locals[First] + Share * Cut.Locals[Last]};
}

// A point beside the triangle moves to its edge.
TCutPosition OnTriangle(const TSoilCut& Cut, const TCutPiece& Piece, const std::array<int, 3>& Corners,
                        const TSvkPoint& Point)
{
    const auto At = [&](int Corner) { return Cut.Coords[Corners[Corner % 3]]; };
    const TSvkPoint Normal = TSvkPoint::CrossProd(At(1) - At(0), At(2) - At(0));
    std::array<double, 3> Weights;
    // A corner's weight comes from the area that the point spans with the opposite edge; its
    // height above the plane drops out. For corners (0,0), (1,0), (0,1) and point (1,1) the
    // weights are -1, 1, 1. The negative one becomes 0, and dividing by the sum 2 gives (0.5,
    // 0.5).
    for (int Corner = 0; Corner < 3; ++Corner)
        Weights[Corner] = std::max(
            0.0,
            TSvkPoint::InProd(Normal, TSvkPoint::CrossProd(At(Corner + 1) - Point, At(Corner + 2) - Point)));
    const double Sum = Weights[0] + Weights[1] + Weights[2];

    TCutPosition Position{Piece.Element, {}, {}};
    for (int Corner = 0; Corner < 3; ++Corner) {
        Position.Coord += (Weights[Corner] / Sum) * At(Corner);
        Position.Local = Position.Local + (Weights[Corner] / Sum) * Cut.Locals[Corners[Corner]];
    }
    return Position;
}

} // namespace

std::optional<TCutPosition> FindCutPosition(const TSoilCut& Cut, const TCutFrame& Frame,
                                            const TSvkPoint& Point, int Element)
{
    std::optional<TCutPosition> Nearest;
    double Least = INFINITY;
    const auto Offer = [&](const TCutPosition& Position) {
        // The NaN of a piece without extent is never nearer.
        if (const double Distance = TSvkPoint::Distance(Position.Coord, Point); Distance < Least) {
            Least = Distance;
            Nearest = Position;
        }
    };
    for (const TCutPiece& Piece : Cut.Pieces) {
        if (Element >= 0 && Piece.Element != Element)
            continue;
        if (Frame.IsLine())
            Offer(OnLinePiece(Cut, Piece, Point));
        for (int Triangle = 0; Triangle < Piece.TriangleCount; ++Triangle)
            Offer(OnTriangle(Cut, Piece, Cut.Triangles[Piece.FirstTriangle + Triangle], Point));
    }
    if (!Nearest || Element >= 0)
        return Nearest;

    // Height off the cut does not count, just the distance along it: with normal Z, an offset of
    // (3, 0, 4) gives 3.
    const TSvkPoint Offset = Point - Nearest->Coord;
    const double Beside = Frame.IsLine() ? std::abs(TSvkPoint::InProd(Offset, Frame.Tangent))
                                         : TSvkPoint::CrossProd(Offset, Frame.Normal).GetLength();
    return Beside <= Frame.Tolerance ? Nearest : std::nullopt;
}
