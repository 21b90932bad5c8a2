#include "samples/ClosedForm.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {
constexpr double Shear = 20000 / (2 * 1.3), Lame = 20000 * 0.3 / (1.3 * 0.4); // E = 20 MPa, nu = 0.3
constexpr double UndrainedShare = 0.6; // of the mean stress that soft clay's water takes at first
constexpr double BreadthMiddle = 12, BreadthWidth = 10;
constexpr double SlipBand = 0.6; // m

// A function of one coordinate, and its slope.
struct TFactor
{
    double Value = 1;
    double Slope = 0;
};

TFactor Bell(double T, double Middle, double Width)
{
    const double U = (T - Middle) / Width, Value = std::exp(-U * U);
    return {Value, -2 * U / Width * Value};
}

// Away from the middle: 1 where it is largest.
TFactor Outwards(double T, double Middle, double Width)
{
    constexpr double Peak = 0.42888194248; // of u exp(-u2)
    const double U = (T - Middle) / Width, Value = std::exp(-U * U);
    return {U * Value / Peak, (1 - 2 * U * U) / Width * Value / Peak};
}

// Of the height over the model's bottom, 0 to 1: functions that are 0 at the bottom.
TFactor Linear(double T)
{
    return {T, 1};
}
TFactor Cubic(double T)
{
    return {T * T * T, 3 * T * T};
}
TFactor Upright(double T)
{
    return {T * T * (3 - 2 * T), 6 * T * (1 - T)};
}
TFactor BelowTheTop(double T)
{
    return {6.75 * (1 - T) * T * T, 6.75 * T * (2 - 3 * T)};
}
} // namespace

TClosedForm::TClosedForm(const TSampleModel& Model, int Step)
    : FModel(Model), FPhase(Model.PhaseOfStep(Step)), FTotal(Model.Phases.size()),
      FOfPhase(Model.Phases.size()), FOfStep(Model.Phases.size())
{
    const int Own = Model.NumberOf(FPhase);
    FProgress = double(Step - FPhase.FirstStep + 1) / FPhase.StepCount;
    FTotal[Own] = FOfPhase[Own] = FProgress;
    FOfStep[Own] = 1. / FPhase.StepCount;
    FUndrained = 1;
    for (int Phase = Own; Phase >= 0; Phase = Model.Phases[Phase].Parent) {
        if (Phase != Own)
            FTotal[Phase] = 1;
        if (Model.Phases[Phase].Days > 0)
            FUndrained *= 1 - 0.9 * FTotal[Phase];
    }
}

// --- Displacements

