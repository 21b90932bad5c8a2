/*
 * Keeps the moduli, compression indices, K0nc and cap of hardening soil consistent, and checks
 * them for the set itself and for the design values of its material cases. UpdateParameters
 * converts between moduli and indices in the direction that ppUseAlternatives gives, settles K0nc,
 * and then has FitCap find ppM, ppKFac and ppGi0Ref. CheckHardeningSoilParameters does the fitting
 * throughout: for FitCap in standard units, for FitDesignValues in those of the kernel and for
 * validation in those on display. The variant with small-strain stiffness builds on all this and
 * adds a fixed failure criterion and two checks.
 */
#include "core/text/Translate.h"
#include "materials/MaterialCases.h"
#include "materials/MaterialClient.h"
#include "materials/ParameterTolerances.h"
#include "materials/soil/HardeningSoilCheck.h"
#include "materials/soil/SoilStrategies.h"

#include <cmath>
#include <numbers>

// Hardening soil, and its variant with small-strain stiffness.
namespace {
constexpr double HardeningTolerance = 1e-8;
constexpr double NuOfHardeningSoil = 0.2, DefaultRf = 0.9;
constexpr double NoIndex = 1e10; // the compression index of a set without stiffness
} // namespace

void TMatSoilHardeningSoilStrategy::SetModelDefaults()
{
    TMatSoilStrategy::SetModelDefaults();
    SetValue(ppPower, 0.5);
    SetValue(ppCc, NoIndex);
    SetValue(ppCs, NoIndex);
    SetValue(ppNu, NuOfHardeningSoil);
    SetValue(ppPref, DefaultPref);
    SetValue(ppRf, DefaultRf);
}

bool TMatSoilHardeningSoilStrategy::AdvancedParametersAreDefaults() const
{
    // Pref is a stress, so it is compared by its ratio to the default, whereas Nu and K0nc are
    // compared by difference.
    return std::abs(Value(ppNu) - NuOfHardeningSoil) < HardeningTolerance &&
           std::abs(Value(ppPref) / DefaultPref - 1) < HardeningTolerance &&
           std::abs(Value(ppK0Nc) - (1 - SinPhi())) < HardeningTolerance && Value(ppCIncr) == 0 &&
           Value(ppVerticalRef) == 0 && TensionCutOffIsDefault() && UndrainedBehaviourIsStandard();
}

// The comparison takes in dsUndrainedA and the enumerators before it, so it depends on the order
// of TDrainageSetting.
TDrainageSetting TMatSoilHardeningSoilStrategy::GetRecommendedDrainageSetting() const
{
    return Drainage() <= dsUndrainedA && SinPhi() <= 1e-9 ? dsUndrainedB : Drainage();
}

// The reset rewrites K0nc, from which the default K0 of this model follows.
bool TMatSoilHardeningSoilStrategy::AffectsDefaultK0(TMatPropKind Kind) const
{
    return Kind == ppSetToDefaultsAdvanced || TMatSoilStrategy::AffectsDefaultK0(Kind);
}

