#pragma once

#include "core/Stage.h"
#include "results/SmoothedField.h"
#include "visualization/settings/DisplayManager.h"

struct TPlotContext;

// Where the values of a range are taken.
enum class TValueSource {
    // In the elements that are active, visible and pass the filter.
    ElementNodes,
    StressPoints,
    PrincipalValues, // all three, at each stress point
    Elements,        // their mesh point is 0
    // At the corners of all active elements, hidden or not. Nodal quantities only; no element numbers.
    AllSoilNodes,
    // Of the visible structures; no element numbers.
    StructureNodes,
    EnabledStructureNodes
};

struct TValueSet
{
    TValueSource Source;
    // Another one than the displayed, such as ctUtot. Clusters in which the displayed quantity does not apply
    // are left out only without it, and never for Elements.
    TContourType Quantity = ctNone;

    bool operator==(const TValueSet&) const = default;
};

// All that the values of a quantity depend on.
struct TValueKey
{
    TValueKey(const TPlotContext& Context, TContourType Quantity);
    bool operator==(const TValueKey&) const = default;

    std::uint64_t Results;
    TContourType Quantity;
    bool IsSmoothed;
    TResultParameter Parameter;
    double UnitFactor;
    std::vector<TCalculatedResult> Formulas;
};

// What TDisplayedValues keeps from one rebuild to the next.
class TValueCache
{
    friend class TDisplayedValues;

    TStage<TValueKey, TSmoothedField> FField;
    // The revision is that of the elements' states. One stage for each source in the soil.
    std::array<TStage<std::tuple<TValueKey, TValueSet, std::uint64_t>, TDisplayedRange>,
               int(TValueSource::AllSoilNodes) + 1>
        FRanges;
};

// The values that a plot shows, in display units. Fields and ranges are computed in parallel and cached.
// Main thread only; the fields themselves are thread-safe.
class TDisplayedValues
{
public:
    TDisplayedValues(const TPlotContext& Context, TValueCache& Cache) : FContext(Context), FCache(Cache) {}

    // The displayed quantity at the nodes of soil elements.
    const TSmoothedField& NodeField() const;

    // NaN and infinite values are skipped. The first of equal extremes wins.
    TDisplayedRange Range(const TValueSet& Set) const;
    void Append(const TValueSet& Set, std::vector<double>& Values) const;

private:
    template <typename TSink> std::vector<TSink> Scan(const TValueSet& Set) const;

    const TPlotContext& FContext;
    TValueCache& FCache;
};

// Widens a range by a value; NaN and infinite ones are skipped. Of equal extremes the earlier stays.
void Widen(TDisplayedRange& Range, double Value, int MeshPoint, int Element);
TDisplayedRange Merged(TDisplayedRange Earlier, const TDisplayedRange& Later);

// Whether a plot type shows the values at the stress points rather than at the nodes.
bool ShowsStressPointValues(TPlotType PlotType);
// All values that a model view shows: at nodes, stress points or elements, as suits the quantity.
std::vector<double> CollectSoilValues(const TPlotContext& Context);
