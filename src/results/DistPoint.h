#pragma once

#include "results/ResultData.h"

// One end of a measured distance: a node or soil stress point before and after deformation, in the project's
// units.
struct TDistPoint
{
    TNSPType PointType = nspNode; // or nspStressPoint
    int PointNr = 0;
    TSvkPoint Position;
    TSvkPoint PosDeformed; // stress points stay where they are
};

// The position is the origin if the number is neither a node nor a stress point of active soil.
TDistPoint FillDistPoint(const TResultData& Results, TNSPType PointType, int PointNr);
