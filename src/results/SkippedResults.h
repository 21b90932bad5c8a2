#pragma once

#include "model/DataModel.h"

// Whether soil without pores, such as concrete, shows its stresses.
enum TShowStressForNonPorous : std::uint8_t { ssfnpFromProjectSetting, ssfnpAlways, ssfnpNever };

// Whether a quantity means nothing in a cluster: pressures of dry soil, parameters of another soil model ...
bool DoSkipResultDisplay(const TDataModel& Model, TContourType Quantity, const TCluster& Cluster,
                         TShowStressForNonPorous ShowStressForNonPorous = ssfnpFromProjectSetting);
