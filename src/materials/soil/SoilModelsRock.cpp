/*
 * Recalculates, shows and checks the parameters of two rock models on top of TMatSoilStrategy.
 * Both take the base defaults first and then add their own, and both run the base checks before
 * their own. On ppInitialize the stiffness E is rebuilt from the stored G; on later triggers G
 * follows E. Jointed rock keeps its strength per plane under an index from 1 to 3, while
 * Hoek-Brown has a single set and locks the parameters in FixedParameters.
 */
#include "core/text/Translate.h"
#include "materials/MaterialClient.h"
#include "materials/ParameterTolerances.h"
#include "materials/soil/SoilStrategies.h"

#include <cmath>

// Jointed rock and Hoek-Brown.
namespace {
constexpr int PlaneCount = 3;
// In plane order and with PlaneCount entries, because the loops below read it at Plane - 1.
constexpr TMatPropKind CutOffOfPlane[] = {ppTensionCutOff1, ppTensionCutOff2, ppTensionCutOff3};

// Hoek-Brown parameters that this program has no choice for.
constexpr std::pair<TMatPropKind, double> FixedParameters[] = {
    {ppPower, 0}, {ppPref, 1e5}, {ppGIni, 0}, {ppSigCc, 0}, {ppFS, 1}, {ppXMod, 1}, {ppIPot, 1}};
} // namespace

void TMatSoilJointedRockStrategy::SetModelDefaults()
{
    TMatSoilStrategy::SetModelDefaults();
    SetValue(ppNumberOfPlanes, 1);
    for (int Plane = 1; Plane <= PlaneCount; ++Plane) {
        SetValue(CutOffOfPlane[Plane - 1], true);
        SetValue(ppAlpha2, 90, Plane);
    }
}

void TMatSoilJointedRockStrategy::UpdateParameters(TMatPropKind Trigger)
{
    const bool Initialize = Trigger == ppInitialize;
    // E2, the ratio across and G2 are independent.
    const double EPerG = 2 * (1 + Value(ppNu, 1));
    // Only the unnumbered parameters are hidden here; the loop over the planes decides about the
    // numbered ones.
    if (Initialize) {
        Hide({ppNu, ppPhi, ppPsi, ppCRef});
        // With a ratio of 0.25 EPerG is 2.5, so a stored G of 1000 gives an E of 2500.
        SetValue(ppERef, EPerG * Value(ppGRef, 1), 1);
    } else
        SetValue(ppGRef, Value(ppERef, 1) / EPerG, 1);
    // Stored as any number: what is none counts as one plane.
    if (const double Planes = Value(ppNumberOfPlanes); Initialize || Trigger == ppNumberOfPlanes)
        SetValue(ppNumberOfPlanesIndex, Planes >= 2.5 ? ipnp3 : Planes >= 1.5 ? ipnp2 : ipnp1);
    else
        SetValue(ppNumberOfPlanes, Choice(ppNumberOfPlanesIndex) + 1);

    // Goes over all three planes, not just the chosen number, so that planes that were dropped get
    // hidden again.
    for (int Plane = 1; Plane <= PlaneCount; ++Plane) {
        const TMatPropKind CutOff = CutOffOfPlane[Plane - 1];
        const bool Exists = Plane <= Choice(ppNumberOfPlanesIndex) + 1;
        for (const TMatPropKind Kind : {ppCRef, ppPhi, ppPsi, ppAlpha, ppTension})
            SetVisible(Kind, Exists, Plane);
        SetVisible(ppAlpha2, Exists && GetMaterialClient().Is3D(), Plane);
        SetVisible(CutOff, Exists);
        // Has to come before the copy of plane 1 below, as it can still rewrite ppTension of that
        // plane.
        UpdateTensionCutOff(Trigger, CutOff, Plane);
    }
    // Who asks without a number gets the first.
    for (const TMatPropKind Kind : {ppGRef, ppNu, ppPhi, ppPsi, ppCRef, ppTension})
        SetValue(Kind, Value(Kind, 1));
}

void TMatSoilJointedRockStrategy::Validate(TSvkMaterial::TValidation& Validation) const
{
    TMatSoilStrategy::Validate(Validation);
    CheckStiffness(Validation, ppERef, 1);
    CheckStiffness(Validation, ppERef, 2);
    CheckStiffness(Validation, ppG, 2);
    // Planes beyond the chosen number keep their values but are not checked.
    for (int Plane = 1; Plane <= Choice(ppNumberOfPlanesIndex) + 1; ++Plane) {
        const double Phi = Validation.Value(ppPhi, Plane);
        // Zero friction alone is accepted: a plane with angle 0 and some cohesion passes, and only
        // both at zero is an error.
        Validation.Error(Phi < 1e-9 && Validation.Value(ppCRef, Plane) < 1e-9,
                         TranslateFormat(QStringLiteral("Friction angle of plane %d is zero!"), Plane) +
                             QLatin1Char('\n') + TranslatedLines({"Enter effective friction angle."}),
                         ppPhi, Plane);
        Validation.Error(
            Validation.Value(ppPsi, Plane) > Phi + ParameterTolerance,
            TranslateFormat(QStringLiteral("Dilatancy angle is larger than friction angle in plane %d!"),
                            Plane) +
                QLatin1Char('\n') + TranslatedLines({"Enter proper dilatancy/friction angle."}),
            ppPsi, Plane);
    }
}

void TMatSoilHoekBrownStrategy::SetModelDefaults()
{
    TMatSoilStrategy::SetModelDefaults();
    // Written here only. UpdateParameters locks these parameters but does not set them back to the
    // fixed values.
    for (const auto& [Kind, Fixed] : FixedParameters)
        SetValue(Kind, Fixed);
}

void TMatSoilHoekBrownStrategy::UpdateParameters(TMatPropKind Trigger)
{
    const double EPerG = 2 * (1 + Value(ppNu));
    if (Trigger == ppInitialize)
        SetValue(ppERef, EPerG * Value(ppGRef));
    else
        SetValue(ppGRef, Value(ppERef) / EPerG);
    // ppSigPsi can be entered only while there is a maximum dilatation.
    SetEditable(ppSigPsi, Value(ppPsiMax) != 0);
    for (const auto& [Kind, Fixed] : FixedParameters)
        SetEditable(Kind, false);
}

void TMatSoilHoekBrownStrategy::Validate(TSvkMaterial::TValidation& Validation) const
{
    TMatSoilStrategy::Validate(Validation);
    CheckStiffness(Validation, ppERef);
    Validation.Error(Validation.Value(ppSigCi) <= 1e-9,
                     TranslatedLines({"Unconfined compressive strength is zero!",
                                      "Enter proper stiffness Unconfined compressive strength."}),
                     ppSigCi);
    Validation.Error(Validation.Value(ppMi) <= 1e-9,
                     TranslatedLines({"Hoek-Brown parameter is zero!", "Enter proper Hoek-Brown parameter."}),
                     ppMi);
    // The limit sits just under 90: 89.99 itself still passes, 89.995 does not.
    Validation.Error(Validation.Value(ppPsiMax) > 89.99,
                     TranslatedLines({"Maximum dilatation should be less than 90 degrees!",
                                      "Enter proper maximum dilatation angle."}),
                     ppPsiMax);
}
