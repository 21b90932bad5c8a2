/*
 * Computes the local axes at a point, which along an arc depend on where it lies, and compares the
 * axes of two structures. The structures themselves are not changed.
 */
#include "model/structures/LocalAxes.h"

#include <algorithm>

TStructureCoordSystem LocalAxesAt(const TStructure& Structure, const TSvkPoint& P)
{
    TStructureCoordSystem Axes = Structure.LocalCoords;
    if (!Axes.IsCircle)
        return Axes;
    // Those of the element belong to its chord, which tells their side of the arc and their way along it.
    const auto Towards = [](const TSvkPoint& Direction, const TSvkPoint& Chord) {
        // Keeps the sense of the element's own axis: if the outward direction is (0, 1) and the
        // chord's axis (0, -1), the result is (0, -1).
        return TSvkPoint::InProd(Direction, Chord) < 0 ? -Direction : Direction;
    };
    const TSvkPoint Outwards = (P - Axes.Location).Normalized();
    Axes.Axis2 = Towards(Outwards, Axes.Axis2);
    Axes.Axis1 = Towards(Outwards.Perp2D(), Axes.Axis1);
    return Axes;
}

TStructureCoordSystem LocalAxesAtNode(const TStructure& Structure, const TMesh& Mesh, int Local)
{
    return LocalAxesAt(Structure, Mesh.Coords()[Structure.Nodes[Local]]);
}

bool ShareAxes(const TStructure& A, const TStructure& B)
{
    constexpr double SameCentre = 1e-3; // of the elements' length
    const TStructureCoordSystem &AxesA = A.LocalCoords, &AxesB = B.LocalCoords;
    // Computed centres differ slightly, so the shorter element sets the tolerance: lengths of 2
    // and 0.5 allow 0.0005.
    return AxesA.IsCircle && AxesB.IsCircle ? TSvkPoint::Distance(AxesA.Location, AxesB.Location) <=
                                                  SameCentre * std::min(A.AreaLength, B.AreaLength)
                                            : AxesA.IsEqual(AxesB);
}
