/*
 * Evaluates stresses, plastic states, pore pressures, flow and heat at a point from formulas.
 * Gravity and the strains of the displacement field give a stress, from which the excess pore
 * pressure is taken off before the strength limit is applied; the plastic state is read from that
 * result. Ground and water levels are blended between the parent phase and the current one by
 * FProgress. Compression and water pressure are negative, tension and suction positive.
 */
#include "samples/ClosedForm.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {
constexpr double Shear = 20000 / (2 * 1.3), Lame = 20000 * 0.3 / (1.3 * 0.4); // E = 20 MPa, nu = 0.3
constexpr double UndrainedShare = 0.85; // of the mean stress that the clay's water takes at first
constexpr double InitialOCR = 1.2;

// Central differences with a step of 1e-5 to either side, so ValueAt must also be defined just
// beside the point. In 2D the third component is 0.
template <typename F> TSvkPoint Gradient(const TSvkPoint& P, bool Is3D, const F& ValueAt)
{
    constexpr double Step = 1e-5;
    const auto Along = [&](const TSvkPoint& Axis) {
        return (ValueAt(P + Step * Axis) - ValueAt(P - Step * Axis)) / (2 * Step);
    };
    return {Along(TSvkPoint::UnitX()), Along(TSvkPoint::UnitY()), Is3D ? Along(TSvkPoint::UnitZ()) : 0};
}

// The isotropic stress on the cap through a stress.
double EquivalentStress(const TSampleSoil& Soil, const TStressRec& Stress)
{
    // The sign is turned so that P is positive in compression. Callers test CapShape for 0 first,
    // because Q is divided by it.
    const double P = -Stress.GetMeanEffectiveStress(), Q = Stress.GetDeviatoricStress() / Soil.CapShape;
    return Soil.Model == smvSoftSoil ? P + Q * Q / (P + Soil.Cohesion / Soil.Friction()) : std::hypot(P, Q);
}
} // namespace

// --- Stresses

TStressRec TClosedForm::ElasticStress(const TSvkPoint& P) const
{
    const TStrainRec E = StrainOf(Field(P, FTotal, true));
    const double Volume = Lame * (E.Exx + E.Eyy + E.Ezz);
    return {Volume + 2 * Shear * E.Exx,
            Volume + 2 * Shear * E.Eyy,
            Volume + 2 * Shear * E.Ezz,
            Shear * E.Gxy,
            Shear * E.Gyz,
            Shear * E.Gzx};
}

TStressRec TClosedForm::GravityStress(const TSvkPoint& P, double Ground, double Water) const
{
    // The weight of everything above, water on the ground included, less the water pressure.
    const double V = FModel.Local(P).Y;
    // Free water counts only above the ground, or above the point if that lies higher.
    double Weight = TSampleModel::WaterWeight * std::max(0., Water - std::max(Ground, V));
    double Top = 0;
    for (const TSampleSoil& Soil : FModel.Layers()) {
        // Layers must run from top to bottom, and soil above level 0 is not counted. With Ground
        // at -3, layer bottoms at -5 and -10 and V at -6, the first layer gives 2 m and the second
        // 1 m.
        Weight += Soil.Weight() * std::max(0., std::min(Top, Ground) - std::max(V, Soil.Bottom));
        Top = Soil.Bottom;
    }
    const double Vertical = -Weight + TSampleModel::WaterWeight * std::max(0., Water - V);
    const double Horizontal = FModel.SoilAt(V).K0() * Vertical;
    const TSvkPoint Normal = FModel.Global({Horizontal, Vertical, Horizontal});
    return {Normal.X, Normal.Y, Normal.Z};
}

