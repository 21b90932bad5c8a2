/*
 * Checks shear strength and stress history formulas against numbers worked out by hand, first on
 * properties filled in directly and at the end on properties read from a material. Compression is
 * negative. Within a case the same object is changed step by step, so a later expectation also
 * depends on the values assigned before it.
 */
#include "model/SoilStrength.h"

#include "materials/MaterialList.h"
#include "materials/soil/SoilMaterial.h"
#include "model/phases/GenInfo.h"

#include <gtest/gtest.h>

namespace {
constexpr TStressRec Triaxial{-100, -100, -300, 0, 0, 0};

// The formulas alone; how a material fills them is a test of its own.
TMaterialProperties Soil()
{
    // The static owner keeps the material alive: the properties get only its raw pointer and are
    // used after this function has returned.
    static const auto Any = MakeObject<TMatSoil>();
    TMaterialProperties Properties;
    Properties.Material = Any.get();
    return Properties;
}
double Radians(double Degrees)
{
    return Degrees * std::acos(-1) / 180;
}
} // namespace

TEST(SoilStrength, MohrCoulomb)
{
    TMaterialProperties Properties = Soil();
    Properties.SoilPropPhi = Radians(30);
    Properties.SoilPropCRef = 10;
    // The principal stresses 100 and 300 give a centre of 200 and a radius of 100, so the strength
    // is 10 cos 30 + 200 sin 30 = 108.660, of which 100 / 108.660 = 0.92030 is used.
    EXPECT_NEAR(Properties.GetTauMax(Triaxial, 0), 108.660, 1e-3);
    EXPECT_NEAR(Properties.GetRelativeShearStress(Triaxial, 0), 0.92030, 1e-5);
    EXPECT_NEAR(Properties.GetMobilizedPhi(Triaxial), 27.397, 1e-3);
    // Cohesion and the tangent of the angle are divided, not the angle: 8 * 0.90784 + 200 *
    // 0.41931 = 91.1255. The radius of 100 exceeds this, and the ratio stops at 1.
    EXPECT_NEAR(Properties.ReducedBy(1.25).GetTauMax(Triaxial, 0), 91.1255, 1e-4);
    EXPECT_EQ(Properties.ReducedBy(1.25).GetRelativeShearStress(Triaxial, 0), 1);

    Properties.SoilPropCIncr = 2; // below the reference level only
    EXPECT_NEAR(Properties.GetTauMax(Triaxial, -5) - Properties.GetTauMax(Triaxial, 5),
                10 * std::cos(Radians(30)), 1e-9);
    // Under this tension the formula gives 8.66 - 100; a strength never drops below zero.
    EXPECT_EQ(Properties.GetTauMax({200, 200, 200, 0, 0, 0}, 0), 0);

    // Neither friction nor cohesion.
    const TMaterialProperties Fluid = Soil();
    // Without cohesion the angle follows from the stresses alone: asin(100 / 200) = 30 degrees.
    EXPECT_NEAR(Fluid.GetMobilizedPhi(Triaxial), 30, 1e-9);
    EXPECT_EQ(Fluid.GetRelativeShearStress(Triaxial, 0), 1);
    EXPECT_EQ(TMaterialProperties().GetTauMax(Triaxial, 0), 0);
}

TEST(SoilStrength, HoekBrown)
{
    TMaterialProperties Properties = Soil();
    Properties.IsMaterialHoekBrown = true;
    Properties.SoilPropSigCi = 30000;
    Properties.SoilPropMi = 10;
    Properties.SoilPropGSI = 50;
    const TStressRec Stress{-5000, -3000, -1000, 0, 0, 0};
    EXPECT_NEAR(Properties.GetTauMax(Stress, 0), 3608.07, 0.01);
    // A factor of 0 stands for no reduction and must not end in a division by zero.
    EXPECT_NEAR(Properties.ReducedBy(0).GetTauMax(Stress, 0), 3608.07, 0.01);
    EXPECT_LT(Properties.ReducedBy(1.5).GetTauMax(Stress, 0), 3608 / 1.2);
    // Beyond the tensile strength: the difference of the principal stresses.
    EXPECT_NEAR(Properties.GetTauMax({-100, 0, 9000, 0, 0, 0}, 0), 9100, 1e-6);
    EXPECT_EQ(Properties.GetRelativeShearStress({-100, 0, 9000, 0, 0, 0}, 0), 1);
    EXPECT_NEAR(Properties.GetRelativeShearStress(Stress, 0), 2000 / 3608.07, 1e-5);
    // An undefined stress has to stay visible in the result instead of being clamped to 0 or 1.
    EXPECT_TRUE(std::isnan(Properties.GetRelativeShearStress({-100, std::nan(""), -900, 0, 0, 0}, 0)));
}

