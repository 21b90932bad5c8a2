/*
 * Fills the model for the four kinds that share one story: a wall, two cuts, anchors, a footing,
 * then consolidation and a safety analysis. MakePhases supplies that story as data, with the slope
 * differing in its levels, names and last parts. DrawExcavation adds the phases, the shared wall
 * and anchors and then the loads, and goes on to a mattress and a waler in 3D. A structure shows
 * up in a phase through its part, so parts and phases have to be changed together.
 */
#include "samples/kinds/Kinds.h"

#include "samples/SampleMaterials.h"

#include <numbers>

// A footing on the left, and on the right an excavation in two cuts behind an anchored wall (on the slope:
// behind its lined face).

namespace {
// What the four kinds have in common; the slope has gentler edges and ends under water.
std::vector<TSamplePhase> MakePhases(bool IsSlope)
{
    constexpr double H = TSampleModel::Depth;

    const double Edge = IsSlope ? 24 : 28; // of the excavation, at ground level
    // The slope falls 4 m over 6 m and then 8 m over 12 m, so both cuts keep the same gradient.
    // Behind a wall both end at 30, and the deeper cut is simply steeper.
    const TSampleLevel Flat{0, 0, 0, H}, OneCut{0, -4, Edge, 30}, TwoCuts{0, -8, Edge, IsSlope ? 36. : 30.};
    // Equal heights at both ends make this level flat, as with Flat above, so H does not affect
    // the height.
    const TSampleLevel Water{-4, -4, 0, H};
    // The lowered water reaches -8, the level of the floor, at X = 36 on the slope, which is where
    // the ground gets there too. With a wall it does so at 28, the edge.
    const TSampleLevel Lowered = IsSlope ? TSampleLevel{-4, -8, 12, 36} : TSampleLevel{-4, -8, 20, 28};
    // The filled canal stands at -6, 2 m above its floor. At X = 33 the slope is at -8 * 9 / 12 =
    // -6, so the level bends just where it meets the ground.
    const TSampleLevel Flooded = IsSlope ? TSampleLevel{-4, -6, 12, 33} : Lowered;

    // Each set holds all parts of the one before it, because a phase lists everything present and
    // not just what is new.
    const TSampleParts Wall{spWall}, First{spWall, spFirstCut}, Anchored{spWall, spFirstCut, spAnchor},
        Second{spWall, spFirstCut, spAnchor, spSecondCut},
        Loaded{spWall, spFirstCut, spAnchor, spSecondCut, spFooting};
    // Only the slope gets water as a part. Without it WriteWaterLoads returns at once and the
    // canal puts no load on the soil.
    TSampleParts Last = Loaded;
    if (IsSlope)
        Last.Include(spWater);

    // Shared by the settlement under the load and by the consolidation, so that both troughs have
    // the same centre.
    const double LoadX = IsSlope ? 12 : 14;
    const TSampleMovement Load{smkTrough, 0.025, LoadX, 0, 6, 0.0015, true};
    const TSampleMovement Slip =
        IsSlope ? TSampleMovement{smkSlip, 0.2, 34, 10, 18.5} : TSampleMovement{smkSlip, 0.2, 30, 2, 16};

    // Parents count from 1 in this list, and 0 is the state before it. Consolidation and Safety
    // both start from phase 5, so Safety has the parts and the water of that phase and not those
    // of the consolidation. Inserting a phase shifts the numbers after it.
    return {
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
         .CalcType = TSamplePhase::Consolidation,
         .StepCount = 4,
         .Days = 200,
         .Parts = Last,
         .Movements = {{smkTrough, 0.012, LoadX, 0, 9}},
         .Ground = TwoCuts,
         .Water = Flooded},
        {.Name = "Safety",
         .Parent = 5,
         .CalcType = TSamplePhase::Safety,
         .LoadInput = TSamplePhase::IncrementalMultipliers,
         .StepCount = 4,
         .Parts = Loaded,
         .Movements = {Slip},
         .Ground = TwoCuts,
         .Water = Lowered,
         .WallMoment = 60,
         .AnchorForce = 15},
    };
}

