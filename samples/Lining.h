#pragma once

#include "samples/SampleModel.h"

// The lining of a sample's tunnel: an arched roof on straight legs, which are as high as the radius. The
// floor is soil.

TSvkPoint TunnelCrown(const TSampleModel& Model);
// Outwards, at a point of the lining.
TSvkPoint LiningNormal(const TSampleModel& Model, const TSvkPoint& P);
double DistanceToLining(const TSampleModel& Model, const TSvkPoint& P);
bool IsInTunnel(const TSampleModel& Model, const TSvkPoint& P);
