#pragma once

#include "catalogue/DisplayVocabulary.h"
#include "storage/project/ProjectTypes.h"

// The flags that the menus and dialogs of such a project can switch. Only these are taken from the user's
// settings: what was chosen elsewhere must not act where nobody can undo it.
TGeometryFlagSet OfferedGeometryFlags(TProjectType ProjectType);
TViewFlagSet OfferedViewFlags(TProjectType ProjectType);
