#pragma once

#include "builders/stages/DisplayedValues.h"

// All that the cached surface of a plot may depend on. The states of nodes and stress points, the scale
// factor of the displayed quantity, the result grid and the scan line are not among it.
struct TSurfaceKey
{
    TSurfaceKey(const TPlotContext& Context, bool FollowsLegend);
    bool operator==(const TSurfaceKey&) const = default;

    // ---- Values ----
    TValueKey Values;
    int DisplayType;
    TPlotType PlotType;
    bool HasRange, HasRangeOrSingleValue; // of the legend
    std::optional<std::pair<TLegendData, TDisplayedRange>> Legend;

    // ---- Faces and their positions ----
    std::uint64_t ElementStates, StructureStates;
    int Workplane;
    double ExplodeFactor;
    std::array<double, 3> Scales; // samples of the scaling of deformation and connectivity offset

    // ---- Looks ----
    TGeometryFlagSet Flags;
    bool IsSoilTransparent, IsContourTransparent;
    int ColorScheme;
    std::vector<TColor> Colors; // the colour table, then the clusters' materials
};
