/*
 * Defines the property sets of structural elements: 2D plates, geogrids, springs, 3D plates with
 * wall and floor variants, and beams. The constructors register the kinds a set has,
 * InitializeMaterialProps fills in defaults, DoUpdateParameters brings dependent values into line
 * after a change, and DoValidate reports values that cannot be used. Their overrides call the base
 * class first and then add their own part. The methods share the stored property values, and an
 * update writes values that its later lines read back, so the order of its steps matters. The
 * trigger tells an update which value was changed and so which others must follow; ppInitialize
 * makes it derive flags such as isotropy from the numbers.
 */
#include "materials/StructureMaterials.h"

#include "core/math/SameValue.h"
#include "core/text/Translate.h"
#include "materials/MaterialClient.h"
#include "materials/ParameterTolerances.h"
#include "materials/Validation.h"

#include <cmath>

namespace {
// Used on ppInitialize to decide whether both directions of a set are equal. An exact comparison
// would turn an isotropic set anisotropic because of round-off in a computed stiffness.
bool AreClose(double A, double B)
{
    return SameValueRelative(A, B, 1e-8);
}

// A straight line through the origin, for the curves of sets that are linear.
TMatTable LinearCurve(double Stiffness)
{
    // The curve has three points, stored as x, y pairs. A stiffness of 5000 gives (-0.01, -50),
    // (0, 0) and (0.01, 50), so the slope is the stiffness on both sides of the origin.
    constexpr double Strain = 0.01;
    return {2, {-Strain, -Strain * Stiffness, 0, 0, Strain, Strain * Stiffness}};
}
} // namespace

// --- 2D plates

TMatPlate2D::TMatPlate2D(TSvkObjectManager* Manager) : TMatNonSoil(Manager)
{
    // The numbered entries use 0 to 9 once each, though not in the order of the list. ppEAy and
    // ppEI have no number: DoUpdateParameters computes both from ppGRef, ppD and ppNu on
    // ppInitialize.
    static constexpr TMatPropertyDeclaration Properties[] = {{ppEAy},
                                                             Locked(ppEA2, 8),
                                                             {ppEI},
                                                             {ppNu, 1},
                                                             Locked(ppD, 2),
                                                             {ppW2d, 3},
                                                             Hidden(ppMp, 4, true),
                                                             Hidden(ppNp, 5, true),
                                                             Hidden(ppNp2, 9),
                                                             {ppRayleighAlpha, 6},
                                                             {ppRayleighBeta, 7},
                                                             Hidden(ppGRef, 0),
                                                             {ppElasticity},
                                                             {ppIsIsotropic},
                                                             {ppIsEndBearing}};
    AddProperties(Properties);
}

void TMatPlate2D::InitializeMaterialProps()
{
    TMatNonSoil::InitializeMaterialProps();
    // Without limits the first update finds the set elastic. ppNp2 is not set here, because the
    // update copies ppNp to it for isotropic sets.
    SetValue(ppNp, NoNormalForceLimit);
    SetValue(ppMp, NoForceLimit);
}