void TMatSoilHardeningSoilStrategy::UpdateParameters(TMatPropKind Trigger)
{
    const bool Initialize = Trigger == ppInitialize;
    const bool Alternatives = IsOn(ppUseAlternatives);
    if (Trigger == ppSetToDefaultsAdvanced && IsOn(ppSetToDefaultsAdvanced)) {
        SetValue(ppNu, NuOfHardeningSoil);
        SetValue(ppPref, DefaultPref);
        SetValue(ppK0Nc, 1 - SinPhi());
        SetValue(ppRf, DefaultRf);
        for (const TMatPropKind Kind : {ppCIncr, ppVerticalRef, ppTension, ppUndrainedBehaviour})
            SetValue(Kind, 0);
        SetValue(ppTensionCutOff, true);
    }
    // Compression indices belong to a stiffness proportional to stress, which is a power of 1.
    // Switching back to moduli leaves the power at 1 but makes it editable.
    if (Trigger == ppUseAlternatives)
        SetValue(ppPower, 1);

    // With Nu 0.2, PerSwelling is 1.2 * 0.6 / 0.8 = 0.9; with void ratio 0.5 and Pref 100,
    // PerIndex is 345. An Eoed of 34500 then gives Cc = 0.01, and an Eur of 103500 gives Cs =
    // 310.5 / 103500 = 0.003. Computed after the reset above, which may change Nu and Pref.
    const double Nu = Value(ppNu), PerSwelling = (1 + Nu) * (1 - 2 * Nu) / (1 - Nu);
    const double PerIndex = 2.3 * (1 + VoidRatio()) * Value(ppPref);
    // Eur has no place in the stored array, so it is recovered from the shear modulus, the inverse
    // of what is done further down.
    if (Initialize || Trigger == ppGRef)
        SetValue(ppEUrRef, 2 * Value(ppGRef) * (1 + Nu));
    // Here the moduli lead. That includes the initialization of a set that uses indices, because
    // ppCc and ppCs have no place in the stored array either.
    if (Initialize || Trigger == ppE50Ref || !Alternatives) {
        const double E50 = Value(ppE50Ref);
        // Moduli not yet entered are estimated from E50: 10000 gives an Eoed of 10000 and an Eur
        // of 30000.
        if (Value(ppEOedRef) < MinPositiveParameter)
            SetValue(ppEOedRef, E50);
        if (Value(ppEUrRef) < MinPositiveParameter)
            SetValue(ppEUrRef, 3 * E50);
        const double Eoed = Value(ppEOedRef), Eur = Value(ppEUrRef);
        SetValue(ppCs, Eur < MinPositiveParameter ? NoIndex : PerIndex * PerSwelling / Eur);
        SetValue(ppCc, Eoed < MinPositiveParameter ? NoIndex : PerIndex / Eoed);
    } else if (Trigger == ppNu || Trigger == ppCc || Trigger == ppCs || Trigger == ppPref ||
               Trigger == ppEinit) {
        // Here the indices lead. Nothing entered determines E50 in this case, so it gets a fixed
        // ratio to Eoed. An index of zero gives a modulus of zero instead of a division by zero.
        const double Cc = Value(ppCc), Cs = Value(ppCs);
        SetValue(ppEOedRef, Cc > 0 ? PerIndex / Cc : 0);
        SetValue(ppE50Ref, 1.25 * Value(ppEOedRef));
        SetValue(ppEUrRef, Cs > 0 ? PerIndex * PerSwelling / Cs : 0);
    }
    SetEditable({ppEOedRef, ppE50Ref, ppEUrRef, ppPower}, !Alternatives);
    SetEditable({ppCc, ppCs}, Alternatives);

    UpdateDilatancyCutOff(Trigger);
    UpdateTensionCutOff(Trigger);

    // Without friction K0nc is fixed at 1 and no cap is fitted. With friction, K0nc follows a
    // change of the angle but otherwise keeps what was entered.
    const bool HasFriction = SinPhi() > 1e-11;
    if (!HasFriction)
        SetValue(ppK0Nc, 1);
    else if (Trigger == ppPhi)
        SetValue(ppK0Nc, 1 - SinPhi());
    SetEditable(ppK0Nc, HasFriction);

    // Read anew, as the moduli may have changed above. FitCap uses the ratio of Eoed to E50, so
    // that has to be renewed before the call.
    const double E50 = Value(ppE50Ref), Eur = Value(ppEUrRef);
    SetValue(ppERefOedDiv50, E50 == 0 ? 0 : Value(ppEOedRef) / E50);
    SetValue(ppERefUrDiv50, E50 == 0 ? 0 : Eur / E50);
    SetValue(ppGRef, Eur / (2 * (1 + Nu)));
    // Values for a set without a fitted cap. A successful FitCap overwrites both, and ppGi0Ref is
    // then half of this one.
    SetValue(ppKFac, 1);
    SetValue(ppGi0Ref, E50 / (1 + Nu));
    if (HasFriction)
        FitCap();
    UpdateUndrainedParameters(Trigger);
}

