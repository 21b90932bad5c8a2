#pragma once

#include "model/DataModel.h"

// Whether stresses are shown in non-porous material, such as concrete.
enum TShowStressForNonPorous : std::uint8_t { ssfnpFromProjectSetting, ssfnpAlways, ssfnpNever };

// Whether a quantity does not apply in a cluster: pore pressures in dry soil, parameters of another soil
// model ... and a user formula of any of these.
bool DoSkipResultDisplay(const TDataModel& Model, const TExtendedContourType& Quantity,
                         const TCluster& Cluster,
                         TShowStressForNonPorous ShowStressForNonPorous = ssfnpFromProjectSetting);
// "Hidden: nonporous material" where the user hides the quantity in some of the step's soil.
QStringList HiddenMaterials(const TDataModel& Model, const TExtendedContourType& Quantity);
// Whether the views show the quantity as a number at a place in the soil or on a structure, either of which
// may be null. A tensor is three numbers, and a disabled structure has none.
bool HasNumberAt(const TDataModel& Model, const TExtendedContourType& Quantity, const TSoilElem& Element,
                 const TStructure* Structure);
