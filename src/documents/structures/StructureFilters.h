#pragma once

#include "tablekit/filters/Filters.h"

class TVisualizationDataStructures;

// The filters that suit what a structures view shows now: one on coordinates and one on values. They hide
// structures, or take the filter state from their nodes or stress points.
TFilterList StructureFilters(TVisualizationDataStructures& Document);
