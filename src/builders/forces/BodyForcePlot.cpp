/*
 * Shows the forces on the body formed by the shown soil elements, as distributed loads, as
 * equivalent single forces, or both. Update computes the forces when their inputs have changed and
 * sets the scale factors; Draw relies on both, so Update has to run first. Each of them wraps the
 * stored forces in a TShownForces, which applies the flags and converts to display units. In 2D
 * the tractions along the sides become diagrams, in 3D they become arrows; applied loads and
 * resultants are arrows in either case.
 */
#include "builders/forces/BodyForcePlot.h"

#include "builders/drawers/Distributions.h"
#include "core/math/FieldSize.h"
#include "core/text/SignificantDigits.h"
#include "results/SoilResultPoint.h"

namespace {

using enum TForceKind;

// How one kind of force is switched on and coloured. AsLoads is its flag in the view of
// distributed loads, AsForces its flag in the view of equivalent forces; kinds may share a flag,
// as the two soil kinds do for their resultant.
struct TKindLook
{
    TForceKind Kind;
    TGeometryFlag AsLoads, AsForces;
    TColorIndex Fill, Line;
};
// LookOf and the drawers of DrawDistributions2D use the kind as an index into this table, so each
// row must stand at the position of its kind's value.
constexpr TKindLook Looks[] = {
    {Weight, gfGravityForce, gfGravityForce, clForcesGravity, clForcesGravity},
    {Water, gfWaterPressureForce, gfForcesWaterPressureForce, clWaterLoadBg, clWaterLoadLines},
    {Structure, gfStructureForce, gfStructureForce, clStructureForces, clStructureForces},
    {Load, gfForcesLoadsLoad, gfForcesLoadsForce, clLineLoad, clLineLoad},
    {Fixity, gfForcesPresDisplLoad, gfForcesPresDisplForce, clPrescribedDisplacements,
     clPrescribedDisplacements},
    {SoilNormal, gfNormalSoilStress, gfForcesSoilStressForce, clSoilStressBg, clSoilStressLines},
    {SoilShear, gfShearSoilStress, gfForcesSoilStressForce, clSoilStressBg, clSoilStressLines},
};
// Comparing with less_equal makes equal neighbours fail as well, so the kinds must strictly
// increase and a duplicate row does not compile.
static_assert(std::ranges::is_sorted(Looks, std::less_equal(), &TKindLook::Kind));

const TKindLook& LookOf(TForceKind Kind)
{
    return Looks[int(Kind)];
}

// A resultant is one arrow, so it may be longer than the distributions are high.
constexpr double ForceLength = 6;
// Shorter arrows, as a fraction of the longest, are left out.
constexpr double MinArrow = 1e-3;
// Only the longest arrows show their value.
constexpr std::size_t MaxLabels = 40;
// A label keeps these distances from its arrow and from other labels, as fractions of the mesh diagonal.
constexpr double LabelDistance = 0.025, LabelWidth = 0.065, LabelHeight = 0.03;
// With steps of LabelDistance, a label ends up at most 0.1 of the mesh diagonal beyond its arrow.
constexpr int MaxLabelSteps = 4;

// What the flags leave of the forces, in display units.
class TShownForces
{
public:
    // Vector is in display units and not yet scaled for drawing; EndsOf does that and picks the
    // side.
    struct TArrow
    {
        TForceKind Kind;
        TSvkPoint Position, Vector;
        TSvkPoint Outside{}; // it is drawn on this side of Position; else it ends there
        bool HasLabel = false;
    };
    // The tractions at one point; zero where they are not shown.
    struct TParts
    {
        TSvkPoint Water, Normal, Shear;
    };

    TShownForces(const TPlotContext& Context, const TBodyForces& Forces)
        : FContext(Context), FForces(Forces), FIsTotal(Context.Shows(gfForcesTotalStress)),
          FStress(Context.DataModel.GenInfo.GetConversionFactor(utStress)),
          FForce(Context.DataModel.GenInfo.GetConversionFactor(utPointForce))
    {
        // Taken from all totals, whatever the flags, so that switching a kind off does not change
        // which small forces count as nothing. It stays in storage units, like the forces it is
        // compared with.
        for (const TResultant& Total : Forces.Totals)
            FLargestTotal = std::fmax(FLargestTotal, Total.Force.GetLength());
    }

