#pragma once

#include "render/shapes/UnitShapes.h"

#include <array>

// The roundness of a superquadric: 1 gives a sphere, values near 0 a cube.
struct TSuperquadricExponents
{
    double Along = 0.5;  // of its profile along Z
    double Around = 0.5; // of its cross-section around Z
};

// The exponents that show the anisotropy of a tensor. Magnitudes are in descending order and not all zero.
TSuperquadricExponents TensorExponents(const std::array<double, 3>& Magnitudes);

// A rounded cube that spans -1/2 to 1/2.
const TUnitShape& UnitSuperquadric(int Precision);
// The two opposite patches of a superquadric in which coordinate Axis (0 to 2) is the largest. Exponents are
// rounded to sixteenths, so that glyphs share their shapes.
const TUnitShape& SuperquadricPatches(int Axis, const TSuperquadricExponents& Exponents, int Precision);
