/*
 * Cuts a triangle with linear values into coloured bands, contour lines or a single iso line. Each
 * of these tasks starts with Prepare, which sorts the corners by value and snaps them to nearby
 * bounds; the cutting then uses these three copies and leaves DataPoint unchanged. Without legend
 * intervals it produces nothing. Results go to the caller's set if there is one, or else to
 * PlotData as separate records. GenerateTextureContourFaces skips all this and passes the triangle
 * on whole.
 */
#include "builders/contours/ContourTriangle.h"

#include "visualization/settings/DisplayManager.h"

#include <algorithm>
#include <limits>

namespace {

// A value within this fraction of an interval of a bound counts as the bound, which avoids slivers.
constexpr double SnapFraction = 1e-6;
// Smaller faces are left out, also smaller parts of a small triangle.
constexpr double MinFaceArea = 1e-10;
constexpr double Infinity = std::numeric_limits<double>::infinity();

TColorIndex IsolineColorIndex(TContourType Quantity)
{
    if (Quantity == ctSoilTemperatures)
        return clContourIsolinesTemperatures;
    return IsGroundwaterContourType(Quantity) ? clContourIsolinesWater : clContourIsolines;
}

// Snapping does nothing in a legend of zero width; this test still finds the ends of such a legend.
bool IsOnBound(double Value, double Bound)
{
    // The tolerance is relative, such as 1e-7 for a bound of 1000. It would be zero as soon as
    // either number is zero; then 1e-16 applies.
    const double Tolerance = 1e-10 * std::min(std::abs(Value), std::abs(Bound));
    return std::abs(Value - Bound) <= (Tolerance == 0 ? 1e-16 : Tolerance);
}

// Whether a shading has values outside its intervals that are drawn.
bool DrawsOutside(const TContourBands& Bands)
{
    const auto Texels = Bands.Texels();
    return std::ranges::find(Texels, TContourBands::OutsideTexel) != Texels.end();
}

} // namespace

TContourTriangle::TContourTriangle(const TDisplayManager& DisplayManager, const TColorManager& ColorManager)
    : FLineColor(ToTColor(ColorManager.Color(IsolineColorIndex(DisplayManager.Quantity())))),
      FShowsMaterials(DisplayManager.FlagManager().IsGeometryFlagSet(gfMaterials))
{
    const TLegendData& Legend = DisplayManager.LegendData();
    FIsoValue = Legend.IsoValue();
    FIsoColor = Legend.IsoColor;
    if (Legend.HasValidRange(true))
        FIntervals = Legend.ContourIntervalArray();
    // A legend from 0 to 100 with 10 intervals gives 10 * 1e-6 = 1e-5. Where intervals differ in
    // width, their average counts.
    if (!FIntervals.empty())
        FSnapTolerance = (Legend.MaxValue() - Legend.MinValue()) / double(FIntervals.size()) * SnapFraction;
}

TContourTriangle::TContourTriangle(const TPlotRecContourTris& Shading)
    : FIntervals(Shading.Intervals()), FShowsMaterials(DrawsOutside(Shading.Bands()))
{
    if (!FIntervals.empty())
        FSnapTolerance =
            (FIntervals.back().High - FIntervals.front().Low) / double(FIntervals.size()) * SnapFraction;
}

void TContourTriangle::GenerateContourFaces(const T3DElemSide& ElementSide, TPlotData& PlotData,
                                            TColor OutsideColor)
{
    if (!Prepare(ElementSide, PlotData))
        return;
    const bool ShowsOutside = ShowSoil && FShowsMaterials;
    if (FLowPoint.Value == FHighPoint.Value) {
        AddConstantTriangle(ShowsOutside, OutsideColor);
        return;
    }
    // Starts at the first interval that ends above the lowest value. With bounds 0, 10, 20 and 30
    // and values from 10 to 25, it skips 0 to 10, which is only touched, and adds two bands.
    for (auto Band = std::ranges::upper_bound(FIntervals, FLowPoint.Value, {}, &TContourInterval::High);
         Band != FIntervals.end() && Band->Low < FHighPoint.Value; ++Band)
        AddBand(Band->Low, Band->High, Band->Color);
    if (ShowsOutside) {
        // The infinite ends never reach an interpolation: AddBand asks for points at Low only if
        // it is above the lowest corner, and at High only if it is below the highest.
        AddBand(-Infinity, FIntervals.front().Low, OutsideColor);
        AddBand(FIntervals.back().High, Infinity, OutsideColor);
    }
}

void TContourTriangle::GenerateContourLines(const T3DElemSide& ElementSide, TPlotData& PlotData)
{
    if (Prepare(ElementSide, PlotData))
        AddContourLines(false);
}

void TContourTriangle::GenerateColorContourLines(const T3DElemSide& ElementSide, TPlotData& PlotData)
{
    if (Prepare(ElementSide, PlotData))
        AddContourLines(true);
}

