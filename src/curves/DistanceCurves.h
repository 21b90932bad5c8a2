#pragma once

#include "crosssections/CrossSectionPoints.h"
#include "storage/quantities/ContourTypes.h"

class TResultData;

// A result of one loaded step over a distance: along a cut, or along structures. All in storage units.

struct TDistanceQuantity
{
    TContourType Quantity = ctUtot;
    TResultParameter Parameter{};
    bool IsSmoothed = true;
};

struct TDistanceCurve
{
    TStructureType StructureType = fsSoil;
    int ChainNo = 0;
    std::vector<double> Distances{}, Values{}; // a value of NaN is a gap
    TSvkPoint ShownSide{};                     // see TSoilCut
    bool HidesMaterial = false;                // see TReadOutcome
};

// Through the active soil, from the first point of the line.
TDistanceCurve CurveAlongCut(const TResultData& Results, const TDistanceQuantity& Quantity,
                             const TCrossSectionPoints& Line);
// One curve per chain, from one of its ends. The structures are ids of lines.
std::vector<TDistanceCurve> CurvesAlongStructures(const TResultData& Results,
                                                  const TDistanceQuantity& Quantity,
                                                  std::span<const int> Structures);
// One curve per chain, along the pieces that the cut has in common with it.
std::vector<TDistanceCurve> CurvesAlongCutStructures(const TResultData& Results,
                                                     const TDistanceQuantity& Quantity,
                                                     std::span<const int> Structures,
                                                     const TCrossSectionPoints& Cut);
