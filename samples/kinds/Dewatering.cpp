/*
 * Builds the dewatering sample by adding wells, a drain, flow boundaries, frost and phases to the
 * shared wall, cuts and anchors. The same water levels serve twice: they place the wells and set
 * their discharge, and they are the water of the phases in which those wells pump. Phases name
 * their parent by number, which makes the order of calculation differ from the order of the list.
 */
#include "samples/kinds/Kinds.h"

#include <algorithm>

// The anchored excavation, kept dry by wells in the sand and a drain in its floor, and left open for a
// winter. The first cut was inserted when the rest had been calculated, with a safety analysis of it.

void DrawDewatering(TSampleModel& Model)
{
    Model.Title = "Dewatered excavation in winter";
    Model.Slip = 0.03;
    // This call replaces the clusters and the next one appends structures, so both come before the
    // additions below.
    DrawWallAndCuts(Model);
    DrawAnchors(Model);

    // The level falls evenly towards the well that pumps, which takes all that flows through the sand.
    const TSampleLevel Pumped{-4, -8, 0, 24}, Deepened{-4, -9, 0, 40};
    // Discharge is permeability times thickness times slope. A fall from -4 to -8 over 24 m is a
    // slope of -1/6, so 8 m of sand gives -4/3 times the permeability; the minus marks water taken
    // out. Sand must stay at index 2 of the layers, with the clay just above it.
    const auto Well = [&](const char* Name, TSamplePart Part, const TSampleLevel& Level) {
        const TSampleSoil& Sand = Model.Layers()[2];
        const double Thickness = Model.Layers()[1].Bottom - Sand.Bottom;
        return TDrawnStructure{.Type = fsWell,
                               .Name = Name,
                               .Part = Part,
                               .From = {Level.To, -12, 0},
                               .To = {Level.To, -18, 0},
                               .RefinesMesh = true,
                               .Discharge = Sand.Permeability * Thickness * Level.SlopeAt(1),
                               .Head = Level.Right};
    };
    // The 28 returns in the ground levels and the bulges of the phases, and the -8 in the drain
    // and the excavated level. Change them together.
    const TSvkPoint WallTop{28, 0, 0}, FloorLeft{28, -8, 0}, FloorRight{Model.Width, -8, 0};
    Model.Structures.insert(Model.Structures.end(), {Well("Well behind the wall", spWell, Pumped),
                                                     Well("Well in the excavation", spSecondWell, Deepened),
                                                     {.Type = fsDrain,
                                                      .Name = "Floor drain",
                                                      .Part = spDrain,
                                                      .From = FloorLeft,
                                                      .To = {36, -8, 0},
                                                      .Discharge = -0.02,
                                                      .Head = -8}});
    // Closed runs up the right edge to the floor, seepage along the floor to the wall,
    // infiltration from the wall top to X = 8, and flux from there to the origin. Neighbours share
    // an end point, so nodes at X = 8 lie on two boundaries.
    Model.Boundaries.insert(Model.Boundaries.end(),
                            {{TDrawnBoundary::Closed, {Model.Width, -Model.Depth, 0}, FloorRight},
                             {TDrawnBoundary::Seepage, FloorRight, FloorLeft},
                             {TDrawnBoundary::Infiltration, WallTop, {8, 0, 0}},
                             {TDrawnBoundary::Flux, {8, 0, 0}, {}}});

    // Frost enters a half space from the nearest surface.
    Model.Cooling = [=](const TSvkPoint& P, double Days) {
        // Distance to the corner region right of and above FloorLeft, and 0 inside it. The point
        // (25, -12) is 3 m and 4 m away, so 5 m; that is less than its depth of 12 m and decides
        // the cooling. At a surface erfc(0) is 1, which gives the full 18 degrees.
        const double ToExcavation =
            std::hypot(std::max(0., FloorLeft.X - P.X), std::max(0., FloorLeft.Y - P.Y));
        return 18 *
               std::erfc(std::min(-P.Y, ToExcavation) / (2 * std::sqrt(TSampleModel::Diffusivity * Days)));
    };

    const TSampleLevel Excavated{0, -8, 28, 30}, OneCut{0, -4, 28, 30};
    // Number of "Excavation to -4 m", counted from 1 in the list below. It must follow if phases
    // are added before that one or moved.
    constexpr int InsertedPhase = 5;
    // Following the parents, the order is 1, 2, 5, 3, 4, with 6 branching off 5. Phase 3 thus
    // builds on a phase that stands later in the list, so the list can't be calculated from top to
    // bottom.
    Model.Phases.insert(
        Model.Phases.end(),
        {{.Name = "Sheet pile wall",
          .Parent = 0,
          .Parts = {spWall},
          .Movements = {{smkUniform, 0.002}},
          .WallMoment = 5},
         {.Name = "Pumping test",
          .Parent = 1,
          .CalcType = TSamplePhase::SteadyFlow,
          .Parts = {spWall, spWell},
          .Water = Pumped,
          .HasFlowCalculation = true},
         {.Name = "Excavation to -8 m",
          .Parent = InsertedPhase,
          .StepCount = 3,
          .Parts = {spWall, spWell, spFirstCut, spSecondCut, spAnchor, spDrain},
          .Movements = {{smkTrough, -0.05, 48, 0, 14},
                        {smkBulge, 0.025, 28, 0, 9},
                        {smkTrough, 0.018, 22, 0, 8}},
          .Ground = Excavated,
          .Water = Pumped,
          .HasFlowCalculation = true,
          .WallMoment = 180,
          .AnchorForce = 165},
         {.Name = "Winter, 90 days",
          .Parent = 3,
          .StepCount = 4,
          .Days = 90,
          .Parts = {spWall, spSecondWell, spFirstCut, spSecondCut, spAnchor, spDrain, spCooling},
          .Movements = {{smkUniform, -0.006}, {smkBulge, 0.003, 28, 0, 4}},
          .Ground = Excavated,
          .Water = Deepened,
          .HasFlowCalculation = true,
          .WallMoment = 20,
          .AnchorForce = 25},
         {.Name = "Excavation to -4 m",
          .Parent = 2,
          .StepCount = 2,
          .Days = 10,
          .Parts = {spWall, spWell, spFirstCut},
          .Movements = {{smkTrough, -0.02, 48, 0, 14}, {smkBulge, 0.012, 28, 0, 9}},
          .Ground = OneCut,
          .Water = Pumped,
          .HasFlowCalculation = true,
          .WallMoment = 60,
          .IsAddedLater = true},
         {.Name = "Safety of the first cut",
          .Parent = InsertedPhase,
          .CalcType = TSamplePhase::Safety,
          .LoadInput = TSamplePhase::IncrementalMultipliers,
          .StepCount = 2,
          .Parts = {spWall, spWell, spFirstCut},
          .Movements = {{smkSlip, 0.2, 30, 2, 16}},
          .Ground = OneCut,
          .Water = Pumped,
          .HasFlowCalculation = true,
          .WallMoment = 60,
          .IsAddedLater = true}});
}
