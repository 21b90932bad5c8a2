/*
 * Cuts a box into equal cells and each cell into the same elements, then numbers the nodes. The
 * generating functions choose corner lists and a refinement, and TGridMesh does the rest: it works
 * out the nodes of one cell as points of a fine integer grid, repeats them for the cells and turns
 * the grid points in use into consecutive node numbers. Neighbouring elements share nodes because
 * equal grid points have equal indices, so no coordinates need comparing.
 */
#include "samples/GeneratedMeshes.h"

#include "core/tasks/Tasks.h"
#include "core/text/Translate.h"

#include <cmath>

namespace {
using TGridPoint = std::array<int, 3>;

// One element of a cell: the cell's corners (0 or 1 per axis) that are its corners. A wedge lists its bottom.
using TCellElement = std::vector<TGridPoint>;

// A box or rectangle of equal cells, each cut into the same elements. Nodes lie on a finer grid, Refinement
// steps per cell; points of it that no element uses get no node.
class TGridMesh
{
public:
    TGridMesh(int NodesPerElement, TElementFamily Family, const TBox& Box, const TGridPoint& CellCounts,
              int Refinement, std::vector<TCellElement> CellElements)
        : FBox(Box), FCellCounts(CellCounts), FRefinement(Refinement), FCellElements(std::move(CellElements))
    {
        // The flag tells a 15-node triangle from a 15-node wedge. A node count that leads to
        // another family ends in the exception below, before any work.
        FMesh.SetElementType(NodesPerElement, Family != efTriangle);
        if (FMesh.ElementType().Family != Family)
            throw EMesh(TranslateText("ElType Not set"));
        // Cells share their border points: 3 cells with refinement 2 have 7 points, not 9.
        for (int Axis = 0; Axis < 3; ++Axis)
            FPointCounts[Axis] = FCellCounts[Axis] * FRefinement + 1;
    }

    // Moves the mesh out at the end, so an object can generate only once.
    TMesh Generate(const TGeneratedMeshOptions& Options)
    {
        const std::int64_t CellCount = std::int64_t(FCellCounts[0]) * FCellCounts[1] * FCellCounts[2];
        const std::vector<TGridPoint> CellNodes = NodesOfCell();

        // Holds grid indices at first; they are replaced by node numbers once the points in use
        // are known.
        std::vector<std::int32_t> Connectivity(CellCount * CellNodes.size());
        std::vector<std::int32_t> Clusters(CellCount * FCellElements.size());
        // Each cell writes only its own stretch of both arrays, so the ranges need no lock.
        // Options.Cluster may be called from several threads at once.
        ParallelFor(CellCount, [&](std::int64_t First, std::int64_t End) {
            for (std::int64_t Cell = First; Cell < End; ++Cell) {
                const TGridPoint Place = CellAt(Cell);
                for (std::size_t Index = 0; Index < CellNodes.size(); ++Index)
                    Connectivity[Cell * CellNodes.size() + Index] = GridIndex(Place, CellNodes[Index]);
                const int Cluster = Options.Cluster ? Options.Cluster(Place[0], Place[1], Place[2]) : 0;
                for (std::size_t Element = 0; Element < FCellElements.size(); ++Element)
                    Clusters[Cell * FCellElements.size() + Element] = Cluster;
            }
        });

        // Node numbers count only the used points of the grid, in its order.
        std::vector<std::int32_t> Numbers(std::size_t(FPointCounts[0]) * FPointCounts[1] * FPointCounts[2],
                                          0);
        for (const int Point : Connectivity)
            Numbers[Point] = 1;
        std::vector<TSvkPoint> Coords;
        Coords.reserve(Numbers.size());
        for (std::size_t Point = 0; Point < Numbers.size(); ++Point)
            if (Numbers[Point] != 0) {
                const TSvkPoint Coord = PositionOf(Point);
                Coords.push_back(Options.Displace ? Options.Displace(Coord) : Coord);
                // Taken after the push, so numbers start at 1 and 0 keeps meaning unused.
                Numbers[Point] = std::int32_t(Coords.size());
            }
        for (std::int32_t& Node : Connectivity)
            Node = Numbers[Node];
        Numbers = {};

        FMesh.SetNodes(std::move(Coords));
        FMesh.SetElements(Connectivity, std::move(Clusters));
        Connectivity = {};
        FMesh.Finish();
        return std::move(FMesh);
    }

private:
    // Grid points of all nodes of a cell's elements, relative to the cell.
    std::vector<TGridPoint> NodesOfCell() const
    {
        // A node's local coordinates weigh the edges from the first corner. Halfway between
        // corners {0, 0, 0} and {1, 1, 0}, with refinement 2, a node lands on grid point {1, 1,
        // 0}.
        const TElementTraits& Type = FMesh.ElementType();
        std::vector<TGridPoint> Result;
        for (const TCellElement& Corners : FCellElements)
            for (int Node = 0; Node < Type.NrNodes; ++Node) {
                const TLocalPos& Local = Type.ShapeData->Locations[Node];
                TGridPoint Point;
                for (int Axis = 0; Axis < 3; ++Axis) {
                    double Place = Corners[0][Axis];
                    const auto Add = [&](double Weight, std::size_t Corner) {
                        Place += Weight * (Corners[Corner][Axis] - Corners[0][Axis]);
                    };
                    // This pairing of coordinates and corners fixes the orientation of a
                    // tetrahedron, so the corner lists depend on it.
                    if (Type.Family == efTetrahedron) {
                        Add(Local.Zeta, 1);
                        Add(Local.Xi, 2);
                        Add(Local.Eta, 3);
                    } else {
                        Add(Local.Xi, 1);
                        Add(Local.Eta, 2);
                    }
                    // Zeta runs from -1 at the bottom to 1 at the top; a middle node at 0 comes to
                    // half the cell's height.
                    if (Type.Family == efWedge && Axis == 1)
                        Place += (Local.Zeta + 1) / 2;
                    // Rounding only removes floating-point error: Refinement must be fine enough
                    // for each node to fall on a grid point.
                    Point[Axis] = int(std::lround(Place * FRefinement));
                }
                Result.push_back(Point);
            }
        return Result;
    }

