#pragma once

#include "entities/states/StateManager.h"
#include "tablekit/filters/Filters.h"

#include <cmath>

class TResultQuery;
class TVisualizationData;

// The filters that plots offer. Each kind of plot chooses among them in its GetFilters.

// The smallest and largest of an item's values; NaN and infinite ones do not count. NaN if there are none,
// which filters know as no value.
struct TValueSpan
{
    double Min = NAN, Max = NAN;
    void Add(double Value);
};

template <typename... T> TFilterList ListOfFilters(T... Filters)
{
    TFilterList List;
    (List.push_back(std::move(Filters)), ...);
    return List;
}

// The displayed quantity as the filters see it: smoothed, whatever the view's switch says.
TResultQuery FilteredQuantity(const TVisualizationData& Document);

// Both start with the settings for the plot that Document shows now. A value filter tests the values at all
// places of one kind, and names their range when a former filter has left none to be seen.
std::unique_ptr<TCoordinatesFilter> MakeCoordinatesFilter(const TVisualizationData& Document,
                                                          TFilterWholeOne WholeOrOne);
std::unique_ptr<TValueFilter> MakeValueFilter(const TVisualizationData& Document, TFilterWholeOne WholeOrOne,
                                              TNSPType Places);

// Gives each leaf that the filter applies to the state Verdict(index), in one update. The other leaves stay
// as they are, automatic ones too. Verdict is called from several threads.
void ApplyFilter(const TValueFilter& Filter, TStateManager& Manager, TStateType StateType,
                 const TLeafRange& Leaves, const std::function<bool(int Index)>& Verdict);

// --- Soil elements are hidden
TFilter SoilElementBoxFilter(TVisualizationData& Document);
TFilter SoilElementValueFilter(TVisualizationData& Document, TFilterWholeOne WholeOrOne);
TFilter SoilElementNodeRangeFilter(TVisualizationData& Document);

// --- Nodes and stress points lose their filter state
TFilter NodeCoordinatesFilter(TVisualizationData& Document);
TFilter NodeValueFilter(TVisualizationData& Document);
TFilter SoilStressPointCoordinatesFilter(TVisualizationData& Document);
TFilter SoilStressPointValueFilter(TVisualizationData& Document);
TFilter SoilStressPointPrincipalFilter(TVisualizationData& Document);
