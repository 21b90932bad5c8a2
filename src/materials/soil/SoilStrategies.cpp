/*
 * Keeps the parameters of a soil consistent after each change, decides which of them are visible
 * and editable, and checks them. Update drives this: the model's own UpdateParameters goes first
 * and can call the helpers here, then come the flow parameters and then K0, which builds on the
 * values just set. Trigger names the parameter that changed and so decides which value is the
 * source and which ones are derived; ppInitialize rebuilds the derived ones from what is stored.
 * Besides the parameter values, two flags remember whether each K0 still follows its default.
 */
#include "materials/soil/SoilStrategies.h"

#include "core/program/Toggles.h"
#include "core/text/Translate.h"
#include "materials/MaterialClient.h"
#include "materials/ParameterTolerances.h"

#include <cmath>

namespace {
// Also decides whether ppPOP counts as zero, so a change here affects more than the comparison of
// K0 values.
constexpr double K0Tolerance = 1e-8;
// Above this an undrained material counts as incompressible.
constexpr double UndrainedNu = 0.495;

bool IsClose(double A, double B)
{
    return std::abs(A - B) <= K0Tolerance;
}

// Captions of the same parameter by drainage type.
struct TDrainageCaptions
{
    TMatPropKind Kind;
    // Indexed directly with the number of the drainage setting, so the order has to match
    // TDrainageSetting.
    const char* Captions[5];
};
// Strength changes to undrained captions from the third column on, stiffness and Poisson's ratio
// only in the fourth.
constexpr TDrainageCaptions DrainageCaptions[] = {
    {ppERef, {"E'", "E'", "E'", "E_u#", "E"}},
    {ppEIncr, {"E'_inc#", "E'_inc#", "E'_inc#", "E_u,inc#", "E_inc#"}},
    {ppEOed, {"E_oed#", "E_oed#", "E_oed#", "E_oed,u#", "E_oed#"}},
    {ppCRef, {"c'_ref#", "c'_ref#", "s_u,ref#", "s_u,ref#", "c_ref#"}},
    {ppCIncr, {"c'_inc#", "c'_inc#", "s_u,inc#", "s_u,inc#", "c_inc#"}},
    {ppPhi, {"@j#' (phi)", "@j#' (phi)", "@j#_u# (phi)", "@j#_u# (phi)", "@j# (phi)"}},
    {ppNu, {"@n#' (nu)", "@n#' (nu)", "@n#' (nu)", "@n#_u# (nu)", "@n# (nu)"}}};

} // namespace

double TMatSoilStrategy::VoidRatio() const
{
    return FSoil.GetParameterValue(ppEinit);
}

// Copies just the K0 flags, not the parameter values. Without them the copy would not know whether
// its K0 has to move along when the default changes.
void TMatSoilStrategy::Assign(const TMatSoilStrategy& Source)
{
    FK0PrimaryIsDefault = Source.FK0PrimaryIsDefault;
    FK0SecondaryIsDefault = Source.FK0SecondaryIsDefault;
}

// The rock models call this before setting their own values, so that theirs win.
void TMatSoilStrategy::SetModelDefaults()
{
    SetValue(ppSetToDefaultsAdvanced, true);
    SetValue(ppK0CalculationType, kctAutomatic);
}

void TMatSoilStrategy::Update(TMatPropKind Trigger)
{
    UpdateParameters(Trigger);
    UpdateFlowParameters(Trigger);
    UpdateK0Settings(Trigger);
    // The switch mirrors the values: it is on while they equal the defaults. When the switch
    // itself was changed, its new state must not be overwritten here.
    if (Trigger != ppSetToDefaultsAdvanced)
        SetValue(ppSetToDefaultsAdvanced, AdvancedParametersAreDefaults());
    // While it is on there is nothing to reset, so it is locked. It goes off by itself once an
    // advanced value differs from its default.
    SetEditable(ppSetToDefaultsAdvanced, !IsOn(ppSetToDefaultsAdvanced));
    // Last, because the steps above set visibility themselves and could show these parameters
    // again.
    if (GetMaterialClient().EditsTemplateFactors())
        FSoil.HideAll(FTraits.WithoutFactor);
}

// --- Elasticity

