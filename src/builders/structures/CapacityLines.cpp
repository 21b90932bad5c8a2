/*
 * Draws the limits of what structures can bear as dashed lines on both sides of them. The
 * structures with results are filtered, put in the order of their chains and handled one chain at
 * a time. For a chain, the capacity at each node is found in storage units, turned into display
 * units, compared with the plotted value and scaled to a distance from the node. The points at
 * that distance form paths, which are drawn once the whole chain has been looked at, since a
 * single node can decide for all of it.
 */
#include "builders/structures/CapacityLines.h"

#include "core/math/Math3D.h"
#include "materials/soil/SoilMaterial.h"
#include "model/MaterialLookup.h"
#include "model/structures/ChainOrder.h"

namespace {

// The part of the capacity above which a chain gets its lines: with a capacity of 200, a value of
// 171 brings them up and 170 does not.
constexpr double Threshold = 0.85;
constexpr TColor Black = 0;

bool HasCapacity(TStructureType Type, TContourType Quantity)
{
    const bool IsNormalForce = Quantity == ct2DNx || Quantity == ct2DNz;
    // The range test relies on the order of the enumerators: a quantity inserted between these two
    // would count as one with a capacity.
    return Type == fsInterface
               ? Quantity >= ctInterfaceShearStress && Quantity <= ctInterfaceRelativeShearStress
           : Type == fsPlate2D ? IsNormalForce || Quantity == ct2DM
                               : Type == fsGeoGrid2D && IsNormalForce;
}

// In storage units.
double StoredCapacity(const TPlotContext& Context, const TStructure& Structure, int Local)
{
    const TDataModel& Model = Context.DataModel;
    const TContourType Quantity = Context.DisplayManager.Quantity();
    // Reads another quantity at the same node, with the same smoothing as the plot and in storage
    // units, so that it can be set against the material's limits.
    const auto Result = [&](TContourType Other) {
        return TResultQuery(Context.ResultData, Other,
                            {.IsSmoothed = Context.DisplayManager.SmoothMode, .InStorageUnits = true})
            .Value(TResultEntity::StructureNode(Structure.GlobalID, Local));
    };
    // A relative stress is already a share of its maximum, so the limit is 1 whatever the
    // material.
    if (Quantity == ctInterfaceRelativeShearStress)
        return 1;
    if (Structure.StructureType() == fsInterface)
        return MaterialIsElastic(GetSoilMaterial(*Model.Materials, Structure.MaterialID))
                   ? 0
                   : Result(ctInterfaceTauMax);

    const TSvkMaterial* Material = Model.GetStructureMaterial(Structure);
    if (IsStructureMaterialElastic(Material))
        return 0;
    const auto Limit = [&](TMatPropKind Kind) { return Material->ValueIn(Model.GenInfo.StorageUnits, Kind); };
    if (Structure.StructureType() == fsGeoGrid2D)
        return Limit(ppNp1);
    // Moment and normal force share the capacity of a plate, so each limit is reduced by what the
    // other one uses at this node.
    return Quantity == ct2DM ? RemainingCapacity(Limit(ppMp), Result(ct2DNx), Limit(ppNp))
                             : RemainingCapacity(Limit(ppNp), Result(ct2DM), Limit(ppMp));
}

// The dashes run on from node to node: on a fine mesh they are longer than its elements.
void DrawDashes(const TPlotContext& Context, std::span<const TSvkPoint> Path)
{
    // A dash takes 1 of 1.6 parts of a period and the gap the other 0.6.
    const double Dash = 0.01 * Context.MeshDiagonal(), Period = 1.6 * Dash;
    double Before = 0;
    for (std::size_t End = 1; End < Path.size(); ++End) {
        const TSvkPoint &A = Path[End - 1], &B = Path[End];
        const double Length = TSvkPoint::Distance(A, B);
        // Starts at or before A, so that a dash cut off at the last node is finished here. With a
        // dash of 1, a period of 1.6 and 2 behind us, Start is -0.4: the last segment drew 1.6 to
        // 2, this one draws 0 to 0.6. A segment without length draws nothing, as From < To fails
        // before the division.
        for (double Start = -std::fmod(Before, Period); Start < Length; Start += Period)
            if (const double From = std::max(Start, 0.), To = std::min(Start + Dash, Length); From < To)
                Context.PlotData.AddLine(TMath3D::Interpolate(A, B, From / Length),
                                         TMath3D::Interpolate(A, B, To / Length), layerGeo,
                                         {.Color = Black, .Width = 1});
        Before += Length;
    }
}

// The lines on both sides of a chain, if any of its nodes has used up most of its capacity.
void DrawCapacityOf(const TStructurePlot& Plot, std::span<const TChainElement> Chain)
{
    const TPlotContext& Context = Plot.Context;
    const double UnitFactor = Context.DisplayedQuantity().UnitFactor();
    std::vector<std::array<std::vector<TSvkPoint>, 2>> Paths;
    bool HasAny = false, IsNearlyUsedUp = false;
    for (const TChainElement& Element : Chain) {
        const TStructure& Structure = *Element.Structure;
        // The first element of a chain has to start a path, as the points below go to the last one
        // in the list.
        if (Element.StartsPath)
            Paths.emplace_back();
        for (int Place = 0; Place < Structure.NodeCount; ++Place) {
            // A reversed element is walked from its last node, so that the path runs on without
            // jumping back.
            const int Local = Element.IsReversed ? Structure.NodeCount - 1 - Place : Place;
            const double Capacity = UnitFactor * std::abs(StoredCapacity(Context, Structure, Local));
            HasAny = HasAny || Capacity > 0;
            // Where the capacity is 0, any value other than 0 passes this test, which is why
            // HasAny is kept apart.
            IsNearlyUsedUp = IsNearlyUsedUp || std::abs(Plot.Value(Structure, Local)) > Threshold * Capacity;
            // An offset that is not finite ends the path here, which leaves a gap instead of a
            // line across the node.
            const TSvkPoint At = Plot.NodePosition(Structure, Structure.Nodes[Local]),
                            Offset = Context.DisplayManager.ScaleValue(Capacity) *
                                     Plot.Direction(Structure, Local);
            if (!Offset.IsFinite())
                Paths.emplace_back();
            else {
                Paths.back()[0].push_back(At + Offset);
                Paths.back()[1].push_back(At - Offset);
            }
        }
    }
    if (!HasAny || !IsNearlyUsedUp)
        return;
    // Paths with fewer than two points, such as those left by a gap at the end, draw nothing.
    for (const auto& Sides : Paths)
        for (const std::vector<TSvkPoint>& Path : Sides)
            DrawDashes(Context, Path);
}

} // namespace

