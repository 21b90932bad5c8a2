#pragma once

#include "results/ResultData.h"

// The water level of a 3D model: the surface of zero steady pore pressure, plus the level of free water above
// the ground. It follows the deformed mesh in an updated-mesh step.
TTriangulatedSurface BuildPhreaticSurface(const TResultData& Results);
