#pragma once

#include "render/scene/ContourBands.h"
#include "render/scene/PlotSets.h"

#include <array>
#include <limits>

// A contour shading: triangles with a value at each corner. The GPU looks up the legend interval of every
// pixel, so a new legend needs no new triangles.
//
//     TPlotRecContourTris& Shading = Scene.AddPlotRecContourTris(layerMain);
//     Shading.AddTri(P1, P2, P3, {V1, V2, V3}, MaterialColor, Side);
//     Shading.SetBands(Intervals, true);
//
// The colour of a triangle shows where its values lie outside the intervals. Picking ignores the intervals.
class TPlotRecContourTris : public TPlotRecTris
{
public:
    using TCornerValues = std::array<double, 3>;

    explicit TPlotRecContourTris(const TSvkPoint& Origin = {}) : TPlotRecTris(Origin), FPlain(Origin) {}

    // As those of TPlotRecTris. A triangle with a NaN or infinite value goes to Plain().
    void AddTri(const TSvkPoint& P1, const TSvkPoint& P2, const TSvkPoint& P3, const TCornerValues& Values,
                TColor Color, const T3DElemSide& ElemSide = {});
    void Append(const TPlotRecContourTris& Other);
    void Reserve(int Triangles);

    // May be called at any time: the triangles stay on the GPU. Values outside the intervals are left clear
    // unless ShowsOutside is set; the gaps of a zebra legend always are.
    void SetBands(std::span<const TContourInterval> Intervals, bool ShowsOutside);
    std::span<const TContourInterval> Intervals() const { return FIntervals; }
    // Incremented when SetBands changes anything.
    std::uint32_t BandRevision() const { return FBandRevision; }
    TContourBands Bands() const { return {FIntervals, FShowsOutside, FMinValue, FMaxValue}; }

    std::span<const double> Values() const { return FValues; } // 3 per triangle, in the order of Vectors()
    std::span<const double, 3> CornerValues(std::size_t Index) const
    {
        return Values().subspan(3 * Index).first<3>();
    }
    // The triangles without values. They are drawn in their own colour.
    const TPlotRecTris& Plain() const { return FPlain; }

    int ItemCount() const { return Count() + FPlain.Count(); }
    void ExpandBoundingBox(TBox& Box) const;

private:
    // These would add triangles without values.
    using TPlotRecTris::AddNormaledTri;
    using TPlotRecTris::AddQuad;

    TRawVector<double> FValues;
    double FMinValue = std::numeric_limits<double>::infinity();
    double FMaxValue = -std::numeric_limits<double>::infinity();
    TPlotRecTris FPlain;
    std::vector<TContourInterval> FIntervals;
    bool FShowsOutside = true;
    std::uint32_t FBandRevision = 0;
};
