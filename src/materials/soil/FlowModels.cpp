/*
 * Classifies a soil by its shares of clay, silt and sand and supplies the flow parameters of soil
 * classes. TextureAt turns a point in the texture triangle into a texture, StandardSoilType or
 * UsdaSoilType turns that into a class, and the record functions use a class as the row number in
 * a constant table. The rows therefore have to stay in the order of their enumerations.
 * GetTrianglePoints goes the other way, from fixed points of the triangle to pixels. Nothing here
 * keeps changing state.
 */
#include "materials/soil/FlowModels.h"

#include <cmath>
#include <numbers>
#include <span>

namespace {
// clang-format off
constexpr TFlowPDBrec StandardRecords[] = {
    {"Coarse", "", "", 3.83, 1.25, 1.3774, 0.025, 0.403, 6.944e-06, -2.37, -1.06},
    {"Medium", "", "", 3.14, -2.3421, 1.1804, 0.01, 0.439, 1.396e-06, -4.66, -0.5},
    {"Medium fine", "", "", 0.83, -0.5884, 1.2539, 0.01, 0.43, 2.63e-07, -8.98, -1.2},
    {"Fine", "", "", 3.67, -1.9772, 1.1012, 0.01, 0.52, 2.87e-06, -7.12, -0.5},
    {"Very fine", "", "", 2.65, 2.5, 1.1033, 0.01, 0.614, 1.736e-06, -8.31, -0.73},
    {"Organic", "", "", 1.3, 0.4, 1.2039, 0.01, 0.766, 9.26e-07, -7.35, -0.97},
};
// The classes stand in the same order as in the lower table, because HypresFlowRecord uses one
// index for both.
constexpr TFlowPDBrec HypresUpperRecords[] = {
    {"Coarse", "", "", 3.83, 1.25, 1.3774, 0.025, 0.403, 6.944e-06, -2.37, -1.06},
    {"Medium", "", "", 3.14, -2.3421, 1.1804, 0.01, 0.439, 1.396e-06, -4.66, -0.5},
    {"Medium fine", "", "", 0.83, 0.5884, 1.23539, 0.01, 0.43, 2.63e-07, -8.98, -1.2},
    {"Fine", "", "", 3.67, -1.9772, 1.1012, 0.01, 0.52, 2.87e-06, -7.12, -0.5},
    {"Very fine", "", "", 2.65, 2.5, 1.1033, 0.01, 0.614, 1.736e-06, -8.31, -0.73},
    {"Organic", "", "", 1.3, 0.4, 1.2039, 0.01, 0.766, 9.26e-07, -7.35, -0.97},
};
constexpr TFlowPDBrec HypresLowerRecords[] = {
    {"Coarse", "", "", 4.3, 1.25, 1.5206, 0.025, 0.366, 8.102e-06, -1.82, -1},
    {"Medium", "", "", 2.49, -0.7437, 1.1689, 0.01, 0.392, 1.245e-06, -5.6, -0.5},
    {"Medium fine", "", "", 0.82, 0.5, 1.2179, 0.01, 0.412, 4.63e-07, -10.15, -1.73},
    {"Fine", "", "", 1.98, -3.7124, 1.0861, 0.01, 0.481, 9.84e-07, -11.66, -0.5},
    {"Very fine", "", "", 1.68, 0.0001, 1.073, 0.01, 0.538, 9.53e-07, -15.06, -0.5},
    {"Organic", "", "", 1.3, 0.4, 1.2039, 0.01, 0.766, 9.26e-07, -7.35, -0.97},
};
constexpr TFlowPDBrec UsdaRecords[] = {
    {"Sand", "", "", 14.5, 0.5, 2.68, 0.045, 0.43, 8.25e-05, -1.01, -0.5},
    {"Loamy sand", "", "", 12.4, 0.5, 2.28, 0.057, 0.41, 4.05e-05, -1.04, -0.5},
    {"Sandy loam", "", "", 7.5, 0.5, 1.89, 0.065, 0.41, 1.23e-05, -1.2, -0.5},
    {"Loam", "", "", 3.6, 0.5, 1.56, 0.078, 0.43, 2.89e-06, -1.87, -0.6},
    {"Silt", "", "", 1.6, 0.5, 1.37, 0.034, 0.46, 6.94e-06, -4, -1.22},
    {"Silt loam", "", "", 2, 0.5, 1.41, 0.067, 0.45, 1.25e-06, -3.18, -1.02},
    {"Sandy clay loam", "", "", 5.9, 0.5, 1.48, 0.1, 0.39, 3.64e-06, -1.72, -0.5},
    {"Clay loam", "", "", 1.9, 0.5, 1.31, 0.095, 0.41, 7.22e-06, -4.05, -0.95},
    {"Silty clay loam", "", "", 1, 0.5, 1.23, 0.089, 0.43, 1.94e-06, -8.23, -1.48},
    {"Sandy clay", "", "", 2.7, 0.5, 1.23, 0.1, 0.38, 3.33e-06, -4.14, -0.55},
    {"Silty clay", "", "", 0.5, 0.5, 1.09, 0.07, 0.36, 5.5e-08, -31.95, -0.95},
    {"Clay", "", "", 0.8, 0.5, 1.09, 0.068, 0.38, 5.5e-07, -21.42, -0.6},
};
constexpr TFlowPDBrec StaringUpperRecords[] = {
    {"Non-loamy sand", "Loam poor, very fine to moderate fine sand", "B1", 2.34, 0, 1.801, 0.02, 0.43, 2.71e-06, -1.87, -1.35},
    {"Loamy sand", "Weak loamy, very fine to moderate fine sand", "B2", 2.76, -1.06, 1.491, 0.02, 0.42, 1.45e-06, -2.32, -0.79},
    {"Very loamy sand", "Strong loamy, very fine to moderate fine sand", "B3", 1.44, -0.215, 1.534, 0.02, 0.46, 1.78e-06, -3.37, -2.18},
    {"Extremely loamy sand", "Very strong loamy, very fine to moderate fine sand", "B4", 1.56, 0, 1.406, 0.02, 0.46, 3.38e-06, -3.81, -2.36},
    {"Coarse sand", "", "B5", 4.52, -0.359, 1.933, 0.01, 0.36, 6.12e-06, -1.31, -0.56},
    {"Boulder clay", "", "B6", 2.22, -1.747, 1.238, 0.01, 0.38, 1.17e-05, -4.51, 0.7},
    {"Sandy loam", "Very light sandy clay", "B7", 1.94, -0.802, 1.25, 0, 0.4, 1.63e-06, -4.72, -1.14},
    {"Silt loam", "Moderate light sandy clay", "B8", 0.99, -2.244, 1.288, 0.01, 0.43, 2.73e-07, -7.03, -1.46},
    {"Clayey loam", "Heavy sandy clay", "B9", 0.65, -2.161, 1.325, 0, 0.43, 1.78e-07, -9.61, -2.33},
    {"Light clay", "", "B10", 0.64, -3.884, 1.21, 0.01, 0.43, 8.1e-08, -13.06, -1.47},
    {"Heavy clay", "Moderate light clay", "B11", 1.95, -5.901, 1.109, 0.01, 0.59, 5.24e-07, -9.51, -0.27},
    {"Very heavy clay", "", "B12", 2.39, -5.681, 1.094, 0.01, 0.54, 6.22e-07, -9.61, -0.21},
    {"Loam", "Sandy loam", "B13", 0.84, -1.497, 1.441, 0.01, 0.42, 1.5e-06, -6.19, -2.25},
    {"Heavy loam", "Silty loam", "B14", 0.51, 0, 1.305, 0.01, 0.42, 9.26e-08, -12.82, -7.09},
    {"Peaty sand", "", "B15", 2.42, -1.476, 1.28, 0.01, 0.53, 9.41e-06, -3.77, -0.73},
    {"Sandy peat", "", "B16", 1.76, -2.259, 1.293, 0.01, 0.8, 7.86e-07, -4.45, -0.82},
    {"Peaty clay", "", "B17", 1.8, -0.35, 1.14, 0, 0.72, 5.16e-07, -8.03, -1.19},
    {"Clayey peat", "", "B18", 1.97, -1.845, 1.154, 0, 0.77, 7.72e-07, -6.98, -0.64},
};
// The same index can mean another soil than in the upper table: index 6 is Sandy loam (B7) there
// and River loam (O7) here. The two enumerations are therefore not interchangeable.
constexpr TFlowPDBrec StaringLowerRecords[] = {
    {"Non-loamy sand", "Loam poor, very fine to moderate fine sand", "O1", 2.24, 0, 2.286, 0.01, 0.36, 1.76e-06, -1.48, -1.15},
    {"Loamy sand", "Weak loamy, very fine to moderate fine sand", "O2", 2.13, 0.168, 1.951, 0.02, 0.38, 1.47e-06, -1.79, -1.51},
    {"Very loamy sand", "Strong loamy, very fine to moderate fine sand", "O3", 1.7, 0, 1.717, 0.01, 0.34, 1.26e-06, -2.46, -1.93},
    {"Extremely loamy sand", "Very strong loamy, very fine to moderate fine sand", "O4", 1.55, 0, 1.525, 0.01, 0.35, 1.14e-06, -3.22, -2.3},
    {"Coarse sand", "", "O5", 5.21, 0, 2.374, 0.01, 0.32, 2.89e-06, -1.11, -0.48},
    {"Boulder clay", "", "O6", 1.62, -1.33, 1.311, 0.01, 0.33, 3.93e-06, -4.5, -1.18},
    {"River loam", "Brook loam", "O7", 1.23, -2.023, 1.152, 0.01, 0.51, 4.53e-06, -9.76, -0.98},
    {"Sandy loam", "Very light sandy clay", "O8", 1.36, -0.803, 1.342, 0, 0.47, 1.05e-06, -4.78, -1.74},
    {"Silt loam", "Moderate light sandy clay", "O9", 0.94, -1.382, 1.4, 0, 0.46, 2.58e-07, -5.89, -2.07},
    {"Clayey loam", "Heavy sandy clay", "O10", 0.97, -1.879, 1.257, 0.01, 0.48, 2.45e-07, -7.77, -1.59},
    {"Light clay", "", "O11", 1.91, -1.384, 1.152, 0, 0.42, 1.6e-06, -7.2, -0.76},
    {"Heavy clay", "Moderate light clay", "O12", 0.95, -4.295, 1.158, 0.01, 0.56, 1.18e-07, -11.55, -0.82},
    {"Very heavy clay", "", "O13", 1.94, -5.955, 1.089, 0.01, 0.57, 5.06e-07, -11.45, -0.24},
    {"Loam", "Sandy loam", "O14", 0.3, -0.292, 1.729, 0.01, 0.38, 1.75e-07, -20.68, -9.37},
    {"Heavy loam", "Silty loam", "O15", 0.71, 0.912, 1.298, 0.01, 0.41, 4.28e-07, -9.3, -14.08},
    {"Oligotrophic peat", "", "O16", 1.03, -1.411, 1.376, 0, 0.89, 1.24e-07, -5.64, -1.86},
    {"Eutrophic peat", "Mesotrophic peat and eutrophic peat", "O17", 1.23, -1.592, 1.276, 0.01, 0.86, 3.39e-07, -6.06, -1.39},
    {"Peaty layer", "Peaty intermediate layer", "O18", 1.38, -1.204, 1.323, 0.01, 0.57, 3.99e-07, -4.93, -1.45},
};
// clang-format on

// Heights are kept in units of the square root of 3, in which they are round.
struct TVertex
{
    // The triangle has sides of 100, with its top at Y 0 and its base at 50 times the square root
    // of 3, so Y grows downwards.
    double X;
    double YPerSqrt3;
};

// The corners of the triangle come first: all sand, all clay and all silt. The others are ends and
// meeting points of class boundaries: {26, 41} is 18% clay, 17% silt and 65% sand, which are
// limits in StandardSoilType. If a limit changes there, its points have to move here.
constexpr TVertex StandardVertices[] = {{0, 50},  {50, 0},      {100, 50},    {30, 20},
                                        {70, 20}, {17.5, 32.5}, {67.5, 32.5}, {82.5, 32.5},
                                        {9, 41},  {26, 41},     {35, 50},     {85, 50}};
constexpr TVertex UsdaVertices[] = {
    {0, 50},        {50, 0},      {100, 50},  {5, 45},        {7.5, 42.5},    {10, 40},       {17.5, 32.5},
    {27.5, 22.5},   {70, 20},     {80, 30},   {86.25, 36.25}, {94.25, 44.25}, {80, 50},       {50, 50},
    {30, 50},       {15, 50},     {37.5, 40}, {43.75, 46.25}, {53.75, 46.25}, {41.25, 36.25}, {63.75, 36.25},
    {66.25, 36.25}, {37.5, 32.5}, {35, 30},   {60, 30},       {86.25, 44.25}};

template <std::size_t N> const TFlowPDBrec& RecordOf(const TFlowPDBrec (&Records)[N], std::size_t Type)
{
    // The clamp gives the last row for a class beyond the table: index 9 in a table of six gives
    // row 5, Organic. A negative value becomes a huge index and ends there too.
    return std::span(Records)[std::min(Type, N - 1)];
}
} // namespace

