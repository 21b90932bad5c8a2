#pragma once

#include "core/EnumSet.h"
#include "core/math/SvkPoint.h"
#include "samples/SampleProject.h"
#include "storage/quantities/SharedEnums.h"

#include <array>
#include <optional>
#include <span>
#include <vector>

// What is drawn and calculated in the sample projects. All four kinds are one cross section, 48 m wide and
// 20 m deep with the ground level at 0, which the 3D kinds extend over 24 m: three soils, a footing on the
// left, and on the right an excavation in two cuts behind a wall (on the slope: behind its lined face).
//
// Coordinates here are X, the height V and the width B; TSampleModel::Global turns them into the project's.

struct TSampleSoil
{
    const char* Name;
    const char* Colour;
    double Bottom; // level
    double GammaUnsat, GammaSat;
    double YoungsModulus, Nu, Cohesion, Phi; // kPa, degrees
    double Permeability;                     // m/day
    double K0() const;
    double Weight() const; // per m3; the first water level lies between two soils
};

// The soil clusters in the order of the files.
enum TSampleCluster : std::uint8_t {
    scFillLeft,  // 0 to -4
    scFillRight, // first cut
    scClayLeft,  // -4 to -8
    scClayRight, // second cut
    scClayBelow, // -8 to -12
    scSand       // -12 to -20
};
inline constexpr int SampleClusterCount = scSand + 1;

// What the phases build, remove and load.
enum TSamplePart : std::uint8_t { spWall, spFirstCut, spAnchor, spSecondCut, spFooting, spWater };
using TSampleParts = TEnumSet<TSamplePart, 6>;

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
    smkUniform, // settlement grows evenly from the bottom to the ground level: a linear field
    smkTrough,  // a settlement (or heave, when negative) that dies away sideways and with the depth
    smkBulge,   // to the right, most at the ground level
    smkSlip     // a round body of soil turns about a centre
};
struct TSampleMovement
{
    TSampleMovementKind Kind;
    double Size;            // m, where it is largest
    double X = 0, V = 0;    // the middle; of a slip the centre of the circle
    double Width = 1;       // of a slip the radius
    double Spread = 0;      // m, of a trough: the largest movement away from its middle
    bool IsElastic = false; // carries stresses
};

struct TSamplePhase
{
    const char* Name = "";
    int Parent = -1;     // number of the phase that it starts from; its own number is its place in the list
    int CalcType = 1;    // as TPhaseData::CalculationTypeName has them: plastic ...
    int LoadInput = 201; // ... by staged construction
    int StepCount = 1;
    double Days = 0;
    TSampleParts Parts{}; // there in this phase
    std::vector<TSampleMovement> Movements{};
    TSampleLevel Ground{}, Water{}; // reached at the end of the phase
    double WallMoment = 0;          // kNm/m, added to the wall by this phase
    double AnchorForce = 0;         // kN/m, added to the anchors
    int FirstStep = 0, LastStep = 0;
};

// A polygon of the section, in 3D extruded over a range of the breadth.
struct TDrawnCluster
{
    const char* Name;
    int Soil;                       // index in TSampleModel::Soils
    std::vector<TSvkPoint> Outline; // counter-clockwise
    std::optional<TSamplePart> RemovedBy{};
    double FromB = 0, ToB = 24;
    bool IsTunnel = false; // the outline stands for the tunnel's circle

    bool Exists(const TSampleParts& Parts) const { return !RemovedBy || !Parts.Has(*RemovedBy); }
};

// A structure, load, well or drain as the user drew it: one chain of elements.
struct TDrawnStructure
{
    TStructureType Type;
    const char* Name;
    TSamplePart Part; // it exists in the phases that have this part
    // The ends of a line, opposite corners of a rectangle, or a point twice. A fixed-end anchor stands at
    // From.
    TSvkPoint From, To;
    int Material = 1;
    bool RefinesMesh = false;
    bool IsRing = false; // the tunnel's lining

    bool IsSurface() const
    {
        return Type == fsPlate || Type == fsWall || Type == fsGeoGrid || Type == fsDistLoad ||
               Type == fsSurfaceDrain;
    }
};

enum class TFlowBoundary : std::uint8_t { Seepage, Closed, Head, Infiltration, Flux };

// A line of the section; in 3D it extends over the breadth.
struct TDrawnBoundary
{
    TFlowBoundary Kind;
    TSvkPoint From, To;
};

struct TSampleModel
{
    explicit TSampleModel(TSampleKind Kind);

    TSampleKind Kind;
    bool Is3D() const { return InfoOf(Kind).Is3D; }
    bool IsZUp() const { return Kind == skBlock; }

    static constexpr double Width = 48, Depth = 20, Breadth = 24; // 2D: no breadth
    static constexpr double CellSize = 4;                         // the height of a coarse element
    static constexpr double WaterWeight = 10;
    static constexpr double FootingLoad = 100; // kPa

    std::span<const TSampleSoil> Soils() const;
    static int SoilOf(TSampleCluster Cluster); // index
    const TSampleSoil& SoilAt(double V) const;
    std::vector<TDrawnCluster> Clusters; // later ones are cut out of earlier ones
    int ClusterAt(const TSvkPoint& Local) const;
    std::vector<TDrawnStructure> Structures;
    std::vector<TDrawnBoundary> Boundaries;
    TSvkPoint TunnelCenter;
    double TunnelRadius = 0;
    static bool IsExcavated(TSampleCluster Cluster, const TSampleParts& Parts);

    std::vector<TSamplePhase> Phases;
    int LastStep() const { return Phases.back().LastStep; }
    const TSamplePhase& PhaseOfStep(int Step) const;
    int NumberOf(const TSamplePhase& Phase) const { return int(&Phase - Phases.data()); }

    // --- Places
    // Wall or lined slope from the ground level down; its lower end is WallToe.
    double WallX(double V) const;
    double WallToe() const { return Kind == skSlope ? -8 : -12; }
    // Anchor: from the wall into the ground, where a geogrid (the grout) runs on to the end.
    TSvkPoint AnchorHead() const { return {WallX(-4), -4, 0}; }
    TSvkPoint AnchorFoot() const { return AnchorHead() - TSvkPoint{8, 8, 0}; }
    TSvkPoint GroutEnd() const { return AnchorHead() - TSvkPoint{12, 12, 0}; }
    // The strip under the footing, and its extent over the breadth.
    std::array<double, 2> FootingX() const;
    static constexpr std::array<double, 2> FootingB{8, 16};

    // (X, V, B) in the project's axes, and back: it is the same exchange.
    TSvkPoint Global(const TSvkPoint& P) const { return IsZUp() ? TSvkPoint{P.X, P.Z, P.Y} : P; }
    TSvkPoint Local(const TSvkPoint& P) const { return Global(P); }
};
