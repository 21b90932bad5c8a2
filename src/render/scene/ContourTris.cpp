/*
 * Keeps three values per triangle in step with the triangles of the base class, and diverts
 * triangles whose values are not all finite to a plain set. AddTri and Append also track the
 * smallest and largest value, which Bands() combines with the intervals from SetBands. New
 * intervals touch no triangle; they just advance a revision.
 */
#include "render/scene/ContourTris.h"

#include "render/scene/PackedPoints.h"

#include <algorithm>
#include <cmath>

void TPlotRecContourTris::AddTri(const TSvkPoint& P1, const TSvkPoint& P2, const TSvkPoint& P3,
                                 const TCornerValues& Values, TColor Color, const T3DElemSide& ElemSide)
{
    if (!std::ranges::all_of(Values, [](double Value) { return std::isfinite(Value); })) {
        const TSvkPoint N = OneNormal ? Normal : TSvkPoint::TriNormal(P1, P2, P3);
        FPlain.AddNormaledTri(P3, P2, P1, N, N, N, Color, ElemSide);
        return;
    }
    TPlotRecTris::AddTri(P1, P2, P3, Color, ElemSide);
    FValues.insert(FValues.end(), Values.rbegin(), Values.rend()); // the corners are stored reversed
    FMinValue = std::min({FMinValue, Values[0], Values[1], Values[2]});
    FMaxValue = std::max({FMaxValue, Values[0], Values[1], Values[2]});
}

void TPlotRecContourTris::Append(const TPlotRecContourTris& Other)
{
    TPlotRecTris::Append(Other);
    FPlain.Append(Other.FPlain);
    // Both the triangles and the values are appended at the end, so triangle i still owns values 3
    // i to 3 i + 2.
    AppendNumbers(FValues, Other.Values());
    FMinValue = std::min(FMinValue, Other.FMinValue);
    FMaxValue = std::max(FMaxValue, Other.FMaxValue);
}

void TPlotRecContourTris::Reserve(int Triangles)
{
    TPlotRecTris::Reserve(Triangles);
    FValues.reserve(3 * std::size_t(Triangles));
}

void TPlotRecContourTris::SetBands(std::span<const TContourInterval> Intervals, bool ShowsOutside)
{
    // An unchanged legend must not advance the revision, or a repeated call would look like a new
    // legend.
    if (ShowsOutside == FShowsOutside && std::ranges::equal(Intervals, FIntervals))
        return;
    FIntervals = std::vector(Intervals.begin(), Intervals.end());
    FShowsOutside = ShowsOutside;
    ++FBandRevision;
}

void TPlotRecContourTris::ExpandBoundingBox(TBox& Box) const
{
    TPlotRecTris::ExpandBoundingBox(Box);
    FPlain.ExpandBoundingBox(Box);
}
