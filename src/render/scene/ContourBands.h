#pragma once

#include "core/Colours.h"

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
    // bound, which belongs to the interval above it; the last bound belongs to the last interval.
    float Coordinate(double Value) const;

private:
    std::vector<double> FEdges; // texel k covers FEdges[k - 1] to FEdges[k]
    double FTop = 0;            // High of the last interval
    int FTopTexel = 0;          // the texel that ends there
    double FTolerance = 0;
    std::vector<std::uint32_t> FTexels{OutsideTexel};
};