TClosedForm::TField TClosedForm::Field(const TSvkPoint& P, const TWeights& Weights, bool OnlyElastic) const
{
    TField Result; // in X, V and B
    const TSvkPoint Local = FModel.Local(P);
    const double X = Local.X, V = Local.Y;
    const double H = TSampleModel::Depth, Height = (V + H) / H;
    const TFactor Breadth = FModel.Is3D() ? Bell(Local.Z, BreadthMiddle, BreadthWidth) : TFactor();

    const auto Add = [&](double TSvkPoint::*Axis, double Size, const TFactor& OfX, const TFactor& OfHeight,
                         const TFactor& OfB) {
        Result.U.*Axis += Size * OfX.Value * OfHeight.Value * OfB.Value;
        Result.dX.*Axis += Size * OfX.Slope * OfHeight.Value * OfB.Value;
        Result.dY.*Axis += Size * OfX.Value * OfHeight.Slope / H * OfB.Value;
        Result.dZ.*Axis += Size * OfX.Value * OfHeight.Value * OfB.Slope;
    };
    const auto AddSlip = [&](const TSampleMovement& Slip, double Weight) {
        // Turns counter-clockwise, and dies away across the slip circle.
        const double DX = X - Slip.X, DV = V - Slip.V, R = std::hypot(DX, DV);
        const double Part = 1 / (1 + std::exp((R - Slip.Width) / SlipBand));
        const double Turn = Weight * Slip.Size / Slip.Width * Part;
        const double dTurn = R > 0 ? -Turn * (1 - Part) / SlipBand / R : 0; // times DX, DV
        const TSvkPoint U{-Turn * DV, Turn * DX, 0};
        Result.U += Breadth.Value * U;
        Result.dX += Breadth.Value * TSvkPoint{-dTurn * DX * DV, Turn + dTurn * DX * DX, 0};
        Result.dY += Breadth.Value * TSvkPoint{-Turn - dTurn * DV * DV, dTurn * DX * DV, 0};
        Result.dZ += Breadth.Slope * U;
    };

    for (std::size_t Phase = 0; Phase < Weights.size(); ++Phase)
        for (const TSampleMovement& M : FModel.Phases[Phase].Movements) {
            const double Size = Weights[Phase] * M.Size;
            if (Size == 0 || (OnlyElastic && !M.IsElastic))
                continue;
            switch (M.Kind) {
            case smkUniform:
                Add(&TSvkPoint::Y, -Size, {}, Linear(Height), {});
                break;
            case smkTrough:
                Add(&TSvkPoint::Y, -Size, Bell(X, M.X, M.Width), Cubic(Height), Breadth);
                if (M.Spread != 0) {
                    const double Spread = Weights[Phase] * M.Spread;
                    Add(&TSvkPoint::X, Spread, Outwards(X, M.X, M.Width), BelowTheTop(Height), Breadth);
                    if (FModel.Is3D())
                        Add(&TSvkPoint::Z, Spread, Bell(X, M.X, M.Width), BelowTheTop(Height),
                            Outwards(Local.Z, BreadthMiddle, BreadthWidth));
                }
                break;
            case smkBulge:
                Add(&TSvkPoint::X, Size, Bell(X, M.X, M.Width), Upright(Height), Breadth);
                break;
            case smkSlip:
                AddSlip(M, Weights[Phase]);
            }
        }

    if (FModel.IsZUp())
        std::swap(Result.dY, Result.dZ);
    for (TSvkPoint* Vector : {&Result.U, &Result.dX, &Result.dY, &Result.dZ})
        *Vector = FModel.Global(*Vector);
    return Result;
}

TStrainRec TClosedForm::StrainOf(const TField& Field)
{
    const auto& [U, dX, dY, dZ] = Field;
    return {dX.X, dY.Y, dZ.Z, dY.X + dX.Y, dZ.Y + dY.Z, dX.Z + dZ.X};
}

TSvkPoint TClosedForm::RotationOf(const TField& Field)
{
    const auto& [U, dX, dY, dZ] = Field;
    return 0.5 * TSvkPoint{dY.Z - dZ.Y, dZ.X - dX.Z, dX.Y - dY.X};
}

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

TStressRec TClosedForm::EffectiveStress(const TSvkPoint& P) const
{
    const TSvkPoint Local = FModel.Local(P);
    const double Ground = GroundLevel(Local.X), V = Local.Y;

    // The weight of everything above, water on the ground included, less the water pressure.
    double Weight = TSampleModel::WaterWeight * std::max(0., WaterLevel(Local.X) - std::max(Ground, V));
    double Top = 0;
    for (const TSampleSoil& Soil : FModel.Soils()) {
        Weight += Soil.Weight() * std::max(0., std::min(Top, Ground) - std::max(V, Soil.Bottom));
        Top = Soil.Bottom;
    }
    const double Vertical = -Weight - std::min(0., SteadyPorePressureWithSuction(P));
    const double Horizontal = FModel.SoilAt(V).K0() * Vertical;

    TStressRec Result = ElasticStress(P);
    const double Excess = ExcessPorePressure(P);
    Result.Sxx += Horizontal - Excess;
    Result.Syy += (FModel.IsZUp() ? Horizontal : Vertical) - Excess;
    Result.Szz += (FModel.IsZUp() ? Vertical : Horizontal) - Excess;
    return Result;
}

