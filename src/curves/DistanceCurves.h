#pragma once

#include "crosssections/CrossSectionPoints.h"
#include "loading/steps/StepPart.h"
#include "storage/quantities/ContourTypes.h"

// A result of one loaded step over a distance: along a cut, or along structures. All in storage units.

struct TDistanceQuantity
{
    TContourType Quantity = ctUtot;
    int Parameter = 0; // which state parameter or user formula
    bool IsSmoothed = true;
};

struct TDistanceCurve
{
    TStructureType StructureType = fsSoil;
    int ChainNo = 0;
    std::vector<double> Distances{}, Values{}; // a value of NaN is a gap
};

// Structure elements by kind and number, which are the same in every model of a project.
using TStructureNumbers = std::vector<std::pair<TStructureType, int>>;

// Through the active soil, from the first point of the line.
TDistanceCurve CurveAlongCut(const TResultData& Results, const TDistanceQuantity& Quantity,
                             const TCrossSectionPoints& Line);
// One curve per chain, from one of its ends. The structures must be lines.
std::vector<TDistanceCurve> CurvesAlongStructures(const TResultData& Results,
                                                  const TDistanceQuantity& Quantity,
                                                  const TStructureNumbers& Structures);
// One curve per chain, along the pieces that the cut has in common with it.
std::vector<TDistanceCurve> CurvesAlongCutStructures(const TResultData& Results,
                                                     const TDistanceQuantity& Quantity,
                                                     const TStructureNumbers& Structures,
                                                     const TCrossSectionPoints& Cut);
