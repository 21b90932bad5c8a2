/*
 * Turns arrow records into shapes for flat and spatial views. Sets of arrows become instanced
 * batches once, in a constructor, and the batches of a set share its instances and axes. The other
 * arrows are built record by record from the frame, since their sizes follow the symbol size and,
 * in 2D, also the pen and the zoom. Where a line width sets the thickness of an arrow, its head is
 * sized from the shaft, otherwise from the length.
 */
#include "render/families/ArrowRenderers.h"

#include "core/tasks/Tasks.h"
#include "render/batches/SpreadMarks.h"
#include "render/shapes/SymbolShapes.h"

#include <cmath>
#include <numeric>

namespace {
// With UseSymbolSize, a length of 1 stands for this many symbols.
constexpr double SymbolsPerUnit = 20;
// Shorter 3D arrows are not drawn, in symbol sizes.
constexpr double MinArrowLength = 2e-5;

// Works on a copy, so the caller's own style stays lit and can still serve another batch of the
// same record.
TShapeStyle Unlit(TShapeStyle Style)
{
    Style.State.IsLit = false;
    Style.State.IsTwoSided = true;
    return Style;
}
} // namespace

// A thinned-out record gives one set of arrows per spread group, each with its own spacing. Any
// other record gives one set with spacing 0.
TPlotRecArrowsRenderer::TPlotRecArrowsRenderer(const std::deque<TPlotRecArrows>& Records, bool Is3D)
{
    for (const TPlotRecArrows& Record : Records) {
        if (Record.IsThinnedOut) {
            for (const TSpreadGroup& Group : SpreadOut(Record.Instances()))
                AddArrows(Record, Group.Marks, Group.Spacing, Is3D);
            continue;
        }
        // The indices of all arrows in order, so a count of 3 gives 0, 1, 2 and both cases can
        // share AddArrows.
        std::vector<int> All(Record.Count());
        std::iota(All.begin(), All.end(), 0);
        AddArrows(Record, All, 0, Is3D);
    }
}

void TPlotRecArrowsRenderer::AddArrows(const TPlotRecArrows& Record, std::span<const int> Indices,
                                       double Spacing, bool Is3D)
{
    // A deque leaves its earlier elements in place as it grows, so references to the arrays of
    // earlier sets stay valid.
    TArrows& Arrows = FArrows.emplace_back();
    for (const int Index : Indices)
        Arrows.Instances.push_back(Record.Instances()[Index]);
    // Sized beforehand because the parallel ranges below each write only their own places. Place i
    // must mean the same arrow here as in Instances.
    Arrows.Axes.resize(Indices.size());
    ParallelFor(
        std::ssize(Indices),
        [&](std::int64_t First, std::int64_t End) {
            for (std::int64_t Place = First; Place < End; ++Place)
                Arrows.Axes[Place] = AxesAlong(Record.Direction(Indices[Place]), 1);
        },
        10000);
    // No picking here, unlike the single arrows, whose passes go through WithPicking.
    const auto Style = TShapeStyle::Of(Record, {rqNormal, rqBetter});
    const auto AddBatch = [&](const TShapeRef& Shape, TShapeUnit Unit, bool IsLit = false) {
        TBatch& Batch = FBatches.emplace_back();
        Batch.State = IsLit ? Style.State : Unlit(Style).State;
        Batch.Passes = Style.Passes;
        Batch.Origin = Record.Origin();
        Batch.Spacing = Spacing;
        Batch.Shape = Shape;
        Batch.ShapeUnit = Unit;
        Batch.Instances = Arrows.Instances;
        Batch.Axes = Arrows.Axes;
        Batch.Order = Record.Order;
    };
    if (Is3D) {
        AddBatch(UnitArrow, suModel, true);
        AddBatch(UnitSegment(), suModel); // the shaft of a short arrow is thinner than a pixel
    } else {
        // The head grows with the arrow, but the width of the shaft follows suArrowPen, the rule
        // that Add2D applies through TShapeScale.
        AddBatch(FlatArrowShaft(), suArrowPen);
        AddBatch(FlatArrowHead(), suModel);
    }
}

