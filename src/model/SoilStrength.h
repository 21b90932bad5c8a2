#pragma once

#include "core/math/Tensors.h"

class TSvkMaterial;
class TUnitConverter;

// The divisor of the strength in a safety analysis. A SumMSF of 0 means no reduction and gives 1.
double StrengthReductionFactor(double SumMSF);

// What the formulas of soil strength and stress history need of a soil material, in one choice of units.
// Stresses and levels that go in must be in the same units.
struct TMaterialProperties
{
    const TSvkMaterial* Material = nullptr;

    bool IsMaterialIsotropic = false;
    bool IsMaterialCamClay = false;
    bool IsMaterialModifiedCamClay = false;
    bool IsMaterialSoftening = false;
    bool IsMaterialHssmall = false;
    bool IsMaterialASS = false;
    bool IsMaterialHoekBrown = false;
    bool IsMaterialSekiguchiOhta = false;

    double SoilPropInitialVoidRatio = 0;
    double SoilPropM = 0;   // slope of the critical state line
    double SoilPropPhi = 0; // radians
    double SoilPropCRef = 0;
    double SoilPropCIncr = 0;
    double SoilPropYRef = 0;
    double SoilPropRInter = 0;
    double SoilPropSigCi = 0;
    double SoilPropMi = 0;
    double SoilPropGSI = 0;
    double SoilPropDisturbance = 0;
    double SoilPropK0nc = 0;
    double SmallestMeanStress = 0; // 1000 N/m2: a floor for the Sekiguchi-Ohta model

    TMaterialProperties() = default;
    // Null: everything stays 0.
    TMaterialProperties(const TSvkMaterial* Material, const TUnitConverter& Units);

    // The largest shear stress that the soil can bear. SumMSF: the strength reduction reached, 0 for none.
    double GetTauMax(const TStressRec& Stress, double SumMSF, double YValue) const;
    // The mobilised part of it, at most 1.
    double GetRelativeShearStress(const TStressRec& Stress, double SumMSF, double YValue) const;
    // Degrees; NaN beyond the possible.
    double GetMobilizedPhi(const TStressRec& Stress) const;
    double GetEquivalentIsotropicStress(const TStressRec& Stress, double CRef, bool IsYUP) const;
    double GetIsotropicOCR(const TStressRec& Stress, double CRef, double IsotropicPreconsolidationStress,
                           bool IsYUP) const;
};
