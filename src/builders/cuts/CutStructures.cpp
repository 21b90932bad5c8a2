/*
 * Draws what a cut leaves of a structure, and its highlight when selected. A piece with one point
 * becomes a disc facing along Normal, and one with more points a chain of pipes. Both functions
 * use the same radius and width, so that the highlight matches the drawing.
 */
#include "builders/cuts/CutStructures.h"

#include "builders/drawers/Structures.h"
#include "crosssections/CrossSection.h"
#include "entities/selection/PickedItems.h"

namespace {

constexpr double DiscRadius = 1; // in symbol sizes

} // namespace

void DrawCutStructure(const TPlotContext& Context, const TCrossSectionStructure& Piece,
                      const TSvkPoint& Normal)
{
    // The piece holds just a reference to its structure, which may no longer be found; then
    // nothing is drawn.
    const TStructure* Structure = Context.DataModel.Structures.Find(Piece.Structure);
    if (!Structure || !Context.IsStructureVisible(*Structure))
        return;
    const TColor Color = GetStructureColor(Context, *Structure);
    const T3DElemSide Item = CreateDummyStructuralElementSide(*Structure);
    if (Piece.NrPoints() == 1)
        Context.PlotData.AddCircle(
            Piece.GetPoint(0).Coord, DiscRadius, layerStructures,
            {.Color = Color, .IsFilled = true, .AsSymbol = true, .Normal = &Normal, .Item = Item});
    // Does nothing for a single point, so a piece gets either the disc or pipes.
    for (int End = 1; End < Piece.NrPoints(); ++End)
        Context.PlotData.AddPipe(Piece.GetPoint(End - 1).Coord, Piece.GetPoint(End).Coord, layerStructures,
                                 {.Color = Color, .Width = StructurePipeWidth, .Item = Item});
}

void DrawSelectedCutStructure(const TPlotContext& Context, const TCrossSectionStructure& Piece,
                              const TSvkPoint& Normal, TPlotRecLayer Layer, TColor Color)
{
    // Visibility is not tested here, and the caller chooses layer and colour.
    if (Piece.NrPoints() == 1)
        Context.PlotData.AddSelectedCircle(Piece.GetPoint(0).Coord, DiscRadius, true, Layer, Color, &Normal);
    for (int End = 1; End < Piece.NrPoints(); ++End)
        Context.PlotData.AddSelectedPipe(Piece.GetPoint(End - 1).Coord, Piece.GetPoint(End).Coord,
                                         StructurePipeWidth, Layer, Color);
}
