/*
 * Draws the displayed quantity at the points of a regular grid laid over the soil. DrawGridGlyphs
 * gets the points with their elements from FindGridPoints and hands them to one drawer, chosen by
 * plot type. The drawers interpolate vectors, single values or tensors within the element of each
 * point. They share ForEachResult, which evaluates in parallel into a list and then draws from
 * that list one by one, so that the scene is filled in the order of the points and not by several
 * tasks at once.
 */
#include "builders/glyphs/GridGlyphs.h"

#include "builders/drawers/PrincipalDirections.h"
#include "builders/glyphs/ResultGlyphs.h"
#include "builders/glyphs/ResultGrid.h"
#include "core/tasks/Tasks.h"
#include "core/text/Translate.h"
#include "storage/quantities/QuantityFacts.h"

#include <algorithm>

namespace {

using TGridPoints = std::span<const TGridPoint>;

constexpr TColor White = 0xFFFFFF;

// A flux with its components along X, Y and Z, in that order; the position in Components is used
// as the axis number.
struct TFlowQuantity
{
    TContourType Total;
    std::array<TContourType, 3> Components;
};
constexpr TFlowQuantity FlowQuantities[] = {
    {ctFlowField, {ctQx, ctQy, ctQz}},
    {ctQEPP, {ctQEPPx, ctQEPPy, ctQEPPz}},
    {ctVapourFluxTot, {ctVapourFluxX, ctVapourFluxY, ctVapourFluxZ}},
};

// Interpolates the vector of the displayed quantity between the nodes of an element.
class TVectorField
{
public:
    explicit TVectorField(const TPlotContext& Context) : FQuantity(Context.DisplayedQuantity())
    {
        constexpr TSvkPoint Axes[] = {TSvkPoint::UnitX(), TSvkPoint::UnitY(), TSvkPoint::UnitZ()};
        const TContourType Shown = Context.DisplayManager.Quantity();
        const int Dimensions = Context.Mesh.ElementType().Is3D() ? 3 : 2;
        // A shown component matches one axis, a shown total as many as the mesh has dimensions:
        // ctQy gives Y alone, ctQEPP gives X and Y in 2D and also Z in 3D. Without a match FFlow
        // stays empty, and this is what IsFlow tests.
        for (const TFlowQuantity& Flow : FlowQuantities)
            for (int Axis = 0; Axis < 3; ++Axis)
                if (Shown == Flow.Components[Axis] || (Shown == Flow.Total && Axis < Dimensions))
                    FFlow.emplace_back(Axes[Axis], TResultQuery(Context.ResultData, Flow.Components[Axis],
                                                                {.IsSmoothed = true}));
    }

    bool IsFlow() const { return !FFlow.empty(); }
    TColorIndex ColorIndex() const { return IsFlow() ? clDirectionsWater : clDisplacementDirections; }

    TSvkPoint At(const TGridPoint& Point) const
    {
        // A point without local coordinates in its element gets the zero vector, which
        // IsWorthDrawing rejects unless the displayed maximum is negative.
        const std::optional<TLocalPos> Local = Point.Element.PointFactors(Point.Position);
        if (!Local)
            return {};
        const TShapeArray Weights = Point.Element.Type().ShapeFunctions->ShapeValues(*Local);
        TSvkPoint Sum;
        // The shape functions weigh the nodal vectors: weights 0.5, 0.3 and 0.2 on X components
        // 10, 20 and 0 give 11. A NaN at a single node spoils the whole sum, even with weight 0,
        // and IsWorthDrawing then drops the vector.
        for (int Node = 0; Node < Point.Element.NrNodes(); ++Node)
            Sum += Weights[Node] * AtNode(TResultEntity::SoilNode(Point.Element.Index(), Node));
        return Sum;
    }

private:
    TSvkPoint AtNode(const TResultEntity& Node) const
    {
        if (!IsFlow())
            return FQuantity.Vector(Node);
        TSvkPoint Vector;
        // Each scalar component is laid along its own axis, so when only one component is shown,
        // the vector is parallel to that axis.
        for (const auto& [Axis, Component] : FFlow)
            Vector += Component.Value(Node) * Axis;
        return Vector;
    }

