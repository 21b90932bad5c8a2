#include "samples/kinds/Kinds.h"

#include <numbers>

// Two boreholes from which a heat pump draws heat for a winter.

void DrawHeatPipes(TSampleModel& Model)
{
    Model.Title = "Two heat pipes";
    DrawLayers(Model);
    // Step files give the last node of a pipe and the first of the next one record of temperatures, so the
    // second pipe starts where it is as cold as the first at its end.
    static constexpr double Foot = -12, Power = 2600; // kJ per m and day: 30 W/m
    Model.Structures = {{.Type = fsHeatpipe,
                         .Name = "Heat pipe 1",
                         .Part = spCooling,
                         .From = {20, 0, 12},
                         .To = {20, Foot, 12},
                         .RefinesMesh = true,
                         .Discharge = Power},
                        {.Type = fsHeatpipe,
                         .Name = "Heat pipe 2",
                         .Part = spCooling,
                         .From = {28, Foot, 12},
                         .To = {28, 0, 12},
                         .RefinesMesh = true,
                         .Discharge = Power}};

    // Line sinks, whose cold fades below their feet. The core is widened to what the mesh can show.
    Model.Cooling = [Pipes = Model.Structures](const TSvkPoint& P, double Days) {
        constexpr double Core = 0.6;
        double Result = 0;
        for (const TDrawnStructure& Pipe : Pipes) {
            const TSvkPoint Nearest{Pipe.From.X, std::max(P.Y, Foot), Pipe.From.Z};
            const double Square = (P - Nearest).GetSquaredLength() + Core * Core;
            Result -= std::expint(-std::min(Square / (4 * TSampleModel::Diffusivity * Days), 50.));
        }
        return Power / (4 * std::numbers::pi * TSampleModel::Conductivity) * Result;
    };
    Model.Phases.push_back({.Name = "Heating season, 180 days",
                            .Parent = 0,
                            .CalcType = TSamplePhase::TransientFlow,
                            .StepCount = 6,
                            .Days = 180,
                            .Parts = {spCooling},
                            .Movements = {{smkTrough, 0.0008, 24, 0, 8}}});
}
