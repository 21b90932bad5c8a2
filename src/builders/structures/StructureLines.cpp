/*
 * Draws structures that are lines as pipes and adds diagrams, displaced copies, arrows and foot
 * forces to them. Each function is a separate pass over the structures that Plot.IsArea rejects,
 * except DrawFootForces, which goes through the structures with results. Positions, directions and
 * values come from the TStructurePlot, and the drawing itself is mostly left to the shared diagram
 * functions. Only the foot forces need memory between structures, to keep their labels apart and
 * to draw each pile once.
 */
#include "builders/structures/StructureLines.h"

#include "core/text/MarkupText.h"
#include "entities/selection/PickedItems.h"
#include "results/SoilResultPoint.h"

#include <set>

namespace {

constexpr double PipeWidth2D = 3;

// The view is lazy and refers to Plot, so it must not outlive it.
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

// The forces at the feet of piles, with a label each.
class TFootForceDrawer
{
public:
    explicit TFootForceDrawer(const TStructurePlot& Plot) : FPlot(Plot), FContext(Plot.Context) {}

    // The arrow is as long as the diagram would draw that force.
    void Draw(const TStructure& Pile, const TStructureFootData& Foot)
    {
        // In 3D the last node of the chain is preferred. If that is negative, and in 2D, the node
        // is looked up by the number stored with the force.
        const int Node =
            FPlot.Is3D && Pile.LastChainNode >= 0 ? Pile.LastChainNode : FContext.Mesh.FindNode(Foot.NodeNo);
        // The force is compared before conversion to display units, so the choice of units does
        // not change which piles get an arrow. NaN is rejected separately, because its comparison
        // with the limit would be false.
        if (Node < 0 || !std::isfinite(Foot.FNValue) ||
            std::abs(Foot.FNValue) <= NegligibleForce(FContext.DataModel))
            return;
        const double Force = Foot.FNValue * FContext.DisplayedQuantity().UnitFactor();
        const TSvkPoint Head = FContext.Deformation.GetNodePosition(Node);
        // Axis1 is taken in opposite senses in 3D and 2D. Both the arrow and its label depend on
        // this sign.
        const TSvkPoint Along = (FPlot.Is3D ? 1 : -1) * Pile.LocalCoords.Axis1;
        const TSvkPoint Offset = FContext.DisplayManager.ScaleValue(Force) * Along;
        // The arrow's tip is at the foot and its tail at the offset, so a change of sign moves the
        // tail to the other side of the foot.
        TPlotRec& Arrow =
            FContext.PlotData.AddArrow(Head + Offset, Head, layerAboveStructures,
                                       {.Color = FContext.Color(clFootForces), .Width = StructureArrowWidth});
        TPlotRec& Label =
            FContext.PlotData.AddText(FreePlaceFor(Head + Offset, std::copysign(1.0, Force) * Along),
                                      FloatToMarkupText(4, Force) + u' ' +
                                          GetUnit(FContext.DataModel, FContext.DisplayManager.Quantity()),
                                      layerAboveStructures,
                                      {.Color = FContext.Color(clFootForcesText),
                                       .Background = FContext.Color(clFootForcesBg),
                                       .Font = {.Size = 10, .Bold = true},
                                       .Alignment = Qt::AlignLeft | Qt::AlignVCenter});
        // In 3D the tail of a compressive force lies inside the pile, which would hide the arrow and the
        // minus sign.
        Arrow.IsDepthSensitive = Label.IsDepthSensitive = !FPlot.Is3D;
    }

private:
    // At the arrow's tail or, as a label is much wider than high, farther out than those of near piles.
    TSvkPoint FreePlaceFor(TSvkPoint Place, const TSvkPoint& Outwards)
    {
        // With a mesh diagonal of 50, Height is 1 and Width 6: a label blocks places less than
        // 0.99 away along Outwards and less than 6 sideways.
        const double Height = 0.02 * FContext.MeshDiagonal(), Width = 6 * Height;
        const auto IsTaken = [&](const TSvkPoint& Other) {
            const TSvkPoint Distance = Other - Place;
            const double Along = TSvkPoint::InProd(Distance, Outwards);
            return std::abs(Along) < 0.99 * Height && (Distance - Along * Outwards).GetLength() < Width;
        };
        const bool HasDirection = Outwards.GetLength() > 0.5; // a pile without length has no axis
        // A step of one Height exceeds the 0.99 limit, so a label at the very same place is
        // cleared in one step despite rounding. Each step goes the same way, so the search ends.
        // With a zero Outwards the place would never move and the loop would not end, hence
        // HasDirection.
        while (HasDirection && std::ranges::any_of(FLabels, IsTaken))
            Place += Height * Outwards;
        // Later piles are tested against this place, so one drawer has to serve all piles of a
        // plot.
        FLabels.push_back(Place);
        return Place;
    }

