#pragma once

#include "core/math/Tensors.h"

class TSvkMaterial;
class TUnitConverter;

// Cohesion and friction as they count in a step.
struct TShearStrength
{
    double Cohesion = 0;
    double Phi = 0; // radians

    // On a plane with this normal stress.
    double At(double NormalStress) const;
};

// The soil parameters needed by the strength and stress-history formulas, in one system of units. Stresses
// and levels passed in must use the same units.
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
    // What a safety analysis divides the strength by. The parameters are those of the material.
    double StrengthReduction = 1;

    TMaterialProperties() = default;
    // With a null Material every value stays 0.
    TMaterialProperties(const TSvkMaterial* Material, const TUnitConverter& Units);
    // The soil in a step that has reached this strength reduction; 0 means none.
    TMaterialProperties ReducedBy(double SumMSF) const;

    // ---- With the step's strength reduction ----
    // Of a soil with this cohesion before the reduction.
    TShearStrength ReducedStrength(double Cohesion) const;
    double GetTauMax(const TStressRec& Stress, double YValue) const;
    // The mobilised fraction of the shear strength, at most 1.
    double GetRelativeShearStress(const TStressRec& Stress, double YValue) const;

    // The mobilised friction angle in degrees; NaN if no angle fits the stress.
    double GetMobilizedPhi(const TStressRec& Stress) const;
    double GetEquivalentIsotropicStress(const TStressRec& Stress, double CRef, bool IsYUP) const;
    double GetIsotropicOCR(const TStressRec& Stress, double CRef, double IsotropicPreconsolidationStress,
                           bool IsYUP) const;
};