void TMatSoilHardeningSoilStrategy::UpdateDilatancyCutOff(TMatPropKind Trigger)
{
    constexpr double Margin = 0.01;
    SetEditable(ppDilatancyCutOff, true);
    // The cut-off is off only if the void ratios span the full range, to within the margin: an
    // ppEMin of 0.5 is enough to switch it on. Entering the full range again switches it off.
    if (Trigger == ppInitialize || Trigger == ppEMin || Trigger == ppEMax)
        SetValue(ppDilatancyCutOff, !(Value(ppEMin) < Margin && Value(ppEMax) > MaxVoidRatio - Margin));
    const bool CutOff = IsOn(ppDilatancyCutOff);
    SetEditable({ppEMin, ppEMax}, CutOff);
    // Off means the full range, which the test above recognizes as off at the next initialization.
    // The porosities have to follow the void ratios.
    if (!CutOff) {
        SetValue(ppEMin, 0);
        SetValue(ppNMin, 0);
        SetValue(ppEMax, MaxVoidRatio);
        SetValue(ppNMax, PorosityOf(MaxVoidRatio));
    }
    SetEditable(ppDInter, CutOff && Value(ppPsi) > 1e-11);
}

namespace {
// In the units on display, which are also those of the advice. Stiffnesses and all else may be of different
// material cases.
THardeningSoilParameters ParametersOf(const TSvkMaterial& Soil, int CaseOfStiffness, int MaterialCase)
{
    const auto Value = [&](TMatPropKind Kind) { return Soil.GetLoadCaseParameterValue(Kind, MaterialCase); };
    // K0nc comes from the base set whatever the case, in keeping with ValidateLoadCase, which
    // reports a design value that differs from it.
    return {.EoedPerE50 = Value(ppERefOedDiv50),
            .K0nc = Soil.GetParameterValue(ppK0Nc),
            .Power = Value(ppPower),
            .Rf = Value(ppRf),
            .Pref = Value(ppPref),
            .Phi = Value(ppPhi),
            .Nu = Value(ppNu),
            .Eur = Soil.GetLoadCaseParameterValue(ppEUrRef, CaseOfStiffness),
            .E50 = Soil.GetLoadCaseParameterValue(ppE50Ref, CaseOfStiffness)};
}
} // namespace

// In standard units: the fit is iterative, so other units would change the last digits of the results.
void TMatSoilHardeningSoilStrategy::FitCap()
{
    const double E50 = Value(ppE50Ref);
    // Stays 1 if the fit is skipped or fails, together with the ppKFac and ppGi0Ref that
    // UpdateParameters has just set.
    SetValue(ppM, 1);
    // The negated form also turns away a modulus that is not a number.
    if (!(Value(ppEUrRef) > 0 && E50 > 0))
        return;
    const THardeningSoilFit Fit =
        CheckHardeningSoilParameters({.EoedPerE50 = Value(ppERefOedDiv50),
                                      .K0nc = Value(ppK0Nc),
                                      .Power = Value(ppPower),
                                      .Rf = Value(ppRf),
                                      .Pref = Value(ppPref),
                                      .Phi = std::asin(SinPhi()) * 180 / std::numbers::pi,
                                      .Nu = Value(ppNu),
                                      .Eur = Value(ppEUrRef),
                                      .E50 = E50});
    if (!Fit.Passed())
        return;
    SetValue(ppM, Fit.ShapeFactor);
    SetValue(ppKFac, Fit.StiffnessRatio);
    SetValue(ppGi0Ref, E50 / (2 + 2 * Value(ppNu)));
}

