#pragma once

#include "storage/quantities/QuantityFacts.h"

// All that is read from projects of the groundwater-flow program.
inline const TResultGroupSet GroupsOfFlowProjects{rgGroundwaterFlow, rgSaturation};

// Whatever needs other results, with the vector that it is a component of. The head would show as the
// elevation.
inline TContourTypeSet AbsentInFlowProjects()
{
    TContourTypeSet Absent;
    for (int Quantity = 0; Quantity < ContourTypeCount; ++Quantity) {
        const TQuantityFacts& Facts = FactsOf(TContourType(Quantity));
        if (Facts.Is(TQuantityKind::Displacement) ||
            !(TResultGroupSet(Facts.Results) - GroupsOfFlowProjects).IsEmpty()) {
            Absent.Include(Facts.ContourType);
            Absent.Include(Facts.Vector);
        }
    }
    return Absent;
}
