#include "samples/SampleModel.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {
constexpr TSampleSoil SampleSoils[] = {
    {"Made ground", "#C8A878", -4, 17, 20, 25000, 0.30, 1, 30, 1},
    {"Soft clay", "#8FA08A", -12, 15, 17, 8000, 0.33, 8, 24, 1e-4},
    {"Dense sand", "#E8D27A", -20, 18, 20.5, 45000, 0.30, 1, 36, 5},
};

// What the four kinds have in common; the slope has gentler edges and ends under water.
std::vector<TSamplePhase> MakePhases(bool IsSlope)
{
    // As phase files number them.
    constexpr int ctConsolidation = 2, ctSafety = 6, ctK0 = 7, liIncrementalMultipliers = 204;
    constexpr double H = TSampleModel::Depth;

    const double Edge = IsSlope ? 24 : 28; // of the excavation, at ground level
    const TSampleLevel Flat{0, 0, 0, H}, OneCut{0, -4, Edge, 30}, TwoCuts{0, -8, Edge, IsSlope ? 36. : 30.};
    const TSampleLevel Water{-4, -4, 0, H};
    const TSampleLevel Lowered = IsSlope ? TSampleLevel{-4, -8, 12, 36} : TSampleLevel{-4, -8, 20, 28};
    const TSampleLevel Flooded = IsSlope ? TSampleLevel{-4, -6, 12, 33} : Lowered;

    const TSampleParts Wall{spWall}, First{spWall, spFirstCut}, Anchored{spWall, spFirstCut, spAnchor},
        Second{spWall, spFirstCut, spAnchor, spSecondCut},
        Loaded{spWall, spFirstCut, spAnchor, spSecondCut, spFooting};
    TSampleParts Last = Loaded;
    if (IsSlope)
        Last.Include(spWater);

    const double LoadX = IsSlope ? 12 : 14;
    const TSampleMovement Load{smkTrough, 0.025, LoadX, 0, 6, 0.0015, true};
    const TSampleMovement Slip =
        IsSlope ? TSampleMovement{smkSlip, 0.2, 34, 10, 18.5} : TSampleMovement{smkSlip, 0.2, 30, 2, 16};

    std::vector<TSamplePhase> Phases{
        {.Name = "Initial phase",
         .Parent = -1,
         .CalcType = ctK0,
         .LoadInput = 0,
         .Ground = Flat,
         .Water = Water},
        {.Name = IsSlope ? "Bored pile facing" : "Sheet pile wall",
         .Parent = 0,
         .StepCount = 2,
         .Parts = Wall,
         .Movements = {{smkUniform, 0.004}},
         .Ground = Flat,
         .Water = Water,
         .WallMoment = 5},
        {.Name = "Excavation to -4 m",
         .Parent = 1,
         .StepCount = 3,
         .Parts = First,
         .Movements = {{smkTrough, -0.02, 48, 0, 14},
                       {smkBulge, 0.012, Edge, 0, 9},
                       {smkTrough, 0.005, Edge - 6, 0, 5}},
         .Ground = OneCut,
         .Water = Water,
         .WallMoment = 60},
        {.Name = "Ground anchors",
         .Parent = 2,
         .StepCount = 2,
         .Parts = Anchored,
         .Movements = {{smkBulge, -0.003, Edge, 0, 7}},
         .Ground = OneCut,
         .Water = Water,
         .WallMoment = -20,
         .AnchorForce = 120},
        {.Name = "Excavation to -8 m",
         .Parent = 3,
         .StepCount = 4,
         .Parts = Second,
         .Movements = {{smkTrough, -0.035, 48, 0, 14},
                       {smkBulge, 0.018, Edge, 0, 9},
                       {smkTrough, 0.008, Edge - 6, 0, 5}},
         .Ground = TwoCuts,
         .Water = Lowered,
         .WallMoment = 140,
         .AnchorForce = 45},
        {.Name = "Footing loaded",
         .Parent = 4,
         .StepCount = 4,
         .Parts = Loaded,
         .Movements = {Load},
         .Ground = TwoCuts,
         .Water = Lowered,
         .WallMoment = 15,
         .AnchorForce = 6},
        {.Name = IsSlope ? "Canal filled, 200 days" : "Consolidation, 200 days",
         .Parent = 5,
         .CalcType = ctConsolidation,
         .StepCount = 4,
         .Days = 200,
         .Parts = Last,
         .Movements = {{smkTrough, 0.012, LoadX, 0, 9}},
         .Ground = TwoCuts,
         .Water = Flooded},
        {.Name = "Safety",
         .Parent = 5,
         .CalcType = ctSafety,
         .LoadInput = liIncrementalMultipliers,
         .StepCount = 4,
         .Parts = Loaded,
         .Movements = {Slip},
         .Ground = TwoCuts,
         .Water = Lowered,
         .WallMoment = 60,
         .AnchorForce = 15},
    };
    int Step = 0;
    for (TSamplePhase& Phase : Phases) {
        Phase.FirstStep = Step;
        Step += Phase.StepCount;
        Phase.LastStep = Step - 1;
    }
    return Phases;
}
} // namespace

