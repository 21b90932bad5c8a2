#pragma once

#include "tablekit/filters/Filters.h"

class TVisualizationDataStructures;

// The filters that suit what a structures view shows now: one on places and one on values. They hide
// structures, or take the label from their nodes or stress points.
TFilterList StructureFilters(TVisualizationDataStructures& Document);
