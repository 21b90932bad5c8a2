#pragma once

#include "builders/structures/StructurePlot.h"

// The visible line structures of a view: beams, piles and anchors, and everything in a 2D model.

void DrawLineStructures(const TStructurePlot& Plot);
// Each of these adds a result to them.
void DrawLineDiagrams(const TStructurePlot& Plot);
void DrawLineDeformations(const TStructurePlot& Plot);
void DrawLineArrows(const TStructurePlot& Plot, TColorIndex Color);

// With the axial force of embedded piles and pile rows: an arrow and the force at each pile's foot.
void DrawFootForces(const TStructurePlot& Plot);