// Keeps two descriptions of the plate in step: shear modulus with thickness, and EA with EI. The
// trigger decides which pair is the source and which is computed. The flags for isotropy and
// elasticity are settled before the lines that depend on them.
void TMatPlate2D::DoUpdateParameters(TMatPropKind Trigger)
{
    TMatNonSoil::DoUpdateParameters(Trigger);
    const bool Initialize = Trigger == ppInitialize;
    if (Initialize) {
        // EA = E * D with E = 2 * (1 + nu) * G. It has to be known before the second direction is
        // filled in and compared with it below.
        SetValue(ppEAy, 2 * (1 + Value(ppNu)) * Value(ppGRef) * Value(ppD));
        // A second direction with neither strength nor stiffness counts as not filled in and takes
        // over the first. If just one of the two is zero, both are kept. This must precede the
        // isotropy test, which would otherwise see two different directions.
        if (Value(ppNp2) == 0 && Value(ppEA2) == 0) {
            SetValue(ppNp2, Value(ppNp));
            SetValue(ppEA2, Value(ppEAy));
        }
        SetValue(ppIsIsotropic, AreClose(Value(ppNp2), Value(ppNp)) && AreClose(Value(ppEA2), Value(ppEAy)));
        if (GetMaterialClient().EditsTemplateFactors())
            Hide({ppMaterialName, ppColor, ppElasticity, ppIsIsotropic, ppEAy, ppEA2, ppEI, ppD, ppNu});
    }

    const bool Isotropic = IsIsotropic();
    // An isotropic set has one source for both directions, so the second is overwritten on each
    // update. An anisotropic set gets a Poisson's ratio of zero, which is why ppNu can be edited
    // only while the set is isotropic.
    if (Isotropic) {
        SetValue(ppNp2, Value(ppNp));
        SetValue(ppEA2, Value(ppEAy));
    } else
        SetValue(ppNu, 0);
    SetEditable(ppNu, Isotropic);
    SetEditable({ppEA2, ppNp2}, !Isotropic);

    // Read after the branch above, which may just have set ppNu to zero. For an anisotropic set E
    // is therefore 2 * ppGRef.
    const double Nu = Value(ppNu);
    // Here ppGRef and ppD are the source. With nu = 0, G = 1.5e7 and D = 0.2, E is 3e7, EA is 6e6
    // and EI is 3e7 * 0.008 / 12 = 2e4.
    if (Initialize || Trigger == ppGRef || Trigger == ppD) {
        const double E = 2 * (1 + Nu) * Value(ppGRef);
        const double D = Value(ppD);
        SetEditable(ppD, false);
        SetValue(ppEAy, E * D);
        if (Isotropic)
            SetValue(ppEA2, E * D);
        SetValue(ppEI, E * D * D * D / 12);
    } else {
        // The other way round, EI / EA = D * D / 12 gives the thickness. EA = 6e6 and EI = 2e4
        // give D = sqrt(0.04) = 0.2, and with nu = 0 G is 6e6 / (2 * 0.2) = 1.5e7. A negative EI
        // counts as zero to keep the root real, and an EA or D near zero gives zero instead of a
        // division by it.
        const double EA = Value(ppEAy);
        const double D = EA < MinPositiveParameter ? 0 : std::sqrt(12 * std::max(Value(ppEI), 0.0) / EA);
        SetValue(ppD, D);
        SetValue(ppGRef, D > MinPositiveParameter ? EA / (2 * (1 + Nu) * D) : 0);
    }

    // The limits decide the elasticity only when they are loaded or edited. On other triggers the
    // flag stays as it is, so a user can choose elastoplastic first and enter the limits
    // afterwards.
    if (Initialize || Trigger == ppMp || Trigger == ppNp)
        SetValue(ppElasticity,
                 IsUnlimited(Value(ppNp), NoNormalForceLimit) && IsUnlimited(Value(ppMp), NoForceLimit)
                     ? esElastic
                     : esElastoPlastic);
    const bool Plastic = Elasticity() == esElastoPlastic;
    SetVisible({ppMp, ppNp, ppNp2}, Plastic);
    // An elastic set must not keep a finite limit out of sight: the next ppInitialize would derive
    // the elasticity from it and make the set elastoplastic again.
    if (!Plastic) {
        SetValue(ppMp, NoForceLimit);
        SetValue(ppNp, NoNormalForceLimit);
        SetValue(ppNp2, NoNormalForceLimit);
    }
    // Without dynamics the visibility of the Rayleigh factors is left as it was.
    if (GetMaterialClient().Dynamics)
        SetVisible({ppRayleighAlpha, ppRayleighBeta}, !GetMaterialClient().EditsTemplateFactors());
}

void TMatPlate2D::DoValidate(TValidation& Validation) const
{
    TMatNonSoil::DoValidate(Validation);
    Validation.Error(Validation.Value(ppEAy) < MinPositiveParameter,
                     TranslatedLines({"Normal stiffness is zero!", "Enter proper EA value."}), ppEAy);
    Validation.Error(Validation.Value(ppEI) < MinPositiveParameter,
                     TranslatedLines({"Flexural rigidity is zero or negative!", "Enter proper EI value."}),
                     ppEI);
    Validation.Error(Validation.Value(ppMp) < MinPositiveParameter,
                     TranslatedLines({"Strength is zero or negative!", "Enter proper maximum moment."}),
                     ppMp);
}

// --- Geogrids

