#pragma once

#include "model/DataModel.h"

// Whether stresses are shown in non-porous material, such as concrete.
enum TShowStressForNonPorous : std::uint8_t { ssfnpFromProjectSetting, ssfnpAlways, ssfnpNever };

// Whether a quantity does not apply in a cluster: pore pressures in dry soil, parameters of another soil
// model ...
bool DoSkipResultDisplay(const TDataModel& Model, TContourType Quantity, const TCluster& Cluster,
                         TShowStressForNonPorous ShowStressForNonPorous = ssfnpFromProjectSetting);
