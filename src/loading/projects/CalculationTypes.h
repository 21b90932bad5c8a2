#pragma once

#include "loading/projects/ProjectManager.h"

// Of all steps, not only the one on the screen: a dynamic phase has other results than the flow before it.
TTestableCalculationTypeSet CalculationTypesOf(TProjectManager& Project);