    // X runs fastest, then Y. With 3 by 2 cells per layer, cell 7 is at {1, 0, 1}.
    TGridPoint CellAt(std::int64_t Cell) const
    {
        return {int(Cell % FCellCounts[0]), int(Cell / FCellCounts[0] % FCellCounts[1]),
                int(Cell / FCellCounts[0] / FCellCounts[1])};
    }
    // Same order as CellAt. The last point of a cell and the first of the next get the same index.
    // The sum is made in 64 bits, but the number of grid points must fit in 32.
    std::int32_t GridIndex(const TGridPoint& Cell, const TGridPoint& InCell) const
    {
        std::int64_t Result = 0;
        for (int Axis = 2; Axis >= 0; --Axis)
            Result = Result * FPointCounts[Axis] + Cell[Axis] * FRefinement + InCell[Axis];
        return std::int32_t(Result);
    }
    // Takes an index of GridIndex apart again. An axis with a single point yields Min, which
    // avoids a division by 0.
    TSvkPoint PositionOf(std::size_t Point) const
    {
        const auto Along = [](double Min, double Max, std::size_t Index, int Count) {
            return Count > 1 ? Min + (Max - Min) * double(Index) / (Count - 1) : Min;
        };
        return {Along(FBox.Min.X, FBox.Max.X, Point % FPointCounts[0], FPointCounts[0]),
                Along(FBox.Min.Y, FBox.Max.Y, Point / FPointCounts[0] % FPointCounts[1], FPointCounts[1]),
                Along(FBox.Min.Z, FBox.Max.Z, Point / FPointCounts[0] / FPointCounts[1], FPointCounts[2])};
    }

    TMesh FMesh;
    TBox FBox;
    TGridPoint FCellCounts;
    TGridPoint FPointCounts;
    int FRefinement;
    std::vector<TCellElement> FCellElements;
};
} // namespace

TMesh GenerateTetrahedra(int NodesPerElement, const TBox& Box, int Nx, int Ny, int Nz,
                         const TGeneratedMeshOptions& Options)
{
    // Six tetrahedra around the cell's diagonal; each walks along the three axes in another order. All have
    // their fourth corner on the positive side of the first three.
    const std::vector<TCellElement> CellElements = {
        {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {1, 1, 1}}, {{0, 0, 0}, {1, 1, 0}, {0, 1, 0}, {1, 1, 1}},
        {{0, 0, 0}, {0, 1, 0}, {0, 1, 1}, {1, 1, 1}}, {{0, 0, 0}, {0, 1, 1}, {0, 0, 1}, {1, 1, 1}},
        {{0, 0, 0}, {0, 0, 1}, {1, 0, 1}, {1, 1, 1}}, {{0, 0, 0}, {1, 0, 1}, {1, 0, 0}, {1, 1, 1}}};
    return TGridMesh(NodesPerElement, efTetrahedron, Box, {Nx, Ny, Nz}, NodesPerElement == 10 ? 2 : 1,
                     CellElements)
        .Generate(Options);
}

TMesh GenerateWedges(const TBox& Box, int Nx, int Ny, int Nz, const TGeneratedMeshOptions& Options)
{
    // Counter-clockwise seen from above.
    return TGridMesh(15, efWedge, Box, {Nx, Ny, Nz}, 2,
                     {{{0, 0, 0}, {1, 0, 1}, {1, 0, 0}}, {{0, 0, 0}, {0, 0, 1}, {1, 0, 1}}})
        .Generate(Options);
}

TMesh GenerateTriangles(int NodesPerElement, const TBox& Box, int Nx, int Ny,
                        const TGeneratedMeshOptions& Options)
{
    // A 15-node triangle has nodes at the quarters of its edges, a 6-node one at the halves. Other
    // counts get 1 and are judged by the constructor.
    const int Refinement = NodesPerElement == 15 ? 4 : NodesPerElement == 6 ? 2 : 1;
    // One cell along Z keeps the cell count from becoming 0. The corners have Z 0, so grid points
    // above that get no node.
    return TGridMesh(NodesPerElement, efTriangle, Box, {Nx, Ny, 1}, Refinement,
                     {{{0, 0, 0}, {1, 0, 0}, {1, 1, 0}}, {{0, 0, 0}, {1, 1, 0}, {0, 1, 0}}})
        .Generate(Options);
}
