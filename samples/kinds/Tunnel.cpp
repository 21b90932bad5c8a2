/*
 * Builds the tunnel project and the forces in its lining and deck. LiningForces cuts the frame at
 * a point and gets the forces from equilibrium with the part ahead, as the sum of a static share
 * and an oscillating one; DeckForces treats the deck as a simple span. DrawTunnel puts soils and
 * tunnel geometry into the model, draws the layers, cuts the opening into them and adds structures
 * and three consecutive phases. Both sides work from the same constants, so shape, loads and
 * forces agree.
 */
#include "samples/Lining.h"
#include "samples/kinds/Kinds.h"

#include <numbers>

// A road tunnel with an arched roof on straight legs, a joint in its crown and a road deck that is hinged to
// the lining, shaken by an earthquake from the bottom of the model.

namespace {
constexpr double Radius = 3, DeckLoad = 10, WaveSize = 0.012, WaveAngle = 1.2;
constexpr TSvkPoint Center{24, -8, 0};

// A frame on hinged feet. The ground presses evenly on its roof and its sides; the earthquake adds to the
// load on one half of the roof and takes from the other.
TSampleForces LiningForces(const TClosedForm& Exact, const TSvkPoint& P)
{
    constexpr double OnRoof = 100, OnSides = 30, AtCrown = 45, Quake = 22; // kPa, and the moment inside
    // Chosen so that the static moment vanishes at the feet, 2 * Radius below the crown. Here it
    // is (150 + 180 - 15) / 2 = 157.5, and at a foot 45 + 157.5 * 6 - 450 - 540 = 0. A change of a
    // load or of AtCrown carries over by itself.
    constexpr double Thrust = (OnRoof * Radius / 2 + 2 * OnSides * Radius - AtCrown / Radius) / 2;
    // Depth counts from the crown down, from 0 to 6 at the feet. On the legs X stays at 3 or -3,
    // so only the pressure on the sides still changes the moment there.
    const double X = P.X - Center.X, Depth = Center.Y + Radius - P.Y, Static = Exact.Share(spTunnel),
                 Dynamic = Quake * Exact.Oscillation();
    // What the part ahead, clockwise, does to the part behind.
    const TSvkPoint Force{Static * (OnSides * Depth - Thrust),
                          Static * OnRoof * X + Dynamic * (std::abs(X) - Radius / 2), 0};
    // The earthquake's term is zero at the crown and wherever X is 3 or -3, so the legs get no
    // moment from it. It peaks halfway, at 22 * 1.5 * 1.5 / 2 = 24.75, with opposite signs on the
    // two halves. Its slope is the dynamic part of Force with the sign reversed.
    const double Inside =
        Static * (AtCrown + Thrust * Depth - OnRoof * X * X / 2 - OnSides * Depth * Depth / 2) +
        Dynamic * X * (Radius - std::abs(X)) / 2;
    // Splits the force into parts along and across the lining, so N and Q turn with the arch.
    const TSvkPoint Outwards = LiningNormal(Exact.Model(), P);
    return {.N = -TSvkPoint::InProd(Force, Outwards.Perp2D()),
            .Q = TSvkPoint::InProd(Force, Outwards),
            .M = -Inside};
}

TSampleForces DeckForces(const TClosedForm& Exact, const TSvkPoint& P)
{
    // Measured from the deck's left end. DeckLoad is also the traffic load, so forces and load
    // match.
    return SimpleSpanForces(2 * Radius, DeckLoad * Exact.Share(spDeck), P.X - (Center.X - Radius));
}
} // namespace

