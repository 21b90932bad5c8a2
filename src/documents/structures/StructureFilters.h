#pragma once

#include "tablekit/filters/Filters.h"

class TVisualizationDataStructures;
struct TFilterRun;

// The filters that suit what a structures view shows now: one on places and one on values.
TFilterList StructureFilters(TVisualizationDataStructures& Document);

// How they run their test, in views of structures only. They hide structures, or take the label from their
// nodes or stress points.
void RunStructureBoxFilter(TFilterRun& Run);
void RunStructureValueFilter(TFilterRun& Run);
void RunStructureNodeRangeFilter(TFilterRun& Run);
void RunStructureNodeValueFilter(TFilterRun& Run);
void RunStructureStressPointPositionFilter(TFilterRun& Run);
void RunStructureStressPointValueFilter(TFilterRun& Run);