    const TStructurePlot& FPlot;
    const TPlotContext& FContext;
    std::vector<TSvkPoint> FLabels;
};

} // namespace

void DrawLineStructures(const TStructurePlot& Plot)
{
    // What holds for a whole element, such as its length.
    const bool IsShaded = Plot.Context.DisplayManager.PlotType() == ptShadings;
    for (const TStructure& Structure : VisibleLines(Plot)) {
        // In a shading the value at local node 0 stands for the whole element.
        DrawLine(Plot, Structure, Plot.Positions(Structure),
                 IsShaded ? Plot.Context.Legend.GetValueColor(Plot.Value(Structure, 0),
                                                              GetColorOutsideLegend(Plot.Context, Structure))
                          : GetStructureColor(Plot.Context, Structure));
    }
}

void DrawLineDiagrams(const TStructurePlot& Plot)
{
    const TPlotType PlotType = Plot.Context.DisplayManager.PlotType();
    // DrawLineStructures has already put these values into the colour of the pipes.
    if (PlotType == ptShadings)
        return;
    TDistributionDrawer Drawer(Plot.Context);
    for (const TStructure& Structure : VisibleLines(Plot)) {
        if (Plot.SkipsResults(Structure))
            continue;
        const T3DElemSide Item = Plot.Is3D ? T3DElemSide() : CreateDummyStructuralElementSide(Structure);
        // Five nodes give four segments, and a single node gives none. Neighbouring segments
        // compute their common end from the same node, so they join.
        for (int End = 1; End < Structure.NodeCount; ++End) {
            const TDiagramEnd A = Plot.DiagramEnd(Structure, End - 1), B = Plot.DiagramEnd(Structure, End);
            DrawDiagramSegment(Drawer, PlotType, A, B, Item);
            // The envelope shows only the extremes, so the value of the current step is added as a
            // line over it.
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
    // Shared by all structures, so that arrows on one also leave room for those on its neighbours.
    TSpacing Spacing(Plot.Context.MeshDiagonal());
    for (const TStructure& Structure : VisibleLines(Plot))
        DrawDisplacementArrows(Plot.Context, Plot.Positions(Structure), Plot.VectorPositions(Structure),
                               Color, Spacing);
}

void DrawFootForces(const TStructurePlot& Plot)
{
    // The foot force is an axial force and uses the scale and unit of the displayed quantity, so
    // it fits no other diagram.
    if (Plot.Context.DisplayManager.Quantity() != (Plot.Is3D ? ctLinearStructureN : ct2DNx))
        return;
    TFootForceDrawer Drawer(Plot);
    std::set<int> Chains;
    // A pile consists of several elements with one ChainNo. insert reports success for the first
    // of them only, so a chain of three gets one arrow, along the axis of that first element. The
    // type is tested before, or another structure could use up the number.
    for (const TStructure& Pile : Plot.StructuresWithResults())
        if (Pile.StructureType() == (Plot.Is3D ? fsEmbeddedPile : fsEmbeddedPileRow) &&
            Chains.insert(Pile.ChainNo).second)
            if (const auto* Foot =
                    TEmbeddedPileFeet::Find(Plot.Context.DataModel.EmbeddedPileFeet.Forces, Pile.ChainNo))
                Drawer.Draw(Pile, *Foot);
}
