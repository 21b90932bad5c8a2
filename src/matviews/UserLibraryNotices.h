#pragma once

#include "materials/MaterialList.h"
#include "materials/soil/UserLibraries.h"

// Names the libraries that crashed or hung, each only once per run. Empty if there is nothing new, or if the
// toggle NO_WARNING_FOR_INVALID_UDSM_DLL is on.
QString TakeBrokenLibrariesReport(const TUserDLLs& Libraries);

// Explains why a user-defined soil among the sets shows no parameters; empty if all have their model.
QString MissingLibraryNotice(const TSvkMaterialListFilter& Sets);
