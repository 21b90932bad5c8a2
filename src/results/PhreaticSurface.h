#pragma once

#include "results/ResultData.h"

// The water level of a 3D model: where the steady pore pressure in the soil is zero, and the level of water
// that stands on the ground. It follows the deformed mesh when the step's results belong to it.
TTriangulatedSurface BuildPhreaticSurface(const TResultData& Results);
