#pragma once

#include "builders/HitData.h"
#include "builders/NearestPlace.h"
#include "builders/structures/StructurePlot.h"

// Picks in the views of structures.

// Finds the structure of a picked node or stress point, and the local coordinates and normal there.
void CompleteStructureHit(const TStructurePlot& Plot, THitData& Hit);
// Smoothed, in display units; NaN unless the hit is a structure or one of its nodes.
double StructureValueAtHit(const TPlotContext& Context, TContourType Quantity, const THitData& Hit);