void TMatSoilStrategy::UpdateElasticParameters(TMatPropKind Trigger)
{
    // Nu has to stay below 0.5, where EoedPerG would divide by zero. For Nu = 0.25 the factors are
    // 2.5 and 1.5 / 0.5 = 3, so G = 1000 gives E = 2500 and an oedometer stiffness of 3000.
    const double Nu = Value(ppNu);
    const double EPerG = 2 * (1 + Nu), EoedPerG = 2 * (1 - Nu) / (1 - 2 * Nu);
    const double Density = Value(ppGammaUnsat) / TMaterialClient::Gravity;
    // All three moduli are written from one G, so they agree whichever of them was edited.
    const auto SetStiffness = [&](double G) {
        SetValue(ppGRef, G);
        SetValue(ppERef, EPerG * G);
        SetValue(ppEOed, EoedPerG * G);
    };
    // The changed parameter decides what holds. A new Nu keeps E and moves G, while a new weight
    // keeps G and only the wave velocities follow.
    switch (Trigger) {
    case ppInitialize:
    case ppGRef:
    case ppGammaUnsat:
        SetStiffness(Value(ppGRef));
        break;
    case ppERef:
    case ppNu:
        SetStiffness(Value(ppERef) / EPerG);
        break;
    case ppEOed:
        SetStiffness(Value(ppEOed) / EoedPerG);
        break;
    case ppVs:
        // A velocity of about zero leaves the stiffness as it was, and UpdateWaveVelocities then
        // replaces the entry by the calculated one.
        if (Value(ppVs) > 1e-7)
            SetStiffness(Density * Value(ppVs) * Value(ppVs));
        break;
    case ppVp:
        // Density times the square of ppVp is the oedometer stiffness, hence the division to get
        // back to G.
        if (Value(ppVp) > 1e-7)
            SetStiffness(Density * Value(ppVp) * Value(ppVp) / EoedPerG);
        break;
    default:
        break;
    }

    SetVisible({ppVs, ppVp}, GetMaterialClient().Dynamics);
    // Without weight there is no density to convert a velocity into a stiffness.
    SetEditable({ppVs, ppVp}, Value(ppGammaUnsat) > MinPositiveParameter);
    // Here G holds unless the increment of E was edited, so a new Nu changes ppEIncr and not
    // ppGIncr.
    if (Trigger == ppEIncr)
        SetValue(ppGIncr, Value(ppEIncr) / EPerG);
    else
        SetValue(ppEIncr, EPerG * Value(ppGIncr));

    // Needs the stiffness set above, as it reads ppGRef and ppEOed.
    UpdateUndrainedParameters(Trigger);
    // That may have chosen another Poisson's ratio: the shear stiffness holds.
    const double NewNu = Value(ppNu), G = Value(ppGRef);
    // For example, G = 1000 with a new ratio of 0.495 gives E = 2990 and an oedometer stiffness of
    // 1.01 / 0.01 * 1000 = 101000.
    if (NewNu != Nu) {
        SetValue(ppERef, 2 * (1 + NewNu) * G);
        SetValue(ppEOed, 2 * (1 - NewNu) / (1 - 2 * NewNu) * G);
    }
    // At the end, when G and the oedometer stiffness have their final values.
    UpdateWaveVelocities();
}

// The inverse of the ppVs and ppVp cases in UpdateElasticParameters, so an entered velocity comes
// back unchanged apart from rounding. Without density both are 0 instead of a division by zero.
void TMatSoilStrategy::UpdateWaveVelocities()
{
    const double Density = Value(ppGammaUnsat) / TMaterialClient::Gravity;
    SetValue(ppVs, Density > MinPositiveParameter ? std::sqrt(Value(ppGRef) / Density) : 0);
    SetValue(ppVp, Density > MinPositiveParameter ? std::sqrt(Value(ppEOed) / Density) : 0);
}