void DrawTunnel(TSampleModel& Model)
{
    Model.Title = "Road tunnel in an earthquake";
    Model.RecordsHistory = true;
    Model.Slip = 0.03;
    Model.SoilSets = {
        {"Loose sand", "#D9C08C", -4, 17, 20, 25000, 0.30, 1, 30, 1, smvUserDefined},
        {"Clayey silt", "#A7A98B", -12, 15, 17, 24000, 0.2, 2, 24, 1e-3, smvHardeningSoil, 0.7595},
        {"Stiff clay", "#7D8C99", -20, 18, 20.5, 90000, 0.495, 120, 0, 1e-5, smvAnisotropicShearStrength}};
    // A radius above zero makes TSampleMesh look for the lining instead of a straight wall.
    Model.TunnelCenter = Center;
    Model.TunnelRadius = Radius;
    DrawLayers(Model);
    TDrawnCluster Inside{.Name = "Tunnel", .Soil = 1, .Outline = {}, .RemovedBy = spTunnel, .IsTunnel = true};
    const TSvkPoint Half{Radius, 0, 0}, Leg{0, Radius, 0};
    // Starts with the two feet, at X = 21 and 27 and Y = -11.
    Inside.Outline = {Center - Half - Leg, Center + Half - Leg};
    // Half a circle in steps of 30 degrees, from (27, -8) over the crown at (24, -5) to (21, -8).
    // With the feet that makes nine corners, counter-clockwise; the left leg is the edge that
    // closes the outline.
    for (int Corner = 0; Corner <= 6; ++Corner) {
        const double Angle = Corner * std::numbers::pi / 6;
        Inside.Outline.push_back(Center + Radius * TSvkPoint{std::cos(Angle), std::sin(Angle), 0});
    }
    Model.Clusters.push_back(Inside);

    // The deck finds its hinge by the name "Lining". The motion of the bedrock uses WaveSize and
    // WaveAngle, as the wave in the earthquake phase does, so that the bottom and the ground above
    // it move together.
    Model.Structures = {
        {.Type = fsPlate2D,
         .Name = "Lining",
         .Part = spTunnel,
         .From = Center - Half - Leg,
         .To = Center + Half - Leg,
         .HasInterfaces = true,
         .IsRing = true,
         .Forces = LiningForces},
        {.Type = fsPlate2D,
         .Name = "Road deck",
         .Part = spDeck,
         .From = Center - Half,
         .To = Center + Half,
         .Material = 2,
         .HingedTo = "Lining",
         .Forces = DeckForces},
        {.Type = fsLineLoad,
         .Name = "Traffic",
         .Part = spDeck,
         .From = Center - Half,
         .To = Center + Half,
         .Vector = {0, -DeckLoad, 0}},
        {.Type = fsPrediscDispl,
         .Name = "Bedrock motion",
         .Part = spPrescribedDisplacement,
         .From = {0, -Model.Depth, 0},
         .To = {Model.Width, -Model.Depth, 0},
         .Vector = {WaveSize * std::cos(WaveAngle), WaveSize / 4 * std::cos(WaveAngle / 2), 0}}};

    // Each phase builds on the one before and keeps its parts, so the static forces go on while
    // the earthquake shakes.
    Model.Phases.insert(Model.Phases.end(),
                        {{.Name = "Tunnel bored and lined",
                          .Parent = 0,
                          .StepCount = 3,
                          .Parts = {spTunnel},
                          .Movements = {{smkConvergence, 0.006, Center.X, Center.Y, Radius, 0, true},
                                        {smkTrough, 0.012, Center.X, 0, 7}}},
                         {.Name = "Road deck and traffic",
                          .Parent = 1,
                          .StepCount = 2,
                          .Parts = {spTunnel, spDeck},
                          .Movements = {{smkTrough, 0.001, Center.X, 0, 4}}},
                         {.Name = "Earthquake",
                          .Parent = 2,
                          .CalcType = TSamplePhase::Dynamic,
                          .StepCount = 12,
                          .Seconds = 0.6,
                          .Parts = {spTunnel, spDeck, spPrescribedDisplacement},
                          .Movements = {{smkWave, WaveSize, 0, 0, WaveAngle, 0, true}}}});
}
