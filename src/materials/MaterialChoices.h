#pragma once

#include "materials/ParameterKinds.h"

#include <span>

// The choices that material sets offer besides numbers.
// clang-format off
enum TSkinResistance : std::uint8_t { ipsrLinear, ipsrMultiLinear, ipsrLayerDepended };
enum TElasticitySetting : std::uint8_t { esElastic, esElastoPlastic, esElstPlstcWithResidualStrength };
enum TPileType : std::uint8_t { ptPredefined, ptUserDefined };
enum TPredefinedPileType : std::uint8_t { pptMassiveCircularPile, pptCircularTube, pptMassiveSquarePile };
enum TStrengthEnumerationValue : std::uint8_t { sevRigid, sevManual, sevManualWithRsdStrength };
enum TDrainageSetting : std::uint8_t { dsDrained, dsUndrainedA, dsUndrainedB, dsUndrainedC, dsNonPorous };
enum TUndrainedBehaviour : std::uint8_t { ubStandard, ubManual };
enum TK0CalculationType : std::uint8_t { kctManual, kctAutomatic };
enum TFailureCriterion : std::uint8_t { fcMohrCoulomb, fcMatsuokaNakai };
enum TNumberOfPlanes : std::uint8_t { ipnp1, ipnp2, ipnp3 };
enum TFlowDataSet : std::uint8_t { fdsStandard, fdsHypres, fdsUsda, fdsStaring, fdsUserDefined };
enum TFlowModel : std::uint8_t { fmVanGenuchten, fmApproxVanGenuchten };
enum TUDFlowModel : std::uint8_t { udfmVanGenuchten, udfmLinear, udfmSpline, udfmSaturated };
enum TLowerOrUpper : std::uint8_t { ipulLower, ipulUpper };
enum TM50 : std::uint8_t { ipM50Small, ipM50Medium, ipM50Large };
enum TFlowSoilType : std::uint8_t { fstCoarse, fstMedium, fstMediumFine, fstFine, fstVeryFine, fstOrganic };
enum TUsdaSoilType : std::uint8_t {
    usdastSand, usdastLoamySand, usdastSandyLoam, usdastLoam, usdastSilt, usdastSiltyLoam,
    usdastSandyClayeyLoam, usdastClayeyLoam, usdastSiltyClayeyLoam, usdastSandyClay, usdastSiltyClay,
    usdastClay
};
enum TStaringUpperSoilType : std::uint8_t {
    sustSandB1, sustSandB2, sustSandB3, sustSandB4, sustSandB5, sustSandB6, sustSandB7, sustSandyClayB8,
    sustSandyClayB9, sustClayB10, sustClayB11, sustClayB12, sustLoamB13, sustLoamB14, sustPeatB15,
    sustPeatB16, sustPeatB17, sustPeatB18
};
enum TStaringLowerSoilType : std::uint8_t {
    slstSandO1, slstSandO2, slstSandO3, slstSandO4, slstSandO5, slstSandO6, slstSandO7, slstSandyClayO8,
    slstSandyClayO9, slstSandyClayO10, slstClayO11, slstClayO12, slstClayO13, slstLoamO14, slstLoamO15,
    slstPeatO16, slstPeatO17, slstPeatO18
};
// clang-format on

// The untranslated texts of a choice, by value; empty if the kind is not a choice.
std::span<const char* const> ChoiceTexts(TMatPropKind Kind);

// What the property ppSoilModel holds. The shared soil model types of the results are numbered differently.
enum TSoilModelValue : std::uint8_t {
    smvNone = 0,
    smvLinearElastic = 1,
    smvMohrCoulomb = 2,
    smvHardeningSoil = 3,
    smvHSSmall = 4,
    smvSoftSoil = 5,
    smvSoftSoilCreep = 6,
    smvJointedRock = 7,
    smvModifiedCamClay = 8,
    smvAnisotropicShearStrength = 9,
    smvHoekBrown = 10,
    smvSekiguchiOhta = 11,
    smvSekiguchiOhtaEVP = 12,
    smvUserDefined = 100
};

// "Mohr-Coulomb"; empty for 0 and "Unused 13" for values without a model.
QString GetSoilModelName(int SoilModel);

// The materials file has its own numbering of soil models. Both return 0 for an unknown argument.
int SoilModelToFileCode(int SoilModel);
int FileCodeToSoilModel(int FileCode);