// The doubled tolerance below makes up for the snapping in Prepare. With tolerance 1e-5, a bound
// at 10 and the iso value at 10.000015, a corner at 10.000008 has moved to 10, which is 1.5e-5
// from the iso value, and still counts as on it.
void TContourTriangle::GenerateIsoLine(const T3DElemSide& ElementSide, TPlotData& PlotData)
{
    if (!Prepare(ElementSide, PlotData))
        return;
    // A corner may have snapped to a bound beside the iso value.
    for (TDataPoint* Corner : {&FLowPoint, &FMidPoint, &FHighPoint})
        if (std::abs(Corner->Value - FIsoValue) < 2 * FSnapTolerance)
            Corner->Value = FIsoValue;
    if (HasLineAt(FIsoValue))
        AddLine(FIsoValue, FIsoColor);
}

void TContourTriangle::GenerateTextureContourFaces(const T3DElemSide& ElementSide,
                                                   TPlotRecContourTris& Shading, TColor OutsideColor) const
{
    const auto& [A, B, C] = DataPoint;
    Shading.AddTri(A.Position, B.Position, C.Position, {A.Value, B.Value, C.Value}, OutsideColor,
                   ElementSide);
}

// Returns false if the legend has no intervals.
bool TContourTriangle::Prepare(const T3DElemSide& ElementSide, TPlotData& PlotData)
{
    if (FIntervals.empty())
        return false;
    FElementSide = &ElementSide;
    FPlotData = &PlotData;
    SortCorners();
    SnapCornerValues();
    // A triangle of area 1e-4 gets the limit 1e-14, so that its bands are not dropped just because
    // it is small. From area 1 up, the limit stays at 1e-10.
    if (PlotRecTris)
        FMinFaceArea = MinFaceArea * std::min(1., TSvkPoint::TriArea(FLowPoint.Position, FMidPoint.Position,
                                                                     FHighPoint.Position));
    return true;
}

void TContourTriangle::SortCorners()
{
    const double V0 = DataPoint[0].Value, V1 = DataPoint[1].Value, V2 = DataPoint[2].Value;
    const int Low = V0 <= V1 && V0 <= V2 ? 0 : V1 >= V2 ? 2 : 1;
    int Mid = Low == 0 ? 1 : 0;
    // The three indices add up to 3, so this is the remaining one. Values 7, 3 and 5 give Low 1,
    // Mid 0 and High 2; the swap then makes Mid 2 and High 0.
    int High = 3 - Low - Mid;
    if (DataPoint[Mid].Value > DataPoint[High].Value)
        std::swap(Mid, High);
    FLowPoint = DataPoint[Low];
    FMidPoint = DataPoint[Mid];
    FHighPoint = DataPoint[High];
    // The sorted corners run the same way round as the given ones if Mid follows Low cyclically,
    // as in 1, 2, 0. Otherwise AddFace has to reverse its triangles; InvertNormal turns this
    // choice around.
    FFlipped = (Mid != (Low + 1) % 3) != InvertNormal;
}

// Snapping keeps the order of the values.
void TContourTriangle::SnapCornerValues()
{
    for (TDataPoint* Corner : {&FLowPoint, &FMidPoint, &FHighPoint})
        Corner->Value = Snapped(Corner->Value);
}

double TContourTriangle::Snapped(double Value) const
{
    for (auto Band = std::ranges::upper_bound(FIntervals, Value - FSnapTolerance, {}, &TContourInterval::Low);
         Band != FIntervals.end() && Band->Low - Value < FSnapTolerance; ++Band)
        Value = Band->Low;
    // The upper end of the last interval is no interval's lower bound, so the loop does not find
    // it.
    const double Top = FIntervals.back().High;
    return std::abs(Value - Top) < FSnapTolerance ? Top : Value;
}

// Emitted once, so that a transparent shading does not blend it twice.
void TContourTriangle::AddConstantTriangle(bool ShowsOutside, TColor OutsideColor)
{
    const double Value = FLowPoint.Value;
    const auto Fill = [&](TColor Color) {
        AddFace(FLowPoint.Position, FMidPoint.Position, FHighPoint.Position, Color);
    };
    // The interval before Above is the last one that starts at or below the value, so a value on
    // an inner bound gets the colour of the interval above it. The top bound gets the last colour.
    const auto Above = std::ranges::upper_bound(FIntervals, Value, {}, &TContourInterval::Low);
    if (IsOnBound(Value, FIntervals.back().High))
        Fill(FIntervals.back().Color);
    else if (Above != FIntervals.begin() && Value <= std::prev(Above)->High)
        Fill(std::prev(Above)->Color);
    else if (IsOnBound(Value, FIntervals.front().Low))
        Fill(FIntervals.front().Color);
    else if (ShowsOutside && (Above == FIntervals.begin() || Above == FIntervals.end()))
        Fill(OutsideColor);
}

