#pragma once

#include "results/ResultQuery.h"

// A stack trace does not show which quantity and entity a failed query was for. This records them for the
// header of crash reports (AddReportLines).

void RememberFailedQuery(TContourType Quantity, const TResultEntity& Entity, const TQueryOptions& Options);
// Returns and clears the description of the last failed query; empty if there is none.
QString TakeFailedQuery();
