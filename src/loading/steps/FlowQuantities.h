#pragma once

#include "storage/quantities/ContourTypes.h"

// Only flow and saturation are read from projects of the groundwater-flow program. Of the other quantities
// the head would show as the elevation, and the rest as zero.
inline TContourTypeSet AbsentInFlowProjects()
{
    TContourTypeSet Absent{ctGWHead,
                           ctPActive,
                           ctPActivePhase,
                           ctPWater,
                           ctPSteady,
                           ctSuction,
                           ctEffSuction,
                           ctEffSaturation,
                           ctRelPermability,
                           ctQEPP,
                           ctQEPPx,
                           ctQEPPy,
                           ctActualPermability,
                           ctActualPermabilityX,
                           ctActualPermabilityY,
                           ctActualPermabilityZ};
    for (int Quantity = 0; Quantity < ContourTypeCount; ++Quantity)
        if (IsDisplacementContourType(TContourType(Quantity)))
            Absent.Include(TContourType(Quantity));
    return Absent;
}
