#pragma once

#include "core/EnumSet.h"
#include "core/math/SvkPoint.h"
#include "storage/quantities/SharedEnums.h"

#include <functional>
#include <optional>
#include <vector>

class TClosedForm;

// What the user of the input program would have drawn. Points and vectors are local: X, the height V and the
// breadth B (see TSampleModel).

// What the phases build, remove and load.
enum TSamplePart : std::uint8_t {
    spWall,
    spFirstCut,
    spAnchor,
    spSecondCut,
    spFooting,
    spWater, // stands in the excavation
    spTunnel,
    spDeck,
    spPiles,
    spLoad,
    spWell,
    spSecondWell,
    spDrain,
    spPrescribedDisplacement,
    spCooling
};
using TSampleParts = TEnumSet<TSamplePart, spCooling + 1>;

// A polygon of the section, in 3D extruded over a range of the breadth.
struct TDrawnCluster
{
    const char* Name;               // unique
    int Soil;                       // index in TSampleModel::Soils
    std::vector<TSvkPoint> Outline; // counter-clockwise
    std::optional<TSamplePart> RemovedBy{};
    std::optional<TSamplePart> PouredBy{}; // until then it consists of the first soil
    double FromB = 0, ToB = 24;
    bool IsRound = false;  // 3D: the vertical cylinder within those bounds
    bool IsTunnel = false; // the outline has the ends of the roof's arcs

    // Of a round cluster, at the height 0.
    TSvkPoint Axis() const { return {(Outline[0].X + Outline[1].X) / 2, 0, (FromB + ToB) / 2}; }
    double Radius() const { return (ToB - FromB) / 2; }
    bool Exists(const TSampleParts& Parts) const { return !RemovedBy || !Parts.Has(*RemovedBy); }
    int SoilIn(const TSampleParts& Parts) const { return !PouredBy || Parts.Has(*PouredBy) ? Soil : 0; }
};

// Forces in a structure at one point; tension is positive. The first direction runs from From to To (see
// TSampleModel::AxesOf), and along it Q is the derivative of M, which is drawn on the side in tension.
struct TSampleForces
{
    double N = 0, Q = 0, M = 0;
    // Surfaces: in the second direction. Beams and piles: bending about the other axis. Axisymmetric: N2 is
    // the hoop force.
    double N2 = 0, Q2 = 0, M2 = 0;
    double Shear = 0, Twist = 0; // in the plane of a surface
    TSvkPoint Skin{};            // piles: the traction along and across them
    double MaxSkin = 0;
};

// A structure, load, well or drain: one chain of elements.
struct TDrawnStructure
{
    TStructureType Type;
    const char* Name; // unique within its type, and so the name that the model explorer knows it by
    TSamplePart Part; // it exists in the phases that have this part
    // The ends of a line, opposite corners of a rectangle along the axes, or one point twice.
    TSvkPoint From, To;
    int Material = 1; // the number within its class of materials
    bool RefinesMesh = false;
    bool HasInterfaces = false; // at most one structure
    bool IsRing = false;        // the tunnel's lining, clockwise from its left foot
    const char* HingedTo = "";  // the name of a plate that it meets
    // At a point in the project's axes.
    std::function<TSampleForces(const TClosedForm& Exact, const TSvkPoint& P)> Forces{};

    // A load, a prescribed displacement (0 is free), or from a fixed-end anchor to its fixed end.
    TSvkPoint Vector{};
    TSvkPoint DynamicLoad{}; // the amplitude
    double Moment = 0;       // 2D point loads
    bool IsSystemB = false;  // 2D loads
    double Discharge = 0;    // wells and drains: water, negative out of the soil; heat pipes: heat per metre
    double Head = 0;

    bool IsSurface() const
    {
        return Type == fsPlate || Type == fsWall || Type == fsGeoGrid || Type == fsDistLoad ||
               Type == fsSurfaceDrain;
    }
};

// A flow boundary: a line of the section, which in 3D extends over the breadth.
struct TDrawnBoundary
{
    enum Kind : std::uint8_t { Seepage, Closed, Head, Infiltration, Flux }; // the first three as in the files

    Kind Condition;
    TSvkPoint From, To;
};