TMatGeoGrid::TMatGeoGrid(TSvkObjectManager* Manager) : TMatNonSoil(Manager)
{
    static constexpr TMatPropertyDeclaration Properties[] = {{ppEA1, 0},
                                                             Locked(ppEA2, 1),
                                                             Locked(ppGAShearStiffness, 2),
                                                             Hidden(ppNp1, 4, true),
                                                             Hidden(ppNp2, 5),
                                                             {ppElasticity},
                                                             {ppIsIsotropic}};
    AddProperties(Properties);
}

void TMatGeoGrid::InitializeMaterialProps()
{
    TMatNonSoil::InitializeMaterialProps();
    SetValue(ppNp1, NoNormalForceLimit);
}

// Accepts the names without a direction, in upper or lower case, for the first direction: "ea"
// finds ppEA1 and "NP" finds ppNp1. Other names go to the base class.
const TMatProperty* TMatGeoGrid::GetIntrinsicPropertyByName(const QString& Name) const
{
    if (Name.compare(QLatin1String("EA"), Qt::CaseInsensitive) == 0)
        return GetParameter(ppEA1);
    if (Name.compare(QLatin1String("Np"), Qt::CaseInsensitive) == 0)
        return GetParameter(ppNp1);
    return TMatNonSoil::GetIntrinsicPropertyByName(Name);
}

void TMatGeoGrid::DoUpdateParameters(TMatPropKind Trigger)
{
    TMatNonSoil::DoUpdateParameters(Trigger);
    if (Trigger == ppInitialize) {
        // As for 2D plates, a second direction that is zero throughout is filled from the first.
        // The shear stiffness is set last, after ppEA2 has its value, and before the isotropy test
        // that compares it with the default.
        if (Value(ppNp2) == 0 && Value(ppEA2) == 0) {
            SetValue(ppNp2, Value(ppNp1));
            SetValue(ppEA2, Value(ppEA1));
            SetValue(ppGAShearStiffness, GetDefaultShearStiffness());
        }
        SetValue(ppIsIsotropic, AreClose(Value(ppNp2), Value(ppNp1)) &&
                                    AreClose(Value(ppEA2), Value(ppEA1)) &&
                                    AreClose(Value(ppGAShearStiffness), GetDefaultShearStiffness()));
        if (GetMaterialClient().EditsTemplateFactors())
            Hide({ppMaterialName, ppColor, ppElasticity, ppIsIsotropic, ppEA1, ppEA2, ppGAShearStiffness});
    }

    const bool Isotropic = IsIsotropic();
    const bool Is3D = GetMaterialClient().Is3D();
    if (Isotropic) {
        SetValue(ppNp2, Value(ppNp1));
        SetValue(ppEA2, Value(ppEA1));
    }
    // The shear stiffness is free only for an anisotropic grid in 3D. In the other cases it is
    // reset to the default on each update, so a value entered earlier is lost.
    if (Isotropic || !Is3D)
        SetValue(ppGAShearStiffness, GetDefaultShearStiffness());
    SetEditable({ppEA2, ppGAShearStiffness, ppNp2}, !Isotropic);
    SetVisible(ppGAShearStiffness, Is3D && !GetMaterialClient().EditsTemplateFactors());

    if (Trigger == ppInitialize || Trigger == ppNp1 || Trigger == ppNp2) {
        // A strength outside this range, zero included, does not count as a limit. One real limit
        // is enough: 2e4 in one direction and 0 in the other make the grid elastoplastic, while 0
        // and 1e10 leave it elastic, and both are then replaced by NoNormalForceLimit.
        constexpr double LowestLimit = 1e-5, HighestLimit = 1e9; // N/m
        const auto IsLimit = [](double Np) { return Np >= LowestLimit && Np <= HighestLimit; };
        SetValue(ppElasticity, IsLimit(Value(ppNp1)) || IsLimit(Value(ppNp2)) ? esElastoPlastic : esElastic);
    }
    const bool Plastic = Elasticity() == esElastoPlastic;
    SetVisible({ppNp1, ppNp2}, Plastic);
    if (!Plastic) {
        SetValue(ppNp1, NoNormalForceLimit);
        SetValue(ppNp2, NoNormalForceLimit);
    }
}