    TResultQuery FQuantity;
    std::vector<std::pair<TSvkPoint, TResultQuery>> FFlow; // the shown components of a flux, smoothed
};

// The points of an updated mesh have moved with their soil.
TSvkPoint PositionNow(const TGridPoint& Point)
{
    // The local coordinates are found from the grid position and then mapped back through the
    // updated mesh. If there are none, the point stays where the grid put it.
    if (Point.Element.Mesh().HasUpdatedCoords())
        if (const std::optional<TLocalPos> Local = Point.Element.PointFactors(Point.Position))
            return Point.Element.PositionAt(*Local, true);
    return Point.Position;
}

// Computes Evaluate(Point) for all points in parallel, then calls Draw(Position, Result) in their order.
template <typename TEvaluate, typename TDraw>
void ForEachResult(TGridPoints Points, TEvaluate Evaluate, TDraw Draw)
{
    // Sized beforehand, so that each task writes to its own entries without a lock. The expression
    // in decltype is not evaluated, hence an empty list does no harm here.
    std::vector<decltype(Evaluate(Points[0]))> Results(Points.size());
    // The result is thrown away and the point is evaluated again below; what counts is that the
    // shared work is finished before the tasks start.
    if (!Points.empty())
        Evaluate(Points[0]); // computes strains and smoothing, on all processors
    ParallelFor(
        std::ssize(Points),
        [&](std::int64_t First, std::int64_t End) {
            for (std::int64_t Index = First; Index < End; ++Index)
                Results[Index] = Evaluate(Points[Index]);
        },
        256);
    // Runs in the calling thread, so Draw may add to the scene without locking.
    for (std::size_t Index = 0; Index < Points.size(); ++Index)
        Draw(PositionNow(Points[Index]), Results[Index]);
}

// Calls Draw(Position, Vector) with the scaled vectors that are long enough.
template <typename F>
void ForEachVector(const TPlotContext& Context, const TVectorField& Field, TGridPoints Points, F Draw)
{
    ForEachResult(
        Points, [&](const TGridPoint& Point) { return Field.At(Point); },
        [&](const TSvkPoint& Position, const TSvkPoint& Vector) {
            // The test takes the vector before scaling, because the displayed maximum is unscaled
            // too. With a maximum of 50, a vector of length 0.5 is left out and one of 0.6 is
            // drawn.
            if (IsWorthDrawing(Context, Vector))
                Draw(Context.Deformation.BeforeShownDisplacement(Position, Vector),
                     Context.DisplayManager.ScaleVector(Vector));
        });
}

// Calls Draw(Position, Value, Color) for the values that the legend covers.
template <typename F> void ForEachValue(const TPlotContext& Context, TGridPoints Points, F Draw)
{
    // Built once and shared by the tasks, which only evaluate it.
    const TElementTensors Tensors(Context);
    ForEachResult(
        Points,
        [&](const TGridPoint& Point) { return Tensors.InterpolateNodeValue(Point.Position, Point.Element); },
        [&](const TSvkPoint& Position, double Value) {
            if (Context.Legend.InRange(Value))
                Draw(Position, Value, Context.Legend.GetValueColor(Value, White));
        });
}

// Does not filter: a drawer gets the tensor of every point and must itself cope with missing axes
// or values that are not finite.
template <typename F> void ForEachTensor(const TElementTensors& Tensors, TGridPoints Points, F Draw)
{
    ForEachResult(
        Points,
        [&](const TGridPoint& Point) { return Tensors.InterpolateNodeTensor(Point.Position, Point.Element); },
        Draw);
}

void DrawGridArrows(const TPlotContext& Context, TGridPoints Points)
{
    const TVectorField Field(Context);
    const TColor Color = Context.Color(Field.ColorIndex());
    TPlotRecArrows& Arrows = Context.PlotData.AddArrows(layerMain);
    ForEachVector(Context, Field, Points, [&](const TSvkPoint& Position, const TSvkPoint& Vector) {
        Arrows.Add(Position, Position + Vector, Color);
    });
}

void DrawGridPrincipalDirections(const TPlotContext& Context, TGridPoints Points)
{
    const TPrincipalDirectionDrawer Drawer(Context);
    TPlotRecLinePieces& Lines = Context.PlotData.AddPlotRecLinePieces(layerGeo);
    ForEachTensor(Drawer.Tensors(), Points, [&](const TSvkPoint& Position, const TPrincipalAxes& Tensor) {
        for (const TPrincipalAxes::TAxis& Axis : Tensor.Axes)
            Drawer.DrawPrincipalDirection(Position, Axis, Lines);
    });
}

// The rectangle Center +- U +- V; its front faces along V x U.
void AddRectangle(TPlotRecTris& Faces, const TSvkPoint& Center, const TSvkPoint& U, const TSvkPoint& V,
                  TColor Color)
{
    Faces.AddQuad(Center - U - V, Center + U - V, Center + U + V, Center - U + V, Color);
}

void DrawGridGradientBoxes(const TPlotContext& Context, TGridPoints Points)
{
    const bool Is3D = Context.Mesh.ElementType().Is3D();
    // Half the edge of a box, as a fraction of the grid step, so that neighbours do not touch.
    // With a step of 2, boxes in 3D are 1 wide with gaps of 1; squares in 2D are 1.2 wide with
    // gaps of 0.8.
    const TSvkPoint Half = (Is3D ? 0.25 : 0.3) * ResultGridStep(Context.DisplayManager, Context.Mesh);
    const TSvkPoint Axes[] = {{Half.X, 0, 0}, {0, Half.Y, 0}, {0, 0, Half.Z}};
    TPlotRecTris& Faces =
        Context.PlotData.AddPlotRecTris(layerMain, !Is3D && Context.DisplayManager.SoilTransparent(), !Is3D);
    ForEachValue(Context, Points, [&](const TSvkPoint& Position, double, TColor Color) {
        if (!Is3D)
            return AddRectangle(Faces, Position, Axes[0], Axes[1], Color);
        // Two opposite faces per axis. U and V change places between them, so that both fronts
        // point outwards: for axis X, U is Y and V is Z, and V x U points to -X on the near face,
        // while the swapped call points to +X on the far one.
        for (int Axis = 0; Axis < 3; ++Axis) {
            const TSvkPoint &U = Axes[(Axis + 1) % 3], &V = Axes[(Axis + 2) % 3];
            AddRectangle(Faces, Position - Axes[Axis], U, V, Color);
            AddRectangle(Faces, Position + Axes[Axis], V, U, Color);
        }
    });
}

// Glyphs grow towards the end of the legend that is red.
void DrawGridGradientGlyphs(const TPlotContext& Context, TGridPoints Points)
{
    const TDisplayedRange& Range = Context.DisplayManager.DisplayedRange();
    const bool Up = Context.Legend.Up();
    ForEachValue(Context, Points, [&](const TSvkPoint& Position, double Value, TColor Color) {
        // The size is the distance from the end of the range where glyphs vanish. In a range of 10
        // to 50, a value of 20 counts as 10 when Up is set and as 30 otherwise, before scaling.
        const double Size =
            Context.DisplayManager.ScaleValue(Up ? Value - Range.MinValue : Range.MaxValue - Value);
        Context.PlotData.AddPosGlyph(Position, Size, Color, pgtSuperQuadric, layerMain);
    });
}

void DrawGridVectorGlyphs(const TPlotContext& Context, const TVectorField& Field, TGridPoints Points)
{
    const TColor Color = Context.Color(Field.ColorIndex());
    ForEachVector(Context, Field, Points, [&](const TSvkPoint& Position, const TSvkPoint& Vector) {
        const double Length = Vector.GetLength(), Width = 0.2 * Length;
        // The vector is already scaled here, so it can be too short to have a usable direction
        // although it passed IsWorthDrawing.
        if (Length <= PointTolerance)
            return;
        const TSvkPoint Along = Vector.Normalized();
        // The cross product with Z vanishes for a vector along Z, so Y takes its place when the
        // direction is within about 0.6 degrees of that axis.
        const bool IsAlongZ = std::hypot(Along.X, Along.Y) <= 0.01;
        const TSvkPoint Across =
            TSvkPoint::UitProd(Along, IsAlongZ ? TSvkPoint::UnitY() : TSvkPoint::UnitZ());
        Context.PlotData.AddDirGlyph(Position, {Along, Length, Color}, {Across, Width, Color},
                                     {TSvkPoint::UitProd(Along, Across), Width, Color}, dgtSuperQuadric,
                                     layerMain);
    });
}

// A single principal value is a line; three of them, or a pore pressure, are a glyph.
void DrawGridTensorGlyphs(const TPlotContext& Context, TGridPoints Points)
{
    const TPrincipalDirectionDrawer Drawer(Context);
    TPlotRecLinePieces& Lines = Context.PlotData.AddPlotRecLinePieces(layerGeo);
    const TColor OutsideColor = Context.Legend.MakeLegendColor(0, 0);
    // A value outside the legend gets OutsideColor instead of removing the glyph as ForEachValue
    // does, since the other axes of the same tensor may still be within it.
    const auto GlyphAxis = [&](const TPrincipalAxes::TAxis& Axis) {
        return TPlotRecDirectionGlyph::TAxis{Axis.Direction, Context.DisplayManager.ScaleValue(Axis.Value),
                                             Context.Legend.GetValueColor(Axis.Value, OutsideColor)};
    };
    ForEachTensor(Drawer.Tensors(), Points, [&](const TSvkPoint& Position, const TPrincipalAxes& Tensor) {
        const auto& Axes = Tensor.Axes;
        // Any count other than 1 or 3 draws nothing. A NaN or infinity in one of the three values
        // makes their sum not finite, so one test covers them all.
        if (Axes.Count() == 1)
            Drawer.DrawPrincipalDirection(Position, Axes[0], Lines);
        else if (Axes.Count() == 3 && std::isfinite(Axes[0].Value + Axes[1].Value + Axes[2].Value))
            Context.PlotData.AddDirGlyph(Position, GlyphAxis(Axes[0]), GlyphAxis(Axes[1]), GlyphAxis(Axes[2]),
                                         dgtSuperQuadric, layerMain);
    });
}

void DrawGridDirGlyphs(const TPlotContext& Context, TGridPoints Points)
{
    const TVectorField Field(Context);
    // A flux counts as a vector whatever its DrawnAs says; the field is built first because it
    // knows whether the quantity is one.
    if (Field.IsFlow() || IsMotion(FactsOf(Context.DisplayManager.Quantity()).DrawnAs))
        DrawGridVectorGlyphs(Context, Field, Points);
    else
        DrawGridTensorGlyphs(Context, Points);
}

void DrawTooFineMessage(const TPlotContext& Context)
{
    TPlotRecText& Message = Context.PlotData.AddText(
        Context.ModelCenter(),
        TranslateText(QStringLiteral("The result grid is too fine to be drawn. Choose a larger step.")),
        layerTopMost,
        {.Color = Context.Color(clHintBoxText),
         .Background = Context.Color(clHintBoxBg),
         .Font = {.Size = 10, .Bold = true}});
    Message.IsDepthSensitive = false;
}

} // namespace

void DrawGridGlyphs(const TPlotContext& Context)
{
    const TPlotType PlotType = Context.DisplayManager.PlotType();
    // Needed because DrawResultGlyphs passes on each type it does not handle itself, and the last
    // branch below would draw those as principal directions.
    if (!IsGridPlotType(PlotType))
        return;
    // No value means too many points; an empty list means that no grid point lies in shown soil or
    // that the step is unusable, and then nothing is drawn.
    const std::optional<std::vector<TGridPoint>> Points = FindGridPoints(Context);
    if (!Points)
        DrawTooFineMessage(Context);
    else if (PlotType == ptGridArrows)
        DrawGridArrows(Context, *Points);
    else if (PlotType == ptGridGradientBoxes)
        DrawGridGradientBoxes(Context, *Points);
    else if (PlotType == ptGridGradientGlyphs)
        DrawGridGradientGlyphs(Context, *Points);
    else if (PlotType == ptGridDirGlyphs)
        DrawGridDirGlyphs(Context, *Points);
    else
        DrawGridPrincipalDirections(Context, *Points);
}
