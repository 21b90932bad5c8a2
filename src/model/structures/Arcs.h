#pragma once

#include "model/structures/StructureList.h"

// Elements with two nodes are straight, also in a round tunnel lining. Those of a 2D model that follow each
// other along an arc get its centre as their location, so that they are one group with one set of axes.
void FindArcsOfStraightElements(TStructureList& List, const TMesh& Mesh);
