#pragma once

#include "results/ResultData.h"

// One end of a measured distance: a node or stress point before and after deformation, in the project's
// units.
struct TDistPoint
{
    TNSPType PointType = nspNode; // or nspStressPoint
    int PointNr = 0;
    TStructureType StructureType = fsNone; // which has the stress point, if it isn't one of the soil
    int StructureNr = 0;
    TSvkPoint Position{};
    TSvkPoint PosDeformed{}; // NaN where the displacement isn't known
};

// PointNr is unique in the model, also for stress points of structures. The position is the origin if the
// number is neither a node nor a stress point of active soil or of a structure.
TDistPoint FillDistPoint(const TResultData& Results, TNSPType PointType, int PointNr);
