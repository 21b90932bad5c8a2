#pragma once

#include "results/ResultQuery.h"

// A query that ends in an unexpected exception can't be told from the calls that led there: they don't show
// which quantity was asked of what. These lines do, for the head of crash reports (AddReportLines).

void RememberFailedQuery(TContourType Quantity, const TResultEntity& Entity, const TQueryOptions& Options);
// The last one, told once; empty when none has failed since.
QString TakeFailedQuery();
