#include "builders/structures/StructureLines.h"

#include "core/text/MarkupText.h"
#include "entities/selection/PickedItems.h"

#include <set>

namespace {

constexpr double PipeWidth2D = 3;

auto VisibleLines(const TStructurePlot& Plot)
{
    return Plot.VisibleStructures() |
           std::views::filter([&Plot](const TStructure& Structure) { return !Plot.IsArea(Structure); });
}

void DrawLine(const TStructurePlot& Plot, const TStructure& Structure, const TStructurePositions& At,
              TColor Color)
{
    DrawPipes(Plot.Context, At, Color, Plot.Is3D ? StructurePipeWidth : PipeWidth2D, Structure);
}

// The arrow is as long as the diagram would draw that force.
void DrawFootForce(const TStructurePlot& Plot, const TStructure& Pile, const TStructureFootData& Foot)
{
    const TPlotContext& Context = Plot.Context;
    const int Node =
        Plot.Is3D && Pile.LastChainNode >= 0 ? Pile.LastChainNode : Context.Mesh.FindNode(Foot.NodeNo);
    if (Node < 0 || !std::isfinite(Foot.FNValue) || std::abs(Foot.FNValue) <= 1e-10)
        return;
    const double Force = Foot.FNValue * Context.DisplayedQuantity().UnitFactor();
    const TSvkPoint Head = Context.Deformation.GetNodePosition(Node);
    const TSvkPoint Tail =
        Head + (Plot.Is3D ? 1 : -1) * Context.DisplayManager.ScaleValue(Force) * Pile.LocalCoords.Axis1;
    TPlotRec& Arrow = Context.PlotData.AddArrow(Tail, Head, Context.Color(clFootForces), StructureArrowWidth,
                                                layerAboveStructures);
    TPlotRec& Label = Context.PlotData.AddText(
        Tail,
        FloatToMarkupText(4, Force) + u' ' + GetUnit(Context.DataModel, Context.DisplayManager.Quantity()),
        Qt::AlignLeft | Qt::AlignVCenter, {.Size = 10, .Bold = true}, Context.Color(clFootForcesText),
        Context.Color(clFootForcesBg), false, layerAboveStructures);
    // In 3D the tail of a compressive force lies inside the pile, which would hide the arrow and the minus
    // sign.
    Arrow.IsDepthSensitive = Label.IsDepthSensitive = !Plot.Is3D;
}

} // namespace

void DrawLineStructures(const TStructurePlot& Plot)
{
    for (const TStructure& Structure : VisibleLines(Plot))
        DrawLine(Plot, Structure, Plot.Positions(Structure), GetStructureColor(Plot.Context, Structure));
}

void DrawLineDiagrams(const TStructurePlot& Plot)
{
    const TPlotType PlotType = Plot.Context.DisplayManager.PlotType();
    TDistributionDrawer Drawer(Plot.Context);
    for (const TStructure& Structure : VisibleLines(Plot)) {
        if (Plot.SkipsResults(Structure))
            continue;
        const T3DElemSide Item = Plot.Is3D ? T3DElemSide() : CreateDummyStructuralElementSide(Structure);
        for (int End = 1; End < Structure.NodeCount; ++End) {
            const TDiagramEnd A = Plot.DiagramEnd(Structure, End - 1), B = Plot.DiagramEnd(Structure, End);
            DrawDiagramSegment(Drawer, PlotType, A, B, Item);
            if (IsEnvelopePlot(PlotType))
                Drawer.DrawDistributionLine(A, B);
        }
    }
}

void DrawLineDeformations(const TStructurePlot& Plot)
{
    for (const TStructure& Structure : VisibleLines(Plot))
        DrawLine(Plot, Structure, Plot.VectorPositions(Structure),
                 GetStructurePaleColor(Plot.Context, Structure));
    DrawLineArrows(Plot, clDeformationsDirections);
}

void DrawLineArrows(const TStructurePlot& Plot, TColorIndex Color)
{
    for (const TStructure& Structure : VisibleLines(Plot))
        DrawDisplacementArrows(Plot.Context, Plot.Positions(Structure), Plot.VectorPositions(Structure),
                               Color);
}

void DrawFootForces(const TStructurePlot& Plot)
{
    if (Plot.Context.DisplayManager.Quantity() != (Plot.Is3D ? ctLinearStructureN : ct2DNx))
        return;
    std::set<int> Chains;
    for (const TStructure& Pile : Plot.EnabledStructures())
        if (Pile.StructureType() == (Plot.Is3D ? fsEmbeddedPile : fsEmbeddedPileRow) &&
            Chains.insert(Pile.ChainNo).second)
            if (const auto* Foot =
                    TEmbeddedPileFeet::Find(Plot.Context.DataModel.EmbeddedPileFeet.Forces, Pile.ChainNo))
                DrawFootForce(Plot, Pile, *Foot);
}
