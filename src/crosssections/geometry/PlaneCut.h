#pragma once

#include "crosssections/SoilCut.h"

// Appends the polygons in which a plane cuts the elements, with their points, triangles and edges.
void AppendPolygons(TSoilCut& Cut, const TCutFrame& Frame, std::span<const int> Elements,
                    const TSideRule& Rule, std::uint8_t Layer);
