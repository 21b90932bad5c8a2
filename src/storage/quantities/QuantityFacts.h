#pragma once

#include "core/Bits.h"
#include "storage/quantities/ContourTypes.h"
#include "storage/quantities/ResultGroups.h"

#include <cmath>

// What the program knows of each result quantity: its row in ContourTypes.cpp.

// How a quantity is drawn. The plot types that follow are in visualization/settings/PlotTypeOffers.cpp.
enum class TDrawnAs : std::uint8_t {
    Unlisted, // a view keeps the plot types that it had

    // At nodes
    Motion,         // displacements, velocities and accelerations, with extremes up to the step
    PhaseMotion,    // those of the phase, without extremes on cuts through structures
    StepMotion,     // those of the step, without extremes
    RelativeMotion, // across an interface
    LocalMotion,    // along the local axes of a structure
    Extreme,        // of a motion up to the step
    NodeValue,

    // At stress points
    PointValue,
    WaterValue, // also on interfaces
    PorePressure,
    PressureExtreme, // up to the step, or within the phase
    PrincipalValue,
    PrincipalValues, // all three
    Flux,
    HeatFlux, // also along heat pipes

    // One value per element
    ElementQuality,
    SoilQuality,
    LineQuality,
    ElementValue,
    SoilValue,

    // In structures
    InterfaceValue,
    BeamForce,
    PlateForce,
    Force2D,

    // Without values
    Connectivity,
    Nothing
};
constexpr int DrawnAsCount = int(TDrawnAs::Nothing) + 1;

// Of the soil, at all its nodes.
constexpr bool IsMotion(TDrawnAs DrawnAs)
{
    return DrawnAs >= TDrawnAs::Motion && DrawnAs <= TDrawnAs::StepMotion;
}
constexpr bool IsPrincipal(TDrawnAs DrawnAs)
{
    return DrawnAs == TDrawnAs::PrincipalValue || DrawnAs == TDrawnAs::PrincipalValues;
}
constexpr bool IsPerElement(TDrawnAs DrawnAs)
{
    return DrawnAs >= TDrawnAs::ElementQuality && DrawnAs <= TDrawnAs::SoilValue;
}

// The soil in which a quantity means something.
enum class TSoilNeed : std::uint8_t {
    AnySoil,
    NoSoil, // it is there without any soil, too
    WetCluster,
    StressedSoil, // not in non-porous material, unless the user wants to see its stresses
    PlasticSoil,  // stressed, and not elastic
    PorousSoil,   // and wet
    HardeningSoil,
    SoilWithState,
    SmallStrainSoil,
    AnisotropicSoil
};

// The classes of quantities that the functions of ContourTypes.h tell apart.
enum class TQuantityKind : std::uint8_t {
    Displacement,
    Velocity,
    Acceleration,
    Strain,
    Stress,
    MaterialParameter,
    PorePressure,
    Groundwater, // pressures and flow
    GroundwaterFlow,
    Interface,
    StructureForce,
    PlasticPoint,
    PlasticPointHistory,
    MeshQuality,
    MeshQualityOrGeometry,
    ZComponent,
    ZZNormal,
    PrincipalDirection,
    // Where it is calculated
    AtSoilNodes,
    AtStructureNodes,
    AtStructureStressPoints,
    // What titles leave out
    NoMinimum,
    NoMaximum,

    NotAResult // a name for a whole vector or tensor, or for a setting: nobody may ask for its results
};

// Bounds that a legend always has.
struct TQuantityBounds
{
    double Lower = -INFINITY;
    double Upper = INFINITY;
};

struct TQuantityFacts
{
    TContourType ContourType = ctUndefined;
    const char* Identifier = "";
    const char* Caption = "";
    TUnitType UnitType = utUndefined;
    TDrawnAs DrawnAs = TDrawnAs::Unlisted;
    TBits<TResultGroup> Results{}; // the groups that it is made of
    TBits<TQuantityKind> Kinds{};
    TContourType Vector = ctUndefined; // the vector or tensor it is a component of
    TSoilNeed Soil = TSoilNeed::AnySoil;
    TQuantityBounds Bounds{};
    const char* ColumnCaption = nullptr; // where a table's header differs from the caption

    constexpr bool Is(TQuantityKind Kind) const { return Kinds.Has(Kind); }
};

// Any ordinal is allowed. An unused one has no name, is unlisted, and is no result.
const TQuantityFacts& FactsOf(TContourType ContourType);
