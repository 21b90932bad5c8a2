/*
 * Finds the smallest and largest result in a structures view and where they lie, collects the
 * values and marks the two extremes in the scene. Values at nodes come through ForEachResultNode,
 * so the range and the collected values leave out the same structures. FindStructureRange comes
 * first: the places it records tell DrawMinMaxIndicators where to write.
 */
#include "builders/structures/StructureRange.h"

namespace {

void Add(TStructureRange& Extremes, double Value, const TStructure& Structure, const TResultEntity& Place,
         int Number)
{
    // The copy must be taken before Widen changes the range, since the comparison tells whether
    // this value set a new extreme. Of equal values the first keeps its place: in 3, 5, 5 the
    // largest stays at the second.
    const TDisplayedRange Before = Extremes.Range;
    Widen(Extremes.Range, Value, Number, Structure.ID);
    if (Extremes.Range.MinValue < Before.MinValue)
        Extremes.Min = Place;
    if (Extremes.Range.MaxValue > Before.MaxValue)
        Extremes.Max = Place;
}

template <typename F> void ForEachResultNode(const TStructurePlot& Plot, F Visit)
{
    for (const TStructure& Structure : Plot.StructuresWithResults())
        if (!Plot.SkipsResults(Structure))
            for (int Local = 0; Local < Structure.NodeCount; ++Local)
                Visit(Structure, Local);
}

TStructureRange FindStressPointRange(const TStructurePlot& Plot)
{
    const TResultQuery Quantity = Plot.Context.DisplayedQuantity();
    TStructureRange Extremes;
    for (const TStructure& Structure : Plot.StructuresWithResults())
        for (int Local = 0; Local < Structure.NrStressPoints(); ++Local) {
            const auto Place = TResultEntity::StructureStressPoint(Structure.GlobalID, Local);
            Add(Extremes, Quantity.Value(Place), Structure, Place, Structure.StressPointID(Local));
        }
    return Extremes;
}

void DrawIndicator(const TStructurePlot& Plot, const TResultEntity& Place, const QString& Text, int Size)
{
    const TPlotContext& Context = Plot.Context;
    const TStructure* Structure = Context.DataModel.Structures.Find(Place.Element);
    // An extreme at a stress point gets no sign, because the offsets are defined at structure
    // nodes. The structure is looked up again by id and may be absent or hidden.
    if (Place.Kind != nspStructureNode || !Structure || !Context.IsVisible(*Structure))
        return;
    const TSvkPoint Offset = IsDeformationPlot(Context.DisplayManager.PlotType())
                                 ? Plot.VectorOffset(*Structure, Place.Local)
                                 : Plot.ValueOffset(*Structure, Place.Local);
    // Written as a negation so that NaN, the offset of a node without a value, also ends here. It
    // also keeps a zero vector from being normalized below.
    if (!(Offset.GetLength() > 1e-10))
        return;
    const TSvkPoint Tip = Plot.NodePosition(*Structure, Structure->Nodes[Place.Local]) + Offset;
    // The gap is a fixed share of the mesh: with a diagonal of 100, the text stands 0.5 beyond the
    // tip.
    Context.PlotData.AddText(Tip + 0.005 * Context.MeshDiagonal() * Offset.Normalized(), Text,
                             layerStructures,
                             {.Color = Context.Color(clMinMaxSymbol),
                              .Background = Context.Color(clMinMaxBg),
                              .IsTransparent = true,
                              .Font = {.Size = Size, .Bold = true}});
}

} // namespace

TStructureRange FindStructureRange(const TStructurePlot& Plot)
{
    const TPlotType PlotType = Plot.Context.DisplayManager.PlotType();
    if (PlotType == ptStressPointColoring)
        return FindStressPointRange(Plot);

    TStructureRange Extremes;
    ForEachResultNode(Plot, [&](const TStructure& Structure, int Local) {
        const auto AddHere = [&](double Value) {
            Add(Extremes, Value, Structure, TResultEntity::StructureNode(Structure.GlobalID, Local),
                Structure.Nodes[Local] + 1);
        };
        // An envelope has two values per node, and both widen the same range: -20 and 35 at one
        // node give -20 to 35. A node whose lower value is not finite adds neither.
        if (!IsEnvelopePlot(PlotType))
            AddHere(Plot.Value(Structure, Local));
        else if (const TDiagramEnd End = Plot.DiagramEnd(Structure, Local); std::isfinite(End.Min)) {
            AddHere(End.Min);
            AddHere(End.Max);
        }
    });
    return Extremes;
}

std::vector<double> CollectStructureValues(const TStructurePlot& Plot)
{
    std::vector<double> Values;
    ForEachResultNode(Plot, [&](const TStructure& Structure, int Local) {
        if (const double Value = Plot.Value(Structure, Local); std::isfinite(Value))
            Values.push_back(Value);
    });
    return Values;
}

void DrawMinMaxIndicators(const TStructurePlot& Plot, const TStructureRange& Extremes)
{
    DrawIndicator(Plot, Extremes.Min, QStringLiteral("-"), 14);
    DrawIndicator(Plot, Extremes.Max, QStringLiteral("+"), 12);
}
