#pragma once

#include "storage/quantities/ContourTypes.h"

#include <initializer_list>

// Only flow and saturation are read from projects of the groundwater-flow program. Of these quantities the
// head would show as the elevation, and the rest as zero.
inline constexpr std::initializer_list<TContourType> AbsentInFlowProjects = {
    ctGWHead,     ctPActive,       ctPActivePhase,   ctPWater, ctPSteady, ctSuction,
    ctEffSuction, ctEffSaturation, ctRelPermability, ctQEPP,   ctQEPPx,   ctQEPPy};
