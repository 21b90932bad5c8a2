#pragma once

#include "results/ResultData.h"

// The iso-line of a nodal result in a 2D model. All lines here are unconnected segments: points 2k and 2k + 1
// are the ends of segment k. They follow the deformed mesh in an updated-mesh step.
std::vector<TSvkPoint> BuildIsoLine(const TResultData& Results, TContourType Quantity, double Value);

// The line of zero steady pore pressure, plus the level of free water above the ground.
std::vector<TSvkPoint> BuildPhreaticLine(const TResultData& Results);
// The line on which the soil is at the freezing point.
std::vector<TSvkPoint> BuildFrostLine(const TResultData& Results);
