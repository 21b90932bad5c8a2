/*
 * Gives the forces in the structures of a sample as closed formulas that follow the loads of the
 * phases. Wall moment and anchor force are sums over the phases weighted by FTotal; grout and
 * strut forces are shares of the anchor force, and footing and mat forces come from the footing
 * load. The traction on walls and lining starts from the soil's effective stress instead and is
 * limited by the interface strength.
 */
#include "samples/ClosedForm.h"
#include "samples/Lining.h"

#include <algorithm>
#include <cmath>

namespace {
double Sum(const std::vector<TSamplePhase>& Phases, const std::vector<double>& Weights,
           double TSamplePhase::*Field)
{
    // Weights may be shorter than Phases but not longer.
    double Result = 0;
    for (std::size_t Phase = 0; Phase < Weights.size(); ++Phase)
        Result += Weights[Phase] * Phases[Phase].*Field;
    return Result;
}
} // namespace

TSampleForces TClosedForm::Forces(const TDrawnStructure& Structure, const TSvkPoint& P) const
{
    return Structure.Forces && FPhase.Parts.Has(Structure.Part) ? Structure.Forces(*this, P)
                                                                : TSampleForces();
}

TClosedForm::TWallForces TClosedForm::WallForces(const TSvkPoint& P) const
{
    const double Length = -FModel.WallToe(), Depth = -FModel.Local(P).Y, S = Depth / Length;
    // S * S * (1 - S) peaks at S = 2/3 with 4/27, and 6.75 * 4/27 = 1, so the largest moment is
    // the summed WallMoment. The shear force below is the moment's derivative along the wall.
    const double M = 6.75 * Sum(FModel.Phases, FTotal, &TSamplePhase::WallMoment);
    const double AlongWall = std::hypot(Length, FModel.WallX(-Length) - FModel.WallX(0));
    return {M * S * S * (1 - S), M * S * (2 - 3 * S) / AlongWall, -2 * Depth};
}

TClosedForm::TWallForces TClosedForm::FootingForces(const TSvkPoint& P) const
{
    const auto [From, To] = FModel.FootingX();
    // U runs from -1 to 1 over the footing; moment and shear force vanish at both edges.
    const double Half = (To - From) / 2, U = (P.X - From) / Half - 1, Q = FootingLoad() * Half;
    return {-Q * Half / 2 * (1 - U * U) * (1 - U * U), 2 * Q * U * (1 - U * U), 0};
}

TClosedForm::TTraction TClosedForm::WallTraction(const TSvkPoint& P) const
{
    const TStressRec S = EffectiveStress(P);
    TTraction Result{S.Sxx, S.Szx, S.Sxy};
    // Keeps V + 0.1 and V - 0.1 within the wall for the direction below.
    if (!FModel.IsZUp()) {
        // The wall may lean.
        const double V = std::clamp(P.Y, FModel.WallToe() + 0.1, -0.1);
        const TSvkPoint Up =
            (FModel.TunnelRadius > 0 ? LiningNormal(FModel, P).Perp2D()
                                     : TSvkPoint{FModel.WallX(V + 0.1) - FModel.WallX(V - 0.1), 0.2, 0})
                .Normalized();
        const double Nx = Up.Y, Ny = -Up.X;
        Result = {Nx * Nx * S.Sxx + 2 * Nx * Ny * S.Sxy + Ny * Ny * S.Syy,
                  Up.X * (Nx * S.Sxx + Ny * S.Sxy) + Up.Y * (Nx * S.Sxy + Ny * S.Syy),
                  Nx * S.Szx + Ny * S.Syz};
    }
    if (Result.Normal > 1e-9)
        return {.Plasticity = 2};
    const TSampleSoil& Soil = FModel.SoilAt(FModel.Local(P).Y);
    const double Strength = TSampleSoil::InterfaceShare * (Soil.Cohesion - Result.Normal * Soil.Friction());
    // Both shear parts shrink by the same factor, which keeps their direction.
    if (const double Shear = std::hypot(Result.Up, Result.Along); Shear > Strength)
        return {Result.Normal, Result.Up * Strength / Shear, Result.Along * Strength / Shear, 1};
    return Result;
}

double TClosedForm::AnchorForce() const
{
    return Sum(FModel.Phases, FTotal, &TSamplePhase::AnchorForce);
}

double TClosedForm::GroutForce(const TSvkPoint& P) const
{
    const TSvkPoint Foot = FModel.AnchorFoot(), End = FModel.GroutEnd();
    // Falls linearly from the full force at the anchor's foot to 0 at the grout's end.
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
    return TSampleModel::FootingLoad * Share(spFooting);
}