// The frame values on which the built shapes depend. In 3D the sizes come from the symbol size
// alone; in 2D the pen width also depends on the zoom and the pixels. A further frame value used
// in Add2D or Add3D belongs here too.
TShapeRenderer::TKey TPlotRecArrowRenderer::KeyOf(const TFrame& Frame) const
{
    if (Frame.Is3D)
        return {Frame.SymbolDrawFactor};
    return {Frame.SymbolDrawFactor, Frame.Zoom, Frame.UnitsPerPixel, Frame.ScreenFactor, Frame.PixelRatio};
}

void TPlotRecArrowRenderer::AddRecord(const TPlotRecArrow& Record, const TFrame& Frame)
{
    Frame.Is3D ? Add3D(Record, Frame) : Add2D(Record, Frame);
}

void TPlotRecArrowRenderer::Add2D(const TPlotRecArrow& Record, const TFrame& Frame)
{
    auto Style = Unlit(TShapeStyle::Of(Record, WithPicking({rqNormal, rqBetter}, Record)));
    const double Length = TSvkPoint::Distance(Record.StartPoint, Record.EndPoint);
    if (Record.IndependentRadius) {
        // A line of its own width, whose head is as large as that asks for.
        constexpr double HeadInPens = 7, LongestHead = 0.42; // of the line
        // The pen width in model units, so that it can be compared with the length of the arrow.
        const double Pen = PenWidth(Record) * Frame.PixelRatio * Frame.UnitsPerPixel;
        // With a pen of 0.5 the head asks for 3.5. A line of 20 allows 8.4 and gets 3.5, but a
        // line of 5 gets only 2.1.
        const double Head = std::min(HeadInPens * Pen, LongestHead * Length);
        const TSvkPoint Along = (Record.EndPoint - Record.StartPoint).Normalized();
        // FlatArrowHead is shaped as part of a whole arrow, so this is the length of the arrow
        // whose head is exactly Head long. It is placed to end at the end point.
        const double Arrow = Head / FlatArrowHeadLength;
        AddAlong(Style, FlatArrowHead(), Record.EndPoint - Arrow * Along, Record.EndPoint, Arrow / 2);
        Style.State.LineWidth = PenWidth(Record);
        // The line stops at the base of the head, or its square end would show beside the tip.
        if (Record.LineActive)
            AddLine(Style, Record.StartPoint, Record.EndPoint - Head * Along);
        return;
    }
    const double Width = TShapeScale::Of(suArrowPen, Frame)
                             .WidthOf(float(Record.UseSymbolSize ? Length * Frame.SymbolDrawFactor : Length));
    if (Record.LineActive)
        AddAlong(Style, FlatArrowShaft(), Record.StartPoint, Record.EndPoint, Width / 2);
    if (Record.ArrowHeadActive)
        AddAlong(Style, FlatArrowHead(), Record.StartPoint, Record.EndPoint, Length / 2);
}

void TPlotRecArrowRenderer::Add3D(const TPlotRecArrow& Record, const TFrame& Frame)
{
    const double Symbol = Frame.SymbolDrawFactor;
    // With UseSymbolSize and a symbol size of 0.5, points that are 1 apart give an arrow of 20 *
    // 0.5 = 10.
    const TSvkPoint Vector =
        (Record.UseSymbolSize ? SymbolsPerUnit * Symbol : 1) * (Record.EndPoint - Record.StartPoint);
    const double Length = Vector.GetLength();
    // Written as a negation so that a NaN length is rejected too.
    if (!(Length >= MinArrowLength * Symbol))
        return;
    double ShaftRadius = ArrowShaftRadius * Length;
    double HeadRadius = ArrowHeadRadius * Length;
    double HeadStart = ArrowHeadStart;
    if (Record.IndependentRadius) {
        // A line width of 1 without symbol size gives a shaft radius of 0.1, a head radius of 0.2
        // and a head 0.4 long. On an arrow of length 4 the head then starts at 0.9.
        ShaftRadius = 0.1 * Record.LineWidth * (Record.UseSymbolSize ? Symbol : 1);
        HeadRadius = 2 * ShaftRadius;
        HeadStart = 1 - 2 * HeadRadius / Length;
    } else if (Record.UseSymbolSize) {
        // A line width of 20 leaves the default shaft radius as it is; 10 halves it.
        ShaftRadius *= 0.05 * Record.LineWidth;
        HeadRadius = 3 * ShaftRadius;
    }
    const auto Style = TShapeStyle::Of(Record, WithPicking({rqNormal, rqBetter}, Record));
    // Shaft and head meet here, and either keeps its place when the other is switched off.
    const TSvkPoint Neck = Record.StartPoint + HeadStart * Vector;
    if (Record.LineActive)
        AddAlong(Style, UnitCylinder(Precision()), Record.StartPoint, Neck, ShaftRadius);
    if (Record.ArrowHeadActive)
        AddAlong(Style, UnitCone(Precision()), Neck, Record.StartPoint + Vector, HeadRadius);
}

