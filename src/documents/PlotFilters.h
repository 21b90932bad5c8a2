#pragma once

#include "tablekit/filters/Filters.h"

#include <cmath>

class TResultQuery;
class TVisualizationData;
struct TFilterCriterion;
struct TLeafRange;

// Filters of plots act once, on what the plot shows at that moment. They hide soil elements and structures,
// and take the arrow or label from nodes and stress points. What was hidden stays so in every step, until
// another filter, "Show all" or the user shows it again.

// For the filter dialog. Apply calls ApplyFilter.
TFilter OfferFilter(TVisualizationData& Document, TFilterWholeOne WholeOrOne,
                    void (*Apply)(TVisualizationData& Document, const TValueFilter& Filter));
TFilter OfferFilter(TVisualizationData& Document, TFilterWholeOne WholeOrOne,
                    void (*Apply)(TVisualizationData& Document, const TCoordinatesFilter& Filter));

template <typename... T> TFilterList ListOfFilters(T... Filters)
{
    TFilterList List;
    (List.push_back(std::move(Filters)), ...);
    return List;
}

// Verdict returns whether an item is to be shown. It is called from several threads.
void ApplyFilter(TVisualizationData& Document, const TValueFilter& Filter, const TLeafRange& Items,
                 const std::function<bool(int Index)>& Verdict);

// What the filter hides, and where it was judged: "|u| < 0.22 m, Excavation (2/7)"; markup.
QString TextOf(const TVisualizationData& Document, const TFilterCriterion& Filter);

// For the soil and for structures.
void FilterNodePositions(TVisualizationData& Document, const TCoordinatesFilter& Filter);
// Of what the plot shows.
TResultQuery QueryOf(const TVisualizationData& Document);

// The smallest and largest of an item's values; NaN and infinite ones do not count. NaN if there are none,
// which filters know as no value.
struct TValueSpan
{
    double Min = NAN, Max = NAN;
    void Add(double Value);
};