    // Splits a traction into water, normal and shear. With an outward normal (1, 0), PActive -20,
    // an effective traction (-30, 10) and a unit factor of 1, Water is (-20, 0), Normal (-30, 0)
    // and Shear (0, 10). For total stress Water stays zero and Normal becomes (-50, 0).
    TParts PartsOf(const TBodySide& Side, const TTraction& Traction) const
    {
        const TSvkPoint Pore = FStress * Traction.PActive * Traction.Normal,
                        Effective = FStress * Traction.Effective;
        const TSvkPoint Normal = TSvkPoint::InProd(Effective, Traction.Normal) * Traction.Normal;
        TParts Parts;
        if (!FIsTotal && AsLoads(Water))
            Parts.Water = Pore;
        if (AsLoads(Side.Kind))
            Parts.Normal = FIsTotal ? Normal + Pore : Normal;
        // Only soil has a separate flag for shear; for other kinds one flag governs both parts.
        if (AsLoads(Side.Kind == SoilNormal ? SoilShear : Side.Kind))
            Parts.Shear = Effective - Normal;
        return Parts;
    }

    // Distributed loads, and in 3D the tractions.
    std::vector<TArrow> StressArrows() const
    {
        std::vector<TArrow> Arrows;
        for (const TAppliedForce& Force : FForces.Applied)
            if (Force.IsStress && AsLoads(Force.Kind))
                Arrows.push_back({Force.Kind, Force.Position, FStress * Force.Force});
        // In 2D the tractions are drawn by DrawDistributions2D, so adding them here would show
        // them twice.
        if (!FContext.Mesh.ElementType().Is3D() || !FContext.Shows(gfForcesAsLoads))
            return Arrows;
        for (const TBodySide& Side : FForces.Sides) {
            // One arrow position per side is enough in 3D; the side must have at least one
            // traction.
            const TTraction& Traction = Side.Tractions[0];
            const auto [Pore, Normal, Shear] = PartsOf(Side, Traction);
            const TSvkPoint Position = Place(Side, Traction);
            Arrows.push_back({Water, Position, Pore, Traction.Normal});
            // Moved outwards by the drawn length of the water arrow, so that the soil arrow is
            // stacked on it. Parts that are switched off give zero vectors, which DrawStressArrows
            // drops.
            Arrows.push_back(
                {Side.Kind, Position + Length(Pore) * Traction.Normal, Normal + Shear, Traction.Normal});
        }
        return Arrows;
    }

    std::vector<TArrow> ForceArrows() const
    {
        std::vector<TArrow> Arrows;
        // The limits are tested in storage units, and the conversion to display units follows for
        // forces that pass.
        const auto Add = [&](TForceKind Kind, const TSvkPoint& Position, const TSvkPoint& Force,
                             const TSvkPoint& Outside, bool HasLabel) {
            const double Length = Force.GetLength();
            if (Length > NegligibleForce(FContext.DataModel) && !IsNothingBeside(FLargestTotal, Length))
                Arrows.push_back({Kind, Position, FForce * Force, Outside, HasLabel});
        };
        // The weight passes its own direction as the outside, so its arrow starts at the centre of
        // gravity instead of ending there.
        if (AsLoads(Weight) || AsForces(Weight))
            Add(Weight, FForces.CenterOfGravity, FForces[Weight].Force, FForces[Weight].Force, true);
        // The load view shows all single forces of a kind, the view of equivalent forces just the
        // added ones. Without an outside the arrow ends at the point where the force acts.
        for (const TAppliedForce& Force : FForces.Applied)
            if (!Force.IsStress && (AsLoads(Force.Kind) || (Force.IsAdded && AsForces(Force.Kind))))
                Add(Force.Kind, Force.Position, Force.Force, {}, Force.IsAdded);
        for (const TBodyStretch& Stretch : FForces.Stretches) {
            const auto AddResultant = [&](TForceKind Kind, const TResultant& Resultant) {
                if (AsForces(Kind))
                    Add(Kind, Stretch.PointOfAction(Resultant, FForces.Centroid), Resultant.Force,
                        Stretch.Normal, true);
            };
            // A copy, because for total stress the water is added to it. This happens before
            // PointOfAction, so that the arrow acts where the combined resultant does, and the
            // water then gets no arrow of its own.
            TResultant Effective = Stretch.Effective;
            AddResultant(Stretch.Kind, FIsTotal ? Effective += Stretch.Water : Effective);
            if (!FIsTotal)
                AddResultant(Water, Stretch.Water);
        }
        return Arrows;
    }

