#include "builders/structures/StructureHits.h"

#include "storage/quantities/QuantityFacts.h"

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

TNearestPlace NearestPlace(const TStructurePlot& Plot, const TStructure& Structure,
                           const TStructurePositions& At, const TSvkPoint& Picked)
{
    return TNearestPlace::On(Structure, {At.begin(), At.end()}, Plot.IsArea(Structure), Picked);
}

TLocalPos LocalPosition(const TStructurePlot& Plot, const TStructure& Structure, const TSvkPoint& Picked)
{
    const TNearestPlace InPlace = NearestPlace(Plot, Structure, Plot.Positions(Structure), Picked);
    if (!IsDeformationPlot(Plot.Context.DisplayManager.PlotType()))
        return InPlace.Local;
    // Where both coincide, the structure lies on top of the displaced one.
    const TNearestPlace Displaced = NearestPlace(Plot, Structure, Plot.VectorPositions(Structure), Picked);
    const double Rounding = 1e-6 * Plot.Context.Mesh.Bounds().Diagonal();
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

void CompleteStructureHit(const TStructurePlot& Plot, THitData& Hit)
{
    if (Hit.ComponentType == esNode && Hit.Node) {
        // Prefer an active structure: the others have no results. Then the one under the mouse.
        const auto Rank = [&, UnderMouse = Hit.Structure](const TStructure* Structure) {
            return Structure ? 1 + 2 * Structure->Enabled + (Structure == UnderMouse) : 0;
        };
        const TStructure* Best = nullptr;
        for (const TStructure& Structure : Plot.VisibleStructures())
            if (LocalIndexOf(Structure, Hit.Node.Index()) >= 0 && Rank(&Structure) > Rank(Best))
                Best = &Structure;
        Hit.Structure = Best;
        Hit.SoilElem = {};
    } else if (Hit.StructureStressPoint)
        Hit.Structure = &Hit.StructureStressPoint.Structure();

    if (Hit.Structure) {
        Hit.Local = LocalPosition(Plot, *Hit.Structure, Hit.Location);
        Hit.Normal = DiagramNormal(Plot, *Hit.Structure, Hit.Local);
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
    if (IsMotion(FactsOf(Quantity).DrawnAs))
        return Query.Value(TResultEntity::Node(Node));
    return Query.Value(
        TResultEntity::StructureNode(Hit.Structure->GlobalID, LocalIndexOf(*Hit.Structure, Node)));
}
