#pragma once

#include "catalogue/ReportInformation.h"

// Whether a step holds what the entry is about. The coordinates of a table are always there and say nothing.
bool HasData(const TReportInformation& Entry, const std::function<bool(TContourType)>& IsPresent);
