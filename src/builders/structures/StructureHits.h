#pragma once

#include "builders/HitData.h"
#include "builders/structures/StructurePlot.h"

// Picks in the views of structures.

// The place of a drawn structure that is nearest to a picked point. A pick lies beside the structure: on a
// pipe's skin, on a diagram, or off a face by the rounding of floats.
struct TNearestPlace
{
    TLocalPos Local;
    double Distance = INFINITY;

    // Offers a point, or the segment between two.
    void Try(const TSvkPoint& Picked, const TSvkPoint& At, const TLocalPos& LocalAt);
    void Try(const TSvkPoint& Picked, const TSvkPoint& A, const TLocalPos& LocalA, const TSvkPoint& B,
             const TLocalPos& LocalB);
};

// Finds the structure of a picked node, and the local coordinates and normal on a picked structure.
void CompleteStructureHit(const TStructurePlot& Plot, THitData& Hit);
// Smoothed, in display units; NaN unless the hit is a structure or one of its nodes.
double StructureValueAtHit(const TPlotContext& Context, TContourType Quantity, const THitData& Hit);