// In the units of the kernel. Where no cap fits, K0nc and Eoed give way, also among the set's factored
// values.
void TMatSoilHardeningSoilStrategy::FitDesignValues(std::span<double> Values, const TUnitConverter& Units,
                                                    int MaterialCase)
{
    // This one has the last place of all that are needed here.
    if (Values.size() <= std::size_t(Soil().GetParameter(ppE50Ref)->IndexInArray()))
        return;
    // Returns a reference into Values, so the assignments below change the caller's array. It
    // relies on the size check above.
    const auto At = [&](TMatPropKind Kind) -> double& {
        return Values[std::size_t(Soil().GetParameter(Kind)->IndexInArray())];
    };
    // Starts from the K0nc of the set itself, whatever Values held.
    At(ppK0Nc) = Value(ppK0Nc);
    // At most two rounds. If the first finds no cap but proposes a usable stiffness ratio, its
    // K0nc and Eoed are adopted and tried once more. If that fails too, the adopted values stay,
    // and ppM, ppKFac and ppGi0Ref keep what Values held.
    for (const bool MayGiveWay : {true, false}) {
        const double Nu = At(ppNu), E50 = At(ppE50Ref);
        // Values holds the sine of the friction angle and the shear modulus, while the fit wants
        // degrees and Eur.
        const THardeningSoilFit Fit =
            CheckHardeningSoilParameters({.EoedPerE50 = E50 == 0 ? 0 : At(ppEOedRef) / E50,
                                          .K0nc = At(ppK0Nc),
                                          .Power = At(ppPower),
                                          .Rf = At(ppRf),
                                          .Pref = At(ppPref),
                                          .Phi = std::asin(At(ppPhi)) * 180 / std::numbers::pi,
                                          .Nu = Nu,
                                          .Eur = 2 * At(ppGRef) * (1 + Nu),
                                          .E50 = E50});
        if (Fit.Passed()) {
            At(ppM) = Fit.ShapeFactor;
            At(ppKFac) = Fit.StiffnessRatio;
            At(ppGi0Ref) = E50 / (2 + 2 * Nu);
            return;
        }
        // Without a fit there is nothing better to offer.
        if (!MayGiveWay || Fit.EoedPerE50 <= 0)
            return;
        At(ppK0Nc) = Fit.K0nc;
        At(ppEOedRef) = Fit.EoedPerE50 * E50;
        // The soil's own material case gets the same numbers as the kernel. ValidateLoadCase can
        // then notice that K0nc has moved away from the base value.
        for (const TMatPropKind Kind : {ppK0Nc, ppEOedRef})
            Soil().SetValueInLoadCaseFromSaved(Kind, At(Kind), Units, MaterialCase);
    }
}

void TMatSoilHardeningSoilStrategy::Validate(TSvkMaterial::TValidation& Validation) const
{
    TMatSoilStrategy::Validate(Validation);
    const bool Alternatives = IsOn(ppUseAlternatives);
    const double E50 = Validation.Value(ppE50Ref), Eur = Validation.Value(ppEUrRef),
                 Eoed = Validation.Value(ppEOedRef);
    // With alternatives on, the moduli can't be edited, so the error points at the index from
    // which the modulus follows.
    Validation.Error(E50 <= 1e-9, TranslatedLines({"Stiffness is zero!", "Enter proper stiffness modulus."}),
                     Alternatives ? ppCc : ppE50Ref);
    Validation.Error(
        Eur <= 1e-9,
        TranslatedLines({"Unloading stiffness is zero!", "Enter proper unloading stiffness modulus."}),
        Alternatives ? ppCs : ppEUrRef);
    Validation.Error(Validation.Value(ppPhi) <= 1e-9 && Validation.Value(ppCRef) <= 1e-9,
                     TranslatedLines({"Both friction angle and cohesion are zero!",
                                      "Enter proper friction angle or cohesion."}),
                     ppCRef);
    CheckDilatancyAngle(Validation);
    // The factors lie slightly outside the limits in the messages, so values exactly on a limit
    // pass. An E50 of 10000 accepts an Eur from 19990 to 200100 and an Eoed from 999 to 30010.
    Validation.Error(E50 * 1.999 > Eur, TranslatedLines({"Use E50 < Eur/2"}), ppE50Ref);
    Validation.Error(E50 * 20.01 < Eur, TranslatedLines({"Use Eur < 20*E50!"}), ppE50Ref);
    Validation.Error(E50 * 3.001 < Eoed, TranslatedLines({"Use Eoed < 3*E50!"}), ppEOedRef);
    Validation.Error(E50 * 0.0999 > Eoed, TranslatedLines({"Use Eoed > 0.1*E50!"}), ppEOedRef);
    CheckUnloadingReloadingNu(Validation);
    if (SinPhi() > 1e-9) {
        // The codes in between repeat what was checked above.
        const THardeningSoilFit Fit = CheckHardeningSoilParameters(
            ParametersOf(Soil(), Validation.MaterialCase(), TSvkMaterial::BaseValue));
        Validation.Error((Fit.Code > 0 || Fit.Code < -4) && !Fit.Message.isEmpty(), Fit.Message,
                         Alternatives ? ppCc : ppEOedRef);
    }
    // The design values are checked only for a numbered material case.
    if (Validation.Continues() && Validation.MaterialCase() >= 0)
        CheckDesignValues(Validation);
}