    // Of all that is drawn, with the soil stacked on the water.
    double LargestStress() const
    {
        double Largest = 0;
        for (const TAppliedForce& Force : FForces.Applied)
            if (Force.IsStress && AsLoads(Force.Kind))
                Largest = std::fmax(Largest, FStress * Force.Force.GetLength());
        for (const TBodySide& Side : FForces.Sides)
            for (const TTraction& Traction : Side.Tractions) {
                const auto [Pore, Normal, Shear] = PartsOf(Side, Traction);
                // Water and normal stress add up because they are stacked, while shear starts from
                // the side itself. Water 20, normal 30 and shear 40 give 50, not 90.
                Largest =
                    std::fmax(Largest, std::fmax(Pore.GetLength() + Normal.GetLength(), Shear.GetLength()));
            }
        return Largest;
    }

    TSvkPoint Place(const TBodySide& Side, const TTraction& Traction) const
    {
        return FContext.Deformation.ExplodedWithSoil(Side.Side.Element, Traction.Position);
    }
    // Depends on the current scale factor, unlike LargestStress and ForceArrows, from which Update
    // derives that factor.
    double Length(const TSvkPoint& Stress) const
    {
        return FContext.DisplayManager.ScaleFactors().ScaleValue(sgForcesLoad, Stress.GetLength());
    }

private:
    bool AsLoads(TForceKind Kind) const
    {
        return FContext.Shows(gfForcesAsLoads) && FContext.Shows(LookOf(Kind).AsLoads);
    }
    bool AsForces(TForceKind Kind) const
    {
        return FContext.Shows(gfForcesAsEquivalentForces) && FContext.Shows(LookOf(Kind).AsForces);
    }

