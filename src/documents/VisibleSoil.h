#pragma once

#include <vector>

class TVisualizationData;

// The indices of the elements that are visible in a view and pass its filters, ascending. IncludeInactive
// adds those that are hidden only because the step lacks them.
std::vector<int> VisibleSoilElements(const TVisualizationData& Document, bool IncludeInactive);
