#include "samples/kinds/Kinds.h"

// A dock dug in ground so soft that it moves by more than half a metre. The excavation is therefore
// calculated on an updated mesh, unlike the phase before it. Displacements begin at zero again with it, but
// the mesh stays where it was: the 2D files store that.

void DrawSoftGround(TSampleModel& Model)
{
    Model.Title = Model.Is3D() ? "Dock in soft ground, 3D" : "Dock in soft ground";
    DrawWallAndCuts(Model);
    const double Wall = Model.WallX(0);
    const TSampleLevel Dock{0, -4, Wall, Wall + 2};
    Model.Phases.push_back({.Name = "Sheet pile wall",
                            .Parent = 0,
                            .Parts = {spWall},
                            .Movements = {{smkUniform, 0.25}},
                            .WallMoment = 5});
    Model.Phases.push_back({.Name = "Excavation to -4 m, updated mesh",
                            .Parent = 1,
                            .IsUpdatedMesh = true,
                            .ResetsDisplacements = !Model.Is3D(),
                            .StepCount = 2,
                            .Parts = {spWall, spFirstCut},
                            .Movements = {{smkBulge, 0.6, Wall, 0, 9},
                                          {smkTrough, 0.4, Wall - 6, 0, 6},
                                          {smkTrough, -0.2, TSampleModel::Width, 0, 14}},
                            .Ground = Dock,
                            .WallMoment = 180});
}