void TMatGeoGrid::DoValidate(TValidation& Validation) const
{
    TMatNonSoil::DoValidate(Validation);
    for (const TMatPropKind Kind : {ppEA1, ppEA2})
        Validation.Error(Validation.Value(Kind) < MinPositiveParameter,
                         TranslatedLines({"Normal stiffness is zero!", "Enter proper EA value."}), Kind);
    // The shear stiffness may be at most half the lower normal stiffness. With EA1 = 1000 and EA2
    // = 600 the limit is 300, so 300 passes and 301 is an error.
    const double Limit = std::min(GetParameterValue(ppEA1), GetParameterValue(ppEA2)) / 2;
    Validation.Error(
        Validation.Value(ppGAShearStiffness) > Limit,
        TranslateFormat(QStringLiteral("Shear stiffness is too high (> %s)!"), FormatMaterialValue(Limit)) +
            QLatin1Char('\n') + TranslateFormat(QStringLiteral("Enter proper %s value."), "GA"),
        ppGAShearStiffness);
}

// --- Springs

TMatSpring::TMatSpring(TSvkObjectManager* Manager) : TMatNonSoil(Manager)
{
    static constexpr TMatPropertyDeclaration Properties[] = {{ppEAL},     {ppIsLinear}, {ppNormalX},
                                                             {ppNormalY}, {ppNormalZ},  {ppXYListNu}};
    AddProperties(Properties);
}

void TMatSpring::InitializeMaterialProps()
{
    TMatNonSoil::InitializeMaterialProps();
    SetValue(ppNormalY, 1);
    SetValue(ppIsLinear, true);
    // The default curve has the points (0, 0), (3.1, 54.0) and (12.9, 90.9). It is hidden at
    // first, because the spring starts out linear.
    SetTable(ppXYListNu, {2, {0, 0, 3.1, 54.0, 12.9, 90.9}});
}

void TMatSpring::DoUpdateParameters(TMatPropKind Trigger)
{
    TMatNonSoil::DoUpdateParameters(Trigger);
    // The stiffness and the curve are alternatives, so exactly one of them is shown. The hidden
    // one keeps its value and is there again when the user switches back.
    SetVisible(ppEAL, IsLinear());
    SetVisible(ppXYListNu, !IsLinear());
}

void TMatSpring::DoValidate(TValidation& Validation) const
{
    TMatNonSoil::DoValidate(Validation);
    Validation.Error(Validation.Value(ppEAL) < MinPositiveParameter,
                     TranslatedLines({"EA/L is zero!", "Enter proper EA/L value."}), ppEAL);
}

// --- 3D plates, walls and floors

TMatPlate3D::TMatPlate3D(TSvkObjectManager* Manager) : TMatNonSoil(Manager)
{
    static constexpr TMatPropertyDeclaration Properties[] = {{ppD},
                                                             {ppW3d},
                                                             {ppExx},
                                                             {ppEyy},
                                                             {ppNuxx},
                                                             Hidden(ppNuyy),
                                                             Hidden(ppNuxz),
                                                             {ppGxx},
                                                             {ppGyy},
                                                             {ppGxy},
                                                             {ppRayleighAlpha},
                                                             {ppRayleighBeta},
                                                             {ppIsLinear},
                                                             {ppIsIsotropic},
                                                             {ppIsEndBearing},
                                                             {ppNormalX},
                                                             {ppNormalY},
                                                             {ppNormalZ},
                                                             {ppXYListNXXEpsilonXX},
                                                             {ppXYListNYYEpsilonYY},
                                                             {ppXYListQXYGammaXX},
                                                             {ppXYListQXZPsiXX},
                                                             {ppXYListQYZPsiYX},
                                                             {ppXYListMXXKappaXX},
                                                             {ppXYListMYYKappaYY},
                                                             {ppXYListMXYKappaXY}};
    AddProperties(Properties);
    // Set once at construction; the update of this class does not touch the visibility of these
    // factors.
    SetVisible({ppRayleighAlpha, ppRayleighBeta}, GetMaterialClient().Dynamics);
}

