#pragma once

#include "model/structures/StructureList.h"

// Groups connected elements and sets each element's group indices. A small group lies in one plane or line, a
// large group is a whole connected component, and a curved group bends only slightly between elements. A
// single element is a group too; loads have none. A small group also gives its elements a common origin.
void BuildStructureGroups(TStructureList& List, const TMesh& Mesh, bool Is3D);
