#pragma once

#include "model/structures/Structure.h"

// The local axes at a point of a structure. Along an arc of a 2D model, whose location is its centre, they
// turn: the first two are its tangent and its radius.
TStructureCoordSystem LocalAxesAt(const TStructure& Structure, const TSvkPoint& P);
TStructureCoordSystem LocalAxesAtNode(const TStructure& Structure, const TMesh& Mesh, int Local);
// Whether two structures have the same local axes. Arcs have the same if they have one centre.
bool ShareAxes(const TStructure& A, const TStructure& B);