TClosedForm::TSoilState TClosedForm::SoilState(const TSvkPoint& P) const
{
    const TStressRec Gravity = GravityStress(P, GroundLevel(P.X), WaterLevel(P.X));
    TStressRec Result = ElasticStress(P);
    const double Excess = ExcessPorePressure(P);
    Result.Sxx += Gravity.Sxx - Excess;
    Result.Syy += Gravity.Syy - Excess;
    Result.Szz += Gravity.Szz - Excess;

    // Mohr's circle in the plane of the section shrinks to what the soil can carry.
    const bool IsZUp = FModel.IsZUp();
    // References into Result, so that the limits below work for either upward axis.
    double &Vertical = IsZUp ? Result.Szz : Result.Syy, &Across = IsZUp ? Result.Syy : Result.Szz,
           &Tau = IsZUp ? Result.Szx : Result.Sxy;
    const double Middle = std::min(0., (Result.Sxx + Vertical) / 2), Half = (Result.Sxx - Vertical) / 2;
    const TSampleSoil& Soil = FModel.SoilAt(FModel.Local(P).Y);
    const double Phi = Soil.Phi * std::numbers::pi / 180, Radius = std::sqrt(Half * Half + Tau * Tau);
    const double Strength = Soil.Cohesion * std::cos(Phi) - Middle * std::sin(Phi);
    Across = std::min(0., Across);
    // Limiting the radius to -Middle keeps both principal stresses out of tension. Equal tension
    // both ways has radius 0 and would pass that test with Middle cut to 0, hence the look at Sxx.
    if (Radius <= std::min(Strength, -Middle) && Result.Sxx <= 0)
        return {Result, 0};
    // With Phi 30, no cohesion and Middle -100, Strength is 50, so a radius of 80 is scaled by
    // 0.625. The second value returned is 1 when strength governs and 2 when tension does.
    const double Scale = Radius > 0 ? std::min(Strength, -Middle) / Radius : 0;
    Result.Sxx = Middle + Scale * Half;
    Vertical = Middle - Scale * Half;
    Tau *= Scale;
    return {Result, Strength < -Middle ? 1 : 2};
}

// Returns 0 for elastic, 1 for failure, 2 for tension, 3 for the cap, 4 for cap and shear
// hardening together and 5 for shear hardening alone. A point near a slip circle is 1 whatever its
// stress.
int TClosedForm::PlasticPoint(const TSvkPoint& P) const
{
    const TSvkPoint Local = FModel.Local(P);
    for (const TSampleMovement& M : FPhase.Movements)
        if (M.Kind == smkSlip && std::abs(std::hypot(Local.X - M.X, Local.Y - M.V) - M.Width) < 2 * SlipBand)
            return 1;
    const auto [S, Failure] = SoilState(P);
    const TSampleSoil& Soil = FModel.SoilAt(Local.Y);
    if (Failure != 0 || Soil.CapShape == 0)
        return Failure;
    const TStressRec Initial = GravityStress(P, 0, FModel.Phases[0].Water.At(P.X));
    // The cap starts at 1.2 times the equivalent stress under level ground at 0 with the first
    // phase's water: from 100 initially, 120 is still inside and 130 is on it.
    const bool IsOnCap = EquivalentStress(Soil, S) > InitialOCR * EquivalentStress(Soil, Initial);
    const bool IsSheared =
        Soil.Model != smvSoftSoil && S.GetDeviatoricStress() > InitialOCR * Initial.GetDeviatoricStress();
    return IsOnCap ? 3 + IsSheared : 5 * IsSheared;
}

double TClosedForm::CapStress(const TSvkPoint& P) const
{
    const TSampleSoil& Soil = FModel.SoilAt(FModel.Local(P).Y);
    if (Soil.CapShape == 0)
        return 0;
    // The same threshold as in PlasticPoint, so the two must change together.
    return std::max(EquivalentStress(Soil, EffectiveStress(P)),
                    InitialOCR * EquivalentStress(Soil, GravityStress(P, 0, FModel.Phases[0].Water.At(P.X))));
}

// --- Water

double TClosedForm::GroundLevel(double X) const
{
    // A negative Parent falls back on phase 0. From level 0 to -4, a progress of 0.25 gives -1.
    const TSamplePhase& Before = FModel.Phases[std::max(0, FPhase.Parent)];
    return std::lerp(Before.Ground.At(X), FPhase.Ground.At(X), FProgress);
}