// Expects current values of ppGRef and ppEOed. It may change ppNu, after which the caller has to
// derive the moduli again, as UpdateElasticParameters does.
void TMatSoilStrategy::UpdateUndrainedParameters(TMatPropKind Trigger)
{
    UpdateCaptionsForDrainageSetting();
    const TDrainageSetting Setting = Drainage();
    const bool Undrained = IsUndrained();
    const bool Effective = Setting == dsUndrainedA || Setting == dsUndrainedB;

    // Undrained C has a single Poisson's ratio, so ppNu and ppNuU are kept equal. When the
    // drainage type changes to C, the undrained one wins.
    if (Setting == dsUndrainedC) {
        if (Trigger == ppNuU || Trigger == ppDrainage)
            SetValue(ppNu, Value(ppNuU));
        else if (Trigger == ppNu)
            SetValue(ppNuU, Value(ppNu));
    }
    // Read after the block above, which may have replaced it. With Nu = 0.3 and an undrained ratio
    // of 0.495, SkemptonB gives 0.585 / 0.598 = 0.978.
    const double Nu = Value(ppNu);
    // B of Skempton from the undrained Poisson's ratio, and back.
    const auto SkemptonB = [&](double NuU) { return 3 * (NuU - Nu) / ((1 + NuU) * (1 - 2 * Nu)); };
    if (Trigger == ppInitialize || Trigger == ppNu || Trigger == ppDrainage) {
        // A ratio of zero means that none was given, and then the standard one is used.
        const double NuU = std::abs(Value(ppNuU)) < MinPositiveParameter ? UndrainedNu : Value(ppNuU);
        // The behaviour is derived from the ratio: an undrained soil with 0.48 becomes manual, one
        // within 1e-5 of 0.495 standard.
        SetValue(ppUndrainedBehaviour,
                 Undrained && std::abs(NuU - UndrainedNu) >= 1e-5 ? ubManual : ubStandard);
        // The undrained ratio holds when Nu is edited, so B has to move.
        SetValue(ppSkemptonB, SkemptonB(NuU));
    } else if (!Undrained)
        SetValue(ppUndrainedBehaviour, ubStandard);

    const bool Manual = Choice(ppUndrainedBehaviour) == ubManual;
    const double G = Value(ppGRef);
    // Bulk modulus of the soil without its pore water, from G and Nu.
    const double BulkModulus = 2 * G * (1 + Nu) / (3 * (1 - 2 * Nu));
    if (Manual) {
        // Solves SkemptonB for the undrained ratio. With Nu = 0.3 and B = 0.978 Part is 0.391, and
        // 1.291 / 2.609 gives 0.495 again.
        const double B = Value(ppSkemptonB), Part = B * (1 - 2 * Nu);
        SetValue(ppNuU, (3 * Nu + Part) / (3 - Part));
        if (Setting == dsUndrainedC)
            SetValue(ppNu, Value(ppNuU));
        SetValue(ppKwRefN, B / (1 - B) * BulkModulus);
    } else {
        SetValue(ppNuU, UndrainedNu);
        SetValue(ppSkemptonB, SkemptonB(UndrainedNu));
        // The undrained bulk modulus minus that of the soil. With G = 1000 and Nu = 0.3 it is
        // 99667 - 2167 = 97500, the same as B / (1 - B) * BulkModulus gives for the matching B.
        SetValue(ppKwRefN, 2 * G * (1 + UndrainedNu) / (3 * (1 - 2 * UndrainedNu)) - BulkModulus);
    }

    SetValue(ppCVRef,
             Undrained ? Value(ppEOed) * Value(ppPermVertical) / TMaterialClient::GroundWaterWeight : 0);
    SetVisible(ppCVRef, Undrained);
    SetVisible({ppUndrainedBehaviour, ppSkemptonB, ppNuU, ppKwRefN}, Effective);
    // In manual mode B is the input; the undrained ratio and ppKwRefN follow from it and stay
    // locked.
    SetEditable(ppSkemptonB, Manual);
    SetEditable({ppCVRef, ppNuU, ppKwRefN}, false);

    // Undrained B and C describe strength by cohesion alone, so both angles become zero. They are
    // not restored here when the drainage type changes back.
    const bool HasFriction = Setting != dsUndrainedB && Setting != dsUndrainedC;
    SetEditable({ppPhi, ppPsi}, HasFriction);
    if (!HasFriction) {
        SetValue(ppPhi, 0);
        SetValue(ppPsi, 0);
    }
}

