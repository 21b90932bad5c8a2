#pragma once

#include "crosssections/SoilCut.h"

// Appends the pieces in which a line cuts the elements, with their points, from the line's start to its end.
void AppendLinePieces(TSoilCut& Cut, const TCutFrame& Frame, std::span<const int> Elements,
                      const TSideRule& Rule, std::uint8_t Layer);