TEST(SoilStrength, StressHistory)
{
    TMaterialProperties Ohta = Soil();
    Ohta.IsMaterialIsotropic = Ohta.IsMaterialSekiguchiOhta = true;
    Ohta.SoilPropM = 1.2;
    Ohta.SoilPropK0nc = 0.5;
    // At the K0 state nothing adds to the mean stress, whichever axis is vertical.
    EXPECT_NEAR(Ohta.GetEquivalentIsotropicStress({-50, -100, -50, 0, 0, 0}, 0, true), 200. / 3, 1e-9);
    EXPECT_NEAR(Ohta.GetEquivalentIsotropicStress({-50, -50, -100, 0, 0, 0}, 0, false), 200. / 3, 1e-9);

    TMaterialProperties Clay = Soil();
    Clay.IsMaterialIsotropic = Clay.IsMaterialCamClay = Clay.IsMaterialModifiedCamClay = true;
    Clay.SoilPropM = 1;
    const double P = 500. / 3, Q = 200;
    // With M = 1 this is 166.67 + 40000 / 166.67 = 406.67.
    EXPECT_NEAR(Clay.GetEquivalentIsotropicStress(Triaxial, 0, true), P + Q * Q / P, 1e-9);
    EXPECT_NEAR(Clay.GetIsotropicOCR(Triaxial, 0, 2 * (P + Q * Q / P), true), 2, 1e-9);
    // 1e9 / 406.67 is far above the upper bound of 1000.
    EXPECT_EQ(Clay.GetIsotropicOCR(Triaxial, 0, 1e9, true), 1000);
    Clay.IsMaterialModifiedCamClay = false;
    Clay.SoilPropPhi = Radians(45);
    // The tangent of 45 degrees is one, so the 10 is added to the mean stress in the denominator
    // unchanged.
    EXPECT_NEAR(Clay.GetEquivalentIsotropicStress(Triaxial, 10, true), P + Q * Q / (P + 10), 1e-9);
    Clay.IsMaterialCamClay = false;
    Clay.IsMaterialSoftening = true;
    EXPECT_NEAR(Clay.GetEquivalentIsotropicStress(Triaxial, 0, true), std::hypot(P, Q), 1e-9);
    EXPECT_EQ(Soil().GetEquivalentIsotropicStress(Triaxial, 0, true), 0);
}

// Display units of the materials must not matter.
TEST(SoilStrength, MaterialValuesComeInTheProjectsUnits)
{
    const auto List = MakeObject<TSvkMaterialList>();
    TMatSoil& Sand = List->CreateMaterial<TMatSoil>();
    Sand.SetSoilModel(smvMohrCoulomb);
    Sand.SetParameterValue(ppCRef, 10);
    Sand.SetParameterValue(ppPhi, 30);
    Sand.SetParameterValue(ppEinit, 0.5);
    TUnitConverter Shown;
    Shown.SetProjectUnit(unForce, "MN");
    List->CopyPresentationUnitsFrom(Shown);

    TGenInfo GenInfo;
    TMaterialProperties Properties(&Sand, GenInfo.StorageUnits);
    EXPECT_NEAR(Properties.SoilPropCRef, 10, 1e-9);
    EXPECT_NEAR(Properties.SoilPropPhi, Radians(30), 1e-9);
    EXPECT_NEAR(Properties.SoilPropInitialVoidRatio, 0.5, 1e-9);
    EXPECT_NEAR(Properties.SmallestMeanStress, 1, 1e-12);
    // The same cohesion read in newtons is a thousand times the number, while the angle above went
    // from degrees to radians.
    GenInfo.SetUnitF("N");
    EXPECT_NEAR(TMaterialProperties(&Sand, GenInfo.StorageUnits).SoilPropCRef, 10000, 1e-6);
}
