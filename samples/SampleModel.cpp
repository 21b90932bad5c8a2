/*
 * Builds the model of a sample and answers what lies where, which structure is meant and which
 * phase a step belongs to. The constructor lays down soils, boundaries and a first phase, the
 * drawing function of the kind works on these, and the steps are numbered last. Several lookups
 * rely on the order of the lists.
 */
#include "samples/SampleModel.h"

#include "samples/Lining.h"
#include "samples/kinds/Kinds.h"

#include <algorithm>
#include <cmath>
#include <numbers>

TSampleModel::TSampleModel(TSampleKind Kind) : Kind(Kind)
{
    SoilSets = {{"Made ground", "#C8A878", -4, 17, 20, 25000, 0.30, 1, 30, 1},
                {"Soft clay", "#8FA08A", -12, 15, 17, 8000, 0.33, 8, 24, 1e-4},
                {"Dense sand", "#E8D27A", -20, 18, 20.5, 45000, 0.30, 1, 36, 5}};
    Boundaries = {{TDrawnBoundary::Closed, {0, -Depth, 0}, {Width, -Depth, 0}},
                  {TDrawnBoundary::Head, {0, 0, 0}, {0, -Depth, 0}}};
    Phases = {{.Name = "Initial phase", .CalcType = TSamplePhase::K0, .LoadInput = 0}};

    // The table is indexed by the kind, so its order must be that of the enumerators; the
    // assertion below checks only the number.
    constexpr void (*Draw[])(TSampleModel&) = {DrawExcavation, DrawExcavation, DrawExcavation, DrawExcavation,
                                               DrawTank,       DrawTunnel,     DrawDewatering, DrawQuay,
                                               DrawHeatPipes,  DrawSoftGround, DrawSoftGround};
    static_assert(std::size(Draw) == std::size(SampleKinds));
    Draw[Kind](*this);
    NumberSteps();
}

void TSampleModel::NumberSteps()
{
    // Step counts of 1, 5 and 3 give the steps 0 to 0, 1 to 5 and 6 to 8.
    int Step = 0;
    for (TSamplePhase& Phase : Phases) {
        Phase.FirstStep = Step;
        Step += Phase.StepCount;
        Phase.LastStep = Step - 1;
    }
}

// --- Soils

double TSampleSoil::K0() const
{
    return 1 - std::sin(Phi * std::numbers::pi / 180);
}

double TSampleSoil::Weight() const
{
    return Bottom < -4 ? GammaSat : GammaUnsat;
}

double TSampleSoil::Friction() const
{
    return std::tan(Phi * std::numbers::pi / 180);
}

int TSampleModel::SoilOf(TSampleCluster Cluster)
{
    return Cluster <= scFillRight ? 0 : Cluster <= scClayBelow ? 1 : 2;
}

const TSampleSoil& TSampleModel::SoilAt(double V) const
{
    // A border belongs to the soil below it, so -4 is in the second. Anything deeper than the
    // second bottom is in the third, without a lower limit.
    return SoilSets[V > SoilSets[0].Bottom ? 0 : V > SoilSets[1].Bottom ? 1 : 2];
}

int TSampleModel::ClusterAt(const TSvkPoint& Local) const
{
    const auto Contains = [&](const TDrawnCluster& Cluster) {
        if (Cluster.IsTunnel)
            return IsInTunnel(*this, Local);
        if (Cluster.IsRound && TSvkPoint::Distance({Local.X, 0, Local.Z}, Cluster.Axis()) > Cluster.Radius())
            return false;
        bool IsInside = false;
        const TSvkPoint* From = &Cluster.Outline.back();
        for (const TSvkPoint& To : Cluster.Outline) {
            // Each edge to the right of the point flips the answer, so an odd number means inside.
            // The comparison of heights counts a corner passed by the outline once, and drops
            // level edges before the division.
            if ((From->Y > Local.Y) != (To.Y > Local.Y) &&
                Local.X < std::lerp(From->X, To.X, (Local.Y - From->Y) / (To.Y - From->Y)))
                IsInside = !IsInside;
            From = &To;
        }
        return IsInside && Local.Z >= Cluster.FromB && Local.Z <= Cluster.ToB;
    };
    // Searches backwards, so where clusters overlap the one drawn last wins.
    const auto Found = std::find_if(Clusters.rbegin(), Clusters.rend(), Contains);
    Q_ASSERT(Found != Clusters.rend());
    return int(Clusters.rend() - Found) - 1;
}

bool TSampleModel::IsExcavated(TSampleCluster Cluster, const TSampleParts& Parts)
{
    return (Cluster == scFillRight && Parts.Has(spFirstCut)) ||
           (Cluster == scClayRight && Parts.Has(spSecondCut));
}

// --- Structures

const TDrawnStructure* TSampleModel::FindStructure(std::string_view Name) const
{
    const auto Found = std::ranges::find(Structures, Name, &TDrawnStructure::Name);
    return Found == Structures.end() ? nullptr : &*Found;
}

const TDrawnStructure* TSampleModel::FindStructure(TStructureType Type, int ChainNo) const
{
    // Chains count from 1 within their type: the number goes down only when the type fits.
    for (const TDrawnStructure& Structure : Structures)
        if (Structure.Type == Type && --ChainNo == 0)
            return &Structure;
    return nullptr;
}

std::array<TSvkPoint, 3> TSampleModel::AxesOf(const TDrawnStructure& Structure) const
{
    const TSvkPoint Span = Structure.To - Structure.From, Up = Global(TSvkPoint::UnitY());
    TSvkPoint First = Global(Span).Normalized();
    if (Structure.IsSurface())
        First = Span.Y == 0 ? TSvkPoint::UnitX() : -Up;
    // The third axis points up, or along X where the first is steep.
    const TSvkPoint Third = std::abs(TSvkPoint::InProd(First, Up)) < 0.5 ? Up : TSvkPoint::UnitX();
    // Third need not be square to First yet, so the returned third axis is worked out anew from
    // the other two.
    const TSvkPoint Second = TSvkPoint::UitProd(Third, First);
    return {First, Second, TSvkPoint::CrossProd(First, Second)};
}

// --- Phases

const TSamplePhase& TSampleModel::LastPhase() const
{
    // Phases added later must follow all others, of which there is at least one. If none was
    // added, this is the end of the list.
    return *std::prev(std::ranges::find(Phases, true, &TSamplePhase::IsAddedLater));
}

const TSamplePhase& TSampleModel::PhaseOfStep(int Step) const
{
    return *std::ranges::find_if(Phases, [&](const TSamplePhase& Phase) {
        return Step <= Phase.LastStep || &Phase == &Phases.back();
    });
}

// --- Places

double TSampleLevel::At(double X) const
{
    // Constant outside the range: with -2 at 10 and -6 at 20 it is -4 at 15 and still -6 at 25.
    return std::lerp(Left, Right, std::clamp((X - From) / (To - From), 0., 1.));
}

double TSampleLevel::SlopeAt(double X) const
{
    // The ends themselves count as level, and a range without length never reaches the division.
    return X > From && X < To ? (Right - Left) / (To - From) : 0;
}

double TSampleModel::WallX(double V) const
{
    // The face of the slope runs from 24 at height 0 to 36 at -8, and stays at 36 below that.
    return Kind == skSlope ? 24 - 1.5 * std::max(V, -8.) : UprightWallX;
}

std::array<double, 2> TSampleModel::FootingX() const
{
    return Kind == skSlope ? std::array{10., 14.} : std::array{12., 16.};
}
