#include "model/SoilStrength.h"

#include "core/math/FieldSize.h"
#include "core/math/Tolerances.h"
#include "model/MaterialLookup.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>

namespace {

// Not finite beyond the tensile strength, where the formula has no solution.
double HoekBrownTauMax(const TMaterialProperties& M, double Largest)
{
    const double Reduction = M.StrengthReduction;
    const double Mb = M.SoilPropMi * std::exp((M.SoilPropGSI - 100) / (28 - 14 * M.SoilPropDisturbance));
    const double S = std::exp((M.SoilPropGSI - 100) / (9 - 3 * M.SoilPropDisturbance));
    const double A = 0.5 + (std::exp(-M.SoilPropGSI / 15) - std::exp(-20.0 / 3)) / 6;
    const double X = S - Mb * Largest / M.SoilPropSigCi;
    const double K = -A * Mb * std::pow(X, A - 1);
    const double R = std::sqrt(1 + (1 / (Reduction * Reduction) - 1) * K * K / ((2 - K) * (2 - K)));
    return M.SoilPropSigCi / 2 * std::pow(X, A) / ((K + R * Reduction * (2 - K)) / 2);
}

// The size of the stresses beside those of the K0 state, in proportion to the mean stress.
double SekiguchiOhtaStress(const TMaterialProperties& M, const TStressRec& S, bool IsYUP)
{
    if (!(M.SoilPropM > 0))
        return 0;
    const double P = S.GetMeanEffectiveStress();
    const double K0Part = P * (1 - M.SoilPropK0nc) / (2 * M.SoilPropK0nc + 1);
    const double X = S.Sxx - P + K0Part;
    const double Y = S.Syy - P + (IsYUP ? -2 : 1) * K0Part;
    const double Z = S.Szz - P + (IsYUP ? 1 : -2) * K0Part;
    const double Deviator =
        std::sqrt(1.5 * (X * X + Y * Y + Z * Z + 2 * (S.Sxy * S.Sxy + S.Syz * S.Syz + S.Szx * S.Szx)));
    const double Mean = std::max(-P, M.SmallestMeanStress);
    return Mean / std::exp(-Deviator / (M.SoilPropM * Mean));
}

} // namespace

double TShearStrength::At(double NormalStress) const
{
    return Cohesion - std::tan(Phi) * NormalStress;
}

TMaterialProperties::TMaterialProperties(const TSvkMaterial* AMaterial, const TUnitConverter& Units)
    : Material(AMaterial)
{
    if (!Material)
        return;
    IsMaterialIsotropic = MaterialIsIsotropic(Material);
    IsMaterialCamClay = MaterialIsCamClay(Material);
    IsMaterialModifiedCamClay = MaterialIsModifiedCamClay(Material);
    IsMaterialSoftening = MaterialIsSoftening(Material);
    IsMaterialHssmall = MaterialIsHssmall(Material);
    IsMaterialASS = MaterialIsASS(Material);
    IsMaterialHoekBrown = MaterialIsHoekBrown(Material);
    IsMaterialSekiguchiOhta = MaterialIsSekiguchiOhta(Material);

    SoilPropInitialVoidRatio = GetMaterialInitialVoidRatio(Material);
    SoilPropM = Material->Value(ppM);
    SoilPropPhi = std::asin(Material->Value(ppPhi)); // kept as its sine
    SoilPropCRef = Material->ValueIn(Units, ppCRef);
    SoilPropCIncr = Material->ValueIn(Units, ppCIncr);
    SoilPropYRef = Material->ValueIn(Units, ppVerticalRef);
    SoilPropRInter = Material->Value(ppRInter);
    SoilPropSigCi = Material->ValueIn(Units, ppSigCi);
    SoilPropMi = Material->Value(ppMi);
    SoilPropGSI = Material->Value(ppGSI);
    SoilPropDisturbance = Material->Value(ppDisturbance);
    SoilPropK0nc = Material->Value(ppK0Nc);
    SmallestMeanStress = Units.ToProject(unPressure, 1000);
}

