#pragma once

struct TDisplayedRange;
struct TPlotContext;

// What the calculation's rounding errors can amount to in the displayed quantity, in display units. They are
// relative to the whole vector or tensor: the horizontal displacements of a level settlement are 0, although
// the numbers in the file are not.
double RoundOffOf(const TPlotContext& Context, const TDisplayedRange& Range);
