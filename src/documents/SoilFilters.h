#pragma once

struct TFilterRun;

// How the filters of soil elements, nodes and stress points run their test.
void RunElementBoxFilter(TFilterRun& Run);
void RunElementValueFilter(TFilterRun& Run);
void RunElementNodeRangeFilter(TFilterRun& Run);
void RunNodePositionFilter(TFilterRun& Run);
void RunNodeValueFilter(TFilterRun& Run);
void RunStressPointPositionFilter(TFilterRun& Run);
void RunStressPointValueFilter(TFilterRun& Run);
void RunStressPointPrincipalFilter(TFilterRun& Run);