double RemainingCapacity(double Capacity, double OtherForce, double OtherCapacity)
{
    // With a capacity of 100 and an other force of 50 out of 200, 75 is left. An other force of
    // 250 gives 0 and not a negative capacity.
    return OtherCapacity <= 1e-12 ? Capacity
                                  : Capacity * std::max(0.0, 1 - std::abs(OtherForce) / OtherCapacity);
}

void DrawCapacityLines(const TStructurePlot& Plot)
{
    const TDisplayManager& Display = Plot.Context.DisplayManager;
    if (IsEnvelopePlot(Display.PlotType()))
        return;
    std::vector<const TStructure*> Structures;
    for (const TStructure& Structure : Plot.StructuresWithResults())
        if (HasCapacity(Structure.StructureType(), Display.Quantity()))
            Structures.push_back(&Structure);
    const std::vector<TChainElement> Elements = InOrderOfChains(Plot.Context.Mesh, std::move(Structures));
    // The type is compared along with the number, so that a plate and a geogrid of the same chain
    // number stay apart. Only neighbours in the list are joined, which needs the elements sorted
    // by chain.
    const auto AreOfOneChain = [](const TChainElement& A, const TChainElement& B) {
        return A.Structure->StructureType() == B.Structure->StructureType() &&
               A.Structure->ChainNo == B.Structure->ChainNo;
    };
    // The first element always matches itself, so no chain is empty and the loop moves on.
    for (auto First = Elements.begin(); First != Elements.end();) {
        const auto End = std::find_if_not(
            First, Elements.end(), [&](const TChainElement& Other) { return AreOfOneChain(*First, Other); });
        DrawCapacityOf(Plot, {First, End});
        First = End;
    }
}
