#pragma once

#include "core/math/SvkPoint.h"
#include "model/elements/ShapeData.h"

#include <array>
#include <span>

// Value of every node's shape function at one position; 0 beyond the element's nodes.
using TShapeArray = std::array<double, 15>;
// Sums skip a term with a smaller weight, so that a NaN at a point that contributes nothing does not spread.
inline constexpr double NegligibleWeight = 1e-10;

// Derivatives of one shape function with respect to Xi, Eta, Zeta, or to X, Y, Z.
using TGradient = std::array<double, 3>;
using TShapeDerivativeArray = std::array<TGradient, 15>;

// Row: local node (a wedge's three created middle nodes included), column: stress point. A node's value is
// the row times the values at the element's stress points; every row sums to 1.
using TExtrapolationMatrix = std::array<std::array<double, 12>, 18>;

// The shape functions of one element type, with tables of their values at the stress points.
struct TSvkShapeFunctions
{
    TShapeArray (*ShapeValues)(const TLocalPos& Position);
    TShapeDerivativeArray (*ShapeDerivatives)(const TLocalPos& Position);

    std::array<TLocalPos, 12> StressPointPositions;
    std::array<TShapeArray, 12> StressPointValues;
    std::array<TShapeDerivativeArray, 12> StressPointDerivatives;
    TExtrapolationMatrix Extrapolation;
    // At the middles of a wedge's side faces 6, 7 and 8, where the program adds nodes; 0 for other elements.
    std::array<TShapeArray, 3> SideMiddleValues;
};

extern const TSvkShapeFunctions ShapeFunctionsTri3;
extern const TSvkShapeFunctions ShapeFunctionsTri6;
extern const TSvkShapeFunctions ShapeFunctionsTri15;
extern const TSvkShapeFunctions ShapeFunctionsTetra4;
extern const TSvkShapeFunctions ShapeFunctionsTetra10;
extern const TSvkShapeFunctions ShapeFunctionsPrism15;

// Derivatives of the shape functions with respect to X and Y, from those to Xi and Eta. The third entry is
// the hoop term N / r in an axisymmetric analysis, otherwise 0. A degenerate element gives infinities or NaN.
TShapeDerivativeArray CalcCartesianDerivatives2D(bool IsAxisymmetric, const TShapeArray& Values,
                                                 const TShapeDerivativeArray& LocalDerivatives,
                                                 std::span<const TSvkPoint> NodeCoords);
// Derivatives with respect to X, Y and Z.
TShapeDerivativeArray CalcCartesianDerivatives3D(const TShapeDerivativeArray& LocalDerivatives,
                                                 std::span<const TSvkPoint> NodeCoords);
double CalcJacobianDeterminant3D(const TShapeDerivativeArray& LocalDerivatives,
                                 std::span<const TSvkPoint> NodeCoords);
