/*
 * Turns the displayed stress, strain or pore pressure into principal axes at stress points,
 * element means or given points, and draws these axes as crosses of line segments. The tensor
 * class settles at construction which components, pressure and axis apply, and its later calls
 * read that choice. The drawer asks it for axes, then checks, scales and colours each one into a
 * line set. For whole plots the places are collected first, because the spacing of the crosses
 * must be known when their lines are filled in; fading comes last.
 */
#include "builders/drawers/PrincipalDirections.h"

#include "builders/drawers/WorkplaneFilter.h"
#include "builders/stages/Blocks.h"
#include "catalogue/PlotTypeFacts.h"
#include "render/batches/SpreadMarks.h"
#include "storage/quantities/PrincipalValues.h"

namespace {

// What a tensor is made of.
struct TTensorGroup
{
    TContourType All; // its principal values
    // The order xx, yy, zz, xy, yz, zx is fixed, as AtPoints passes the values by position to the
    // fields of TSymmetricTensor.
    std::array<TContourType, 6> Components;
    // If set, AtPoints halves the shear components. It also picks the colour in a colourless plot.
    bool IsStrain = false;
    bool AddsPorePressure = false;
};

// Pore pressure acts equally in all directions, so it changes neither shear stresses nor principal
// directions. Total stress can therefore start from the effective components and get the pressure
// added to its principal values afterwards.
constexpr std::array EffectiveStresses{ctSigxxE, ctSigyyE, ctSigzzE, ctSigxy, ctSigyz, ctSigzx};
// The constructor keeps a span into the Components of a row, so the rows must outlive the objects
// that use them, as this static table does.
constexpr TTensorGroup TensorGroups[] = {
    {ctTotPrincipalStrain, {ctEpsxx, ctEpsyy, ctEpszz, ctGamxy, ctGamyz, ctGamzx}, true},
    {ctIncPrincipalStrain, {ctdEpsxx, ctdEpsyy, ctdEpszz, ctdGamxy, ctdGamyz, ctdGamzx}, true},
    {ctPhasePrincipalStrain, {ctPEpsxx, ctPEpsyy, ctPEpszz, ctPGamxy, ctPGamyz, ctPGamzx}, true},
    {ctPrincipalTotalStress, EffectiveStresses, false, true},
    {ctPrincipalEffectiveStress, EffectiveStresses},
};
// Scalars without a tensor of their own. Being listed here makes the displayed quantity the
// pressure in Sum, which gives three equal axes.
constexpr TContourType Pressures[] = {ctPExcess,      ctPActive, ctPSteady, ctPSteadyWithSuction,
                                      ctPActivePhase, ctPWater};

double WeightedSum(const TResultQuery& Query, TNSPType Kind, int Element, std::span<const double> Weights)
{
    double Sum = 0;
    // Skipping a negligible weight also keeps out a value that is not a number: even 0 times NaN
    // is NaN and would spoil the whole sum.
    for (int Local = 0; Local < std::ssize(Weights); ++Local)
        if (std::abs(Weights[Local]) >= NegligibleWeight)
            Sum += Weights[Local] * Query.Value({Kind, Element, Local});
    return Sum;
}

// The weights of the element's nodes at Point, or nothing if it has no local position in the
// element. Callers cut the array to the number of nodes.
std::optional<TShapeArray> ShapeArrayAt(const TSvkPoint& Point, const TSoilElem& Element)
{
    const std::optional<TLocalPos> Local = Element.PointFactors(Point);
    return Local ? std::optional(Element.Type().ShapeFunctions->ShapeValues(*Local)) : std::nullopt;
}

} // namespace

