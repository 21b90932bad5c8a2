#include "builders/structures/StructureHits.h"

#include "storage/quantities/QuantityRuns.h"

namespace {

bool IsOnStructure(const THitData& Hit)
{
    return Hit.Structure && T3DElemSide{.Side = Hit.ComponentType}.IsStructure();
}

// On either side; -1 if the structure does not have the node.
int LocalIndexOf(const TStructure& Structure, int Node)
{
    for (int Local = 0; Local < Structure.NodeCount; ++Local)
        if (Structure.Nodes[Local] == Node || Structure.NodeW(Local) == Node)
            return Local;
    return -1;
}

void TryFace(TNearestPlace& Nearest, const TSvkPoint& Picked, const TStructurePositions& At,
             const TFaceNodes& Face, const TShapeData& Shape)
{
    const TSvkPoint Normal = TSvkPoint::CrossProd(At[Face[1]] - At[Face[0]], At[Face[2]] - At[Face[0]]);
    TSvkPoint Projected;
    TLocalPos Local;
    bool IsInside = true;
    for (int Corner = 0; Corner < 3; ++Corner) {
        const int Own = Face[Corner], Next = Face[(Corner + 1) % 3], Last = Face[(Corner + 2) % 3];
        const double Weight =
            TSvkPoint::InProd(Normal, TSvkPoint::CrossProd(At[Next] - Picked, At[Last] - Picked)) /
            Normal.GetSquaredLength();
        IsInside = IsInside && Weight >= 0;
        Projected += Weight * At[Own];
        Local = Local + Weight * Shape.Locations[Own];
        Nearest.Try(Picked, At[Own], Shape.Locations[Own], At[Next], Shape.Locations[Next]);
    }
    if (IsInside)
        Nearest.Try(Picked, Projected, Local);
}

TNearestPlace NearestPlace(const TStructurePlot& Plot, const TStructure& Structure,
                           const TStructurePositions& At, const TSvkPoint& Picked)
{
    TNearestPlace Nearest;
    if (Plot.IsArea(Structure)) {
        for (const TFaceNodes& Face : Structure.ShapeData()->Faces)
            TryFace(Nearest, Picked, At, Face, *Structure.ShapeData());
        return Nearest;
    }
    const double Step = 1.0 / (At.Count() - 1);
    for (int End = 1; End < At.Count(); ++End)
        Nearest.Try(Picked, At[End - 1], {(End - 1) * Step}, At[End], {End * Step});
    return Nearest;
}

TLocalPos LocalPosition(const TStructurePlot& Plot, const TStructure& Structure, const TSvkPoint& Picked)
{
    const TNearestPlace InPlace = NearestPlace(Plot, Structure, Plot.Positions(Structure), Picked);
    if (!IsDeformationPlot(Plot.Context.DisplayManager.PlotType()))
        return InPlace.Local;
    // Where both coincide, the structure lies on top of the displaced one.
    const TNearestPlace Displaced = NearestPlace(Plot, Structure, Plot.VectorPositions(Structure), Picked);
    const double Rounding = 1e-6 * Plot.Context.MeshDiagonal();
    return Displaced.Distance + Rounding < InPlace.Distance ? Displaced.Local : InPlace.Local;
}

// The ruler stands on it, so it points the way of the diagram: for the stresses of an interface out of its
// soil.
TSvkPoint DiagramNormal(const TStructurePlot& Plot, const TStructure& Structure, const TLocalPos& Local)
{
    const TSvkPoint Direction = Plot.Direction(Structure, Structure.NodeCount / 2);
    if (!Plot.IsArea(Structure) && !Structure.LocalCoords.IsCircle)
        return Direction;
    const TSvkPoint Normal = Structure.NormalAt(Plot.Context.Mesh, Local);
    return TSvkPoint::InProd(Normal, Direction) < 0 ? -Normal : Normal;
}

} // namespace

void TNearestPlace::Try(const TSvkPoint& Picked, const TSvkPoint& At, const TLocalPos& LocalAt)
{
    if (const double Away = TSvkPoint::Distance(Picked, At); Away < Distance)
        *this = {LocalAt, Away};
}

void TNearestPlace::Try(const TSvkPoint& Picked, const TSvkPoint& A, const TLocalPos& LocalA,
                        const TSvkPoint& B, const TLocalPos& LocalB)
{
    const TSvkPoint Along = B - A;
    const double Share =
        A == B ? 0 : std::clamp(TSvkPoint::InProd(Picked - A, Along) / Along.GetSquaredLength(), 0.0, 1.0);
    Try(Picked, A + Share * Along, (1 - Share) * LocalA + Share * LocalB);
}

void CompleteStructureHit(const TStructurePlot& Plot, THitData& Hit)
{
    if (Hit.ComponentType == esNode && Hit.Node) {
        // Prefer an active structure: the others have no results.
        Hit.Structure = nullptr;
        for (const TStructure& Structure : Plot.Structures())
            if (LocalIndexOf(Structure, Hit.Node.Index()) >= 0 &&
                (Structure.Enabled || !Hit.Structure || !Hit.Structure->Enabled))
                Hit.Structure = &Structure;
    } else if (IsOnStructure(Hit)) {
        const TStructure& Structure = *Hit.Structure;
        Hit.Local = LocalPosition(Plot, Structure, Hit.Location);
        Hit.Normal = DiagramNormal(Plot, Structure, Hit.Local);
    }
}

double StructureValueAtHit(const TPlotContext& Context, TContourType Quantity, const THitData& Hit)
{
    const TResultQuery Query(Context.ResultData, Quantity, Context.DisplayManager.QueryOptions());
    if (IsOnStructure(Hit))
        return Query.ValueAt(TResultEntity::StructureElement(Hit.Structure->GlobalID), Hit.Local);
    if (Hit.ComponentType != esNode || !Hit.Node || !Hit.Structure)
        return NAN;
    // The two sides of an interface share their stresses, but each has its own movement.
    const int Node = Hit.Node.Index();
    if (IsIn(Quantity, {{ctUx, ctAtot}, {ctAgx, ctAgtot}, {ctSPUx, ctSPUtot}}))
        return Query.Value(TResultEntity::Node(Node));
    return Query.Value(
        TResultEntity::StructureNode(Hit.Structure->GlobalID, LocalIndexOf(*Hit.Structure, Node)));
}
