#include "render/scene/ContourBands.h"

#include <algorithm>
#include <bit>
#include <cmath>

namespace {
// Fraction of an interval within which a value snaps to a bound.
constexpr double SnapFraction = 1e-6;
// Coordinates keep a distance from the edges of texels, or rounding in the GPU would speckle a face of nearly
// constant value with two colours: in texels for texture units, relative to the coordinate for shaders.
constexpr double TexelMargin = 1.0 / 256;
constexpr double FloatMargin = 1.0 / 65536;
// A triangle that crosses one edge is stretched to reach this far from it, in texels. More would show wrong
// bands where multisampling extrapolates beyond thin triangles.
constexpr double MinReach = 1.0 / 8;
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
    FZeroEdge = int(std::clamp(std::round(Position(0)), 0.0, double(FEdges.size())));

    // With multisampling, the fixed-function pipeline extrapolates at the edges of triangles. Where no value
    // lies outside the range, that must not show the outside colour.
    if (MinValue > FEdges.front() - FTolerance)
        FTexels.front() = FTexels[1];
    FTexels.resize(std::bit_ceil(2 * Count + 2), MaxValue < FTop + FTolerance ? FTexels[FTopTexel] : Outside);
}

double TContourBands::Position(double Value) const
{
    if (FEdges.empty())
        return 0.5;
    if (std::abs(Value - FTop) <= FTolerance)
        return FTopTexel + 1;
    const int Texel = int(std::ranges::upper_bound(FEdges, Value + FTolerance) - FEdges.begin());
    if (Texel > 0 && Value - FEdges[Texel - 1] <= FTolerance)
        return Texel;

    // Beyond the range the first and the last texel of the intervals set the scale.
    const int Nearest = std::clamp(Texel, 1, int(FEdges.size()) - 1);
    const double Width = FEdges[Nearest] - FEdges[Nearest - 1];
    const double Result = Width > 0 ? Nearest + (Value - FEdges[Nearest - 1]) / Width : Texel + 0.5;
    return std::clamp(Result, -MaxCoordinate, MaxCoordinate);
}

TContourBands::TTexelRange TContourBands::RangeOf(std::span<const double, 3> Values) const
{
    const auto [Min, Max] = std::minmax({Values[0], Values[1], Values[2]});
    const auto Clamped = [&](double Texel) { return std::clamp(int(Texel), 0, int(FEdges.size())); };
    const int Above = Clamped(std::floor(Position(Min))), Below = Clamped(std::ceil(Position(Max)) - 1);
    if (Above <= Below)
        return {Above, Below};
    const int Texel = Below == FTopTexel || FTexels[Above] == ClearTexel ? Below : Above;
    return {Texel, Texel};
}

float TContourBands::ShaderCoordinate(double Value) const
{
    const double Exact = Position(Value) - FZeroEdge;
    const double Edge = std::round(Exact), Margin = FloatMargin * std::abs(Edge);
    if (Exact != Edge && std::abs(Exact - Edge) < Margin)
        return float(Edge + std::copysign(Margin, Exact - Edge));
    return float(Exact);
}

std::array<float, 3> TContourBands::TextureCoordinates(std::span<const double, 3> Values) const
{
    const auto [First, Last] = RangeOf(Values);
    std::array<double, 3> Positions;
    std::ranges::transform(Values, Positions.begin(), [&](double Value) { return Position(Value); });
    const auto [Min, Max] = std::ranges::minmax(Positions);
    const double Reach = std::max(Max - Last, Last - Min);

    std::array<float, 3> Result;
    for (int Corner = 0; Corner < 3; ++Corner) {
        double Texel = Positions[Corner];
        if (First == Last)
            Texel = First + 0.5;
        else if (First + 1 == Last) // stretching about the only edge leaves that edge in its place
            Texel = Last + (Texel - Last) / Reach * std::clamp(Reach, MinReach, 1 - TexelMargin);
        else
            Texel = std::clamp(Texel, First == 0 ? Min : First + TexelMargin,
                               Last == int(FEdges.size()) ? Max : Last + 1 - TexelMargin);
        Result[Corner] = float(Texel / double(FTexels.size()));
    }
    return Result;
}
