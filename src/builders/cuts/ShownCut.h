#pragma once

#include "builders/drawers/PrincipalDirections.h"
#include "catalogue/PlotTypeFacts.h"
#include "crosssections/CrossSection.h"

// A point of a TSoilCut, by its index there.
struct TCutPoint
{
    int Point;
    int Element;
};

// The principal values and directions at one place of a cut.
struct TCutCross
{
    TSvkPoint Position;
    int Element;
    TPrincipalAxes Axes;
};

// A value that a plot of a cut shows.
struct TShownValue
{
    double Value;
    TSvkPoint Position;
    int Element;
    int MeshPoint = -1; // the number of a node or stress point
};

// The soil of a cut as one view shows it: the pieces that are visible, and their values in display units.
// Only the cut elements are queried, and the values are cached. Main thread only.
class TShownCut
{
public:
    explicit TShownCut(const TBaseCrossSection& Cut) : FCut(Cut) {}

    // ---- As of the cut's last BuildCrossSectionList ----
    const TSoilCut& Soil() const { return FCut.CrossSectionSoilElemList(); }
    TCutFrame Frame() const { return FCut.Frame().value_or(TCutFrame()); }
    // The indices of the visible cut elements.
    std::vector<int> Elements(const TPlotContext& Context) const;
    // The points of the pieces with values, without the polygons' centers. Where pieces of one cluster meet,
    // only the first is listed, unless results aren't smoothed and each has its own.
    std::vector<TCutPoint> DistinctPoints(const TPlotContext& Context) const;

    // ---- Values ----
    // With the view's smoothing and parameter.
    TCutQuery Query(const TPlotContext& Context, TContourType Quantity) const;
    // The displayed quantity, one value per point of the cut. See HasValues for where it applies.
    const std::vector<double>& Values(const TPlotContext& Context) const;
    // For the plots of principal directions: at the distinct points, or amid each element.
    const std::vector<TCutCross>& Crosses(const TPlotContext& Context) const;
    // Visits what the plot type shows: the values at the points that tables list, at the crosses, or at the
    // nodes or stress points of the cut's elements. Some may be NaN.
    void ForEachValue(const TPlotContext& Context,
                      const std::function<void(const TShownValue&)>& Visit) const;

private:
    std::vector<TCutCross> FindCrosses(const TPlotContext& Context, bool AtCenters) const;
    void ForEachElementValue(const TPlotContext& Context, TNSPType Kind,
                             const std::function<void(const TShownValue&)>& Visit) const;

    const TBaseCrossSection& FCut;
    // The revisions are those of the cut and of the elements' states.
    mutable TStage<std::tuple<TValueKey, std::uint64_t>, std::vector<double>> FValues;
    mutable TStage<std::tuple<TValueKey, std::uint64_t, std::uint64_t, bool>, std::vector<TCutCross>>
        FCrosses;
};

// Whether the element is visible and the displayed quantity applies in it.
inline bool HasValues(const TPlotContext& Context, int Element)
{
    return Context.IsElementShown(Element) && !Context.IsElementSkipped(Element);
}

inline bool ShowsPrincipalDirections(TPlotType PlotType)
{
    return Is(PlotType, TPlotTrait::HasDirections);
}