// Sorts the displayed quantity into one of three cases. A tensor group supplies components, a
// listed pressure fills FPressure, and for anything else both stay empty, so that Sum returns no
// axes. FPressureType starts as the displayed quantity because AtPoints needs one column even
// without components.
TElementTensors::TElementTensors(const TPlotContext& Context)
    : FQuantity(Context.DisplayedQuantity()), FPressureType(Context.DisplayManager.Quantity())
{
    const TContourType Quantity = Context.DisplayManager.Quantity();
    if (std::ranges::count(Pressures, Quantity) > 0)
        FPressure = FQuantity;
    for (const TTensorGroup& Group : TensorGroups) {
        const std::span Single = PrincipalValuesOf(Group.All);
        // The position among the single principal values, or 3 if the quantity is none of them.
        // For the second value of a group Axis is 1 and that axis alone is shown; for Group.All it
        // is 3 and FShownAxis becomes -1.
        const int Axis = int(std::ranges::find(Single, Quantity) - Single.begin());
        if (Axis == 3 && Quantity != Group.All)
            continue;
        FShownAxis = Axis == 3 ? -1 : Axis;
        FIsStrain = Group.IsStrain;
        FComponents = Group.Components;
        FPressureType = ctPActive;
        if (Group.AddsPorePressure)
            FPressure.emplace(Context.ResultData, ctPActive, Context.DisplayManager.QueryOptions());
    }
}

// Adds up the weighted components first and takes principal values last, since principal values do
// not average. Two points of weight 0.5 with (XX, YY) of (100, 0) and (0, 100) give 50 and 50,
// whereas averaging their sorted principal values would give 100 and 0.
TPrincipalAxes TElementTensors::Sum(TNSPType Kind, int Element, std::span<const double> Weights) const
{
    if (FComponents.empty() && !FPressure)
        return {};
    TSymmetricTensor Sum;
    for (int Local = 0; Local < std::ssize(Weights) && !FComponents.empty(); ++Local)
        if (std::abs(Weights[Local]) >= NegligibleWeight) {
            // The tensor still needs UnitFactor, whereas WeightedSum takes Value as it comes; both
            // must be in display units before AxesOf adds them.
            const TSymmetricTensor Tensor = FQuantity.Tensor({Kind, Element, Local});
            for (const auto Entry : {&TSymmetricTensor::XX, &TSymmetricTensor::YY, &TSymmetricTensor::ZZ,
                                     &TSymmetricTensor::XY, &TSymmetricTensor::YZ, &TSymmetricTensor::ZX})
                Sum.*Entry += Weights[Local] * (FQuantity.UnitFactor() * Tensor.*Entry);
        }
    return AxesOf(Sum, FPressure ? WeightedSum(*FPressure, Kind, Element, Weights) : 0);
}

// Fetches one column per component, plus one for a pressure, and builds the axes row by row. The
// columns must be equally long, as the first one sets the number of points.
std::vector<TPrincipalAxes>
TElementTensors::AtPoints(const std::function<std::vector<double>(TContourType)>& ValuesOf) const
{
    std::vector<std::vector<double>> Columns;
    for (const TContourType Component : FComponents)
        Columns.push_back(ValuesOf(Component));
    // Without components the displayed quantity takes this column, so Columns has at least one
    // entry and front() is valid. It must be added last, because it is read through back().
    const bool HasPressure = FPressure || FComponents.empty();
    if (HasPressure)
        Columns.push_back(ValuesOf(FPressureType));

    std::vector<TPrincipalAxes> Axes(Columns.front().size());
    // Each task writes the entries of its own range and merely reads the columns, so no lock is
    // needed. ValuesOf is called beforehand, outside the tasks.
    ParallelFor(std::ssize(Axes), [&](std::int64_t First, std::int64_t End) {
        for (std::int64_t Point = First; Point < End; ++Point) {
            std::array<double, 6> C{};
            for (std::size_t Index = 0; Index < FComponents.size(); ++Index)
                C[Index] = Columns[Index][Point];
            // A shear strain of 0.004 enters the tensor as 0.002, while a shear stress is used as
            // it is.
            const double Shear = FIsStrain ? 0.5 : 1; // the tensor's part of a shear strain
            Axes[Point] = AxesOf({C[0], C[1], C[2], Shear * C[3], Shear * C[4], Shear * C[5]},
                                 HasPressure ? Columns.back()[Point] : 0);
        }
    });
    return Axes;
}

