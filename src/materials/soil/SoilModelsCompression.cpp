/*
 * Keeps the parameters of the models with compression indices consistent: after a change,
 * UpdateParameters brings the indices, K0nc and the shear stiffness into line, and Validate judges
 * the result. Soft soil and modified Cam-Clay tie K0nc and M by the same relation, in opposite
 * directions: soft soil derives M from K0nc, Cam-Clay derives K0nc from M. K0ncFromM serves the
 * latter, and also soft soil when its M comes out too low. The variants with creep leave the
 * shared work to their base and then handle an index of their own.
 */
#include "materials/soil/SoilStrategies.h"

#include <cmath>
#include <numbers>

// The models with logarithmic compression: soft soil with creep, Sekiguchi-Ohta and modified Cam-Clay.
namespace {
constexpr double CompressionTolerance = 1e-5;
constexpr double NuOfCompressionModels = 0.15;
constexpr double DefaultKappa = 1e-10, DefaultLambda = 1e-9; // a set without stiffness yet
} // namespace

// Solves C0 + C1 x + C2 x^2 + C3 x^3 = 0, where C3 must not be zero. Of three real roots it gives
// the largest that is at most 1, or -1 if none lies between -1 and 1. A single real root is
// returned whatever its size.
double SolveCubicForK0nc(double C0, double C1, double C2, double C3)
{
    const double A = C2 / C3, B = C1 / C3, C = C0 / C3;
    const double Q = (A * A - 3 * B) / 9;
    const double R = (2 * A * A * A - 9 * A * B + 27 * C) / 54;
    const double Discriminant = Q * Q * Q - R * R;
    if (Discriminant <= 0) {
        // Adds the magnitude of R and restores the sign afterwards, as subtracting nearly equal
        // numbers would lose digits. S is zero only if Q and R both are, and Q / S would then
        // fail.
        const double S = std::cbrt(std::sqrt(-Discriminant) + std::abs(R));
        if (S == 0)
            return -A / 3; // three times the same root
        return -A / 3 - std::copysign(S + Q / S, R);
    }
    const double Theta = std::asin(R / std::sqrt(Q * Q * Q));
    double Largest = -1;
    // For the coefficients 1, -1.5, -1.5, 1, Q is 0.75 and R is 0, so the roots are -1.5, 0 and
    // 1.5, each shifted by 0.5. Of -1, 0.5 and 2 the last is dropped and 0.5 returned. A root that
    // is not a number fails the comparison and leaves -1.
    for (const int K : {-1, 0, 1}) {
        const double Root = 2 * std::sqrt(Q) * std::sin((Theta + 2 * std::numbers::pi * K) / 3) - A / 3;
        if (Root <= 1)
            Largest = std::max(Largest, Root);
    }
    return Largest;
}

// Inverts the formula for M in UpdateM. With u = 1 + 2 K0nc and v = 1 - K0nc that formula becomes
// B u^3 + C u^2 v + A u v^2 + F v^3 = 0, which the call passes on sorted by powers of K0nc. A
// Kappa of zero makes the coefficients not a number, and the result is then -1.
double K0ncFromM(double Nu, double M, double Lambda, double Kappa)
{
    const double Ratio = Lambda / Kappa, Slope2 = M * M / 9;
    const double A = -Ratio * (1 - 2 * Nu);
    const double B = -A * Slope2;
    const double C = -(1 + Nu) * Slope2 - (1 - 2 * Nu) * (Ratio - 1);
    const double F = 1 + Nu;
    return SolveCubicForK0nc(F + A + B + C, 6 * B + 3 * C - 3 * F, 12 * B - 3 * A + 3 * F,
                             8 * B - 4 * C + 2 * A - F);
}

// --- Soft soil

void TMatSoilSoftSoilStrategy::SetModelDefaults()
{
    TMatSoilStrategy::SetModelDefaults();
    SetValue(ppKappaModified, DefaultKappa);
    SetValue(ppLambdaModified, DefaultLambda);
    SetValue(ppNu, NuOfCompressionModels);
    SetValue(ppPref, DefaultPref);
    SetValue(ppPower, 1);
    // Locked, because UpdateM derives it at each update.
    SetEditable(ppM, false);
}

bool TMatSoilSoftSoilStrategy::AdvancedParametersAreDefaults() const
{
    return std::abs(Value(ppNu) - NuOfCompressionModels) < CompressionTolerance &&
           std::abs(Value(ppK0Nc) - (1 - SinPhi())) < CompressionTolerance &&
           UndrainedBehaviourIsStandard() && TensionCutOffIsDefault();
}