void TMatSoilHardeningSoilStrategy::ValidateLoadCase(TSvkMaterial::TValidation& Validation) const
{
    // The tolerance is relative, so rounding in the last digits passes. With a base value of zero
    // any difference is an error.
    const double Base = Soil().GetParameterValue(ppK0Nc);
    Validation.Error(std::abs(Validation.Value(ppK0Nc) - Base) > 1e-12 * std::abs(Base),
                     TranslatedLines({"Design value for K0Nc has changed!"}), ppK0Nc);
}

void TMatSoilHardeningSoilStrategy::CheckDesignValues(TSvkMaterial::TValidation& Validation) const
{
    const int Index = Validation.MaterialCase();
    THardeningSoilParameters Parameters = ParametersOf(Soil(), Index, Index);
    // Eur and the ratio of Eoed to E50 are worked out again from what Validation gives for this
    // case, in place of the values just read from the soil.
    Parameters.Eur = 2 * Validation.Value(ppGRef) * (1 + Parameters.Nu);
    Parameters.EoedPerE50 = Parameters.E50 == 0 ? 0 : Validation.Value(ppEOedRef) / Parameters.E50;
    const THardeningSoilFit Fit = CheckHardeningSoilParameters(Parameters);
    // An empty message means that there is nothing to report. Whatever gets past this line ends in
    // an error.
    if (Fit.Message.isEmpty())
        return;
    QString Prefix;
    if (const auto* Approach = GetMaterialClient().ProjectMaterialCases.GetLoadCase(Index)) {
        Prefix = TranslateText(QStringLiteral("Design approach: ")) + Approach->Caption + QLatin1Char('\n');
        if (const TLoadCase* Case = ProjectCaseOf(Soil(), Index))
            Prefix += TranslateText(QStringLiteral("Material case: ")) + Case->Caption() + QLatin1Char('\n');
        Prefix += QLatin1Char('\n');
    }
    // Points at K0nc if the code says so or if the fit proposes another K0nc, and otherwise at
    // Eoed.
    const bool K0ncFails = Fit.Code == -5 || Fit.Code == -6 || Fit.K0nc != Parameters.K0nc;
    Validation.Error(
        true,
        Prefix + TranslatedLines({"The resulting design parameters conflict with material model criteria.",
                                  "Possible solutions: adjust partial factor on phi and/or adjust ",
                                  "reference value of K0nc."}),
        K0ncFails ? ppK0Nc : ppEOedRef);
}

// --- Small-strain stiffness

void TMatSoilHardeningSoilSmallStrainStrategy::SetModelDefaults()
{
    TMatSoilHardeningSoilStrategy::SetModelDefaults();
    SetValue(ppFailureCriterion, fcMohrCoulomb);
    // Fixed for this model, hence not editable.
    SetEditable(ppFailureCriterion, false);
}

void TMatSoilHardeningSoilSmallStrainStrategy::Validate(TSvkMaterial::TValidation& Validation) const
{
    TMatSoilHardeningSoilStrategy::Validate(Validation);
    Validation.Error(Validation.Value(ppGamma07) <= MinPositiveParameter,
                     TranslatedLines({"Gamma0.7 must be larger than 0!"}), ppGamma07);
    // ppGRef is the shear modulus of unloading, Eur / (2 * (1 + Nu)). An Eur of 30000 with Nu 0.2
    // gives 12500, so ppG0ref has to be at least 12500; equal values pass.
    Validation.Error(Validation.Value(ppGRef) > Validation.Value(ppG0ref),
                     TranslateFormat(QStringLiteral("G0 must be larger than %s!"),
                                     FormatMaterialValue(Soil().GetParameterValue(ppGRef))),
                     ppG0ref);
}
