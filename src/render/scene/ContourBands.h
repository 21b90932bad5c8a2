#pragma once

#include "core/Colours.h"

#include <array>
#include <cstdint>
#include <span>
#include <vector>

// One interval of a legend.
struct TContourInterval
{
    double Low = 0;
    double High = 0;
    TColor Color = 0;

    friend bool operator==(const TContourInterval&, const TContourInterval&) = default;
};

// The intervals of a legend as a 1D lookup texture, and the mapping from values to positions in it.
//
//     texel 0          below the first interval
//     texel 1 + 2 i    lower half of interval i; in a zebra legend the whole interval
//     texel 2 + 2 i    upper half of interval i; in a zebra legend the gap above it
//     the rest         above the last interval
//
// The GPU interpolates positions linearly over a triangle, which is exact for intervals of equal width only.
// Logarithmic legends need triangles that were cut at the bounds.
class TContourBands
{
public:
    // Texels are RGBA, red in the lowest byte. Bands are opaque; these two values are not colours.
    static constexpr std::uint32_t ClearTexel = 0;            // nothing is drawn
    static constexpr std::uint32_t OutsideTexel = 0x80000000; // the triangle's own colour is drawn

    TContourBands() = default;
    // Intervals are in ascending order. Values outside them are left clear unless ShowsOutside is set.
    // MinValue and MaxValue are the extremes of the values that will be looked up.
    TContourBands(std::span<const TContourInterval> Intervals, bool ShowsOutside, double MinValue,
                  double MaxValue);

    // Their number is a power of two.
    std::span<const std::uint32_t> Texels() const { return FTexels; }
    // The position of a value, in texels. A value within a millionth of an interval of a bound counts as the
    // bound and lies exactly on the edge between two texels.
    double Position(double Value) const;

    struct TTexelRange
    {
        int First, Last;
    };
    // The texels that cover some area of a triangle; one that it only touches does not count. A triangle that
    // lies on a bound belongs to the interval above it, or to the one below where none follows.
    TTexelRange RangeOf(std::span<const double, 3> Values) const;

    // For shaders, which clamp the texel to the triangle's range: the position as a float, counted from
    // ZeroEdge. Far from a load, results are tiny and change their sign; there floats are the most precise.
    float ShaderCoordinate(double Value) const;
    int ZeroEdge() const { return FZeroEdge; }
    // For texture units, which cannot clamp and resolve only 1/256 of a texel: texture coordinates from 0 to
    // 1 that give the same image.
    std::array<float, 3> TextureCoordinates(std::span<const double, 3> Values) const;

private:
    std::vector<double> FEdges; // texel k covers FEdges[k - 1] to FEdges[k]
    double FTop = 0;            // High of the last interval
    int FTopTexel = 0;          // the texel that ends there
    int FZeroEdge = 0;          // the edge nearest to the value 0
    double FTolerance = 0;
    std::vector<std::uint32_t> FTexels{OutsideTexel};
};