TMaterialProperties TMaterialProperties::ReducedBy(double SumMSF) const
{
    TMaterialProperties Result = *this;
    Result.StrengthReduction = SumMSF < MinDivisor ? 1 : SumMSF;
    return Result;
}

TShearStrength TMaterialProperties::ReducedStrength(double Cohesion) const
{
    return {Cohesion / StrengthReduction, std::atan(std::tan(SoilPropPhi) / StrengthReduction)};
}

double TMaterialProperties::GetTauMax(const TStressRec& Stress, double YValue) const
{
    if (!Material)
        return 0;
    const auto [Smallest, Middle, Largest] = Stress.DeterminePrincipalStresses();
    if (IsMaterialHoekBrown) {
        const double TauMax = HoekBrownTauMax(*this, Largest);
        return std::isfinite(TauMax) ? TauMax : Largest - Smallest;
    }
    const auto [C, Phi] =
        ReducedStrength(std::max(SoilPropCRef, SoilPropCRef + (SoilPropYRef - YValue) * SoilPropCIncr));
    const double TauMax = -(Smallest + Largest) / 2 * std::sin(Phi) + C * std::cos(Phi);
    return TauMax < 0 ? 0 : TauMax;
}

double TMaterialProperties::GetRelativeShearStress(const TStressRec& Stress, double YValue) const
{
    if (!Material)
        return 0;
    const double TauMax = GetTauMax(Stress, YValue);
    if (std::isnan(TauMax)) // the stress is unknown
        return TauMax;
    const bool HasFailedInTension =
        IsMaterialHoekBrown && !std::isfinite(HoekBrownTauMax(*this, Stress.Sigma3()));
    if (TauMax <= 0 || HasFailedInTension)
        return 1;
    const double Relative = Stress.MobilizedShearStrength() / TauMax;
    return Relative > 1 ? 1 : Relative;
}

double TMaterialProperties::GetMobilizedPhi(const TStressRec& Stress) const
{
    const auto [Smallest, Middle, Largest] = Stress.DeterminePrincipalStresses();
    if (!Material || IsNothingBeside(Largest - Smallest, Smallest + Largest))
        return 0;
    // Without cohesion the first term is 0 also where the friction angle is.
    const double Cohesion = SoilPropCRef == 0 ? 0 : 2 * SoilPropCRef / std::tan(SoilPropPhi);
    const double Sine = (Largest - Smallest) / (Cohesion - (Smallest + Largest));
    return std::abs(Sine) > 1 ? std::numeric_limits<double>::quiet_NaN()
                              : std::asin(Sine) * 180 / std::numbers::pi;
}

double TMaterialProperties::GetEquivalentIsotropicStress(const TStressRec& Stress, double CRef,
                                                         bool IsYUP) const
{
    if (IsMaterialSekiguchiOhta)
        return SekiguchiOhtaStress(*this, Stress, IsYUP);
    const double P = Stress.GetMeanEffectiveStress();
    if (!IsMaterialIsotropic || !(SoilPropM > 0) || P == 0)
        return 0;
    const double Shear = std::pow(Stress.GetDeviatoricStress() / SoilPropM, 2);
    if (IsMaterialSoftening)
        return std::sqrt(Shear + P * P);
    if (IsMaterialModifiedCamClay)
        return -P + Shear / -P;
    if (!IsMaterialCamClay)
        return 0;
    const double Cohesion = SoilPropPhi == 0 ? 0 : CRef / std::tan(SoilPropPhi);
    return -P + Shear / (-P + Cohesion);
}

double TMaterialProperties::GetIsotropicOCR(const TStressRec& Stress, double CRef,
                                            double IsotropicPreconsolidationStress, bool IsYUP) const
{
    if (!IsMaterialIsotropic || !(SoilPropM > 0))
        return 0;
    const double Equivalent = GetEquivalentIsotropicStress(Stress, CRef, IsYUP);
    if (Equivalent == 0)
        return 1000;
    const double OCR = IsotropicPreconsolidationStress / Equivalent;
    return OCR > 1000 ? 1000 : OCR;
}