// The common last step of Sum and AtPoints. Effective values of -100, -60 and -50 with a pressure
// of -20 become -120, -80 and -70, along unchanged directions.
TPrincipalAxes TElementTensors::AxesOf(const TSymmetricTensor& Tensor, double Pressure) const
{
    if (FComponents.empty()) {
        // An undefined pressure gives no axes here, whereas with components it counts as zero if
        // it is NaN.
        if (!std::isfinite(Pressure))
            return {};
        return {
            {{TSvkPoint::UnitX(), Pressure}, {TSvkPoint::UnitY(), Pressure}, {TSvkPoint::UnitZ(), Pressure}},
            true};
    }

    const std::array<double, 3> Values = Tensor.PrincipalValues();
    if (!std::isfinite(Values[0]))
        return {};
    // Directions and Values must stay in the same order, for one index picks from both.
    const auto [First, Second, Third] = Tensor.PrincipalDirections();
    const std::array Directions{First, Second, Third};

    // Dry soil has no pore pressure.
    const double Added = std::isnan(Pressure) ? 0 : Pressure;
    TPrincipalAxes Result;
    for (int Axis = 0; Axis < 3; ++Axis)
        if (FShownAxis < 0 || Axis == FShownAxis)
            Result.Axes.Add({Directions[Axis], Values[Axis] + Added});
    return Result;
}

// Takes the values straight from the displayed query and just the directions from the tensor.
// UnitFactor and FPressure are therefore left out; adding the pressure here would count it twice
// in a total stress.
TPrincipalAxes TElementTensors::AtStressPoint(const TStressPoint& StressPoint) const
{
    const TResultEntity Entity =
        TResultEntity::SoilStressPoint(StressPoint.ElementIndex(), StressPoint.LocalIndex());
    const auto [First, Second, Third] = FQuantity.Tensor(Entity).PrincipalDirections();
    if (FShownAxis >= 0)
        return {{{std::array{First, Second, Third}[FShownAxis], FQuantity.Value(Entity)}}};
    const TSvkPoint Values = FQuantity.Vector(Entity);
    return {{{First, Values.X}, {Second, Values.Y}, {Third, Values.Z}}, FComponents.empty()};
}

// Gives each stress point the same weight, such as 0.25 for four. The array has a fixed size, so
// the span is cut to the points that exist, or Sum would query further ones.
TPrincipalAxes TElementTensors::SumStressPointTensors(const TSoilElem& Element) const
{
    TShapeArray Weights;
    Weights.fill(1.0 / Element.NrStressPoints());
    return Sum(nspStressPoint, Element.Index(), std::span(Weights).first(Element.NrStressPoints()));
}

TPrincipalAxes TElementTensors::InterpolateNodeTensor(const TSvkPoint& Point, const TSoilElem& Element) const
{
    const std::optional<TShapeArray> Weights = ShapeArrayAt(Point, Element);
    return Weights ? Sum(nspNode, Element.Index(), std::span(*Weights).first(Element.NrNodes()))
                   : TPrincipalAxes();
}

// Interpolates the displayed value itself, whereas InterpolateNodeTensor interpolates components
// and derives the axes afterwards. For a principal value the two can differ.
double TElementTensors::InterpolateNodeValue(const TSvkPoint& Point, const TSoilElem& Element) const
{
    const std::optional<TShapeArray> Weights = ShapeArrayAt(Point, Element);
    return Weights ? WeightedSum(FQuantity, nspNode, Element.Index(),
                                 std::span(*Weights).first(Element.NrNodes()))
                   : 1e-100;
}

// ---- Drawing ----

