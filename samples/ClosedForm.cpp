/*
 * Evaluates a sample project's results from formulas instead of from a calculation. The
 * constructor turns a step into weights, one per phase, for the various ways of counting movement:
 * in total, since the last reset, in this phase, in this step, as velocity and as acceleration.
 * Field then sums the phases' movements with such a weight list and returns the displacement
 * together with its derivatives, from which StrainOf and RotationOf are taken. Each movement is a
 * product of functions of one coordinate, except the slip, so value and slope must be kept
 * consistent.
 */
#include "samples/ClosedForm.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {
constexpr double Consolidated = 0.9; // the degree of consolidation that a phase reaches
constexpr double BreadthMiddle = 12, BreadthWidth = 10;

// A function of one coordinate, and its slope.
struct TFactor
{
    double Value = 1;
    double Slope = 0;
};

// Is 1 in the middle and 0.37 one Width away. The slope follows from the chain rule.
TFactor Bell(double T, double Middle, double Width)
{
    const double U = (T - Middle) / Width, Value = std::exp(-U * U);
    return {Value, -2 * U / Width * Value};
}

// Away from the middle: 1 where it is largest.
TFactor Outwards(double T, double Middle, double Width)
{
    // Reached at u = 1/sqrt(2): 0.7071 * 0.6065 = 0.4289. Dividing by it makes the largest value
    // 1; on the other side of the middle the sign turns.
    constexpr double Peak = 0.42888194248; // of u exp(-u2)
    const double U = (T - Middle) / Width, Value = std::exp(-U * U);
    return {U * Value / Peak, (1 - 2 * U * U) / Width * Value / Peak};
}

// Of the height over the model's bottom, 0 to 1: functions that are 0 at the bottom.
TFactor Linear(double T)
{
    return {T, 1};
}
TFactor Square(double T)
{
    return {T * T, 2 * T};
}
TFactor Cubic(double T)
{
    return {T * T * T, 3 * T * T};
}
TFactor Upright(double T)
{
    // Rises from 0 to 1 with zero slope at both ends.
    return {T * T * (3 - 2 * T), 6 * T * (1 - T)};
}
TFactor BelowTheTop(double T)
{
    // Zero at bottom and top; the factor makes the peak 1, at T = 2/3: 6.75 * 1/3 * 4/9.
    return {6.75 * (1 - T) * T * T, 6.75 * T * (2 - 3 * T)};
}
TFactor Cosine(double T, double Waves)
{
    // Is 1 with zero slope at the top. The bottom moves by cos(Waves), which needn't be 0.
    return {std::cos(Waves * (1 - T)), Waves * std::sin(Waves * (1 - T))};
}

// A vibration that starts from rest, over a little less than one period: value, rate and acceleration.
std::array<double, 3> Vibration(double Progress, double Seconds)
{
    constexpr double Turn = 0.8 * 2 * std::numbers::pi;
    const double Angle = Turn * Progress, Omega = Turn / Seconds;
    return {std::sin(Angle) - std::sin(2 * Angle) / 2, Omega * (std::cos(Angle) - std::cos(2 * Angle)),
            Omega * Omega * (2 * std::sin(2 * Angle) - std::sin(Angle))};
}

} // namespace

// Keeps references to the model and its phase, so the model must outlive this object. The weight
// lists start as zeros, which is what phases outside the chain of parents keep.
TClosedForm::TClosedForm(const TSampleModel& Model, int Step)
    : FModel(Model), FPhase(Model.PhaseOfStep(Step)), FStep(Step), FTotal(Model.Phases.size()),
      FSinceReset(FTotal), FOfPhase(FTotal), FOfStep(FTotal), FVelocity(FTotal), FAcceleration(FTotal)
{
    const int Own = Model.NumberOf(FPhase);
    // In a phase of 5 steps the first gives 0.2 and the last 1.
    FProgress = double(Step - FPhase.FirstStep + 1) / FPhase.StepCount;
    FOfPhase[Own] = FProgress;
    FOfStep[Own] = 1. / FPhase.StepCount;
    if (FPhase.IsDynamic()) {
        const auto [Value, Rate, Acceleration] = Vibration(FProgress, FPhase.Seconds);
        FOfPhase[Own] = Value;
        FOfStep[Own] = Value - Vibration(FProgress - 1. / FPhase.StepCount, FPhase.Seconds)[0];
        FVelocity[Own] = Rate;
        FAcceleration[Own] = Acceleration;
    }
    FUndrained = 1;
    bool IsBeforeReset = false;
    for (int Phase = Own; Phase >= 0; Phase = Model.Phases[Phase].Parent) {
        // Earlier phases count with weight 1, but a vibration ends near -0.66, so no later phase
        // can build on a dynamic one.
        Q_ASSERT(Phase == Own || !Model.Phases[Phase].IsDynamic());
        FTotal[Phase] = Phase == Own ? FOfPhase[Own] : 1;
        FSinceReset[Phase] = IsBeforeReset ? 0 : FTotal[Phase];
        // Set after the phase's own weight, so a phase that resets keeps its own movement and just
        // its ancestors drop to 0.
        IsBeforeReset |= Model.Phases[Phase].ResetsDisplacements;
        if (Model.Phases[Phase].CalcType == TSamplePhase::Consolidation)
            FUndrained *= 1 - Consolidated * FTotal[Phase];
    }
}

