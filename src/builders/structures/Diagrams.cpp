/*
 * Decides from the plot type what a result along a line looks like and adds it to the plot. The
 * predicates read the traits of the plot type, EnvelopeQuantities uses them to find the two extra
 * curves, and DrawDiagramSegment sends each stretch to the matching call of a distribution drawer.
 * Pipes, arrows and axes go straight to Context.PlotData, in layerStructures. Nothing is kept
 * between calls except in the drawer and the TSpacing that the caller passes in.
 */
#include "builders/structures/Diagrams.h"

#include "catalogue/PlotTypeFacts.h"
#include "entities/selection/PickedItems.h"

bool IsEnvelopePlot(TPlotType PlotType)
{
    return Is(PlotType, TPlotTrait::IsEnvelope);
}

bool IsDeformationPlot(TPlotType PlotType)
{
    return Is(PlotType, TPlotTrait::IsDeformation);
}

QString TitleOf(const TDisplayManager& Display)
{
    const QString Envelope = IsEnvelopePlot(Display.PlotType()) ? " - " + CaptionOf(Display.PlotType()) : "";
    return Display.GetTitle() + Envelope;
}

bool ShowsStress(const TDisplayManager& Display)
{
    return ContourTypeUnitType(Display.Quantity()) == utStress;
}

std::array<TContourType, 2> EnvelopeQuantities(const TPlotContext& Context)
{
    const TDisplayManager& Display = Context.DisplayManager;
    const auto Scalars = Display.DisplayType().ScalarContours();
    const auto IsPresent = [&](TContourType Type) { return Context.ResultData.IsContourTypePresent(Type); };
    // One of the two curves is enough to return both, so a caller can still get a quantity that
    // has no results in this step.
    if (!IsEnvelopePlot(Display.PlotType()) || Scalars.size() != 3 ||
        (!IsPresent(Scalars[1]) && !IsPresent(Scalars[2]))) // an animation can meet a step without them
        return {ctNone, ctNone};
    return {Scalars[1], Scalars[2]};
}

void DrawDiagramSegment(TDistributionDrawer& Drawer, TPlotType PlotType, const TDiagramEnd& A,
                        const TDiagramEnd& B, const T3DElemSide& Item)
{
    const auto Envelope = [](const TDiagramEnd& End) {
        return TEnvelopeEnd{End.Base, End.Direction, End.Min, End.Max};
    };
    // The envelope cases read only Min and Max, the others only the displayed value. Ends whose
    // Min and Max were left at NaN therefore pass NaN on to the envelope calls.
    switch (PlotType) {
    case ptDistributionEnvelope:
        return Drawer.DrawEnvelopeFilled(Envelope(A), Envelope(B));
    case ptDistributionEnvelopeOpen:
        return Drawer.DrawEnvelopeOutline(Envelope(A), Envelope(B));
    case ptDistributionOpen:
        return Drawer.DrawDistributionOutline(A, B);
    case ptColoredDistribution:
        return Drawer.DrawDistributionContoured(A, B, Item);
    default:
        return Drawer.DrawDistributionFilled(A, B);
    }
}

void DrawPipes(const TPlotContext& Context, std::span<const TSvkPoint> At, TColor Color, double Width,
               const TStructure& Structure)
{
    // Starts at the second point: four points give three pipes, and one point or none gives
    // nothing.
    for (std::size_t End = 1; End < At.size(); ++End)
        Context.PlotData.AddPipe(
            At[End - 1], At[End], layerStructures,
            {.Color = Color, .Width = Width, .Item = CreateDummyStructuralElementSide(Structure)});
}

void DrawDisplacementArrows(const TPlotContext& Context, std::span<const TSvkPoint> From,
                            std::span<const TSvkPoint> To, TColorIndex Color, TSpacing& Spacing)
{
    // The loop indexes To by the size of From, so the spans must run in parallel. Q_ASSERT checks
    // this in debug builds only.
    Q_ASSERT(From.size() == To.size());
    for (std::size_t Point = 0; Point < From.size(); ++Point)
        if (From[Point] != To[Point] && Spacing.Takes(From[Point]))
            Context.PlotData.AddArrow(From[Point], To[Point], layerStructures,
                                      {.Color = Context.Color(Color), .Width = StructureArrowWidth});
}

void DrawLocalAxes(const TPlotContext& Context, const TSvkPoint& Location, const TStructureCoordSystem& Axes)
{
    const bool Is3D = Context.Mesh.ElementType().Is3D();
    // With a mesh diagonal of 50 an arrow is 1 long, starts 0.1 off the structure and has its
    // label 1.1 from that start, just beyond the tip.
    const double Length = 0.02 * Context.MeshDiagonal();
    const TSvkPoint Origin = Location + 0.1 * Length * (Is3D ? Axes.Axis3 : Axes.Axis2);
    const auto DrawAxis = [&](const TSvkPoint& Axis, TColorIndex Color, const QString& Name) {
        TPlotRecArrow& Arrow =
            Context.PlotData.AddArrow(Origin, Origin + Length * Axis, layerStructures,
                                      {.Color = Context.Color(Color), .Width = StructureArrowWidth});
        TPlotRecText& Label = Context.PlotData.AddText(
            Origin + 1.1 * Length * Axis, Name, layerStructures,
            {.Color = Context.Color(clPenColor), .IsTransparent = true, .Font = {.Size = 10, .Bold = true}});
        Arrow.IsDepthSensitive = Label.IsDepthSensitive = !Is3D; // else a deformed wall covers them
    };
    DrawAxis(Axes.Axis1, clAxes1, QStringLiteral("1"));
    DrawAxis(Axes.Axis2, clAxes2, QStringLiteral("2"));
    if (Is3D)
        DrawAxis(Axes.Axis3, clAxes3, QStringLiteral("3"));
}
