#pragma once

#include "model/DataModel.h"

// Whether only the user's setting for nonporous material hides the quantity in a cluster.
bool IsHiddenByUser(const TDataModel& Model, const TExtendedContourType& Quantity, const TCluster& Cluster);
// "Hidden: nonporous material"
QString HiddenMaterialText();
