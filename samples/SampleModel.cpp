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

TSampleCluster TSampleModel::ClusterOfCell(int I, int J)
{
    const bool IsRight = I >= 7;
    switch (J) {
    case 4:
        return IsRight ? scFillRight : scFillLeft;
    case 3:
        return IsRight ? scClayRight : scClayLeft;
    case 2:
        return scClayBelow;
    default:
        return scSand;
    }
}

bool TSampleModel::IsExcavated(TSampleCluster Cluster, const TSampleParts& Parts)
{
    return (Cluster == scFillRight && Parts.Has(spFirstCut)) ||
           (Cluster == scClayRight && Parts.Has(spSecondCut));
}

// --- Phases

TSampleModel::TSampleModel(TSampleKind Kind) : Kind(Kind), Phases(MakePhases(Kind == skSlope)) {}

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
    if (Kind != skSlope)
        return 28;
    // 2 : 3 down to the bed, and back to the regular grid below.
    return V >= -8 ? 24 - 1.5 * V : std::lerp(36., 28., (-8 - V) / 12);
}

std::array<double, 2> TSampleModel::FootingX() const
{
    return {Place(12, 0).X, Place(16, 0).X};
}

TSvkPoint TSampleModel::Place(double GridX, double GridV) const
{
    const auto Corner = [&](int I, int J) {
        const double X = I * CellSize, V = J * CellSize - Depth, Wall = WallX(V);
        return TSvkPoint{X <= 28 ? X * Wall / 28 : Wall + (X - 28) * (Width - Wall) / (Width - 28), V, 0};
    };
    const double X = GridX / CellSize, V = (GridV + Depth) / CellSize;
    const int I = std::clamp(int(X), 0, 11), J = std::clamp(int(V), 0, 4);
    const double U = X - I, W = V - J;
    // The triangle of the cell that the point lies in.
    if (U >= W)
        return (1 - U) * Corner(I, J) + (U - W) * Corner(I + 1, J) + W * Corner(I + 1, J + 1);
    return (1 - W) * Corner(I, J) + (W - U) * Corner(I, J + 1) + U * Corner(I + 1, J + 1);
}