// Continuous over the anchors, which stand 8 m apart.
TSampleForces WalerForces(const TClosedForm& Exact, const TSvkPoint& P)
{
    // One full wave per anchor spacing, so the forces repeat from anchor to anchor.
    constexpr double Waves = 2 * std::numbers::pi / 8;
    // The 4 is the Z of the first anchor row in DrawAnchors. With an anchor force of 100, M is -40
    // at Z = 4 and 12 and 40 at Z = 8. Q is the derivative of M, so it is 0 at those places and
    // peaks at about 31 at Z = 6.
    const double Angle = Waves * (Exact.Model().Local(P).Z - 4), Moment = 0.4 * Exact.AnchorForce();
    return {.N = -0.1 * Exact.AnchorForce(),
            .Q = Moment * Waves * std::sin(Angle),
            .M = -Moment * std::cos(Angle)};
}
} // namespace

void DrawExcavation(TSampleModel& Model)
{
    constexpr const char* Titles[] = {"Footing beside an anchored excavation", "Cutting for a canal",
                                      "Footing beside an anchored excavation, 3D",
                                      "Footing beside an anchored excavation, 3D in layers"};
    // Kind is the index, so the titles must keep the order of the enumerators, and a kind beyond
    // these four must not get here.
    Model.Title = Titles[Model.Kind];
    std::ranges::move(MakePhases(Model.Kind == skSlope), std::back_inserter(Model.Phases));
    DrawWallAndCuts(Model);
    DrawAnchors(Model);

    const bool Is3D = Model.Is3D();
    // In 3D From and To are opposite corners of a rectangle, in 2D the ends of a line. The crane
    // stands on top of the wall, in 3D at Z = 12, level with the middle anchor.
    const TSvkPoint From{Model.FootingX()[0], 0, Is3D ? Model.FootingB[0] : 0},
        To{Model.FootingX()[1], 0, Is3D ? Model.FootingB[1] : 0}, Crane{Model.WallX(0), 0, Is3D ? 12. : 0};
    // Refers to the vector itself and not to an element, so it stays valid while the calls below
    // make it grow.
    std::vector<TDrawnStructure>& Structures = Model.Structures;
    Structures.push_back({.Type = Is3D ? fsPlate : fsPlate2D,
                          .Name = "Footing",
                          .Part = spFooting,
                          .From = From,
                          .To = To,
                          .Material = FootingMaterial,
                          .RefinesMesh = true,
                          .Forces = [](const TClosedForm& Exact, const TSvkPoint& P) -> TSampleForces {
                              const auto [M, Q, N] = Exact.FootingForces(P);
                              return {.N = N, .Q = Q, .M = M, .M2 = 0.2 * M};
                          }});
    Structures.push_back({.Type = Is3D ? fsDistLoad : fsLineLoad,
                          .Name = "Footing load",
                          .Part = spFooting,
                          .From = From,
                          .To = To,
                          .Vector = {0, -Model.FootingLoad, 0}});
    // Pushes down and to the left, away from the excavation. It shares the part of the footing, so
    // it appears in the same phases.
    Structures.push_back({.Type = fsPointLoad,
                          .Name = "Crane",
                          .Part = spFooting,
                          .From = Crane,
                          .To = Crane,
                          .Vector = {-20, -50, 0}});
    if (!Is3D)
        return;
    // Both corners end up at Y = -4, because the footing is at 0: the mattress lies flat, 4 m
    // deep, and reaches 4 m beyond the footing on each side.
    Structures.push_back({.Type = fsGeoGrid,
                          .Name = "Mattress",
                          .Part = spFooting,
                          .From = From - TSvkPoint{4, 4, 4},
                          .To = To + TSvkPoint{4, -4, 4},
                          .Forces = [](const TClosedForm& Exact, const TSvkPoint&) {
                              return TSampleForces{.N = Exact.MatForce(), .N2 = Exact.MatForce()};
                          }});
    // Runs along the anchor heads over the full breadth and has the part of the anchors, whose
    // force WalerForces is derived from.
    Structures.push_back({.Type = fsBeam,
                          .Name = "Waler",
                          .Part = spAnchor,
                          .From = Model.AnchorHead(),
                          .To = Model.AnchorHead() + TSvkPoint{0, 0, Model.Breadth},
                          .Material = WalerMaterial,
                          .Forces = WalerForces});
}