void TPlotRecRotationArrowRenderer::AddRecord(const TPlotRecRotationArrow& Record, const TFrame& Frame)
{
    auto Style = TShapeStyle::Of(Record, {rqNormal, rqBetter});
    Style.State.LineWidth = PenWidth(Record);
    const double Size = Frame.SymbolDrawFactor;
    // A negative value mirrors the X axis, which reverses the sense of rotation, so one shape
    // serves both. The size of the value has no influence.
    AddShape(Style, RotationArrowLines(), Record.Position,
             MakeAxes({Record.Value < 0 ? -Size : Size, 0, 0}, {0, Size, 0}, {0, 0, Size}));
}

void TPlotRecTorusSegmentWithArrowsRenderer::AddRecord(const TPlotRecTorusSegmentWithArrows& Record,
                                                       const TFrame& Frame)
{
    constexpr int Segments = 48, Sides = 16;
    const double Symbol = Frame.SymbolDrawFactor;
    const double Radius = Record.Radius * (Record.UseSymbolSize ? SymbolsPerUnit * Symbol : 1);
    const double Tube = 0.1 * Record.LineWidth * (Record.UseSymbolSize ? Symbol : 1);
    // Two vector products give axes square to local axis 3, around which the arc runs. Angle 0
    // then points along local axis 1, less any part of it along local axis 3. Angles are in
    // radians.
    const TSvkPoint Y = TSvkPoint::UitProd(Record.LocalAxis3, Record.LocalAxis1);
    const TSvkPoint X = TSvkPoint::UitProd(Y, Record.LocalAxis3);
    const auto PointAt = [&](double Angle) {
        return Record.P + Radius * (std::cos(Angle) * X + std::sin(Angle) * Y);
    };
    const auto TangentAt = [&](double Angle) { return std::cos(Angle) * Y - std::sin(Angle) * X; };

    auto Style = TShapeStyle::Of(Record, {rqNormal, rqBetter});
    // They hide behind surfaces like the straight arrows beside them, whatever the record's flags say.
    Style.State.TestsDepth = Style.State.WritesDepth = true;
    // A quarter turn gives steps of about 0.033. With a tube radius of 0.1, each segment is then
    // lengthened by about 0.0016 at both ends.
    const double Step = (Record.Stop - Record.Start) / Segments;
    for (int Segment = 0; Segment < Segments; ++Segment) {
        const double From = Record.Start + Segment * Step;
        // The segments overlap enough to close the gaps on the outside of the bend.
        const TSvkPoint Overlap = Tube * Step / 2 * TangentAt(From + Step / 2);
        AddAlong(Style, UnitTube(Sides), PointAt(From) - Overlap, PointAt(From + Step) + Overlap, Tube);
    }
    // The cones start at the ends of the arc and extend beyond it. Their length of 4 and radius of
    // 2 tube radii match the heads of Add3D with an independent radius.
    for (const auto& [Angle, Sense] : {std::pair{Record.Start, -1}, {Record.Stop, 1}})
        AddAlong(Style, UnitCone(Sides), PointAt(Angle), PointAt(Angle) + Sense * 4 * Tube * TangentAt(Angle),
                 2 * Tube);
}