// The part of a triangle of unequal values that lies between two values.
void TContourTriangle::AddBand(double Low, double High, TColor Color)
{
    const TDataPoint &L = FLowPoint, &M = FMidPoint, &H = FHighPoint;
    if (L.Value >= High || H.Value <= Low)
        return;
    // LM is only used for values above L and up to M, and MH for values strictly between M and H,
    // so neither is asked for a point on an edge of constant value.
    const auto LM = [&](double Value) { return PointAtValue(L, M, Value); };
    const auto MH = [&](double Value) { return PointAtValue(M, H, Value); };
    const auto LH = [&](double Value) { return PointAtValue(L, H, Value); };
    const auto Add = [&](const TSvkPoint& P1, const TSvkPoint& P2, const TSvkPoint& P3) {
        AddFace(P1, P2, P3, Color);
    };
    const bool HoldsHigh = H.Value <= High;

    // The cases follow from where Low and High lie among the corners. Each triangle runs in the
    // direction L, M, H; AddFace relies on that when it reverses them.
    if (Low <= L.Value) {
        if (HoldsHigh) {
            Add(L.Position, M.Position, H.Position);
        } else if (High <= M.Value) {
            Add(L.Position, LM(High), LH(High));
        } else {
            Add(L.Position, M.Position, LH(High));
            Add(M.Position, MH(High), LH(High));
        }
    } else if (Low <= M.Value) {
        if (HoldsHigh) {
            Add(LM(Low), M.Position, LH(Low));
            Add(M.Position, H.Position, LH(Low));
        } else if (High <= M.Value) {
            Add(LM(Low), LM(High), LH(Low));
            Add(LM(High), LH(High), LH(Low));
        } else {
            // With corners 0, 4 and 10, the band from 2 to 6 is a pentagon of LM(2), M, MH(6),
            // LH(6) and LH(2), hence three triangles.
            Add(LM(Low), M.Position, LH(Low));
            Add(M.Position, LH(High), LH(Low));
            Add(M.Position, MH(High), LH(High));
        }
    } else if (HoldsHigh) {
        Add(MH(Low), H.Position, LH(Low));
    } else {
        Add(MH(Low), MH(High), LH(High));
        Add(MH(Low), LH(High), LH(Low));
    }
}

void TContourTriangle::AddFace(const TSvkPoint& P1, const TSvkPoint& P2, const TSvkPoint& P3, TColor Color)
{
    const TSvkPoint& First = FFlipped ? P3 : P1;
    const TSvkPoint& Last = FFlipped ? P1 : P3;
    if (!PlotRecTris)
        FPlotData->AddTriangle(
            First, P2, Last, Layer,
            {.Color = Color, .IsTransparent = Transparent, .IsTwoSided = DoubleSided, .Item = *FElementSide});
    else if (TSvkPoint::TriArea(P1, P2, P3) >= FMinFaceArea)
        PlotRecTris->AddTri(First, P2, Last, Color, *FElementSide);
}

// Also an edge of the largest value has one: across it may be the surface, or a jump of the values.
bool TContourTriangle::HasLineAt(double Value) const
{
    // With corners 0, 10 and 10, the value 10 has a line along the upper edge; with 0, 5 and 10 it
    // only touches a corner and has none.
    const bool IsEdge = FLowPoint.Value < Value && Value == FMidPoint.Value;
    return FLowPoint.Value <= Value && (Value < FHighPoint.Value || (IsEdge && Value == FHighPoint.Value));
}

void TContourTriangle::AddContourLines(bool InIntervalColor)
{
    for (auto Band = std::ranges::lower_bound(FIntervals, FLowPoint.Value, {}, &TContourInterval::Low);
         Band != FIntervals.end() && HasLineAt(Band->Low); ++Band) {
        const auto [A, B] = AddLine(Band->Low, InIntervalColor ? Band->Color : FLineColor);
        // The normal comes from DataPoint in its given order, so neither sorting nor InvertNormal
        // affects it.
        if (OnCheckScanLine)
            OnCheckScanLine(
                A, B,
                TSvkPoint::TriNormal(DataPoint[0].Position, DataPoint[1].Position, DataPoint[2].Position),
                int(Band - FIntervals.begin()));
    }
}

// Returns the ends of the line.
std::array<TSvkPoint, 2> TContourTriangle::AddLine(double Value, TColor Color)
{
    // The line starts on the edge from lowest to highest corner, and the mid value decides on
    // which other edge it ends. For corners 0, 4 and 10 and the value 6, A is at 0.6 of the first
    // edge and B at a third of the way from mid to high.
    const TSvkPoint A = PointAtValue(FLowPoint, FHighPoint, Value);
    const TSvkPoint B = Value < FMidPoint.Value ? PointAtValue(FLowPoint, FMidPoint, Value)
                                                : PointAtValue(FMidPoint, FHighPoint, Value);
    if (PlotRecLinePieces)
        PlotRecLinePieces->AddLine(A, B, Color);
    else
        FPlotData->AddLine(A, B, Layer, {.Color = Color, .Item = *FElementSide});
    return {A, B};
}