void TMatSoilStrategy::UpdateCaptionsForDrainageSetting()
{
    // The captions then stay as they are, since one drainage type cannot speak for several
    // materials.
    if (GetMaterialClient().AllowMultipleMaterials)
        return;
    for (const auto& [Kind, Captions] : DrainageCaptions)
        FSoil.SetCaption(Kind, QString::fromLatin1(Captions[Drainage()]));
    // After the loop, because it replaces the caption of ppNu that was just set.
    if (FTraits.HasUnloadingReloadingNu)
        FSoil.SetCaption(ppNu, QStringLiteral("@n#'_ur#"));
}

void TMatSoilStrategy::UpdateTensionCutOff(TMatPropKind Trigger, TMatPropKind CutOff, int Indexer)
{
    // The switch is not read on ppInitialize but derived from the tension. NoTensionLimit
    // therefore has to be at least this large, or a cut-off that is off would come back on.
    constexpr double HasLimit = 1e9;
    if (Trigger == ppInitialize)
        SetValue(CutOff, Value(ppTension, Indexer) < HasLimit);
    else if (Trigger == CutOff && IsOn(CutOff))
        SetValue(ppTension, 0, Indexer);
    SetEditable(ppTension, IsOn(CutOff), Indexer);
    if (!IsOn(CutOff))
        SetValue(ppTension, TMatSoil::NoTensionLimit, Indexer);
}

double TMatSoilStrategy::ShearStiffnessOfSwelling(double KappaModified) const
{
    const double Nu = Value(ppNu);
    return KappaModified == 0 ? 0 : 3 * Value(ppPref) * (1 - 2 * Nu) / (2 * (1 + Nu) * KappaModified);
}

void TMatSoilStrategy::UpdateCompressionIndices(TMatPropKind Trigger)
{
    const bool Alternatives = IsOn(ppUseAlternatives);
    const double PerLambda = 2.3 * (1 + VoidRatio()), PerKappa = 1.15 * (1 + VoidRatio());
    // On ppInitialize the modified indices are the source even if the alternatives are in use.
    // With a void ratio of 1 PerLambda is 4.6, so a ppLambdaModified of 0.1 gives a ppCc of 0.46.
    if (Alternatives && Trigger != ppInitialize) {
        SetValue(ppLambdaModified, Value(ppCc) / PerLambda);
        SetValue(ppKappaModified, Value(ppCs) / PerKappa);
    } else {
        SetValue(ppCc, PerLambda * Value(ppLambdaModified));
        SetValue(ppCs, PerKappa * Value(ppKappaModified));
    }
    SetEditable({ppLambdaModified, ppKappaModified}, !Alternatives);
    SetEditable({ppCc, ppCs}, Alternatives);
    const double Kappa = Value(ppKappaModified);
    SetValue(ppLambdaDivKappa, Kappa == 0 ? 0 : Value(ppLambdaModified) / Kappa);
}

// Works like UpdateCompressionIndices, with the model naming its own modified creep index.
void TMatSoilStrategy::UpdateCreepIndex(TMatPropKind Trigger, TMatPropKind ModifiedIndex)
{
    const bool Alternatives = IsOn(ppUseAlternatives);
    const double PerIndex = 2.3 * (1 + VoidRatio());
    if (Alternatives && Trigger != ppInitialize)
        SetValue(ModifiedIndex, Value(ppCa) / PerIndex);
    else
        SetValue(ppCa, PerIndex * Value(ModifiedIndex));
    SetEditable(ModifiedIndex, !Alternatives);
    SetEditable(ppCa, Alternatives);
}

bool TMatSoilStrategy::ParametersAreDefaults(TMatPropKind Switch) const
{
    switch (Switch) {
    case ppK0CalculationType:
        // Both directions have to match. A soil without a default passes when both hold NoK0.
        return IsClose(Value(ppK0Primary), CalcDefaultK0()) && IsClose(Value(ppK0Secondary), CalcDefaultK0());
    case ppSetToDefaultsAdvanced:
        return AdvancedParametersAreDefaults();
    case ppSetToDefaultsFlow:
        return FlowParametersAreDefaults();
    default:
        return true;
    }
}

// --- K0