// The slope of the cap follows from K0nc; it never falls below that of the critical state.
void TMatSoilSoftSoilStrategy::UpdateM()
{
    const double Nu = Value(ppNu), Lambda = Value(ppLambdaModified), Kappa = Value(ppKappaModified);
    const double K0nc = Value(ppK0Nc);
    double M = 0;
    // Otherwise M stays 0, so that the slope of the critical state is taken below.
    if (Kappa > 1e-12) {
        // With a friction angle of 30 degrees, K0nc 0.5, Nu 0.15 and Ratio 5, A is first 7 - 0.575
        // = 6.425 and then 1.4 / 6.425 = 0.218. M becomes 3 * sqrt(0.0625 + 0.218) = 1.59, above
        // the critical 1.2.
        const double Ratio = Lambda / Kappa;
        double A = (1 + 2 * K0nc) * (1 - 2 * Nu) * Ratio - (1 - K0nc) * (1 + Nu);
        if (A > 0)
            A = (1 - 2 * Nu) * (1 - K0nc) * (Ratio - 1) / A;
        const double Stress = (1 - K0nc) / (1 + 2 * K0nc);
        M = 3 * std::sqrt(std::max(Stress * Stress + A, 0.0));
    }
    const double Critical = 6 * SinPhi() / (3 - SinPhi());
    // K0nc has to move along when M is raised, or the two would no longer satisfy the same
    // relation.
    if (M < Critical) {
        const double Fitting = K0ncFromM(Nu, Critical, Lambda, Kappa);
        if (std::isfinite(Fitting) && Fitting > 0) // none fits without a swelling index
            SetValue(ppK0Nc, Fitting);
        M = Critical;
    }
    SetValue(ppM, M);
}

void TMatSoilSoftSoilStrategy::UpdateParameters(TMatPropKind Trigger)
{
    if (Trigger == ppSetToDefaultsAdvanced && IsOn(ppSetToDefaultsAdvanced)) {
        SetValue(ppNu, NuOfCompressionModels);
        SetValue(ppK0Nc, 1 - SinPhi());
        SetValue(ppUndrainedBehaviour, ubStandard);
        SetValue(ppTensionCutOff, true);
        SetValue(ppTension, 0);
    }
    UpdateTensionCutOff(Trigger);
    UpdateCompressionIndices(Trigger);
    // A K0nc of zero counts as not yet entered. A change of the friction angle replaces K0nc even
    // if it was entered by hand.
    if (Value(ppK0Nc) < 1e-9) {
        SetValue(ppNu, NuOfCompressionModels);
        SetValue(ppK0Nc, 1 - SinPhi());
    } else if (Trigger == ppPhi)
        SetValue(ppK0Nc, 1 - SinPhi());
    // Needs the final indices, Nu and K0nc, and may itself change K0nc once more.
    UpdateM();
    SetValue(ppGRef, ShearStiffnessOfSwelling(Value(ppKappaModified)));
    UpdateUndrainedParameters(Trigger);
}

void TMatSoilSoftSoilStrategy::Validate(TSvkMaterial::TValidation& Validation) const
{
    TMatSoilStrategy::Validate(Validation);
    CheckCompressionIndices(Validation, ppLambdaModified, ppKappaModified);
    Validation.Error(Validation.Value(ppPhi) < 1e-9 && Validation.Value(ppCRef) < 1e-9,
                     TranslatedLines({"Friction angle is zero!", "Enter effective friction angle."}), ppPhi);
    CheckUnloadingReloadingNu(Validation);
    CheckDilatancyAngle(Validation);
}

void TMatSoilSoftSoilCreepStrategy::UpdateParameters(TMatPropKind Trigger)
{
    // Set at each update, so another entry doesn't last. Plain soft soil sets them only as
    // defaults.
    SetValue(ppPref, DefaultPref);
    SetValue(ppPower, 1);
    TMatSoilSoftSoilStrategy::UpdateParameters(Trigger);
    if (Value(ppK0Nc) < 1e-9)
        SetValue(ppK0Nc, 1);
    UpdateCreepIndex(Trigger, ppMuModified);
}

void TMatSoilSoftSoilCreepStrategy::Validate(TSvkMaterial::TValidation& Validation) const
{
    TMatSoilSoftSoilStrategy::Validate(Validation);
    CheckCreepIndex(Validation, ppMuModified);
}

// --- Sekiguchi-Ohta

bool TMatSoilSekiguchiOhtaStrategy::AdvancedParametersAreDefaults() const
{
    return std::abs(Value(ppNu) - NuOfCompressionModels) < CompressionTolerance &&
           std::abs(Value(ppK0Nc) - 0.5) < CompressionTolerance && UndrainedBehaviourIsStandard();
}

