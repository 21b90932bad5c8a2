/*
 * Handles the two models with linear elastic stiffness, of which Mohr-Coulomb adds strength and a
 * tension cut-off. In both, UpdateElasticParameters goes first and a reset of the advanced
 * parameters follows. The advice on drainage takes Poisson's ratio as a sign of the stiffness that
 * was entered, effective if low and undrained if close to 0.5.
 */
#include "materials/soil/SoilStrategies.h"

// Linear elastic and Mohr-Coulomb.
namespace {
// The limits lie just past 0.4 and 0.49, so that these very entries still count despite rounding.
constexpr double HighestEffectiveNu = 0.4000001, LowestUndrainedNu = 0.4899999, NoFriction = 1e-9;
}

// --- Linear elastic

bool TMatSoilLinearElasticStrategy::AdvancedParametersAreDefaults() const
{
    return Value(ppEIncr) == 0 && Value(ppVerticalRef) == 0 && UndrainedBehaviourIsStandard();
}

void TMatSoilLinearElasticStrategy::UpdateParameters(TMatPropKind Trigger)
{
    UpdateElasticParameters(Trigger);
    // The loop writes 0 for ppUndrainedBehaviour too, which is a default only as long as
    // ubStandard is 0.
    if (Trigger == ppSetToDefaultsAdvanced && IsOn(ppSetToDefaultsAdvanced))
        for (const TMatPropKind Kind : {ppEIncr, ppGIncr, ppVerticalRef, ppUndrainedBehaviour})
            SetValue(Kind, 0);
}

TDrainageSetting TMatSoilLinearElasticStrategy::GetRecommendedDrainageSetting() const
{
    return Drainage() == dsNonPorous && Value(ppNu) >= LowestUndrainedNu ? dsUndrainedC : Drainage();
}

void TMatSoilLinearElasticStrategy::Validate(TSvkMaterial::TValidation& Validation) const
{
    TMatSoilStrategy::Validate(Validation);
    CheckStiffness(Validation, ppERef);
    CheckPoissonRatio(Validation);
}

// --- Mohr-Coulomb

bool TMatSoilMohrCoulombStrategy::AdvancedParametersAreDefaults() const
{
    return Value(ppEIncr) == 0 && Value(ppCIncr) == 0 && Value(ppVerticalRef) == 0 &&
           UndrainedBehaviourIsStandard() && TensionCutOffIsDefault();
}

void TMatSoilMohrCoulombStrategy::UpdateParameters(TMatPropKind Trigger)
{
    UpdateElasticParameters(Trigger);
    if (Trigger == ppSetToDefaultsAdvanced && IsOn(ppSetToDefaultsAdvanced)) {
        for (const TMatPropKind Kind :
             {ppEIncr, ppGIncr, ppVerticalRef, ppUndrainedBehaviour, ppCIncr, ppTension})
            SetValue(Kind, 0);
        SetValue(ppTensionCutOff, true);
    }
    // Follows the reset, so that it works with the cut-off and the tension set there.
    UpdateTensionCutOff(Trigger);
}

TDrainageSetting TMatSoilMohrCoulombStrategy::GetRecommendedDrainageSetting() const
{
    const TDrainageSetting Setting = Drainage();
    const double Nu = Value(ppNu);
    if (SinPhi() > NoFriction)
        return Setting;
    // Without friction, a drained set with Nu 0.3 is advised dsUndrainedB and one with 0.495
    // dsUndrainedC, while 0.45 lies between the limits and keeps its setting.
    if ((Setting == dsDrained || Setting == dsUndrainedA) && Nu <= HighestEffectiveNu)
        return dsUndrainedB;
    if ((Setting == dsDrained || Setting == dsNonPorous) && Nu >= LowestUndrainedNu)
        return dsUndrainedC;
    return Setting;
}

void TMatSoilMohrCoulombStrategy::Validate(TSvkMaterial::TValidation& Validation) const
{
    TMatSoilStrategy::Validate(Validation);
    CheckStiffness(Validation, ppERef);
    CheckPoissonRatio(Validation);
    CheckDilatancyAngle(Validation);
    // With friction the drainage advice stays silent, so a high ratio is reported here, as a
    // warning only.
    Validation.Warning(SinPhi() > NoFriction && Value(ppNu) >= LowestUndrainedNu,
                       Recommendation("The specified Poisson's ratio is high and seems to be undrained.",
                                      "A value < %s is recommended.", 0.49),
                       ppNu);
}
