#pragma once

struct TDisplayedRange;
struct TPlotContext;

// What the calculation's rounding errors can amount to in the displayed quantity, in display units. They are
// relative to the vector, tensor or pressures that it is made of, over the whole mesh: the horizontal
// displacements of a level settlement are 0, although the numbers in the file are not, and so are the pore
// pressures of dry soil beside wet soil. 0 where the range is larger.
double RoundOffOf(const TPlotContext& Context, const TDisplayedRange& Range);
