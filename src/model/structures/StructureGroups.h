#pragma once

#include "model/structures/StructureList.h"

// Finds the groups of connected elements and tells every element its groups: small ones lie in one plane or
// line, large ones are all that hangs together, curved ones bend only a little from element to element. Loads
// have none. An element alone is a group, too. Small groups also give their elements a common origin.
void BuildStructureGroups(TStructureList& List, const TMesh& Mesh, bool Is3D);
