#pragma once

#include "materials/MaterialChoices.h"
#include "samples/SampleDrawing.h"
#include "samples/SampleProject.h"

#include <array>
#include <span>
#include <string_view>

// What is drawn and calculated in the sample projects. All kinds share one site: a cross section 48 m wide
// and 20 m deep with the ground level at 0 and three layers of soil, which the 3D kinds extend over 24 m.
// What stands on it is described in kinds/, one file per project.
//
// Coordinates here are X, the height V and the breadth B; TSampleModel::Global turns them into the project's.

struct TSampleSoil
{
    const char* Name;
    const char* Colour;
    double Bottom; // level
    double GammaUnsat, GammaSat;
    double YoungsModulus, Nu, Cohesion, Phi; // kPa, degrees
    double Permeability;                     // m/day
    TSoilModelValue Model = smvMohrCoulomb;
    double CapShape = 0; // of hardening soils: the ratio M of the cap's axes, as the material set derives it

    static constexpr double InterfaceShare = 0.67; // of the strength
    double K0() const;
    double Friction() const; // the tangent of Phi
    double Weight() const;   // per m3; the first water level lies between two soils
};

// The soil clusters of the kinds with an excavation, in the order of the files.
enum TSampleCluster : std::uint8_t {
    scFillLeft,  // 0 to -4
    scFillRight, // first cut
    scClayLeft,  // -4 to -8
    scClayRight, // second cut
    scClayBelow, // -8 to -12
    scSand       // -12 to -20
};
inline constexpr int SampleClusterCount = scSand + 1;

// A level that falls or rises evenly from X = From to X = To.
struct TSampleLevel
{
    double Left = 0, Right = 0;
    double From = 0, To = 1;
    double At(double X) const;
    double SlopeAt(double X) const;
};

// How the ground moves in a phase.
enum TSampleMovementKind : std::uint8_t {
    smkUniform,     // settlement grows evenly from the bottom to the ground level: a linear field
    smkTrough,      // a settlement (or heave, when negative) that dies away sideways and with the depth
    smkDeepTrough,  // the same under a wide load, which reaches deeper
    smkBulge,       // to the right, most at the ground level
    smkSlip,        // a round body of soil turns about a centre
    smkConvergence, // towards a centre, most on a circle around it
    smkWave         // standing shear and pressure waves, largest at the ground level
};
struct TSampleMovement
{
    TSampleMovementKind Kind;
    double Size;            // m, where it is largest
    double X = 0, V = 0;    // the middle, or the centre of the circle
    double Width = 1;       // of a circle the radius, of a wave its phase angle at the bottom
    double Spread = 0;      // m, of a trough: the largest movement away from its middle
    bool IsElastic = false; // carries stresses
};

struct TSamplePhase
{
    // Calculation types and load inputs, as TPhaseData::CalculationTypeName numbers them.
    static constexpr int Plastic = 1, Consolidation = 2, Dynamic = 4, Safety = 6, K0 = 7, SteadyFlow = 11,
                         TransientFlow = 12;
    static constexpr int StagedConstruction = 201, IncrementalMultipliers = 204;

    const char* Name = "";
    int Parent = -1; // number of the phase that it starts from; its own number is its place in the list
    int CalcType = Plastic;
    int LoadInput = StagedConstruction;
    bool IsUpdatedMesh = false;       // the results belong to the deformed mesh
    bool ResetsDisplacements = false; // they begin at zero again, and strains with them
    int StepCount = 1;
    double Days = 0;
    double Seconds = 0;   // of a dynamic phase, in which the movements oscillate; no phase starts from one
    TSampleParts Parts{}; // there in this phase
    std::vector<TSampleMovement> Movements{};
    TSampleLevel Ground{}, Water{-4, -4}; // reached at the end of the phase
    bool HasFlowCalculation = false;      // the water level is calculated, not drawn
    double WallMoment = 0;                // kNm/m, added to the wall by this phase
    double AnchorForce = 0;               // kN/m, added to the anchors
    // After the phases before it in the list had been calculated. It may be inserted between them.
    bool IsAddedLater = false;
    int FirstStep = 0, LastStep = 0;

    bool IsDynamic() const { return CalcType == Dynamic; }
};

struct TSampleModel
{
    explicit TSampleModel(TSampleKind Kind);

