#include "render/scene/ContourBands.h"

#include <algorithm>
#include <bit>
#include <cmath>

namespace {
// Fraction of an interval within which a value snaps to a bound.
constexpr double SnapFraction = 1e-6;
// Coordinates keep this distance from the edges of their texel. Otherwise rounding in the GPU would speckle a
// face of constant value with two colours.
constexpr double TexelMargin = 1.0 / 256;
// Texture units compute in fixed point; larger coordinates overflow.
constexpr double MaxCoordinate = 4e6;

std::uint32_t OpaqueTexel(TColor Color)
{
    return std::uint32_t(Color) | 0xFF000000;
}
} // namespace

TContourBands::TContourBands(std::span<const TContourInterval> Intervals, bool ShowsOutside, double MinValue,
                             double MaxValue)
{
    const std::uint32_t Outside = ShowsOutside ? OutsideTexel : ClearTexel;
    FTexels = {Outside};
    if (Intervals.empty())
        return;
    const std::size_t Count = Intervals.size();
    FTop = Intervals.back().High;
    FTolerance = SnapFraction * (FTop - Intervals.front().Low) / double(Count);

    bool HasGap = false; // the last interval follows the one before it
    for (std::size_t Index = 0; Index < Count; ++Index) {
        const auto& [Low, High, Color] = Intervals[Index];
        const bool IsLast = Index + 1 == Count;
        if (!IsLast)
            HasGap = Intervals[Index + 1].Low - High > FTolerance;
        FEdges.insert(FEdges.end(), {Low, HasGap ? High : (Low + High) / 2});
        FTexels.push_back(OpaqueTexel(Color));
        FTexels.push_back(!HasGap ? OpaqueTexel(Color) : IsLast ? Outside : ClearTexel);
    }
    FEdges.push_back(HasGap ? 2 * FTop - Intervals.back().Low : FTop);
    FTopTexel = int(2 * Count) - HasGap;

    // With multisampling, the fixed-function pipeline extrapolates at the edges of triangles. Where no value
    // lies outside the range, that must not show the outside colour.
    if (MinValue > FEdges.front() - FTolerance)
        FTexels.front() = FTexels[1];
    FTexels.resize(std::bit_ceil(2 * Count + 2), MaxValue < FTop + FTolerance ? FTexels[FTopTexel] : Outside);
}

float TContourBands::Coordinate(double Value) const
{
    if (FEdges.empty())
        return 0.5;
    if (std::abs(Value - FTop) <= FTolerance)
        return float(FTopTexel + 1 - TexelMargin);
    const int Count = int(FEdges.size());
    const int Texel = int(std::ranges::upper_bound(FEdges, Value + FTolerance) - FEdges.begin());

    // Beyond the range the first and the last texel of the intervals set the scale.
    const int Nearest = std::clamp(Texel, 1, Count - 1);
    const double Width = FEdges[Nearest] - FEdges[Nearest - 1];
    const double Position = Width > 0 ? Nearest + (Value - FEdges[Nearest - 1]) / Width : Texel + 0.5;
    return float(std::clamp(Position, Texel == 0 ? -MaxCoordinate : Texel + TexelMargin,
                            Texel == Count ? MaxCoordinate : Texel + 1 - TexelMargin));
}