int TClosedForm::PlasticPoint(const TSvkPoint& P) const
{
    const TSvkPoint Local = FModel.Local(P);
    for (const TSampleMovement& M : FPhase.Movements)
        if (M.Kind == smkSlip && std::abs(std::hypot(Local.X - M.X, Local.Y - M.V) - M.Width) < 2 * SlipBand)
            return 1;
    const TStressRec S = EffectiveStress(P);
    const double Vertical = FModel.IsZUp() ? S.Szz : S.Syy, Tau = FModel.IsZUp() ? S.Szx : S.Sxy;
    const double Middle = (S.Sxx + Vertical) / 2, Radius = std::hypot((S.Sxx - Vertical) / 2, Tau);
    if (Middle + Radius > 0)
        return 2;
    const TSampleSoil& Soil = FModel.SoilAt(Local.Y);
    const double Phi = Soil.Phi * std::numbers::pi / 180;
    return Radius >= Soil.Cohesion * std::cos(Phi) - Middle * std::sin(Phi);
}

// --- Water

double TClosedForm::GroundLevel(double X) const
{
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
    if (&FModel.SoilAt(FModel.Local(P).Y) != &FModel.Soils()[1])
        return 0;
    const TStressRec S = ElasticStress(P);
    return FUndrained * UndrainedShare * (S.Sxx + S.Syy + S.Szz) / 3;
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
    return {-Permeability(P).X * std::lerp(Before.Water.SlopeAt(P.X), FPhase.Water.SlopeAt(P.X), FProgress),
            0, 0};
}

// --- Structures

namespace {
double Sum(const std::vector<TSamplePhase>& Phases, const std::vector<double>& Weights,
           double TSamplePhase::*Field)
{
    double Result = 0;
    for (std::size_t Phase = 0; Phase < Weights.size(); ++Phase)
        Result += Weights[Phase] * Phases[Phase].*Field;
    return Result;
}
} // namespace

TClosedForm::TWallForces TClosedForm::WallForces(const TSvkPoint& P) const
{
    const double Length = -FModel.WallToe(), Depth = -FModel.Local(P).Y, S = Depth / Length;
    const double M = 6.75 * Sum(FModel.Phases, FTotal, &TSamplePhase::WallMoment);
    return {M * S * S * (1 - S), M * S * (2 - 3 * S) / Length, -2 * Depth};
}

TClosedForm::TWallForces TClosedForm::FootingForces(const TSvkPoint& P) const
{
    const auto [From, To] = FModel.FootingX();
    const double Half = (To - From) / 2, U = (P.X - From) / Half - 1, Q = FootingLoad() * Half;
    return {Q * Half / 2 * (1 - U * U) * (1 - U * U), -2 * Q * U * (1 - U * U), 0};
}

TClosedForm::TTraction TClosedForm::WallTraction(const TSvkPoint& P) const
{
    const TStressRec S = EffectiveStress(P);
    if (FModel.IsZUp())
        return {S.Sxx, S.Szx, S.Sxy};
    // The wall may lean.
    const double V = std::clamp(P.Y, FModel.WallToe() + 0.1, -0.1);
    const TSvkPoint Up = TSvkPoint{FModel.WallX(V + 0.1) - FModel.WallX(V - 0.1), 0.2, 0}.Normalized();
    const double Nx = Up.Y, Ny = -Up.X;
    return {Nx * Nx * S.Sxx + 2 * Nx * Ny * S.Sxy + Ny * Ny * S.Syy,
            Up.X * (Nx * S.Sxx + Ny * S.Sxy) + Up.Y * (Nx * S.Sxy + Ny * S.Syy), Nx * S.Szx + Ny * S.Syz};
}

double TClosedForm::AnchorForce() const
{
    return Sum(FModel.Phases, FTotal, &TSamplePhase::AnchorForce);
}

double TClosedForm::GroutForce(const TSvkPoint& P) const
{
    const TSvkPoint Foot = FModel.AnchorFoot(), End = FModel.GroutEnd();
    return AnchorForce() * TSvkPoint::Distance(P, End) / TSvkPoint::Distance(Foot, End);
}

double TClosedForm::StrutForce() const
{
    return (FModel.Kind == skSlope ? 0.5 : -0.5) * AnchorForce();
}

double TClosedForm::MatForce() const
{
    return 0.08 * FootingLoad();
}

double TClosedForm::FootingLoad() const
{
    if (!FPhase.Parts.Has(spFooting))
        return 0;
    const bool WasThere = FModel.Phases[std::max(0, FPhase.Parent)].Parts.Has(spFooting);
    return TSampleModel::FootingLoad * (WasThere ? 1 : FProgress);
}
