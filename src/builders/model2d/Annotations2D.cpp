/*
 * Turns annotations into plot records in the topmost layer. DrawAnnotations2D filters the two
 * lists, and DrawAnnotation then chooses by dynamic type between a label and a line. Both find
 * their anchors through PointOf, which gives two positions: the drawn one places things in the
 * plot, the deformed one serves only to measure. A measurement is an ordinary line that gets a
 * caption with its length as well.
 */
#include "builders/model2d/Annotations2D.h"

#include "builders/HitData.h"
#include "core/text/MarkupText.h"
#include "model/phases/PhaseData.h"
#include "visualization/annotations/PlotAnnotations.h"

namespace {

constexpr TColor Black = 0;

// An anchor on a node follows that node. Any other must hold a TStaticAnnotationPoint, since
// std::get throws if it does not; this is why DrawAnnotations2D asks CanBeDrawn first. A point
// that is not on soil has no deformation to follow, so both its positions are the given
// coordinate.
TShownPoint PointOf(const TPlotContext& Context, const TAnnotationPoint& Anchor)
{
    if (const int Node = AnchorNodeIndex(Anchor, Context.Mesh); Node >= 0)
        return {Context.Deformation.GetNodePosition(Node), Context.Deformation.GetTrueNodePosition(Node)};
    const auto& [Coord, IsOnSoil] = std::get<TStaticAnnotationPoint>(Anchor);
    return IsOnSoil ? ShownPointAt(Context, Coord) : TShownPoint{Coord, Coord};
}

Qt::Alignment AlignmentOf(const TLabelAnnotation& Label)
{
    // The enum values index these tables without a check, so the entries must keep the order of
    // the enums, and a new alignment needs an entry here.
    constexpr Qt::AlignmentFlag Horizontal[] = {Qt::AlignLeft, Qt::AlignRight, Qt::AlignHCenter};
    constexpr Qt::AlignmentFlag Vertical[] = {Qt::AlignTop, Qt::AlignBottom, Qt::AlignVCenter};
    return Horizontal[int(Label.HorizontalAlignment)] | Vertical[int(Label.VerticalAlignment)];
}

// Returns the new record so that the caller can still adjust it, as DrawLabel does with its
// offset.
TPlotRecText& AddCaption(const TPlotContext& Context, const TPlotAnnotation& Annotation,
                         const TSvkPoint& Position, const QString& Caption, Qt::Alignment Alignment)
{
    TPlotRecText& Text = Context.PlotData.AddText(Position, Caption, layerTopMost,
                                                  {.Color = Context.Color(clHintBoxText),
                                                   .Background = Context.Color(clHintBoxBg),
                                                   .Font = {.Size = 10, .Bold = true},
                                                   .Alignment = Alignment});
    Text.ElemSide = Annotation.ElemSide();
    return Text;
}

void DrawLabel(const TPlotContext& Context, const TLabelAnnotation& Label, const TAnnotationOffset& Offset)
{
    TSvkPoint Position = PointOf(Context, Label.Position).Drawn;
    if (const int Node = AnchorNodeIndex(Label.Position, Context.Mesh); Node >= 0) {
        // Only labels on a node ask for an offset. An empty answer drops the label even if it has
        // no smart positioning, while one that is not finite leaves it at its node.
        const std::optional<TSvkPoint> Shift = Offset(Label, Node);
        if (!Shift)
            return;
        if (Label.SmartPositioning && Shift->IsFinite()) // it may follow a result that the step does not have
            Position += *Shift;
    }
    TPlotRecText& Text =
        AddCaption(Context, Label, Position,
                   Label.GetDisplayedCaption(Context.ResultData, Context.DisplayManager), AlignmentOf(Label));
    Text.PixelOffset = Label.StaticOffset;
    Text.OffsetFollowsDrawing = true;
}

void DrawBar(const TPlotContext& Context, const TLineAnnotation& Line, const TSvkPoint& Other,
             const TSvkPoint& End)
{
    // The direction is normalized, so the length of the line does not matter. A thickness of 2 on
    // a mesh diagonal of 100 gives 2 * 100 * 0.004 = 0.8 to either side of the end, a bar of 1.6
    // in all.
    const TSvkPoint Half =
        Line.Thickness * Context.MeshDiagonal() * 0.004 * (End - Other).Perp2D().Normalized();
    Context.PlotData.AddLine(End - Half, End + Half, layerTopMost,
                             {.Color = Black, .Width = Line.Thickness, .Item = Line.ElemSide()});
}

void DrawLine(const TPlotContext& Context, const TLineAnnotation& Line, const TSvkPoint& Start,
              const TSvkPoint& End)
{
    // A line without length has no direction in which a head or a bar could be set.
    if (Start == End)
        return;
    // A solid line is drawn with its heads, so that their tips stay sharp.
    const bool StartsInHead = Line.StartCapStyle == csArrow, EndsInHead = Line.EndCapStyle == csArrow,
               IsDashed = Line.LineStyle == lsDashed;
    if (IsDashed || (!StartsInHead && !EndsInHead))
        Context.PlotData.AddLine(Start, End, layerTopMost,
                                 {.Color = Black,
                                  .Width = Line.Thickness,
                                  .Pen = IsDashed ? Qt::DashLine : Qt::SolidLine,
                                  .Item = Line.ElemSide()});
    const auto DrawHead = [&](const TSvkPoint& From, const TSvkPoint& To) {
        TPlotRecArrow& Arrow = Context.PlotData.AddArrow(
            From, To, layerTopMost, {.Color = Black, .Width = Line.Thickness, .Item = Line.ElemSide()});
        Arrow.IndependentRadius = true;
        // A dashed line has been drawn in full by now; a solid shaft on top of it would fill the
        // gaps between its dashes.
        Arrow.LineActive = !IsDashed;
    };
    // With heads at both ends, each arrow covers one half, so that the two shafts meet in the
    // middle. A single head gets an arrow over the whole line.
    const TSvkPoint Middle = TSvkPoint::Average(Start, End);
    if (StartsInHead)
        DrawHead(EndsInHead ? Middle : End, Start);
    if (EndsInHead)
        DrawHead(StartsInHead ? Middle : Start, End);
    if (Line.StartCapStyle == csT)
        DrawBar(Context, Line, End, Start);
    if (Line.EndCapStyle == csT)
        DrawBar(Context, Line, Start, End);
}

// Puts a text at the middle of a line beside it.
Qt::Alignment AlignmentBeside(const TSvkPoint& Line)
{
    // This test comes first, so a line without any length is treated as a vertical one.
    if (std::abs(Line.X) <= PointTolerance)
        return Qt::AlignLeft | Qt::AlignVCenter;
    if (std::abs(Line.Y) <= PointTolerance)
        return Qt::AlignHCenter | Qt::AlignBottom;
    // The sign of the product does not depend on which end is the start: (2, -1) and (-2, 1) both
    // give -2, and thus the same alignment.
    return Qt::AlignLeft | (Line.X * Line.Y < 0 ? Qt::AlignBottom : Qt::AlignTop);
}

void DrawDistance(const TPlotContext& Context, const TLineAnnotation& Line, const TShownPoint& Start,
                  const TShownPoint& End)
{
    const TGenInfo& Info = Context.DataModel.GenInfo;
    // Not the drawn length, which depends on how much the deformation is scaled up.
    const double Distance =
        TSvkPoint::Distance(Start.Deformed, End.Deformed) * Info.GetConversionFactor(utDistance);
    // The conversion factor and the unit's name must come from the same unit type, or the caption
    // would state a wrong length.
    AddCaption(Context, Line, TSvkPoint::Average(Start.Drawn, End.Drawn),
               FloatToMarkupText(4, Distance) + u' ' + Info.UnitTypeToString(utDistance),
               AlignmentBeside(End.Drawn - Start.Drawn));
}

void DrawAnnotation(const TPlotContext& Context, const TPlotAnnotation& Annotation,
                    const TAnnotationOffset& Offset)
{
    if (const auto* Label = dynamic_cast<const TLabelAnnotation*>(&Annotation))
        return DrawLabel(Context, *Label, Offset);
    // The cast to a reference throws for an annotation that is neither a label nor a line, so a
    // further kind needs its own branch above.
    const auto& Line = dynamic_cast<const TLineAnnotation&>(Annotation);
    const TShownPoint Start = PointOf(Context, Line.StartPoint), End = PointOf(Context, Line.EndPoint);
    DrawLine(Context, Line, Start.Drawn, End.Drawn);
    if (dynamic_cast<const TMeasurementAnnotation*>(&Line))
        DrawDistance(Context, Line, Start, End);
}

} // namespace

void DrawAnnotations2D(const TPlotContext& Context, const TPhaseDataList& Phases,
                       const TAnnotationOffset& Offset)
{
    const TLoadedStep& Loaded = Context.DataModel.LoadedStep;
    for (const TPlotAnnotationList* List : {&Context.GlobalPlotAnnotations, &Context.LocalPlotAnnotations})
        for (const auto& Annotation : *List)
            if (Annotation->IsShownIn({Loaded.Step, Loaded.Phase}, Phases) &&
                Annotation->CanBeDrawn(Context.Mesh))
                DrawAnnotation(Context, *Annotation, Offset);
}
