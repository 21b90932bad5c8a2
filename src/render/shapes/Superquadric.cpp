/*
 * Turns grids on the faces of a cube into superquadric meshes by moving their points along the ray
 * from the origin to the surface. A tensor's magnitudes become two exponents, which are rounded to
 * steps and then select a cached pair of opposite patches. The rounded cube joins three such pairs
 * into one closed shape with the default exponents.
 */
#include "render/shapes/Superquadric.h"

#include <QtGlobal>

#include <algorithm>
#include <cmath>

namespace {
// Projects a point of the cube -1 to 1 from the origin onto the surface
//     (|x|^(2/b) + |y|^(2/b))^(b/a) + |z|^(2/a) = 1
// and adds it, at half that size, with the gradient as its normal.
std::uint32_t AddSurfacePoint(TUnitShape& Shape, const TSvkPoint& P, const TSuperquadricExponents& Exponents)
{
    const auto [A, B] = Exponents;
    const auto Power = [](double Value, double Exponent) { return std::pow(std::abs(Value), Exponent); };
    const double Radius = Power(Power(P.X, 2 / B) + Power(P.Y, 2 / B), B / 2);
    // Norm grows in proportion to P, so P / Norm meets the equation with exactly 1.
    const double Norm = Power(Power(Radius, 2 / A) + Power(P.Z, 2 / A), A / 2);
    const auto Slope = [&](double Part, double Whole, double Exponent) {
        // The middle of a Z face has X = Y = 0 and thus Radius 0; the test avoids 0 / 0 there.
        return Whole > 0 ? std::copysign(Power(Part / Whole, 2 / Exponent - 1), Part) : 0;
    };
    const double Across = Slope(Radius, Norm, A);
    const TSvkPoint Normal{Across * Slope(P.X, Radius, B), Across * Slope(P.Y, Radius, B),
                           Slope(P.Z, Norm, A)};
    return Shape.AddVertex(0.5 / Norm * P, Normal.Normalized());
}

// The patches are the projections of two opposite faces of the cube.
void AddPatches(TUnitShape& Shape, int Axis, const TSuperquadricExponents& Exponents, int Precision)
{
    constexpr TSvkPoint Axes[] = {TSvkPoint::UnitX(), TSvkPoint::UnitY(), TSvkPoint::UnitZ()};
    // Even and at most 12: precision 7 gives 6 cells, 15 gives 12.
    const int Cells = std::min(Precision / 2 * 2, 12);
    for (double Sign : {1, -1})
        for (int Row = 0; Row <= Cells; ++Row)
            for (int Column = 0; Column <= Cells; ++Column) {
                // Sign flips two of the three axes, which is a half turn and no mirroring, so one
                // corner order faces outwards on both patches.
                const TSvkPoint OnCube = Sign * Axes[Axis] +
                                         Sign * (2.0 * Column / Cells - 1) * Axes[(Axis + 1) % 3] +
                                         (2.0 * Row / Cells - 1) * Axes[(Axis + 2) % 3];
                const std::uint32_t Index = AddSurfacePoint(Shape, OnCube, Exponents);
                // The vertex one row back. In row 0 it is meaningless and stays unused.
                const std::uint32_t Below = Index - Cells - 1;
                if (Row > 0 && Column > 0)
                    Shape.Indices.insert(Shape.Indices.end(),
                                         {Below - 1, Below, Index, Below - 1, Index, Index - 1});
            }
}

TUnitShape MakeSuperquadric(int Precision)
{
    TUnitShape Shape;
    for (int Axis = 0; Axis < 3; ++Axis)
        AddPatches(Shape, Axis, {}, Precision);
    return Shape;
}
} // namespace

TSuperquadricExponents TensorExponents(const std::array<double, 3>& Magnitudes)
{
    const auto [L1, L2, L3] = Magnitudes;
    Q_ASSERT(L1 > 0 && L1 >= L2 && L2 >= L3 && L3 >= 0);
    constexpr double Sharpness = 3.2;
    // Magnitudes 3, 2, 1 give Linear 1/6 and Planar 1/3, hence Along 0.56 and Around 0.27. Equal
    // magnitudes give 1 and 1, a sphere.
    const double Linear = (L1 - L2) / (L1 + L2 + L3);
    const double Planar = 2 * (L2 - L3) / (L1 + L2 + L3);
    const auto [Weaker, Stronger] = std::minmax(Linear, Planar);
    // Rounding can lift Stronger just above 1, and a negative base would make pow return NaN.
    return {std::pow(1 - Weaker, Sharpness), std::pow(std::max(1 - Stronger, 0.0), Sharpness)};
}

const TUnitShape& UnitSuperquadric(int Precision)
{
    return CachedShape<MakeSuperquadric>(Precision);
}

const TUnitShape& SuperquadricPatches(int Axis, const TSuperquadricExponents& Exponents, int Precision)
{
    Q_ASSERT(Axis >= 0 && Axis < 3);
    constexpr double Steps = 16;
    // At least one step, because the exponents are divisors later: 0.27 becomes 4/16, 0.01 becomes
    // 1/16.
    const auto StepOf = [](double Exponent) { return std::max(int(std::lround(Exponent * Steps)), 1); };
    const int Along = StepOf(Exponents.Along), Around = StepOf(Exponents.Around);
    // Whole steps make exact keys, and a map leaves its elements in place, so returned references
    // stay valid as it grows.
    static std::map<std::array<int, 4>, TUnitShape> Shapes;
    const auto [Found, IsNew] = Shapes.try_emplace({Axis, Along, Around, Precision});
    if (IsNew)
        AddPatches(Found->second, Axis, {Along / Steps, Around / Steps}, Precision);
    return Found->second;
}