TPrincipalDirectionDrawer::TPrincipalDirectionDrawer(const TPlotContext& Context)
    : FContext(Context), FTensors(Context),
      FMinLength(Context.DisplayManager.ScaleValue(0.01 * Context.DisplayManager.DisplayedRange().MaxValue))
{
    // The order of the tests matters: temperature comes before groundwater, then strain, and what
    // remains gets the stress colour. Without a fixed colour each segment is coloured by its
    // value.
    const TContourType Quantity = Context.DisplayManager.Quantity();
    if (Is(Context.DisplayManager.PlotType(), TPlotTrait::IsColorless))
        FFixedColor = Context.Color(Quantity == ctSoilTemperatures       ? clContourIsolinesTemperatures
                                    : IsGroundwaterContourType(Quantity) ? clContourIsolinesWater
                                    : FTensors.IsStrain()                ? clDeformationsDirections
                                                                         : clStressDirections);
}

void TPrincipalDirectionDrawer::DrawPrincipalDirection(const TSvkPoint& Position,
                                                       const TPrincipalAxes::TAxis& Axis,
                                                       TPlotRecLinePieces& Lines) const
{
    // Half keeps its sign, which tells tension from compression below, while Length is the
    // magnitude that is compared with the limits.
    const double Half = FContext.DisplayManager.ScaleValue(Axis.Value / 2), Length = std::abs(2 * Half);
    if (!std::isfinite(Length) || Length == 0 || !Axis.Direction.IsFinite() ||
        FContext.DisplayManager.IsOutsideLegend(Axis.Value))
        return;
    // What lies beyond the legend by a rounding error has the colour of its end.
    const TLegendData& Legend = FContext.Legend;
    const double Covered = std::clamp(Axis.Value, Legend.MinValue(), Legend.MaxValue());
    const TColor Color =
        FFixedColor ? *FFixedColor : Legend.GetValueColor(Covered, Legend.MakeLegendColor(0, 0));
    const TSvkPoint Arm = Half * Axis.Direction;
    if (FMinLength < Length && Length < FContext.MeshDiagonal())
        Lines.AddLine(Position + Arm, Position - Arm, Color);

    const bool IsTension = Half > 0;
    // Ticks need a segment more than ten times as long as FMinLength, so short ones stay plain.
    if (IsTension && !FContext.DataModel.GenInfo.Is3D && FMinLength < 0.1 * Length) {
        // For a Length of 100, Arm reaches 50 and Across 2.5. Each tick runs from the end at 50
        // back to 45 and 2.5 to the side, so that both ends look like arrowheads pointing
        // outwards.
        const TSvkPoint Across = 0.025 * Length * Axis.Direction.Perp2D().Normalized();
        for (const TSvkPoint& End : {Arm, -Arm})
            for (const TSvkPoint& Side : {Across, -Across})
                Lines.AddLine(Position + End, Position + 0.9 * End + Side, Color);
    }
}

void TPrincipalDirectionDrawer::DrawAxes(const TSvkPoint& Position, const TPrincipalAxes& Axes,
                                         TPlotRecLinePieces& Lines) const
{
    for (const TPrincipalAxes::TAxis& Axis : Axes.Axes)
        DrawPrincipalDirection(Position, Axis, Lines);
}

void TPrincipalDirectionDrawer::DrawStressPointPrincipalDirections(const TStressPoint& StressPoint,
                                                                   TPlotRecLinePieces& Lines) const
{
    if (FContext.PassesFilter(StressPoint))
        DrawAxes(FContext.Deformation.GetSoilStressPointPosition(StressPoint),
                 FTensors.AtStressPoint(StressPoint), Lines);
}

// The plain mean of the positions matches the equal weights in SumStressPointTensors. PassesFilter
// is not asked here.
void TPrincipalDirectionDrawer::DrawElementPrincipalDirections(const TSoilElem& Element,
                                                               TPlotRecLinePieces& Lines) const
{
    TSvkPoint Sum;
    for (int Local = 0; Local < Element.NrStressPoints(); ++Local)
        Sum += FContext.Deformation.GetSoilStressPointPosition(Element.StressPoint(Local));
    DrawAxes((1.0 / Element.NrStressPoints()) * Sum, FTensors.SumStressPointTensors(Element), Lines);
}

