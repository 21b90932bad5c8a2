#pragma once

#include "builders/structures/StructurePlot.h"

// The extremes of a structures view and where they lie. Hidden and disabled structures don't count.
struct TStructureRange
{
    TDisplayedRange Range;
    // By id, because the numbers in Range repeat from one kind of structure to the next.
    TResultEntity Min, Max;
};

// Over the envelope in an envelope plot, over the stress points where they are coloured, else over the nodes.
TStructureRange FindStructureRange(const TStructurePlot& Plot);
// The finite values at the nodes.
std::vector<double> CollectStructureValues(const TStructurePlot& Plot);

// "-" and "+" just beyond the diagram or the displaced structure, where it has its extremes.
void DrawMinMaxIndicators(const TStructurePlot& Plot, const TStructureRange& Extremes);