    TSampleKind Kind;
    const char* Title = "";
    bool Is3D() const { return InfoOf(Kind).Is3D; }
    bool IsZUp() const { return Kind == skBlock || Kind == skPiles || Kind == skSoftGround3D; }
    bool IsAxisymmetric() const { return Kind == skTank; }
    // The steps hold extremes and the plastic history of earlier steps. The kinds that are also written in
    // large sizes do without, to be written quickly.
    bool RecordsHistory = false;
    bool IsClassicMode = false; // 2D calculation mode

    static constexpr double Width = 48, Depth = 20, Breadth = 24; // 2D: no breadth
    static constexpr double CellSize = 4;                         // the height of a coarse element
    static constexpr double WaterWeight = 10;
    static constexpr double FootingLoad = 100; // kPa

    // --- Soil
    std::vector<TSampleSoil> SoilSets; // the three layers from the top, then other materials
    std::span<const TSampleSoil> Soils() const { return SoilSets; }
    std::span<const TSampleSoil> Layers() const { return Soils().first(3); }
    // The material sets begin with one more, of which nothing consists. It has the name of the second layer,
    // or is another user-defined soil where there is one.
    bool HasUnusedSoil = false;
    int NumberOfSoil(int Soil) const { return Soil + 1 + HasUnusedSoil; } // in the files
    const TSampleSoil& SoilAt(double V) const;
    std::vector<TDrawnCluster> Clusters; // later ones are cut out of earlier ones
    int ClusterAt(const TSvkPoint& Local) const;
    // For the kinds with an excavation.
    static int SoilOf(TSampleCluster Cluster); // index
    static bool IsExcavated(TSampleCluster Cluster, const TSampleParts& Parts);

    // --- Structures. Chains of one type are numbered from 1 in this order.
    std::vector<TDrawnStructure> Structures;
    const TDrawnStructure* FindStructure(std::string_view Name) const;
    const TDrawnStructure* FindStructure(TStructureType Type, int ChainNo) const;
    // The local axes of a straight 3D structure, in the project's axes. The first runs along a line, down a
    // wall, or along X in a level surface.
    std::array<TSvkPoint, 3> AxesOf(const TDrawnStructure& Structure) const;
    // Nodes of walls, linings and piles move by this part more than the soil beside them.
    double Slip = 0;

    // --- Water and heat
    std::vector<TDrawnBoundary> Boundaries;
    static constexpr double GroundTemperature = 283.15; // K
    static constexpr double Conductivity = 170;         // kJ per m, K and day
    static constexpr double Diffusivity = 0.07;         // m2/day
    // How much colder a point is after some days of a phase with spCooling; empty without heat flow.
    std::function<double(const TSvkPoint& Local, double Days)> Cooling;

    // --- Phases
    std::vector<TSamplePhase> Phases;
    void NumberSteps(); // after a change of the phases
    // The end of what is built. Phases that were added later have higher step numbers.
    const TSamplePhase& LastPhase() const;
    int LastStep() const { return LastPhase().LastStep; }
    int HighestStep() const { return Phases.back().LastStep; }
    const TSamplePhase& PhaseOfStep(int Step) const;
    int NumberOf(const TSamplePhase& Phase) const { return int(&Phase - Phases.data()); }

    // --- Places
    // Wall or lined slope from the ground level down; its lower end is WallToe.
    double WallX(double V) const;
    double UprightWallX = 28; // of all kinds but the slope
    double WallToe() const { return Kind == skSlope ? -8 : -12; }
    // Anchor: from the wall into the ground, where a geogrid (the grout) runs on to the end.
    TSvkPoint AnchorHead() const { return {WallX(-4), -4, 0}; }
    TSvkPoint AnchorFoot() const { return AnchorHead() - TSvkPoint{8, 8, 0}; }
    TSvkPoint GroutEnd() const { return AnchorHead() - TSvkPoint{12, 12, 0}; }
    // The strip under the footing, and its extent over the breadth.
    std::array<double, 2> FootingX() const;
    static constexpr std::array<double, 2> FootingB{8, 16};
    TSvkPoint TunnelCenter;
    double TunnelRadius = 0; // 0: no tunnel

    // (X, V, B) in the project's axes, and back: it is the same exchange.
    TSvkPoint Global(const TSvkPoint& P) const { return IsZUp() ? TSvkPoint{P.X, P.Z, P.Y} : P; }
    TSvkPoint Local(const TSvkPoint& P) const { return Global(P); }
};