const TFlowPDBrec& StandardFlowRecord(TFlowSoilType Type)
{
    return RecordOf(StandardRecords, Type);
}

const TFlowPDBrec& HypresFlowRecord(TFlowSoilType Type, TLowerOrUpper Layer)
{
    return Layer == ipulUpper ? RecordOf(HypresUpperRecords, Type) : RecordOf(HypresLowerRecords, Type);
}

const TFlowPDBrec& UsdaFlowRecord(TUsdaSoilType Type)
{
    return RecordOf(UsdaRecords, Type);
}

const TFlowPDBrec& StaringFlowRecord(TStaringUpperSoilType Type)
{
    return RecordOf(StaringUpperRecords, Type);
}

const TFlowPDBrec& StaringFlowRecord(TStaringLowerSoilType Type)
{
    return RecordOf(StaringLowerRecords, Type);
}

// The tests run from much clay to little, and each relies on the earlier ones having failed. A
// clay limit belongs to the class below it: exactly 60% is fine, not very fine. The Organic row is
// never reached from a texture.
TFlowSoilType StandardSoilType(const TSoilTexture& Texture)
{
    if (Texture.Clay > 60)
        return fstVeryFine;
    if (Texture.Clay > 35)
        return fstFine;
    if (Texture.Sand() < 15)
        return fstMediumFine;
    // Less than 65% sand or more than 18% clay makes it medium: 70% sand with 20% clay is medium,
    // with 10% clay it is coarse.
    return Texture.Sand() < 65 || Texture.Clay > 18 ? fstMedium : fstCoarse;
}

