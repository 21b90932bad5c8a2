#pragma once

#include "model/structures/StructureList.h"

// Groups connected elements and sets each element's group indices. A small group lies in one plane or line, a
// large group is a whole connected component, and a curved group bends only slightly between elements. The
// chain of a volume pile is one group of each kind, and that of an interface one curved group. A single
// element is a group too; loads have none. A small group also gives its straight elements a common origin.
void BuildStructureGroups(TStructureList& List, const TMesh& Mesh, bool Is3D);