void TMatPlate3D::InitializeMaterialProps()
{
    TMatNonSoil::InitializeMaterialProps();
    SetValue(ppIsLinear, true);
    // The curves start out with the stiffness of the linear plate, using the defaults set by the
    // base class. Forces take modulus times D and moments take modulus times D^3 / 12, which is
    // about 6.67e-4 for D = 0.2. Later changes of the moduli or the thickness do not reach the
    // curves through DoUpdateParameters.
    const double D = Value(ppD);
    const double I = D * D * D / 12;
    SetTable(ppXYListNXXEpsilonXX, LinearCurve(Value(ppExx) * D));
    SetTable(ppXYListNYYEpsilonYY, LinearCurve(Value(ppEyy) * D));
    SetTable(ppXYListQXYGammaXX, LinearCurve(Value(ppGxy) * D));
    SetTable(ppXYListQXZPsiXX, LinearCurve(Value(ppGxx) * D));
    SetTable(ppXYListQYZPsiYX, LinearCurve(Value(ppGyy) * D));
    SetTable(ppXYListMXXKappaXX, LinearCurve(Value(ppExx) * I));
    SetTable(ppXYListMYYKappaYY, LinearCurve(Value(ppEyy) * I));
    SetTable(ppXYListMXYKappaXY, LinearCurve(Value(ppGxy) * I));
}

void TMatWall::InitializeMaterialProps()
{
    TMatPlate3D::InitializeMaterialProps();
    SetValue(ppNormalY, 1);
}

void TMatFloor::InitializeMaterialProps()
{
    TMatPlate3D::InitializeMaterialProps();
    SetValue(ppNormalX, 1);
}

void TMatPlate3D::DoUpdateParameters(TMatPropKind Trigger)
{
    TMatNonSoil::DoUpdateParameters(Trigger);
    const double Exx = Value(ppExx), Gxx = Value(ppGxx), Nu = Value(ppNuxx);
    // E / G of an isotropic material: 2.4 for nu = 0.2.
    const double EPerG = 2 + 2 * Nu;
    // Equal directions are not enough: E must also match G. With nu = 0.2, Exx = 2.4e7 needs Gxx =
    // 1e7, and any other Gxx makes the plate anisotropic.
    if (Trigger == ppInitialize)
        SetValue(ppIsIsotropic, AreClose(Value(ppEyy), Exx) && AreClose(Value(ppNuyy), Nu) &&
                                    AreClose(Value(ppNuxz), Nu) && AreClose(Value(ppGyy), Gxx) &&
                                    AreClose(Value(ppGxy), Gxx) && AreClose(EPerG * Gxx, Exx));
    const bool Isotropic = IsIsotropic();
    if (Isotropic) {
        // The value just edited wins and its partner follows. Editing ppGxx changes ppExx; editing
        // ppExx or ppNuxx, or switching isotropy on, changes ppGxx, so 3e7 with nu = 0.25 gives
        // 1.2e7.
        if (Trigger == ppGxx)
            SetValue(ppExx, EPerG * Gxx);
        else if (Trigger == ppExx || Trigger == ppNuxx || Trigger == ppIsIsotropic)
            SetValue(ppGxx, Exx / EPerG);
        // Reads the stored values again, since Exx and Gxx above hold those from before the
        // adjustment.
        SetValue(ppEyy, Value(ppExx));
        SetValue(ppNuyy, Nu);
        SetValue(ppNuxz, Nu);
        SetValue(ppGyy, Value(ppGxx));
        SetValue(ppGxy, Value(ppGxx));
    }

    const bool Linear = IsLinear();
    SetVisible(ppIsIsotropic, Linear);
    SetVisible({ppExx, ppEyy, ppNuxx, ppNuyy, ppNuxz, ppGxx, ppGyy, ppGxy}, Linear);
    SetEditable({ppEyy, ppNuyy, ppNuxz, ppGyy, ppGxy}, !Isotropic);
    // Relies on the eight curve kinds of 3D plates being consecutive in TMatPropKind. A kind
    // inserted between them would be shown and hidden along with them, and one moved out of the
    // range would be missed.
    for (int Kind = ppXYListNXXEpsilonXX; Kind <= ppXYListMXYKappaXY; ++Kind)
        SetVisible(TMatPropKind(Kind), !Linear);
}

