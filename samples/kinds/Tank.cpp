/*
 * Builds the tank project, in which X is the radius. SlabForces and GridForces give the forces in
 * the slab and the geogrid from closed formulas that grow with the share of the load; the piles
 * get theirs from a function made in the loop of DrawTank. DrawTank sets up soils, layers and flow
 * boundaries, then the structures, then three phases in a row: building, filling and
 * consolidation.
 */
#include "samples/kinds/Kinds.h"

// A round tank on soft clay, axisymmetric about X = 0: a base slab on two rings of piles, over a geogrid.

namespace {
// The slab, its formula, the loads at its edge and the outer ring of piles all depend on this
// value.
constexpr double TankRadius = 10;

// A round plate on a ring of supports. Its shear also balances the hoop moment, so it is not dM/dr alone.
TSampleForces SlabForces(const TClosedForm& Exact, const TSvkPoint& P)
{
    // Rises from 2 with the empty tank to 8 with the full one.
    const double Load = 2 + 6 * Exact.Share(spLoad); // what the soil under the slab doesn't take
    // With the full load this is 5 * 8 = 40, the thrust of the shell that pulls at the edge.
    const double Tension = 5 * Load;
    // N and N2 are equal and constant, which balances along the radius without friction. Q is the
    // load inside the radius divided by its circumference, so 40 at the edge under a load of 8. M
    // is -160 in the middle then and vanishes at TankRadius.
    return {.N = Tension,
            .Q = Load * P.X / 2,
            .M = -Load * 3.2 / 16 * (TankRadius * TankRadius - P.X * P.X),
            .N2 = Tension};
}

// In equilibrium along the radius: the hoop force is the derivative of r N.
TSampleForces GridForces(const TClosedForm& Exact, const TSvkPoint& P)
{
    // With the full load, N falls from 12 on the axis to about 8.5 at the grid's end, X = 13, and
    // N2 to about 1.4. N2 would turn negative beyond 24 / sqrt(3), about 13.9, so a longer grid
    // needs another length than 24 here.
    const double Peak = 12 * Exact.Share(spLoad), Square = P.X * P.X / (24 * 24);
    return {.N = Peak * (1 - Square), .N2 = Peak * (1 - 3 * Square)};
}
} // namespace