double TMatSoilStrategy::CalcDefaultK0() const
{
    // NoK0 is a marker and not a ratio; other code here compares with it exactly.
    if (!FTraits.HasDefaultK0)
        return TMatSoil::NoK0;
    // A friction angle of 30 degrees gives 0.5.
    if (!FTraits.DefaultK0FromK0nc)
        return 1 - SinPhi();
    // The formula below knows only ppOCR, so with a ppPOP there is no default to give.
    if (std::abs(Value(ppPOP)) > K0Tolerance)
        return TMatSoil::NoK0;
    const double Nu = Value(ppNu), OCR = Value(ppOCR);
    // With ppK0Nc = 0.5, ppOCR = 2 and Nu = 0.2 this is 1 - 0.25 = 0.75; with ppOCR = 1 it is
    // ppK0Nc itself. The lower bound keeps the result positive, as the second term can outgrow the
    // first.
    return std::max(Value(ppK0Nc) * OCR - Nu / (1 - Nu) * (OCR - 1), 1e-9);
}

void TMatSoilStrategy::UpdateK0Settings(TMatPropKind Trigger)
{
    const double Default = CalcDefaultK0();
    const bool HasPOP = std::abs(Value(ppPOP)) > K0Tolerance;
    if (Trigger == ppInitialize) {
        const QString Axes = GetMaterialClient().AxisNames();
        const QString Primary = QStringLiteral("K_0,%1#").arg(Axes[0]),
                      Secondary = QStringLiteral("K_0,%1#").arg(Axes[1]);
        FSoil.SetCaption(ppK0Primary, Primary);
        FSoil.SetCaption(ppK0Secondary, Secondary);
        FSoil.SetCaption(ppK0PrimaryIsK0Secondary, Primary + QLatin1String(" = ") + Secondary);
        SetValue(ppK0PrimaryIsK0Secondary, IsClose(Value(ppK0Primary), Value(ppK0Secondary)));
        // A K0 that was never entered counts as following the default, even if the soil has one.
        const auto IsDefault = [&](double K0) { return K0 == TMatSoil::NoK0 || IsClose(K0, Default); };
        FK0PrimaryIsDefault = IsDefault(Value(ppK0Primary));
        FK0SecondaryIsDefault = IsDefault(Value(ppK0Secondary));
        SetValue(ppK0CalculationType,
                 FK0PrimaryIsDefault && FK0SecondaryIsDefault ? kctAutomatic : kctManual);
    }
    const bool Automatic = Choice(ppK0CalculationType) == kctAutomatic;
    // The flags are set for NoK0 as well, so that both values pick up a default as soon as there
    // is one again.
    const auto SetBoth = [&](double K0) {
        SetValue(ppK0Primary, K0);
        SetValue(ppK0Secondary, K0);
        FK0PrimaryIsDefault = FK0SecondaryIsDefault = true;
    };

    if (Trigger == ppK0CalculationType) {
        if (Automatic) {
            // Only the first value is set; tying the two makes the copy further down fill in the
            // second.
            SetValue(ppK0Primary, HasPOP ? TMatSoil::NoK0 : Default);
            SetValue(ppK0PrimaryIsK0Secondary, true);
            FK0PrimaryIsDefault = true;
        } else if (!FTraits.HasDefaultK0)
            SetValue(ppK0Primary, 1);
    }
    // A K0 that the user entered stays; only one that still follows the default moves.
    if (AffectsDefaultK0(Trigger)) {
        if (FK0PrimaryIsDefault)
            SetValue(ppK0Primary, Default);
        if (FK0SecondaryIsDefault)
            SetValue(ppK0Secondary, Default);
    }
    // The stress history is either a ratio or a pressure.
    if (Trigger == ppPOP) {
        if (Automatic)
            SetBoth(HasPOP ? TMatSoil::NoK0 : Default);
        if (HasPOP)
            SetValue(ppOCR, 1);
    }
    if (Trigger == ppOCR) {
        // Setting the ratio to 1 leaves ppPOP alone, since 1 is also what a ppPOP puts there.
        if (Value(ppOCR) != 1)
            SetValue(ppPOP, 0);
        // Not Default from above: that was worked out before ppPOP was cleared and may still be
        // NoK0.
        if (Automatic)
            SetBoth(CalcDefaultK0());
    }
    // Entering exactly the default makes the value follow it again.
    if (Trigger == ppK0Primary)
        FK0PrimaryIsDefault = IsClose(Value(ppK0Primary), Default);
    if (Trigger == ppK0Secondary)
        FK0SecondaryIsDefault = IsClose(Value(ppK0Secondary), Default);
    // After all changes to the first value, or the second would get an outdated copy.
    if (IsOn(ppK0PrimaryIsK0Secondary)) {
        SetValue(ppK0Secondary, Value(ppK0Primary));
        FK0SecondaryIsDefault = FK0PrimaryIsDefault;
    }
    ShowK0Settings();
}

