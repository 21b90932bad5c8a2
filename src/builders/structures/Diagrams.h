#pragma once

#include "builders/drawers/Distributions.h"
#include "builders/glyphs/Spacing.h"

// What the views of whole and of cut structures share: results along a line.

inline constexpr double StructureArrowWidth = 2;

bool IsEnvelopePlot(TPlotType PlotType);
bool IsDeformationPlot(TPlotType PlotType);
// The displayed quantity, and the envelope, which belongs to no single step.
QString TitleOf(const TDisplayManager& Display);
// Interfaces draw these to the other side, so that a pressure stands in the soil that exerts it.
bool ShowsStress(const TDisplayManager& Display);
// The smallest and largest values so far of the displayed quantity; ctNone unless the plot is an envelope.
std::array<TContourType, 2> EnvelopeQuantities(const TPlotContext& Context);

// One end of a segment, with the displayed value and its envelope.
struct TDiagramEnd : TDistributionEnd
{
    double Min = NAN, Max = NAN;
};

// An envelope, an open or a coloured distribution as the plot type says, else a filled one. Only the coloured
// one can be picked, as Item.
void DrawDiagramSegment(TDistributionDrawer& Drawer, TPlotType PlotType, const TDiagramEnd& A,
                        const TDiagramEnd& B, const T3DElemSide& Item = {});

// Between consecutive points, in layerStructures.
void DrawPipes(const TPlotContext& Context, std::span<const TSvkPoint> At, TColor Color, double Width,
               const TStructure& Structure);
// From each point to its displaced one, where there is room. One Spacing serves a whole plot.
void DrawDisplacementArrows(const TPlotContext& Context, std::span<const TSvkPoint> From,
                            std::span<const TSvkPoint> To, TColorIndex Color, TSpacing& Spacing);

// The arrows "1", "2" and in 3D "3", slightly off the structure.
void DrawLocalAxes(const TPlotContext& Context, const TSvkPoint& Location, const TStructureCoordSystem& Axes);