void TMatSoilSekiguchiOhtaStrategy::UpdateParameters(TMatPropKind Trigger)
{
    SetValue(ppPref, DefaultPref);
    SetValue(ppPower, 1);
    // Switching the defaults off changes no values.
    const bool ToDefaults = Trigger == ppSetToDefaultsAdvanced && IsOn(ppSetToDefaultsAdvanced);
    if (ToDefaults)
        SetValue(ppUndrainedBehaviour, ubStandard);
    // A Nu of zero is replaced only on initialization, so a zero entered later stays. K0nc is
    // replaced at any update that finds it zero.
    if (ToDefaults || (Trigger == ppInitialize && Value(ppNu) < 1e-9))
        SetValue(ppNu, NuOfCompressionModels);
    if (ToDefaults || Value(ppK0Nc) < 1e-9)
        SetValue(ppK0Nc, 0.5);
    UpdateCompressionIndices(Trigger);
    SetValue(ppGRef, ShearStiffnessOfSwelling(Value(ppKappaModified)));
    UpdateUndrainedParameters(Trigger);
}

void TMatSoilSekiguchiOhtaStrategy::Validate(TSvkMaterial::TValidation& Validation) const
{
    TMatSoilStrategy::Validate(Validation);
    CheckCompressionIndices(Validation, ppLambdaModified, ppKappaModified);
    CheckInterfaceStrength(Validation);
    Validation.Warning(Validation.Value(ppM) > 2,
                       TranslatedLines({"M is larger than 2, which is unexpected.", "",
                                        "Do you want to change this value?"}),
                       ppM);
    CheckUnloadingReloadingNu(Validation);
}

void TMatSoilSekiguchiOhtaEVPStrategy::UpdateParameters(TMatPropKind Trigger)
{
    TMatSoilSekiguchiOhtaStrategy::UpdateParameters(Trigger);
    UpdateCreepIndex(Trigger, ppAlphaModified);
    // The properties of this model include ppMuModified through Creep, but its creep index is
    // ppAlphaModified.
    Hide({ppMuModified});
}

void TMatSoilSekiguchiOhtaEVPStrategy::Validate(TSvkMaterial::TValidation& Validation) const
{
    TMatSoilSekiguchiOhtaStrategy::Validate(Validation);
    CheckCreepIndex(Validation, ppAlphaModified);
}

// --- Modified Cam-Clay

void TMatSoilModifiedCamClayStrategy::SetModelDefaults()
{
    TMatSoilStrategy::SetModelDefaults();
    SetValue(ppNu, NuOfCompressionModels);
    SetValue(ppPref, DefaultPref);
    SetValue(ppPower, 1);
    SetValue(ppKappaModified, DefaultKappa);
    SetValue(ppLambdaModified, DefaultLambda);
}

void TMatSoilModifiedCamClayStrategy::UpdateParameters(TMatPropKind Trigger)
{
    const double SpecificVolume = 1 + VoidRatio();
    // The modified indices are the stored ones and lead on initialization. Afterwards ppLambda and
    // ppKappa lead, so a new void ratio changes the modified ones. With a void ratio of 1, a
    // modified index of 0.1 belongs to a plain one of 0.2.
    if (Trigger == ppInitialize) {
        SetValue(ppLambda, SpecificVolume * Value(ppLambdaModified));
        SetValue(ppKappa, SpecificVolume * Value(ppKappaModified));
    } else {
        SetValue(ppLambdaModified, Value(ppLambda) / SpecificVolume);
        SetValue(ppKappaModified, Value(ppKappa) / SpecificVolume);
    }
    const double Lambda = Value(ppLambda), Kappa = Value(ppKappa);
    SetValue(ppLambdaDivKappa, Kappa == 0 ? 0 : Lambda / Kappa);
    SetValue(ppGRef, ShearStiffnessOfSwelling(Value(ppKappaModified)));
    // A result of M here, hence not editable.
    SetValue(ppK0Nc, K0ncFromM(Value(ppNu), Value(ppM), Lambda, Kappa));
    SetEditable(ppK0Nc, false);
}

void TMatSoilModifiedCamClayStrategy::Validate(TSvkMaterial::TValidation& Validation) const
{
    TMatSoilStrategy::Validate(Validation);
    CheckCompressionIndices(Validation, ppLambda, ppKappa);
    const double M = Validation.Value(ppM);
    Validation.Error(M <= 0.001 || M > 3,
                     TranslatedLines({"Tangent of the critical state line must be between 0 and 3."}), ppM);
    CheckInterfaceStrength(Validation);
    CheckUnloadingReloadingNu(Validation);
}
