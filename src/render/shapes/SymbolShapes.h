#pragma once

#include "render/scene/PlotRec.h"
#include "render/shapes/UnitShapes.h"

// Shapes with flat faces, and line drawings. Unless stated otherwise they span -1/2 to 1/2 on each axis;
// those of 2D views lie in the X-Y plane and face +Z.

const TUnitShape& UnitCube();
const TUnitShape& UnitWireCube();
const TUnitShape& UnitOctahedron();
const TUnitShape& UnitSquare();
const TUnitShape& UnitSquareOutline();
// The origin and the ends of the X and Y axes: any triangle is an instance of it.
const TUnitShape& UnitTriangle();

// Failure, tension cut-off, cap, hardening and cap + hardening points.
bool IsPlasticPoint(TSymbol Symbol);
// Solid in 3D, where up and down tell some of them apart.
const TUnitShape& PlasticPointShape(TSymbol Symbol, bool Is3D, bool IsZUp);
const TUnitShape& PlasticPointOutline(TSymbol Symbol); // 2D only
// Symbols in a light colour get a black outline in 2D.
bool IsLightColor(TColor Color);

// The ends of the cylinder that a disk is in 3D.
std::array<TSvkPoint, 2> AxisOf(const TPlotRecDisk& Disk, double SymbolDrawFactor);
// The two lines of a 2D fixity in X, in symbol sizes.
const TUnitShape& FixityLines();
// Three quarters of a circle of radius 2, clockwise from the top, with an open head.
const TUnitShape& RotationArrowLines();
// A 2D arrow from the origin to (0, 0, 1), in the Y-Z plane. The shaft is 1 wide, to be scaled to a pen
// width.
const TUnitShape& FlatArrowShaft();
const TUnitShape& FlatArrowHead();
inline constexpr double FlatArrowHeadLength = 0.21; // from its base to the end of the arrow