void DrawTank(TSampleModel& Model)
{
    Model.Title = "Storage tank on soft clay";
    Model.RecordsHistory = Model.IsClassicMode = true;
    Model.Slip = 0.03;
    Model.SoilSets[0].Model = smvHardeningSoil;
    Model.SoilSets[0].CapShape = 1.028;
    Model.SoilSets[1].Model = smvSoftSoil;
    Model.SoilSets[1].CapShape = 1.3183;
    Model.SoilSets[2].Model = smvHSSmall;
    Model.SoilSets[2].CapShape = 1.5629;
    DrawLayers(Model);
    // Goes down the axis, along the bottom and up the far side. Symmetry lets nothing flow across
    // the axis, so it is closed like the bottom; water can leave at the far side, where the head
    // is given.
    Model.Boundaries = {{TDrawnBoundary::Closed, {0, 0, 0}, {0, -Model.Depth, 0}},
                        {TDrawnBoundary::Closed, {0, -Model.Depth, 0}, {Model.Width, -Model.Depth, 0}},
                        {TDrawnBoundary::Head, {Model.Width, -Model.Depth, 0}, {Model.Width, 0, 0}}};

    const TSvkPoint Edge{TankRadius, 0, 0};
    // Replaces the whole list, so the piles can only be appended afterwards. The two loads marked
    // IsSystemB belong to spFooting and are there from the first phase, while the other loads
    // belong to spLoad and come with the filling.
    Model.Structures = {{.Type = fsPlate2D,
                         .Name = "Base slab",
                         .Part = spFooting,
                         .From = {},
                         .To = Edge,
                         .RefinesMesh = true,
                         .Forces = SlabForces},
                        {.Type = fsGeoGrid2D,
                         .Name = "Geogrid",
                         .Part = spFooting,
                         .From = {0, -1.5, 0},
                         .To = {13, -1.5, 0},
                         .Forces = GridForces},
                        {.Type = fsLineLoad,
                         .Name = "Contents",
                         .Part = spLoad,
                         .From = {},
                         .To = Edge,
                         .Vector = {0, -Model.FootingLoad, 0}},
                        {.Type = fsLineLoad,
                         .Name = "Service road",
                         .Part = spFooting,
                         .From = {15, 0, 0},
                         .To = {19, 0, 0},
                         .Vector = {0, -10, 0},
                         .IsSystemB = true},
                        {.Type = fsPointLoad,
                         .Name = "Roof columns",
                         .Part = spLoad,
                         .From = {5, 0, 0},
                         .To = {5, 0, 0},
                         .Vector = {0, -15, 0}},
                        {.Type = fsPointLoad,
                         .Name = "Thrust of the shell",
                         .Part = spLoad,
                         .From = Edge,
                         .To = Edge,
                         .Vector = {40, 0, 0},
                         .Moment = 12},
                        {.Type = fsPointLoad,
                         .Name = "Weight of the shell",
                         .Part = spFooting,
                         .From = Edge,
                         .To = Edge,
                         .Vector = {0, -30, 0},
                         .IsSystemB = true}};
    // The point in "5." matters: both values must be double for the list to have one type. The
    // inner ring stands under the roof columns, the outer one under the shell.
    for (const double X : {5., TankRadius}) {
        const TSvkPoint Head{X, 0, 0}, Foot{X, -15, 0};
        // The exact comparison for RefinesMesh holds because X is a copy of TankRadius in the
        // second round. Only the outer ring refines the mesh. The function captures by copy, as
        // Head, Foot and X end with each round.
        Model.Structures.push_back(
            {.Type = fsEmbeddedPileRow,
             .Name = X < TankRadius ? "Inner piles" : "Outer piles",
             .Part = spPiles,
             .From = Head,
             .To = Foot,
             .RefinesMesh = X == TankRadius,
             .Forces = [=](const TClosedForm& Exact, const TSvkPoint& P) {
                 // 40 from the slab and the shell, 260 once the tank is full.
                 const double Load = 40 * Exact.Share(spFooting) + 220 * Exact.Share(spLoad);
                 // The head moment grows with the radius: of a load of 260 the inner piles get
                 // 0.05, which is 13, and the outer ones 0.1, which is 26.
                 TSampleForces Result = PileForces(Head, Foot, P, Load, 0.01 * X * Load);
                 Result.N2 = 0.02 * Result.M; // what the ring passes on from pile to pile
                 return Result;
             }});
    }

    // Filling and consolidation share one set, so the loads stay the same during the 400 days.
    const TSampleParts Built{spPiles, spFooting}, Filled{spPiles, spFooting, spLoad};
    // Each phase starts from the one before, with the initial phase at 0.
    Model.Phases.insert(Model.Phases.end(), {{.Name = "Piles and slab",
                                              .Parent = 0,
                                              .StepCount = 2,
                                              .Parts = Built,
                                              .Movements = {{smkTrough, 0.004, 0, 0, 14}}},
                                             {.Name = "Tank filled",
                                              .Parent = 1,
                                              .StepCount = 3,
                                              .Parts = Filled,
                                              .Movements = {{smkDeepTrough, 0.037, 0, 0, 11, 0.002, true}}},
                                             {.Name = "Consolidation, 400 days",
                                              .Parent = 2,
                                              .CalcType = TSamplePhase::Consolidation,
                                              .StepCount = 10,
                                              .Days = 400,
                                              .Parts = Filled,
                                              .Movements = {{smkDeepTrough, 0.045, 0, 0, 13, 0.002}}}});
}
