#include "builders/structures/CapacityLines.h"

#include "materials/soil/SoilMaterial.h"
#include "model/MaterialLookup.h"

namespace {

constexpr double Threshold = 0.85;
constexpr TColor Black = 0;

bool HasCapacity(TStructureType Type, TContourType Quantity)
{
    const bool IsNormalForce = Quantity == ct2DNx || Quantity == ct2DNz;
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
    const auto Result = [&](TContourType Other) {
        return TResultQuery(Context.ResultData, Other,
                            {.IsSmoothed = Context.DisplayManager.SmoothMode, .InStorageUnits = true})
            .Value(TResultEntity::StructureNode(Structure.GlobalID, Local));
    };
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
    return Quantity == ct2DM ? RemainingCapacity(Limit(ppMp), Result(ct2DNx), Limit(ppNp))
                             : RemainingCapacity(Limit(ppNp), Result(ct2DM), Limit(ppMp));
}

void DrawCapacityOf(const TStructurePlot& Plot, const TStructure& Structure)
{
    const TPlotContext& Context = Plot.Context;
    const double UnitFactor = Context.DisplayedQuantity().UnitFactor();
    TStructurePositions Offsets;
    bool IsNearlyUsedUp = false;
    for (int Local = 0; Local < Structure.NodeCount; ++Local) {
        const double Capacity = UnitFactor * std::abs(StoredCapacity(Context, Structure, Local));
        IsNearlyUsedUp = IsNearlyUsedUp || std::abs(Plot.Value(Structure, Local)) > Threshold * Capacity;
        Offsets.Add(Context.DisplayManager.ScaleValue(Capacity) * Plot.Direction(Structure, Local));
    }
    if (!IsNearlyUsedUp)
        return;
    const TStructurePositions At = Plot.Positions(Structure);
    for (int End = 1; End < Offsets.Count(); ++End)
        if (Offsets[End - 1].IsFinite() && Offsets[End].IsFinite())
            for (const double Side : {1, -1})
                Context.PlotData.AddLine(At[End - 1] + Side * Offsets[End - 1], At[End] + Side * Offsets[End],
                                         Black, Qt::DashLine, 1, layerGeo);
}

} // namespace

double RemainingCapacity(double Capacity, double OtherForce, double OtherCapacity)
{
    return OtherCapacity <= 1e-12 ? Capacity
                                  : Capacity * std::max(0.0, 1 - std::abs(OtherForce) / OtherCapacity);
}

void DrawCapacityLines(const TStructurePlot& Plot)
{
    const TDisplayManager& Display = Plot.Context.DisplayManager;
    if (IsEnvelopePlot(Display.PlotType()))
        return;
    for (const TStructure& Structure : Plot.VisibleStructures())
        if (Structure.Enabled && HasCapacity(Structure.StructureType(), Display.Quantity()))
            DrawCapacityOf(Plot, Structure);
}
