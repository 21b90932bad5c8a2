/*
 * Turns nodal displacements into strains at the stress points. For an element, the coordinates and
 * displacements of its nodes are copied into local arrays, the shape function derivatives at each
 * stress point are converted to Cartesian ones, and the strain is summed over the nodes. The
 * function for the whole mesh spreads the elements over threads, and each element writes only its
 * own part of one array, so no locking is needed.
 */
#include "results/Strains.h"

#include "core/math/FieldSize.h"
#include "core/tasks/ReserveInParallel.h"
#include "model/mesh/SoilElem.h"

#include <algorithm>

namespace {

using TElementVectors = std::array<TSvkPoint, 15>;

// A wedge that is squeezed to a line somewhere has no volume there: its double nodes are moved apart a
// little, down in the bottom face and up in the top face. False for a wedge that this doesn't help.
bool MoveDoubleNodesApart(std::span<const std::int32_t> Nodes, TElementVectors& Coords)
{
    constexpr double Step = 1e-7;
    // Local nodes 0-2 and 6-8 go down, 3-5 and 12-14 go up, 9-11 stay. If corners 0 and 3 are the
    // same node, they end up 2e-7 apart.
    constexpr std::array<std::int8_t, 15> Directions{-1, -1, -1, 1, 1, 1, -1, -1, -1, 0, 0, 0, 1, 1, 1};
    int DoubleBottomCorners = 0;
    for (std::size_t Local = 0; Local < Nodes.size(); ++Local) {
        // Nodes are double when their numbers are equal, not when they merely lie at the same
        // place.
        if (std::ranges::count(Nodes, Nodes[Local]) < 2)
            continue;
        Coords[Local].Y += Step * Directions[Local];
        DoubleBottomCorners += Local < 3;
    }
    // With one or two double bottom corners the wedge still has height elsewhere; with three it
    // has none at its corners.
    return DoubleBottomCorners > 0 && DoubleBottomCorners < 3;
}

} // namespace

void CalculateElementStrains(const TDataModel& Model, std::span<const double> Displacements, int Element,
                             std::span<TStrainRec> Strains)
{
    Q_ASSERT(std::ssize(Displacements) >= qint64(Model.Mesh.FileNodeCount()) * 3);
    const TMesh& Mesh = Model.Mesh;
    const TElementTraits& Type = Mesh.ElementType();
    const TSvkShapeFunctions& Shape = *Type.ShapeFunctions;
    const bool IsAxisymmetric = Model.GenInfo.IsAxisymmetric();
    const auto Nodes = Mesh.ElementNodes(Element);
    TElementVectors Coords, U;
    for (std::size_t Local = 0; Local < Nodes.size(); ++Local) {
        Coords[Local] = Mesh.Coords()[Nodes[Local]];
        const double* Displacement = &Displacements[std::size_t(Nodes[Local]) * 3];
        U[Local] = {Displacement[0], Displacement[1], Displacement[2]};
    }
    // This changes only the local copy of the coordinates, never the mesh. A wedge that can't be
    // helped leaves its strains as they came in.
    if (Type.Family == efWedge && Mesh.IsDegenerated(Element) && !MoveDoubleNodesApart(Nodes, Coords))
        return;

    const auto NodeCoords = std::span(Coords).first(Nodes.size());
    for (int Point = 0; Point < Type.NrStressPoints; ++Point) {
        const TShapeDerivativeArray Derivatives =
            Type.Is3D() ? CalcCartesianDerivatives3D(Shape.StressPointDerivatives[Point], NodeCoords)
                        : CalcCartesianDerivatives2D(IsAxisymmetric, Shape.StressPointValues[Point],
                                                     Shape.StressPointDerivatives[Point], NodeCoords);
        TStrainRec& Strain = Strains[Point];
        for (std::size_t Local = 0; Local < Nodes.size(); ++Local) {
            const auto [DX, DY, DZ] = Derivatives[Local];
            const auto [UX, UY, UZ] = U[Local];
            Strain.Exx += DX * UX;
            Strain.Eyy += DY * UY;
            // Shear strains are the full sum of both derivatives, twice the tensor component: UX =
            // 0.001 * Y with UY = 0 gives Gxy = 0.001.
            Strain.Gxy += DY * UX + DX * UY;
            if (Type.Is3D()) {
                Strain.Ezz += DZ * UZ;
                Strain.Gyz += DZ * UY + DY * UZ;
                Strain.Gzx += DZ * UX + DX * UZ;
            } else {
                Strain.Ezz += DZ * UX; // the hoop strain; 0 unless axisymmetric
            }
        }
        // Relies on the six components lying one after another in the record, with Exx first.
        const std::span Entries(&Strain.Exx, 6);
        double Largest = 0;
        for (const double Entry : Entries)
            Largest = std::max(Largest, std::abs(Entry));
        for (double& Entry : Entries)
            if (IsNothingBeside(Largest, Entry))
                Entry = 0;
    }
}

std::vector<TStrainRec> CalculateStrains(const TDataModel& Model, std::span<const double> Displacements)
{
    const int PointCount = Model.Mesh.ElementType().NrStressPoints;
    std::vector<TStrainRec> Strains;
    ReserveInParallel(Strains, Model.Mesh.StressPointCount());
    // The new records start as zeros, which the summation per element needs.
    Strains.resize(Model.Mesh.StressPointCount());
    ParallelFor(Model.Mesh.ElementCount(), [&](std::int64_t First, std::int64_t End) {
        for (std::int64_t Element = First; Element < End; ++Element)
            CalculateElementStrains(Model, Displacements, int(Element),
                                    std::span(Strains).subspan(Element * PointCount, PointCount));
    });
    return Strains;
}