// Position serves both to find the weights and to place the cross. Outside the element there are
// no axes, so nothing is drawn.
void TPrincipalDirectionDrawer::DrawStressPointDirectionAt(const TSvkPoint& Position,
                                                           const TSoilElem& Element,
                                                           TPlotRecLinePieces& Lines) const
{
    DrawAxes(Position, FTensors.InterpolateNodeTensor(Position, Element), Lines);
}

// Needs the whole list at once, because the spacing of a cross depends on its neighbours.
void TPrincipalDirectionDrawer::DrawCrosses(std::span<const TCross> Crosses) const
{
    TPlotRecLinePieces& Lines = FContext.PlotData.AddPlotRecLinePieces(layerGeo);
    std::vector<TSymbolInstance> Places;
    for (const auto& [Element, Local] : Crosses) {
        // Local is -1 for an element mean. The first stress point then stands in, as these places
        // serve to find the spacing and not to draw.
        const TStressPoint Point = FContext.Mesh.Element(Element).StressPoint(std::max(Local, 0));
        Places.emplace_back(FContext.Deformation.GetSoilStressPointPosition(Point) - Lines.Origin(), 0, 0);
    }
    // Crosses for which SpreadOut finds no positive spacing keep the mesh diagonal.
    std::vector<double> Spacing(Crosses.size(), FContext.MeshDiagonal());
    for (const TSpreadGroup& Group : SpreadOut(Places))
        if (Group.Spacing > 0)
            for (const int Cross : Group.Marks)
                Spacing[Cross] = Group.Spacing;

    const auto Fill = [&](TPlotRecLinePieces& Part, int First, int End) {
        for (int Index = First; Index < End; ++Index) {
            const TSoilElem Element = FContext.Mesh.Element(Crosses[Index].Element);
            // Taken before drawing, because a cross adds a varying number of lines: three
            // segments, more with ticks, or none if it is filtered out. The index refers to Part,
            // not to Lines.
            const int FirstLine = Part.Count();
            if (Crosses[Index].Local < 0)
                DrawElementPrincipalDirections(Element, Part);
            else
                DrawStressPointPrincipalDirections(Element.StressPoint(Crosses[Index].Local), Part);
            Part.SetEdgeLength(FirstLine, Spacing[Index]);
        }
    };
    FillSet(Lines, int(Crosses.size()), Fill);
    // Has to follow the filling, which sets the edge lengths.
    Lines.FadeWhereDense();
}

// Calls Visit one element at a time in ascending index order, so visitors may append to a vector
// without a lock.
template <typename F> void TPrincipalDirectionDrawer::ForEachElement(F Visit) const
{
    const TWorkplaneFilter Plane(FContext);
    for (int Index = 0; Index < FContext.Mesh.ElementCount(); ++Index)
        if (const TSoilElem Element = FContext.Mesh.Element(Index);
            FContext.IsElementShown(Index) && !FContext.IsElementSkipped(Index) && Plane.HasElement(Index))
            Visit(Element);
}

// The workplane is tested twice: for the element in ForEachElement and here for each of its stress
// points.
void TPrincipalDirectionDrawer::DrawAtAllStressPoints() const
{
    const TWorkplaneFilter Plane(FContext);
    std::vector<TCross> Crosses;
    ForEachElement([&](const TSoilElem& Element) {
        for (int Local = 0; Local < Element.NrStressPoints(); ++Local)
            if (Plane.HasStressPoint(Element.StressPoint(Local)))
                Crosses.push_back({Element.Index(), Local});
    });
    DrawCrosses(Crosses);
}

// The three crosses of a 12-point element belong to its stress points 3, 4 and 5, counted from 0,
// and so are subject to PassesFilter. A mean, marked by -1, is drawn without that test.
void TPrincipalDirectionDrawer::DrawAtAllCenters() const
{
    std::vector<TCross> Crosses;
    ForEachElement([&](const TSoilElem& Element) {
        if (Element.NrStressPoints() != 12)
            Crosses.push_back({Element.Index(), -1});
        else
            for (const int Inner : {3, 4, 5})
                Crosses.push_back({Element.Index(), Inner});
    });
    DrawCrosses(Crosses);
}
