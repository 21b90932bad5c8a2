#pragma once

#include "builders/drawers/Structures.h"
#include "builders/structures/Diagrams.h"
#include "builders/structures/ViewStructures.h"

// Where a structures view draws its structures and their results, in 2D and 3D. Like the context, it serves
// one stage and is not kept. Local is the index of a node in its structure. Thread-safe.
class TStructurePlot
{
public:
    TStructurePlot(const TPlotContext& Context, const TViewStructures& View);

    const TPlotContext& Context;
    const TViewStructures& View;
    const bool Is3D;

    // ---- The structures of the view, in their order ----
    auto Structures() const { return View.In(Context.DataModel.Structures); }
    auto VisibleStructures() const
    {
        return Structures() | std::views::filter([this](const TStructure& Structure) {
                   return Context.IsVisible(Structure);
               });
    }
    // What counts: a hidden structure gives no result, not even the largest.
    auto StructuresWithResults() const
    {
        return VisibleStructures() |
               std::views::filter([](const TStructure& Structure) { return Structure.Enabled; });
    }
    // Drawn with faces; the interfaces of a 2D model are lines.
    bool IsArea(const TStructure& Structure) const
    {
        return Is3D && IsAreaStructureType(Structure.StructureType());
    }

    // ---- Values of the displayed quantity, in display units ----
    // NaN in a disabled structure: what its nodes have is the soil's, and its forces would read as zeros.
    double Value(const TStructure& Structure, int Local) const;
    // Elastic soil holds a pile without limit, so its tractions there mean nothing.
    bool SkipsResults(const TStructure& Structure) const;

    // ---- Positions ----
    // Of the structure itself; in a plot of displacements, before them. Interfaces are drawn beside what they
    // lie on.
    TSvkPoint NodePosition(const TStructure& Structure, int Node) const;
    TStructurePositions Positions(const TStructure& Structure) const;
    // The unit vector along which a positive value is drawn.
    TSvkPoint Direction(const TStructure& Structure, int Local) const;
    // From the structure to the displaced node, or to the diagram. The first is zero without a value, the
    // second NaN.
    TSvkPoint VectorOffset(const TStructure& Structure, int Local) const;
    TSvkPoint ValueOffset(const TStructure& Structure, int Local) const;
    TStructurePositions VectorPositions(const TStructure& Structure) const;
    TStructurePositions ValuePositions(const TStructure& Structure) const;
    TDiagramEnd DiagramEnd(const TStructure& Structure, int Local) const;

private:
    TSvkPoint PlaceNow(const TStructure& Structure, int Node) const;
    TSvkPoint Direction3D(const TStructure& Structure) const;

    const TResultQuery FQuantity;
    const std::array<TResultQuery, 2> FEnvelope;
    const bool FShowsInterfaces;
};
