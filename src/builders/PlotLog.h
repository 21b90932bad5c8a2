#pragma once

#include "builders/PlotContext.h"

// Writes one line to the log: what a plot shows, or why it is blank. Wanted are the quantities that must be
// loaded, Values the finite ones that the view shows.
void LogPlot(const TPlotContext& Context, std::span<const TContourType> Wanted,
             std::span<const double> Values);
