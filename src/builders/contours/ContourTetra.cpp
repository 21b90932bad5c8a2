/*
 * Cuts a tetrahedron along the legend's lower bounds or its iso value. Both generating functions
 * sort the corners by value and pass each level to AddSurface, which snaps nearby corners to it
 * and then picks a triangle or quadrilateral by how many corners are above. A tetrahedron face
 * that lies wholly in the level is not drawn but stored in FacesInSurfaces for the caller. Sorting
 * and snapping change DataPoint itself.
 */
#include "builders/contours/ContourTetra.h"

#include "visualization/settings/LegendData.h"

#include <algorithm>

TContourTetra::TContourTetra(const TLegendData& Legend, double SnappingTolerance)
    : FLegend(Legend), FSnappingTolerance(SnappingTolerance),
      FIsoColor(Legend.GetValueColor(Legend.IsoValue(), Legend.IsoColor))
{
}

void TContourTetra::GenerateContourFaces(const T3DElemSide& ElementSide, TPlotData& PlotData)
{
    SortCorners();
    if (!HasBoundBetween(DataPoint[0].Value, DataPoint[3].Value) || HasCoincidingCorners())
        return;
    // With corners from 5 to 17 and lower bounds 0, 10 and 20, the loop starts at 10 and stops at
    // 20, which gives one surface.
    for (const TContourInterval& Interval : IntervalsFrom(DataPoint[0].Value)) {
        if (Interval.Low > DataPoint[3].Value + FSnappingTolerance)
            break;
        AddSurface(Interval.Low, Interval.Color, ElementSide, PlotData);
    }
}

void TContourTetra::GenerateIsoFace(const T3DElemSide& ElementSide, TPlotData& PlotData)
{
    SortCorners();
    AddSurface(FLegend.IsoValue(), FIsoColor, ElementSide, PlotData);
}

bool TContourTetra::IsBetween(double Level, double Min, double Max) const
{
    // The range has to reach the level and also leave it. With tolerance 0.01 and level 10, the
    // range 10.005 to 12 passes, but 9.995 to 10.005 counts as all at the level and fails.
    return Min <= Level + FSnappingTolerance && Max >= Level - FSnappingTolerance &&
           (Min < Level - FSnappingTolerance || Max > Level + FSnappingTolerance);
}

bool TContourTetra::HasIsoValueBetween(double Min, double Max) const
{
    return IsBetween(FLegend.IsoValue(), Min, Max);
}

bool TContourTetra::HasBoundBetween(double Min, double Max) const
{
    // The bounds ascend, so if the first one from Min on is beyond Max, the others are too.
    const auto Intervals = IntervalsFrom(Min);
    return !Intervals.empty() && IsBetween(Intervals.front().Low, Min, Max);
}

// Those whose lower bound is not below Value, or snaps it.
std::span<const TContourInterval> TContourTetra::IntervalsFrom(double Value) const
{
    const TContourIntervalArray& All = FLegend.ContourIntervalArray();
    return {std::ranges::lower_bound(All, Value - FSnappingTolerance, {}, &TContourInterval::Low), All.end()};
}

bool TContourTetra::HasCoincidingCorners() const
{
    for (int First = 0; First < 3; ++First)
        for (int Second = First + 1; Second < 4; ++Second)
            if (DataPoint[First].Position.IsIdenticalTo(DataPoint[Second].Position))
                return true;
    return false;
}

void TContourTetra::SortCorners()
{
    std::ranges::sort(DataPoint, {}, &TDataPoint::Value);
}

// Snapping keeps the order of the values.
void TContourTetra::SnapCornerValues(double Level)
{
    for (TDataPoint& Corner : DataPoint)
        if (std::abs(Corner.Value - Level) < FSnappingTolerance)
            Corner.Value = Level;
}

// The corners are sorted.
void TContourTetra::AddSurface(double Level, TColor Color, const T3DElemSide& ElementSide,
                               TPlotData& PlotData)
{
    // The exact comparisons below depend on this snapping.
    SnapCornerValues(Level);
    const auto& [Lowest, Second, Third, Highest] = DataPoint;
    // As the corners are sorted, Second and Highest at the level imply Third as well.
    if (Lowest.Value < Level && Second.Value == Level && Highest.Value == Level) {
        FacesInSurfaces.push_back({{Second.Position, Third.Position, Highest.Position}, Color, ElementSide});
        return;
    }
    if (Lowest.Value == Level && Third.Value == Level && Highest.Value > Level) {
        FacesInSurfaces.push_back({{Lowest.Position, Second.Position, Third.Position}, Color, ElementSide});
        return;
    }
    // This leaves out a tetrahedron that misses the level, touches it only with its highest corner
    // or edge, or is at the level throughout.
    if (!(DataPoint[0].Value <= Level && Level < DataPoint[3].Value))
        return;
    const auto On = [&](int Low, int High) { return PointAtValue(DataPoint[Low], DataPoint[High], Level); };
    const auto Add = [&](const TSvkPoint& P1, const TSvkPoint& P2, const TSvkPoint& P3) {
        if (!PlotRecTris)
            PlotData.AddTriangle(
                P1, P2, P3, Layer,
                {.Color = Color, .IsTransparent = Transparent, .IsTwoSided = true, .Item = ElementSide});
        else if (!P1.IsIdenticalTo(P2) && !P2.IsIdenticalTo(P3) && !P3.IsIdenticalTo(P1))
            PlotRecTris->AddTri(P1, P2, P3, Color, ElementSide);
    };
    if (Level < DataPoint[1].Value) {
        Add(On(0, 1), On(0, 2), On(0, 3));
    } else if (Level < DataPoint[2].Value) {
        // Two corners are above the level, so the cut is a quadrilateral with points on the edges
        // 0-2, 0-3, 1-3 and 1-2, split along the diagonal from 0-3 to 1-2. For values 0, 4, 8, 12
        // and level 6, this diagonal joins the middles of its two edges.
        const TSvkPoint DiagonalStart = On(0, 3), DiagonalEnd = On(1, 2);
        Add(On(0, 2), DiagonalStart, DiagonalEnd);
        Add(DiagonalStart, DiagonalEnd, On(1, 3));
    } else {
        Add(On(0, 3), On(1, 3), On(2, 3));
    }
}