void TMatSoilStrategy::ShowK0Settings()
{
    const bool Automatic = Choice(ppK0CalculationType) == kctAutomatic;
    // A soil without default K0 shows only what its user entered.
    const bool ShowPrimary =
        !(Automatic && Value(ppK0Primary) == TMatSoil::NoK0) && (FTraits.HasDefaultK0 || !Automatic);
    // The second direction exists only in 3D; elsewhere its value is kept but hidden.
    const bool ShowSecondary = ShowPrimary && GetMaterialClient().Is3D();
    SetVisible(ppK0Primary, ShowPrimary);
    SetVisible({ppK0Secondary, ppK0PrimaryIsK0Secondary}, ShowSecondary);
    // These two matter here only for a default that is derived from ppK0Nc.
    SetVisible({ppOCR, ppPOP}, FTraits.DefaultK0FromK0nc);
    SetEditable({ppK0Primary, ppK0PrimaryIsK0Secondary}, !Automatic);
    SetEditable(ppK0Secondary, !Automatic && !IsOn(ppK0PrimaryIsK0Secondary));
}

// --- Validation

void TMatSoilStrategy::Validate(TSvkMaterial::TValidation& Validation) const
{
    const TDrainageSetting Recommended = GetRecommendedDrainageSetting();
    // The toggle silences this hint alone; the checks below still run.
    if (Recommended != Drainage() && !IsToggleOn(QStringLiteral("MATERIALS_NO_DRAINAGETYPE_HINT"))) {
        const auto Name = [](TDrainageSetting Setting) {
            return TranslateText(QString::fromLatin1(ChoiceTexts(ppDrainage)[Setting]));
        };
        Validation.Warning(
            true,
            TranslateFormat(
                QStringLiteral("The currently specified parameters indicate this may be a material with "
                               "drainage type \"%s\", but it is currently configured as \"%s\"."),
                Name(Recommended), Name(Drainage())) +
                QLatin1String("\n\n") +
                TranslateText(QStringLiteral("Do you want to modify the drainage type?")),
            ppDrainage);
    }
    Validation.Error(Validation.Value(ppGammaUnsat) - ParameterTolerance > Validation.Value(ppGammaSat),
                     TranslatedLines({"Wet weight is smaller than dry weight!",
                                      "Enter total soil weight for wet weight and dry weight."}),
                     ppGammaSat);
    // Only saturations that the user entered are checked. The negated comparison also reports a
    // value that is not a number.
    Validation.Error(GetMaterialClient().AllowFlow && Choice(ppDataSetFlow) == fdsUserDefined &&
                         !(Validation.Value(ppSres) <= Validation.Value(ppSsat) + ParameterTolerance),
                     TranslatedLines({"Residual saturation is larger than saturated degree of saturation!",
                                      "Specify values such that Sres < Ssat."}),
                     ppSres);
}

// Advice has to contain one %s for the value. The texts are read as UTF-8 because of signs such as
// ≤, which Latin-1 does not have.
QString TMatSoilStrategy::Recommendation(const char* Finding, const char* Advice, double Value)
{
    return TranslateText(QString::fromUtf8(Finding)) + QLatin1Char(' ') +
           TranslateFormat(QString::fromUtf8(Advice), FormatMaterialValue(Value)) + QLatin1String("\n\n") +
           TranslateText(QStringLiteral("Do you want to change this value?"));
}

// Negative values fail too, as everything up to 1e-9 counts as zero.
void TMatSoilStrategy::CheckStiffness(TSvkMaterial::TValidation& Validation, TMatPropKind Modulus,
                                      int Indexer)
{
    Validation.Error(Validation.Value(Modulus, Indexer) <= 1e-9,
                     TranslatedLines({"Stiffness is zero!", "Enter proper stiffness modulus."}), Modulus,
                     Indexer);
}