TUsdaSoilType UsdaSoilType(const TSoilTexture& Texture)
{
    const double Clay = Texture.Clay, Silt = Texture.Silt, Sand = Texture.Sand();
    // With more than 40% clay, silt above 40% and sand above 45% exclude each other, so the order
    // of these two tests doesn't matter.
    if (Clay > 40)
        return Silt > 40 ? usdastSiltyClay : Sand > 45 ? usdastSandyClay : usdastClay;
    // Sandy clay reaches below 40% clay: at 50% sand, 38% clay gives sandy clay and 30% gives
    // sandy clay loam.
    if (Clay > 27.5)
        return Sand < 20   ? usdastSiltyClayeyLoam
               : Sand < 45 ? usdastClayeyLoam
               : Clay > 35 ? usdastSandyClay
                           : usdastSandyClayeyLoam;
    if (Clay > 20)
        return Silt > 50 ? usdastSiltyLoam : Silt > 27.5 ? usdastLoam : usdastSandyClayeyLoam;
    // Has to come before the next test, which would also take these soils. 85% silt with 10% clay
    // is silt; 82% silt with 15% clay is silty loam.
    if (Silt > 80 && Clay <= 12.5)
        return usdastSilt;
    if (Silt > 50)
        return usdastSiltyLoam;
    if (Sand < 52.5 && Clay > 7.5)
        return usdastLoam;
    // The last limits are slanted and move with the clay. At 10% clay, sand from 52.5% to below
    // 80% gives sandy loam, from 80% to below 90% loamy sand, and from 90% sand.
    if (70 + Clay > Sand)
        return usdastSandyLoam;
    return Clay > 12.5 || 85 + Clay / 2 > Sand ? usdastLoamySand : usdastSand;
}