// --- Time

double TClosedForm::Share(TSamplePart Part) const
{
    if (!FPhase.Parts.Has(Part))
        return 0;
    // A part that the parent already has is there in full. Phase 0 is compared with itself, so its
    // parts are complete from its first step.
    return FModel.Phases[std::max(0, FPhase.Parent)].Parts.Has(Part) ? 1 : FProgress;
}

// Excess pressures decay exponentially, so equal steps of consolidation take longer and longer.
double TClosedForm::DaysAt(double Progress) const
{
    // Half the progress takes log(0.55) / log(0.1) = 0.26 of the days; the other half takes the
    // remaining 0.74.
    return FPhase.Days * (FPhase.CalcType == TSamplePhase::Consolidation
                              ? std::log(1 - Consolidated * Progress) / std::log(1 - Consolidated)
                              : Progress);
}

double TClosedForm::StepDays() const
{
    return PhaseDays() - DaysAt(FProgress - 1. / FPhase.StepCount);
}

double TClosedForm::PhaseDays() const
{
    return DaysAt(FProgress);
}

double TClosedForm::TotalDays() const
{
    double Result = PhaseDays();
    for (int Phase = FPhase.Parent; Phase >= 0; Phase = FModel.Phases[Phase].Parent)
        Result += FModel.Phases[Phase].Days;
    return Result;
}

std::vector<TClosedForm> TClosedForm::History() const
{
    std::vector<TClosedForm> Result;
    if (FPhase.Parent >= 0)
        Result = TClosedForm(FModel, FModel.Phases[FPhase.Parent].LastStep).History();
    // With static phases ending at steps 5 and 15, the history of step 8 is 5 and 8.
    for (int Step = FPhase.IsDynamic() ? FPhase.FirstStep : FStep; Step <= FStep; ++Step)
        Result.emplace_back(FModel, Step);
    return Result;
}

// --- Displacements

TClosedForm::TField TClosedForm::Field(const TSvkPoint& P, const TWeights& Weights, bool OnlyElastic) const
{
    TField Result; // in X, V and B
    const TSvkPoint Local = FModel.Local(P);
    const double X = Local.X, V = Local.Y;
    // The height is 0 at V = -H and 1 at V = 0. Its slopes are per unit of height, hence the
    // division by H in Add.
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
        // Near 1 well inside the circle and one half at R = Width, so the movement there is half
        // of Size.
        const double Part = 1 / (1 + std::exp((R - Slip.Width) / SlipBand));
        const double Turn = Weight * Slip.Size / Slip.Width * Part;
        // The slope of Part along R, divided by R so that multiplying by DX or DV gives the
        // derivative along that axis. At the centre it is 0, which avoids dividing by zero.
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
            case smkDeepTrough:
                Add(&TSvkPoint::Y, -Size, Bell(X, M.X, M.Width),
                    M.Kind == smkTrough ? Cubic(Height) : Square(Height), Breadth);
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
                break;
            case smkConvergence: {
                // Outwards peaks at 1/sqrt(2) of its width, so this puts the largest movement at
                // M.Width from the centre: a Width of 3 gives 4.24, with the peak at 3. The minus
                // signs below pull the ground inwards.
                const double Reach = std::numbers::sqrt2 * M.Width, Level = (M.V + H) / H;
                Add(&TSvkPoint::X, -Size, Outwards(X, M.X, Reach), Bell(Height, Level, Reach / H), {});
                Add(&TSvkPoint::Y, -Size, Bell(X, M.X, Reach), Outwards(Height, Level, Reach / H), {});
                break;
            }
            case smkWave:
                Add(&TSvkPoint::X, Size, {}, Cosine(Height, M.Width), {});
                Add(&TSvkPoint::Y, Size / 4, {}, Cosine(Height, M.Width / 2), {});
            }
        }

    if (FModel.IsAxisymmetric()) // the hoop strain
        Result.dZ.Z = X > 1e-9 ? Result.U.X / X : Result.dX.X;

    // Global turns the vectors, but not which axis a derivative is taken along, so those two are
    // exchanged here.
    if (FModel.IsZUp())
        std::swap(Result.dY, Result.dZ);
    for (TSvkPoint* Vector : {&Result.U, &Result.dX, &Result.dY, &Result.dZ})
        *Vector = FModel.Global(*Vector);
    return Result;
}

TStrainRec TClosedForm::StrainOf(const TField& Field)
{
    const auto& [U, dX, dY, dZ] = Field;
    // Shear strains are full sums, not halves.
    return {dX.X, dY.Y, dZ.Z, dY.X + dX.Y, dZ.Y + dY.Z, dX.Z + dZ.X};
}

TSvkPoint TClosedForm::RotationOf(const TField& Field)
{
    const auto& [U, dX, dY, dZ] = Field;
    // Half the curl: a small rigid turn w about Z has dX.Y = w and dY.X = -w, which gives w.
    return 0.5 * TSvkPoint{dY.Z - dZ.Y, dZ.X - dX.Z, dX.Y - dY.X};
}