void TMatSoilStrategy::CheckPoissonRatio(TSvkMaterial::TValidation& Validation) const
{
    const double Nu = Validation.Value(ppNu);
    // Relies on the order of TDrainageSetting, with the settings that use an effective ratio up to
    // dsUndrainedB. The small margin lets an entered 0.4 pass in spite of rounding.
    if (Drainage() <= dsUndrainedB)
        Validation.Warning(Nu > 0.4000001,
                           Recommendation("The specified effective Poisson's ratio is too high.",
                                          "A value ≤ %s is recommended.", 0.4),
                           ppNu);
    else if (Drainage() == dsUndrainedC)
        Validation.Warning(Nu <= 0.4899999,
                           Recommendation("The specified undrained Poisson's ratio seems too low.",
                                          "A value ≥ %s is recommended.", 0.49),
                           ppNu);
}

void TMatSoilStrategy::CheckUnloadingReloadingNu(TSvkMaterial::TValidation& Validation) const
{
    Validation.Warning(Drainage() <= dsUndrainedB && !(Validation.Value(ppNu) < 0.3000001),
                       Recommendation("The specified unloading/reloading Poisson's ratio seems too high.",
                                      "A value ≤ %s is recommended.", 0.3),
                       ppNu);
}

void TMatSoilStrategy::CheckDilatancyAngle(TSvkMaterial::TValidation& Validation) const
{
    Validation.Error(Validation.Value(ppPsi) > Validation.Value(ppPhi) + ParameterTolerance,
                     TranslatedLines({"Dilatancy angle is larger than friction angle!",
                                      "Enter proper dilatancy/friction angle."}),
                     ppPsi);
}

// The modified indices are what is checked, but the message goes to the field that the user can
// edit, which is ppCc or ppCs when the alternatives are in use.
void TMatSoilStrategy::CheckCompressionIndices(TSvkMaterial::TValidation& Validation, TMatPropKind Lambda,
                                               TMatPropKind Kappa) const
{
    const bool Alternatives = IsOn(ppUseAlternatives);
    const TMatPropKind LambdaField = Alternatives ? ppCc : Lambda, KappaField = Alternatives ? ppCs : Kappa;
    Validation.Error(Validation.Value(Lambda) <= 1e-9,
                     TranslatedLines({"Stiffness is zero!", "Enter proper compression index."}), LambdaField);
    Validation.Error(Validation.Value(Kappa) <= 1e-9,
                     TranslatedLines({"Unloading stiffness is zero!", "Enter proper swelling index."}),
                     KappaField);
    // Equal indices are an error as well: swelling has to be strictly smaller.
    Validation.Error(!(Validation.Value(Kappa) < Validation.Value(Lambda)),
                     TranslatedLines({"Compression index is smaller than swelling index!",
                                      "Enter proper stiffness parameters."}),
                     LambdaField);
}

void TMatSoilStrategy::CheckCreepIndex(TSvkMaterial::TValidation& Validation,
                                       TMatPropKind ModifiedIndex) const
{
    Validation.Error(Validation.Value(ModifiedIndex) <= MinPositiveParameter,
                     TranslatedLines({"Time dependent stiffness is zero!", "Enter proper creep index."}),
                     IsOn(ppUseAlternatives) ? ppCa : ModifiedIndex);
}

// Cohesion near zero is only a warning while there is friction. With both at zero the warning and
// the error appear together.
void TMatSoilStrategy::CheckInterfaceStrength(TSvkMaterial::TValidation& Validation) const
{
    const double Cohesion = Validation.Value(ppCRef), Phi = Validation.Value(ppPhi);
    Validation.Warning(Cohesion < 1e-5,
                       TranslatedLines({"Interface cohesion is zero!",
                                        "Use small cohesion to improve calculation performance.", "",
                                        "Do you want to change this value?"}),
                       ppCRef);
    Validation.Error(
        Phi < 1e-9 && Cohesion < 1e-9,
        TranslatedLines({"Interface friction angle is zero!", "Enter effective friction angle."}), ppPhi);
    Validation.Error(Validation.Value(ppPsi) > Phi + ParameterTolerance,
                     TranslatedLines({"Interface dilatancy angle is larger than interface friction angle!",
                                      "Enter proper dilatancy/friction angle."}),
                     ppPsi);
}
