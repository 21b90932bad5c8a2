#pragma once

#include "results/ResultData.h"

// Lines in 2D models where a node result has a given value. Like all such lines they are unconnected
// segments: points 2k and 2k + 1 are the ends of segment k. They follow the deformed mesh when the step's
// results belong to it.
std::vector<TSvkPoint> BuildIsoLine(const TResultData& Results, TContourType Quantity, double Value);

// Where the steady pore pressure is zero, and the water level above water that stands on the ground.
std::vector<TSvkPoint> BuildPhreaticLine(const TResultData& Results);
// Where the soil is at the freezing point.
std::vector<TSvkPoint> BuildFrostLine(const TResultData& Results);
