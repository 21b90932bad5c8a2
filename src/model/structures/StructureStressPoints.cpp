/*
 * Places the stress points of plates, floors, geogrids and interfaces, numbers them through the
 * model and carries their values to the nodes. StressPointsOf gives the local positions for an
 * element class; coordinates, node weights and extrapolation build on it, except that 2D
 * interfaces bring their own coordinates. A global number is the sum of the soil points, the
 * offset of the kind, the element's first record and the local index, plus 1. GlobalID composes it
 * and the two searches take it apart, so a change to one must be made in the others.
 */
#include "core/ValidIndex.h"
#include "model/structures/StructureStressPoint.h"

#include <numeric>

namespace {

// The six of a triangular interface.
constexpr double A = 0.091576213509771, B = 0.816847572980459, C = 0.10810301816807, D = 0.445948490915965;
// The order is part of the data: entry n belongs to record FirstStressPoint + n.
constexpr TLocalPos TriangleStressPoints[] = {{A, B, 0}, {A, A, 0}, {B, A, 0},
                                              {C, D, 0}, {D, C, 0}, {D, D, 0}};

// The 3 x 3 Gauss rule, row by row.
constexpr double G = 0.112701665379258, H = 0.5, I = 0.887298334620742;
constexpr TLocalPos QuadStressPoints[] = {{G, G, 0}, {H, G, 0}, {I, G, 0}, {G, H, 0}, {H, H, 0},
                                          {I, H, 0}, {G, I, 0}, {H, I, 0}, {I, I, 0}};

// Empty for interfaces of 2D models: the mesh file says where theirs are.
std::span<const TLocalPos> StressPointsOf(TStructureClass Class)
{
    switch (Class) {
    case scPlate:
    case scFloor:
    case scGeoGrid:
        return std::span(ShapeFunctionsTri6.StressPointPositions).first(3);
    case scInterface6:
        return TriangleStressPoints;
    case scInterface8:
        return QuadStressPoints;
    default:
        return {};
    }
}

constexpr TStructureType KindsWithStressPoints[] = {fsPlate, fsFloor, fsGeoGrid, fsInterface};

// The size of the largest table above and also the number of terms in ExtrapolationWeights.
constexpr int MaxStressPoints = 9;
using TPointWeights = std::array<double, MaxStressPoints>;

// How much each stress point counts for the value at a position, so that every field is met which has as many
// terms as there are points: linear by three, quadratic by six, by nine also quadratic in both directions.
TPointWeights ExtrapolationWeights(std::span<const TLocalPos> Points, const TLocalPos& At)
{
    // Three points use just 1, X and Y, six go up to Y * Y.
    const auto Terms = [](const TLocalPos& P) {
        const double X = P.Xi, Y = P.Eta;
        return TPointWeights{1, X, Y, X * X, X * Y, Y * Y, X * X * Y, X * Y * Y, X * X * Y * Y};
    };
    // Row: a term at each of the points, and what the weights must make of them.
    const std::size_t Count = Points.size();
    // One equation per term: the weighted sum of the term over the points must equal the term at
    // the position. The extra column holds the right-hand side.
    std::array<std::array<double, MaxStressPoints + 1>, MaxStressPoints> Rows{};
    for (std::size_t Row = 0; Row < Count; ++Row) {
        for (std::size_t Point = 0; Point < Count; ++Point)
            Rows[Row][Point] = Terms(Points[Point])[Row];
        Rows[Row][Count] = Terms(At)[Row];
    }
    for (std::size_t Pivot = 0; Pivot < Count; ++Pivot) {
        // Without the exchange of rows the 3 x 3 rule would divide by 0: its first three points
        // share Eta = G, so the row of Y is 0 in the third column once the first is eliminated.
        // Exchanging rows leaves the columns, and so the order of the points, as it is.
        const auto Largest =
            std::ranges::max_element(Rows.begin() + Pivot, Rows.begin() + Count, {},
                                     [Pivot](const auto& Row) { return std::abs(Row[Pivot]); });
        std::swap(Rows[Pivot], *Largest);
        for (std::size_t Row = 0; Row < Count; ++Row) {
            const double Factor = Rows[Row][Pivot] / Rows[Pivot][Pivot];
            // Columns before the pivot are already 0 in the pivot row. That row itself is not
            // scaled, hence the division at the end.
            for (std::size_t Column = Pivot; Row != Pivot && Column <= Count; ++Column)
                Rows[Row][Column] -= Factor * Rows[Pivot][Column];
        }
    }
    // Entries from Count on stay 0. The constant term makes the weights add up to 1.
    TPointWeights Result{};
    for (std::size_t Point = 0; Point < Count; ++Point)
        Result[Point] = Rows[Point][Count] / Rows[Point][Point];
    return Result;
}

// How much each node counts at a stress point.
TShapeArray ShapeAtStressPoint(const TStructure& Structure, int Local)
{
    Q_ASSERT(IsValidIndex(Local, Structure.NrStressPoints()));
    TShapeArray Weights{};
    // Point n takes node n, and points beyond the last node take the last: with three nodes,
    // points 2 and 3 both get node 2.
    if (Structure.Class == scInterface2D) { // at its nodes
        Weights[std::min(Local, Structure.NodeCount - 1)] = 1;
        return Weights;
    }
    const TLocalPos& Position = StressPointsOf(Structure.Class)[Local];
    if (Structure.StructureType() == fsInterface)
        return Structure.ShapeArray(Position);
    // Plates place them by their corners alone.
    const TShapeArray Corners = ShapeFunctionsTri3.ShapeValues(Position);
    // NodeIndices turns a corner into a local node number. The other nodes keep weight 0.
    for (int Corner = 0; Corner < 3; ++Corner)
        Weights[Structure.ShapeData()->NodeIndices[Corner]] = Corners[Corner];
    return Weights;
}

} // namespace