void TMatPlate3D::DoValidate(TValidation& Validation) const
{
    TMatNonSoil::DoValidate(Validation);
    static constexpr struct
    {
        TMatPropKind Kind;
        const char* Problem;
        const char* Advice;
    } Needed[] = {{ppD, "Thickness is zero!", "Enter proper Thickness value."},
                  {ppExx, "E1 is zero!", "Enter proper E1 value."},
                  {ppEyy, "E2 is zero!", "Enter proper E2 value."},
                  {ppGxx, "G12 is zero!", "Enter proper G12 value."},
                  {ppGyy, "G13 is zero!", "Enter proper G13 value."},
                  {ppGxy, "G23 is zero!", "Enter proper G23 value."}};
    for (const auto& [Kind, Problem, Advice] : Needed)
        Validation.Error(Validation.Value(Kind) < MinPositiveParameter, TranslatedLines({Problem, Advice}),
                         Kind);
    // The message's condition with the root taken: E1 = 1e6 and E2 = 2.5e7 give 0.2, so nu = 0.3
    // is an error, as 0.09 > 0.04. The negated comparison also reports the NaN that arises when
    // both moduli are zero.
    const double Ratio = std::sqrt(Validation.Value(ppExx) / Validation.Value(ppEyy));
    Validation.Error(IsLinear() && !IsIsotropic() && !(Ratio >= Validation.Value(ppNuxx)),
                     TranslatedLines({"nu^2 > E1 / E2!", "Enter proper E1, E2 or nu value"}), ppExx);
}

// --- Beams

TMatBeam::TMatBeam(TSvkObjectManager* Manager) : TMatNonSoil(Manager)
{
    static constexpr TMatPropertyDeclaration Properties[] = {{ppA},
                                                             {ppW3d},
                                                             {ppE},
                                                             {ppIyy},
                                                             {ppIzz},
                                                             {ppIyz},
                                                             {ppNu},
                                                             {ppRayleighAlpha},
                                                             {ppRayleighBeta},
                                                             {ppIsLinear},
                                                             {ppNormalX},
                                                             {ppNormalY},
                                                             {ppNormalZ},
                                                             {ppXYListNEpsilon},
                                                             {ppXYListMYYKappa},
                                                             {ppXYListMZZKappa}};
    AddProperties(Properties);
    SetVisible({ppRayleighAlpha, ppRayleighBeta}, GetMaterialClient().Dynamics);
}

void TMatBeam::InitializeMaterialProps()
{
    TMatNonSoil::InitializeMaterialProps();
    SetValue(ppNormalY, 1);
    SetValue(ppIsLinear, true);
    // Each curve starts with the slope of the linear beam: EA for the normal force and EI about
    // each axis for the moments.
    SetTable(ppXYListNEpsilon, LinearCurve(Value(ppE) * Value(ppA)));
    SetTable(ppXYListMYYKappa, LinearCurve(Value(ppE) * Value(ppIyy)));
    SetTable(ppXYListMZZKappa, LinearCurve(Value(ppE) * Value(ppIzz)));
}

void TMatBeam::DoUpdateParameters(TMatPropKind Trigger)
{
    TMatNonSoil::DoUpdateParameters(Trigger);
    SetVisible({ppE, ppIyy, ppIzz}, IsLinear());
    // Hidden for linear and nonlinear beams alike, although DoValidate still compares it with the
    // other two moments of inertia.
    SetVisible(ppIyz, false);
    SetVisible({ppXYListNEpsilon, ppXYListMYYKappa, ppXYListMZZKappa}, !IsLinear());
}

void TMatBeam::DoValidate(TValidation& Validation) const
{
    TMatNonSoil::DoValidate(Validation);
    Validation.Error(Validation.Value(ppA) < MinPositiveParameter,
                     TranslatedLines({"Area is zero!", "Enter proper Area value."}), ppA);
    // E is checked only for linear beams; the others are described by their curves, and E is
    // hidden for them.
    Validation.Error(IsLinear() && Validation.Value(ppE) < MinPositiveParameter,
                     TranslatedLines({"E is zero!", "Enter proper E value."}), ppE);
    // Equal values pass, as no tolerance is applied. Written as a negated comparison so that a NaN
    // is reported too.
    Validation.Error(!(Validation.Value(ppIyy) >= Validation.Value(ppIyz)),
                     TranslatedLines({"I23 > I2!", "Enter proper I23 value."}), ppIyz);
    Validation.Error(!(Validation.Value(ppIzz) >= Validation.Value(ppIyz)),
                     TranslatedLines({"I23 > I3!", "Enter proper I23 value."}), ppIyz);
}