double TClosedForm::WaterLevel(double X) const
{
    const TSamplePhase& Before = FModel.Phases[std::max(0, FPhase.Parent)];
    return std::lerp(Before.Water.At(X), FPhase.Water.At(X), FProgress);
}

double TClosedForm::SteadyPorePressureWithSuction(const TSvkPoint& P) const
{
    const TSvkPoint Local = FModel.Local(P);
    return TSampleModel::WaterWeight * (Local.Y - WaterLevel(Local.X));
}

double TClosedForm::ExcessPorePressure(const TSvkPoint& P) const
{
    // The clay drains to the layers above and below it.
    const double Top = FModel.Layers()[0].Bottom, Bottom = FModel.Layers()[1].Bottom;
    // Runs from 0 at the bottom of the second layer to 1 at its top. The sine below is 0 at both,
    // so the pressure has no jump there.
    const double Height = (FModel.Local(P).Y - Bottom) / (Top - Bottom);
    if (Height <= 0 || Height >= 1)
        return 0;
    // ElasticStress and not SoilState, which calls this method itself.
    const TStressRec S = ElasticStress(P);
    return FUndrained * UndrainedShare * std::sin(std::numbers::pi * Height) * S.GetMeanEffectiveStress();
}

double TClosedForm::ActivePorePressure(const TSvkPoint& P) const
{
    return std::min(0., SteadyPorePressureWithSuction(P)) + ExcessPorePressure(P);
}

double TClosedForm::Saturation(const TSvkPoint& P) const
{
    constexpr double Residual = 0.1;
    return Residual + (1 - Residual) * EffectiveSaturation(P);
}

double TClosedForm::EffectiveSaturation(const TSvkPoint& P) const
{
    const double Suction = std::max(0., SteadyPorePressureWithSuction(P));
    return std::exp(-Suction / TSampleModel::WaterWeight); // 1 m of water: 37 %
}

double TClosedForm::RelativePermeability(const TSvkPoint& P) const
{
    // At 1 m above the water this leaves e^-3, about 5 %.
    return std::pow(EffectiveSaturation(P), 3);
}

TSvkPoint TClosedForm::Permeability(const TSvkPoint& P) const
{
    const double K = RelativePermeability(P) * FModel.SoilAt(FModel.Local(P).Y).Permeability;
    return {K, K, FModel.Is3D() ? K : 0};
}

TSvkPoint TClosedForm::GroundwaterFlow(const TSvkPoint& P) const
{
    const TSamplePhase& Before = FModel.Phases[std::max(0, FPhase.Parent)];
    const double Slope = std::lerp(Before.Water.SlopeAt(P.X), FPhase.Water.SlopeAt(P.X), FProgress);
    return TSvkPoint{-Permeability(P).X * Slope, 0, 0} + ExcessPressureFlow(P);
}

TSvkPoint TClosedForm::ExcessPressureFlow(const TSvkPoint& P) const
{
    if (FPhase.CalcType != TSamplePhase::Consolidation)
        return {};
    // There is no minus sign as in Darcy's law for a positive pressure: excess pressure is
    // negative in compression, so water flows towards rising values.
    return Permeability(P).X / TSampleModel::WaterWeight *
           Gradient(P, FModel.Is3D(), [this](const TSvkPoint& At) { return ExcessPorePressure(At); });
}

// --- Heat

double TClosedForm::Temperature(const TSvkPoint& P) const
{
    const bool IsCooled = FModel.Cooling && FPhase.Parts.Has(spCooling);
    return TSampleModel::GroundTemperature - (IsCooled ? FModel.Cooling(FModel.Local(P), PhaseDays()) : 0);
}

TSvkPoint TClosedForm::HeatFlux(const TSvkPoint& P) const
{
    return -TSampleModel::Conductivity *
           Gradient(P, FModel.Is3D(), [this](const TSvkPoint& At) { return Temperature(At); });
}

// Vapour diffuses through the dry part of the pores towards the cold.
TSvkPoint TClosedForm::VapourFlux(const TSvkPoint& P) const
{
    return 2e-6 * (1 - Saturation(P)) * HeatFlux(P);
}