    const TPlotContext& FContext;
    const TBodyForces& FForces;
    const bool FIsTotal;
    const double FStress, FForce; // from storage units
    double FLargestTotal = 0;
};

using TArrow = TShownForces::TArrow;

double Longest(std::span<const TArrow> Arrows)
{
    // Zero for an empty list, which callers can use as a limit or range.
    double Length = 0;
    for (const TArrow& Arrow : Arrows)
        Length = std::fmax(Length, Arrow.Vector.GetLength());
    return Length;
}

// Tail and head.
std::pair<TSvkPoint, TSvkPoint> EndsOf(const TPlotContext& Context, const TArrow& Arrow, TScaleGroup Group)
{
    const TSvkPoint Vector = Context.DisplayManager.ScaleFactors().ScaleVector(Group, Arrow.Vector);
    // A force that points outwards starts at Position, any other ends there. With the outside (0,
    // 1), a scaled vector (0, 5) runs from Position to 5 above it, and (0, -5) runs from 5 above
    // down to Position, pressing on the body. A zero Outside gives a product of 0 and thus the
    // second case.
    if (TSvkPoint::InProd(Vector, Arrow.Outside) > 0)
        return {Arrow.Position, Arrow.Position + Vector};
    return {Arrow.Position - Vector, Arrow.Position};
}

void DrawStressArrows(const TPlotContext& Context, std::span<const TArrow> Arrows)
{
    TPlotRecArrows& Set = Context.PlotData.AddArrows(layerStructures);
    // The comparison below is strict, so zero vectors are left out even when the longest arrow is
    // itself zero.
    const double Shortest = MinArrow * Longest(Arrows);
    for (const TArrow& Arrow : Arrows)
        if (const auto [Tail, Head] = EndsOf(Context, Arrow, sgForcesLoad);
            Arrow.Vector.GetLength() > Shortest)
            Set.Add(Tail, Head, Context.Color(LookOf(Arrow.Kind).Line));
}

// The first place beyond an arrow's far end that no other label takes; nullopt if there is none nearby.
std::optional<TSvkPoint> FindLabelPlace(const TPlotContext& Context, const TSvkPoint& FarEnd,
                                        const TSvkPoint& Direction, std::span<const TSvkPoint> Taken)
{
    const double Diagonal = Context.MeshDiagonal();
    // Labels are wider than high, so their vertical distance is tested separately, along Z or Y
    // depending on the model.
    const bool IsZUp = Context.DataModel.GenInfo.Is3D && !Context.DataModel.GenInfo.IsYUP;
    for (int Step = 1; Step <= MaxLabelSteps; ++Step) {
        // With a diagonal of 100 the places tried lie 2.5, 5, 7.5 and 10 beyond the far end. A
        // label 5 away blocks a place if its vertical offset is 2, but not if it is 4, since the
        // limit is 3.
        const TSvkPoint Place = FarEnd + Step * LabelDistance * Diagonal * Direction;
        const auto Covers = [&](const TSvkPoint& Other) {
            const TSvkPoint Offset = Other - Place;
            return Offset.GetLength() < LabelWidth * Diagonal &&
                   std::abs(IsZUp ? Offset.Z : Offset.Y) < LabelHeight * Diagonal;
        };
        if (std::ranges::none_of(Taken, Covers))
            return Place;
    }
    return {};
}

void DrawForceArrows(const TPlotContext& Context, std::vector<TArrow> Arrows)
{
    // The limit is computed once, in the capture, before anything is erased. If the longest arrow
    // is 2000, those below 2 go.
    std::erase_if(Arrows, [Shortest = MinArrow * Longest(Arrows)](const TArrow& Arrow) {
        return Arrow.Vector.GetLength() < Shortest;
    });
    // Longest first, so that the long arrows get the labels and the nearest free places before the
    // limit is reached.
    std::ranges::stable_sort(Arrows, std::greater(),
                             [](const TArrow& Arrow) { return Arrow.Vector.GetSquaredLength(); });
    std::vector<TSvkPoint> Labels;
    for (const TArrow& Arrow : Arrows) {
        const auto [Tail, Head] = EndsOf(Context, Arrow, sgForcesForce);
        // The weight and the forces of inner nodes lie inside a 3D body.
        const bool IsInside = Arrow.Kind == Weight || (Arrow.HasLabel && Arrow.Outside == TSvkPoint());
        // It must stand out from the distribution of the same kind, and from the label's background.
        const TColor Color = Darkened(Darkened(Darkened(Context.Color(LookOf(Arrow.Kind).Line))));
        Context.PlotData.AddArrow(Tail, Head, layerAboveStructures, {.Color = Color, .Width = 3})
            .IsDepthSensitive = !IsInside;
        // The arrow itself is already drawn. Labels counts the texts placed, so an arrow that
        // finds no place does not use up the limit.
        if (!Arrow.HasLabel || Labels.size() == MaxLabels)
            continue;
        // EndsOf returns Position unchanged as one of the two ends, so an exact comparison finds
        // the other.
        const TSvkPoint FarEnd = Tail == Arrow.Position ? Head : Tail;
        const auto Place = FindLabelPlace(Context, FarEnd, (FarEnd - Arrow.Position).Normalized(), Labels);
        if (!Place)
            continue;
        Context.PlotData
            .AddLine(FarEnd, *Place, layerAboveStructures, {.Color = Color, .Width = 1, .Pen = Qt::DotLine})
            .IsDepthSensitive = !IsInside;
        // Storing the place here also marks it as taken for the shorter arrows that follow.
        Context.PlotData
            .AddText(Labels.emplace_back(*Place), FormatSignificant(4, Arrow.Vector.GetLength()),
                     layerTopMost,
                     {.Color = Color, .Background = Context.Color(clHintBoxBg), .Font = {.Size = 8}})
            .IsDepthSensitive = !IsInside;
    }
}

// Pressure is drawn outside the body, with the soil stacked on the water. Shear is an open diagram; outside
// means that it acts anticlockwise around the body.
void DrawDistributions2D(const TPlotContext& Context, const TBodyForces& Forces, const TShownForces& Shown)
{
    // One drawer per row of Looks, in the same order, so that a kind is also its index. A deque
    // can grow without moving the drawers.
    std::deque<TDistributionDrawer> Drawers;
    for (const TKindLook& Look : Looks) {
        const TColor Fill = Context.Color(Look.Fill), Line = Context.Color(Look.Line);
        Drawers.emplace_back(
            Context, TDistributionDrawer::TStyle{sgForcesLoad, Fill, Line == Fill ? Darkened(Line) : Line});
    }
    for (const TBodySide& Side : Forces.Sides) {
        // Starts empty for each side, so that no diagram runs from the end of one side to the
        // start of the next.
        std::optional<std::array<TDistributionEnd, 3>> Previous;
        for (const TTraction& Traction : Side.Tractions) {
            const auto [Pore, Normal, Shear] = Shown.PartsOf(Side, Traction);
            const TSvkPoint &Base = Traction.Position, &Out = Traction.Normal;
            const double Pressure = -TSvkPoint::InProd(Pore, Out);
            // A traction against the outward normal counts as positive and is drawn outside. If
            // water presses with 20, the base of the soil diagram moves out by the drawn length of
            // 20; if water pulls, its diagram lies inside and the soil starts at the side itself.
            const std::array<TDistributionEnd, 3> Ends{
                {{Base, Out, Pressure},
                 {Pressure > 0 ? Base + Shown.Length(Pore) * Out : Base, Out,
                  -TSvkPoint::InProd(Normal, Out)},
                 {Base, Out, TSvkPoint::InProd(Shear, Out.Perp2D())}}};
            // A piece needs a previous point and a value at one end at least, so a diagram that
            // tapers to zero is still drawn, and a side with n points gives at most n - 1 pieces
            // per part.
            const auto Has = [&](int Part) {
                return Previous && ((*Previous)[Part].Value != 0 || Ends[Part].Value != 0);
            };
            if (Has(0))
                Drawers[int(Water)].DrawDistributionFilled((*Previous)[0], Ends[0]);
            if (Has(1))
                Drawers[int(Side.Kind)].DrawDistributionFilled((*Previous)[1], Ends[1]);
            if (Has(2))
                Drawers[int(Side.Kind == SoilNormal ? SoilShear : Side.Kind)].DrawDistributionOutline(
                    (*Previous)[2], Ends[2]);
            Previous = Ends;
        }
    }
}

} // namespace

