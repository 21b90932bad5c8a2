#pragma once

#include "tablekit/filters/Filters.h"

class TVisualizationData;

// The filters that suit what a view of the soil shows now: one on places and one on values.
TFilterList SoilFilters(TVisualizationData& Document);
