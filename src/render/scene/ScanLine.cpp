/*
 * Picks the points where iso-lines get their numbers, from line pieces offered one at a time. A
 * Create method must come first; it clears the old points and sets up either a scan line with two
 * ends or spacing by model size. CheckScanLine then follows ScanLineType: it cuts the piece with
 * the plane through the scan line, or offers its middle to AddScanPoint, which drops it if another
 * label is too near. The result depends on the order of the pieces, since the first label at a
 * place stays.
 */
#include "render/scene/ScanLine.h"

#include <algorithm>
#include <cmath>

namespace {

// Labels of one iso-line stand this far apart, those of different lines at least that far, in model sizes.
constexpr double SameLineSpacing = 0.2;
constexpr double OtherLineSpacing = 0.05;
// Keeps the grid of labels finite for a model without extent.
constexpr double MinCellSize = 1e-10;

} // namespace

std::size_t TPlotRecScanline::TCellHash::operator()(const TCell& Cell) const
{
    // Cells that share a hash cost only time, because the map still compares them by their
    // coordinates.
    return std::size_t(Cell.X * 73856093 ^ Cell.Y * 19349663 ^ Cell.Z * 83492791);
}

void TPlotRecScanline::Clear()
{
    FEnds.clear();
    FCrossings.clear();
    FByCell.clear();
    FByLine.clear();
    FIsReady = false;
}

void TPlotRecScanline::SetLine(const TScanPoint& P1, const TScanPoint& P2, const TSvkPoint& Normal)
{
    // Empties FEnds before P1 and P2 are read, so these must not refer to the ends stored here.
    Clear();
    // Not of unit length. It is zero if the ends coincide or the view runs along the line; each
    // point then counts as on the plane, and no crossing is found.
    FPlaneNormal = TSvkPoint::CrossProd(Normal, P2.Position - P1.Position);
    FPlaneConstant = TSvkPoint::InProd(FPlaneNormal, P1.Position);
    FEnds = {P1, P2};
    for (TScanPoint& End : FEnds)
        End.Normal = FPlaneNormal;
    FIsReady = true;
}

void TPlotRecScanline::CreateMinMaxScanLine(const TSvkPoint& Min, double MinValue, const TSvkPoint& Max,
                                            double MaxValue, const TSvkPoint& Normal)
{
    SetLine({Min, TScanPoint::MinimumID, MinValue, {}}, {Max, TScanPoint::MaximumID, MaxValue, {}}, Normal);
}

void TPlotRecScanline::CreateUserDefScanLine(const TSvkPoint& P1, const TSvkPoint& P2,
                                             const TSvkPoint& Normal)
{
    SetLine({P1, TScanPoint::UserEndID, 0, {}}, {P2, TScanPoint::UserEndID, 0, {}}, Normal);
}

void TPlotRecScanline::CreateDistanceScanLine(double ModelSize)
{
    Clear();
    FModelSize = ModelSize;
    FIsReady = true;
}

void TPlotRecScanline::CheckScanLine(const TSvkPoint& A, const TSvkPoint& B, const TSvkPoint& Normal, int Num,
                                     double IsoLineValue)
{
    if (!FIsReady || ScanLineType == sltOFF || !A.IsFinite() || !B.IsFinite())
        return;
    if (ScanLineType == sltPosition) {
        AddScanPoint({TSvkPoint::Average(A, B), Num, IsoLineValue, Normal});
        return;
    }
    if (FEnds.empty())
        return;
    const double SamePlace = 1e-6 * TSvkPoint::Distance(FEnds[0].Position, FEnds[1].Position);
    const auto SideOf = [&](const TSvkPoint& P) {
        const double Side = TSvkPoint::InProd(FPlaneNormal, P) - FPlaneConstant;
        // Side is the distance times the length of the plane normal, so the tolerance is scaled by
        // it too.
        return std::abs(Side) <= SamePlace * FPlaneNormal.GetLength() ? 0 : Side;
    };
    const double SideA = SideOf(A), SideB = SideOf(B);
    // An end on the scan line crosses it from either side: the axis of a half model may be the scan line.
    if (SideA * SideB > 0 || SideA == SideB)
        return;
    // With sides of -1 and 3, T is 0.25 and C lies a quarter of the way from A to B.
    const double T = std::abs(SideA) / (std::abs(SideA) + std::abs(SideB));
    const TSvkPoint C = (1 - T) * A + T * B;
    const TSvkPoint To1 = FEnds[0].Position - C;
    const TSvkPoint To2 = FEnds[1].Position - C;
    // Inside the box that the ends span, the ways to them have opposite signs on each axis. For
    // ends at X 0 and 10, a C at 4 gives -4 * 6 = -24 and stays; one at 12 gives -12 * -2 = 24 and
    // is dropped.
    if (std::max({To1.X * To2.X, To1.Y * To2.Y, To1.Z * To2.Z}) > SamePlace * SamePlace)
        return;
    // A line along the edge between two triangles belongs to both.
    std::vector<int>& SameLine = FByLine[Num];
    if (std::ranges::any_of(SameLine, [&](int Index) {
            return TSvkPoint::Distance(FCrossings[Index].Position, C) <= SamePlace;
        }))
        return;
    SameLine.push_back(int(FCrossings.size()));
    FCrossings.push_back({C, Num, IsoLineValue, Normal});
}

void TPlotRecScanline::AddScanPoint(const TScanPoint& Point)
{
    const auto IsNear = [&](int Index, double Spacing) {
        return TSvkPoint::Distance(FCrossings[Index].Position, Point.Position) < Spacing * FModelSize;
    };
    std::vector<int>& SameLine = FByLine[Point.ID];
    if (std::ranges::any_of(SameLine, [&](int Index) { return IsNear(Index, SameLineSpacing); }))
        return;

    // A cell is at least as wide as the spacing between different lines, so a label that is too
    // near can only be in this cell or the 26 around it.
    const double CellSize = std::max(OtherLineSpacing * FModelSize, MinCellSize);
    const TSvkPoint& P = Point.Position;
    // The clamp keeps the conversion to an integer in range for points far out.
    const auto CellOf = [&](double Value) { return std::int64_t(std::clamp(Value / CellSize, -1e9, 1e9)); };
    const TCell Cell{CellOf(P.X), CellOf(P.Y), CellOf(P.Z)};
    for (int X = -1; X <= 1; ++X)
        for (int Y = -1; Y <= 1; ++Y)
            for (int Z = -1; Z <= 1; ++Z) {
                const auto Labels = FByCell.find({Cell.X + X, Cell.Y + Y, Cell.Z + Z});
                if (Labels != FByCell.end() && std::ranges::any_of(Labels->second, [&](int Index) {
                        return FCrossings[Index].ID != Point.ID && IsNear(Index, OtherLineSpacing);
                    }))
                    return;
            }
    const int Index = int(FCrossings.size());
    FCrossings.push_back(Point);
    FByCell[Cell].push_back(Index);
    SameLine.push_back(Index);
}
