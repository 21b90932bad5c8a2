#pragma once

#include "catalogue/ResultMenuTree.h"

// A view of the calculated soil of a project, in a step that holds every quantity.
inline TMenuVisibiltyData ModelViewMenus(TProjectType ProjectType)
{
    return {.ProjectType = ProjectType,
            .CallType = catCalculationResults,
            .StructureTypeSet = {fsNone, fsSoil},
            .OutputTypes = {otImage, otTable},
            .SoilModelTypes = {smMohrCoulomb},
            .IsAxissymetricDependent = ProjectType != ptSorvik2DX};
}