// X and Y are in units of the unscaled triangle, so a caller with pixels first takes off the
// offset and scale given to GetTrianglePoints. Clay falls from 100 at the top to 0 at the base,
// and silt grows with X. X 50 and Y 43.3 give 50% clay and 25% silt. A point outside gives no
// texture.
std::optional<TSoilTexture> TFlowTriangle::TextureAt(double X, double Y)
{
    // Lets points on an edge through despite round-off, so a returned part can be slightly below 0
    // or above 100.
    constexpr double Tolerance = 1e-5;
    const TSoilTexture Texture{100 - Y * 2 / std::numbers::sqrt3, Y / std::numbers::sqrt3 + (X - 50)};
    // The test of the sum keeps the remaining share for sand from going negative. The negated form
    // also rejects NaN, for which both comparisons are false.
    for (const double Part : {Texture.Clay, Texture.Silt, Texture.Clay + Texture.Silt})
        if (!(Part >= -Tolerance && Part <= 100 + Tolerance))
            return std::nullopt;
    return Texture;
}

// The order is part of the result: 12 standard points, then the 26 USDA points from index 12. With
// scale 2 and offset (10, 10), the vertex {0, 50} becomes (10, 183).
std::vector<QPoint> TFlowTriangle::GetTrianglePoints(const QPoint& Offset, double Scale)
{
    std::vector<QPoint> Points;
    for (const std::span<const TVertex> Vertices :
         {std::span<const TVertex>(StandardVertices), std::span<const TVertex>(UsdaVertices)})
        for (const auto& [X, YPerSqrt3] : Vertices)
            Points.push_back(Offset + QPoint(int(std::lround(X * Scale)),
                                             int(std::lround(YPerSqrt3 * std::numbers::sqrt3 * Scale))));
    return Points;
}