int TStructure::NrStressPoints() const
{
    return Class == scInterface2D ? int(Get<TInterfaceFacts>().StressPointCoords.size())
                                  : int(StressPointsOf(Class).size());
}

TSvkPoint TStructure::StressPointCoord(const TMesh& Mesh, int Local, bool IsUpdatedMesh) const
{
    const TShapeArray Weights = ShapeAtStressPoint(*this, Local);
    const auto MeanOf = [&](std::span<const TSvkPoint> Coords) {
        TSvkPoint Result;
        for (int Node = 0; Node < NodeCount; ++Node)
            Result += Weights[Node] * Coords[Nodes[Node]];
        return Result;
    };
    if (Class != scInterface2D)
        return MeanOf(Mesh.Coords(IsUpdatedMesh));
    // The given place need not equal the weighted mean of the nodes, so just the movement of that
    // mean is added: given 2.0 and a mean going from 1.9 to 1.95, the result is 2.05.
    const TSvkPoint& Given = Get<TInterfaceFacts>().StressPointCoords[Local];
    return IsUpdatedMesh ? Given + (MeanOf(Mesh.UpdatedCoords()) - MeanOf(Mesh.Coords())) : Given;
}

// --- Numbers

int TStructureList::StressPointCount() const
{
    int Result = 0;
    for (const TStructureType Type : KindsWithStressPoints)
        Result += FKinds[Type].StressPointForces.RecordCount();
    return Result;
}

// Kinds are ordered by the id of their first element, not by the table. If plates start at id 0
// with 30 records, interfaces at 10 with 90 and geogrids at 40, the offset of geogrids is 120. A
// kind without elements gets 0.
int TStructureList::StressPointOffset(TStructureType Type) const
{
    int Result = 0;
    for (const TStructureType Other : KindsWithStressPoints)
        if (Exists(Type) && Exists(Other) && Items(Other)[0].GlobalID < Items(Type)[0].GlobalID)
            Result += FKinds[Other].StressPointForces.RecordCount();
    return Result;
}

const TStructure* TStructureList::GetStructuresUsingStressPoint(const TMesh& Mesh,
                                                                int StressPointGlobalID) const
{
    if (StressPointGlobalID <= Mesh.StressPointCount())
        return nullptr;
    for (const TStructureType Type : KindsWithStressPoints) {
        // Numbers start at 1, records at 0. With 1000 soil points and an offset of 30, number 1036
        // is record 5. Where elements start at records 0, 3 and 6, the search finds 6 and steps
        // back to the owner at 3. This needs the elements sorted by FirstStressPoint.
        const int Record = StressPointGlobalID - 1 - Mesh.StressPointCount() - StressPointOffset(Type);
        if (Record >= 0 && Record < FKinds[Type].StressPointForces.RecordCount())
            return &*std::prev(
                std::ranges::upper_bound(Items(Type), Record, {}, &TStructure::FirstStressPoint));
    }
    return nullptr;
}

TStructureStressPoint TStructureStressPoint::Find(const TMesh& Mesh, const TStructureList& List, int GlobalID)
{
    const TStructure* Owner = List.GetStructuresUsingStressPoint(Mesh, GlobalID);
    if (!Owner)
        return {};
    // The local index is the distance from the owner's point 0: in the example above 1036 - 1034 =
    // 2.
    return {Mesh, List, *Owner, GlobalID - TStructureStressPoint(Mesh, List, *Owner, 0).GlobalID()};
}

TStructureStressPoint TStructureStressPoint::Find(const TMesh& Mesh, const TStructureList& List,
                                                  const TStructure& Structure, int ID)
{
    // Relies on the numbers within an element being consecutive.
    const int First = Structure.StressPointID(0);
    if (ID < First || ID - First >= Structure.NrStressPoints())
        return {};
    return {Mesh, List, Structure, ID - First};
}

int TStructureStressPoint::GlobalID() const
{
    const TStructure& Owner = Structure();
    return FMesh->StressPointCount() + FList->StressPointOffset(Owner.StructureType()) +
           Owner.FirstStressPoint + FLocal + 1;
}

TShapeArray TStructureStressPoint::NodeWeights() const
{
    return ShapeAtStressPoint(Structure(), FLocal);
}

// --- Values

void TStructureList::ExtrapolateToNodes(TStructureType Type, TForceField Field)
{
    TStructureKind& Kind = FKinds[Type];
    const std::span<const TLocalPos> Points =
        Kind.Items.empty() ? std::span<const TLocalPos>() : StressPointsOf(Kind.Items.front().Class);
    const std::span<const double> Known = Kind.StressPointForces.Field(Field);
    if (Points.empty() || Known.empty())
        return;

    // The elements of a kind are alike in a 3D model.
    const TStructure& Sample = Kind.Items.front();
    // The weights depend on local positions alone, so one set per node serves the whole kind.
    std::vector<TPointWeights> WeightsOfNode;
    for (int Local = 0; Local < Sample.TotalNodeCount(); ++Local)
        WeightsOfNode.push_back(ExtrapolationWeights(Points, Sample.ShapeData()->Locations[Local]));

    const std::span<double> Values = Kind.Forces.Edit(Field);
    for (const TStructure& Structure : Kind.Items)
        for (std::size_t Local = 0; Local < WeightsOfNode.size(); ++Local)
            Values[Structure.FirstForces + Local] =
                std::inner_product(WeightsOfNode[Local].begin(), WeightsOfNode[Local].begin() + Points.size(),
                                   Known.begin() + Structure.FirstStressPoint, 0.);
}
