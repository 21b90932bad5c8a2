#pragma once

#include "core/math/Tensors.h"
#include "samples/SampleModel.h"

#include <vector>

// The results of one step of a sample project, exact at every point: what the step files hold at nodes and
// stress points, and what every view, table and curve has to show.
//
//   const TSampleModel Model(skFooting);
//   const TClosedForm Exact(Model, Step);
//   Exact.TotalDisplacement(Node.Coord())
//
// Points, vectors and tensors are in the project's axes. Units: m, kN, day. Compression and water pressure
// are negative. Stresses are those of an elastic ground under its own weight and the loads, cut off
// at the soil's strength.
class TClosedForm
{
public:
    TClosedForm(const TSampleModel& Model, int Step);

    const TSampleModel& Model() const { return FModel; }
    const TSamplePhase& Phase() const { return FPhase; }
    double Progress() const { return FProgress; } // of the phase, up to 1
    // How much of a part is there: it grows from 0 to 1 in the phase that adds it.
    double Share(TSamplePart Part) const;
    // The factor on dynamic loads and movements; 0 outside dynamic phases.
    double Oscillation() const { return FPhase.IsDynamic() ? FOfPhase[FModel.NumberOf(FPhase)] : 0; }
    double StepDays() const;
    double PhaseDays() const;
    double TotalDays() const;

    // The steps that extremes and envelopes range over, ending with this one: the last of every earlier
    // phase, and all of a dynamic phase. Between them results change monotonically.
    std::vector<TClosedForm> History() const;

    // --- Displacements and their strains: since they were last set to zero, the phase's, and the step's own
    TSvkPoint TotalDisplacement(const TSvkPoint& P) const { return Field(P, FSinceReset).U; }
    TSvkPoint PhaseDisplacement(const TSvkPoint& P) const { return Field(P, FOfPhase).U; }
    TSvkPoint IncrementalDisplacement(const TSvkPoint& P) const { return Field(P, FOfStep).U; }
    TStrainRec TotalStrain(const TSvkPoint& P) const { return StrainOf(Field(P, FSinceReset)); }
    TStrainRec PhaseStrain(const TSvkPoint& P) const { return StrainOf(Field(P, FOfPhase)); }
    TStrainRec IncrementalStrain(const TSvkPoint& P) const { return StrainOf(Field(P, FOfStep)); }

    // Since the start, which is how far an updated mesh has moved.
    TSvkPoint SumDisplacement(const TSvkPoint& P) const { return Field(P, FTotal).U; }

    TSvkPoint Velocity(const TSvkPoint& P) const { return Field(P, FVelocity).U; }         // m/s
    TSvkPoint Acceleration(const TSvkPoint& P) const { return Field(P, FAcceleration).U; } // m/s2

    TSvkPoint TotalRotation(const TSvkPoint& P) const { return RotationOf(Field(P, FSinceReset)); }
    TSvkPoint IncrementalRotation(const TSvkPoint& P) const { return RotationOf(Field(P, FOfStep)); }

    // --- Stresses
    TStressRec EffectiveStress(const TSvkPoint& P) const { return SoilState(P).Stress; }
    // The kernel's code: 0 elastic, 1 at the soil's strength, 2 in tension; of hardening soils also 3 on the
    // cap, 5 hardening in shear, 4 both.
    int PlasticPoint(const TSvkPoint& P) const;
    // The isotropic preconsolidation stress (positive) that this step alone would leave; 0 without a cap.
    double CapStress(const TSvkPoint& P) const;

    // --- Water. Hydrostatic below a water level that depends on X only.
    double GroundLevel(double X) const;
    double WaterLevel(double X) const;
    double SteadyPorePressureWithSuction(const TSvkPoint& P) const; // positive above the level
    double ExcessPorePressure(const TSvkPoint& P) const;
    double ActivePorePressure(const TSvkPoint& P) const; // without suction
    double Saturation(const TSvkPoint& P) const;         // 0 to 1, as in the files
    double EffectiveSaturation(const TSvkPoint& P) const;
    double RelativePermeability(const TSvkPoint& P) const;
    TSvkPoint Permeability(const TSvkPoint& P) const; // the actual ones along the axes
    TSvkPoint GroundwaterFlow(const TSvkPoint& P) const;
    TSvkPoint ExcessPressureFlow(const TSvkPoint& P) const; // the part of it that consolidation drives

    // --- Heat
    double Temperature(const TSvkPoint& P) const; // K
    TSvkPoint HeatFlux(const TSvkPoint& P) const; // kJ per m2 and day
    TSvkPoint VapourFlux(const TSvkPoint& P) const;

    // --- Structures, per metre. All zero while the structure doesn't exist.
    TSampleForces Forces(const TDrawnStructure& Structure, const TSvkPoint& P) const;
    struct TWallForces
    {
        double M = 0, Q = 0, N = 0;
    };
    TWallForces WallForces(const TSvkPoint& P) const;
    TWallForces FootingForces(const TSvkPoint& P) const;
    struct TTraction
    {
        double Normal = 0, Up = 0, Along = 0; // of the effective stress; along the wall: 3D
        int Plasticity = 0;                   // 1 slips, 2 has opened
    };
    // In the interfaces of the wall or the tunnel, limited by their strength.
    TTraction WallTraction(const TSvkPoint& P) const;
    // Tension is positive.
    double AnchorForce() const;
    double GroutForce(const TSvkPoint& P) const; // of the geogrid that holds the anchor
    double StrutForce() const;                   // at the top of the wall
    double MatForce() const;                     // of the geogrid under the footing, 3D
    double FootingLoad() const;                  // kPa, downwards

private:
    struct TField
    {
        TSvkPoint U;
        TSvkPoint dX, dY, dZ; // derivatives
    };
    struct TSoilState
    {
        TStressRec Stress;
        int Failure; // as PlasticPoint
    };
    static constexpr double SlipBand = 0.6; // m
    using TWeights = std::vector<double>;   // share of every phase's movement

    TField Field(const TSvkPoint& P, const TWeights& Weights, bool OnlyElastic = false) const;
    static TStrainRec StrainOf(const TField& Field);
    static TSvkPoint RotationOf(const TField& Field);
    TStressRec ElasticStress(const TSvkPoint& P) const;
    TStressRec GravityStress(const TSvkPoint& P, double Ground, double Water) const;
    TSoilState SoilState(const TSvkPoint& P) const;
    double DaysAt(double Progress) const;

    const TSampleModel& FModel;
    const TSamplePhase& FPhase;
    int FStep;
    double FProgress = 1;
    TWeights FTotal, FSinceReset, FOfPhase, FOfStep, FVelocity, FAcceleration;
    double FUndrained = 0; // share of the excess pore pressure that is still there
};