// --- Soils

double TSampleSoil::K0() const
{
    return 1 - std::sin(Phi * std::numbers::pi / 180);
}

double TSampleSoil::Weight() const
{
    return Bottom < -4 ? GammaSat : GammaUnsat;
}

std::span<const TSampleSoil> TSampleModel::Soils() const
{
    return SampleSoils;
}

int TSampleModel::SoilOf(TSampleCluster Cluster)
{
    return Cluster <= scFillRight ? 0 : Cluster <= scClayBelow ? 1 : 2;
}

const TSampleSoil& TSampleModel::SoilAt(double V) const
{
    return SampleSoils[V > SampleSoils[0].Bottom ? 0 : V > SampleSoils[1].Bottom ? 1 : 2];
}

int TSampleModel::ClusterAt(const TSvkPoint& Local) const
{
    const auto Contains = [&](const TDrawnCluster& Cluster) {
        if (Cluster.IsTunnel)
            return TSvkPoint::Distance(Local, TunnelCenter) < TunnelRadius;
        bool IsInside = false;
        const TSvkPoint* From = &Cluster.Outline.back();
        for (const TSvkPoint& To : Cluster.Outline) {
            if ((From->Y > Local.Y) != (To.Y > Local.Y) &&
                Local.X < std::lerp(From->X, To.X, (Local.Y - From->Y) / (To.Y - From->Y)))
                IsInside = !IsInside;
            From = &To;
        }
        return IsInside && Local.Z >= Cluster.FromB && Local.Z <= Cluster.ToB;
    };
    const auto Found = std::find_if(Clusters.rbegin(), Clusters.rend(), Contains);
    Q_ASSERT(Found != Clusters.rend());
    return int(Clusters.rend() - Found) - 1;
}

bool TSampleModel::IsExcavated(TSampleCluster Cluster, const TSampleParts& Parts)
{
    return (Cluster == scFillRight && Parts.Has(spFirstCut)) ||
           (Cluster == scClayRight && Parts.Has(spSecondCut));
}

// --- Phases

TSampleModel::TSampleModel(TSampleKind Kind) : Kind(Kind), Phases(MakePhases(Kind == skSlope))
{
    const auto Layer = [](double Bottom, double Top, auto Left, auto Right) {
        return std::vector<TSvkPoint>{
            {Left(Bottom), Bottom, 0}, {Right(Bottom), Bottom, 0}, {Right(Top), Top, 0}, {Left(Top), Top, 0}};
    };
    const auto Left = [](double) { return 0.; };
    const auto Right = [](double) { return Width; };
    const auto Wall = [this](double V) { return WallX(V); };
    Clusters = {{"Made ground", 0, Layer(-4, 0, Left, Wall)},
                {"First cut", 0, Layer(-4, 0, Wall, Right), spFirstCut},
                {"Upper clay", 1, Layer(-8, -4, Left, Wall)},
                {"Second cut", 1, Layer(-8, -4, Wall, Right), spSecondCut},
                {"Lower clay", 1, Layer(-12, -8, Left, Right)},
                {"Sand", 2, Layer(-20, -12, Left, Right)}};
    const auto [From, To] = FootingX();
    Structures = {
        {fsPlate, "Wall", spWall, {WallX(0), 0, 0}, {WallX(WallToe()), WallToe(), Breadth}, 1, true},
        {fsPlate, "Footing", spFooting, {From, 0, 8}, {To, 0, 16}, 2, true}};
    if (Is3D()) {
        Structures.push_back({fsGeoGrid, "Mattress", spFooting, {From - 4, -4, 4}, {To + 4, -4, 20}});
        for (const double B : {4, 12, 20})
            Structures.push_back({fsNodeToNodeAnchor, "Anchor", spAnchor, AnchorHead() + TSvkPoint{0, 0, B},
                                  AnchorFoot() + TSvkPoint{0, 0, B}});
    } else {
        Structures[0].Type = Structures[1].Type = fsPlate2D;
        Structures.push_back({fsGeoGrid2D, "Grout", spAnchor, AnchorFoot(), GroutEnd()});
    }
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
    return std::lerp(Left, Right, std::clamp((X - From) / (To - From), 0., 1.));
}

double TSampleLevel::SlopeAt(double X) const
{
    return X > From && X < To ? (Right - Left) / (To - From) : 0;
}

double TSampleModel::WallX(double V) const
{
    return Kind == skSlope ? 24 - 1.5 * std::max(V, -8.) : 28;
}

std::array<double, 2> TSampleModel::FootingX() const
{
    return Kind == skSlope ? std::array{10., 14.} : std::array{12., 16.};
}
