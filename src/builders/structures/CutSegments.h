#pragma once

#include "builders/structures/Diagrams.h"
#include "crosssections/CrossSection.h"

// The stretch between two consecutive points of a cut structure, ready to draw as a diagram.
struct TDistributionSegment
{
    const TStructure* Structure;
    std::array<TDiagramEnd, 2> Ends;
};

// The part of Axis that lies in the cut and is perpendicular to Along, as a unit vector. Along may be zero.
TSvkPoint NormalInCut(const TSvkPoint& Axis, const TSvkPoint& CutNormal, const TSvkPoint& Along);

// Segments of one curved group that meet get the mean of their directions there, so that their diagrams join
// without a gap. Ends within Tolerance meet.
void SmoothSegmentNormals(std::span<TDistributionSegment> Segments, double Tolerance);
