/*
 * Supplies fixed integration points with their weights, and the shares in which the stress points
 * of an element divide its volume. The rules are static tables, so the spans remain valid and can
 * be read from several threads. Their weights refer to unit shapes; callers scale them to the real
 * length or area.
 */
#include "forces/Quadrature.h"

#include <algorithm>

std::span<const TGaussPoint> LineRule()
{
    static constexpr TGaussPoint Rule[] = {{0.046910077030668004, 0, 0.11846344252809454},
                                           {0.23076534494715845, 0, 0.23931433524968324},
                                           {0.5, 0, 0.28444444444444444},
                                           {0.76923465505284155, 0, 0.23931433524968324},
                                           {0.953089922969332, 0, 0.11846344252809454}};
    return Rule;
}

std::span<const TGaussPoint> TriangleRule()
{
    // The weights are halved because three of each kind would add up to 1, while the triangle's
    // area is 1/2.
    constexpr double A = 0.44594849091596489, WeightA = 0.22338158967801147 / 2;
    constexpr double B = 0.091576213509770743, WeightB = 0.10995174365532187 / 2;
    static constexpr TGaussPoint Rule[] = {{A, A, WeightA}, {1 - 2 * A, A, WeightA}, {A, 1 - 2 * A, WeightA},
                                           {B, B, WeightB}, {1 - 2 * B, B, WeightB}, {B, 1 - 2 * B, WeightB}};
    return Rule;
}

std::span<const TGaussPoint> SquareRule()
{
    static constexpr auto Rule = [] {
        constexpr double Positions[] = {0.11270166537925831, 0.5, 0.88729833462074169};
        constexpr double Weights[] = {5. / 18, 8. / 18, 5. / 18};
        std::array<TGaussPoint, 9> Points{};
        // S runs fastest. Index 5 takes position 5 % 3 = 2 for S and 5 / 3 = 1 for T, which is
        // (0.887, 0.5) with the weight 5/18 * 8/18.
        for (int Index = 0; Index < 9; ++Index)
            Points[Index] = {Positions[Index % 3], Positions[Index / 3],
                             Weights[Index % 3] * Weights[Index / 3]};
        return Points;
    }();
    return Rule;
}

double StressPointShare(const TElementTraits& Type, int StressPoint)
{
    if (Type.SoilElemType != set2DTriangle15Nodes)
        return 1.0 / Type.NrStressPoints;
    // The twelve points lie on three orbits, whose largest area coordinates are 0.87, 0.64 and 0.50.
    const TLocalPos& P = Type.ShapeFunctions->StressPointPositions[StressPoint];
    const double Largest = std::max({P.Xi, P.Eta, 1 - P.Xi - P.Eta});
    // The limits 0.8 and 0.6 lie between the orbits, so round-off can't change the choice. With 3,
    // 6 and 3 points the shares add up to 1.
    return Largest > 0.8 ? 0.050844906370207 : Largest > 0.6 ? 0.082851075618374 : 0.116786275726379;
}

double LocalVolume(const TElementTraits& Type)
{
    return Type.Family == efTriangle ? 1. / 2 : Type.Family == efTetrahedron ? 1. / 6 : 1;
}
