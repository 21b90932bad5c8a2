#pragma once

#include "storage/quantities/ContourTypes.h"
#include "storage/quantities/SharedEnums.h"

class TDataModel;

// Whether smoothing changes the quantity at the nodes of the soil (fsSoil) or of these structures, because
// each element has a value of its own there.
bool IsSmoothable(const TDataModel& Model, const TExtendedContourType& Quantity,
                  const TStructureTypeSet& Kinds);