QStringList HiddenForces(const TFlagManager& Flags)
{
    const TGeometryFlagSet& Shown = Flags.GeometryFlags();
    QStringList Hidden;
    for (const TKindLook& Look : Looks) {
        const bool IsShown = (Shown.Has(gfForcesAsLoads) && Shown.Has(Look.AsLoads)) ||
                             (Shown.Has(gfForcesAsEquivalentForces) && Shown.Has(Look.AsForces)) ||
                             (Look.Kind == Water && Shown.Has(gfForcesTotalStress)); // with that of the soil
        // Kinds that the default flags leave off are not reported, since their absence is normal.
        if (!IsShown && DefaultForceFlags().Has(Look.AsLoads))
            Hidden += CaptionOf(Look.AsLoads);
    }
    return Hidden;
}

TDisplayedRange TBodyForcePlot::Update(const TPlotContext& Context, TDisplayManager& Display)
{
    // What the computed forces depend on. Flags are not part of it: TShownForces applies them
    // afterwards, so switching a kind on or off needs no new computation.
    const std::tuple Key{Context.ResultData.Revision(),
                         Context.VisibilityManager.Leaves(TEntityKind::SoilElem).Revision(),
                         Display.SmoothMode};
    if (FKey != Key) {
        FForces = ComputeBodyForces(
            Context.ResultData, [&](int Element) { return Context.IsElementShown(Element); },
            Display.SmoothMode);
        FKey = Key;
    }

    const TShownForces Shown(Context, FForces);
    TDisplayedRange Result;
    // Both ranges are computed before the loop changes a scale factor. Dividing by ForceLength
    // makes the scaling treat a longest force of 1200 as 200, so its arrow comes out six times as
    // long as a value of 200.
    for (const auto& [Group, Unit, Range] :
         {std::tuple{sgForcesLoad, utStress, Shown.LargestStress()},
          {sgForcesForce, utPointForce, Longest(Shown.ForceArrows()) / ForceLength}}) {
        Display.ScaleFactors().SetUnitFactor(Group, Context.DataModel.GenInfo.GetConversionFactor(Unit));
        // A locked legend keeps its scale factor, but the unit factor is still updated and the
        // range still returned.
        if (!Display.LegendLocked())
            Display.ScaleFactors().SetAutoScaleFactor(Group, Range);
        // Only the group selected in the display supplies the range; if it is neither of these
        // two, the result keeps its default.
        if (Group == Display.GetScaleGroup())
            Result = {0, Range};
    }
    return Result;
}

void TBodyForcePlot::Draw(const TPlotContext& Context) const
{
    const TShownForces Shown(Context, FForces);
    if (!Context.Mesh.ElementType().Is3D())
        DrawDistributions2D(Context, FForces, Shown);
    // Also needed in 2D, where these arrows are the applied distributed loads.
    DrawStressArrows(Context, Shown.StressArrows());
    DrawForceArrows(Context, Shown.ForceArrows());
}
